/*
 * Turns the content of a viewport into a map from ids to boxes. Schematic blocks and plate
 * connectors have their y flipped, while the shapes of other drawings are merged by component.
 */
import { type DrawPrimitive, fileLayerOf } from "../../../foundations/model/drawing/drawPrimitives";
import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Id, UvBounds } from "../../../foundations/model/scene";
import { emptyBounds, extendByShape } from "../../../physical/model/render/viewExtents";
import { plateSize } from "../../../plates/model/plateTypes";
import type { ViewportContent } from "./viewportContent";

/**
 * Where the devices of a viewport stand in its drawing, in the drawing's own units with v up. On a
 * plate, these are its connectors. Markup, wires and texts are none.
 */
export const shownDevices = oncePerRecord((content: ViewportContent): ReadonlyMap<Id, UvBounds> => {
  switch (content.kind) {
    case "schematic": {
      const blocks = [...content.model.page.blocks];
      return new Map(
        blocks.map(([id, { x, y, w, h }]) => {
          // With y down, a block at y 10 and 5 high reaches from v -15 to -10.
          return [id, { minU: x, maxU: x + w, minV: -y - h, maxV: -y }];
        }),
      );
    }
    case "plate": {
      const { connections = [], plateType = "" } = content.plate ?? {};
      const { h } = plateSize(plateType);
      // A connector is a point, so its box has no size. On a plate 4 high, y 1 becomes v 3.
      return new Map(
        connections.map(({ id, x, y }) => [id, { minU: x, maxU: x, minV: h - y, maxV: h - y }]),
      );
    }
    case "shapes":
      return devicesIn(content.shapes);
  }
});

function devicesIn(shapes: readonly DrawPrimitive[]): Map<Id, UvBounds> {
  const places = new Map<Id, UvBounds>();
  for (const shape of shapes) {
    const { kind, componentId: id } = shape;
    const isOutline =
      kind !== "label" && kind !== "dimension" && fileLayerOf(shape) !== "ANNOTATION";
    if (!id || !isOutline) continue;
    // A component may consist of several shapes: its box starts empty and is extended in place by
    // each of them.
    const place = places.get(id) ?? emptyBounds();
    extendByShape(place, shape);
    places.set(id, place);
  }
  return places;
}
