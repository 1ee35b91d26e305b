import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import {
  applySimilarity,
  type Similarity,
  similarityFromScaleRotation,
} from "../../../foundations/model/geometry/paths";
import type {
  PdfVector,
  Point,
  UnderlayTransform,
  VectorStyle,
} from "../../../foundations/model/scene";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { planToUnderlay, underlayToPlan } from "../plans/underlayTransforms";
import { boxMiddle, hasExtent } from "./pdfBoxes";
import { imageContentKey } from "./pdfContentKeys";
import {
  formatUnit,
  isPicturePiece,
  isTextPiece,
  type PieceSet,
  picturePieceString,
  pieceBody,
  pieceImageKeys,
  pieceStyleIndex,
  readPicturePiece,
  readTextPiece,
  textPieceString,
  withPieceStyle,
} from "./pdfVector";
import { boundsOfLines, parsePiece } from "./pdfVectorIndex";

/** Copies the pieces at these places, with only the styles, fonts and pictures that they use. */
function pieceSubset(vector: PdfVector, ids: readonly number[]): PieceSet {
  const styles: VectorStyle[] = [];
  const fonts: Record<string, string> = {};
  const newIndices = new Map<number, number>();

  function takeStyle(index: number): number {
    const known = newIndices.get(index);
    if (known !== undefined) return known;
    const style = copyRecords(vector.styles[index] ?? {});
    const data = style.font && vector.fonts?.[style.font];
    if (style.font && data) fonts[style.font] = data;
    newIndices.set(index, styles.length);
    return styles.push(style) - 1;
  }

  const pieces = sortedIds(ids, vector.pieces.length).map((id) => {
    const piece = vector.pieces[id] ?? "";
    return withPieceStyle(piece, takeStyle(pieceStyleIndex(piece)));
  });
  const images = usedImages(vector.images, pieces);
  return {
    styles,
    pieces,
    ...(Object.keys(fonts).length > 0 && { fonts }),
    ...(images && { images }),
  };
}

/** Ascending and without repeats; places without a piece are dropped. */
export function sortedIds(ids: readonly number[], pieceCount: number): number[] {
  const isPlace = (id: number) => Number.isInteger(id) && id >= 0 && id < pieceCount;
  return [...new Set(ids)].filter(isPlace).sort((a, b) => a - b);
}

/** The pictures that the pieces name; nothing when there are none. */
export function usedImages(
  images: Record<string, string> | undefined,
  pieces: readonly string[],
): Record<string, string> | undefined {
  if (!images) return undefined;
  const used = pieceImageKeys(pieces).filter((key) => Object.hasOwn(images, key));
  if (used.length === 0) return undefined;
  const isAll = used.length === Object.keys(images).length;
  return isAll ? images : Object.fromEntries(used.map((key) => [key, images[key] ?? ""]));
}

// ── Moving, turning and scaling ──────────────────────────────────────────────

/** How a similarity scales and turns; the scale is exactly 1 for mere moves and turns. */
export function similarityParts({ a, b }: Similarity): { scale: number; degrees: number } {
  const scale = Math.hypot(a, b);
  return {
    scale: Math.abs(scale - 1) < 1e-9 ? 1 : scale,
    degrees: (Math.atan2(b, a) * 180) / Math.PI,
  };
}

function transformPieceSet(set: PieceSet, map: Similarity): PieceSet {
  const { scale } = similarityParts(map);
  return {
    ...set,
    styles: scale === 1 ? set.styles : set.styles.map((style) => scaledStyle(style, scale)),
    pieces: set.pieces.map((piece) => transformedPiece(piece, map)),
  };
}

/** Lines grow with the drawing that they belong to. */
export function scaledStyle(style: VectorStyle, scale: number): VectorStyle {
  const { width, dash } = style;
  return {
    ...style,
    ...(width !== undefined && { width: roundHundredths(width * scale) }),
    ...(dash && { dash: dash.map((length) => roundHundredths(length * scale)) }),
  };
}

/** Keeps the style index: the caller sees to the style. */
export function transformedPiece(piece: string, map: Similarity): string {
  const { scale, degrees } = similarityParts(map);
  const style = pieceStyleIndex(piece);
  const turn = (rot: number) => (degrees === 0 ? rot : pieceAngle(rot + degrees));
  if (isTextPiece(piece)) {
    const text = readTextPiece(piece);
    const [x, y] = applySimilarity(map, text.x, text.y);
    const { size, width, rot } = text;
    const placed = { x, y, size: size * scale, width: width * scale, rot: turn(rot) };
    return textPieceString(style, { ...text, ...placed });
  }
  if (isPicturePiece(piece)) {
    const picture = readPicturePiece(piece);
    const [x, y] = applySimilarity(map, picture.x, picture.y);
    const { w, h, rot } = picture;
    const placed = { x, y, w: w * scale, h: h * scale, rot: turn(rot) };
    return picturePieceString(style, { ...picture, ...placed });
  }
  const path = pieceBody(piece).replace(PATH_POINT, (_, x: string, y: string) => {
    const [newX, newY] = applySimilarity(map, Number(x), Number(y));
    return `${formatUnit(newX)} ${formatUnit(newY)}`;
  });
  return `${style} ${path}`;
}

/** The same direction to a tenth of a degree, from -180 to below 180. */
function pieceAngle(degrees: number): number {
  const rounded = Math.round(degrees * 10) / 10;
  return Math.round((((((rounded + 180) % 360) + 360) % 360) - 180) * 10) / 10;
}

const PATH_POINT = /(-?\d+(?:\.\d+)?)\s+(-?\d+(?:\.\d+)?)/g;

// ── Pictures and the clipboard ───────────────────────────────────────────────

/** A picture in a box on the plan, upright however the background lies. */
export function imagePieceSet(
  dataUrl: string,
  box: { x: number; y: number; w: number; h: number },
  transform: UnderlayTransform,
): PieceSet {
  const key = imageContentKey(dataUrl);
  const corner = planToUnderlay(transform, box.x, box.y);
  const size = { w: box.w / transform.scale, h: box.h / transform.scale };
  const picture = { ...corner, ...size, rot: -transform.rotationDeg, key };
  return { styles: [{}], pieces: [picturePieceString(0, picture)], images: { [key]: dataUrl } };
}

/** Pieces on the clipboard, with what it takes to bring them onto another background. */
export interface BackgroundClip {
  set: PieceSet;
  transform: UnderlayTransform;
  unitsPerPt: number;
  /** Centre of the pieces, in their own units. */
  centerLocal: Point;
}

export function backgroundClipOf(
  vector: PdfVector,
  ids: readonly number[],
  transform: UnderlayTransform,
): BackgroundClip | null {
  const set = pieceSubset(vector, ids);
  const centerLocal = piecesCentre(set);
  if (!centerLocal) return null;
  return { set, transform: { ...transform }, unitsPerPt: vector.unitsPerPt, centerLocal };
}

/** Null when no piece has an extent. */
function piecesCentre({ pieces }: Pick<PieceSet, "pieces">): Point | null {
  const box = boundsOfLines(pieces.flatMap((piece) => parsePiece(piece).lines));
  return hasExtent(box) ? boxMiddle(box) : null;
}

/** The background that pieces are put on. */
interface PieceTarget {
  transform: UnderlayTransform;
  unitsPerPt: number;
}

const PASTE_STEP_PT = 12;

/** Where the pastes land: each a step farther down to the right of what was copied. */
export function backgroundPasteCentre(
  clip: BackgroundClip,
  { transform, unitsPerPt }: PieceTarget,
  count: number,
): Point {
  const { u, v } = underlayToPlan(clip.transform, clip.centerLocal.x, clip.centerLocal.y);
  const { x, y } = planToUnderlay(transform, u, v);
  const step = PASTE_STEP_PT * count * unitsPerPt;
  return { x: x + step, y: y - step };
}

/** Pasted pieces keep their size on paper and their angle on the plan. */
export function placeBackgroundClip(
  { set, transform, unitsPerPt, centerLocal }: BackgroundClip,
  target: PieceTarget,
  centre: Point,
): PieceSet {
  const scale = target.unitsPerPt / unitsPerPt;
  const degrees = transform.rotationDeg - target.transform.rotationDeg;
  const turned = similarityFromScaleRotation(scale, degrees, 0, 0);
  const [x, y] = applySimilarity(turned, centerLocal.x, centerLocal.y);
  return transformPieceSet(set, { ...turned, tx: centre.x - x, ty: centre.y - y });
}
