import { type DrawPrimitive, fileLayerOf } from "../../../foundations/model/drawing/drawPrimitives";
import {
  closestPointOnSegment,
  rotatedRectCorners,
} from "../../../foundations/model/geometry/planeGeometry";
import type {
  PdfVector,
  PlanUnderlay,
  UnderlayTransform,
  UvPoint,
} from "../../../foundations/model/scene";
import { underlayToPlan } from "../plans/underlayTransforms";

/** Where a measured point catches hold of a drawing. */
export interface SnapTargets {
  ends: UvPoint[];
  mids: UvPoint[];
  segments: [from: UvPoint, to: UvPoint][];
}

export interface SnapHit {
  at: UvPoint;
  kind: "endpoint" | "midpoint" | "edge";
}

/** On the screen, whatever the zoom. */
export const snapTolerancePx = 10;

// ── What can be snapped to ───────────────────────────────────────────────────

/** The lines of a PDF background, on the plan. */
type VectorRuns = (
  vector: PdfVector,
  transform: UnderlayTransform,
) => Iterable<{ pts: readonly UvPoint[]; closed: boolean }>;

/** The targets of a view's shapes and, on a plan, of the background beneath them. */
export function buildSnapTargets(
  shapes: readonly DrawPrimitive[],
  underlay?: PlanUnderlay | null,
  vectorRuns?: VectorRuns,
): SnapTargets {
  const targets: SnapTargets = { ends: [], mids: [], segments: [] };
  for (const shape of shapes) if (snapsToPrimitive(shape)) addShapeTargets(targets, shape);
  if (!underlay || underlay.visible === false) return targets;

  if (underlay.kind === "dxf") {
    const hidden = new Set(underlay.hiddenLayers);
    for (const { layer, points } of underlay.vectors ?? []) {
      if (hidden.has(layer)) continue;
      const onPlan = points.map(({ x, y }) => underlayToPlan(underlay.transform, x, y));
      addPolylineSnapTargets(targets, onPlan, false);
    }
  }
  if (underlay.kind === "pdfVector" && underlay.pdfVector && vectorRuns) {
    for (const { pts, closed } of vectorRuns(underlay.pdfVector, underlay.transform)) {
      addPolylineSnapTargets(targets, pts, closed);
    }
  }
  return targets;
}

/** The lines by which a wall is marked: what hangs or stands there would pull its ends out into the room. */
export function wallLines(shapes: readonly DrawPrimitive[]): DrawPrimitive[] {
  return shapes.filter((shape) => ["WALL", "ANNOTATION"].includes(fileLayerOf(shape)));
}

/** Texts, pictures and measurements offer nothing to measure. */
function snapsToPrimitive(shape: DrawPrimitive): boolean {
  if (shape.id.startsWith("ann-measure-")) return false;
  if (shape.kind === "label" || shape.kind === "dimension" || shape.kind === "image") return false;
  return !((shape.kind === "rect" || shape.kind === "ellipse") && shape.hitOnly);
}

function addShapeTargets(targets: SnapTargets, shape: DrawPrimitive): void {
  switch (shape.kind) {
    case "rect": {
      const { x, y, w, h, rotate = 0 } = shape;
      addPolylineSnapTargets(targets, rotatedRectCorners(x, y, w, h, rotate), true);
      break;
    }
    case "ellipse": {
      const { x, y, w, h } = shape;
      const [u, v] = [x + w / 2, y + h / 2];
      const onAxes = [
        { u, v },
        { u: x, v },
        { u: x + w, v },
        { u, v: y },
        { u, v: y + h },
      ];
      targets.ends.push(...onAxes);
      break;
    }
    case "polyline":
      // The third point of an arc only says how far it bulges.
      if (shape.arc) targets.ends.push(...shape.points.slice(0, 2));
      else addPolylineSnapTargets(targets, shape.points, false);
      break;
    case "polygon":
      if (!shape.bumps) addPolylineSnapTargets(targets, shape.points, true);
      break;
    case "label":
    case "dimension":
    case "image":
      break;
  }
}

function addPolylineSnapTargets(
  targets: SnapTargets,
  points: readonly UvPoint[],
  closed: boolean,
): void {
  const last = points.at(-1);
  if (!last) return;
  let from = closed ? last : null;
  for (const to of points) {
    targets.ends.push(to);
    if (from && Math.hypot(to.u - from.u, to.v - from.v) >= 1e-9) {
      targets.segments.push([from, to]);
      targets.mids.push({ u: (from.u + to.u) / 2, v: (from.v + to.v) / 2 });
    }
    from = to;
  }
}

// ── Snapping a point ─────────────────────────────────────────────────────────

/** An end point within reach wins over a nearer middle or edge. */
export function findSnap(targets: SnapTargets, p: UvPoint, tolerance: number): SnapHit | null {
  const end = nearestPoint(targets.ends, p, tolerance);
  if (end) return { at: end, kind: "endpoint" };
  const mid = nearestPoint(targets.mids, p, tolerance);
  if (mid) return { at: mid, kind: "midpoint" };
  const foot = nearestFoot(targets.segments, p, tolerance);
  return foot && { at: foot, kind: "edge" };
}

// These two run over all lines of a background on every pointer move: most are ruled out by a
// plain comparison.

function nearestPoint(points: readonly UvPoint[], p: UvPoint, tolerance: number): UvPoint | null {
  let nearest: UvPoint | null = null;
  let reach = tolerance;
  for (const point of points) {
    const [du, dv] = [Math.abs(point.u - p.u), Math.abs(point.v - p.v)];
    if (du > reach || dv > reach) continue;
    const distance = Math.hypot(du, dv);
    if (distance > reach) continue;
    reach = distance;
    nearest = point;
  }
  return nearest;
}

function nearestFoot(
  segments: SnapTargets["segments"],
  p: UvPoint,
  tolerance: number,
): UvPoint | null {
  let nearest: UvPoint | null = null;
  let reach = tolerance;
  for (const [a, b] of segments) {
    if (a.u < p.u - reach && b.u < p.u - reach) continue;
    if (a.u > p.u + reach && b.u > p.u + reach) continue;
    if (a.v < p.v - reach && b.v < p.v - reach) continue;
    if (a.v > p.v + reach && b.v > p.v + reach) continue;
    const foot = closestPointOnSegment(p, a, b);
    const distance = Math.hypot(foot.u - p.u, foot.v - p.v);
    if (distance > reach) continue;
    reach = distance;
    nearest = foot;
  }
  return nearest;
}

interface SnapOptions {
  /** None while the user holds snapping off. */
  targets?: SnapTargets | null;
  /** In model inches */
  tolerance: number;
  /** The point before, from which `ortho` runs level or upright. */
  anchor?: UvPoint | null;
  ortho?: boolean;
}

export interface SnappedPoint {
  at: UvPoint;
  snap: SnapHit | null;
}

/** The point meant by the pointer. What it snaps to stays on the level or upright line. */
export function snapPoint(p: UvPoint, options: SnapOptions): SnappedPoint {
  const { targets, tolerance, anchor, ortho } = options;
  const line = ortho && anchor ? orthoLine(anchor, p) : (point: UvPoint) => point;
  const hit = targets ? findSnap(targets, p, tolerance) : null;
  if (!hit) return { at: line(p), snap: null };
  const at = line(hit.at);
  return { at, snap: { ...hit, at } };
}

/** Moves points onto the line through the anchor that runs nearer to the pointer. */
function orthoLine(anchor: UvPoint, p: UvPoint): (point: UvPoint) => UvPoint {
  const isLevel = Math.abs(p.u - anchor.u) >= Math.abs(p.v - anchor.v);
  return isLevel ? ({ u }) => ({ u, v: anchor.v }) : ({ v }) => ({ u: anchor.u, v });
}
