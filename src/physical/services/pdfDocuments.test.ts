/*
 * Runs small PDF files, built in memory with pdf-lib, through the real reader and page extraction.
 * Two tests compare the pieces that come out with what was drawn; the other two expect a refusal
 * with a sentence for the user. The reader has to be prepared once before them.
 */
import { degrees, PDFDocument, PDFName, type PDFRef, PDFString, StandardFonts } from "pdf-lib";
import { beforeAll, expect, test } from "vitest";
import { preparePdfReader } from "../../../tests/fixtures/pdfReader";
import { extractPdfPageVector } from "../model/pdfReading/pdfPageVector";
import { withPdfDocument, withPdfPage } from "./pdfDocuments";

beforeAll(preparePdfReader);

async function turnedPage(): Promise<Uint8Array> {
  const pdf = await PDFDocument.create();
  const font = await pdf.embedFont(StandardFonts.Helvetica);
  const page = pdf.addPage([200, 100]);
  page.setRotation(degrees(90));
  page.drawLine({ start: { x: 10, y: 20 }, end: { x: 110, y: 20 }, thickness: 2 });
  page.drawText("Hall", { x: 10, y: 50, size: 10, font });
  pdf.addPage([200, 100]);
  return pdf.save();
}

test("a turned page is read as it is shown", async () => {
  const bytes = await turnedPage();
  // Each read opens the same bytes anew, which works because the reader is given a copy of them.
  const read = (index: number) =>
    withPdfDocument(bytes, (file) =>
      withPdfPage(file, index, (page) => extractPdfPageVector(page)),
    );
  // The turn makes the page of 200 by 100 points 100 wide and 200 high, at ten units a point. The
  // line's start (10, 20) lands 20 from the left and 10 below the top: 200 and 2000 - 100 = 1900.
  // Its end at x 110 gives 900.
  expect(await read(0)).toMatchObject({
    kind: "vector",
    vector: {
      width: 1000,
      height: 2000,
      styles: [{ stroke: "#000000", width: 2 }, { fill: "#000000" }],
      pieces: ["0 M200 1900L200 900", expect.stringMatching(/^1 T 500 1900 100 -90 \d+ Hall$/)],
    },
  });
  // The second page has no content.
  expect(await read(1)).toMatchObject({ kind: "empty" });
});

test("a damaged file is refused with a sentence", async () => {
  const bytes = new TextEncoder().encode("%PDF-1.7 and nothing more");
  // Opening already fails, so the callback is never reached.
  const reading = withPdfDocument(bytes, async ({ numPages }) => numPages);
  await expect(reading).rejects.toThrow("This file is damaged or not a PDF.");
});

test("a file of two kilobytes that unpacks to a drawing without end is given up", async () => {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage([100, 100]);
  // Each form draws the next one ten times.
  const { context } = pdf;
  let inner = context.register(context.stream("0 0 m 9 9 l S ", formOf({})));
  // Seven rounds around a single line make 10^7 lines, while a file of about 2000 bytes may hold
  // 500,000 + 2 * 2000 = 504,000 operations.
  for (let depth = 0; depth < 7; depth += 1) {
    const resources = { XObject: { F: inner } };
    inner = context.register(context.stream("/F Do ".repeat(10), formOf(resources)));
  }
  page.node.setXObject(PDFName.of("F"), inner);
  page.node.addContentStream(context.register(context.stream("/F Do")));
  // The page's operations are loaded before the callback runs, so the refusal comes although the
  // callback reads nothing.
  const reading = withPdfDocument(await pdf.save(), (file) => withPdfPage(file, 0, async () => 0));
  await expect(reading).rejects.toThrow("This PDF unpacks to more than can be read.");
}, 60_000);

function formOf(Resources: Record<string, Record<string, PDFRef>>) {
  return { Type: "XObject", Subtype: "Form", BBox: [0, 0, 100, 100], Resources };
}

test("a text whose font names an Adobe character collection is read", async () => {
  const pdf = await PDFDocument.create();
  const page = pdf.addPage([100, 100]);
  const { context } = pdf;
  const [BaseFont, Type] = ["Ryumin-Light", "Font"];
  const collection = { Registry: PDFString.of("Adobe"), Ordering: PDFString.of("Japan1") };
  const CIDSystemInfo = { ...collection, Supplement: 2 };
  const FontDescriptor = { Type: "FontDescriptor", FontName: BaseFont, Flags: 4 };
  const letters = context.register(
    context.obj({ Type, Subtype: "CIDFontType0", BaseFont, CIDSystemInfo, FontDescriptor }),
  );
  // The encoding is a predefined one that the file only names, so the reader needs a character map
  // from outside the file to make out the letters.
  const look = { Subtype: "Type0", BaseFont, Encoding: "90ms-RKSJ-H" };
  const font = context.register(context.obj({ Type, ...look, DescendantFonts: [letters] }));
  page.node.setFontDictionary(PDFName.of("F"), font);
  page.node.addContentStream(context.register(context.stream("BT /F 10 Tf 10 50 Td (Hall) Tj ET")));
  const read = await withPdfDocument(await pdf.save(), (file) =>
    withPdfPage(file, 0, (source) => extractPdfPageVector(source)),
  );
  expect(read).toMatchObject({ vector: { pieces: [expect.stringMatching(/ Hall$/)] } });
});
