import type { Orientation, PaperSizeId, SchematicDocument, ViewKind } from "../scene";

// ── Paper ────────────────────────────────────────────────────────────────────

/** Pixels of the page for one inch of paper: browsers count so when they print. */
export const printPxPerInch = 96;

interface PaperSize {
  /** Portrait: never wider than high. */
  width: number;
  height: number;
}

/** In the order of every paper menu; matching a page tries them in this order too. */
export const paperSizes: Readonly<Record<PaperSizeId, PaperSize>> = {
  LETTER: { width: 8.5, height: 11 },
  TABLOID: { width: 11, height: 17 },
  "ARCH-A": { width: 9, height: 12 },
  "ARCH-B": { width: 12, height: 18 },
  "ARCH-C": { width: 18, height: 24 },
  "ARCH-D": { width: 24, height: 36 },
  "ARCH-E1": { width: 30, height: 42 },
  "ARCH-E": { width: 36, height: 48 },
};

export const paperSizeLabels: Readonly<Record<PaperSizeId, string>> = {
  LETTER: "Letter (8.5 × 11″)",
  TABLOID: "Tabloid (11 × 17″)",
  "ARCH-A": "Arch A (9 × 12″)",
  "ARCH-B": "Arch B (12 × 18″)",
  "ARCH-C": "Arch C (18 × 24″)",
  "ARCH-D": "Arch D (24 × 36″)",
  "ARCH-E1": "Arch E1 (30 × 42″)",
  "ARCH-E": "Arch E (36 × 48″)",
};

export const paperSizeIds = Object.keys(paperSizes) as readonly PaperSizeId[];

export function isPaperSizeId(value: unknown): value is PaperSizeId {
  return typeof value === "string" && Object.hasOwn(paperSizes, value);
}

export function paperDimensions(
  id: PaperSizeId,
  orientation: Orientation,
): { width: number; height: number } {
  const { width, height } = paperSizes[id];
  return orientation === "portrait" ? { width, height } : { width: height, height: width };
}

interface MatchedPaper {
  id: PaperSizeId | "CUSTOM";
  label: string;
  widthIn: number;
  heightIn: number;
  orientation: Orientation;
}

/** Printers and PDF files trim a little: a page counts as a size within a quarter inch. */
const PAPER_TOLERANCE = 0.25;

/** The paper size of a measured page, in inches. */
export function matchPaperSize(widthIn: number, heightIn: number): MatchedPaper {
  const orientation = widthIn >= heightIn ? "landscape" : "portrait";
  const short = Math.min(widthIn, heightIn);
  const long = Math.max(widthIn, heightIn);
  const id = paperSizeIds.find(
    (candidate) =>
      Math.abs(paperSizes[candidate].width - short) <= PAPER_TOLERANCE &&
      Math.abs(paperSizes[candidate].height - long) <= PAPER_TOLERANCE,
  );
  const label = id ? paperSizeLabels[id] : `${widthIn.toFixed(2)}″ × ${heightIn.toFixed(2)}″`;
  return { id: id ?? "CUSTOM", label, widthIn, heightIn, orientation };
}

export function paperLabelWithOrientation(widthIn: number, heightIn: number): string {
  const { id, label, orientation } = matchPaperSize(widthIn, heightIn);
  return id === "CUSTOM" ? label : `${label} · ${orientation}`;
}

// ── The frame of a schematic page: a landscape sheet at 1/8″ = 1′-0″ ──────────

export const boundaryScale = 96;
export const defaultBoundaryPageSize: PaperSizeId = "ARCH-C";

export function boundaryPageSizeOf(page: Pick<SchematicDocument, "boundaryPageSize">): PaperSizeId {
  return isPaperSizeId(page.boundaryPageSize) ? page.boundaryPageSize : defaultBoundaryPageSize;
}

export function boundaryPageExtent(id: PaperSizeId): { width: number; height: number } {
  const { width, height } = paperDimensions(id, "landscape");
  return { width: width * boundaryScale, height: height * boundaryScale };
}

// ── Drawing scales: model inches for one inch of paper ───────────────────────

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
export function fractionText(value: number): string {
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

/** Thirty-seconds are missing: such scales have always been printed as decimals. */
const scaleFractions: readonly { value: number; text: string }[] = [
  { value: 0.0625, text: "1/16" },
  { value: 0.125, text: "1/8" },
  { value: 0.1875, text: "3/16" },
  { value: 0.25, text: "1/4" },
  { value: 0.375, text: "3/8" },
  { value: 0.5, text: "1/2" },
  { value: 0.625, text: "5/8" },
  { value: 0.75, text: "3/4" },
];

/** `1/4" = 1'-0"`, or "NTS" where nobody may measure on the paper. */
export function scaleLabel(scale: number, view: ViewKind, notToScale = false): string {
  if (view === "schematic" || notToScale || !presetOf(scale)) return "NTS";
  return scale === 1 ? `1" = 1"` : `${scaleFractionText(12 / scale)}" = 1'-0"`;
}

function scaleFractionText(perFoot: number): string {
  const whole = Math.floor(perFoot + 1e-6);
  const rest = perFoot - whole;
  const fraction = scaleFractions.find(({ value }) => Math.abs(value - rest) <= 0.008)?.text;
  const restText = fraction ?? (rest > 0.01 ? withoutTrailingZeros(rest.toFixed(3)) : "");
  const parts = [whole > 0 ? String(whole) : "", restText].filter((part) => part !== "");
  return parts.join(" ") || withoutTrailingZeros(perFoot.toFixed(2));
}
