import type { Rect4, TemplateText } from "../../../foundations/model/scene";
import type { DxfText } from "../dxf/dxfText";
import { templateTextBounds } from "../templateText";
import { isSameRect, type PlanePoint, rectCentre } from "./rectangles";
import { cellAround, type Rules } from "./rules";

/** A text of the drawing, and where it stands on the sheet. */
export interface PlacedText extends DxfText {
  /** The text as a template would draw it */
  shape: TemplateText;
  bounds: Rect4;
  centre: PlanePoint;
  /** The ruled box that holds its middle */
  cell: Rect4;
}

export function placeTexts(texts: readonly DxfText[], rules: Rules, extents: Rect4): PlacedText[] {
  // A text without height can't be seen, and no template may hold one.
  const visible = texts.filter(({ height }) => height >= SMALLEST_TEXT);
  return visible.map((text) => {
    const shape = levelShape(text);
    const bounds = templateTextBounds(shape);
    const centre = rectCentre(bounds);
    return { ...text, shape, bounds, centre, cell: cellAround(centre, rules, extents) };
  });
}

const SMALLEST_TEXT = 0.0001;

// ── Shapes ───────────────────────────────────────────────────────────────────

/** How far letters such as g reach below the line, as a part of the text's height */
const DESCENDER = 0.3;

function textShape(text: DxfText): TemplateText {
  const { x, y, height, align, vAlign, bold, boldParagraphs, wrapWidth, lineSpacing } = text;
  const shape: TemplateText = { text: text.text, x, y, height };
  if (align !== "left") shape.align = align;
  if (vAlign === "bottom") shape.y += DESCENDER * height;
  else if (vAlign === "lastBaseline") shape.vAlign = "bottom";
  else if (vAlign !== "baseline") shape.vAlign = vAlign;
  if (bold) shape.bold = true;
  else if (boldParagraphs) shape.boldParagraphs = boldParagraphs;
  if (wrapWidth > 0) shape.wrapWidth = wrapWidth;
  if (lineSpacing !== undefined) shape.lineSpacing = lineSpacing;
  return shape;
}

/** Templates draw all text level: a turned one is turned back about its middle, not its corner. */
function levelShape(text: DxfText): TemplateText {
  const shape = textShape(text);
  if (!isTurned(text)) return shape;
  const [x, y] = rectCentre(templateTextBounds(shape));
  const angle = (text.rotation * Math.PI) / 180;
  const [dx, dy] = [x - text.x, y - text.y];
  return {
    ...shape,
    x: text.x + dx * Math.cos(angle) - dy * Math.sin(angle),
    y: text.y + dx * Math.sin(angle) + dy * Math.cos(angle),
    align: "center",
    vAlign: "middle",
  };
}

/** By more than a hand-drawn line is off. */
export function isTurned({ rotation }: Pick<DxfText, "rotation">): boolean {
  const angle = ((rotation % 360) + 360) % 360;
  return angle > 1 && angle < 359;
}

// ── Fixed texts of the template ──────────────────────────────────────────────

/** Kept free between a text and the sides of its cell */
const CELL_MARGIN = 0.04;

/** A text that is the same on every sheet; in a cell it shrinks before it leaves it. */
export function fixedText(text: PlacedText, extents: Rect4): TemplateText {
  const { shape, cell } = text;
  if (isSameRect(cell, extents)) return shape;
  const room = roomInCell(text);
  if (room <= 0) return shape;
  if (shape.wrapWidth !== undefined) {
    return isTurned(text) ? { ...shape, wrapWidth: Math.min(shape.wrapWidth, room) } : shape;
  }
  return shape.text.includes("\n") ? shape : { ...shape, maxWidth: room };
}

/** How wide a text can be without leaving its cell. */
function roomInCell(text: PlacedText): number {
  const { x, align } = text.shape;
  const [left, right] = [text.cell[0] + CELL_MARGIN, text.cell[2] - CELL_MARGIN];
  // A turned text keeps its middle, so the nearer side of its cell counts.
  if (isTurned(text)) return 2 * Math.min(x - left, right - x);
  if (align === "center") return right - left;
  return align === "right" ? Math.min(x, right) - left : right - Math.max(x, left);
}
