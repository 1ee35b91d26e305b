import {
  type Box,
  boxCentre,
  boxesOverlap,
  growBox,
  isInsideBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  segmentCrossesBox,
  segmentsCross,
} from "../../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../../foundations/model/scene";
import type { Obstacle, ObstacleKind, Segment, TakenRoom } from "./textRoom";
import { type LabelSize, type LabelSpec, labelLeaderPoints } from "./viewLabels";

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
  /** How far it may slide from there, past what is in the way: along one of the axes */
  slide?: UvPoint;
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

// ── Places ───────────────────────────────────────────────────────────────────

/** The text on one of its spots, or a little farther along */
type LabelFrame = LabelSpot & LabelSize;

export interface LabelPlace {
  label: WaitingLabel;
  frame: LabelFrame;
  leader?: Segment;
}

export function placeAt(label: WaitingLabel, spot: LabelSpot, size: LabelSize): LabelPlace {
  return withLeader(label, frameOf(spot, size));
}

/** Thousands of them are looked at: spread records would take longer than all else. */
function frameOf({ x, y, away }: LabelSpot, { w, h, textHeight }: LabelSize): LabelFrame {
  return { x, y, w, h, textHeight, away };
}

function withLeader(label: WaitingLabel, frame: LabelFrame): LabelPlace {
  if (frame.away === 0) return { label, frame };
  const at = boxCentre(frame);
  return { label, frame, leader: labelLeaderPoints(at, frame, label.leaderTarget(at, frame)) };
}

/** What a label sees of the room */
interface LabelSearch {
  label: WaitingLabel;
  size: LabelSize;
  taken: TakenRoom;
  /** Labels that would have to make room: where this is given, they aren't in the way. */
  pushed?: Set<object>;
}

/** Least share of a text's height by which it slides on */
const LEAST_SLIDE = 0.25;

/** The first free place from a spot to where the text may slide */
export function freePlace(search: LabelSearch, spot: LabelSpot): LabelPlace | undefined {
  const { label, size, pushed } = search;
  const frame = frameOf(spot, size);
  const { u, v } = spot.slide ?? { u: 0, v: 0 };
  const [margin, least] = [TEXT_MARGIN * size.h, LEAST_SLIDE * size.h];
  while (Math.abs(frame.x - spot.x) <= Math.abs(u) && Math.abs(frame.y - spot.y) <= Math.abs(v)) {
    pushed?.clear();
    const blocker = findInTheWay(search, frame);
    if (!blocker) return withLeader(label, frame);
    const { x, y, w, h } = blocker;
    if (u > 0) frame.x = Math.max(frame.x + least, x + w + margin);
    else if (u < 0) frame.x = Math.min(frame.x - least, x - margin - size.w);
    else if (v > 0) frame.y = Math.max(frame.y + least, y + h + margin);
    else if (v < 0) frame.y = Math.min(frame.y - least, y - margin - size.h);
    else return undefined;
  }
  return undefined;
}

export function isFree({ label, frame }: LabelPlace, taken: TakenRoom): boolean {
  return !findInTheWay({ label, size: frame, taken }, frame);
}

/** From a box to its name */
export function nameGap(textHeight: number): number {
  return Math.max(1.75, 0.25 * textHeight);
}

/** Other things keep so much farther away from a name than its own that nobody takes it for theirs. */
const OTHERS_GAP = 2;
/** Share of a text's height that stays free above and below it */
const TEXT_MARGIN = 0.15;
/** And beside it, to the next text: nearer than that, the two read like one. */
const WORD_MARGIN = 0.5;
/** From the edge of a display to the second line inside of it, and a little more */
const FRAME_EDGE = 1.75;

function findInTheWay(
  { label, taken, pushed }: LabelSearch,
  frame: LabelFrame,
): Obstacle | undefined {
  const room = growBox(frame, TEXT_MARGIN * frame.h);
  const wordRoom = widerBox(room, WORD_MARGIN * frame.textHeight, 0);
  const hasLeader = frame.away > 0;
  const isInTheWay = (obstacle: Obstacle) => {
    if (obstacle.kind === "text") return boxesOverlap(obstacle, wordRoom);
    if (obstacle.ends) return crosses(obstacle.ends, frame);
    const mayBeMeant =
      !hasLeader &&
      isThing(obstacle) &&
      !isNamed(obstacle, label) &&
      nameRooms(frame, label).some((part) => boxesOverlap(obstacle, part));
    return mayBeMeant || meetsText(obstacle, room, label);
  };
  const gap = hasLeader ? 0 : OTHERS_GAP * nameGap(frame.h);
  return taken.find(widerBox(wordRoom, gap, gap), (obstacle) => {
    if (obstacle.of === label || !isInTheWay(obstacle)) return false;
    if (!pushed || !obstacle.of) return true;
    pushed.add(obstacle.of);
    return false;
  });
}

/**
 * Where other things would seem to be named. A name right over or under its box, and no wider, may have
 * others beside that box, however near they are: so have the racks of a row their names.
 */
function nameRooms(frame: LabelFrame, { names: { box } }: WaitingLabel): Box[] {
  const gap = nameGap(frame.h);
  const far = OTHERS_GAP * gap;
  const isOver = box && frame.x >= box.x && frame.x + frame.w <= box.x + box.w;
  const isOutside = box && (frame.y >= box.y + box.h || frame.y + frame.h <= box.y);
  if (!isOver || !isOutside) return [widerBox(frame, far, far)];
  return [widerBox(frame, 0, far), widerBox(frame, far, 0.99 * gap)];
}

function widerBox({ x, y, w, h }: Box, u: number, v: number): Box {
  return { x: x - u, y: y - v, w: w + 2 * u, h: h + 2 * v };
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
export const crossingCosts: Readonly<Record<ObstacleKind, number>> = {
  line: 1,
  run: 3,
  frame: 4,
  body: 4,
  height: 6,
  leader: 20,
  text: 60,
};

/** Of the worst thing that the leader crosses */
export function crossingCost(
  { label, leader }: LabelPlace,
  { taken, pushed }: Pick<LabelSearch, "taken" | "pushed">,
): number {
  let worst = 0;
  if (!leader) return worst;
  taken.findAlong(leader, (obstacle) => {
    const { kind, of } = obstacle;
    const canPush = pushed && of;
    if (of === label || (!canPush && crossingCosts[kind] <= worst)) return false;
    if (!crosses(leader, obstacle)) return false;
    if (canPush) pushed.add(of);
    else if (!isNamed(obstacle, label) && !liesAround(obstacle, label)) worst = crossingCosts[kind];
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
