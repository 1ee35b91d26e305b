import { bytesToBase64, fontContentKey } from "./pdfContentKeys";
import { listOf, numberOr, type PdfFontObject, type PdfPageSource } from "./pdfPageSource";
import type { PageFont } from "./pdfTextState";

interface PageFonts {
  /** By the names that the page gives them */
  byName: ReadonlyMap<string, PageFont>;
  /** The files of those that travel with the drawing, as base64 under their content keys */
  files: Readonly<Record<string, string>>;
}

/** The fonts that the operations of a page name. */
export async function readPageFonts(page: PdfPageSource): Promise<PageFonts> {
  const { codes, args } = page.operations;
  const names = new Set<string>();
  for (let i = 0; i < codes.length; i++) {
    const name = codes[i] === page.codes.setFont && listOf(args[i])[0];
    if (typeof name === "string") names.add(name);
  }
  const files: Record<string, string> = {};
  const byName = new Map<string, PageFont>();
  const found = await Promise.all(
    [...names].map(async (name) => [name, await page.findObject(name)] as const),
  );
  for (const [name, font] of found) {
    if (typeof font === "object" && font) byName.set(name, pageFont(font as PdfFontObject, files));
  }
  return { byName, files };
}

function pageFont(font: PdfFontObject, files: Record<string, string>): PageFont {
  const data = embeddedFontData(font);
  const key = data && fontContentKey(data);
  if (key) files[key] ??= bytesToBase64(data);
  const matrix = listOf(font.fontMatrix);
  return {
    look: key ? { font: key } : {},
    unitWidth: numberOr(matrix[0], 0.001),
    height: drawnHeight(font),
    isVertical: font.vertical === true,
    verticalMetrics: font.defaultVMetrics ?? [],
  };
}

/** Fonts whose letters are small drawings may count them in any unit. */
function drawnHeight({ isType3Font, bbox, fontMatrix }: PdfFontObject): number {
  if (!isType3Font) return 1;
  const box = listOf(bbox);
  const height = numberOr(box[3], 0) - numberOr(box[1], 0);
  return Math.abs(height * numberOr(listOf(fontMatrix)[3], 0.001)) || 1;
}

const STANDARD_FONT = /^(helvetica|arial|times|courier|symbol|zapfdingbats)/i;
const LARGEST_FONT = 1024 * 1024;

/** The fonts that every system has, or can stand in for, need not travel with the project. */
function embeddedFontData(font: PdfFontObject): Uint8Array | null {
  const { data, name = "", isType3Font, missingFile } = font;
  const isOwn = !isType3Font && !missingFile && !STANDARD_FONT.test(name);
  return isOwn && data && data.length > 0 && data.length <= LARGEST_FONT ? data : null;
}
