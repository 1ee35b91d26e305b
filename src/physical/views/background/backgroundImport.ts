/*
 * Imports chosen pages of a PDF one after another, then turns the results into sentences about
 * what was lost or changed. The two steps are separate: the first gives the pages or throws, the
 * second only reads their kinds and losses. Flaws of the file as a whole are worded apart from
 * those of single pages and come last in the list.
 */
import type { LostContent } from "../../model/pdfReading/pageMarks";
import { cutOffNote } from "../../model/plans/dxfUnderlay";
import type { PdfFile } from "../../services/pdfFiles";
import type { ImportedPage } from "../../services/pdfPageImport";

/** Reads pages of a PDF in their order. Throws a sentence for the user, and then gives none. */
export async function importPdfPages(
  file: Pick<PdfFile, "pageCount" | "importPage">,
  pageIndices: readonly number[],
  onProgress?: (done: number, total: number) => void,
): Promise<ImportedPage[]> {
  // Duplicates go and the rest is sorted as numbers: [10, 2, 2] becomes [2, 10]. The plain sort
  // would compare text and put 10 first.
  const wanted = [...new Set(pageIndices)].sort((a, b) => a - b);
  if (wanted.length === 0) throw new Error("Select at least one PDF page.");
  const pages: ImportedPage[] = [];
  for (const pageIndex of wanted) {
    // Tested only when its turn comes, so pages before a wrong index have already been read; the
    // throw discards them.
    if (pageIndex < 0 || pageIndex >= file.pageCount) {
      throw new Error(`PDF has no page ${pageIndex + 1}.`);
    }
    // Tells the pages finished so far, before the next one starts. Two pages give (0, 2), (1, 2)
    // and, after the loop, (2, 2).
    onProgress?.(pages.length, wanted.length);
    // Waiting for each page keeps the results in page order and makes `pages.length` a true count
    // of finished pages. A failed import ends the whole run.
    pages.push(await file.importPage(pageIndex));
  }
  onProgress?.(wanted.length, wanted.length);
  return pages;
}

/** What the user should know about pages that did not become lines, or not all of them. */
export function importNotes(pages: readonly ImportedPage[], file: FileFlaws): string[] {
  const numbersOf = (isMeant: (page: ImportedPage) => boolean) =>
    pages.filter(isMeant).map(({ pageIndex }) => pageIndex + 1);
  const scans = numbersOf(({ kind }) => kind === "scan");
  const pictures = numbersOf(({ kind }) => kind === "picture");
  const empty = numbersOf(({ kind }) => kind === "empty");
  const isScan = scans.length === 1 ? "is a scan" : "are scans";
  // Notes follow the order of the keys in `lostNotes`, not that of the pages. A loss found on no
  // page gives an empty list, which `flatMap` drops.
  const lost = Object.entries(lostNotes).flatMap(([content, note]) => {
    const isLost = (page: ImportedPage) =>
      page.kind === "vector" && page.lost.includes(content as LostContent);
    const numbers = numbersOf(isLost);
    return numbers.length > 0 ? note(pageList(numbers)) : [];
  });
  return [
    ...(scans.length > 0 ? [`${capital(pageList(scans))} ${isScan}. ${scanNote}`] : []),
    ...(pictures.length > 0
      ? [`${capital(pageList(pictures))} can't be kept as lines. ${scanNote}`]
      : []),
    ...lost,
    ...(empty.length > 0 ? [`Skipped empty ${pageList(empty)}.`] : []),
    ...fileNotes(file),
  ];
}

type FileFlaws = Pick<PdfFile, "skipsPictures" | "isCutOff">;

/** What may be missing on any page */
export function fileNotes({ skipsPictures, isCutOff }: FileFlaws): string[] {
  return [...(skipsPictures ? [skippedPicturesNote] : []), ...(isCutOff ? [cutOffNote] : [])];
}

/**
 * The record type demands a sentence for each kind of `LostContent`, so a new kind does not
 * compile until it is worded here.
 */
const lostNotes: Record<LostContent, (pages: string) => string> = {
  gradients: (pages) => `Some gradients on ${pages} are left out.`,
  patterns: (pages) => `Patterns on ${pages} are left out.`,
  softEdges: (pages) => `Fades on ${pages} are drawn in one tone.`,
  cutLines: (pages) => `Lines that are cut to letters on ${pages} are left out.`,
  comments: (pages) => `Comments on ${pages} that don't print are left out.`,
  pictures: (pages) => `Some pictures on ${pages} are left out: there are too many.`,
  fonts: (pages) => `Fonts of ${pages} are missing in this PDF. Its texts are shown in Arial.`,
};

/**
 * [2] gives "page 2", [1, 3] gives "pages 1, 3". Callers leave out empty lists, which would read
 * as "pages" with no number.
 */
function pageList(numbers: readonly number[]): string {
  return `${numbers.length === 1 ? "page" : "pages"} ${numbers.join(", ")}`;
}

function capital(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

const skippedPicturesNote =
  "Pictures of more than 100 megapixels in this PDF can't be read. Save it with fewer dots per inch.";

export const scanNote = "It's placed as a picture you can trace over; it can't be edited.";
