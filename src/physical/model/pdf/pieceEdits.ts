import type { Similarity } from "../../../foundations/model/geometry/paths";
import type {
  ColorHex,
  PdfVector,
  Point,
  UnderlayTransform,
  VectorStyle,
} from "../../../foundations/model/scene";
import { planToUnderlay } from "../plans/underlayTransforms";
import {
  cleanPieceText,
  isPicturePiece,
  isTextPiece,
  type PieceSet,
  pieceStyleIndex,
  readTextPiece,
  StyleTable,
  textPieceString,
  withPieceStyle,
} from "./pdfVector";
import { inheritVectorIndex, type ParsedPiece, parsePiece } from "./pdfVectorIndex";
import { scaledStyle, similarityParts, sortedIds, transformedPiece, usedImages } from "./pieceSets";

/**
 * Edits of a vector page. Each gives a new page that shares with the old one whatever it did not
 * change; one that changes nothing gives the old page back. Unknown places are passed over.
 */

export function translatePieces(
  vector: PdfVector,
  ids: readonly number[],
  { x: tx, y: ty }: Point,
): PdfVector {
  return editPieces(vector, ids, (piece) => transformedPiece(piece, { a: 1, b: 0, tx, ty }));
}

/** A distance on the plan in the units of its background. */
export function planDeltaToUnderlay(transform: UnderlayTransform, du: number, dv: number): Point {
  const [from, to] = [planToUnderlay(transform, 0, 0), planToUnderlay(transform, du, dv)];
  return { x: to.x - from.x, y: to.y - from.y };
}

export function transformPieces(
  vector: PdfVector,
  ids: readonly number[],
  map: Similarity,
): PdfVector {
  const { scale } = similarityParts(map);
  const restyle = restyling(vector, (style) => (scale === 1 ? style : scaledStyle(style, scale)));
  const edit = (piece: string) => transformedPiece(restyle.piece(piece), map);
  return editPieces(vector, ids, edit, restyle.styles);
}

export function deletePieces(vector: PdfVector, ids: readonly number[]): PdfVector {
  const gone = new Set(sortedIds(ids, vector.pieces.length));
  if (gone.size === 0) return vector;
  const isKept = (_: unknown, id: number) => !gone.has(id);
  const { images, ...rest } = vector;
  const pieces = vector.pieces.filter(isKept);
  const used = usedImages(images, pieces);
  const next: PdfVector = { ...rest, pieces, ...(used && { images: used }) };
  inheritVectorIndex(vector, next, (parsed) => parsed.filter(isKept));
  return next;
}

/** Puts pieces on top of the others, and tells their places. */
export function appendPieces(
  vector: PdfVector,
  set: PieceSet,
): { vector: PdfVector; ids: number[] } {
  if (set.pieces.length === 0) return { vector, ids: [] };
  const table = new StyleTable(vector.styles);
  const newIndices = set.styles.map((style) => table.indexOf(style));
  const added = set.pieces.map((piece) =>
    withPieceStyle(piece, newIndices[pieceStyleIndex(piece)] ?? 0),
  );
  const next: PdfVector = {
    ...vector,
    styles: table.styles,
    pieces: [...vector.pieces, ...added],
    ...(set.fonts && { fonts: { ...set.fonts, ...vector.fonts } }),
    ...(set.images && { images: { ...set.images, ...vector.images } }),
  };
  inheritVectorIndex(vector, next, (parsed) => [...parsed, ...added.map(parsePiece)]);
  return { vector: next, ids: added.map((_, i) => vector.pieces.length + i) };
}

/** The text gets the width that was measured for it, in units. */
export function editTextPiece(
  vector: PdfVector,
  id: number,
  { text, width }: { text: string; width: number },
): PdfVector {
  const piece = vector.pieces[id];
  const str = cleanPieceText(text);
  if (!piece || !isTextPiece(piece) || !str) return vector;
  const old = readTextPiece(piece);
  if (old.str === str) return vector;
  const edited = { ...old, str, width: Math.max(0, width) };
  return editPieces(vector, [id], () => textPieceString(pieceStyleIndex(piece), edited));
}

// ── Colours and line weights ─────────────────────────────────────────────────

export interface PieceLook {
  color?: ColorHex;
  /** Line weight in points */
  width?: number;
}

/** Pictures have no look to change. */
export function restylePieces(
  vector: PdfVector,
  ids: readonly number[],
  look: PieceLook,
): PdfVector {
  const texts = restyling(vector, (style) => restyledText(style, look));
  const paths = restyling(vector, (style) => restyledPath(style, look), texts.table);
  const edit = (piece: string) => {
    if (isPicturePiece(piece)) return piece;
    return (isTextPiece(piece) ? texts : paths).piece(piece);
  };
  return editPieces(vector, ids, edit, texts.styles);
}

/** Some texts are outlines, or both. */
function restyledText(style: VectorStyle, { color }: PieceLook): VectorStyle {
  if (!color) return style;
  const { fill, stroke } = style;
  return { ...style, ...(stroke && { stroke: color }), ...((fill || !stroke) && { fill: color }) };
}

function restyledPath(style: VectorStyle, { color, width }: PieceLook): VectorStyle {
  const restyled = { ...style };
  if (color) {
    if (style.stroke || !style.fill) restyled.stroke = color;
    if (style.fill) restyled.fill = color;
  }
  if (width !== undefined) {
    restyled.width = width;
    restyled.stroke ??= restyled.fill ?? "#000000";
  }
  return restyled;
}

/** What the selected pieces have in common; a missing colour or width means that they differ. */
interface PieceStyleSummary extends PieceLook {
  hasColor: boolean;
  hasLines: boolean;
}

export function selectionStyleSummary(
  { pieces, styles }: PdfVector,
  ids: readonly number[],
): PieceStyleSummary {
  const colors = new Set<ColorHex | undefined>();
  const widths = new Set<number>();
  for (const id of ids) {
    const piece = pieces[id];
    if (piece === undefined || isPicturePiece(piece)) continue;
    const { stroke, fill, width = 0 } = styles[pieceStyleIndex(piece)] ?? {};
    const isText = isTextPiece(piece);
    colors.add(isText ? (fill ?? stroke) : (stroke ?? fill));
    if (!isText && stroke) widths.add(width);
  }
  const [[color], [width]] = [[...colors], [...widths]];
  return {
    hasColor: colors.size > 0,
    hasLines: widths.size > 0,
    ...(colors.size === 1 && color && { color }),
    ...(widths.size === 1 && { width }),
  };
}

// ── How an edit makes the next page ──────────────────────────────────────────

/** Exchanges pieces in their places. */
function editPieces(
  vector: PdfVector,
  ids: readonly number[],
  edit: (piece: string) => string,
  styles: () => VectorStyle[] = () => vector.styles,
): PdfVector {
  const places = sortedIds(ids, vector.pieces.length);
  if (places.length === 0) return vector;
  const pieces = [...vector.pieces];
  for (const id of places) pieces[id] = edit(pieces[id] ?? "");
  const next: PdfVector = { ...vector, styles: styles(), pieces };
  inheritVectorIndex(vector, next, (parsed) => {
    const edited = [...parsed];
    for (const id of places) edited[id] = reparsed(parsed[id], pieces[id] ?? "", vector.pieces[id]);
    return edited;
  });
  return next;
}

/** A piece that only got another style need not be parsed again. */
function reparsed(known: ParsedPiece | undefined, piece: string, before = ""): ParsedPiece {
  const style = pieceStyleIndex(piece);
  return known && withPieceStyle(before, style) === piece ? { ...known, style } : parsePiece(piece);
}

/** Gives pieces a changed form of their style; each old style is changed once. */
function restyling(
  { styles }: PdfVector,
  change: (style: VectorStyle) => VectorStyle,
  table = new StyleTable(styles),
) {
  const newIndices = new Map<number, number>();
  return {
    table,
    styles: () => table.styles,
    piece(piece: string): string {
      const old = pieceStyleIndex(piece);
      const index = newIndices.get(old) ?? table.indexOf(change(styles[old] ?? {}));
      newIndices.set(old, index);
      return index === old ? piece : withPieceStyle(piece, index);
    },
  };
}
