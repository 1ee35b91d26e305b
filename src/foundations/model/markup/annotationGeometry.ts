import type { Box } from "../geometry/boxResize";
import { type Circle, type CloudArc, circleThrough3, turnAbout } from "../geometry/paths";
import { distanceToSegment } from "../geometry/planeGeometry";
import type { Annotation, SheetAnnotation, UvBounds, UvPoint } from "../scene";

// ── Arcs ────────────────────────────────────────────────────────────────────

/** An arc as markup stores it: its ends, then a point between them. */
export type ArcPoints = readonly [start: UvPoint, end: UvPoint, through: UvPoint];

/** The first three points of a path, when it has as many. */
export function arcPointsOf(points: readonly UvPoint[] | undefined): ArcPoints | null {
  const [start, end, through] = points ?? [];
  return start && end && through ? [start, end, through] : null;
}

/** Whether a point of the circle lies on the arc's side of it. */
export function isOnArc(
  [start, end, through]: ArcPoints,
  p: UvPoint,
  circle: Circle,
  tolerance = 0.001,
): boolean {
  const toEnd = turnAbout(circle.c, start, end);
  const toPoint = turnAbout(circle.c, start, p);
  const runsCounterClockwise = turnAbout(circle.c, start, through) <= toEnd + tolerance;
  return runsCounterClockwise
    ? toPoint <= toEnd + tolerance || toPoint >= 2 * Math.PI - tolerance
    : toPoint >= toEnd - tolerance || toPoint <= tolerance;
}

export function arcBounds(arc: ArcPoints): UvBounds {
  const extremes: UvPoint[] = [...arc];
  const circle = circleThrough3(...arc);
  if (circle) {
    const { c, r } = circle;
    const furthest = [
      { u: c.u + r, v: c.v },
      { u: c.u, v: c.v + r },
      { u: c.u - r, v: c.v },
      { u: c.u, v: c.v - r },
    ];
    extremes.push(...furthest.filter((p) => isOnArc(arc, p, circle)));
  }
  return {
    minU: Math.min(...extremes.map((p) => p.u)),
    maxU: Math.max(...extremes.map((p) => p.u)),
    minV: Math.min(...extremes.map((p) => p.v)),
    maxV: Math.max(...extremes.map((p) => p.v)),
  };
}

export function distanceToArc(p: UvPoint, arc: ArcPoints): number {
  const [start, end] = arc;
  const circle = circleThrough3(...arc);
  if (!circle) return distanceToSegment(p, start, end);
  if (isOnArc(arc, p, circle, 0.01)) {
    return Math.abs(Math.hypot(p.u - circle.c.u, p.v - circle.c.v) - circle.r);
  }
  return Math.min(Math.hypot(p.u - start.u, p.v - start.v), Math.hypot(p.u - end.u, p.v - end.v));
}

// ── Revision clouds ─────────────────────────────────────────────────────────

export interface CloudBump extends CloudArc {
  /** Half the distance from `a` to `b`. */
  r: number;
}

const MOST_BUMPS = 48;

/** Outward bumps along the four sides of a box, all of about the same size. */
export function cloudBumps(x: number, y: number, w: number, h: number): CloudBump[] {
  const width = Math.max(Math.abs(w), 0.01);
  const height = Math.max(Math.abs(h), 0.01);
  const [across, up] = bumpCounts(width, height);
  const corners = [
    { u: x, v: y },
    { u: x + width, v: y },
    { u: x + width, v: y + height },
    { u: x, v: y + height },
  ] as const;
  return [
    ...bumpsAlong(corners[0], corners[1], across, { u: 0, v: -1 }),
    ...bumpsAlong(corners[1], corners[2], up, { u: 1, v: 0 }),
    ...bumpsAlong(corners[2], corners[3], across, { u: 0, v: 1 }),
    ...bumpsAlong(corners[3], corners[0], up, { u: -1, v: 0 }),
  ];
}

/** The counts whose bumps differ least between the sides and come nearest to the wanted size. */
function bumpCounts(width: number, height: number): [across: number, up: number] {
  const shorter = Math.min(width, height);
  // The wanted size counts inches of the drawing, or of paper for small boxes.
  const wanted = Math.max(shorter / 4, Math.min(shorter, width > 4 ? 18 : 0.35));
  const most = (length: number) =>
    Math.max(1, Math.min(MOST_BUMPS, Math.ceil(length / Math.max(0.45 * wanted, 0.01))));
  let best: [number, number] = [1, 1];
  let least = Number.POSITIVE_INFINITY;
  for (let across = 1; across <= most(width); across++) {
    for (let up = 1; up <= most(height); up++) {
      const [wide, high] = [width / across, height / up];
      const cost = Math.abs(wide - high) + 0.15 * Math.abs((wide + high) / 2 - wanted);
      if (cost >= least) continue;
      least = cost;
      best = [across, up];
    }
  }
  return best;
}

function bumpsAlong(from: UvPoint, to: UvPoint, count: number, outward: UvPoint): CloudBump[] {
  const at = (i: number) => ({
    u: from.u + ((to.u - from.u) * i) / count,
    v: from.v + ((to.v - from.v) * i) / count,
  });
  return Array.from({ length: count }, (_, i) => {
    const [a, b] = [at(i), at(i + 1)];
    const r = Math.hypot(b.u - a.u, b.v - a.v) / 2;
    const crown = { u: (a.u + b.u) / 2 + outward.u * r, v: (a.v + b.v) / 2 + outward.v * r };
    return { a, b, r, crown };
  });
}

/** The cloud as a polygon, for its extent and for readers that know no bumps. */
export function cloudOutline(bumps: readonly CloudBump[]): UvPoint[] {
  return bumps.flatMap(({ a, b, crown }, index) => {
    const middle = { u: (a.u + b.u) / 2, v: (a.v + b.v) / 2 };
    const samples = Array.from({ length: 7 }, (_, k) => {
      const [cos, sin] = [Math.cos((Math.PI * k) / 6), Math.sin((Math.PI * k) / 6)];
      return {
        u: middle.u + cos * (a.u - middle.u) + sin * (crown.u - middle.u),
        v: middle.v + cos * (a.v - middle.v) + sin * (crown.v - middle.v),
      };
    });
    return index === 0 ? samples : samples.slice(1);
  });
}

export interface DegreeArc {
  cx: number;
  cy: number;
  r: number;
  /** Degrees from 0 up to 360; the arc runs counter-clockwise from start to end. */
  start: number;
  end: number;
}

export function cloudBumpArc({ a, b, crown, r }: CloudBump): DegreeArc | null {
  if (!(r > 0)) return null;
  const [cx, cy] = [(a.u + b.u) / 2, (a.v + b.v) / 2];
  const angleOf = (p: UvPoint) => ((Math.atan2(p.v - cy, p.u - cx) * 180) / Math.PI + 360) % 360;
  const [atA, atB, atCrown] = [angleOf(a), angleOf(b), angleOf(crown)];
  const crownFollowsA =
    atA <= atB ? atA <= atCrown && atCrown <= atB : atCrown >= atA || atCrown <= atB;
  const [start, end] = crownFollowsA ? [atA, atB] : [atB, atA];
  return { cx, cy, r, start, end };
}

// ── Tags, arrow heads and corners ───────────────────────────────────────────

/** Corners of a hexagon that stands on a tip. */
export function hexagonPoints(cu: number, cv: number, r: number): UvPoint[] {
  return [-30, 30, 90, 150, 210, 270].map((degrees) => {
    const angle = (degrees * Math.PI) / 180;
    return { u: cu + r * Math.cos(angle), v: cv + r * Math.sin(angle) };
  });
}

export function arrowHeadPoints(tip: UvPoint, from: UvPoint, size: number): UvPoint[] {
  const length = Math.hypot(tip.u - from.u, tip.v - from.v) || 1;
  const [du, dv] = [(tip.u - from.u) / length, (tip.v - from.v) / length];
  const base = { u: tip.u - du * size, v: tip.v - dv * size };
  const half = 0.45 * size;
  return [
    tip,
    { u: base.u - dv * half, v: base.v + du * half },
    { u: base.u + dv * half, v: base.v - du * half },
  ];
}

/** The range of the corner radius field: a rounder corner than half the shorter side is none. */
export function cornerRadiusRange(w: number, h: number): { max: number; step: number } {
  const half = Math.min(Math.abs(w), Math.abs(h)) / 2;
  const max = Number.isFinite(half) ? half : 0;
  if (max >= 10) return { max, step: 0.5 };
  if (max >= 2) return { max, step: 0.1 };
  if (max >= 0.5) return { max, step: 0.05 };
  return { max, step: max > 0 ? max / 10 : 0.01 };
}

export function clampCornerRadius(radius: number | undefined, w: number, h: number): number {
  if (radius === undefined || !Number.isFinite(radius) || radius <= 0) return 0;
  return Math.min(radius, cornerRadiusRange(w, h).max);
}

/** The frame of a picture: as wide as the box, as high as the picture's proportions ask. */
export function fitFrameToAspect(
  box: { w: number },
  aspect: number | undefined,
): { w: number; h: number } {
  const usable = aspect !== undefined && Number.isFinite(aspect) && aspect > 0 ? aspect : 1;
  const w = Math.max(Math.abs(box.w), 0.0001);
  return { w, h: Math.max(w / usable, 0.0001) };
}

// ── Paths and hits ──────────────────────────────────────────────────────────

type PathItem = Pick<SheetAnnotation, "annotationType" | "points"> & Box;

/** The points of a path in the surface's own units; a path without points is a level line. */
export function annotationPathPoints({ points, x, y, w, h }: Omit<PathItem, "annotationType">) {
  if (points && points.length >= 2) return points.map((p) => ({ u: p.u + x, v: p.v + y }));
  return [
    { u: x, v: y + h / 2 },
    { u: x + w, v: y + h / 2 },
  ];
}

/** Whether a press at p meets an item of flat markup: its line, or its whole box. */
export function hitTestAnnotation(item: PathItem, p: UvPoint, tolerance = 6): boolean {
  const { annotationType: type, x, y, w, h } = item;
  const points = item.points && item.points.length >= 2 ? annotationPathPoints(item) : [];
  const arc = type === "arc" ? arcPointsOf(points) : null;
  if (arc) return distanceToArc(p, arc) <= tolerance;
  if (points.length > 0 && (type === "line" || type === "arrow" || type === "polyline")) {
    return points.some((b, i) => {
      const a = points[i - 1];
      return a !== undefined && distanceToSegment(p, a, b) <= tolerance;
    });
  }
  return (
    p.u >= x - tolerance &&
    p.u <= x + w + tolerance &&
    p.v >= y - tolerance &&
    p.v <= y + h + tolerance
  );
}

/**
 * Whether new markup on a plan with an editable vector background becomes part of that
 * background. Tags, legends, pictures and measurements stay items of their own.
 */
export function drawsIntoPlanBackground(
  type: Annotation["annotationType"],
  annotation: Pick<Annotation, "measure">,
): boolean {
  return !annotation.measure && type !== "tag" && type !== "tagKey" && type !== "graphic";
}
