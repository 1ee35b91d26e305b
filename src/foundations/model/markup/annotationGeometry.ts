import type { Box } from "../geometry/boxes";
import type { SheetAnnotation, UvPoint } from "../scene";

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

// ── Paths ──────────────────────────────────────────────────────────

export type PathItem = Pick<SheetAnnotation, "annotationType" | "points"> & Box;

/** The points of a path in the surface's own units; a path without points is a level line. */
export function annotationPathPoints({ points, x, y, w, h }: Omit<PathItem, "annotationType">) {
  if (points && points.length >= 2) return points.map((p) => ({ u: p.u + x, v: p.v + y }));
  return [
    { u: x, v: y + h / 2 },
    { u: x + w, v: y + h / 2 },
  ];
}
