import type { PDFDocumentProxy, PDFPageProxy, PDFWorker } from "pdfjs-dist";
import type { RasterPage } from "../../foundations/model/scene";
import { pointsPerInch } from "../../foundations/model/text/textSizes";
import { canvasDataUrl, longestDrawnSide, newCanvas } from "../../foundations/services/canvases";
import { settledWithin } from "../../foundations/services/settledWithin";
import { type PdfPageSource, readMatrix } from "../model/pdfReading/pdfPageSource";
import { mostPicturePixels } from "../model/pdfReading/pdfPictures";
import { defaultRasterTransform } from "../model/plans/underlayTransforms";
import { CharacterMaps, readerSurfaces, StandardFonts } from "./pdfReaderParts";

/** The one place that talks to the PDF reader. The program uses it on a thread: see `pdfFiles.ts`. */

export type PdfDocument = PDFDocumentProxy;

const LONGEST_READING_MS = 60_000;
const LONGEST_WAIT_FOR_OBJECT_MS = 2000;
const CLOSING_MS = 500;

/**
 * Hears whether the reader is at work, and again whenever it gets on. In between it can be so busy
 * that no clock runs on its thread.
 */
type ReaderWatch = (isReading: boolean) => void;

/** Opens a PDF file, hands it over, and releases it in every case. The bytes stay the caller's. */
export async function withPdfDocument<T>(
  bytes: Uint8Array,
  use: (document: PdfDocument) => Promise<T>,
  watch: ReaderWatch = () => {},
): Promise<T> {
  const { getDocument, VerbosityLevel } = await import("pdfjs-dist");
  const reader = await startReader(bytes.length, watch);
  const opening = getDocument({
    // The reader takes over the buffer that it is given.
    data: bytes.slice(),
    worker: reader.worker,
    verbosity: VerbosityLevel.ERRORS,
    fontExtraProperties: true,
    isEvalSupported: false,
    // Hands out the outlines of letters.
    disableFontFace: true,
    useSystemFonts: false,
    // Photos lie in a PDF as their pixels do: the browser would turn them by their orientation tag.
    isImageDecoderSupported: false,
    StandardFontDataFactory: StandardFonts,
    maxImageSize: mostPicturePixels,
    CMapReaderFactory: CharacterMaps,
    ...readerSurfaces(),
  });
  try {
    const document = await whileReading(reader, withinTime(opening.promise));
    readers.set(document, reader);
    return await use(document);
  } finally {
    // Also takes the fonts of the file out of the page. A reader that hangs answers no more.
    await settledWithin(CLOSING_MS, opening.destroy());
    reader.worker.destroy();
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

async function whileReading<T>(reader: Reader, answer: Promise<T>): Promise<T> {
  reader.steps += 1;
  reader.watch(true);
  try {
    return await answer;
  } catch (error) {
    // The first page can be whole, and the next one damaged.
    throw readableError(error);
  } finally {
    reader.steps -= 1;
    reader.watch(reader.steps > 0);
  }
}

/** What a page is read for fails as soon as the page proves to be endless. */
function answerOf<T>(document: PdfDocument, promise: Promise<T>): Promise<T> {
  const reader = readers.get(document);
  if (!reader) return withinTime(promise);
  return whileReading(reader, Promise.race([withinTime(promise), reader.overflow]));
}

// ── The reader ───────────────────────────────────────────────────────────────

interface Reader {
  worker: PDFWorker;
  /** Rejects when a page unpacks to far more than its file can mean. */
  overflow: Promise<never>;
  watch: ReaderWatch;
  /** How much it is asked for at this moment */
  steps: number;
  /** A page begins: what others held counts no more. */
  beginPage(): void;
}

const readers = new WeakMap<PdfDocument, Reader>();

/** Every page may hold so many operations, and more the larger its file is. */
const FREE_OPERATIONS = 500_000;
const OPERATIONS_PER_BYTE = 2;

async function startReader(fileBytes: number, watch: ReaderWatch): Promise<Reader> {
  const { PDFWorker, VerbosityLevel } = await import("pdfjs-dist");
  // Given this way, it works here, and starts no thread of its own.
  // @ts-expect-error: it comes without types
  Object.assign(globalThis, { pdfjsWorker: await import("pdfjs-dist/build/pdf.worker.min.mjs") });
  const worker = new PDFWorker({ verbosity: VerbosityLevel.ERRORS });
  await worker.promise;
  const most = FREE_OPERATIONS + OPERATIONS_PER_BYTE * fileBytes;
  let count = 0;
  const overflow = new Promise<never>((_, reject) => {
    // A file of a thousand bytes can unpack to a drawing that fills the memory.
    const port = worker.port as unknown as Worker;
    port.addEventListener("message", ({ data }: MessageEvent) => {
      watch(reader.steps > 0);
      count += Number(data?.chunk?.length) || 0;
      if (count > most) reject(new Error("This PDF unpacks to more than can be read."));
    });
  });
  // Whoever reads a page races against it; between pages nobody listens.
  overflow.catch(() => {});
  const beginPage = () => {
    count = 0;
  };
  const reader: Reader = { worker, overflow, watch, steps: 0, beginPage };
  return reader;
}

// ── The content of a page ────────────────────────────────────────────────────

/** Hands over what a page is made of, and releases it in every case. */
export async function withPdfPage<T>(
  document: PdfDocument,
  pageIndex: number,
  use: (page: PdfPageSource) => Promise<T>,
): Promise<T> {
  const { AnnotationMode, OPS } = await import("pdfjs-dist");
  readers.get(document)?.beginPage();
  const page = await answerOf(document, document.getPage(pageIndex + 1));
  try {
    const { fnArray, argsArray } = await answerOf(
      document,
      page.getOperatorList({ intent: "print", annotationMode: AnnotationMode.ENABLE }),
    );
    const needed = argsArray.filter((_, i) => fnArray[i] === OPS.dependency).flat();
    const fonts = needed.filter((name) => isFontName.test(name));
    await Promise.all(fonts.map((name) => findObject(page, name)));
    const layers = await document.getOptionalContentConfig();
    const { width, height, transform } = page.getViewport({ scale: 1 });
    return await use({
      pageIndex,
      widthPt: width,
      heightPt: height,
      toDisplay: readMatrix(transform) ?? [1, 0, 0, -1, 0, height],
      codes: OPS,
      operations: { codes: fnArray, args: argsArray },
      hasScreenComments: (await page.getAnnotations()).some(isOnScreenOnly),
      isLayerShown: (properties) => layers.isVisible(properties),
      findObject: (name) => findObject(page, name),
      objectAtHand: (name) => {
        const objects = objectsWith(page, name);
        return objects.has(name) ? objects.get(name) : null;
      },
    });
  } finally {
    page.cleanup();
  }
}

const PRINTED = 4;

function isOnScreenOnly({ subtype, hasAppearance, annotationFlags }: Record<string, unknown>) {
  const isPartOfPage = ["Popup", "Link", "Widget"].includes(String(subtype));
  return hasAppearance === true && !isPartOfPage && (Number(annotationFlags) & PRINTED) === 0;
}

/** The reader's own names for them; the outlines of their letters are there before them. */
const isFontName = /^g_.*_f\d+$/;

/** Nothing for an object that fails, or does not come in time. */
function findObject(page: PDFPageProxy, name: string): Promise<unknown> {
  return new Promise((resolve) => {
    const timer = setTimeout(() => resolve(null), LONGEST_WAIT_FOR_OBJECT_MS);
    try {
      objectsWith(page, name).get(name, (found: unknown) => {
        clearTimeout(timer);
        resolve(found);
      });
    } catch {
      clearTimeout(timer);
      resolve(null);
    }
  });
}

/** Fonts, and pictures of several pages, belong to the document. */
function objectsWith({ commonObjs, objs }: PDFPageProxy, name: string) {
  return name.startsWith("g_") ? commonObjs : objs;
}

// ── Pages as pictures ────────────────────────────────────────────────────────

const BACKGROUND_DPI = 168;
const THUMBNAIL_DPI = 56;

interface RenderedPage {
  canvas: OffscreenCanvas;
  mediaWidthIn: number;
  mediaHeightIn: number;
}

async function renderPdfPageToCanvas(
  source: PdfDocument,
  pageIndex: number,
  dpi: number,
): Promise<RenderedPage> {
  const { AnnotationMode } = await import("pdfjs-dist");
  readers.get(source)?.beginPage();
  const page = await answerOf(source, source.getPage(pageIndex + 1));
  try {
    const paper = page.getViewport({ scale: 1 });
    const wanted = dpi / pointsPerInch;
    const longest = Math.max(paper.width, paper.height) * wanted;
    const viewport = page.getViewport({ scale: wanted * Math.min(1, longestDrawnSide / longest) });
    const drawn = newCanvas(Math.ceil(viewport.width), Math.ceil(viewport.height));
    if (!drawn) throw new Error("Could not create canvas for PDF render.");
    const rendering = page.render({
      canvasContext: drawn.context as unknown as CanvasRenderingContext2D,
      viewport,
      background: "#ffffff",
      intent: "print",
      annotationMode: AnnotationMode.ENABLE,
    });
    await answerOf(source, rendering.promise);
    return {
      canvas: drawn.canvas,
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
    imageDataUrl: await canvasDataUrl(canvas, format === "jpeg" ? 0.85 : undefined),
    imageWidth: canvas.width,
    imageHeight: canvas.height,
    ...media,
    transform: defaultRasterTransform(canvas.width),
  };
}

/** A small picture of a page, as a data URL */
export async function renderPdfThumbnail(source: PdfDocument, pageIndex: number): Promise<string> {
  const { canvas } = await renderPdfPageToCanvas(source, pageIndex, THUMBNAIL_DPI);
  return canvasDataUrl(canvas, 0.72);
}
