import { keepValues } from "../../../../foundations/model/editing/keptValues";
import {
  type Box,
  boxCentre,
  boxesOverlap,
  growBox,
  isInsideBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  distance,
  segmentCrossesBox,
  segmentsCross,
} from "../../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../../foundations/model/scene";
import type { TextHeightOf } from "../../../../foundations/model/text/textSizes";
import type { Obstacle, ObstacleKind, PlacedText, Segment, TakenRoom, TextRoom } from "./textRoom";
import {
  drawnLabel,
  type LabelSize,
  type LabelSpec,
  labelLeaderPoints,
  labelSize,
} from "./viewLabels";

/** A name, or the label of a conduit, that goes wherever there is room */
export interface WaitingLabel {
  spec: LabelSpec;
  idPrefix?: string;
  names: NamedThing;
  /** Where it may stand, the nearest spot first */
  spots(size: LabelSize): Iterable<LabelSpot>;
  /** Where a leader from there ends */
  leaderTarget(at: UvPoint, size: LabelSize): UvPoint;
}

/** A box, or the runs of a conduit */
interface NamedThing {
  box?: Box;
  runs?: readonly Box[];
}

export interface LabelSpot {
  /** Left and lower edge of the text */
  x: number;
  y: number;
  /**
   * How far it is from what it names, in heights of the text. At 0 a label is read as the name of what
   * is nearest; from farther away a leader tells.
   */
  away: number;
}

const CLOSE_ROWS = 8;
const MOST_ROWS = 24;
const ROW_GROWTH = 1.25;

/**
 * How far labels with leaders stand, in heights of their text: in rows that follow each other closely
 * at first, and then get out of a full drawing quickly.
 */
export function labelRows(): number[] {
  const rows = [0.8];
  while (rows.length < MOST_ROWS) {
    const last = rows.at(-1) ?? 1;
    rows.push(rows.length < CLOSE_ROWS ? last + 1 : last * ROW_GROWTH);
  }
  return rows;
}

/**
 * Finds room for one label after another: the nearest spot that is free, unless its leader would
 * cross too much. Where leaders still cross, labels change places.
 */
export function placeLabels(
  labels: readonly WaitingLabel[],
  room: TextRoom,
  heightOf: TextHeightOf,
): PlacedText[] {
  const look = (label: WaitingLabel) =>
    drawnAt(nearestPlace(label, labelSize(label.spec, heightOf), room));
  const placed = room.place(labels, look);
  return room.isDragging ? placed : untangled(placed, room, look);
}

/** The text on one of its spots */
type LabelFrame = LabelSpot & LabelSize;

interface LabelPlace {
  label: WaitingLabel;
  frame: LabelFrame;
  leader?: Segment;
}

type PlacedLabel = LabelPlace & PlacedText;

/** So many free spots are compared: after that it would only get farther away. */
const MOST_COMPARED = 60;

function nearestPlace(label: WaitingLabel, size: LabelSize, room: TextRoom): LabelPlace {
  const taken = room.taken();
  // The next step of a drag follows at once: any free spot will do.
  let left = room.isDragging ? 1 : MOST_COMPARED;
  let usual: LabelPlace | undefined;
  let best: LabelPlace | undefined;
  let least = Infinity;
  for (const spot of label.spots(size)) {
    if (spot.away >= least || left === 0) break;
    const frame = frameOf(spot, size);
    usual ??= placeAt(label, frame);
    if (!isFree(label, frame, taken)) continue;
    left -= 1;
    const place = placeAt(label, frame);
    const cost = spot.away + crossingCost(place, taken);
    if (cost < least) [best, least] = [place, cost];
  }
  const found = best ?? usual;
  if (!found) throw new Error(`No spot for the label of ${label.spec.id}`);
  return found;
}

/** Thousands of them are looked at: spread records would take longer than all else. */
function frameOf({ x, y, away }: LabelSpot, { w, h, textHeight }: LabelSize): LabelFrame {
  return { x, y, w, h, textHeight, away };
}

function placeAt(label: WaitingLabel, frame: LabelFrame): LabelPlace {
  if (frame.away === 0) return { label, frame };
  const at = boxCentre(frame);
  return { label, frame, leader: labelLeaderPoints(at, frame, label.leaderTarget(at, frame)) };
}

const keepDrawn = keepValues<PlacedLabel>();

/** A label keeps its shapes for as long as it stands where it stood. */
function drawnAt(place: LabelPlace): PlacedLabel {
  const { label, frame, leader } = place;
  const inputs = [frame.x, frame.y, frame.h, leader !== undefined];
  return keepDrawn(label, { key: "", inputs }, () => {
    const target = leader ? leader[1] : null;
    const look = { at: boxCentre(frame), size: frame, target };
    const { shapes, taken } = drawnLabel(label.spec, look, label.idPrefix);
    return { ...place, shapes, taken: taken.map((obstacle) => ({ ...obstacle, of: label })) };
  });
}

// ── Free spots ───────────────────────────────────────────────────────────────

/** From a box to its name */
export function nameGap(textHeight: number): number {
  return Math.max(1.75, 0.25 * textHeight);
}

/** Other things keep farther away from a name than its own, so that nobody takes it for theirs. */
const OTHERS_GAP = 1.25;
/** Share of a text's height that stays free round it */
const TEXT_MARGIN = 0.15;
/** From the edge of a display to the second line inside of it, and a little more */
const FRAME_EDGE = 1.75;

function isFree(label: WaitingLabel, frame: LabelFrame, taken: TakenRoom): boolean {
  const hasLeader = frame.away > 0;
  const room = growBox(frame, TEXT_MARGIN * frame.h);
  const isInTheWay = (obstacle: Obstacle) => {
    if (obstacle.of === label) return false;
    if (obstacle.ends) return crosses(obstacle.ends, frame);
    const mayBeMeant = !hasLeader && isThing(obstacle) && !isNamed(obstacle, label);
    return mayBeMeant || meetsText(obstacle, room, label);
  };
  const ownRoom = hasLeader ? room : growBox(frame, OTHERS_GAP * nameGap(frame.h));
  return !taken.find(ownRoom, isInTheWay);
}

function isThing({ kind }: Obstacle): boolean {
  return kind === "body" || kind === "frame" || kind === "run";
}

/** Something else that is drawn with the very same box is the same to the eye. */
function isNamed(obstacle: Obstacle, { names: { box, runs } }: WaitingLabel): boolean {
  if (runs?.includes(obstacle)) return true;
  if (!box || !isThing(obstacle)) return false;
  const { x, y, w, h } = obstacle;
  return x === box.x && y === box.y && w === box.w && h === box.h;
}

function liesAround(obstacle: Obstacle, { names: { box } }: WaitingLabel): boolean {
  const isBody = obstacle.kind === "body" || obstacle.kind === "frame";
  return isBody && box !== undefined && isInsideBox(box, obstacle);
}

/** A name may stand inside of a display that it names, or that is in front of what it names. */
function meetsText(obstacle: Obstacle, room: Box, label: WaitingLabel): boolean {
  if (!boxesOverlap(obstacle, room)) return false;
  const isSeenThrough = obstacle.kind === "frame" && liesAround(obstacle, label);
  return !isSeenThrough || !isInsideBox(room, growBox(obstacle, -FRAME_EDGE));
}

// ── Leaders ──────────────────────────────────────────────────────────────────

/** How much farther away a text rather stands, in its heights, than with a leader that crosses that */
const crossingCosts: Readonly<Record<ObstacleKind, number>> = {
  line: 1,
  run: 3,
  frame: 4,
  body: 4,
  height: 6,
  leader: 20,
  text: 200,
};

/** Of the worst thing that the leader crosses */
function crossingCost({ label, leader }: LabelPlace, taken: TakenRoom): number {
  let worst = 0;
  if (!leader) return worst;
  taken.findAlong(leader, (obstacle) => {
    const cost = crossingCosts[obstacle.kind];
    if (cost <= worst || obstacle.of === label || !crosses(leader, obstacle)) return false;
    if (!isNamed(obstacle, label) && !liesAround(obstacle, label)) worst = cost;
    return false;
  });
  return worst;
}

/** Also where it begins or ends inside of a box */
function crosses(segment: Segment, { ends, x, y, w, h }: Box & Pick<Obstacle, "ends">): boolean {
  if (ends) return segmentsCross(segment, ends);
  const isWithin = ({ u, v }: UvPoint) => u > x && u < x + w && v > y && v < y + h;
  return segment.some(isWithin) || segmentCrossesBox(segment, { x, y, w, h });
}

// ── Leaders that cross others ────────────────────────────────────────────────

/** A drawing without room for its texts has no better order either. */
const MOST_TRIES = 40;
const LEAST_GAIN = 0.01;

/**
 * Wherever a leader crosses another label, both look for better places. Their leaders get shorter or
 * cross less each time: so it comes to an end.
 */
function untangled(
  placed: readonly PlacedLabel[],
  room: TextRoom,
  look: (label: WaitingLabel) => PlacedLabel,
): PlacedLabel[] {
  const places = new Map(placed.map((place) => [place.label, place]));
  let tries = 0;
  for (let isSettled = false; !isSettled; ) {
    isSettled = true;
    for (const label of places.keys()) {
      const place = places.get(label);
      const other = place && crossedLabel(place, places, room.taken());
      if (!other || ++tries > MOST_TRIES) continue;
      const better = betterPlaces([place, other], room, look);
      if (!better) continue;
      isSettled = false;
      for (const text of [place, other]) room.lift(text);
      for (const text of better) {
        room.settle(text.label, room.take(text));
        places.set(text.label, text);
      }
    }
  }
  return [...places.values()];
}

/** Two labels change places, or look for room again, the first one first. The room stays as it is. */
function betterPlaces(
  pair: readonly [PlacedLabel, PlacedLabel],
  room: TextRoom,
  look: (label: WaitingLabel) => PlacedLabel,
): PlacedLabel[] | undefined {
  const [a, b] = pair;
  const costOf = (labels: readonly PlacedLabel[]) =>
    labels.reduce((sum, place) => sum + leaderCost(place, room.taken()), 0);
  const ways = [
    [() => inPlaceOf(b, a), () => inPlaceOf(a, b)],
    [() => look(a.label), () => look(b.label)],
  ];
  let best: PlacedLabel[] | undefined;
  let least = costOf(pair) - LEAST_GAIN;
  for (const way of ways) {
    for (const text of pair) room.lift(text);
    const tried = way.map((find) => room.take(find()));
    const cost = costOf(tried);
    const areFree = tried.every((text) => isFree(text.label, text.frame, room.taken()));
    if (areFree && cost < least) [best, least] = [tried, cost];
    for (const text of tried) room.lift(text);
    for (const text of pair) room.take(text);
  }
  return best;
}

function leaderCost(place: PlacedLabel, taken: TakenRoom): number {
  const length = place.leader ? distance(...place.leader) / place.frame.h : 0;
  return length + crossingCost(place, taken);
}

function crossedLabel(
  { label, leader }: PlacedLabel,
  places: ReadonlyMap<WaitingLabel, PlacedLabel>,
  taken: TakenRoom,
): PlacedLabel | undefined {
  const crossed =
    leader &&
    taken.findAlong(leader, (obstacle) => {
      return obstacle.of !== undefined && obstacle.of !== label && crosses(leader, obstacle);
    });
  return places.get(crossed?.of as WaitingLabel);
}

/** The label at the place of another one: its text begins or ends there, whichever is nearer. */
function inPlaceOf({ frame }: PlacedLabel, { label, frame: size, leader }: PlacedLabel) {
  const isRight = frame.x + frame.w / 2 > (leader?.[1].u ?? 0);
  const x = isRight ? frame.x : frame.x + frame.w - size.w;
  const spot = { x, y: frame.y + (frame.h - size.h) / 2, away: 1 };
  return drawnAt(placeAt(label, frameOf(spot, size)));
}
