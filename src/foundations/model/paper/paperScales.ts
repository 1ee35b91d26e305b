import type { ViewKind } from "../scene";

/** A drawing scale counts the model inches for one inch of paper. */

interface DrawingScale {
  id: string;
  label: string;
  scale: number;
}

export const drawingScales: readonly DrawingScale[] = [
  { id: "1=1", label: "1″ = 1″ (full size)", scale: 1 },
  { id: "1=1ft", label: "1″ = 1′-0″", scale: 12 },
  { id: "3/4=1ft", label: "3/4″ = 1′-0″", scale: 16 },
  { id: "1/2=1ft", label: "1/2″ = 1′-0″", scale: 24 },
  { id: "3/8=1ft", label: "3/8″ = 1′-0″", scale: 32 },
  { id: "1/4=1ft", label: "1/4″ = 1′-0″", scale: 48 },
  { id: "3/16=1ft", label: "3/16″ = 1′-0″", scale: 64 },
  { id: "1/8=1ft", label: "1/8″ = 1′-0″", scale: 96 },
  { id: "3/32=1ft", label: "3/32″ = 1′-0″", scale: 128 },
  { id: "1/16=1ft", label: "1/16″ = 1′-0″", scale: 192 },
  { id: "3/64=1ft", label: "3/64″ = 1′-0″", scale: 256 },
  { id: "1/32=1ft", label: "1/32″ = 1′-0″", scale: 384 },
  { id: "1/64=1ft", label: "1/64″ = 1′-0″", scale: 768 },
];

export const customScaleId = "custom";
export const defaultViewportScale = 48;

function presetOf(scale: number): DrawingScale | undefined {
  return drawingScales.find((preset) => Math.abs(preset.scale - scale) <= 1e-9);
}

export function drawingScaleId(scale: number): string {
  return presetOf(scale)?.id ?? customScaleId;
}

/** Text of a scale in menus; titles on sheets use `scaleLabel`. */
export function drawingScaleLabel(scale: number): string {
  const preset = presetOf(scale);
  if (preset) return preset.label;
  const perFoot = 12 / scale;
  if (perFoot > 0 && perFoot < 12.5) return `${fractionText(perFoot)}″ = 1′-0″`;
  return `1″ = ${scale.toFixed(1)}″`;
}

/** 0.1875 gives "3/16"; a whole number is written over 1; what is no such fraction gets decimals. */
function fractionText(value: number): string {
  for (const denominator of [64, 32, 16, 8, 4, 2]) {
    const numerator = Math.round(value * denominator);
    if (Math.abs(numerator / denominator - value) > 1e-6) continue;
    const divisor = greatestCommonDivisor(numerator, denominator);
    return `${numerator / divisor}/${denominator / divisor}`;
  }
  return withoutTrailingZeros(value.toFixed(4));
}

function greatestCommonDivisor(a: number, b: number): number {
  let [larger, smaller] = [Math.abs(a), Math.abs(b)];
  while (smaller > 0) [larger, smaller] = [smaller, larger % smaller];
  return larger || 1;
}

function withoutTrailingZeros(decimals: string): string {
  return decimals.replace(/\.?0+$/, "");
}

/** Reads a typed scale: the paper inches that stand for one foot, such as 1/4 or 0.25″. */
export function parseScaleText(text: string): number | null {
  const perFoot = parsePaperInchesPerFoot(text);
  return perFoot === null ? null : scaleFromPaperInchesPerFoot(perFoot);
}

function parsePaperInchesPerFoot(text: string): number | null {
  const typed = text.replace(/["″]/g, "").trim();
  const match = /^(\d+(?:\.\d*)?|\.\d+)(?:\s*\/\s*(\d+(?:\.\d*)?|\.\d+))?$/.exec(typed);
  if (!match) return null;
  const value = Number(match[1]) / Number(match[2] ?? 1);
  return Number.isFinite(value) && value > 0 ? value : null;
}

function scaleFromPaperInchesPerFoot(perFoot: number): number | null {
  return Number.isFinite(perFoot) && perFoot > 0 ? 12 / perFoot : null;
}

interface FrameSides {
  w: number;
  h: number;
}

/** The scale at which a frame of another size shows as much of the drawing as before. */
export function areaPreservingScale(scale: number, before: FrameSides, after: FrameSides): number {
  const area = ({ w, h }: FrameSides) => Math.max(w, 1e-6) * Math.max(h, 1e-6);
  return Math.max(0.01, scale * Math.sqrt(area(before) / area(after)));
}

// ── Scale texts under viewports ──────────────────────────────────────────────

/** `1/4" = 1'-0"`, as a ruler has it, or "NTS" where nobody may measure on the paper. */
export function scaleLabel(scale: number, view: ViewKind, notToScale = false): string {
  const preset = presetOf(scale);
  if (view === "schematic" || notToScale || !preset) return "NTS";
  return preset.label.replace(/ \(.*/, "").replaceAll("″", '"').replaceAll("′", "'");
}

// ── Drawing scales in a field ────────────────────────────────────────────────

/** The entry of a scale list that stands for a scale: a preset's id, "custom" or "unset". */
export function scaleChoiceOf(scale: number | null, allowUnset: boolean, custom: boolean): string {
  if (scale === null) return allowUnset ? "unset" : customScaleId;
  return custom ? customScaleId : drawingScaleId(scale);
}

/** The paper inches that stand for one foot, as the user types them: 1/4 for scale 48. */
export function paperInchesPerFootText(scale: number): string {
  return fractionText(12 / scale);
}
