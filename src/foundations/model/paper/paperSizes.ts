import type { Orientation, PaperSizeId, SchematicDocument } from "../scene";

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
