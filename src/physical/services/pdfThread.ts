import { errorText } from "../../foundations/model/text/errorText";
import { isPdfCutOff } from "../model/pdfReading/pdfFileEnd";
import { holdsSkippedPictures } from "../model/pdfReading/pdfPictures";
import { type PdfDocument, renderPdfThumbnail, withPdfDocument } from "./pdfDocuments";
import { importPdfPage } from "./pdfPageImport";

/**
 * The thread that reads one PDF file: see `pdfFiles.ts`. It ends with everything that it holds when
 * the page ends it.
 */

export type PdfRequest =
  | { kind: "open"; bytes: Uint8Array }
  | { kind: "import"; pageIndex: number; sourceName: string }
  | { kind: "preview"; pageIndex: number };

/** Settles the request of the same number. */
export type PdfAnswer = { id: number } & ({ result: unknown } | { error: string });

/** What the thread says besides, again and again while the reader gets on */
export interface PdfProgress {
  isReading: boolean;
}

let file: Promise<PdfDocument> | undefined;

async function answer(request: PdfRequest): Promise<unknown> {
  if (request.kind === "open") {
    const { bytes } = request;
    file = opened(bytes);
    const { numPages: pageCount } = await file;
    const skipsPictures = holdsSkippedPictures(bytes);
    return { pageCount, skipsPictures, isCutOff: isPdfCutOff(bytes) };
  }
  const document = await file;
  if (!document) throw new Error("No PDF is open.");
  return request.kind === "import"
    ? importPdfPage(document, request.pageIndex, request.sourceName)
    : renderPdfThumbnail(document, request.pageIndex);
}

/** The document stays open until the thread ends. */
function opened(bytes: Uint8Array): Promise<PdfDocument> {
  return new Promise((resolve, reject) => {
    const use = (document: PdfDocument) => {
      resolve(document);
      return new Promise(() => {});
    };
    withPdfDocument(bytes, use, tellProgress).catch(reject);
  });
}

const thread = globalThis as unknown as Worker;
let told = { isReading: false, at: 0 };

function tellProgress(isReading: boolean): void {
  const at = performance.now();
  if (isReading === told.isReading && at - told.at < 1000) return;
  told = { isReading, at };
  thread.postMessage({ isReading } satisfies PdfProgress);
}

thread.onmessage = async ({ data }: MessageEvent<PdfRequest & { id: number }>) => {
  const { id, ...request } = data;
  const send = (reply: PdfAnswer) => thread.postMessage(reply);
  try {
    send({ id, result: await answer(request) });
  } catch (error) {
    send({ id, error: errorText(error) });
  }
};
