import type { UvBounds, UvPoint } from "../scene";
import { distanceToSegment, pointBounds } from "./planeGeometry";

const FULL_TURN = 2 * Math.PI;

interface Circle {
  c: UvPoint;
  r: number;
}

/** An arc as markup stores it: its ends, then a point between them. */
export type ArcPoints = readonly [start: UvPoint, end: UvPoint, through: UvPoint];

/** The first three points of a path, when it has as many. */
export function arcPointsOf(points: readonly UvPoint[] | undefined): ArcPoints | null {
  const [start, end, through] = points ?? [];
  return start && end && through ? [start, end, through] : null;
}

/**
 * The turn from an arc's start to its end, counter-clockwise positive. The side of the chord tells
 * its direction, because on a nearly straight arc all angles are nearly the same:
 *
 *         through
 *        ╭───●───╮
 *   end ●┄┄┄┄┄┄┄┄┄● start     counter-clockwise: `through` lies to the right of the way to the end
 */
export function arcSweep(arc: ArcPoints, { c }: Circle): number {
  const [start, end, through] = arc;
  const toEnd = turnAbout(c, start, end);
  return sideOf(start, end, through) < 0 ? toEnd : toEnd - FULL_TURN;
}

/** Whether a point of the whole circle lies on the arc. */
function isOnArc([start, end, through]: ArcPoints, p: UvPoint): boolean {
  return sideOf(start, end, p) * sideOf(start, end, through) >= 0;
}

/** Positive to the left of the way from a to b, negative to its right. */
function sideOf(a: UvPoint, b: UvPoint, p: UvPoint): number {
  return (b.u - a.u) * (p.v - a.v) - (b.v - a.v) * (p.u - a.u);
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
    extremes.push(...furthest.filter((p) => isOnArc(arc, p)));
  }
  return pointBounds(extremes);
}

export function distanceToArc(p: UvPoint, arc: ArcPoints): number {
  const [start, end] = arc;
  const circle = circleThrough3(...arc);
  if (!circle) return distanceToSegment(p, start, end);
  const { c, r } = circle;
  const fromCentre = Math.hypot(p.u - c.u, p.v - c.v);
  const outwards = r / (fromCentre || 1);
  const onCircle = { u: c.u + (p.u - c.u) * outwards, v: c.v + (p.v - c.v) * outwards };
  if (isOnArc(arc, onCircle)) return Math.abs(fromCentre - r);
  return Math.min(Math.hypot(p.u - start.u, p.v - start.v), Math.hypot(p.u - end.u, p.v - end.v));
}

/** The circle through three points, or null when they lie on one line. */
export function circleThrough3(a: UvPoint, b: UvPoint, c: UvPoint): Circle | null {
  const d = 2 * (a.u * (b.v - c.v) + b.u * (c.v - a.v) + c.u * (a.v - b.v));
  if (Math.abs(d) < 1e-8) return null;
  const aa = a.u * a.u + a.v * a.v;
  const bb = b.u * b.u + b.v * b.v;
  const cc = c.u * c.u + c.v * c.v;
  const centre = {
    u: (aa * (b.v - c.v) + bb * (c.v - a.v) + cc * (a.v - b.v)) / d,
    v: (aa * (c.u - b.u) + bb * (a.u - c.u) + cc * (b.u - a.u)) / d,
  };
  const r = Math.hypot(a.u - centre.u, a.v - centre.v);
  return Number.isFinite(r) && r >= 1e-8 ? { c: centre, r } : null;
}

/** The turn from the direction of `start` to that of `p`, both seen from `c`, from 0 up to 2π. */
export function turnAbout(c: UvPoint, start: UvPoint, p: UvPoint): number {
  const turn = Math.atan2(p.v - c.v, p.u - c.u) - Math.atan2(start.v - c.v, start.u - c.u);
  return ((turn % FULL_TURN) + FULL_TURN) % FULL_TURN;
}
