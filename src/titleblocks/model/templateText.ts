import type { Rect4, TemplateText, TextAlign } from "../../foundations/model/scene";
import {
  capHeightRatio,
  type TextWeight,
  textWidth,
  truncateToWidth,
  widestLineWidth,
  wrapText,
} from "../../foundations/model/text/drawingFont";
import { pointsPerInch } from "../../foundations/model/text/textSizes";

/**
 * Texts of a template are measured as CAD does: by the height of their capitals, in inches.
 */

/** From baseline to baseline, as a multiple of the cap height. */
export const templateLinePitch = 5 / 3;
/** Font size in points below which values are cut instead of shrunk */
export const templateMinFontPt = 5;

/** Each try at a size that fits is this much of the last one. */
const SHRINK_STEP = 0.95;
const SHRINK_TRIES = 60;
/** Inches by which rounding may push a text over its box */
const MEASURING_SLACK = 0.000001;

export function pointsToInches(points: number): number {
  return points / pointsPerInch;
}

// ── Anchors ──────────────────────────────────────────────────────────────────

export type TextAnchor = "start" | "middle" | "end";

export function textAnchorForAlign(align: TextAlign | undefined): TextAnchor {
  if (align === "center") return "middle";
  return align === "right" ? "end" : "start";
}

/** Where lines between two edges are anchored. */
export function alignedX(align: TextAlign | undefined, x0: number, x1: number): number {
  if (align === "center") return (x0 + x1) / 2;
  return align === "right" ? x1 : x0;
}

interface TextBlock {
  /** Height of the capitals */
  cap: number;
  /** From one baseline to the next */
  pitch: number;
  lineCount: number;
}

/** The first baseline of a block that is anchored at y, with y up. */
export function firstBaselineY(
  vAlign: TemplateText["vAlign"],
  y: number,
  { cap, pitch, lineCount }: TextBlock,
): number {
  const reach = (lineCount - 1) * pitch;
  switch (vAlign) {
    case "top":
      return y - cap;
    case "middle":
      return y + (cap + reach) / 2 - cap;
    case "bottom":
      return y + reach;
    case "baseline":
    case undefined:
      return y;
  }
}

// ── Fixed texts ──────────────────────────────────────────────────────────────

interface TemplateTextLayout {
  rows: string[];
  /** For each row */
  bold: boolean[];
  /** Font size */
  size: number;
  cap: number;
  pitch: number;
  italic: boolean;
}

/** Breaks a fixed text into rows and finds their size; `scale` is that of the whole template. */
export function layoutTemplateText(text: TemplateText, scale = 1): TemplateTextLayout {
  const { wrapWidth, maxWidth } = text;
  const italic = text.italic === true;
  const written = (text.height * scale) / capHeightRatio;
  const rows: string[] = [];
  const bold: boolean[] = [];
  for (const [index, paragraph] of text.text.split("\n").entries()) {
    const isBold = text.bold === true || text.boldParagraphs?.includes(index) === true;
    const lines =
      wrapWidth !== undefined && paragraph.trim() !== ""
        ? wrapText(paragraph, wrapWidth * scale, { size: written, weight: rowFont(isBold, italic) })
        : [paragraph];
    rows.push(...lines);
    bold.push(...lines.map(() => isBold));
  }

  let size = written;
  if (wrapWidth === undefined && maxWidth !== undefined) {
    const widths = rows.map((row, i) => textWidth(row, written, rowFont(bold[i] === true, italic)));
    const widest = Math.max(...widths);
    const allowed = maxWidth * scale;
    if (widest > allowed) size *= allowed / widest;
  }
  const cap = size * capHeightRatio;
  const pitch = cap * templateLinePitch * (text.lineSpacing ?? 1);
  return { rows, bold, size, cap, pitch, italic };
}

/** The box of a fixed text on the paper that its template was drawn for. */
export function templateTextBounds(text: TemplateText): Rect4 {
  const { rows, bold, size, cap, pitch, italic } = layoutTemplateText(text);
  const widths = rows.map((row, i) => textWidth(row, size, rowFont(bold[i] === true, italic)));
  const width = widths.reduce((widest, rowWidth) => Math.max(widest, rowWidth), 0);
  const left = text.x - alignedX(text.align, 0, width);
  const top = firstBaselineY(text.vAlign, text.y, { cap, pitch, lineCount: rows.length }) + cap;
  return [left, top - cap - (rows.length - 1) * pitch, left + width, top];
}

export function rowFont(bold: boolean, italic: boolean): { weight: 400 | 700; italic: boolean } {
  return { weight: bold ? 700 : 400, italic };
}

// ── Values ───────────────────────────────────────────────────────────────────

export interface ValueBox {
  width: number;
  height: number;
  capHeight: number;
  maxLines: number;
  /** Font size in inches down to which the value may shrink */
  smallest: number;
  font: TextWeight;
}

interface FittedValue {
  lines: string[];
  /** Font size */
  size: number;
  /** The value was cut: it doesn't fit at the smallest size. */
  overflow: boolean;
}

/** Shrinks and wraps a value until it fits its box; what never fits ends in an ellipsis. */
export function fitFieldText(text: string, box: ValueBox): FittedValue {
  const { width, height, maxLines, font } = box;
  const written = box.capHeight / capHeightRatio;
  const value = text.trim();
  if (value === "") return { lines: [], size: written, overflow: false };

  const widestWord = widestLineWidth(value.split(/\s+/), 1, font);
  const linesAt = (size: number): string[] | null => {
    if (widestWord * size > width + MEASURING_SLACK) return null;
    const lines = wrapText(value, width, { size, weight: font, maxLines: maxLines + 1 });
    return lines.length <= maxLines ? lines : null;
  };

  const floor = Math.min(written, box.smallest);
  let size = written;
  for (let tries = 0; size > floor && tries < SHRINK_TRIES; tries++) {
    const lines = linesAt(size);
    if (lines && blockHeight(size, lines.length) <= height + MEASURING_SLACK) {
      return { lines, size, overflow: false };
    }
    size = Math.max(floor, size * SHRINK_STEP);
  }
  // Small print may stand over the top and bottom of its box: that reads better than a cut value.
  const lines = linesAt(floor);
  return lines
    ? { lines, size: floor, overflow: false }
    : { lines: cutLines(value, floor, box), size: floor, overflow: true };
}

/** From the top of the first line's capitals to the last baseline. */
export function blockHeight(size: number, lineCount: number): number {
  return size * capHeightRatio * (1 + (lineCount - 1) * templateLinePitch);
}

function cutLines(value: string, size: number, { width, maxLines, font }: ValueBox): string[] {
  const lines = wrapText(value, width, { size, weight: font, longWords: "ellipsis" });
  const kept = lines.slice(0, maxLines - 1);
  const rest = lines.slice(maxLines - 1).join(" ");
  return rest === "" ? kept : [...kept, truncateToWidth(rest, width, { size, weight: font })];
}
