import { labelLeaderPoints } from "../../../foundations/model/drawing/labelPlacement";
import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  segmentCrossesBox,
  segmentsCross,
  vecAdd,
} from "../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../foundations/model/scene";
import { labelBoxSize, type TextHeightOf } from "../../../foundations/model/text/textSizes";
import { type NearbyBoxes, nearbyBoxes } from "./nearbyBoxes";
import {
  type FindBlocker,
  type FoundRoom,
  findRooms,
  type PlacedItem,
  type RoomToSearch,
  type TakenBox,
} from "./roomSearch";
import {
  boxBetween,
  type DrawnLabel,
  drawnLabel,
  grownBox,
  type LabelSize,
  type LabelSpec,
  slideToLongerPart,
} from "./viewLabels";

/** The label of a conduit. It stands by the conduit's longest segment, always with a leader to it. */
export interface ConduitLabel extends PlacedItem {
  spec: LabelSpec;
  segment: LongestSegment;
  runs: readonly ConduitRun[];
  /** One that the user has moved has its room already. */
  moved?: DrawnLabel;
}

/** A straight part of a conduit, as the box that others keep clear of */
export interface ConduitRun extends Box {
  ends: [UvPoint, UvPoint];
}

export function conduitLabel(
  label: Omit<ConduitLabel, "taken" | "moved">,
  offset: UvPoint | undefined,
  heightOf: TextHeightOf,
): ConduitLabel {
  if (!offset) return { ...label, taken: [] };
  const moved = labelAt(label, vecAdd(label.segment.mid, offset), heightOf);
  return { ...label, taken: [moved.frame], moved };
}

function labelAt(
  { spec, segment }: Omit<ConduitLabel, "taken">,
  at: UvPoint,
  heightOf: TextHeightOf,
): DrawnLabel {
  const size = labelBoxSize(spec.text, spec.textSize, heightOf);
  return drawnLabel(spec, { at, size, target: leaderTarget(at, size, segment) }, "conn-");
}

/**
 * The labels of all conduits of a view. Those that the user has not moved stand clear of all boxes
 * and of each other, as near to their usual places as they can, and where possible so that their
 * leaders cross no other conduit or text.
 */
export function placeConduitLabels(
  labels: readonly ConduitLabel[],
  room: RoomToSearch,
  heightOf: TextHeightOf,
): FoundRoom[] {
  let runs: NearbyBoxes<ConduitRun> | undefined;
  return findRooms(labels, room, (label, taken, blockerOf) => {
    const { moved } = label;
    if (moved) return { shapes: moved.shapes, boxes: label.taken, free: [], blockers: [] };
    runs ??= nearbyBoxes(labels.flatMap((other) => other.runs));
    const { at, ...found } = freeSpot(label, { taken, blockerOf, runs, heightOf });
    const { shapes, frame } = labelAt(label, at, heightOf);
    const box: TakenBox = { ...frame, isText: true };
    taken.add(box);
    return { shapes, boxes: [box], ...found };
  });
}

interface Surroundings {
  taken: NearbyBoxes<TakenBox>;
  blockerOf: FindBlocker;
  runs: NearbyBoxes<ConduitRun>;
  heightOf: TextHeightOf;
}

function freeSpot(
  { spec, segment, runs: own }: ConduitLabel,
  { taken, blockerOf, runs, heightOf }: Surroundings,
): { at: UvPoint } & Pick<FoundRoom, "free" | "blockers"> {
  const size = labelBoxSize(spec.text, spec.textSize, heightOf);
  const blockers = new Set<Box>();
  let usual: UvPoint | undefined;
  let least: { crossings: number; at?: UvPoint; free: Box[] } = { crossings: Infinity, free: [] };
  for (const at of labelSpots(segment, size)) {
    usual ??= at;
    const frame = grownBox(frameAt(at, size), size.h / 4);
    const blocker = blockerOf(frame);
    if (blocker) {
      blockers.add(blocker);
      continue;
    }
    const leader = labelLeaderPoints(at, size, leaderTarget(at, size, segment));
    const leaderBox = boxBetween(...leader);
    const crossed = [
      ...runs
        .near(leaderBox)
        .filter((run) => !own.includes(run) && segmentsCross(run.ends, leader)),
      ...taken.near(leaderBox).filter((box) => box.isText && segmentCrossesBox(leader, box)),
    ];
    const free = [frame, leaderBox];
    if (crossed.length === 0) return { at, free, blockers: [...blockers] };
    for (const box of crossed) blockers.add(box);
    if (crossed.length < least.crossings) least = { crossings: crossed.length, at, free };
  }
  return { at: least.at ?? usual ?? segment.mid, free: least.free, blockers: [...blockers] };
}

function frameAt({ u, v }: UvPoint, { w, h }: LabelSize): Box {
  return { x: u - w / 2, y: v - h / 2, w, h };
}

const SIDE_GAP = 6;
const STEPS_AWAY = 8;
/** Shares of the segment's length by which a label may slide along it */
const SLIDES = [0, 0.2, -0.2, 0.4, -0.4];

/**
 * The places beside a segment, the best first: at its middle, then along it, on both of its sides,
 * and only then farther away.
 */
function* labelSpots({ a, b, mid, vertical }: LongestSegment, { w, h }: LabelSize) {
  const length = Math.hypot(b.u - a.u, b.v - a.v);
  for (let step = 0; step < STEPS_AWAY; step++) {
    const away = SIDE_GAP * (step + 1) + (vertical ? w : h) / 2;
    for (const slide of SLIDES) {
      const along = slide * length;
      for (const side of [1, -1]) {
        const offset = vertical
          ? { u: side * away, v: 5 + along }
          : { u: 8 + along, v: side * away };
        yield vecAdd(mid, offset);
      }
    }
  }
}

// ── The segment that a label stands by ───────────────────────────────────────

interface LongestSegment {
  a: UvPoint;
  b: UvPoint;
  mid: UvPoint;
  vertical: boolean;
}

/** The first of the longest segments of a path */
export function longestSegment(points: readonly UvPoint[]): LongestSegment | null {
  let longest: LongestSegment | null = null;
  let length = -1;
  for (const [i, b] of points.entries()) {
    const a = points[i - 1];
    if (!a) continue;
    const [du, dv] = [Math.abs(b.u - a.u), Math.abs(b.v - a.v)];
    if (Math.hypot(du, dv) <= length) continue;
    length = Math.hypot(du, dv);
    longest = { a, b, mid: { u: (a.u + b.u) / 2, v: (a.v + b.v) / 2 }, vertical: dv > du };
  }
  return longest;
}

function leaderTarget(at: UvPoint, size: LabelSize, segment: LongestSegment): UvPoint {
  const { a, b, mid, vertical } = segment;
  const gap = Math.max(size.h / 2 + 1, 4);
  const slide = (axis: "u" | "v", half: number) =>
    slideToLongerPart(at[axis], half + 1 + gap, {
      min: Math.min(a[axis], b[axis]),
      max: Math.max(a[axis], b[axis]),
    });
  return vertical
    ? { u: mid.u, v: slide("v", size.h / 2) }
    : { u: slide("u", size.w / 2), v: mid.v };
}
