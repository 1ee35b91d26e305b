import { degrees, PDFDocument, StandardFonts } from "pdf-lib";
import { beforeAll, expect, test } from "vitest";
import { preparePdfReader } from "../../../tests/fixtures/pdfReader";
import { extractPdfPageVector } from "../model/pdf/pdfPageVector";
import { pdfPageCount, withPdfDocument, withPdfPage } from "./pdfDocuments";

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
  const read = (index: number) =>
    withPdfDocument(bytes, (file) =>
      withPdfPage(file, index, (page) => extractPdfPageVector(page)),
    );
  expect(await read(0)).toMatchObject({
    kind: "vector",
    vector: {
      width: 1000,
      height: 2000,
      styles: [{ stroke: "#000000", width: 2 }, { fill: "#000000" }],
      pieces: ["0 M200 1900L200 900", expect.stringMatching(/^1 T 500 1900 100 -90 \d+ Hall$/)],
    },
  });
  expect(await read(1)).toMatchObject({ kind: "empty" });
  expect(await pdfPageCount(bytes)).toBe(2);
});

test("a damaged file is refused with a sentence", async () => {
  const bytes = new TextEncoder().encode("%PDF-1.7 and nothing more");
  await expect(pdfPageCount(bytes)).rejects.toThrow("This file is damaged or not a PDF.");
});
