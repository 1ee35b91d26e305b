import type { BridgeResult, DrawingBridge } from "../../foundations/model/files/bridgeContract";
import { exportFileName } from "../../foundations/model/files/projectFileNames";
import type { FrameSize } from "../../foundations/model/paper/viewports";
import type { Id, Scene, SheetPage } from "../../foundations/model/scene";
import { preloadDrawingFonts } from "../../foundations/model/text/drawingFont";
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { nextFrames } from "../../foundations/services/frames";
import { sheetsWithRepeatedCables } from "../../sheets/model/repeatedCables";
import { sheetPaperInches } from "../../sheets/model/sheetBook";
import { type SheetNote, sheetNotes } from "../../sheets/model/sheetNotes";
import {
  sheetPageCaption,
  sheetVersions,
  sheetWithSameNumber,
} from "../../sheets/model/sheetPages";
import {
  documentDisplayName,
  viewportDocumentRef,
} from "../../sheets/model/viewports/documentRefs";
import { isViewportStale } from "../../sheets/model/viewports/versionPins";
import { editorStore } from "../../store/editorStore";
import { clearNotice, type SheetOutput, setShellState, shellState } from "../services/shellState";

/**
 * Sheets on paper and in PDF files are printed from the window itself. One after the other they
 * stand on a surface that only a print shows; the screen goes on showing the project, which takes
 * no part in the output. So there is nothing to put back afterwards.
 */

type Mode = SheetOutput["mode"];

const failureTexts: Readonly<Record<Mode, string>> = {
  pdf: "Could not export sheet PDF.",
  print: "Could not print.",
};

/** Writes or prints the pages in the order of the sheet set. Tells the user what went wrong. */
export async function runSheetOutput(pageIds: readonly Id[], mode: Mode): Promise<void> {
  const { sheet } = editorStore.getState().scene;
  const pages = sheet?.pages.filter(({ id }) => pageIds.includes(id)) ?? [];
  const { projectShown, sheetOutput } = shellState();
  if (!projectShown || sheetOutput || !sheet || pages.length === 0) return;
  clearNotice();
  const ids = pages.map(({ id }) => id);
  setShellState({ sheetOutput: { mode, pageIds: ids, shownIndex: null, isCanceled: false } });
  try {
    const bridge = desktopBridge();
    const job = { pages, paper: sheetPaperInches(sheet), mode };
    const done = bridge ? await outputByHost(bridge, job) : await printFirstPage(pages);
    tellSpoiledSheets(done);
  } catch (error) {
    setShellState({ notice: { message: errorText(error, failureTexts[mode]) } });
  } finally {
    setShellState({ sheetOutput: null });
  }
}

/** What paper lacks is found last by whoever builds from it. */
function tellSpoiledSheets(pages: readonly SheetPage[]): void {
  const { scene } = editorStore.getState();
  const notes = pages.map((page) => sheetNotes(scene, page));
  const sentence = (text: string, spoiled: readonly SheetPage[]) =>
    spoiled.length > 0 ? `${text} ${spoiled.map(sheetPageCaption).join(", ")}.` : [];
  const sentences = [
    // One was opened to look at it, and may have been forgotten.
    sentence(
      "What went out is an older version of",
      pages.filter((page) => !sheetVersions.isLatest(page)),
    ),
    ...spoiledSheetTexts.map(([problem, text]) =>
      sentence(
        text,
        pages.filter((_, i) => notes[i]?.some((note) => note.problem === problem)),
      ),
    ),
    sentence(
      "Another sheet has the number of",
      pages.filter((page) => sheetWithSameNumber(scene.sheet?.pages ?? [], page)),
    ),
    sentence("Two cables have the same number on", sheetsWithRepeatedCables(scene, pages)),
    olderDrawingsText(scene, pages),
  ].flat();
  if (sentences.length > 0) setShellState({ notice: { message: sentences.join(" ") } });
}

/** Tables list what is in work, and a drawing beside them may be older on purpose, or forgotten. */
function olderDrawingsText(scene: Scene, pages: readonly SheetPage[]): string[] {
  const viewports = pages
    .filter((page) => sheetVersions.isLatest(page))
    .flatMap((page) => page.viewports.filter((viewport) => isViewportStale(scene, viewport)));
  const names = viewports.flatMap((viewport) => {
    const drawing = viewportDocumentRef(scene, viewport);
    return drawing ? documentDisplayName(scene, drawing) : [];
  });
  if (names.length === 0) return [];
  return [`Sheets show an older version of ${[...new Set(names)].join(", ")}.`];
}

const spoiledSheetTexts: readonly [SheetNote["problem"], string][] = [
  ["outside", "Something leaves the drawing area on"],
  ["covered", "Things overlap on"],
  ["gone", "A deleted drawing leaves an empty frame on"],
  ["missing", "Devices don’t fit into their frame on"],
];

/** The output ends before its next sheet; once the last one is on its way, it is too late. */
export function cancelSheetOutput(): void {
  if (canCancel(shellState().sheetOutput)) changeOutput({ isCanceled: true });
}

export function canCancel(output: SheetOutput | null): boolean {
  if (!output || output.isCanceled) return false;
  return output.shownIndex !== output.pageIds.length - 1;
}

function changeOutput(patch: Partial<SheetOutput>): void {
  const { sheetOutput } = shellState();
  if (sheetOutput) setShellState({ sheetOutput: { ...sheetOutput, ...patch } });
}

interface OutputJob {
  pages: readonly SheetPage[];
  /** In inches */
  paper: FrameSize;
  mode: Mode;
}

/** The host asks for one page after the other while it captures them. Gives those that went out. */
async function outputByHost(bridge: DrawingBridge, job: OutputJob): Promise<readonly SheetPage[]> {
  const { projectsOpened } = editorStore.getState();
  let failure: unknown = null;

  window.__ondrelPrepareSheetExport = async (index) => {
    const page = job.pages[index];
    try {
      // The same ids may mean other sheets in another project.
      if (editorStore.getState().projectsOpened !== projectsOpened) {
        throw new Error("Another project was opened before all sheets were ready.");
      }
      if (page && !shellState().sheetOutput?.isCanceled) await showPage(page, index);
    } catch (error) {
      // The host needs to know no more than that this is the end.
      failure = error;
    }
    return failure === null && !shellState().sheetOutput?.isCanceled;
  };
  window.__ondrelSheetCaptureDone = async () => {
    changeOutput({ shownIndex: null });
    await nextFrames(2);
  };

  try {
    const { ok, canceled, error } = await requestOutput(bridge, job);
    if (failure !== null) throw failure;
    if (!ok && !canceled) throw new Error(error);
    return ok && !canceled ? job.pages : [];
  } finally {
    delete window.__ondrelPrepareSheetExport;
    delete window.__ondrelSheetCaptureDone;
  }
}

function requestOutput(
  bridge: DrawingBridge,
  { pages, paper, mode }: OutputJob,
): Promise<BridgeResult> {
  const size = {
    pageCount: pages.length,
    pageWidthInches: paper.width,
    pageHeightInches: paper.height,
  };
  if (mode === "print") return bridge.printSheetPdf({ ...size, title: "Print" });
  const { projectName } = editorStore.getState().scene;
  return bridge.exportSheetPdf({
    ...size,
    title: "PDF Sheet Set",
    defaultPath: exportFileName(projectName, "sheet", "pdf"),
  });
}

/** A plain web page can print only what it shows at the moment: one sheet. */
async function printFirstPage([page]: readonly SheetPage[]): Promise<readonly SheetPage[]> {
  if (!page) return [];
  await showPage(page, 0);
  window.print();
  return [page];
}

// ── One sheet ────────────────────────────────────────────────────────────────

export const sheetSurfaceClass = "ondrel-sheet-pdf-surface";

/** Settles when the sheet stands on the surface with all its texts and pictures. */
async function showPage(page: SheetPage, index: number): Promise<void> {
  changeOutput({ shownIndex: index });
  await nextFrames(2);
  const picture = document.querySelector(`.${sheetSurfaceClass} > svg`);
  if (!picture) throw new Error(`Lumora can't draw sheet ${sheetPageCaption(page)}.`);
  await preloadDrawingFonts();
  await Promise.all([...picture.querySelectorAll("image")].map(pictureIsLoaded));
  await Promise.all(
    [...picture.querySelectorAll("img")].map((logo) => logo.decode().catch(() => {})),
  );
  // Texts of a plan's background are fitted once more when their typeface has come.
  await nextFrames(1);
}

/** A damaged picture is missing on screen too, and holds up nothing. */
async function pictureIsLoaded({ href }: SVGImageElement): Promise<void> {
  const copy = new Image();
  copy.src = href.baseVal;
  await copy.decode().catch(() => {});
}
