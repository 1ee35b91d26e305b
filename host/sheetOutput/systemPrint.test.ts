/*
 * Sends the export and print requests to a scripted host and checks the reply, the files left on
 * disk and the order of the page's work. The helper replaces the page's two capture hooks and its
 * PDF printing, and all three write to one list of steps. Dialog answers are queued before the
 * request, in the order in which the dialogs will take them.
 */
import fs from "node:fs";
import path from "node:path";
import { PDFDocument } from "pdf-lib";
import { expect, test } from "vitest";
import type { PdfOptions } from "../desktop/desktopShell";
import { startedHost } from "../desktop/scripted/startedHost";

/** A program whose drawing page lays out sheets and whose desktop prints them at the asked size. */
async function withSheets() {
  const host = await startedHost();
  const { page } = host.main();
  const steps: string[] = [];
  // The hook answers with the new length of the list, which is not false, so the capture goes on
  // to print the sheet.
  page.globals.__ondrelPrepareSheetExport = async (index: number) => steps.push(`sheet ${index}`);
  page.globals.__ondrelSheetCaptureDone = async () => steps.push("done");
  page.pdf = async ({ pageSize }: PdfOptions) => {
    steps.push("captured");
    const pdf = await PDFDocument.create();
    // Microns become inches, then PDF points at 72 to the inch: 36 inches arrive as 914,400
    // microns and give 2592 points, 24 inches give 1728.
    pdf.addPage([(pageSize.width / 25_400) * 72, (pageSize.height / 25_400) * 72]);
    return pdf.save();
  };
  return { ...host, page, steps };
}

const twoSheets = { pageCount: 2, pageWidthInches: 36, pageHeightInches: 24 };

test("a sheet set is one PDF with a page of paper size for each sheet", async () => {
  const { shell, folder, page, steps } = await withSheets();
  shell.chooseMenu("Help", "Lumora Help");
  // The answer has no ending, so the host completes it to "Hall.pdf". No such file exists yet, so
  // no second question needs an answer.
  shell.answers.push(path.join(folder, "Hall"));
  const file = path.join(folder, "Hall.pdf");
  expect(await page.ask("ondrel:exportSheetPdf", twoSheets)).toEqual({
    ok: true,
    canceled: false,
    path: file,
  });
  expect(steps).toEqual(["sheet 0", "captured", "sheet 1", "captured"]);
  const pdf = await PDFDocument.load(fs.readFileSync(file));
  expect(pdf.getPages().map((sheet) => sheet.getSize())).toEqual([
    { width: 2592, height: 1728 },
    { width: 2592, height: 1728 },
  ]);
});

test("a completed file name does not replace a file that the user was not asked about", async () => {
  const { shell, folder, page, steps } = await withSheets();
  const file = path.join(folder, "Hall.pdf");
  fs.writeFileSync(file, "kept");
  // The first answer goes to the save dialog, the second to the question about replacing
  // "Hall.pdf".
  shell.answers.push(path.join(folder, "Hall"), "Cancel");
  expect(await page.ask("ondrel:exportSheetPdf", twoSheets)).toMatchObject({ canceled: true });
  expect(fs.readFileSync(file, "utf8")).toBe("kept");
  // No sheet was prepared, because the question comes before the capture.
  expect(steps).toEqual([]);
});

test("a sheet that cannot be printed or written ends in one sentence", async () => {
  const { shell, folder, page } = await withSheets();
  shell.answers.push(path.join(folder, "missing", "Hall.pdf"));
  const request = { ...twoSheets, pageCount: 1 };
  expect(await page.ask("ondrel:exportSheetPdf", request)).toMatchObject({
    ok: false,
    path: null,
    error: expect.stringContaining("no longer there"),
  });
  // An error without a message leaves nothing to show, so the reply carries the sentence
  // registered for the request.
  page.pdf = () => Promise.reject(new Error(""));
  shell.answers.push(path.join(folder, "Hall.pdf"));
  expect(await page.ask("ondrel:exportSheetPdf", request)).toMatchObject({
    error: "Could not export the PDF.",
  });
});

test.each([
  [{ printed: true }, { ok: true, canceled: false }],
  [
    { printed: false, reason: "Print job canceled" },
    { ok: true, canceled: true },
  ],
  [
    { printed: false, reason: "Print job failed" },
    { ok: false, error: "Print job failed" },
  ],
])("printing ends with %j, and leaves neither window nor file", async (printResult, reply) => {
  const { shell, folder, page, steps } = await withSheets();
  // Printing writes its temporary file without making the folder, so the folder must exist first.
  fs.mkdirSync(shell.folders.temporary, { recursive: true });
  shell.printResult = printResult;
  expect(await page.ask("ondrel:printSheetPdf", { pageCount: 1 })).toMatchObject(reply);
  expect(steps).toEqual(["sheet 0", "captured", "done"]);

  const printWindow = shell.windows.at(-1);
  // The request names no paper size, so 8.5 by 11 inches apply: 8.5 × 25,400 = 215,900 microns and
  // 11 × 25,400 = 279,400.
  expect(printWindow?.printed).toMatchObject([{ pageSize: { width: 215_900, height: 279_400 } }]);
  expect(printWindow?.isGone()).toBe(true);
  expect(fs.readdirSync(path.join(folder, "temporary"))).toEqual([]);
});
