/*
 * Turns one picture of a PDF into a data URL. The pixels or the bitmap first go onto a surface of
 * the picture's own size, where a mask colour may tint them. The cropped part is then scaled onto
 * a second surface, within the pixel limit, and that one is encoded. The result is null when a
 * surface or the pixels can't be had.
 */
import { dataUrlByteSize, fitPictureSize } from "../../foundations/model/files/pictureSizes";
import {
  canvasDataUrl,
  type DrawnCanvas,
  isOpaque,
  newCanvas,
} from "../../foundations/services/canvases";
import { pathDataString } from "../model/pdf/pdfVector";
import type { PdfImageObject } from "../model/pdfReading/pdfPageSource";
import { mapSubpaths } from "../model/pdfReading/pdfPaths";
import type { PictureEncoder } from "../model/pdfReading/pdfPictures";

const JPEG_QUALITY = 0.85;

/** Cuts out the visible part of a picture and stores it as PNG, or as JPEG when that is smaller. */
export const encodePdfPicture: PictureEncoder = async ({
  image,
  maskColor,
  crop,
  flipY,
  outline,
  maxPixels,
}) => {
  const source = pictureSurface(image, maskColor);
  const { width, height } = fitPictureSize(crop.w, crop.h, maxPixels);
  const target = source && newCanvas(width, height);
  if (!target) return null;
  const { canvas, context } = target;
  // Maps y to height − y. It has to come before the clip, so that outline and picture are flipped
  // together.
  if (flipY) context.setTransform(1, 0, 0, -1, 0, height);
  if (outline) {
    const [x, y] = [width / crop.w, height / crop.h];
    // The outline lies in a unit square whose y points up. With a picture of 200 × 100, a crop at
    // (50, 20) and no scaling, the point (0.5, 0.5) lands at (100 − 50, −50 + 80) = (50, 30) on
    // the target.
    const toCrop = [image.width * x, 0, 0, -image.height * y] as const;
    const place = [...toCrop, -crop.x * x, (image.height - crop.y) * y] as const;
    context.clip(new Path2D(pathDataString(mapSubpaths(outline, place))));
  }
  context.drawImage(source.canvas, crop.x, crop.y, crop.w, crop.h, 0, 0, width, height);

  const png = await canvasDataUrl(canvas);
  // JPEG has no transparency, so a picture with any stays PNG.
  if (!isOpaque(target)) return png;
  const jpeg = await canvasDataUrl(canvas, JPEG_QUALITY);
  return dataUrlByteSize(jpeg) < dataUrlByteSize(png) ? jpeg : png;
};

function pictureSurface(image: PdfImageObject, maskColor: string | null): DrawnCanvas | null {
  const { width, height, bitmap } = image;
  const surface = newCanvas(width, height);
  if (!surface) return null;
  const { context } = surface;
  if (bitmap) {
    context.drawImage(bitmap, 0, 0, width, height);
  } else {
    const pixels = pixelsOf(image);
    if (!pixels) return null;
    context.putImageData(new ImageData(pixels, width, height), 0, 0);
  }
  if (maskColor) {
    // Only the shape of a stencil counts.
    context.globalCompositeOperation = "source-in";
    context.fillStyle = maskColor;
    context.fillRect(0, 0, width, height);
  }
  return surface;
}

/** The clear bits of a mask are those that paint; it comes without a kind. */
function pixelsOf({
  width,
  height,
  data,
  kind,
}: PdfImageObject): Uint8ClampedArray<ArrayBuffer> | null {
  if (!data) return null;
  const pixels = new Uint8ClampedArray(width * height * 4);
  if (kind === 3) {
    // The cut matters because `set` throws when the source is longer than the target. Missing
    // bytes stay 0, which is transparent.
    pixels.set(data.subarray(0, pixels.length));
    return pixels;
  }
  // Rows of single bits start on a whole byte: a width of 10 takes 2 bytes.
  const rowBytes = Math.ceil(width / 8);
  for (let i = 0; i < width * height; i++) {
    const at = i * 4;
    if (kind === 2) {
      for (let channel = 0; channel < 3; channel++)
        pixels[at + channel] = data[i * 3 + channel] ?? 0;
      pixels[at + 3] = 255;
      continue;
    }
    const [column, row] = [i % width, Math.floor(i / width)];
    // The highest bit is the leftmost: column 10 is in byte 1 of its row, shifted by 5. Missing
    // bytes count as set, so they are white in kind 1 and transparent in a mask.
    const isSet = ((data[row * rowBytes + (column >> 3)] ?? 255) >> (7 - (column & 7))) & 1;
    if (kind === 1) pixels.fill(isSet * 255, at, at + 3);
    pixels[at + 3] = kind === 1 || !isSet ? 255 : 0;
  }
  return pixels;
}
