import { boxBetween } from "../../../../foundations/model/geometry/boxes";
import { clamp } from "../../../../foundations/model/geometry/clamp";
import type { UvBounds, UvPoint } from "../../../../foundations/model/scene";
import type { LabelSpot, WaitingLabel } from "./labelPlacement";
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

/** The label of a conduit. It stands by the conduit's longest segment, always with a leader to it. */
export function waitingConduitLabel(spec: LabelSpec, segment: LongestSegment): WaitingLabel {
  return {
    spec,
    idPrefix: ID_PREFIX,
    box: boxBetween(segment.a, segment.b),
    spots: (size, away) => labelSpots(segment, size, away),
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
  return drawnLabel(spec, { at, size, target: leaderTarget(at, size, segment), box }, ID_PREFIX);
}

const SIDE_GAP = 6;
/** How far from the middle labels stand along their segment: shares of its length */
const SLIDES = [0, 0.25, -0.25, 0.5, -0.5];
/** In widths of its label: one that is seen from its end has room beside it, too. */
const LEAST_LENGTH = 3;

/** At its middle first, then along it, on both of its sides */
function labelSpots(segment: LongestSegment, size: LabelSize, away: number): LabelSpot[] {
  const { a, b, mid, vertical } = segment;
  const least = vertical ? 0 : LEAST_LENGTH * size.w;
  const length = Math.max(Math.hypot(b.u - a.u, b.v - a.v), least);
  return SLIDES.flatMap((slide) =>
    [1, -1].map((side) => {
      // So much off the middle that the leader goes aslant
      const at = vertical
        ? { u: mid.u + side * (size.w / 2 + SIDE_GAP + away), v: mid.v + 5 + slide * length }
        : { u: mid.u + 8 + slide * length, v: mid.v + side * (size.h / 2 + SIDE_GAP + away) };
      return { at, target: leaderTarget(at, size, segment) };
    }),
  );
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
