import { multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PdfVector } from "../../../foundations/model/scene";
import { boxArea } from "../pdf/pdfBoxes";
import {
  pathDataString,
  picturePieceString,
  StyleTable,
  textPieceString,
  vectorUnitsPerPt,
} from "../pdf/pdfVector";
import type { LostContent, PageFrame, PageMarks } from "./pageMarks";
import { readPageMarks } from "./pageMarksReader";
import { PageFonts } from "./pdfFonts";
import { dropCollinearPoints, type JoinedMark, joinMarks } from "./pdfJoin";
import type { PdfPageSource } from "./pdfPageSource";
import {
  extractPagePictures,
  type PagePicture,
  type PictureEncoder,
  type RecordedPicture,
} from "./pdfPictures";

/**
 * A drawing to edit, with what it had to leave out; a scan, or another page that only its picture
 * shows; or an empty page.
 */
export type PdfPageResult = { widthPt: number; heightPt: number } & (
  | { kind: "vector"; vector: PdfVector; lost: LostContent[] }
  | { kind: "scan" | "picture" | "empty" }
);

/** Turns a page into a list of pieces. Without an encoder its pictures are left out. */
export async function extractPdfPageVector(
  page: PdfPageSource,
  { encodeImage }: { encodeImage?: PictureEncoder } = {},
): Promise<PdfPageResult> {
  const { widthPt, heightPt } = page;
  const size = {
    // A page without a size could not be read from the project again.
    width: Math.max(1, Math.round(widthPt * vectorUnitsPerPt)),
    height: Math.max(1, Math.round(heightPt * vectorUnitsPerPt)),
  };
  const fonts = new PageFonts(page);
  const frame: PageFrame = {
    matrix: multiplyMatrix2x3(
      [vectorUnitsPerPt, 0, 0, -vectorUnitsPerPt, 0, heightPt * vectorUnitsPerPt],
      page.toDisplay,
    ),
    box: { minX: 0, minY: 0, maxX: size.width, maxY: size.height },
    styles: new StyleTable(),
    fonts,
  };
  const found = readPageMarks(page, frame);
  const kind = pageKind(found, boxArea(frame.box));
  if (kind !== "vector") return { kind, widthPt, heightPt };

  const recorded = found.marks.flatMap((mark) => (mark.kind === "picture" ? mark.picture : []));
  const pictures = encodeImage
    ? await extractPagePictures(page, recorded, { encode: encodeImage, pageSize: size })
    : { found: new Map<RecordedPicture, PagePicture>(), areTooMany: false };
  const pieces = new Set<string>();
  for (const mark of joinMarks(found.marks, frame)) {
    const piece = pieceString(mark, pictures.found, frame.styles);
    // Painted twice, it lies where it was painted last.
    pieces.delete(piece);
    if (piece) pieces.add(piece);
  }

  const { styles, files } = fonts.finish(frame.styles.styles);
  const images = [...pictures.found.values()].map(({ key, dataUrl }) => [key, dataUrl] as const);
  const vector: PdfVector = {
    format: 1,
    unitsPerPt: vectorUnitsPerPt,
    pageIndex: page.pageIndex,
    ...size,
    styles,
    pieces: [...pieces],
    ...(Object.keys(files).length > 0 && { fonts: files }),
    ...(images.length > 0 && { images: Object.fromEntries(images) }),
  };
  if (pictures.areTooMany) found.lost.add("pictures");
  if (page.hasScreenComments) found.lost.add("comments");
  if (fonts.areMissing) found.lost.add("fonts");
  return { kind, widthPt, heightPt, vector, lost: [...found.lost] };
}

/** Empty for what leaves nothing on the paper. */
function pieceString(
  mark: JoinedMark,
  pictures: ReadonlyMap<RecordedPicture, PagePicture>,
  styles: StyleTable,
): string {
  if (mark.kind === "joinedText") return textPieceString(mark.style, mark);
  if (mark.kind === "path") {
    const path = pathDataString(mark.subpaths.map(dropCollinearPoints));
    return path && `${mark.style} ${path}`;
  }
  const picture = pictures.get(mark.picture);
  if (!picture) return "";
  return picturePieceString(styles.indexOf(mark.look), { ...picture.placement, key: picture.key });
}

const SCAN_SHARE = 0.5;

function pageKind(found: PageMarks, pageArea: number): PdfPageResult["kind"] {
  const { marks, lost, isTooMuch, pictures } = found;
  // A picture shows also what is too much to be drawn line by line.
  if (isTooMuch) return "picture";
  if (pictures.area >= SCAN_SHARE * Math.max(pageArea, 1)) return "scan";
  if (marks.some(({ kind }) => kind !== "picture")) return "vector";
  if (pictures.count > 0) return "scan";
  return lost.size > 0 ? "picture" : "empty";
}
