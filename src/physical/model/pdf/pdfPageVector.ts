import { multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PdfVector } from "../../../foundations/model/scene";
import { boxArea } from "./pdfBoxes";
import { readPageFonts } from "./pdfFonts";
import { dropCollinearPoints, joinMarks } from "./pdfJoin";
import {
  type LostContent,
  type PageFrame,
  type PageMark,
  type PageMarks,
  readPageMarks,
} from "./pdfPageMarks";
import type { PdfPageSource } from "./pdfPageSource";
import {
  extractPagePictures,
  type PagePicture,
  type PictureEncoder,
  type RecordedPicture,
} from "./pdfPictures";
import {
  pathDataString,
  pdfVectorFontKeys,
  picturePieceString,
  StyleTable,
  textPieceString,
  vectorUnitsPerPt,
} from "./pdfVector";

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
  const fonts = await readPageFonts(page);
  const frame: PageFrame = {
    matrix: multiplyMatrix2x3(
      [vectorUnitsPerPt, 0, 0, -vectorUnitsPerPt, 0, heightPt * vectorUnitsPerPt],
      page.toDisplay,
    ),
    box: { minX: 0, minY: 0, maxX: size.width, maxY: size.height },
    styles: new StyleTable(),
    fonts: fonts.byName,
  };
  const found = readPageMarks(page, frame);
  const kind = pageKind(found, boxArea(frame.box));
  if (kind !== "vector") return { kind, widthPt, heightPt };

  const recorded = found.marks.flatMap((mark) => (mark.kind === "picture" ? mark.picture : []));
  const pictures = encodeImage
    ? await extractPagePictures(page, recorded, { encode: encodeImage, pageSize: size })
    : new Map<RecordedPicture, PagePicture>();
  const pieces = new Set<string>();
  for (const mark of joinMarks(found.marks)) {
    const piece = pieceString(mark, pictures, frame.styles);
    // Painted twice, it lies where it was painted last.
    pieces.delete(piece);
    if (piece) pieces.add(piece);
  }

  const { styles } = frame.styles;
  const used = pdfVectorFontKeys({ styles }).map((key) => [key, fonts.files[key] ?? ""] as const);
  const images = [...pictures.values()].map(({ key, dataUrl }) => [key, dataUrl] as const);
  const vector: PdfVector = {
    format: 1,
    unitsPerPt: vectorUnitsPerPt,
    pageIndex: page.pageIndex,
    ...size,
    styles,
    pieces: [...pieces],
    ...(used.length > 0 && { fonts: Object.fromEntries(used) }),
    ...(images.length > 0 && { images: Object.fromEntries(images) }),
  };
  return { kind, widthPt, heightPt, vector, lost: [...found.lost] };
}

/** Empty for what leaves nothing on the paper. */
function pieceString(
  mark: PageMark,
  pictures: ReadonlyMap<RecordedPicture, PagePicture>,
  styles: StyleTable,
): string {
  if (mark.kind === "text") return textPieceString(mark.style, mark);
  if (mark.kind === "path") {
    const path = pathDataString(mark.subpaths.map(dropCollinearPoints));
    return path && `${mark.style} ${path}`;
  }
  const picture = pictures.get(mark.picture);
  if (!picture) return "";
  return picturePieceString(styles.indexOf({}), { ...picture.placement, key: picture.key });
}

const SCAN_SHARE = 0.5;

function pageKind(found: PageMarks, pageArea: number): PdfPageResult["kind"] {
  const { marks, lost, isTooMuch, pictureArea, pictureCount } = found;
  // A picture shows also what is too much to be drawn line by line.
  if (isTooMuch) return "picture";
  if (pictureArea >= SCAN_SHARE * Math.max(pageArea, 1)) return "scan";
  if (marks.some(({ kind }) => kind !== "picture")) return "vector";
  if (pictureCount > 0) return "scan";
  return lost.size > 0 ? "picture" : "empty";
}
