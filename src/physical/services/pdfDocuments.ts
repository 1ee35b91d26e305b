import type { PDFDocumentProxy, PDFPageProxy } from "pdfjs-dist";
import workerAddress from "pdfjs-dist/build/pdf.worker.min.mjs?url";
import type { RasterPage } from "../../foundations/model/scene";
import { pointsPerInch } from "../../foundations/model/text/textSizes";
import { settledWithin } from "../../foundations/services/settledWithin";
import type { PdfPageSource, PdfTextItem } from "../model/pdf/pdfPageSource";
import { readMatrix } from "../model/pdf/pdfPageSource";
import { defaultRasterTransform } from "../model/plans/underlayTransforms";

/**
 * The one place that talks to the PDF reader. It is loaded with the first PDF, and reads on a
 * thread of its own: a file that keeps it busy for ever is given up, and the thread with it.
 */

export type PdfDocument = PDFDocumentProxy;

const LONGEST_READING_MS = 60_000;
const LONGEST_WAIT_FOR_OBJECT_MS = 2000;
const CLOSING_MS = 500;
/** Larger pictures would take the memory of the whole program. */
const MOST_PICTURE_PIXELS = 100_000_000;

/** Opens a PDF file, hands it over, and releases it in every case. The bytes stay the caller's. */
export async function withPdfDocument<T>(
  bytes: Uint8Array,
  use: (document: PdfDocument) => Promise<T>,
): Promise<T> {
  const { getDocument, GlobalWorkerOptions, PDFWorker, VerbosityLevel } = await import(
    "pdfjs-dist"
  );
  GlobalWorkerOptions.workerSrc = new URL(workerAddress, import.meta.url).href;
  const worker = new PDFWorker({ verbosity: VerbosityLevel.ERRORS });
  const opening = getDocument({
    // The reader takes over the buffer that it is given.
    data: bytes.slice(),
    worker,
    verbosity: VerbosityLevel.ERRORS,
    fontExtraProperties: true,
    isEvalSupported: false,
    maxImageSize: MOST_PICTURE_PIXELS,
  });
  try {
    return await use(await withinTime(opening.promise));
  } catch (error) {
    throw readableError(error);
  } finally {
    // Also takes the fonts of the file out of the page. A reader that hangs answers no more.
    await settledWithin(CLOSING_MS, opening.destroy());
    worker.destroy();
  }
}

function readableError(error: unknown): unknown {
  if (!(error instanceof Error)) return error;
  if (error.name === "PasswordException") {
    return new Error("This PDF is protected by a password. Import a copy without one.");
  }
  const isDamaged = error.name === "InvalidPDFException" || error.name === "UnknownErrorException";
  return isDamaged ? new Error("This file is damaged or not a PDF.") : error;
}

function withinTime<T>(promise: Promise<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    const giveUp = () => reject(new Error("The PDF takes too long to read."));
    const timer = setTimeout(giveUp, LONGEST_READING_MS);
    promise.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

export function pdfPageCount(bytes: Uint8Array): Promise<number> {
  return withPdfDocument(bytes, async ({ numPages }) => numPages);
}

// ── The content of a page ────────────────────────────────────────────────────

/** Hands over what a page is made of, and releases it in every case. */
export async function withPdfPage<T>(
  document: PdfDocument,
  pageIndex: number,
  use: (page: PdfPageSource) => Promise<T>,
): Promise<T> {
  const { AnnotationMode, OPS } = await import("pdfjs-dist");
  const page = await withinTime(document.getPage(pageIndex + 1));
  try {
    const { fnArray, argsArray } = await withinTime(
      page.getOperatorList({ annotationMode: AnnotationMode.DISABLE }),
    );
    const { width, height, transform } = page.getViewport({ scale: 1 });
    return await use({
      pageIndex,
      widthPt: width,
      heightPt: height,
      toDisplay: readMatrix(transform) ?? [1, 0, 0, -1, 0, height],
      codes: OPS,
      operations: { codes: fnArray, args: argsArray },
      readTexts: async () => (await withinTime(page.getTextContent())).items as PdfTextItem[],
      findObject: (name) => findObject(page, name),
    });
  } finally {
    page.cleanup();
  }
}

/** Nothing for an object that fails, or does not come in time. */
function findObject(page: PDFPageProxy, name: string): Promise<unknown> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(null), LONGEST_WAIT_FOR_OBJECT_MS);
    // Fonts, and pictures of several pages, belong to the document.
    const objects = name.startsWith("g_") ? page.commonObjs : page.objs;
    try {
      objects.get(name, (found: unknown) => {
        clearTimeout(timer);
        resolve(found);
      });
    } catch {
      clearTimeout(timer);
      resolve(null);
    }
  });
}

// ── Pages as pictures ────────────────────────────────────────────────────────

const BACKGROUND_DPI = 168;
const THUMBNAIL_DPI = 56;
const LONGEST_SIDE = 6400;

interface RenderedPage {
  canvas: HTMLCanvasElement;
  mediaWidthIn: number;
  mediaHeightIn: number;
}

async function renderPdfPageToCanvas(
  source: PdfDocument,
  pageIndex: number,
  dpi: number,
): Promise<RenderedPage> {
  const { AnnotationMode } = await import("pdfjs-dist");
  const page = await withinTime(source.getPage(pageIndex + 1));
  try {
    const paper = page.getViewport({ scale: 1 });
    const wanted = dpi / pointsPerInch;
    const longest = Math.max(paper.width, paper.height) * wanted;
    const viewport = page.getViewport({ scale: wanted * Math.min(1, LONGEST_SIDE / longest) });
    const canvas = document.createElement("canvas");
    canvas.width = Math.ceil(viewport.width);
    canvas.height = Math.ceil(viewport.height);
    const context = canvas.getContext("2d");
    if (!context) throw new Error("Could not create canvas for PDF render.");
    const rendering = page.render({
      canvasContext: context,
      viewport,
      background: "#ffffff",
      annotationMode: AnnotationMode.DISABLE,
    });
    await withinTime(rendering.promise);
    return {
      canvas,
      mediaWidthIn: paper.width / pointsPerInch,
      mediaHeightIn: paper.height / pointsPerInch,
    };
  } finally {
    page.cleanup();
  }
}

export async function renderPdfPageImage(
  source: PdfDocument,
  pageIndex: number,
  { dpi = BACKGROUND_DPI, format = "png" }: { dpi?: number; format?: "png" | "jpeg" } = {},
): Promise<RasterPage> {
  const { canvas, ...media } = await renderPdfPageToCanvas(source, pageIndex, dpi);
  return {
    pageIndex,
    imageDataUrl:
      format === "jpeg" ? canvas.toDataURL("image/jpeg", 0.85) : canvas.toDataURL("image/png"),
    imageWidth: canvas.width,
    imageHeight: canvas.height,
    ...media,
    transform: defaultRasterTransform(canvas.width),
  };
}

export interface ThumbnailOptions {
  dpi?: number;
  maxPages?: number;
  /** Gets each picture as soon as it is there. */
  onPage?: (dataUrl: string, pageIndex: number) => void;
  /** Stops the drawing of further pages. */
  signal?: AbortSignal;
}

/** Small pictures of the pages, as data URLs. */
export function renderPdfThumbnails(
  bytes: Uint8Array,
  { dpi = THUMBNAIL_DPI, maxPages = Infinity, onPage, signal }: ThumbnailOptions = {},
): Promise<string[]> {
  return withPdfDocument(bytes, async (source) => {
    const thumbnails: string[] = [];
    const count = Math.min(source.numPages, maxPages);
    while (thumbnails.length < count && !signal?.aborted) {
      const index = thumbnails.length;
      const { canvas } = await renderPdfPageToCanvas(source, index, dpi);
      const dataUrl = canvas.toDataURL("image/jpeg", 0.72);
      thumbnails.push(dataUrl);
      onPage?.(dataUrl, index);
    }
    return thumbnails;
  });
}
