import { bytesToBase64 } from "../model/files/base64";

/** Drawing surfaces that need no page: they also work on other threads. */
export interface DrawnCanvas {
  canvas: OffscreenCanvas;
  context: OffscreenCanvasRenderingContext2D;
}

/** In pixels, of what is drawn at the size that its own resolution asks for */
export const longestDrawnSide = 6400;

/** Null where nothing can be drawn. */
export function newCanvas(width: number, height: number): DrawnCanvas | null {
  const canvas = new OffscreenCanvas(width, height);
  const context = canvas.getContext("2d", { willReadFrequently: true });
  if (!context) return null;
  context.imageSmoothingQuality = "high";
  return { canvas, context };
}

/** As a PNG, or as a JPEG when a quality is given */
export async function canvasDataUrl(canvas: OffscreenCanvas, quality?: number): Promise<string> {
  const type = quality === undefined ? "image/png" : "image/jpeg";
  const file = await canvas.convertToBlob({ type, quality });
  return `data:${type};base64,${bytesToBase64(new Uint8Array(await file.arrayBuffer()))}`;
}

export function isOpaque({ canvas, context }: DrawnCanvas): boolean {
  const { data } = context.getImageData(0, 0, canvas.width, canvas.height);
  for (let alpha = 3; alpha < data.length; alpha += 4) if (data[alpha] !== 255) return false;
  return true;
}
