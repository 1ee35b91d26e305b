import { defaultInkColor } from "../drawing/primitiveStyles";
import { colorWithOpacity } from "../editing/colors";
import type { Box } from "../geometry/boxes";
import type { Annotation, UvPoint } from "../scene";
import {
  type TextWeight,
  textLineHeight,
  textWidth,
  widestLineWidth,
  wrapText,
} from "../text/drawingFont";
import { splitTextLines } from "../text/textRules";
import { textHeightInches } from "../text/textSizes";
import { markupTypes } from "./markupTypes";

/** What the text of a text box or callout needs to know of its item. */
interface NoteTextInput
  extends Pick<
    Annotation,
    "annotationType" | "text" | "textBold" | "textItalic" | "textAutoSize" | "textAlign"
  > {
  textVAlign?: Annotation["textVAlign"];
  w: number;
  h: number;
  /** Points on paper. */
  textSize?: number;
  /** Drawing units for one inch of paper. */
  textScale?: number;
}

export function annotationFontStyle(note: Pick<Annotation, "textBold" | "textItalic">): {
  weight: number;
  italic: boolean;
} {
  return { weight: note.textBold ? 700 : 400, italic: note.textItalic ?? false };
}

/** The text that is shown: a box without text shows what it waits for. */
function shownNoteText({ annotationType, text }: NoteTextInput): string {
  return text?.trim() || notePlaceholder(annotationType);
}

export function notePlaceholder(type: Annotation["annotationType"]): string {
  return markupTypes[type].starts?.text ?? "Text";
}

interface NoteTextMetrics {
  /** Text height in drawing units. */
  height: number;
  /** Space kept free at the left and right, and at the top and bottom. */
  padU: number;
  padV: number;
}

function noteTextMetrics(note: NoteTextInput): NoteTextMetrics {
  const height = note.textAutoSize
    ? fitTextHeight(shownNoteText(note), note, annotationFontStyle(note))
    : textHeightInches(note.textSize, note.textScale);
  return { height, ...notePadding(note.w, note.h, height) };
}

function notePadding(w: number, h: number, height: number): { padU: number; padV: number } {
  return {
    padU: Math.max(0.35 * height, 0.06 * Math.abs(w)),
    padV: Math.max(0.25 * height, 0.08 * Math.abs(h)),
  };
}

// ── Where the text stands ───────────────────────────────────────────────────

interface NoteTextLayout {
  lines: string[];
  /** The box, grown where the text reaches out of it: no frame may run through letters. */
  frame: Box;
  /** The middle of the block of lines, at the end of the lines that `anchor` names. */
  at: UvPoint;
  anchor: "start" | "middle" | "end";
  height: number;
}

/** Lays the text of a box out as the in-place editor shows it while it is typed. */
export function layoutNoteText(
  note: NoteTextInput & { x: number; y: number; yDown?: boolean },
): NoteTextLayout {
  const { x, y, w, h, textAlign = "center", textVAlign = "center" } = note;
  const { height, padU, padV } = noteTextMetrics(note);
  const text = shownNoteText(note);
  const weight = annotationFontStyle(note);
  const room = Math.max(height, w - 2 * padU);
  const width = widthForWords(text, room, { height, weight });
  const lines = wrapNoteLines(text, width, height, { weight });

  const halfBlock = blockHeight(lines.length, height) / 2;
  const fromTop = { top: padV + halfBlock, center: h / 2, bottom: h - padV - halfBlock }[
    textVAlign
  ];
  const across = {
    left: { u: x + padU, anchor: "start" },
    center: { u: x + w / 2, anchor: "middle" },
    right: { u: x + w - padU, anchor: "end" },
  } as const;
  const { u, anchor } = across[textAlign];
  const { above, below } = textOverflow(lines.length * textLineHeight * height, h, {
    vAlign: textVAlign,
    padY: padV,
  });
  const wider = width - room;
  return {
    ...{ lines, anchor, height },
    at: { u, v: note.yDown ? y + fromTop : y + h - fromTop },
    frame: {
      x: x - wider * shareAtLeft[textAlign],
      y: y - (note.yDown ? above : below),
      w: w + wider,
      h: h + above + below,
    },
  };
}

/** How much of what lines are too wide for their box reaches out at its left */
export const shareAtLeft = { left: 0, center: 0.5, right: 1 };

/** What is longer is a web address, and may be broken, as may a text in a script without spaces. */
const unbrokenWord = /^\P{Ideographic}{1,36}$/u;

/** The width of lines in which no word is broken: at least that of their box. */
export function widthForWords(
  text: string,
  width: number,
  { height, weight }: { height: number; weight?: TextWeight },
): number {
  const words = text.split(/\s+/).filter((word) => unbrokenWord.test(word));
  return Math.max(width, widestLineWidth(words, height, weight));
}

/** How far lines reach out of their box. */
export function textOverflow(
  textHeight: number,
  boxHeight: number,
  { vAlign, padY }: Pick<Typography, "vAlign" | "padY">,
): { above: number; below: number } {
  const padding = vAlign === "center" ? 0 : 2 * padY;
  const overflow = Math.max(0, textHeight + padding - boxHeight);
  const above = { top: 0, center: overflow / 2, bottom: overflow }[vAlign];
  return { above, below: overflow - above };
}

// ── The in-place editor ─────────────────────────────────────────────────────

/** How the in-place editor must look to stand exactly where the drawing puts the text. */
export interface Typography {
  fontPx: number;
  fontWeight?: number;
  italic?: boolean;
  underline?: boolean;
  strike?: boolean;
  color?: string;
  align: "left" | "center" | "right";
  vAlign: "top" | "center" | "bottom";
  padX: number;
  padY: number;
}

const SMALLEST_EDITOR_FONT_PX = 4;

export function annotationTypography(
  note: NoteTextInput & Annotation,
  textScale: number,
  zoom: number,
): Typography {
  const { height, padU, padV } = noteTextMetrics({ ...note, textScale });
  return {
    fontPx: Math.max(SMALLEST_EDITOR_FONT_PX, height * zoom),
    fontWeight: note.textBold ? 700 : undefined,
    italic: note.textItalic,
    underline: note.textUnderline,
    strike: note.textStrike,
    color: annotationTextColor(note, note.stroke ?? defaultInkColor),
    align: note.textAlign ?? "center",
    vAlign: note.textVAlign ?? "center",
    padX: padU * zoom,
    padY: padV * zoom,
  };
}

/** Text has the colour of the item's lines until it gets one of its own. */
export function annotationTextColor(
  { textColor, textOpacity, strokeOpacity }: Annotation,
  lineColor: string,
): string {
  return textColor
    ? colorWithOpacity(textColor, textOpacity)
    : colorWithOpacity(lineColor, strokeOpacity);
}

/** Width of one line in the editor, from the font's own table: the page is never asked. */
export function measureTextPx(text: string, { fontPx, fontWeight, italic }: Typography): number {
  return textWidth(text, fontPx, { weight: fontWeight, italic });
}

/**
 * Padding above the first line in the in-place editor, in pixels, so that the typed lines stand
 * where the drawing puts them.
 */
export function textBoxTopPadding(
  lineCount: number,
  boxHeight: number,
  { fontPx, padY, vAlign }: Pick<Typography, "fontPx" | "padY" | "vAlign">,
): number {
  const pitch = fontPx * textLineHeight;
  const extra = (Math.max(1, lineCount) - 1) * pitch;
  const firstMiddle = {
    top: padY + fontPx / 2,
    center: boxHeight / 2 - extra / 2,
    bottom: boxHeight - padY - fontPx / 2 - extra,
  }[vAlign];
  return Math.max(0, firstMiddle - pitch / 2);
}

// ── Wrapping and fitting ────────────────────────────────────────────────────

export function wrapNoteLines(
  text: string,
  width: number,
  height: number,
  { maxLines, weight }: { maxLines?: number; weight?: TextWeight } = {},
): string[] {
  const shown = text.replaceAll("\r\n", "\n").trim() || "—";
  const lines = wrapText(shown, width, { size: Math.max(0.01, height), weight, maxLines });
  return lines.length > 0 ? lines : ["—"];
}

/** Height of a block of lines, from the top of the first to the foot of the last. */
function blockHeight(lineCount: number, height: number): number {
  return ((lineCount - 1) * textLineHeight + 1) * height;
}

export function textFitsBox(
  text: string,
  box: { w: number; h: number },
  { height, weight }: { height: number; weight?: TextWeight },
): boolean {
  const { padU, padV } = notePadding(box.w, box.h, height);
  const innerWidth = Math.abs(box.w) - 2 * padU;
  const innerHeight = Math.abs(box.h) - 2 * padV;
  if (innerWidth <= 0.01 || innerHeight <= 0.01) return false;
  if (widthForWords(text, innerWidth, { height, weight }) > innerWidth) return false;
  const maxLines = Math.ceil(innerHeight / height) + 1;
  const lines = wrapNoteLines(text, innerWidth, height, { maxLines, weight });
  return blockHeight(lines.length, height) <= innerHeight + 1e-4;
}

const SMALLEST_FITTED_HEIGHT = 0.05;

/** The largest text height at which the text fits the box. */
export function fitTextHeight(
  text: string,
  box: { w: number; h: number },
  weight?: TextWeight,
): number {
  const shown = text.trim() || "Text";
  let fits = SMALLEST_FITTED_HEIGHT;
  let tooLarge = Math.max(SMALLEST_FITTED_HEIGHT, Math.min(Math.abs(box.w), Math.abs(box.h)));
  for (let round = 0; round < 16; round++) {
    const middle = (fits + tooLarge) / 2;
    if (textFitsBox(shown, box, { height: middle, weight })) fits = middle;
    else tooLarge = middle;
  }
  return fits;
}

/** Sides of a box, on a grid, that holds the text with air around it. */
export function noteBoxSize(text: string, height: number, grid: number): { w: number; h: number } {
  const toGrid = (value: number) => Math.ceil(value / grid - 1e-9) * grid;
  const lines = splitTextLines(text);
  const widest = Math.max(height, ...lines.map((line) => textWidth(line, height)));
  const block = blockHeight(lines.length, height);
  let w = Math.max(toGrid(widest / 0.88 + 1e-9), toGrid(widest + 0.7 * height));
  let h = Math.max(toGrid(block / 0.84), toGrid(block + 0.5 * height));
  for (let step = 0; step < 8 && !textFitsBox(text, { w, h }, { height }); step++) {
    w += grid;
    h += grid;
  }
  return { w, h };
}
