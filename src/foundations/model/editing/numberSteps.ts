import { clamp } from "../geometry/clamp";
import { type DisplayUnits, type LongUnit, parseInchField, parseLongField } from "../text/lengths";

/** Decimals that a value needs when it moves in such steps: 2 for 0.25. */
export function stepDecimals(step: number): number {
  if (!Number.isFinite(step) || step <= 0) return 0;
  const text = String(step);
  const exponent = /e-(\d+)$/.exec(text);
  if (exponent) return Number(exponent[1]);
  const point = text.indexOf(".");
  return point < 0 ? 0 : text.length - point - 1;
}

/** Characters of the longest number in the range, so that a field never cuts one off. */
export function stepperWidthChars(min: number, max: number, step: number): number {
  const decimals = stepDecimals(step);
  const widths = [min, max].map((bound) =>
    decimals === 0 ? String(Math.trunc(bound)).length : bound.toFixed(decimals).length,
  );
  return Math.max(1, ...widths);
}

interface NumberRange {
  min: number;
  max: number;
}

/** One step up (+1) or down (-1), without the crumbs of binary fractions. */
export function stepValue(
  base: number,
  step: number,
  direction: 1 | -1,
  { min, max }: NumberRange,
): number {
  const next = base + direction * step;
  const decimals = stepDecimals(step);
  return clamp(decimals === 0 ? Math.round(next) : Number(next.toFixed(decimals)), min, max);
}

/**
 * What a typed number means: null for an emptied field, "invalid" for text that is no number. Fields
 * that hold inches read them in the units of the project.
 */
export function parseStepperText(
  text: string,
  { min, max, inches, unit }: NumberRange & { inches?: DisplayUnits; unit?: LongUnit },
): number | null | "invalid" {
  if (text.trim() === "") return null;
  const value = unit
    ? parseLongField(text, unit)
    : inches
      ? parseInchField(text, inches)
      : Number(text);
  if (value === null || !Number.isFinite(value)) return "invalid";
  return clamp(value, min, max);
}
