import { multiplyMatrix2x3 } from "../../../foundations/model/geometry/matrices";
import type { PdfVector, VectorStyle } from "../../../foundations/model/scene";
import { boxArea } from "./pdfBoxes";
import { bytesToBase64, fontContentKey } from "./pdfContentKeys";
import { dropCollinearPoints, joinStrokedLines, joinTextRuns, type TextRun } from "./pdfJoin";
import { type PageFrame, type PageMarks, readPageMarks } from "./pdfPageMarks";
import { type PdfFontObject, type PdfPageSource, readMatrix } from "./pdfPageSource";
import { extractPagePictures, type PictureEncoder } from "./pdfPictures";
import {
  pathDataString,
  picturePieceString,
  StyleTable,
  textPieceString,
  vectorUnitsPerPt,
  withoutControlCharacters,
} from "./pdfVector";

/** A drawing to edit, a scan that can only be traced, or an empty page. */
export type PdfPageResult = { widthPt: number; heightPt: number } & (
  | { kind: "vector"; vector: PdfVector }
  | { kind: "scan" | "empty" }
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
  const frame: PageFrame = {
    matrix: multiplyMatrix2x3(
      [vectorUnitsPerPt, 0, 0, -vectorUnitsPerPt, 0, heightPt * vectorUnitsPerPt],
      page.toDisplay,
    ),
    box: { minX: 0, minY: 0, maxX: size.width, maxY: size.height },
    styles: new StyleTable(),
  };
  const marks = await readPageMarks(page, frame);
  const fonts: Record<string, string> = {};
  const texts = hasHiddenText(marks) ? [] : await readTextRuns(page, frame, fonts);
  const kind = pageKind(marks, texts.length, boxArea(frame.box));
  if (kind !== "vector") return { kind, widthPt, heightPt };

  const pictures = encodeImage
    ? await extractPagePictures(page, marks.pictures, { encode: encodeImage, pageSize: size })
    : [];
  const pieces = new Set<string>();
  for (const { key, placement } of pictures) {
    pieces.add(picturePieceString(frame.styles.indexOf({}), { ...placement, key }));
  }
  for (const { style, subpaths } of joinStrokedLines(marks.paths)) {
    const path = pathDataString(subpaths.map(dropCollinearPoints));
    if (path) pieces.add(`${style} ${path}`);
  }
  for (const run of joinTextRuns(texts)) pieces.add(textPieceString(run.style, run));

  const vector: PdfVector = {
    format: 1,
    unitsPerPt: vectorUnitsPerPt,
    pageIndex: page.pageIndex,
    ...size,
    styles: frame.styles.styles,
    pieces: [...pieces],
    ...(Object.keys(fonts).length > 0 && { fonts }),
    ...(pictures.length > 0 && {
      images: Object.fromEntries(pictures.map(({ key, dataUrl }) => [key, dataUrl])),
    }),
  };
  return { kind, widthPt, heightPt, vector };
}

/** Scanners put the text they recognised under the picture, for searching only. */
function hasHiddenText({ visibleTexts, invisibleTexts }: PageMarks): boolean {
  return invisibleTexts > 0 && visibleTexts <= invisibleTexts;
}

const SCAN_SHARE = 0.5;

function pageKind(marks: PageMarks, textCount: number, pageArea: number): PdfPageResult["kind"] {
  // A picture shows also what is too much to be drawn line by line.
  if (marks.isTooMuch || marks.pictureArea >= SCAN_SHARE * Math.max(pageArea, 1)) return "scan";
  if (marks.paths.length > 0 || textCount > 0) return "vector";
  return marks.pictureCount > 0 ? "scan" : "empty";
}

// ── Texts and their fonts ────────────────────────────────────────────────────

const SMALLEST_TEXT = 0.5;

/** The texts of a page, and the fonts that they use under their keys. */
async function readTextRuns(
  page: PdfPageSource,
  { matrix, styles }: PageFrame,
  fonts: Record<string, string>,
): Promise<TextRun[]> {
  const unitWidth = Math.hypot(matrix[0], matrix[1]);
  const fontStyles = new Map<string, VectorStyle>();
  const runs: TextRun[] = [];
  for (const { str, transform, width = 0, fontName = "" } of await page.readTexts()) {
    const own = readMatrix(transform);
    const text = withoutControlCharacters(str ?? "");
    if (!own || text.trim() === "") continue;
    const [a, b, c, d, x, y] = multiplyMatrix2x3(matrix, own);
    const size = Math.hypot(c, d);
    if (!(size > SMALLEST_TEXT)) continue;

    const style = fontStyles.get(fontName) ?? (await textStyle(page, fontName, fonts));
    fontStyles.set(fontName, style);
    runs.push({
      style: styles.indexOf(style),
      x,
      y,
      size,
      rot: (Math.atan2(b, a) * 180) / Math.PI,
      width: Math.max(0, width) * unitWidth,
      str: text,
    });
  }
  return runs;
}

async function textStyle(
  page: PdfPageSource,
  fontName: string,
  fonts: Record<string, string>,
): Promise<VectorStyle> {
  const font = fontName && ((await page.findObject(fontName)) as PdfFontObject | null | undefined);
  const data = font ? embeddedFontData(font) : null;
  if (!data) return { fill: "#000000" };
  const key = fontContentKey(data);
  fonts[key] ??= bytesToBase64(data);
  return { fill: "#000000", font: key };
}

const STANDARD_FONT = /^(helvetica|arial|times|courier|symbol|zapfdingbats)/i;
const LARGEST_FONT = 1024 * 1024;

/** The fonts that every system has, or can stand in for, need not travel with the project. */
function embeddedFontData(font: PdfFontObject): Uint8Array | null {
  const { data, name = "", isType3Font, missingFile } = font;
  const isOwn = !isType3Font && !missingFile && !STANDARD_FONT.test(name);
  return isOwn && data && data.length > 0 && data.length <= LARGEST_FONT ? data : null;
}
