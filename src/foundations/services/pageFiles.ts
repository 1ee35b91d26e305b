import { isImageDataUrl } from "../model/files/bridgeContract";
import { dataUrlByteSize, fitPictureSize } from "../model/files/pictureSizes";
import { canvasDataUrl, type DrawnCanvas, isOpaque, longestDrawnSide, newCanvas } from "./canvases";
import { drawnPicture, tryPictures } from "./pictureTrial";

/** Picture files up to this size are kept as they were read, unless they have too many pixels. */
export const pictureSizeLimit = 1.5 * 1024 * 1024;

/** Null when the file cannot be read. */
export function readFileAsDataUrl(file: Blob): Promise<string | null> {
  return new Promise((resolve) => {
    const reader = new FileReader();
    reader.onload = () => resolve(typeof reader.result === "string" ? reader.result : null);
    reader.onerror = () => resolve(null);
    reader.onabort = () => resolve(null);
    reader.readAsDataURL(file);
  });
}

/** The picture at the address; null when it cannot be shown or has no size of its own. */
export async function loadPicture(url: string): Promise<HTMLImageElement | null> {
  const picture = await decodePicture(url);
  return picture && picture.naturalWidth > 0 && picture.naturalHeight > 0 ? picture : null;
}

export interface PictureFile {
  dataUrl: string;
  /** Width by height; 1 for drawings without a size of their own. */
  aspect: number;
}

/** A chosen picture for markup or a logo; null when the file is no picture. */
export async function readImageFile(file: Blob): Promise<PictureFile | null> {
  const dataUrl = await readFileAsDataUrl(file);
  const picture = dataUrl && (await decodePicture(dataUrl));
  if (!dataUrl || !picture) return null;
  const { naturalWidth, naturalHeight } = picture;
  return {
    dataUrl,
    aspect: naturalWidth > 0 && naturalHeight > 0 ? naturalWidth / naturalHeight : 1,
  };
}

/**
 * A chosen picture for a project. Photos from a phone may hold more than a project takes, and come in
 * smaller then. Throws a sentence for the user.
 */
export async function readProjectPicture(file: File): Promise<PictureFile> {
  const picture = await readImageFile(file);
  if (!picture) throw new Error(`Could not read ${file.name} as a picture.`);
  if (isImageDataUrl(picture.dataUrl)) return picture;
  const dataUrl = await shrunkPicture(picture.dataUrl);
  if (!isImageDataUrl(dataUrl)) {
    throw new Error(`${file.name} is too large. Save it as a smaller picture.`);
  }
  return { ...picture, dataUrl };
}

async function shrunkPicture(dataUrl: string): Promise<string | null> {
  const picture = await loadPicture(dataUrl);
  if (!picture) return null;
  const { naturalWidth, naturalHeight } = picture;
  const { width, height } = fitPictureSize(naturalWidth, naturalHeight, longestDrawnSide);
  const drawn = newCanvas(width, height);
  if (!drawn) return null;
  drawn.context.drawImage(picture, 0, 0, width, height);
  return encodeLargePicture(drawn, dataUrl.startsWith("data:image/jpeg"));
}

const JPEG_QUALITY = 0.85;

/** Photos as JPEG, also when they came in another format */
export async function encodeLargePicture(drawn: DrawnCanvas, isPhoto: boolean): Promise<string> {
  if (isPhoto) return canvasDataUrl(drawn.canvas, JPEG_QUALITY);
  const png = await canvasDataUrl(drawn.canvas);
  const shrinks = dataUrlByteSize(png) > pictureSizeLimit && isOpaque(drawn);
  return shrinks ? canvasDataUrl(drawn.canvas, JPEG_QUALITY) : png;
}

async function decodePicture(url: string): Promise<HTMLImageElement | null> {
  if ((await tryPictures([url])).size > 0) return null;
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(picture);
    picture.onerror = () => resolve(null);
    picture.src = drawnPicture(url);
  });
}

/** Hands the text to the browser as a download. */
export function downloadTextFile(fileName: string, text: string, mimeType: string): void {
  const address = URL.createObjectURL(new Blob([text], { type: mimeType }));
  const link = document.createElement("a");
  link.href = address;
  link.download = fileName;
  link.hidden = true;
  document.body.append(link);
  link.click();
  link.remove();
  URL.revokeObjectURL(address);
}
