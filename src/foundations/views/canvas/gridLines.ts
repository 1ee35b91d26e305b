import type { CSSProperties } from "react";
import { clamp } from "../../model/geometry/clamp";

/** Zooming out between these scales, the grid fades away: its lines would run together. */
const FULL_SCALE = 0.8;
const EMPTY_SCALE = 0.4;
/** In percent, of the grid's colour */
const MAX_STRENGTH = 50;

/** The look of an element with grid lines every `step` units of the drawing. */
export function gridLines(step: number, scale: number): CSSProperties {
  const fullness = (scale - EMPTY_SCALE) / (FULL_SCALE - EMPTY_SCALE);
  const strength = clamp(fullness, 0, 1) * MAX_STRENGTH;
  const line = `color-mix(in srgb, var(--grid) ${strength}%, transparent) 1px, transparent 1px`;
  return {
    backgroundImage: `linear-gradient(${line}), linear-gradient(90deg, ${line})`,
    backgroundSize: `${step * scale}px ${step * scale}px`,
  };
}
