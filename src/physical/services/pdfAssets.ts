import { base64ToBytes } from "../../foundations/model/files/base64";
import { isImageDataUrl } from "../../foundations/model/files/bridgeContract";
import { ownEntry } from "../../foundations/model/files/unknownValues";
import type { PdfVector, VectorStyle } from "../../foundations/model/scene";
import { drawingFontStack, parseDrawingFontId } from "../../foundations/model/text/drawingFont";
import { newListeners } from "../../foundations/services/listeners";
import { drawnPicture } from "../../foundations/services/pictureTrial";

/**
 * Fonts and pictures of vector pages, ready to draw. Each is loaded once and stays as long as the
 * program runs. It is known by its whole content: keys come from project files, and a stranger's file
 * may use that of another font. Until one is there, drawings do without it; each arrival raises the
 * generation, by which drawings learn that they can be made anew.
 */

let generation = 0;
const listeners = newListeners();

export function pdfAssetGeneration(): number {
  return generation;
}

export const onPdfAssetLoaded = listeners.add;

function announceAsset(): void {
  generation += 1;
  listeners.tell();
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
  const data = ownEntry(vector.fonts, style.font ?? "");
  const family = data ? `${familyOf(data)}, ${fallbackFamily}` : fallbackFamily;
  return { family, weight: 400, italic: false };
}

/** The font text of a drawing surface. */
export function canvasFontText({ family, weight, italic }: PdfTextFont, sizePx: number): string {
  return `${italic ? "italic " : ""}${weight} ${sizePx}px ${family}`;
}

const families = new Map<string, string>();

export function registerPdfFonts({ fonts = {} }: Pick<PdfVector, "fonts">): void {
  for (const data of Object.values(fonts)) familyOf(data);
}

/** The name of a font, which is loaded when it is first asked for. */
function familyOf(data: string): string {
  const known = families.get(data);
  if (known) return known;
  const family = `lumora-page-${families.size + 1}`;
  families.set(data, family);
  if (typeof document === "undefined" || !document.fonts) return family;
  try {
    const face = new FontFace(family, base64ToBytes(data));
    document.fonts.add(face);
    face.load().then(announceAsset, () => undefined);
  } catch {
    // Damaged data: its texts keep the fallback.
  }
  return family;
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
  const spacing = (style.spacing ?? 0) * sizePx;
  return measuringContext.measureText(text).width + spacing * (text.length - 1) || null;
}

// ── Pictures ─────────────────────────────────────────────────────────────────

const pictures = new Map<string, HTMLImageElement>();

/** Nothing until the picture has loaded. Only pictures that the page holds itself are loaded. */
export function pdfImageElement(
  { images }: Pick<PdfVector, "images">,
  key: string,
): HTMLImageElement | null {
  const dataUrl = ownEntry(images, key);
  if (!isImageDataUrl(dataUrl) || typeof Image === "undefined") return null;
  const picture = pictures.get(dataUrl) ?? requestPicture(dataUrl);
  return picture.complete && picture.naturalWidth > 0 ? picture : null;
}

export function requestAllPdfImages(vector: Pick<PdfVector, "images">): void {
  for (const key of Object.keys(vector.images ?? {})) pdfImageElement(vector, key);
}

function requestPicture(dataUrl: string): HTMLImageElement {
  const picture = new Image();
  picture.onload = announceAsset;
  picture.src = drawnPicture(dataUrl);
  pictures.set(dataUrl, picture);
  return picture;
}
