import { useEffect, useRef } from "react";
import {
  loadPicture,
  pictureSizeLimit,
  readFileAsDataUrl,
} from "../../../foundations/services/pageFiles";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PdfImageObject } from "../../model/pdf/pdfPageSource";
import { dataUrlByteSize, fitPictureSize, type PictureEncoder } from "../../model/pdf/pdfPictures";

const JPEG_QUALITY = 0.85;
const LONGEST_SIDE = 2048;

// ── Chosen picture files ─────────────────────────────────────────────────────

export interface PreparedPicture {
  dataUrl: string;
  /** Width by height */
  aspect: number;
}

/** A picture file, made smaller when it is large; null when it is no picture. */
async function preparePicture(file: File): Promise<PreparedPicture | null> {
  const dataUrl = await readFileAsDataUrl(file);
  const picture = dataUrl?.startsWith("data:image/") ? await loadPicture(dataUrl) : null;
  if (!dataUrl || !picture) return null;

  const { naturalWidth, naturalHeight } = picture;
  const aspect = naturalWidth / naturalHeight;
  const { width, height } = fitPictureSize(naturalWidth, naturalHeight, LONGEST_SIDE);
  const keepsSize = width === naturalWidth && height === naturalHeight;
  const isSvg = dataUrl.startsWith("data:image/svg");
  if (!isSvg && keepsSize && file.size <= pictureSizeLimit) return { dataUrl, aspect };

  const surface = newSurface(width, height);
  if (!surface) return { dataUrl, aspect };
  surface.context.drawImage(picture, 0, 0, width, height);
  const encoded = encodeLargePicture(surface, dataUrl.startsWith("data:image/jpeg"));
  const isNoGain = !isSvg && keepsSize && dataUrlByteSize(encoded) >= dataUrlByteSize(dataUrl);
  return { dataUrl: isNoGain ? dataUrl : encoded, aspect };
}

function encodeLargePicture({ canvas, context }: Surface, isPhoto: boolean): string {
  if (isPhoto) return canvas.toDataURL("image/jpeg", JPEG_QUALITY);
  const png = canvas.toDataURL("image/png");
  const shrinks = dataUrlByteSize(png) > pictureSizeLimit && isOpaque(context);
  return shrinks ? canvas.toDataURL("image/jpeg", JPEG_QUALITY) : png;
}

/** Asks for a picture as soon as its box was drawn on the plan. Stands in the window all the time. */
export function PlanPictureInput() {
  const input = useRef<HTMLInputElement>(null);
  const draft = useEditor((state) => state.planBackgroundImageDraft);
  const cancel = useEditor((state) => state.cancelPlanBackgroundImage);

  useEffect(() => {
    if (draft) input.current?.click();
  }, [draft]);
  useEffect(() => {
    const element = input.current;
    element?.addEventListener("cancel", cancel);
    return () => element?.removeEventListener("cancel", cancel);
  }, [cancel]);

  return (
    <input
      ref={input}
      type="file"
      accept="image/*"
      hidden
      aria-label="Picture for the PDF background"
      onChange={(event) => {
        const file = event.target.files?.[0];
        // The same file can be chosen again.
        event.target.value = "";
        if (file) void placePicture(file);
        else cancel();
      }}
    />
  );
}

async function placePicture(file: File): Promise<void> {
  const picture = await preparePicture(file);
  const { placePlanBackgroundImage, cancelPlanBackgroundImage } = editorStore.getState();
  if (picture) {
    placePlanBackgroundImage(picture.dataUrl, picture.aspect);
    return;
  }
  cancelPlanBackgroundImage();
  editorStore.setState({ userMessage: `Could not read ${file.name} as a picture.` });
}

// ── Pictures of PDF pages ────────────────────────────────────────────────────

/** Cuts out the visible part of a picture and stores it as PNG, or as JPEG when that is smaller. */
export const encodePdfPicture: PictureEncoder = async ({
  image,
  maskColor,
  crop,
  flipY,
  maxPixels,
}) => {
  const source = pictureSurface(image, maskColor);
  const { width, height } = fitPictureSize(crop.w, crop.h, maxPixels);
  const target = source && newSurface(width, height);
  if (!target) return null;
  const { canvas, context } = target;
  if (flipY) context.setTransform(1, 0, 0, -1, 0, height);
  context.drawImage(source.canvas, crop.x, crop.y, crop.w, crop.h, 0, 0, width, height);

  const png = canvas.toDataURL("image/png");
  if (!isOpaque(context)) return png;
  const jpeg = canvas.toDataURL("image/jpeg", JPEG_QUALITY);
  return dataUrlByteSize(jpeg) < dataUrlByteSize(png) ? jpeg : png;
};

function pictureSurface(image: PdfImageObject, maskColor: string | null): Surface | null {
  const { width, height, bitmap } = image;
  const surface = newSurface(width, height);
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
    pixels.set(data.subarray(0, pixels.length));
    return pixels;
  }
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
    const isSet = ((data[row * rowBytes + (column >> 3)] ?? 255) >> (7 - (column & 7))) & 1;
    if (kind === 1) pixels.fill(isSet * 255, at, at + 3);
    pixels[at + 3] = kind === 1 || !isSet ? 255 : 0;
  }
  return pixels;
}

// ── Drawing surfaces ─────────────────────────────────────────────────────────

interface Surface {
  canvas: HTMLCanvasElement;
  context: CanvasRenderingContext2D;
}

function newSurface(width: number, height: number): Surface | null {
  const canvas = document.createElement("canvas");
  canvas.width = width;
  canvas.height = height;
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return null;
  context.imageSmoothingQuality = "high";
  return { canvas, context };
}

function isOpaque(context: CanvasRenderingContext2D): boolean {
  const { width, height } = context.canvas;
  const { data } = context.getImageData(0, 0, width, height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return false;
  return true;
}
