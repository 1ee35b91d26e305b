import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { type LabelRequest, placeLabels } from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import type { NearbyBoxes } from "./nearbyBoxes";
import { type FoundRoom, findRooms, type PlacedItem } from "./roomSearch";
import { grownBox } from "./viewLabels";

/** A component with labels that go wherever there is room. */
export interface LabelledDrawing extends PlacedItem {
  waitingLabels: readonly LabelRequest[];
}

/**
 * Finds room for all labels that the user has not moved, in the order of their components. They keep
 * clear of all components and of the obstacles.
 */
export function placeWaitingLabels(
  components: readonly LabelledDrawing[],
  obstacles: readonly (readonly Box[])[],
  heightOf: TextHeightOf,
): FoundRoom[] {
  return findRooms(components, obstacles, ({ waitingLabels }, taken) =>
    findRoom(waitingLabels, taken, heightOf),
  );
}

/** The labels come first, then the leaders. */
function findRoom(
  requests: readonly LabelRequest[],
  taken: NearbyBoxes,
  heightOf: TextHeightOf,
): FoundRoom {
  const labels: DrawPrimitive[] = [];
  const leaders: DrawPrimitive[] = [];
  const boxes: Box[] = [];
  const free: Box[] = [];
  const blockers: Box[] = [];
  for (const request of requests) {
    // A label tries many places, all of them near its box. Most of the drawing is not.
    const nearby = taken.near(labelZone(request, heightOf));
    const placed = placeLabels([request], nearby, heightOf);
    labels.push(...placed.labels);
    leaders.push(...placed.leaders);
    boxes.push(...placed.boxes);
    free.push(...placed.free);
    blockers.push(...placed.blockers);
    placed.boxes.forEach(taken.add);
  }
  return { shapes: [...labels, ...leaders], boxes, free, blockers };
}

/** No letter is wider than the text is high. */
function labelZone({ box, text, textSize }: LabelRequest, heightOf: TextHeightOf): Box {
  return grownBox(box, (text.length + 2) * heightOf(textSize) + 2);
}
