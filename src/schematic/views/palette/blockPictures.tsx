/*
 * Makes the picture that follows the pointer while a product or wall plate is dragged to the
 * schematic. Each of the two entry points describes a temporary device, and the shared part lays
 * it out and draws it with the same block component as the page. The device is handed to the
 * drawing only, never to the store.
 */
import type {
  Id,
  Point,
  Scene,
  SchematicDevice,
  SchematicStandards,
  Wallplate,
} from "../../../foundations/model/scene";
import type { DragPicture } from "../../../foundations/views/canvas/DragPreview";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { productManufacturer, productModel } from "../../../library/model/productNames";
import { productIfTaken } from "../../../library/model/projectProducts";
import { libraryState } from "../../../library/services/libraryState";
import { editorStore } from "../../../store/editorStore";
import { plateDevicePorts } from "../../model/devices/plateDevices";
import { deviceLook } from "../../model/drawing/deviceLook";
import { plateDropOrigin, productDropOrigin } from "../../model/editor/dropPlaces";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import { SchematicDeviceBlock } from "../drawing/SchematicDeviceBlock";

/** The blocks that a product or a wall plate will get on the page, while it is dragged there. */

const pointer: Point = { x: 0, y: 0 };

/**
 * The product is looked up at each drawing, not when the picture is made, so a row can ask for its
 * picture cheaply.
 */
export function productPicture(productId: Id): DragPicture {
  return blockPicture((scene) => {
    const { product, standards } = productIfTaken(scene, productId, libraryState());
    const device = product && {
      id: productId,
      productId,
      role: product.role,
      label: product.displayName,
      manufacturer: productManufacturer(product),
      partNumber: productModel(product),
      position: productDropOrigin(product, pointer),
      ports: productInstancePorts(product, productId),
    };
    return { device, standards };
  });
}

export function platePicture(plate: Wallplate): DragPicture {
  const device = {
    id: plate.id,
    productId: "",
    wallplateId: plate.id,
    role: "source",
    label: plate.name,
    position: plateDropOrigin(plate, pointer),
    ports: plateDevicePorts(plate.id, plate),
  };
  return blockPicture(({ schematicStandards }) => ({ device, standards: schematicStandards }));
}

/**
 * Takes a function instead of a finished device, so that draw can run it on the scene of that
 * moment. Without a device nothing is drawn.
 */
function blockPicture(
  deviceIn: (scene: Scene) => { device?: SchematicDevice; standards: SchematicStandards },
): DragPicture {
  return {
    plane: "schematic",
    draw(_surface, scale) {
      const { scene } = editorStore.getState();
      const { device, standards } = deviceIn(scene);
      if (!device) return null;
      const { productOverrides } = scene;
      const project = { refIds: new Map(), productOverrides, standards };
      // A page with this one device and no links, so its blocks are those of the dragged item
      // alone.
      const page = pageGeometry({ devices: [device], links: [], ...project });
      // The offset from the pointer, in page units. The group around the block scales it along
      // with the drawing: x = -30 at scale 2 lands 60 to the left.
      const { x, y } = device.position;
      return [...page.blocks.values()].map((block) => (
        <g key={device.id} transform={`scale(${scale})`}>
          <SchematicDeviceBlock look={deviceLook(block, page)} {...{ x, y, standards }} />
        </g>
      ));
    },
  };
}
