import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  type LabelRequest,
  outermostAround,
  placeLabels,
} from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import type { NearbyBoxes } from "./nearbyBoxes";
import {
  type FoundRoom,
  findRooms,
  type PlacedItem,
  type RoomToSearch,
  type TakenBox,
} from "./roomSearch";
import { grownBox } from "./viewLabels";

/** A component with labels that go wherever there is room. */
interface LabelledDrawing extends PlacedItem {
  /** It stands behind others, whose labels come first. */
  isBehind?: boolean;
  waitingLabels: readonly LabelRequest[];
}

/**
 * Finds room for all labels that the user has not moved, in the order of their components. They keep
 * clear of all components and of the obstacles. Gives them in the same order.
 */
export function placeWaitingLabels(
  components: readonly LabelledDrawing[],
  room: RoomToSearch,
  heightOf: TextHeightOf,
): FoundRoom[] {
  const isBehind = (component: LabelledDrawing) => component.isBehind === true;
  const inTurn = [...components.filter((c) => !isBehind(c)), ...components.filter(isBehind)];
  const found = findRooms(inTurn, room, ({ waitingLabels }, taken) =>
    findRoom(waitingLabels, taken, heightOf),
  );
  const roomOf = new Map(inTurn.map((component, i) => [component, found[i]]));
  return components.flatMap((component) => roomOf.get(component) ?? []);
}

/** The labels come first, then the leaders. */
function findRoom(
  requests: readonly LabelRequest[],
  taken: NearbyBoxes,
  heightOf: TextHeightOf,
): FoundRoom {
  const labels: DrawPrimitive[] = [];
  const leaders: DrawPrimitive[] = [];
  const boxes: TakenBox[] = [];
  const free: Box[] = [];
  const blockers: Box[] = [];
  for (const request of requests) {
    // A label tries many places, all of them near its box, or near what that lies in. Most of the
    // drawing is not.
    const around = outermostAround(request.box, taken.near(request.box)) ?? request.box;
    const nearby = taken.near(labelZone({ ...request, box: around }, heightOf));
    const placed = placeLabels([request], nearby, heightOf);
    labels.push(...placed.labels);
    leaders.push(...placed.leaders);
    boxes.push(...placed.boxes.map((box): TakenBox => ({ ...box, isText: true })));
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
