import { type Box, boxCentre, boxesOverlap, clampPointToBox, isInsideBox } from "../geometry/boxes";
import { segmentCrossesBox } from "../geometry/planeGeometry";
import type { Id, UvPoint } from "../scene";
import { labelBoxSize, type TextHeightOf } from "../text/textSizes";
import type { LabelPrimitive, PolylinePrimitive, PrimitiveOwner } from "./drawPrimitives";

/** Space between a box and its label. */
const LABEL_GAP = 1.75;
/** Space between a label's corner and the start of its leader. */
const LEADER_GAP = 0.5;
const LEADER_COLOR = "#9ca3af";

export interface LabelRequest {
  id: Id;
  /** The box of the thing that the label names. */
  box: Box;
  text: string;
  color: string;
  owner?: PrimitiveOwner;
  /** Points on paper. */
  textSize?: number;
}

interface PlacedLabels {
  labels: LabelPrimitive[];
  /** One for each label that had to go to a corner of its box. */
  leaders: PolylinePrimitive[];
  /** The room taken, in the order of the requests. */
  boxes: Box[];
  /** Where something new would matter: the free places found, or all places where there is none. */
  free: Box[];
  /** What kept them from better places: without one of these they might stand elsewhere. */
  blockers: Box[];
}

/**
 * Finds room for labels one after another: earlier ones choose first. Where there is none, as for
 * a box behind a display, a label may stand inside what its own box lies in, clear of its outline,
 * and else around that or a bit farther away, with a leader.
 */
export function placeLabels(
  requests: readonly LabelRequest[],
  obstacles: readonly Box[],
  heightOf: TextHeightOf,
): PlacedLabels {
  const placed: PlacedLabels = { labels: [], leaders: [], boxes: [], free: [], blockers: [] };
  for (const request of requests) {
    const size = labelBoxSize(request.text, request.textSize, heightOf);
    const isFree = (isInTheWay: (box: Box) => boolean) => {
      const blocker = obstacles.find(isInTheWay) ?? placed.boxes.find(isInTheWay);
      if (blocker) placed.blockers.push(blocker);
      return !blocker;
    };
    const beside = labelCandidates(request.box, size);
    const found =
      findPlaceBeside(request.box, beside, isFree) ??
      findPlaceAround(request.box, { size, obstacles }, isFree) ??
      findPlaceFarther(request.box, size, isFree);
    const { bbox, leader } = found ?? leastCrowded(beside, obstacles, placed);
    placed.free.push(...(found ? [bbox] : beside.map((place) => place.bbox)));
    placed.boxes.push(bbox);
    placed.labels.push(labelAt(request, boxCentre(bbox), size));
    if (leader) placed.leaders.push(leaderOf(request, bbox));
  }
  return placed;
}

/** Of places that are all taken, the one that meets the fewest things. */
function leastCrowded(
  places: readonly LabelCandidate[],
  obstacles: readonly Box[],
  { boxes, blockers }: PlacedLabels,
): LabelCandidate {
  const crowds = places.map((place) => {
    const isMet = (box: Box) => boxesOverlap(place.bbox, box);
    return { place, met: [...obstacles.filter(isMet), ...boxes.filter(isMet)] };
  });
  for (const { met } of crowds) blockers.push(...met);
  return crowds.reduce((best, crowd) => (crowd.met.length < best.met.length ? crowd : best)).place;
}

type FreeTest = (isInTheWay: (box: Box) => boolean) => boolean;

function findPlaceBeside(
  box: Box,
  places: readonly LabelCandidate[],
  isFree: FreeTest,
): LabelCandidate | undefined {
  const isClear = ({ bbox }: LabelCandidate) => isFree((other) => boxesOverlap(bbox, other));
  const isClearOfLines = ({ bbox }: LabelCandidate) =>
    isFree(
      (other) =>
        boxesOverlap(bbox, other) && !(isInsideBox(bbox, other) && isInsideBox(box, other)),
    );
  return places.find(isClear) ?? places.find(isClearOfLines);
}

/** Around what a box lies in, if possible where its leader runs through nothing else. */
function findPlaceAround(
  box: Box,
  { size, obstacles }: { size: LabelSize; obstacles: readonly Box[] },
  isFree: FreeTest,
): LabelCandidate | undefined {
  const outermost = outermostAround(box, obstacles);
  if (!outermost) return undefined;
  const free = labelCandidates(outermost, size)
    .filter(({ bbox }) => isFree((other) => boxesOverlap(bbox, other)))
    .map((place) => ({ ...place, leader: true }));
  const isWellLed = ({ bbox }: LabelCandidate) => {
    const leader = leaderPoints(box, bbox);
    return isFree((other) => !boxesOverlap(other, box) && segmentCrossesBox(leader, other));
  };
  return free.find(isWellLed) ?? free[0];
}

/** One or two rows away from the box, where a leader tells whose label it is */
function findPlaceFarther(
  { x, y, w, h }: Box,
  size: LabelSize,
  isFree: FreeTest,
): LabelCandidate | undefined {
  for (const rows of [1, 2]) {
    const away = rows * (size.h + LABEL_GAP);
    const around = { x: x - away, y: y - away, w: w + 2 * away, h: h + 2 * away };
    const place = labelCandidates(around, size).find(({ bbox }) =>
      isFree((other) => boxesOverlap(bbox, other)),
    );
    if (place) return { ...place, leader: true };
  }
  return undefined;
}

/** The largest of the boxes in which another one lies */
export function outermostAround(box: Box, boxes: readonly Box[]): Box | undefined {
  let outermost: Box | undefined;
  for (const other of boxes) {
    const isLarger = other.w * other.h > (outermost ?? box).w * (outermost ?? box).h;
    if (isLarger && isInsideBox(box, other)) outermost = other;
  }
  return outermost;
}

interface LabelSize {
  w: number;
  h: number;
}

interface LabelCandidate {
  bbox: Box;
  leader: boolean;
}

/**
 * The places round a box where a label may stand, the best first:
 *
 *    6  1  5
 *    3 box 2
 *    8  4  7
 */
function labelCandidates(box: Box, { w, h }: LabelSize): LabelCandidate[] {
  const centred = { x: box.x + box.w / 2 - w / 2, y: box.y + box.h / 2 - h / 2 };
  const above = box.y + box.h + LABEL_GAP;
  const below = box.y - LABEL_GAP - h;
  const right = box.x + box.w + LABEL_GAP;
  const left = box.x - LABEL_GAP - w;
  const spot = (x: number, y: number, leader = false) => ({ bbox: { x, y, w, h }, leader });
  return [
    spot(centred.x, above),
    spot(right, centred.y),
    spot(left, centred.y),
    spot(centred.x, below),
    spot(right, above, true),
    spot(left, above, true),
    spot(right, below, true),
    spot(left, below, true),
  ];
}

function labelAt(
  { id, text, color, owner }: LabelRequest,
  at: UvPoint,
  size: { w: number; h: number },
): LabelPrimitive {
  const label: LabelPrimitive = {
    kind: "label",
    id: `lbl-${id}`,
    layer: "TEXT",
    text,
    at,
    anchor: "middle",
    color,
    size,
    heightIn: size.h,
  };
  return owner ? { ...label, owner, interactive: true } : label;
}

function leaderOf({ id, box, owner }: LabelRequest, label: Box): PolylinePrimitive {
  return {
    kind: "polyline",
    id: `lead-${id}`,
    layer: "TEXT",
    points: leaderPoints(box, label),
    style: "solid",
    stroke: LEADER_COLOR,
    ...(owner && { owner }),
  };
}

function leaderPoints(box: Box, label: Box): [start: UvPoint, end: UvPoint] {
  const middle = boxCentre(label);
  return labelLeaderPoints(middle, label, clampPointToBox(middle, box));
}

/** A line from the corner of a label that faces the target to the target. */
export function labelLeaderPoints(
  centre: UvPoint,
  size: { w: number; h: number },
  target: UvPoint,
): [start: UvPoint, end: UvPoint] {
  const toRight = target.u >= centre.u ? 1 : -1;
  const toTop = target.v >= centre.v ? 1 : -1;
  const start = {
    u: centre.u + toRight * (size.w / 2 + LEADER_GAP),
    v: centre.v + toTop * (size.h / 2 + LEADER_GAP),
  };
  return [start, target];
}
