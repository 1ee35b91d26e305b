import type { PlanUnderlay } from "../../../foundations/model/scene";
import { extractPdfPageVector, type PdfPageResult } from "../../model/pdf/pdfPageVector";
import { rasterPageUnderlay, vectorPageUnderlay } from "../../model/plans/underlays";
import { renderPdfPageImage, withPdfDocument, withPdfPage } from "../../services/pdfDocuments";
import { encodePdfPicture } from "./pictureImport";

/** A page that was read; an empty one gives no background. */
export type ImportedPage = { pageIndex: number } & (
  | { kind: "vector" | "scan"; underlay: PlanUnderlay }
  | { kind: "empty"; underlay: null }
);

export interface PdfFile {
  bytes: Uint8Array;
  name: string;
}

/** Reads pages of a PDF in their order. Throws a sentence for the user, and then gives none. */
export async function importPdfPages(
  { bytes, name }: PdfFile,
  pageIndices: readonly number[],
  onProgress?: (done: number, total: number) => void,
): Promise<ImportedPage[]> {
  const wanted = [...new Set(pageIndices)].sort((a, b) => a - b);
  if (wanted.length === 0) throw new Error("Select at least one PDF page.");
  return withPdfDocument(bytes, async (document) => {
    const pages: ImportedPage[] = [];
    for (const pageIndex of wanted) {
      if (pageIndex < 0 || pageIndex >= document.numPages) {
        throw new Error(`PDF has no page ${pageIndex + 1}.`);
      }
      onProgress?.(pages.length, wanted.length);
      const result: PdfPageResult = await withPdfPage(document, pageIndex, (page) =>
        extractPdfPageVector(page, { encodeImage: encodePdfPicture }),
      );
      if (result.kind === "vector") {
        const underlay = vectorPageUnderlay(result.vector, name);
        pages.push({ pageIndex, kind: "vector", underlay });
      } else if (result.kind === "scan") {
        const picture = await renderPdfPageImage(document, pageIndex, { format: "jpeg" });
        const underlay: PlanUnderlay = { ...rasterPageUnderlay(picture, name), scanned: true };
        pages.push({ pageIndex, kind: "scan", underlay });
      } else {
        pages.push({ pageIndex, kind: "empty", underlay: null });
      }
    }
    onProgress?.(wanted.length, wanted.length);
    return pages;
  });
}

/** What the user should know about pages that did not become lines. */
export function importNotes(pages: readonly ImportedPage[]): string[] {
  const numbersOf = (kind: ImportedPage["kind"]) =>
    pages.filter((page) => page.kind === kind).map(({ pageIndex }) => pageIndex + 1);
  const [scans, empty] = [numbersOf("scan"), numbersOf("empty")];
  const scanned = scans.length === 1 ? ["Page", "is a scan"] : ["Pages", "are scans"];
  return [
    ...(scans.length > 0 ? [`${scanned[0]} ${scans.join(", ")} ${scanned[1]}. ${scanNote}`] : []),
    ...(empty.length > 0
      ? [`Skipped empty ${empty.length === 1 ? "page" : "pages"} ${empty.join(", ")}.`]
      : []),
  ];
}

export const scanNote = "It's placed as a picture you can trace over; it can't be edited.";
