import { useRef, useState } from "react";
import { boundsCenter } from "../../../foundations/model/geometry/planeGeometry";
import { editorStore } from "../../../store/editorStore";
import { dxfToUnderlay } from "../../model/plans/dxfUnderlay";
import { activePlanDocument, planDocumentById } from "../../model/plans/planDocuments";
import { planSheetFrame } from "../../model/plans/planPaper";
import { underlayWorldBounds } from "../../model/plans/underlays";
import { pdfPageCount, renderPdfThumbnails } from "../../services/pdfDocuments";
import { importNotes, importPdfPages, type PdfFile } from "./backgroundImport";

/** A PDF of several pages that waits for the user's choice. */
export interface PendingPdf {
  file: PdfFile;
  pageCount: number;
  /** Those drawn so far */
  previews: readonly string[];
  picked: ReadonlySet<number>;
}

export interface BackgroundImport {
  pending: PendingPdf | null;
  isBusy: boolean;
  progress: string;
  error: string;
  notes: readonly string[];
  openPdf(file: File): void;
  openDxf(file: File): void;
  pick(pages: Iterable<number>): void;
  importPicked(): void;
  cancel(): void;
}

/** An import of a plan background, from the chosen file to the plan. It fails without a trace there. */
export function useBackgroundImport(): BackgroundImport {
  const [pending, setPending] = useState<PendingPdf | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [progress, setProgress] = useState("");
  const [error, setError] = useState("");
  const [notes, setNotes] = useState<readonly string[]>([]);
  const previews = useRef<AbortController | null>(null);

  /** Runs one step; what goes wrong is told in the panel. */
  async function run(step: () => Promise<void>, fallback: string): Promise<void> {
    setError("");
    setBusy(true);
    try {
      await step();
    } catch (failure) {
      setError((failure instanceof Error && failure.message) || fallback);
    } finally {
      setProgress("");
      setBusy(false);
    }
  }

  function forget(): void {
    previews.current?.abort();
    setPending(null);
  }

  async function importPages(file: PdfFile, pageIndices: readonly number[]): Promise<void> {
    const returnToPlan = rememberPlan();
    const pages = await importPdfPages(file, pageIndices, (done, total) => {
      const page = Math.min(done + 1, total);
      setProgress(total > 1 ? `Reading page ${page} of ${total}…` : "Reading the page…");
    });
    setNotes(importNotes(pages));
    const backgrounds = pages.flatMap(({ underlay }) => underlay ?? []);
    if (backgrounds.length === 0) {
      throw new Error("Nothing to import: the chosen pages are empty.");
    }
    if (returnToPlan()) {
      editorStore.getState().importPlanPdfPages(backgrounds);
      showNewBackground();
    }
    forget();
  }

  async function readPdf(chosen: File): Promise<void> {
    const file = { bytes: new Uint8Array(await chosen.arrayBuffer()), name: chosen.name };
    const pageCount = await pdfPageCount(file.bytes);
    if (pageCount === 1) {
      await importPages(file, [0]);
      return;
    }
    const drawing = new AbortController();
    previews.current = drawing;
    setPending({ file, pageCount, previews: [], picked: new Set() });
    const addPreview = (preview: string) =>
      setPending((now) =>
        now?.file === file ? { ...now, previews: [...now.previews, preview] } : now,
      );
    await renderPdfThumbnails(file.bytes, { onPage: addPreview, signal: drawing.signal });
  }

  return {
    pending,
    isBusy,
    progress,
    error,
    notes,
    openPdf(file) {
      forget();
      setNotes([]);
      void run(() => readPdf(file), "Could not read PDF.");
    },
    openDxf(file) {
      setNotes([]);
      void run(async () => {
        const returnToPlan = rememberPlan();
        const underlay = dxfToUnderlay(await file.text(), file.name);
        if (!returnToPlan()) return;
        editorStore.getState().setPlanUnderlay(underlay);
        showNewBackground();
      }, "Could not parse DXF.");
    },
    pick: (pages) => setPending((now) => now && { ...now, picked: new Set(pages) }),
    importPicked() {
      if (!pending || pending.picked.size === 0) return;
      const { file, picked } = pending;
      const pages = [...picked].sort((a, b) => a - b);
      void run(() => importPages(file, pages), "Could not read PDF pages.");
    },
    cancel: forget,
  };
}

/**
 * Large files take a while to read, and the user may go on to another plan meanwhile. The function
 * that this gives opens again the plan for which the file was chosen; false when its project is no
 * longer open.
 */
function rememberPlan(): () => boolean {
  const { projectsOpened } = editorStore.getState();
  const plan = activePlanDocument(editorStore.getState().scene);
  return () => {
    if (editorStore.getState().projectsOpened !== projectsOpened) return false;
    const { scene, setActivePlanDocumentId } = editorStore.getState();
    if (!plan) return true;
    if (!planDocumentById(scene, plan.id)) throw new Error("The plan for this file was deleted.");
    showPlanAlone();
    setActivePlanDocumentId(plan.id);
    return true;
  };
}

/** Work on a background needs the whole window. */
export function showPlanAlone(): void {
  const { setActiveView, setLayout } = editorStore.getState();
  setActiveView("plan");
  setLayout("single");
}

/** The new drawing can be a hundred times as large as what the plan showed before. */
function showNewBackground(): void {
  showPlanAlone();
  const { scene, requestViewFocus } = editorStore.getState();
  const plan = activePlanDocument(scene);
  const frame = plan && (planSheetFrame(plan) ?? underlayWorldBounds(plan.underlay));
  if (frame) requestViewFocus("plan", boundsCenter(frame), { ...frame, pad: 1.1 });
}
