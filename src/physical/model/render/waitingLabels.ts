import type { DrawPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  boxesOverlap,
  type LabelRequest,
  placeLabels,
} from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import { type NearbyBoxes, nearbyBoxes } from "./nearbyBoxes";
import { grownBox } from "./viewLabels";

/** A component with labels that go wherever there is room. */
export interface LabelledDrawing {
  rect: Box;
  waitingLabels: readonly LabelRequest[];
}

export interface FoundLabels {
  /** Labels, then leaders */
  shapes: readonly DrawPrimitive[];
  /** The room that they take */
  boxes: readonly Box[];
  /** The boxes among these that nothing else overlaps: some labels find no such place. */
  free: readonly Box[];
  /** What kept them from better places */
  blockers: readonly Box[];
}

/** With more of them it is quicker to look for room again than to look at each. */
const MOST_CHANGES = 200;

/**
 * Finds room for all labels that the user has not moved, in the order of their components. They keep
 * clear of all components and of the obstacles: one list for each other thing that is in the way.
 *
 * One step of a drag changes little, and leaves most labels where they are.
 */
export function placeWaitingLabels(
  components: readonly LabelledDrawing[],
  obstacles: readonly (readonly Box[])[],
  heightOf: TextHeightOf,
): FoundLabels[] {
  const found: FoundLabels[] = [];
  const layout: LabelLayout = { components, obstacles, found };
  const last = lastLayoutOf(components);
  const before = isComparable(last.layout, layout) ? last.layout : undefined;
  last.layout = layout;

  const changes = before ? changesSince(before, layout) : { gone: [], come: [] };

  let taken: NearbyBoxes | undefined;
  for (const [i, component] of components.entries()) {
    const former = before?.components[i] === component ? before.found[i] : undefined;
    if (former && !isDisturbed(former, changes)) {
      found.push(former);
      for (const box of former.boxes) taken?.add(box);
      continue;
    }
    taken ??= nearbyBoxes(takenBoxes(layout));
    const labels = findRoom(component.waitingLabels, taken, heightOf);
    const isSame = former && isSameRoom(former.boxes, labels.boxes);
    if (!isSame) {
      changes.gone.push(...(before?.found[i]?.boxes ?? []));
      changes.come.push(...labels.boxes);
    }
    found.push(isSame ? { ...labels, shapes: former.shapes } : labels);
  }
  return found;
}

function findRoom(
  requests: readonly LabelRequest[],
  taken: NearbyBoxes,
  heightOf: TextHeightOf,
): FoundLabels {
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
    free.push(...placed.boxes.filter((label) => !nearby.some((box) => boxesOverlap(label, box))));
    blockers.push(...placed.blockers);
    placed.boxes.forEach(taken.add);
  }
  return { shapes: [...labels, ...leaders], boxes, free, blockers };
}

/** No letter is wider than the text is high. */
function labelZone({ box, text, textSize }: LabelRequest, heightOf: TextHeightOf): Box {
  return grownBox(box, (text.length + 2) * heightOf(textSize) + 2);
}

// ── What has changed since the last time ─────────────────────────────────────

interface LabelLayout {
  components: readonly LabelledDrawing[];
  obstacles: readonly (readonly Box[])[];
  /** For each component, as far as they are found */
  found: FoundLabels[];
}

interface LastLayout {
  layout?: LabelLayout;
}

const lastLayouts = new WeakMap<LabelledDrawing, LastLayout>();

/** All components of a drawing share one record: a step of a drag has only its new ones to add. */
function lastLayoutOf(components: readonly LabelledDrawing[]): LastLayout {
  const known = components.find((component) => lastLayouts.has(component));
  const last = (known && lastLayouts.get(known)) ?? {};
  for (const component of components) {
    if (!lastLayouts.has(component)) lastLayouts.set(component, last);
  }
  return last;
}

/** With more or fewer things in it, a layout says nothing about each of them. */
function isComparable(before: LabelLayout | undefined, now: LabelLayout): before is LabelLayout {
  return (
    before?.components.length === now.components.length &&
    before.obstacles.length === now.obstacles.length
  );
}

function takenBoxes({ components, obstacles, found }: LabelLayout): Box[] {
  const ofLabels = found.flatMap(({ boxes }) => boxes);
  return [...components.map(({ rect }) => rect), ...obstacles.flat(), ...ofLabels];
}

/** Boxes that are no longer where they were, and those that were not there before */
interface RoomChanges {
  gone: Box[];
  come: Box[];
}

function changesSince(before: LabelLayout, now: LabelLayout): RoomChanges {
  const changes: RoomChanges = { gone: [], come: [] };
  now.components.forEach(({ rect }, i) => {
    const former = before.components[i]?.rect;
    if (!former || isSameBox(former, rect)) return;
    changes.gone.push(former);
    changes.come.push(rect);
  });
  now.obstacles.forEach((boxes, i) => {
    const former = before.obstacles[i] ?? [];
    if (isSameRoom(former, boxes)) return;
    changes.gone.push(...former.filter((box) => !includesBox(boxes, box)));
    changes.come.push(...boxes.filter((box) => !includesBox(former, box)));
  });
  return changes;
}

/** Whether labels might find a better place now, or may no longer stay where they are. */
function isDisturbed({ free, blockers }: FoundLabels, { gone, come }: RoomChanges): boolean {
  return (
    gone.length > MOST_CHANGES ||
    blockers.some((blocker) => includesBox(gone, blocker)) ||
    free.some((label) => come.some((box) => boxesOverlap(box, label)))
  );
}

function isSameRoom(a: readonly Box[], b: readonly Box[]): boolean {
  if (a === b) return true;
  return a.length === b.length && a.every((box, i) => isSameBox(box, b[i] ?? box));
}

function includesBox(boxes: readonly Box[], wanted: Box): boolean {
  return boxes.some((box) => isSameBox(box, wanted));
}

function isSameBox(a: Box, b: Box): boolean {
  return a === b || (a.x === b.x && a.y === b.y && a.w === b.w && a.h === b.h);
}
