import {
  type Box,
  boxesOverlap,
  growBox,
  isInsideBox,
} from "../../../../foundations/model/geometry/boxes";
import { segmentsCross } from "../../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../../foundations/model/scene";
import type { LabelFrame, WaitingLabel } from "./labelSpots";
import type { Obstacle, ObstacleKind, Segment, TakenRoom } from "./textRoom";
import type { LabelSize } from "./viewLabels";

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

/** Least share of a text's height by which it slides on */
const LEAST_SLIDE = 0.25;
/** Right on its margin a text would still be in the way, by a rounding error. */
const HAIR = 1e-6;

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

/** Inches: through a box as small as that, a leader seems to mean it. */
const SMALL_BOX = 12;
const SMALL_BOX_COST = 14;

/** How much farther away it rather stands than beside another rack, which would seem to be called so */
const DOUBT_COST = 8;

function crossingCost({ kind, w, h }: Obstacle): number {
  return kind === "frame" && Math.max(w, h) <= SMALL_BOX ? SMALL_BOX_COST : crossingCosts[kind];
}

/** Things stay where they are; other labels may make room. */
export interface LabelRoom {
  things: TakenRoom;
  labels: TakenRoom;
}

/**
 * What a label meets wherever it might stand. Each of them looks at thousands of places: so all that is
 * the same for each place is known before.
 */
export class LabelSurroundings {
  /** Round the text, and to the next text beside it */
  private readonly margin: UvPoint;
  private readonly wordMargin: UvPoint;
  /** Without a leader a name also keeps away from things that it might seem to mean. */
  private readonly nameMargin: UvPoint;

  constructor(
    private readonly label: WaitingLabel,
    { h, textHeight }: LabelSize,
    private readonly room: LabelRoom,
  ) {
    const margin = TEXT_MARGIN * h;
    const beside = margin + WORD_MARGIN * textHeight;
    const gap = OTHERS_GAP * nameGap(h);
    this.margin = { u: margin, v: margin };
    this.wordMargin = { u: beside, v: margin };
    this.nameMargin = { u: beside + gap, v: margin + gap };
  }

  thingAt(frame: LabelFrame): Obstacle | undefined {
    const margin = frame.away > 0 ? this.wordMargin : this.nameMargin;
    return this.room.things.find(frame, this.isInTheWay, margin);
  }

  /** What it costs a name with a leader to stand where something else would have its own */
  doubtAt(frame: Box & LabelSize): number {
    if (!this.label.names.box) return 0;
    const reach = { u: frame.textHeight, v: frame.textHeight };
    return this.room.things.find(frame, this.seemsNamed, reach) ? DOUBT_COST : 0;
  }

  labelAt(frame: LabelFrame): Obstacle | undefined {
    return this.room.labels.find(frame, this.isTaken, this.wordMargin);
  }

  /** Slides a text on past what is in its way; false if it may not slide as far. */
  slidesPast(frame: LabelFrame, { kind, x, y, w, h }: Obstacle): boolean {
    const { slideU, slideV } = frame;
    const isLevel = slideU !== 0;
    const way = Math.sign(slideU + slideV);
    const start = isLevel ? x - frame.x : y - frame.y;
    const hidden = way > 0 ? start + (isLevel ? w : h) : (isLevel ? frame.w : frame.h) - start;
    const margin = kind === "text" ? this.wordMargin : this.margin;
    const past = hidden + (isLevel ? margin.u : margin.v) + HAIR;
    const length = Math.max(past, LEAST_SLIDE * frame.h);
    if (length > Math.abs(slideU + slideV)) return false;
    const step = way * length;
    if (isLevel) {
      frame.x += step;
      frame.slideU -= step;
    } else {
      frame.y += step;
      frame.slideV -= step;
    }
    return true;
  }

  /** Labels that would have to make room for a place, until there are more than that */
  labelsToPush(frame: LabelFrame, leader: Segment | undefined, most: number): Set<object> {
    const pushed = new Set<object>();
    const push = ({ of }: Obstacle) => of !== undefined && pushed.add(of).size > most;
    this.room.labels.find(
      frame,
      (obstacle) => this.isTaken(obstacle, frame) && push(obstacle),
      this.wordMargin,
    );
    if (!leader || pushed.size > most) return pushed;
    this.room.labels.findAlong(
      leader,
      (obstacle) => obstacle.of !== this.label && crosses(leader, obstacle) && push(obstacle),
    );
    return pushed;
  }

  /** Of the worst thing or label that a leader crosses, or of the first one that costs enough */
  crossingCost(leader: Segment | undefined, enough = crossingCosts.text): number {
    if (!leader) return 0;
    const cost = this.costAlong(leader, this.room.labels, { known: 0, enough });
    return this.costAlong(leader, this.room.things, { known: cost, enough });
  }

  /** The same without other labels */
  thingCost(leader: Segment | undefined, enough: number): number {
    return leader ? this.costAlong(leader, this.room.things, { known: 0, enough }) : 0;
  }

  private costAlong(
    leader: Segment,
    taken: TakenRoom,
    { known, enough }: { known: number; enough: number },
  ): number {
    if (known >= enough) return known;
    let worst = known;
    taken.findAlong(leader, (obstacle) => {
      const cost = crossingCost(obstacle);
      if (cost <= worst || obstacle.of === this.label || !crosses(leader, obstacle)) return false;
      if (!isNamed(obstacle, this.label) && !liesAround(obstacle, this.label)) worst = cost;
      return worst >= enough;
    });
    return worst;
  }

  /** Things much smaller than a name stand in rows: there its leader is what everybody looks at. */
  private readonly seemsNamed = (obstacle: Obstacle, frame: Box & LabelSize): boolean => {
    const { kind, x, w } = obstacle;
    if (kind !== "body" || w < frame.w / 2) return false;
    if (isNamed(obstacle, this.label) || liesAround(obstacle, this.label)) return false;
    const isOver = x < frame.x + frame.w && x + w > frame.x;
    const reach = isOver ? { u: 0, v: frame.textHeight } : { u: frame.textHeight, v: 0 };
    return isWithin(obstacle, frame, reach);
  };

  private readonly isTaken = ({ of, ends }: Obstacle, frame: LabelFrame): boolean =>
    of !== this.label && (!ends || crosses(ends, frame));

  private readonly isInTheWay = (obstacle: Obstacle, frame: LabelFrame): boolean => {
    const { label, margin, wordMargin } = this;
    if (obstacle.kind === "text") return isWithin(obstacle, frame, wordMargin);
    if (obstacle.ends) return crosses(obstacle.ends, frame);
    if (frame.away === 0 && mayBeMeant(obstacle, frame, label)) return true;
    if (!isWithin(obstacle, frame, margin)) return false;
    return obstacle.kind !== "frame" || !isSeenThrough(obstacle, growBox(frame, margin.v), label);
  };
}

/** Whether a box overlaps another one or the margin round it */
function isWithin(box: Box, { x, y, w, h }: Box, { u, v }: UvPoint): boolean {
  return box.x < x + w + u && box.x + box.w > x - u && box.y < y + h + v && box.y + box.h > y - v;
}

/** Whether a name without a leader would seem to be that of something else */
function mayBeMeant(obstacle: Obstacle, frame: Box, label: WaitingLabel): boolean {
  if (!isThing(obstacle) || isNamed(obstacle, label)) return false;
  return nameRooms(frame, label).some((part) => boxesOverlap(obstacle, part));
}

/**
 * Where other things would seem to be named. A name right over or under its box, and no wider, may have
 * others beside that box, however near they are: so have the racks of a row their names.
 */
function nameRooms(frame: Box, { names: { box } }: WaitingLabel): Box[] {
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
function isSeenThrough(obstacle: Obstacle, text: Box, label: WaitingLabel): boolean {
  return liesAround(obstacle, label) && isInsideBox(text, growBox(obstacle, -FRAME_EDGE));
}

/** Also where it begins or ends inside of a box */
function crosses([a, b]: Segment, { ends, x, y, w, h }: Box & Pick<Obstacle, "ends">): boolean {
  if (ends) return segmentsCross([a, b], ends);
  if (Math.max(a.u, b.u) <= x || Math.min(a.u, b.u) >= x + w) return false;
  if (Math.max(a.v, b.v) <= y || Math.min(a.v, b.v) >= y + h) return false;
  // Its line runs past the box if all corners lie on one side of it.
  const [du, dv] = [b.u - a.u, b.v - a.v];
  const [left, right] = [dv * (x - a.u), dv * (x + w - a.u)];
  const [low, high] = [du * (y - a.v), du * (y + h - a.v)];
  return Math.min(low, high) < Math.max(left, right) && Math.max(low, high) > Math.min(left, right);
}
