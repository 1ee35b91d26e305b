import type { Id, Point, SchematicDevice, Wallplate } from "../../../foundations/model/scene";
import type { DragPicture } from "../../../foundations/views/canvas/DragPreview";
import { productInstancePorts } from "../../../library/model/deviceProducts";
import { getProduct } from "../../../library/model/productLookup";
import { currentStandards } from "../../../signals/services/currentStandards";
import { plateDevicePorts } from "../../model/devices/plateDevices";
import { deviceLook } from "../../model/drawing/deviceLook";
import { plateDropOrigin, productDropOrigin } from "../../model/editor/dropPlaces";
import { pageGeometry } from "../../model/geometry/pageGeometry";
import { SchematicDeviceBlock } from "../drawing/SchematicDeviceBlock";

/** The blocks that a product or a wall plate will get on the page, while it is dragged there. */

const pointer: Point = { x: 0, y: 0 };

export function productPicture(productId: Id): DragPicture {
  return blockPicture(() => {
    const product = getProduct(productId);
    return (
      product && {
        id: productId,
        productId,
        role: product.role,
        label: product.displayName,
        position: productDropOrigin(productId, pointer),
        ports: productInstancePorts(product, productId),
      }
    );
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

function blockPicture(makeDevice: () => SchematicDevice | undefined): DragPicture {
  return {
    plane: "schematic",
    draw(_surface, scale) {
      const device = makeDevice();
      if (!device) return null;
      const page = pageGeometry({ devices: [device], links: [], refIds: new Map() });
      const { x, y } = device.position;
      return [...page.blocks.values()].map((block) => (
        <g key={device.id} transform={`scale(${scale})`}>
          <SchematicDeviceBlock
            look={deviceLook(block, page)}
            {...{ x, y }}
            standards={currentStandards()}
          />
        </g>
      ));
    },
  };
}
