import type { Box } from "../geometry/boxes";
import type { UvPoint } from "../scene";
import { widestLineWidth } from "../text/drawingFont";
import { splitTextLines } from "../text/textRules";
import { defaultLabelHeight } from "../text/textSizes";
import type {
  DimensionPrimitive,
  DrawPrimitive,
  LabelPrimitive,
  LineStyle,
  PolylinePrimitive,
} from "./drawPrimitives";

/** Selection, on every drawing surface. */
export const highlightColor = "#f59e0b";
/** For thin letters, which that colour would leave too faint on paper. */
export const highlightTextColor = "#b45309";
export const pendingConnectionColor = "#10b981";
export const defaultInkColor = "#111827";

const DASHES: Partial<Record<LineStyle, string>> = {
  dashed: "7,4",
  thinDashed: "3,3",
  centerline: "22,6,5,6",
};

export function dashArrayForStyle(style: LineStyle | undefined): string | undefined {
  return style && DASHES[style];
}

export function strokeForStyle(style: LineStyle | undefined, color: string): string {
  return style === "none" ? "none" : color;
}

export function shapeStrokeWidth(primitive: DrawPrimitive): number {
  switch (primitive.kind) {
    case "label":
    case "dimension":
    case "image":
      return 1;
    case "rect":
    case "ellipse":
      return primitive.strokeWidth ?? 1.6;
    case "polygon":
      return primitive.strokeWidth ?? 1.2;
    case "polyline":
      return primitive.strokeWidth ?? defaultLineWidth(primitive);
  }
}

function defaultLineWidth(line: PolylinePrimitive): number {
  if (line.id === "floor-line") return 3;
  return line.layer === "CONDUIT" ? 1 : 1.3;
}

/** Screen pixels to points, for stroke widths and dashes in vector output. */
export const pxToPt = 0.75;

/** A whole number as text; never "-0". */
export function roundedNumberText(n: number): string {
  return String(Math.round(n) || 0);
}

// ── Text ────────────────────────────────────────────────────────────────────

const SMALLEST_FONT_PX = 4;
/** Pixels per inch at which a label without a zoom is drawn. */
const UNZOOMED_SCALE = 8;

/**
 * Font size on the surface. Without a zoom the label's height already counts surface units;
 * `pixelSize` is the size of a screen pixel there, so that text stays readable on screen.
 */
export function labelFontPx(label: LabelPrimitive, zoom?: number, pixelSize = 1): number {
  if (zoom === undefined) return label.heightIn ?? defaultLabelHeight * UNZOOMED_SCALE;
  const smallest = (label.minFontPx ?? SMALLEST_FONT_PX) * pixelSize;
  return Math.max(smallest, (label.heightIn ?? defaultLabelHeight) * zoom);
}

export function labelWeight({ fontWeight, italic, owner }: LabelPrimitive) {
  return { weight: fontWeight ?? (owner?.kind === "conduit" ? 600 : undefined), italic };
}

export function labelHitWidth(label: LabelPrimitive): number {
  const size = label.heightIn ?? defaultLabelHeight;
  return widestLineWidth(splitTextLines(label.text), size, labelWeight(label));
}

/** Shares of the text height: from a dimension line to its text, and room at the line's other side */
const DIMENSION_TEXT_GAP = 0.3;
const DIMENSION_MARGIN = 0.4;

/**
 * The text of a dimension reads upwards at the left of its line. One that is longer than the line
 * begins at the line's foot, so that it never runs below the floor; if its witness line comes from the
 * left there, it stands at the right.
 */
export function dimensionTextPlace(dimension: DimensionPrimitive): {
  middle: UvPoint;
  height: number;
  /** Along the line */
  length: number;
} {
  const { from, to, text, textV, witnessTo, hasTextAcross = false } = dimension;
  const { heightIn: height = defaultLabelHeight } = dimension;
  const length = widestLineWidth([text], height);
  const lowest = Math.min(from.v, to.v) + (length + height) / 2;
  const v = textV ?? Math.max((from.v + to.v) / 2, lowest);
  const isCrossed = v + length / 2 > to.v && witnessTo !== undefined && witnessTo.u < to.u;
  const aside = (DIMENSION_TEXT_GAP + 0.5) * height;
  return {
    middle: { u: from.u + (isCrossed === hasTextAcross ? -aside : aside), v },
    height,
    length,
  };
}

/** The room that a dimension takes with its text. */
export function dimensionBox(dimension: DimensionPrimitive): Box {
  const { from, to } = dimension;
  const { middle, height, length } = dimensionTextPlace(dimension);
  const [textStart, textEnd] = [middle.u - height / 2, middle.u + height / 2];
  const x = Math.min(textStart, from.u) - DIMENSION_MARGIN * height;
  const y = Math.min(from.v, to.v);
  return {
    x,
    y,
    w: Math.max(textEnd, from.u) + DIMENSION_MARGIN * height - x,
    h: Math.max(from.v, to.v, middle.v + length / 2) - y,
  };
}
