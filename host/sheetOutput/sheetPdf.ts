import type { SheetOutputRequest } from "../../src/foundations/model/files/bridgeContract";
import {
  type DesktopWindow,
  MICRONS_PER_INCH,
  type PageSizeMicrons,
  type PdfOptions,
} from "../desktop/desktopShell";

/** What a page may send: every field can be missing or of another kind. */
export type UncheckedSheetRequest = { [Field in keyof SheetOutputRequest]?: unknown };

/** Paper size as the page is laid out: a landscape sheet is wider than high. */
export function sheetPageInches(request: UncheckedSheetRequest): {
  width: number;
  height: number;
} {
  return {
    width: lengthOr(request.pageWidthInches, 8.5),
    height: lengthOr(request.pageHeightInches, 11),
  };
}

export function pageSizeMicrons(inches: { width: number; height: number }): PageSizeMicrons {
  return {
    width: Math.round(inches.width * MICRONS_PER_INCH),
    height: Math.round(inches.height * MICRONS_PER_INCH),
  };
}

/**
 * Prints the chosen sheets one after the other, as the window's page lays them out, and joins them
 * into one PDF. Null when the user stopped it, or when the page could not show a sheet, which it
 * tells the user itself.
 */
export async function renderOpenSheetPdf(
  { page }: DesktopWindow,
  request: UncheckedSheetRequest,
): Promise<Uint8Array | null> {
  const { pageCount } = request;
  const count = typeof pageCount === "number" && pageCount >= 1 ? pageCount : 1;
  const options = sheetPdfOptions(request);
  const sheets: Uint8Array[] = [];
  for (let index = 0; index < count; index += 1) {
    // Settles when all of the sheet is there. Only the answer false ends the capture.
    const isReady = await page
      .evaluate(`globalThis.__ondrelPrepareSheetExport?.(${index})`)
      .catch(() => {});
    if (isReady === false) return null;
    sheets.push(await page.printToPdf(options));
  }
  return mergePdfPageBuffers(sheets);
}

/** Lets the page leave its capture layout, so that the user sees the drawing while printing. */
export async function finishSheetCapture(window: DesktopWindow): Promise<void> {
  await window.page.evaluate("globalThis.__ondrelSheetCaptureDone?.()").catch(() => {});
}

function sheetPdfOptions(request: UncheckedSheetRequest): PdfOptions {
  return {
    printBackground: true,
    landscape: false,
    pageSize: pageSizeMicrons(sheetPageInches(request)),
    margins: "none",
    preferCssPageSize: true,
  };
}

async function mergePdfPageBuffers(pages: Uint8Array[]): Promise<Uint8Array> {
  const [first] = pages;
  if (!first) throw new Error("No pages to print.");
  if (pages.length === 1) return first;
  // Loaded only here: no start of the program should wait for it.
  const { PDFDocument } = await import("pdf-lib");
  const joined = await PDFDocument.create();
  for (const bytes of pages) {
    const source = await PDFDocument.load(bytes);
    for (const page of await joined.copyPages(source, source.getPageIndices())) {
      joined.addPage(page);
    }
  }
  return joined.save();
}

function lengthOr(value: unknown, otherwise: number): number {
  return typeof value === "number" && Number.isFinite(value) && value > 0 ? value : otherwise;
}
