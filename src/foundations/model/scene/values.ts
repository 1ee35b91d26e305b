export type Id = string;
/** "#rrggbb" */
export type ColorHex = string;
/** y runs down on schematic pages and plates, up on paper and plans. */
export interface Point {
  x: number;
  y: number;
}
/** u to the right, v up, in model inches. */
export interface UvPoint {
  u: number;
  v: number;
}
export interface UvBounds {
  minU: number;
  maxU: number;
  minV: number;
  maxV: number;
}
/** x along the wall, y out of the wall, z up. */
export interface Vec3 {
  x: number;
  y: number;
  z: number;
}
/** Inches: width along the wall, depth out of it, height. */
export interface Size {
  w: number;
  d: number;
  h: number;
}
export type PaperSizeId =
  "LETTER" | "TABLOID" | "ARCH-A" | "ARCH-B" | "ARCH-C" | "ARCH-D" | "ARCH-E1" | "ARCH-E";
export type Orientation = "landscape" | "portrait";
export type Direction = "in" | "out" | "bidirectional";
export type RackWidth = "full" | "half" | "third" | "quarter";
