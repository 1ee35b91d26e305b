import { isImageDataUrl } from "../../foundations/model/files/bridgeContract";
import type { PdfVector, VectorStyle } from "../../foundations/model/scene";
import { drawingFontStack, parseDrawingFontId } from "../../foundations/model/text/drawingFont";
import { base64ToBytes } from "../model/pdf/pdfContentKeys";

/**
 * Fonts and pictures of vector pages, ready to draw. They are loaded once under their content keys
 * and stay as long as the program runs. Until one is there, drawings do without it; each arrival
 * raises the generation, by which drawings learn that they can be made anew.
 */

let generation = 0;
const listeners = new Set<() => void>();

export function pdfAssetGeneration(): number {
  return generation;
}

/** Returns the function that ends the subscription. */
export function onPdfAssetLoaded(listener: () => void): () => void {
  listeners.add(listener);
  return () => listeners.delete(listener);
}

function announceAsset(): void {
  generation += 1;
  for (const listener of listeners) listener();
}

// ── Fonts ────────────────────────────────────────────────────────────────────

const fallbackFamily = "Arial, Helvetica, sans-serif";

interface PdfTextFont {
  family: string;
  weight: number;
  italic: boolean;
}

export function pdfTextFont(vector: Pick<PdfVector, "fonts">, style: VectorStyle): PdfTextFont {
  const drawingFont = parseDrawingFontId(style.font);
  if (drawingFont) return { family: drawingFontStack, ...drawingFont };
  const isEmbedded = style.font !== undefined && Object.hasOwn(vector.fonts ?? {}, style.font);
  const family = isEmbedded
    ? `"${fontFamilyName(style.font ?? "")}", ${fallbackFamily}`
    : fallbackFamily;
  return { family, weight: 400, italic: false };
}

/** Keys come from project files: one with a quotation mark must not end the name. */
function fontFamilyName(key: string): string {
  return `lmpdf-${key.replace(/[^\w-]/g, "")}`;
}

/** The font text of a drawing surface. */
export function canvasFontText({ family, weight, italic }: PdfTextFont, sizePx: number): string {
  return `${italic ? "italic " : ""}${weight} ${sizePx}px ${family}`;
}

const registeredFonts = new Set<string>();

/** A font that cannot be read is not tried again: its texts keep the fallback. */
export function registerPdfFonts({ fonts }: Pick<PdfVector, "fonts">): void {
  if (!fonts || typeof document === "undefined" || !document.fonts) return;
  for (const [key, data] of Object.entries(fonts)) {
    if (registeredFonts.has(key)) continue;
    registeredFonts.add(key);
    try {
      const face = new FontFace(fontFamilyName(key), base64ToBytes(data));
      document.fonts.add(face);
      face.load().then(announceAsset, () => undefined);
    } catch {
      // Damaged data.
    }
  }
}

let measuringContext: CanvasRenderingContext2D | null | undefined;

/** Width in pixels; nothing where texts cannot be measured, or when there is none to measure. */
export function measurePdfText(
  vector: Pick<PdfVector, "fonts">,
  style: VectorStyle,
  { sizePx, text }: { sizePx: number; text: string },
): number | null {
  if (typeof document === "undefined") return null;
  measuringContext ??= document.createElement("canvas").getContext("2d");
  if (!measuringContext) return null;
  registerPdfFonts(vector);
  measuringContext.font = canvasFontText(pdfTextFont(vector, style), sizePx);
  return measuringContext.measureText(text).width || null;
}

// ── Pictures ─────────────────────────────────────────────────────────────────

const pictures = new Map<string, HTMLImageElement>();

/** Nothing until the picture has loaded. Only pictures that the page holds itself are loaded. */
export function pdfImageElement(
  vector: Pick<PdfVector, "images">,
  key: string,
): HTMLImageElement | null {
  const picture = pictures.get(key) ?? requestPicture(vector, key);
  return picture?.complete && picture.naturalWidth > 0 ? picture : null;
}

export function requestAllPdfImages(vector: Pick<PdfVector, "images">): void {
  for (const key of Object.keys(vector.images ?? {})) pdfImageElement(vector, key);
}

function requestPicture({ images }: Pick<PdfVector, "images">, key: string) {
  const dataUrl = images && Object.hasOwn(images, key) ? images[key] : undefined;
  if (!isImageDataUrl(dataUrl) || typeof Image === "undefined") return null;
  const picture = new Image();
  picture.onload = announceAsset;
  picture.src = dataUrl;
  pictures.set(key, picture);
  return picture;
}
