import { platePixelsPerInch } from "./plateTypes";

/** How names and guides of a plate are drawn. */

interface PlateLabelPosition {
  x: number;
  y: number;
  anchor: "start" | "middle" | "end";
  /** Missing: the letters stand on y. */
  baseline?: "middle";
}

/** Where the name of an insert stands around its turned box. Names are never turned. */
export function plateLabelPosition(
  outline: { left: number; top: number; right: number; bottom: number },
  side: string | undefined,
  size: number,
): PlateLabelPosition {
  const gap = Math.max(4, 0.35 * size);
  const x = (outline.left + outline.right) / 2;
  const y = (outline.top + outline.bottom) / 2;
  switch (side) {
    case "top":
      return { x, y: outline.top - gap, anchor: "middle" };
    case "right":
      return { x: outline.right + gap, y, anchor: "start", baseline: "middle" };
    case "left":
      return { x: outline.left - gap, y, anchor: "end", baseline: "middle" };
    default:
      return { x, y: outline.bottom + size + 2, anchor: "middle" };
  }
}

/** Dashes and gaps of lines that show what lies behind the plate. */
export const plateGuideDash = `${0.15 * platePixelsPerInch} ${0.1 * platePixelsPerInch}`;
