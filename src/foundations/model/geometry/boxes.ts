import type { UvBounds, UvPoint } from "../scene";
import { clamp } from "./clamp";

/** An upright rectangle. Whether `y` is its top or its foot is up to the drawing. */
export interface Box {
  x: number;
  y: number;
  w: number;
  h: number;
}

/** Boxes that only touch do not overlap. */
export function boxesOverlap(a: Box, b: Box): boolean {
  return a.x < b.x + b.w && a.x + a.w > b.x && a.y < b.y + b.h && a.y + a.h > b.y;
}

export function boxesTouch(a: Box, b: Box): boolean {
  return a.x <= b.x + b.w && a.x + a.w >= b.x && a.y <= b.y + b.h && a.y + a.h >= b.y;
}

/** The inner box may reach to the very edges. */
export function isInsideBox(inner: Box, outer: Box): boolean {
  return (
    inner.x >= outer.x &&
    inner.y >= outer.y &&
    inner.x + inner.w <= outer.x + outer.w &&
    inner.y + inner.h <= outer.y + outer.h
  );
}

/** What both have in common; null when they don't touch. */
export function commonBox(a: Box, b: Box): Box | null {
  const [x, y] = [Math.max(a.x, b.x), Math.max(a.y, b.y)];
  const w = Math.min(a.x + a.w, b.x + b.w) - x;
  const h = Math.min(a.y + a.h, b.y + b.h) - y;
  return w >= 0 && h >= 0 ? { x, y, w, h } : null;
}

export function growBox({ x, y, w, h }: Box, margin: number): Box {
  return { x: x - margin, y: y - margin, w: w + 2 * margin, h: h + 2 * margin };
}

export function boundsBox({ minU, minV, maxU, maxV }: UvBounds): Box {
  return { x: minU, y: minV, w: maxU - minU, h: maxV - minV };
}

export function isPointInBox({ u, v }: UvPoint, { x, y, w, h }: Box): boolean {
  return u >= x && u <= x + w && v >= y && v <= y + h;
}

export function boxCentre({ x, y, w, h }: Box): UvPoint {
  return { u: x + w / 2, v: y + h / 2 };
}

export function clampPointToBox(p: UvPoint, { x, y, w, h }: Box): UvPoint {
  return { u: clamp(p.u, x, x + w), v: clamp(p.v, y, y + h) };
}

/** From corner to corner, whichever they are */
export function boxBetween(a: UvPoint, b: UvPoint): Box {
  return {
    x: Math.min(a.u, b.u),
    y: Math.min(a.v, b.v),
    w: Math.abs(b.u - a.u),
    h: Math.abs(b.v - a.v),
  };
}

/** Takes in all of them: a plan may have hundreds of thousands. Around nothing it lies at the origin. */
export function boxAround(boxes: readonly Box[]): Box {
  if (boxes.length === 0) return { x: 0, y: 0, w: 0, h: 0 };
  let [left, right, low, high] = [Infinity, -Infinity, Infinity, -Infinity];
  for (const { x, y, w, h } of boxes) {
    left = Math.min(left, x);
    right = Math.max(right, x + w);
    low = Math.min(low, y);
    high = Math.max(high, y + h);
  }
  return { x: left, y: low, w: right - left, h: high - low };
}
