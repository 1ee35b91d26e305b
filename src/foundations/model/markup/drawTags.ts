/*
 * Turns tag and legend markup into drawing primitives. A tag becomes a bubble with its text in the
 * middle, and a legend becomes a frame followed by rows of bubble, characters and note. Legend
 * rows are first laid out as plain positions and sizes and only then turned into shapes, so
 * fitting and drawing stay apart. Tags and legend rows share the same bubble and label builders,
 * and nothing is kept between calls.
 */
import type { DrawPrimitive } from "../drawing/drawPrimitives";
import { boxCentre } from "../geometry/boxes";
import type { UvPoint } from "../scene";
import { textLineHeight } from "../text/drawingFont";
import { textHeightInches } from "../text/textSizes";
import {
  defaultAnnotationFill,
  normalizeTagChars,
  type TagListEntry,
  type TagStyle,
} from "./annotation";
import { hexagonPoints } from "./annotationGeometry";
import { type AnnotationDrawInput, type AnnotationPen, hitBox } from "./annotationPen";
import { annotationFontStyle, wrapNoteLines } from "./noteText";

export function tagShapes(input: AnnotationDrawInput, pen: AnnotationPen): DrawPrimitive[] {
  const { id, ownerId, w, h, tagStyle = "circle" } = input;
  const centre = boxCentre(input);
  const r = Math.min(w, h) / 2;
  const bubble = bubbleShape(`ann-tag-${id}`, tagStyle, { centre, r });
  // The fill comes after the outline's fields so that it wins over a fill among them.
  const look = { ...pen.outline, fill: pen.fill.fill ?? defaultAnnotationFill };
  const target = tagStyle === "hex" ? { highlightId: ownerId } : { componentId: ownerId };
  // The square round the bubble. A square bubble covers exactly this area itself, so only the
  // other styles get a separate hit box.
  const box = { x: centre.u - r, y: centre.v - r, w: 2 * r, h: 2 * r };
  return [
    { ...bubble, ...look, ...target },
    ...(tagStyle === "square" ? [] : [hitBox(`ann-tag-hit-${id}`, ownerId, box)]),
    {
      ...ownedLabel(`ann-tag-lbl-${id}`, pen),
      text: normalizeTagChars(input.tagChars) || "?",
      at: centre,
      heightIn: Math.min(1.1 * r, textHeightInches(input.textSize, input.textScale)),
    },
  ];
}

function bubbleShape(
  id: string,
  style: TagStyle,
  { centre: { u, v }, r }: { centre: UvPoint; r: number },
): DrawPrimitive {
  const common = { id, layer: "ANNOTATION" } as const;
  if (style === "hex") return { kind: "polygon", ...common, points: hexagonPoints(u, v, r) };
  const kind = style === "square" ? "rect" : "ellipse";
  return { kind, ...common, x: u - r, y: v - r, w: 2 * r, h: 2 * r };
}

function ownedLabel(id: string, { ink, owner }: AnnotationPen) {
  return { kind: "label", id, layer: "ANNOTATION", anchor: "middle", color: ink, owner } as const;
}

export function legendShapes(input: AnnotationDrawInput, pen: AnnotationPen): DrawPrimitive[] {
  const { id, ownerId, x, y, w, h } = input;
  const frame = { ...pen.outline, ...pen.fill, x, y, w, h, componentId: ownerId };
  return [
    { kind: "rect", id: `ann-key-frame-${id}`, ...frame },
    ...legendRows(input).flatMap((row) => legendRowShapes(input, pen, row)),
  ];
}

interface LegendRow {
  entry: TagListEntry;
  note: string;
  glyph: { centre: UvPoint; r: number };
  noteAt: UvPoint;
  noteSize: { w: number; h: number };
  textHeight: number;
}

/** Rows from the top down, as many as fit; the first always shows. */
function legendRows(input: AnnotationDrawInput): LegendRow[] {
  const { x, y, w, h, view, yDown, legendEntries = [] } = input;
  const textHeight = textHeightInches(input.textSize, input.textScale);
  // Padding grows with the text but has a floor: on a plan, text 4 high would give 1.4 and gets 2.
  const padding = Math.max(0.35 * textHeight, view === "plan" ? 2 : 0.06);
  // The radius follows the legend's height within 0.55 to 0.75 of the text height. With text 10
  // high, a legend 50 high gives 6, one 20 high gives 5.5 and one 100 high gives 7.5.
  const r = Math.min(0.75 * textHeight, Math.max(0.55 * textHeight, 0.12 * h));
  const noteX = x + padding + 2 * r + padding;
  // At least one text height, so that a very narrow legend never wraps to a zero or negative
  // width.
  const noteWidth = Math.max(textHeight, w - (noteX - x) - padding);
  const weight = annotationFontStyle(input);

  const rows: LegendRow[] = [];
  let fromTop = padding;
  for (const entry of legendEntries) {
    const lines = wrapNoteLines(entry.note, noteWidth, textHeight, { maxLines: 8, weight });
    const rowHeight = Math.max(2 * r, lines.length * textLineHeight * textHeight);
    // Stops at the first row that doesn't fit, even if a later one is shorter, so the rows shown
    // are an unbroken start of the list.
    if (rows.length > 0 && fromTop + rowHeight > h - padding / 2) break;
    const middle = fromTop + rowHeight / 2;
    // `middle` counts from the top edge. With y 0, h 100 and middle 10, v is 10 where y runs down
    // and 90 where it runs up.
    const v = yDown ? y + middle : y + h - middle;
    rows.push({
      entry,
      note: lines.join("\n"),
      glyph: { centre: { u: x + padding + r, v }, r },
      noteAt: { u: noteX, v },
      noteSize: { w: noteWidth, h: rowHeight },
      textHeight,
    });
    fromTop += rowHeight + padding / 2;
  }
  return rows;
}

function legendRowShapes(
  { id, ownerId }: AnnotationDrawInput,
  pen: AnnotationPen,
  { entry, note, glyph, noteAt, noteSize, textHeight }: LegendRow,
): DrawPrimitive[] {
  // Holds both ids, so an entry with the same id in two legends still gives different shape ids.
  const key = `${id}-${entry.id}`;
  const bubble = bubbleShape(`ann-key-g-${key}`, entry.tagStyle, glyph);
  const look = { style: "solid", stroke: pen.ink, fill: "#ffffff", highlightId: ownerId } as const;
  // The note's own anchor must follow the spread label fields, which would centre it otherwise.
  return [
    { ...bubble, ...look },
    {
      ...ownedLabel(`ann-key-gc-${key}`, pen),
      text: entry.chars,
      at: glyph.centre,
      heightIn: Math.min(0.85 * textHeight, 1.2 * glyph.r),
    },
    {
      ...ownedLabel(`ann-key-note-${key}`, pen),
      text: note,
      at: noteAt,
      anchor: "start",
      heightIn: textHeight,
      size: noteSize,
    },
  ];
}
