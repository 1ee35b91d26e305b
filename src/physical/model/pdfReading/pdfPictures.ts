import { isImageDataUrl } from "../../../foundations/model/files/bridgeContract";
import { clamp } from "../../../foundations/model/geometry/clamp";
import {
  applyMatrix2x3,
  invertMatrix2x3,
  type Matrix2x3,
} from "../../../foundations/model/geometry/matrices";
import { pointsPerInch } from "../../../foundations/model/text/textSizes";
import { boxArea, boxCorners, type ContentBox, overlapOf } from "../pdf/pdfBoxes";
import { imageContentKey } from "../pdf/pdfContentKeys";
import { type PicturePiece, type Subpath, vectorUnitsPerPt } from "../pdf/pdfVector";
import { type ClipArea, cutArea, isPointShown } from "./pdfClips";
import type { PdfImageObject, PdfPageSource } from "./pdfPageSource";
import { mapSubpaths } from "./pdfPaths";

/** A place where the page paints a picture. */
export interface RecordedPicture {
  /** The name of the picture, or the picture itself. */
  source: string | object;
  /** From the unit square, the first row of pixels at its top, to vector units. */
  matrix: Matrix2x3;
  clip: ClipArea;
  /** The colour of a stencil. */
  maskColor: string | null;
}

interface Size {
  width: number;
  height: number;
}

/** The part of a picture that shows on the page: where it lies, and which pixels it has. */
interface PicturePlacement extends Omit<PicturePiece, "key"> {
  crop: { x: number; y: number; w: number; h: number };
  /** The pixels are stored upside down, so that they read upright in their piece. */
  flipY: boolean;
}

interface PictureToEncode {
  image: PdfImageObject;
  maskColor: string | null;
  crop: PicturePlacement["crop"];
  flipY: boolean;
  /** What shows of it where more than its edges is cut, in the unit square; y runs up. */
  outline: readonly Subpath[] | null;
  /** Longest side of the result, in pixels. */
  maxPixels: number;
}

/** Answers a data URL, or nothing when the picture cannot be drawn. Needs a drawing surface. */
export type PictureEncoder = (picture: PictureToEncode) => Promise<string | null>;

export interface PagePicture {
  key: string;
  dataUrl: string;
  placement: PicturePlacement;
}

/** Those that look the same count once: some pages are tiled with them. */
const MOST_PICTURES = 400;

/** Larger pictures would take the memory of the whole program, and the reader skips them. */
export const mostPicturePixels = 100_000_000;

const SCANNED_BYTES = 1 << 20;
const LONGEST_PICTURE_HEAD = 2000;
/** Both sides of a picture, in either order, in the head of one stream */
const PICTURE_SIDES =
  /\/(?:Width|Height)\s+(\d+)(?:(?!stream|endobj)[\s\S]){0,1500}?\/(?:Width|Height)\s+(\d+)/g;

/**
 * Whether a file holds pictures that the reader skips without a word. The head of a picture is
 * never packed, so it can be found without reading the pages.
 */
export function holdsSkippedPictures(file: Uint8Array): boolean {
  const letters = new TextDecoder("latin1");
  for (let start = 0; start < file.length; start += SCANNED_BYTES) {
    const end = start + SCANNED_BYTES + LONGEST_PICTURE_HEAD;
    for (const [, a, b] of letters.decode(file.subarray(start, end)).matchAll(PICTURE_SIDES)) {
      if (Number(a) * Number(b) > mostPicturePixels) return true;
    }
  }
  return false;
}

/**
 * The pictures of a page by the places where it paints them. What cannot be read is left out, and
 * what is too much, which is told.
 */
export async function extractPagePictures(
  page: Pick<PdfPageSource, "findObject">,
  pictures: readonly RecordedPicture[],
  { encode, pageSize }: { encode: PictureEncoder; pageSize: Size },
): Promise<{ found: Map<RecordedPicture, PagePicture>; areTooMany: boolean }> {
  // All at once: a page that names a thousand missing pictures is waited for only once.
  const sources = [...new Set(pictures.map(({ source }) => source))];
  const images = new Map(
    await Promise.all(
      sources.map(async (source) => [source, await resolveImage(page, source)] as const),
    ),
  );
  const encoded = new Map<string, Promise<string | null>>();
  const found = new Map<RecordedPicture, PagePicture>();
  let areTooMany = false;
  for (const recorded of pictures) {
    const { source, matrix, clip, maskColor } = recorded;
    const image = images.get(source);
    const placement = image && imagePlacement({ matrix, clip: clip.box, pageSize, picture: image });
    const outline = shownOutline(matrix, clip);
    if (!placement || outline?.length === 0) continue;

    const { crop, flipY } = placement;
    const maxPixels = pictureMaxPixels(placement);
    const { x, y, w, h } = crop;
    const shape = outline && JSON.stringify(outline);
    const look = [sources.indexOf(source), maskColor, x, y, w, h, flipY, maxPixels, shape].join(
      "|",
    );
    const known = encoded.get(look);
    if (!known && encoded.size >= MOST_PICTURES) {
      areTooMany = true;
      continue;
    }
    const picture = { image, maskColor, crop, flipY, outline, maxPixels };
    const result = known ?? encodeSafely(encode, picture);
    encoded.set(look, result);
    const dataUrl = await result;
    if (dataUrl) found.set(recorded, { key: imageContentKey(dataUrl), dataUrl, placement });
  }
  return { found, areTooMany };
}

/** Null for a picture that only the edges of its clip can cut; empty for one that is not seen. */
function shownOutline(matrix: Matrix2x3, clip: ClipArea): Subpath[] | null {
  if (clip.shapes.length === 0) return null;
  const corners = boxCorners({ minX: 0, minY: 0, maxX: 1, maxY: 1 }).map(({ x, y }) =>
    applyMatrix2x3(matrix, x, y),
  );
  const inverse = invertMatrix2x3(matrix);
  if (!inverse || corners.every((corner) => isPointShown(clip, corner))) return null;
  const [{ x, y } = { x: 0, y: 0 }, ...others] = corners;
  const segments = others.map((corner) => [corner.x, corner.y] as const);
  const square = { x, y, segments, closed: true };
  return mapSubpaths(cutArea({ subpaths: [square], evenOdd: false }, clip).subpaths, inverse);
}

async function resolveImage(
  page: Pick<PdfPageSource, "findObject">,
  source: string | object,
): Promise<PdfImageObject | null> {
  const image = typeof source === "string" ? await page.findObject(source) : source;
  if (typeof image !== "object" || image === null) return null;
  const { width, height } = image as Partial<PdfImageObject>;
  const hasPixels = Math.floor(width ?? 0) >= 1 && Math.floor(height ?? 0) >= 1;
  return hasPixels ? (image as PdfImageObject) : null;
}

async function encodeSafely(
  encode: PictureEncoder,
  picture: PictureToEncode,
): Promise<string | null> {
  try {
    const dataUrl = await encode(picture);
    return isImageDataUrl(dataUrl) ? dataUrl : null;
  } catch {
    // A damaged picture must not cost the user the rest of the page.
    return null;
  }
}

const KEPT_DPI = 300;

function pictureMaxPixels({ w, h }: PicturePlacement): number {
  const inches = Math.max(w, h) / vectorUnitsPerPt / pointsPerInch;
  return clamp(Math.ceil(inches * KEPT_DPI), 16, 2048);
}

// ── Where a picture lies ─────────────────────────────────────────────────────

/** Rounding must not add a row of pixels at an edge that was met exactly. */
const PIXEL_TOLERANCE = 1e-6;
const SMALLEST_PT = 2;

/** Nothing for a picture that is not seen: beyond the page, clipped away, or a mere dot. */
export function imagePlacement({
  matrix,
  clip,
  pageSize,
  picture,
}: {
  matrix: Matrix2x3;
  clip: ContentBox | null;
  pageSize: Size;
  picture: Size;
}): PicturePlacement | null {
  const inverse = invertMatrix2x3(matrix);
  const page = { minX: 0, minY: 0, maxX: pageSize.width, maxY: pageSize.height };
  const visible = overlapOf(page, clip);
  if (!inverse || boxArea(visible) === 0) return null;

  const corners = boxCorners(visible).map(({ x, y }) => applyMatrix2x3(inverse, x, y));
  const [us, vs] = [corners.map(({ x }) => clampToUnit(x)), corners.map(({ y }) => clampToUnit(y))];
  const { width, height } = picture;
  const left = Math.floor(Math.min(...us) * width + PIXEL_TOLERANCE);
  const right = Math.ceil(Math.max(...us) * width - PIXEL_TOLERANCE);
  const top = Math.floor((1 - Math.max(...vs)) * height + PIXEL_TOLERANCE);
  const bottom = Math.ceil((1 - Math.min(...vs)) * height - PIXEL_TOLERANCE);
  if (!(right > left && bottom > top)) return null;

  const [a, b, c, d] = matrix;
  const flipY = a * d - b * c < 0;
  const [low, high] = [1 - bottom / height, 1 - top / height];
  const [base, other] = flipY ? [high, low] : [low, high];
  const start = applyMatrix2x3(matrix, left / width, base);
  const end = applyMatrix2x3(matrix, right / width, base);
  const across = applyMatrix2x3(matrix, left / width, other);
  const [dx, dy] = [end.x - start.x, end.y - start.y];
  const w = Math.hypot(dx, dy);
  if (!(w > 0)) return null;
  const h = Math.abs(dx * (across.y - start.y) - dy * (across.x - start.x)) / w;
  const smallest = SMALLEST_PT * vectorUnitsPerPt;
  if ((w < smallest && h < smallest) || w * h < smallest ** 2) return null;
  return {
    ...start,
    w,
    h,
    rot: (Math.atan2(dy, dx) * 180) / Math.PI,
    crop: { x: left, y: top, w: right - left, h: bottom - top },
    flipY,
  };
}

function clampToUnit(value: number): number {
  return clamp(value, 0, 1);
}
