import { boundsCenter } from "../../../foundations/model/geometry/planeGeometry";
import type {
  Point,
  RasterPage,
  UnderlayTransform,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import type { ContentBox } from "../pdf/pdfBoxes";

/**
 * Where a background lies on its plan. Its own coordinates are drawing units, picture pixels
 * counted up from the bottom edge, or vector units of a PDF page; y runs up in all three.
 */

/** Scaled first, then turned, then moved. */
export function underlayToPlan(transform: UnderlayTransform, x: number, y: number): UvPoint {
  const { scale, rotationDeg, originX, originY } = transform;
  const angle = (rotationDeg * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  return {
    u: originX + scale * (x * cos - y * sin),
    v: originY + scale * (x * sin + y * cos),
  };
}

export function planToUnderlay(transform: UnderlayTransform, u: number, v: number): Point {
  const { scale, rotationDeg, originX, originY } = transform;
  const angle = (rotationDeg * Math.PI) / 180;
  const cos = Math.cos(angle);
  const sin = Math.sin(angle);
  const du = u - originX;
  const dv = v - originY;
  return { x: (du * cos + dv * sin) / scale, y: (dv * cos - du * sin) / scale };
}

/** As `planToUnderlay`, in rows counted down from the top of the picture. */
export function planToImagePixel(
  transform: UnderlayTransform,
  u: number,
  v: number,
  imageHeight: number,
): Point {
  const native = planToUnderlay(transform, u, v);
  return { x: native.x, y: imageHeight - native.y };
}

/** A new picture is 40 feet wide whatever its pixel size, centred, its foot a foot below zero. */
export function defaultRasterTransform(imageWidth: number): UnderlayTransform {
  const scale = importedRasterWidth / Math.max(imageWidth, 1);
  return { scale, rotationDeg: 0, originX: -(imageWidth * scale) / 2, originY: -12 };
}

const importedRasterWidth = 480;

/**
 * The lower left corner of a drawing comes to the plan's origin. Without a unit, a small one was
 * surely drawn in feet.
 */
export function defaultDxfTransform(bounds: ContentBox, inchesPerUnit?: number): UnderlayTransform {
  const guessed = Math.max(bounds.maxX - bounds.minX, 1) < 200 ? 12 : 1;
  const scale = inchesPerUnit ?? guessed;
  return { scale, rotationDeg: 0, originX: -bounds.minX * scale, originY: -bounds.minY * scale };
}

/** The page behind a background: its size in its own units and, when known, on paper. */
export interface UnderlayMedia {
  width: number;
  height: number;
  mediaWidthIn?: number;
  mediaHeightIn?: number;
  transform: UnderlayTransform;
}

/** Places a page so that one paper inch is one plan inch; nothing when its paper is unknown. */
export function trueSizeTransform(media: UnderlayMedia): UnderlayTransform | null {
  if (!media.mediaWidthIn || media.width < 1) return null;
  return { scale: media.mediaWidthIn / media.width, rotationDeg: 0, originX: 0, originY: 0 };
}

/** Scales a page to a drawing scale, about the centre of the page. */
export function scaleTransformAboutCentre(
  transform: UnderlayTransform,
  page: { width: number; height: number; mediaWidthIn: number },
  drawingScale: number,
): UnderlayTransform {
  if (page.width < 1 || !(page.mediaWidthIn > 0) || !(drawingScale > 0)) return transform;
  const scaled = { ...transform, scale: (page.mediaWidthIn * drawingScale) / page.width };
  return keepPointInPlace(transform, scaled, page.width / 2, page.height / 2);
}

/** Turns a background to an angle, about one of its own points. */
export function rotateTransformAbout(
  transform: UnderlayTransform,
  x: number,
  y: number,
  rotationDeg: number,
): UnderlayTransform {
  return keepPointInPlace(transform, { ...transform, rotationDeg }, x, y);
}

function keepPointInPlace(
  before: UnderlayTransform,
  after: UnderlayTransform,
  x: number,
  y: number,
): UnderlayTransform {
  const from = underlayToPlan(before, x, y);
  const to = underlayToPlan(after, x, y);
  return {
    ...after,
    originX: after.originX + from.u - to.u,
    originY: after.originY + from.v - to.v,
  };
}

/**
 * Scales a background so that two points picked on the plan lie a known length apart. Their line
 * keeps its middle and its direction. Nothing changes for points that are one, or without a length.
 */
export function calibrateUnderlayTransform(
  transform: UnderlayTransform,
  [first, second]: readonly [UvPoint, UvPoint],
  length: number,
): UnderlayTransform {
  const a = planToUnderlay(transform, first.u, first.v);
  const b = planToUnderlay(transform, second.u, second.v);
  const nativeLength = Math.hypot(b.x - a.x, b.y - a.y);
  if (nativeLength < 1e-6 || !(length > 0)) return transform;
  const scaled = { ...transform, scale: length / nativeLength };
  return keepPointInPlace(transform, scaled, (a.x + b.x) / 2, (a.y + b.y) / 2);
}

/** Where a plan point goes that stays on the same spot of the background. */
export function reprojectPoint(
  point: UvPoint,
  before: UnderlayTransform,
  after: UnderlayTransform,
): UvPoint {
  const native = planToUnderlay(before, point.u, point.v);
  return underlayToPlan(after, native.x, native.y);
}

/** The sheet frame of a plan stays on the same part of its background. */
export function moveSheetFrame(
  frame: UvBounds,
  before: UnderlayTransform,
  after: UnderlayTransform,
): UvBounds {
  const centre = reprojectPoint(boundsCenter(frame), before, after);
  const growth = before.scale > 0 ? after.scale / before.scale : 1;
  const halfWidth = ((frame.maxU - frame.minU) / 2) * growth;
  const halfHeight = ((frame.maxV - frame.minV) / 2) * growth;
  return {
    minU: centre.u - halfWidth,
    maxU: centre.u + halfWidth,
    minV: centre.v - halfHeight,
    maxV: centre.v + halfHeight,
  };
}

/**
 * The scales that an import sets by itself. A background that still has one of them was never
 * calibrated, and lengths measured on it mean nothing yet.
 */
export function unscaledUnderlayScales(media: UnderlayMedia): number[] {
  const scales = [importedRasterWidth / Math.max(media.width, 1)];
  const trueSize = trueSizeTransform(media);
  if (trueSize) scales.push(trueSize.scale);
  return scales;
}

export function rasterPageAtTrueSize(page: RasterPage): RasterPage {
  const transform = trueSizeTransform(rasterPageMedia(page));
  return transform ? { ...page, transform } : page;
}

export function rasterPageAtDrawingScale(
  page: RasterPage,
  drawingScale: number | undefined,
): RasterPage {
  const { mediaWidthIn, imageWidth, imageHeight } = page;
  if (!drawingScale || drawingScale <= 0 || !mediaWidthIn || imageWidth < 1) return page;
  const size = { width: imageWidth, height: imageHeight, mediaWidthIn };
  return {
    ...page,
    transform: scaleTransformAboutCentre(page.transform, size, drawingScale),
  };
}

export function rasterPageMedia(page: RasterPage): UnderlayMedia {
  return {
    width: page.imageWidth,
    height: page.imageHeight,
    mediaWidthIn: page.mediaWidthIn,
    mediaHeightIn: page.mediaHeightIn,
    transform: page.transform,
  };
}
