import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  invertMatrix2x3,
  type Matrix2x3,
  matrixScale,
  multiplyMatrix2x3,
} from "../../../foundations/model/geometry/matrices";
import type { PdfVector, VectorStyle } from "../../../foundations/model/scene";
import { boxesTouch, mappedBox } from "../../model/pdf/pdfBoxes";
import { lineReach, picturePieceMatrix, type TextPiece } from "../../model/pdf/pdfVector";
import {
  type ParsedPiece,
  type PieceKind,
  pieceKind,
  piecesNear,
  type VectorIndex,
  vectorIndex,
} from "../../model/pdf/pdfVectorIndex";
import {
  canvasFontText,
  pdfAssetGeneration,
  pdfImageElement,
  pdfTextFont,
} from "../../services/pdfAssets";

/** A part of a drawing surface, in its pixels. */
export interface SurfaceArea {
  x: number;
  y: number;
  w: number;
  h: number;
}

interface VectorDrawing {
  /** From units of the page to pixels of the surface */
  matrix: Matrix2x3;
  /** No line is drawn thinner than so many pixels. */
  thinnestLine: number;
  area: SurfaceArea;
}

/** Draws what a vector page shows in one area of a surface, from the lowest piece to the topmost. */
export function drawPdfVector(
  context: CanvasRenderingContext2D,
  vector: PdfVector,
  { matrix, thinnestLine, area }: VectorDrawing,
): void {
  const scale = matrixScale(matrix);
  context.save();
  context.beginPath();
  context.rect(area.x, area.y, area.w, area.h);
  context.clip();
  context.imageSmoothingQuality = "high";
  for (const group of piecesInArea(vector, matrix, area)) {
    const style = vector.styles[group.style] ?? {};
    context.lineCap = style.cap ?? "round";
    context.lineJoin = style.join ?? "round";
    context.globalCompositeOperation = style.blend ?? "source-over";
    context.lineWidth = Math.max((style.width ?? 0) * vector.unitsPerPt, thinnestLine / scale);
    if (group.kind === "image") {
      context.globalAlpha = style.fillOpacity ?? 1;
      drawPictures(context, vector, { matrix, pieces: group.pieces });
      context.globalAlpha = 1;
    } else if (group.kind === "text") {
      drawTexts(context, vector, { matrix, scale, style, pieces: group.pieces });
    } else {
      context.setTransform(...matrix);
      context.setLineDash(style.dash?.map((length) => length * vector.unitsPerPt) ?? []);
      drawPaths(context, group.pieces, style);
    }
  }
  context.restore();
}

// ── Which pieces ─────────────────────────────────────────────────────────────

interface PieceGroup {
  style: number;
  kind: PieceKind;
  pieces: ParsedPiece[];
}

/** Neighbours of one kind and style come together: many lines are one stroke. */
function piecesInArea(vector: PdfVector, matrix: Matrix2x3, area: SurfaceArea): PieceGroup[] {
  const inverse = invertMatrix2x3(matrix);
  if (!inverse) return [];
  const index = vectorIndex(vector);
  const { x, y, w, h } = area;
  const shown = mappedBox(inverse, { minX: x, minY: y, maxX: x + w, maxY: y + h });
  const reach = drawnReach(vector, index);
  const box = {
    minX: shown.minX - reach,
    minY: shown.minY - reach,
    maxX: shown.maxX + reach,
    maxY: shown.maxY + reach,
  };
  const groups: PieceGroup[] = [];
  let group: PieceGroup | undefined;
  for (const id of piecesNear(index, box)) {
    const piece = index.pieces[id];
    if (!piece || !boxesTouch(piece, box)) continue;
    const kind = pieceKind(piece);
    if (group?.style !== piece.style || group.kind !== kind) {
      group = { style: piece.style, kind, pieces: [] };
      groups.push(group);
    }
    group.pieces.push(piece);
  }
  return groups;
}

const reaches = new WeakMap<VectorIndex, number>();

/**
 * How far ink can lie outside the box of its piece: half a line's width, the tails of letters, and
 * the belly of a curve, whose box was taken from a few of its points.
 */
function drawnReach({ styles, unitsPerPt }: PdfVector, index: VectorIndex): number {
  const known = reaches.get(index);
  if (known !== undefined) return known;
  let reach = 0;
  for (const style of styles) reach = Math.max(reach, lineReach(style, unitsPerPt));
  for (const { text } of index.pieces) if (text) reach = Math.max(reach, text.size / 2);
  reach += index.cell;
  reaches.set(index, reach);
  return reach;
}

// ── Paths ────────────────────────────────────────────────────────────────────

function drawPaths(
  context: CanvasRenderingContext2D,
  pieces: readonly ParsedPiece[],
  { fill, stroke, evenOdd, fillOpacity = 1, strokeOpacity = 1 }: VectorStyle,
): void {
  if (stroke) context.strokeStyle = stroke;
  if (fill) {
    context.fillStyle = fill;
    for (const { d } of pieces) {
      const path = new Path2D(d);
      context.globalAlpha = fillOpacity;
      context.fill(path, evenOdd ? "evenodd" : "nonzero");
      context.globalAlpha = strokeOpacity;
      if (stroke) context.stroke(path);
    }
  } else if (stroke) {
    context.globalAlpha = strokeOpacity;
    context.stroke(new Path2D(pieces.map(({ d }) => d).join("")));
  }
  context.globalAlpha = 1;
}

// ── Pictures ─────────────────────────────────────────────────────────────────

function drawPictures(
  context: CanvasRenderingContext2D,
  vector: PdfVector,
  { matrix, pieces }: { matrix: Matrix2x3; pieces: readonly ParsedPiece[] },
): void {
  for (const { image } of pieces) {
    const picture = image && pdfImageElement(vector, image.key);
    if (!picture) continue;
    context.setTransform(...multiplyMatrix2x3(matrix, picturePieceMatrix(image)));
    context.drawImage(picture, 0, 0, 1, 1);
  }
}

// ── Texts ────────────────────────────────────────────────────────────────────

const SMALLEST_TEXT_PX = 1;

function drawTexts(
  context: CanvasRenderingContext2D,
  vector: PdfVector,
  {
    matrix,
    scale,
    style,
    pieces,
  }: { matrix: Matrix2x3; scale: number; style: VectorStyle; pieces: readonly ParsedPiece[] },
): void {
  const font = pdfTextFont(vector, style);
  const {
    stroke,
    fill = stroke ? undefined : "#000000",
    fillOpacity = 1,
    strokeOpacity = 1,
  } = style;
  context.setLineDash([]);
  for (const { text } of pieces) {
    if (!text || text.size * scale < SMALLEST_TEXT_PX) continue;
    context.font = canvasFontText(font, text.size);
    const fit = textFitFactor(context, text, style);
    context.setTransform(...multiplyMatrix2x3(matrix, textPieceMatrix(text, fit)));
    if (fill) {
      context.fillStyle = fill;
      context.globalAlpha = fillOpacity;
      context.fillText(text.str, 0, 0);
    }
    if (stroke) {
      context.strokeStyle = stroke;
      context.globalAlpha = strokeOpacity;
      context.strokeText(text.str, 0, 0);
    }
  }
  context.letterSpacing = "0px";
  context.globalAlpha = 1;
}

/** The letters stand upright although y runs up in the page, and are `fit` times as wide. */
export function textPieceMatrix({ x, y, rot }: TextPiece, fit: number): Matrix2x3 {
  const angle = (rot * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return [fit * cos, fit * sin, sin, -cos, x, y];
}

let fits = new WeakMap<TextPiece, number>();
let fitsGeneration = 0;

/**
 * Stretches a text to the width that it has in its PDF, as its own font may not be at hand. The
 * context has the font of the text, at its size, and is given the spacing of its letters.
 */
export function textFitFactor(
  context: CanvasRenderingContext2D,
  text: TextPiece,
  { spacing = 0 }: VectorStyle,
): number {
  context.letterSpacing = `${spacing * text.size}px`;
  if (fitsGeneration !== pdfAssetGeneration()) {
    fits = new WeakMap();
    fitsGeneration = pdfAssetGeneration();
  }
  const known = fits.get(text);
  if (known !== undefined) return known;
  // The last letter has room behind it, too.
  const behind = spacing * text.size;
  const measured = text.width > 0 ? context.measureText(text.str).width - behind : 0;
  const fit = measured > 0 ? clamp(text.width / measured, 0.2, 5) : 1;
  fits.set(text, fit);
  return fit;
}
