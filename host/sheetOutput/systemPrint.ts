/*
 * Turns the sheets of the drawing window into a PDF, which is either saved where the user chooses
 * or handed to the system's print dialog. Export settles the place first and captures afterwards,
 * while printing captures first, releases the page and then shows the PDF in a hidden window. Both
 * treat a capture that yields nothing as canceled, not as failed.
 */
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import type { BridgeResult } from "../../src/foundations/model/files/bridgeContract";
import { recordOf } from "../../src/foundations/model/files/unknownValues";
import { failureSentence, type RequestRegistry, textOrEmpty } from "../bridge/requestRegistry";
import type { DesktopShell, DesktopWindow, PrintDialogOptions } from "../desktop/desktopShell";
import { atomicWriteFile, type FileSystem } from "../files/atomicWrites";
import type { HostState } from "../hostState";
import type { WritablePaths } from "../projects/projectRequests";
import { mayReplace } from "../projects/replacingFiles";
import {
  finishSheetCapture,
  pageSizeMicrons,
  renderOpenSheetPdf,
  sheetPageInches,
  type UncheckedSheetRequest,
} from "./sheetPdf";

interface SheetOutputHost {
  requests: RequestRegistry;
  shell: DesktopShell;
  state: HostState;
  fs: FileSystem;
  /**
   * Used only to suggest a folder. An exported PDF is not admitted here, so it doesn't change
   * where later saves are suggested.
   */
  writablePaths: WritablePaths;
}

const CANCELED: BridgeResult = { ok: true, canceled: true, path: null };

/** The page's requests to write its sheets to a PDF file and to print them. */
export function registerSheetOutputRequests(host: SheetOutputHost): void {
  host.requests.onRequest("ondrel:exportSheetPdf", {
    answer: (request) => exportSheetPdf(host, recordOf(request)),
    refuse: failed,
    failure: "Could not export the PDF.",
  });
  host.requests.onRequest("ondrel:printSheetPdf", {
    answer: (request) => printSheetPdf(host, recordOf(request)),
    refuse: failed,
    failure: "Could not print.",
  });
}

/**
 * Every question comes before the capture, so a user who cancels doesn't wait for sheets to be
 * laid out.
 */
async function exportSheetPdf(
  host: SheetOutputHost,
  request: UncheckedSheetRequest,
): Promise<BridgeResult> {
  const window = drawingWindow(host);
  const chosen = await host.shell.dialogs.saveFile(window, {
    title: textOrEmpty(request.title) || "PDF Sheet Set",
    defaultPath: host.writablePaths.besideLast(textOrEmpty(request.defaultPath) || "sheet.pdf"),
    filter: { name: "PDF", extensions: ["pdf"] },
  });
  if (!chosen) return CANCELED;
  // "Hall" becomes "Hall.pdf" and "plan.v2" becomes "plan.v2.pdf", while "Hall.PDF" stays as it
  // is.
  const path = /\.pdf$/i.test(chosen) ? chosen : `${chosen}.pdf`;
  if (!(await mayReplace(host, { chosen, path }))) return CANCELED;
  const pdf = await renderOpenSheetPdf(window, request);
  if (!pdf) return CANCELED;
  // If the chosen folder is gone by now, the write fails instead of making it anew.
  await atomicWriteFile(host.fs, path, pdf, { makeFolder: false });
  return { ok: true, canceled: false, path };
}

/**
 * Counts the prints of this run, so that two print jobs under way at once don't share a temporary
 * file.
 */
let printSerial = 0;

async function printSheetPdf(
  host: SheetOutputHost,
  request: UncheckedSheetRequest,
): Promise<BridgeResult> {
  const window = drawingWindow(host);
  const pdf = await renderOpenSheetPdf(window, request);
  // Comes before the check for null, so that the page leaves its capture layout also when the
  // capture was stopped.
  await finishSheetCapture(window);
  if (!pdf) return CANCELED;
  printSerial += 1;
  const file = tempPrintPath(host.shell.folders.temporary, printSerial);
  return showSystemPrintDialog(host, { pdf, file, parent: window, request });
}

/**
 * The window whose sheets are meant: the drawing's, also while the guide has the focus and the
 * command came from the menu.
 */
function drawingWindow({ state }: SheetOutputHost): DesktopWindow {
  // Throws instead of returning null, so both callers can use the window unchecked, and the
  // request ends as a failure.
  if (!state.mainWindow || state.mainWindow.isGone()) throw new Error("No window available.");
  return state.mainWindow;
}

/**
 * The process number keeps programs running side by side apart, the serial the prints of one
 * program: the second print of process 4120 goes to "lumora-print-4120-2.pdf".
 */
function tempPrintPath(temporaryFolder: string, serial: number): string {
  return join(temporaryFolder, `lumora-print-${process.pid}-${serial}.pdf`);
}

/**
 * The size comes from the same calculation as the PDF's, so paper and pages agree. Landscape stays
 * false because width and height already hold the direction: 36 by 24 inches is wider than high.
 */
function printDialogOptions(request: UncheckedSheetRequest): PrintDialogOptions {
  return {
    silent: false,
    printBackground: true,
    color: true,
    landscape: false,
    pageSize: pageSizeMicrons(sheetPageInches(request)),
    margins: "none",
  };
}

/** Prints a PDF through a window of its own. Neither the window nor the file outlives the dialog. */
async function showSystemPrintDialog(
  { shell, fs }: Pick<SheetOutputHost, "shell" | "fs">,
  print: { pdf: Uint8Array; file: string; parent: DesktopWindow; request: UncheckedSheetRequest },
): Promise<BridgeResult> {
  const { pdf, file, parent, request } = print;
  // The name can be guessed and the folder may belong to all users, so nobody else's file or link
  // of that name is ever written through.
  await fs.promises.rm(file, { force: true });
  // With "wx" the write fails if something has taken the name since the removal.
  await fs.promises.writeFile(file, pdf, { flag: "wx", mode: 0o600 });
  // Declared outside the try so that the cleanup can reach it; it is still null when opening the
  // window failed.
  let window: DesktopWindow | null = null;
  try {
    window = openPrintWindow(shell, parent);
    await window.page.load(pathToFileURL(file).href);
    const { printed, reason } = await window.print(printDialogOptions(request));
    return printOutcome(printed, reason);
  } catch (error) {
    // Takes the same path as a reported reason, so an error whose sentence speaks of canceling
    // also ends as canceled.
    return printOutcome(false, failureSentence(error, ""));
  } finally {
    // Runs on success and on failure. An error in removing the file is swallowed, as it would
    // otherwise replace the outcome of the print.
    window?.destroy();
    await fs.promises.rm(file, { force: true }).catch(() => {});
  }
}

/**
 * The drawing window may have closed since the capture, and then the print window opens without a
 * parent.
 */
function openPrintWindow(shell: DesktopShell, parent: DesktopWindow): DesktopWindow {
  return shell.openWindow({
    title: "Print",
    width: 900,
    height: 700,
    background: "#ffffff",
    visible: false,
    ...(parent.isGone() ? {} : { parent }),
  });
}

/** Systems tell a dismissed print dialog only by the wording of their reason. */
function printOutcome(printed: boolean, reason = ""): BridgeResult {
  if (printed) return { ok: true, canceled: false, path: null };
  // "Print job canceled" gives the canceled result, "Print job failed" is passed on as the error,
  // and an empty reason becomes "Could not print."
  return /cancel/i.test(reason) ? CANCELED : failed(reason || "Could not print.");
}

function failed(error: string): BridgeResult {
  return { ok: false, canceled: false, path: null, error };
}
