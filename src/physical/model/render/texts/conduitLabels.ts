import {
  type Box,
  boundsBox,
  boxBetween,
  isInsideBox,
} from "../../../../foundations/model/geometry/boxes";
import { clamp } from "../../../../foundations/model/geometry/clamp";
import { vecAdd } from "../../../../foundations/model/geometry/planeGeometry";
import type { UvBounds, UvPoint } from "../../../../foundations/model/scene";
import { type LabelSpot, labelRows, type WaitingLabel } from "./labelSpots";
import {
  type DrawnLabel,
  drawnLabel,
  type LabelSize,
  type LabelSpec,
  movedLabelPlace,
  slideToLongerPart,
  type TextHeights,
} from "./viewLabels";

const ID_PREFIX = "conn-";

interface LabelledConduit {
  segment: LongestSegment;
  runs: readonly Box[];
  shownPart?: UvBounds;
}

/** The label of a conduit. It stands by the conduit's longest segment, always with a leader to it. */
export function waitingConduitLabel(
  spec: LabelSpec,
  { segment, runs, shownPart }: LabelledConduit,
): WaitingLabel {
  return {
    spec,
    idPrefix: ID_PREFIX,
    names: { runs },
    spots: (size) => {
      const spots = labelSpots(segment, size);
      return shownPart ? seenSpots([...spots], size, shownPart) : spots;
    },
    leaderTarget: (at, size) => leaderTarget(at, size, segment),
  };
}

/** One that the user has moved, its centre at an offset from the middle of the segment */
export function movedConduitLabel(
  spec: LabelSpec,
  { segment, offset }: { segment: LongestSegment; offset: UvPoint },
  heights: TextHeights,
): DrawnLabel {
  const box = boxBetween(segment.a, segment.b);
  const { at, size } = movedLabelPlace(spec, { box, offset }, heights);
  return drawnLabel(spec, { at, size, target: leaderTarget(at, size, segment) }, ID_PREFIX);
}

const SIDE_GAP = 6;
/** Where labels begin to slide along the segment, and how far: shares of its length */
const SLIDES = [
  [0, 0.2],
  [0, -0.2],
  [0.2, 0.2],
  [-0.2, -0.2],
  [0.4, 0.2],
  [-0.4, -0.2],
] as const;
/** In widths of its label: one that is seen from its end has room on both sides, too. */
const LEAST_SLIDING_ROOM = 3;

/**
 * The places beside a segment, the best first: at its middle, then along it, on both of its sides,
 * beyond its ends, and only then farther away.
 */
function* labelSpots(
  { a, b, mid, vertical }: LongestSegment,
  size: LabelSize,
): Generator<LabelSpot> {
  const least = vertical ? 0 : LEAST_SLIDING_ROOM * size.w;
  const length = Math.max(Math.hypot(b.u - a.u, b.v - a.v), least);
  const [halfLength, halfWidth] = vertical ? [size.h / 2, size.w / 2] : [size.w / 2, size.h / 2];
  // So much off the middle that the leader goes aslant
  const lean = vertical ? 5 : 8;
  const towards = (along: number, aside: number): UvPoint =>
    vertical ? { u: aside, v: along } : { u: along, v: aside };
  for (const away of labelRows()) {
    const spotAt = (offset: UvPoint, slide: UvPoint): LabelSpot => {
      const at = vecAdd(mid, offset);
      return { x: at.u - size.w / 2, y: at.v - size.h / 2, away, slideU: slide.u, slideV: slide.v };
    };
    const aside = SIDE_GAP + (away - 1) * size.textHeight + halfWidth;
    for (const [start, slide] of SLIDES) {
      for (const side of [1, -1]) {
        yield spotAt(towards(lean + start * length, side * aside), towards(slide * length, 0));
      }
    }
    const beyond = length / 2 + away * size.textHeight + halfLength;
    for (const end of [1, -1]) {
      for (const side of [1, -1]) {
        yield spotAt(towards(end * beyond, side * aside), towards(0, -side * aside));
      }
    }
  }
}

function seenSpots(spots: LabelSpot[], { w, h }: LabelSize, part: UvBounds): LabelSpot[] {
  const seen = spots.filter(({ x, y }) => isInsideBox({ x, y, w, h }, boundsBox(part)));
  return seen.length > 0 ? seen : spots;
}

// ── The segment that a label stands by ───────────────────────────────────────

interface LongestSegment {
  a: UvPoint;
  b: UvPoint;
  mid: UvPoint;
  vertical: boolean;
}

/** The first of the longest segments of a path, or of what a part of the drawing shows of them */
export function longestSegment(
  points: readonly UvPoint[],
  shownPart?: UvBounds,
): LongestSegment | null {
  let longest: LongestSegment | null = null;
  let length = -1;
  for (const [i, end] of points.entries()) {
    const start = points[i - 1];
    const [a, b] = start ? (shownPart ? clippedRun(start, end, shownPart) : [start, end]) : [];
    if (!a || !b) continue;
    const [du, dv] = [Math.abs(b.u - a.u), Math.abs(b.v - a.v)];
    if (Math.hypot(du, dv) <= length) continue;
    length = Math.hypot(du, dv);
    longest = { a, b, mid: { u: (a.u + b.u) / 2, v: (a.v + b.v) / 2 }, vertical: dv > du };
  }
  return longest;
}

/** Runs follow the axes: what lies in the part begins and ends at its edges. */
function clippedRun(a: UvPoint, b: UvPoint, { minU, maxU, minV, maxV }: UvBounds): UvPoint[] {
  const isBeside =
    Math.max(a.u, b.u) < minU ||
    Math.min(a.u, b.u) > maxU ||
    Math.max(a.v, b.v) < minV ||
    Math.min(a.v, b.v) > maxV;
  if (isBeside) return [];
  return [a, b].map(({ u, v }) => ({ u: clamp(u, minU, maxU), v: clamp(v, minV, maxV) }));
}

function leaderTarget(at: UvPoint, size: LabelSize, segment: LongestSegment): UvPoint {
  const { a, b, mid, vertical } = segment;
  const gap = Math.max(size.h / 2 + 1, 4);
  const slide = (axis: "u" | "v", half: number) => {
    const [min, max] = [Math.min(a[axis], b[axis]), Math.max(a[axis], b[axis])];
    // At its end, the leader would seem to mean the box there.
    const inset = Math.min((max - min) / 4, size.h);
    return slideToLongerPart(at[axis], half + 1 + gap, { min: min + inset, max: max - inset });
  };
  return vertical
    ? { u: mid.u, v: slide("v", size.h / 2) }
    : { u: slide("u", size.w / 2), v: mid.v };
}
