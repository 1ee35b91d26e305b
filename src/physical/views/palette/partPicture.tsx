/*
 * Gives the picture that goes with a part while it is dragged. Nothing is made until draw is
 * called; then a temporary component is built from the part and rendered by itself with the text
 * scale and units of the current scene. The scene in the store is read, not changed.
 */
import { defaultCamera, frameTransform } from "../../../foundations/model/canvas/camera";
import type { PhysicalView } from "../../../foundations/model/scene";
import { displayUnits } from "../../../foundations/model/text/lengths";
import type { DragPicture } from "../../../foundations/views/canvas/DragPreview";
import { PrimitiveLayer } from "../../../foundations/views/shapes/PrimitiveLayer";
import type { ElevationPart } from "../../../library/model/parts/elevationParts";
import { editorStore } from "../../../store/editorStore";
import { componentFromPart } from "../../model/components/newComponents";
import { renderSceneView } from "../../model/render/renderScene";
import { viewDrawingScale } from "../../model/walls/drawingScales";

const pointer = { x: 0, y: 0 };

/** The part as it will be drawn where it is dropped. */
export function partPicture(part: ElevationPart): DragPicture {
  return {
    plane: "model",
    draw({ view }, scale) {
      const { scene } = editorStore.getState();
      const physicalView = view as PhysicalView;
      const component = componentFromPart(scene, part, { view: physicalView, u: 0, v: 0 });
      // A shallow copy with one component and no connections, so nothing else on the drawing gets
      // into the picture.
      const alone = { ...scene, components: [component], connections: [] };
      const { shapes } = renderSceneView(alone, physicalView, {
        textScale: viewDrawingScale(scene, physicalView),
        units: displayUnits(scene),
      });
      // A shape without a highlightId falls back to its componentId. Shapes that belong to the
      // view and not to the part match neither and drop out.
      const drawn = shapes.filter(({ componentId, highlightId = componentId }) => {
        return highlightId === component.id;
      });
      // The pointer is where the middle of the part lands.
      const frame = { origin: pointer, anchor: pointer, scale: { x: scale, y: -scale } };
      // The negative y scale turns the model's upward axis into the screen's downward one.
      return <PrimitiveLayer primitives={drawn} transform={frameTransform(frame, defaultCamera)} />;
    },
  };
}
