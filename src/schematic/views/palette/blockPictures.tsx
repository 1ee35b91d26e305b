import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import type {
  Id,
  Point,
  SchematicDevice,
  SchematicStandards,
  Wallplate,
} from "../../../foundations/model/scene";
import type { DragPicture } from "../../../foundations/views/canvas/DragPreview";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { getProduct } from "../../../library/model/productLookup";
import { productManufacturer, productModel } from "../../../library/model/productNames";
import { takeProduct } from "../../../library/model/projectProducts";
import { libraryState } from "../../../library/services/libraryState";
import { editorStore } from "../../../store/editorStore";
import { plateDevicePorts } from "../../model/devices/plateDevices";
import { deviceLook } from "../../model/drawing/deviceLook";
import { plateDropOrigin, productDropOrigin } from "../../model/editor/dropPlaces";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import { SchematicDeviceBlock } from "../drawing/SchematicDeviceBlock";

/** The blocks that a product or a wall plate will get on the page, while it is dragged there. */

const pointer: Point = { x: 0, y: 0 };

/** In the signals that the project will have once the product is there */
export function productPicture(productId: Id): DragPicture {
  return blockPicture((standards) => {
    const project = { ...editorStore.getState().scene, schematicStandards: standards };
    const offered = getProduct(productId, project.productOverrides, libraryState());
    if (!offered) return undefined;
    const product = takeProduct(project, offered, libraryState());
    return {
      id: productId,
      productId,
      role: product.role,
      label: product.displayName,
      manufacturer: productManufacturer(product),
      partNumber: productModel(product),
      position: productDropOrigin(product, pointer),
      ports: productInstancePorts(product, productId),
    };
  });
}

export function platePicture(plate: Wallplate): DragPicture {
  return blockPicture(() => ({
    id: plate.id,
    productId: "",
    wallplateId: plate.id,
    role: "source",
    label: plate.name,
    position: plateDropOrigin(plate, pointer),
    ports: plateDevicePorts(plate.id, plate),
  }));
}

function blockPicture(
  makeDevice: (standards: SchematicStandards) => SchematicDevice | undefined,
): DragPicture {
  return {
    plane: "schematic",
    draw(_surface, scale) {
      const { productOverrides, schematicStandards } = editorStore.getState().scene;
      const standards = copyRecords(schematicStandards);
      const device = makeDevice(standards);
      if (!device) return null;
      const page = pageGeometry({
        devices: [device],
        links: [],
        refIds: new Map(),
        productOverrides,
      });
      const { x, y } = device.position;
      return [...page.blocks.values()].map((block) => (
        <g key={device.id} transform={`scale(${scale})`}>
          <SchematicDeviceBlock
            look={deviceLook(block, page)}
            {...{ x, y }}
            standards={standards}
          />
        </g>
      ));
    },
  };
}
