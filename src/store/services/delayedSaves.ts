import type { PageCameras } from "../../foundations/model/files/bridgeContract";
import type { SheetBook } from "../../foundations/model/scene";
import {
  saveStandardSheetLayout,
  saveStandardTitleBlockSettings,
} from "../../sheets/services/standardSettings";

/** One save for a run of edits, such as a company name being typed. */
const STANDARD_SAVE_DELAY_MS = 600;

let waitingBook: SheetBook | null = null;
let timer: ReturnType<typeof setTimeout> | undefined;

/** The paper and title block last chosen in any project become the standard of new ones. */
export function scheduleStandardSheetSave(book: SheetBook): void {
  waitingBook = book;
  clearTimeout(timer);
  timer = setTimeout(saveStandardSheetNow, STANDARD_SAVE_DELAY_MS);
}

export function saveStandardSheetNow(): void {
  clearTimeout(timer);
  const book = waitingBook;
  waitingBook = null;
  if (!book) return;
  // The project keeps its own settings in any case; the standard stays as it last was.
  saveStandardSheetLayout(book).catch(() => {});
  if (book.titleBlock) saveStandardTitleBlockSettings(book.titleBlock).catch(() => {});
}

type PageViewListener = (projectPath: string | null, cameras: PageCameras) => void;

let pageViewListener: PageViewListener | null = null;

/** Who keeps the zoom and place of each page for the next time the project opens. */
export function setPageViewListener(listener: PageViewListener | null): void {
  pageViewListener = listener;
}

export function notifyPageViewListener(projectPath: string | null, cameras: PageCameras): void {
  pageViewListener?.(projectPath, cameras);
}
