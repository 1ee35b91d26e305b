import type { ImportedPage } from "./pdfPageImport";
import type { PdfAnswer, PdfProgress, PdfRequest } from "./pdfThread";

/**
 * A drawing that is filled with itself never ends, and takes all memory meanwhile: the thread would
 * pull the whole window down. It can't look at a clock before it is done.
 */
const LONGEST_SILENCE_MS = 20_000;

/**
 * An open PDF file. A thread of its own reads it, so that the window goes on answering; closing the
 * file ends whatever is under way there, and gives its memory back.
 */
export class PdfFile {
  pageCount = 0;
  /** Some pictures of the file are too large to be read. */
  skipsPictures = false;
  /** The end of the file is missing. */
  isCutOff = false;
  private readonly thread = new Worker(new URL("./pdfThread.ts", import.meta.url), {
    type: "module",
  });
  private readonly waiting = new Map<number, (answer: PdfAnswer) => void>();
  private requests = 0;
  private silence = 0;
  private isClosed = false;

  /** Settles when the file can be read. Ending the signal closes it again. */
  static async open(name: string, bytes: Uint8Array, signal: AbortSignal): Promise<PdfFile> {
    const file = new PdfFile(name, bytes);
    signal.addEventListener("abort", () => file.close());
    if (signal.aborted) file.close();
    Object.assign(file, await file.ask<Partial<PdfFile>>({ kind: "open", bytes }));
    return file;
  }

  private constructor(
    readonly name: string,
    readonly bytes: Uint8Array,
  ) {
    this.thread.onmessage = ({ data }: MessageEvent<PdfAnswer | PdfProgress>) => {
      if ("isReading" in data) {
        this.watchReader(data);
        return;
      }
      this.waiting.get(data.id)?.(data);
      this.waiting.delete(data.id);
    };
    this.thread.onerror = () => this.fail("This PDF can't be read.");
  }

  importPage(pageIndex: number): Promise<ImportedPage> {
    return this.ask({ kind: "import", pageIndex, sourceName: this.name });
  }

  /** A small picture of a page, as a data URL */
  preview(pageIndex: number): Promise<string> {
    return this.ask({ kind: "preview", pageIndex });
  }

  /** Whatever is still waited for fails. */
  close(): void {
    this.isClosed = true;
    window.clearTimeout(this.silence);
    this.thread.terminate();
    this.fail("The file was closed.");
  }

  private ask<T>(request: PdfRequest): Promise<T> {
    this.requests += 1;
    const id = this.requests;
    if (this.isClosed) return Promise.reject(new Error("The file was closed."));
    return new Promise((resolve, reject) => {
      this.waiting.set(id, (answer) => {
        if ("error" in answer) reject(new Error(answer.error));
        else resolve(answer.result as T);
      });
      this.thread.postMessage({ id, ...request });
    });
  }

  /** Each word of the reader gives it the same time again. */
  private watchReader({ isReading }: PdfProgress): void {
    window.clearTimeout(this.silence);
    if (!isReading) return;
    this.silence = window.setTimeout(() => {
      this.fail("The PDF takes too long to read.");
      this.close();
    }, LONGEST_SILENCE_MS);
  }

  private fail(error: string): void {
    for (const [id, settle] of this.waiting) settle({ id, error });
    this.waiting.clear();
  }
}
