import type { PlanUnderlay } from "../../foundations/model/scene";
import type { LostContent } from "../model/pdfReading/pageMarks";
import { extractPdfPageVector, type PdfPageResult } from "../model/pdfReading/pdfPageVector";
import { rasterPageUnderlay, vectorPageUnderlay } from "../model/plans/underlays";
import { type PdfDocument, renderPdfPageImage, withPdfPage } from "./pdfDocuments";
import { encodePdfPicture } from "./pdfPictureEncoder";

/**
 * A page that was read: as lines, with what these had to leave out; as a picture, when it is a scan
 * or cannot be kept as lines; an empty one gives no background.
 */
export type ImportedPage = { pageIndex: number } & (
  | { kind: "vector"; underlay: PlanUnderlay; lost: readonly LostContent[] }
  | { kind: "scan" | "picture"; underlay: PlanUnderlay }
  | { kind: "empty"; underlay: null }
);

export async function importPdfPage(
  document: PdfDocument,
  pageIndex: number,
  sourceName: string,
): Promise<ImportedPage> {
  const result: PdfPageResult = await withPdfPage(document, pageIndex, (page) =>
    extractPdfPageVector(page, { encodeImage: encodePdfPicture }),
  );
  if (result.kind === "empty") return { pageIndex, kind: "empty", underlay: null };
  if (result.kind === "vector") {
    const underlay = vectorPageUnderlay(result.vector, sourceName);
    return { pageIndex, kind: "vector", underlay, lost: result.lost };
  }
  const picture = await renderPdfPageImage(document, pageIndex, { format: "jpeg" });
  const underlay = rasterPageUnderlay(picture, sourceName);
  if (result.kind === "scan") underlay.scanned = true;
  return { pageIndex, kind: result.kind, underlay };
}
