import type { ViewTransform } from "../canvas/camera";
import type { Point, UvPoint } from "../scene";
import { type ArcPoints, arcSweep, circleThrough3 } from "./arcs";
import { clamp } from "./clamp";
import { rotateAboutPoint } from "./planeGeometry";

/** One bump of a revision cloud: the arc from `a` to `b` over its outermost point `crown`. */
export interface CloudArc {
  a: UvPoint;
  b: UvPoint;
  crown: UvPoint;
}

/** A hop of one run over another that it crosses: centre and radius. */
export interface LineJump {
  u: number;
  v: number;
  r: number;
}

// ── Path texts for the screen ───────────────────────────────────────────────

/** The arc from `start` to `end` that passes `through`; a straight line when the three are in line. */
export function arcPath(start: Point, end: Point, through: Point): string {
  const [a, b, t] = [asUv(start), asUv(end), asUv(through)];
  const circle = circleThrough3(a, b, t);
  if (!circle) return `M ${start.x} ${start.y} L ${end.x} ${end.y}`;
  const sweep = arcSweep([a, b, t], circle);
  const large = Math.abs(sweep) > Math.PI + 1e-4 ? 1 : 0;
  // On a screen, y grows downwards: what counts as counter-clockwise here looks clockwise there.
  return `M ${start.x} ${start.y} A ${circle.r} ${circle.r} 0 ${large} ${sweep > 0 ? 1 : 0} ${end.x} ${end.y}`;
}

function asUv(p: Point): UvPoint {
  return { u: p.x, v: p.y };
}

/** The closed outline of a revision cloud, each bump one half circle. */
export function cloudOutlinePath(
  bumps: readonly CloudArc[],
  toScreen: (p: UvPoint) => Point,
): string {
  const first = bumps[0];
  if (!first) return "";
  const start = toScreen(first.a);
  let path = `M ${start.x} ${start.y}`;
  for (const bump of bumps) {
    const [a, b, crown] = [toScreen(bump.a), toScreen(bump.b), toScreen(bump.crown)];
    const radius = Math.hypot(b.x - a.x, b.y - a.y) / 2;
    const side = (b.x - a.x) * (crown.y - a.y) - (b.y - a.y) * (crown.x - a.x);
    path += ` A ${radius} ${radius} 0 0 ${side > 0 ? 0 : 1} ${b.x} ${b.y}`;
  }
  return `${path} Z`;
}

/**
 * A polyline that hops over the runs it crosses. Every hop bulges towards the top of the
 * screen, whichever way the run was drawn:
 *
 *            ╭─╮
 *   a ───────╯ ╰─────── b
 */
export function lineJumpPath(
  screenPoints: readonly Point[],
  worldPoints: readonly UvPoint[],
  jumps: readonly LineJump[],
  transform: ViewTransform,
): string {
  const first = screenPoints[0];
  if (!first) return "";
  let path = `M ${first.x} ${first.y}`;
  for (let i = 0; i + 1 < screenPoints.length; i++) {
    const next = screenPoints[i + 1] as Point;
    const [a, b] = [worldPoints[i] as UvPoint, worldPoints[i + 1] as UvPoint];
    const jump = jumps.length > 0 ? jumpAtSegment(a, b, jumps) : undefined;
    if (!jump) {
      path += ` L ${next.x} ${next.y}`;
      continue;
    }
    const left = transform.toScreen({ u: jump.u - jump.r, v: jump.v });
    const right = transform.toScreen({ u: jump.u + jump.r, v: jump.v });
    const radius = jump.r * transform.scale;
    const [from, to, sweep] = a.u <= b.u ? [left, right, 1] : [right, left, 0];
    path += ` L ${from.x} ${from.y} A ${radius} ${radius} 0 0 ${sweep} ${to.x} ${to.y}`;
  }
  return path;
}

/** The hop whose span is exactly this segment. */
function jumpAtSegment(a: UvPoint, b: UvPoint, jumps: readonly LineJump[]): LineJump | undefined {
  const near = (x: number, y: number) => Math.abs(x - y) <= 1e-6;
  const [left, right] = [Math.min(a.u, b.u), Math.max(a.u, b.u)];
  return jumps.find(
    (jump) =>
      near(a.v, jump.v) &&
      near(b.v, jump.v) &&
      near(left, jump.u - jump.r) &&
      near(right, jump.u + jump.r),
  );
}

// ── Paths for vector output ─────────────────────────────────────────────────

/** What an exporter offers to take a path. Angles in radians, counter-clockwise positive. */
export interface PathBuilder {
  move(p: UvPoint): void;
  line(p: UvPoint): void;
  arc(centre: UvPoint, radius: number, startAngle: number, sweep: number): void;
  curve(c1: UvPoint, c2: UvPoint, p: UvPoint): void;
  close(): void;
}

export function arcThroughPoints(builder: PathBuilder, arc: ArcPoints, moveFirst: boolean): void {
  const [start, end] = arc;
  if (moveFirst) builder.move(start);
  const circle = circleThrough3(...arc);
  if (!circle) {
    builder.line(end);
    return;
  }
  const { c, r } = circle;
  builder.arc(c, r, Math.atan2(start.v - c.v, start.u - c.u), arcSweep(arc, circle));
}

/** How far the control points of a quarter circle stand from its ends, for radius 1. */
export const quarterCircleReach = 0.5522847498;

/** The ellipse in a box, turned about the box's centre. */
export function ellipsePath(
  builder: PathBuilder,
  box: { x: number; y: number; w: number; h: number },
  degrees = 0,
): void {
  const [ru, rv] = [box.w / 2, box.h / 2];
  const [cu, cv] = [box.x + ru, box.y + rv];
  const turn = rotationAbout(cu, cv, degrees);
  const at = (du: number, dv: number) => turn({ u: cu + du * ru, v: cv + dv * rv });
  const k = quarterCircleReach;
  builder.move(at(1, 0));
  builder.curve(at(1, k), at(k, 1), at(0, 1));
  builder.curve(at(-k, 1), at(-1, k), at(-1, 0));
  builder.curve(at(-1, -k), at(-k, -1), at(0, -1));
  builder.curve(at(k, -1), at(1, -k), at(1, 0));
  builder.close();
}

/** Turns points counter-clockwise about a centre. */
export function rotationAbout(cu: number, cv: number, degrees = 0): (p: UvPoint) => UvPoint {
  return degrees ? (p) => rotateAboutPoint(p.u, p.v, cu, cv, degrees) : (p) => p;
}

/** The opacity that several layers give together; nothing when the result is opaque. */
export function combinedOpacity(...values: unknown[]): number | undefined {
  let product = 1;
  for (const value of values) {
    if (typeof value !== "number" || !Number.isFinite(value)) continue;
    product *= clamp(value, 0, 1);
  }
  return product >= 0.999 ? undefined : Math.round(product * 1000) / 1000;
}

/** A move, turn and uniform scaling: (x, y) becomes (a x - b y + tx, b x + a y + ty). */
export interface Similarity {
  a: number;
  b: number;
  tx: number;
  ty: number;
}

export function similarityFromScaleRotation(
  scale: number,
  degrees: number,
  tx: number,
  ty: number,
): Similarity {
  const angle = (degrees * Math.PI) / 180;
  return { a: scale * Math.cos(angle), b: scale * Math.sin(angle), tx, ty };
}

export function applySimilarity(t: Similarity, x: number, y: number): [x: number, y: number] {
  return [t.a * x - t.b * y + t.tx, t.b * x + t.a * y + t.ty];
}

/** Scales and turns while the point (px, py) stays where it is. */
export function transformAboutPoint(
  scale: number,
  degrees: number,
  px: number,
  py: number,
): Similarity {
  const { a, b } = similarityFromScaleRotation(scale, degrees, 0, 0);
  return { a, b, tx: px - (a * px - b * py), ty: py - (b * px + a * py) };
}
