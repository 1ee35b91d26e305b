import { useEffect, useRef, useState } from "react";
import { boundsCenter } from "../../../foundations/model/geometry/planeGeometry";
import type { Scene } from "../../../foundations/model/scene";
import { errorText } from "../../../foundations/model/text/errorText";
import { editorStore, useEditor } from "../../../store/editorStore";
import { activePlanDocument, planDocumentById } from "../../model/plans/planDocuments";
import { planSheetFrame } from "../../model/plans/planPaper";
import { underlayWorldBounds } from "../../model/plans/underlays";
import { readDxfFile } from "../../services/dxfFiles";
import { PdfFile } from "../../services/pdfFiles";
import { fileNotes, importNotes, importPdfPages } from "./backgroundImport";

/** A PDF of several pages that waits for the user's choice. */
export interface PendingPdf {
  file: PdfFile;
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
  /** Ends whatever is under way, and leaves the plan as it is. */
  cancel(): void;
}

interface Told {
  /** The one that the notes are about: they go with it. */
  background: string;
  notes: readonly string[];
}

function openBackground(scene: Scene): string {
  const plan = activePlanDocument(scene);
  return `${plan?.id} ${plan?.underlay.sourceName}`;
}

/** An import of a plan background, from the chosen file to the plan. It fails without a trace there. */
export function useBackgroundImport(): BackgroundImport {
  const [pending, setPending] = useState<PendingPdf | null>(null);
  const [isBusy, setBusy] = useState(false);
  const [progress, setProgress] = useState("");
  const [error, setError] = useState("");
  const background = useEditor(({ scene }) => openBackground(scene));
  const [told, setTold] = useState<Told>({ background: "", notes: [] });
  /** Ends the step under way, and closes the file that it has opened. */
  const work = useRef(new AbortController());
  const isWorking = useRef(false);
  const isShown = useRef(true);
  // An import goes on while the user looks at another drawing; a file that only waits is closed.
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
      if (!isWorking.current) work.current.abort();
    };
  }, []);

  /** Runs one step in place of the last; what goes wrong is told in the panel. */
  async function run(
    step: (signal: AbortSignal) => Promise<void>,
    fallback: string,
  ): Promise<void> {
    work.current.abort();
    const own = new AbortController();
    work.current = own;
    isWorking.current = true;
    setError("");
    setBusy(true);
    try {
      await step(own.signal);
    } catch (failure) {
      if (own.signal.aborted) return;
      setError(errorText(failure, fallback));
      // A file that can't be read may go on filling its thread.
      own.abort();
    } finally {
      if (work.current === own) endWork();
      if (!isShown.current) own.abort();
    }
  }

  function setNotes(notes: readonly string[]): void {
    setTold({ background: openBackground(editorStore.getState().scene), notes });
  }

  function endWork(): void {
    isWorking.current = false;
    setProgress("");
    setBusy(false);
  }

  function cancel(): void {
    work.current.abort();
    setPending(null);
    endWork();
  }

  async function importPages(file: PdfFile, pageIndices: readonly number[]): Promise<void> {
    const returnToPlan = rememberPlan();
    const pages = await importPdfPages(file, pageIndices, (done, total) => {
      const page = Math.min(done + 1, total);
      setProgress(total > 1 ? `Reading page ${page} of ${total}…` : "Reading the page…");
    });
    const backgrounds = pages.flatMap(({ underlay }) => underlay ?? []);
    if (backgrounds.length === 0) {
      const areEmpty = "Nothing to import: the chosen pages are empty.";
      throw new Error(fileNotes(file).join(" ") || areEmpty);
    }
    if (returnToPlan()) {
      editorStore.getState().importPlanPdfPages(backgrounds);
      setNotes(importNotes(pages, file));
      showNewBackground();
    }
    cancel();
  }

  return {
    pending,
    isBusy,
    progress,
    error,
    notes: told.background === background ? told.notes : [],
    openPdf(chosen) {
      setPending(null);
      setNotes([]);
      void run(async (signal) => {
        const bytes = new Uint8Array(await chosen.arrayBuffer());
        const file = await PdfFile.open(chosen.name, bytes, signal);
        if (file.pageCount === 1) await importPages(file, [0]);
        else setPending({ file, picked: new Set() });
      }, "Could not read PDF.");
    },
    openDxf(file) {
      setNotes([]);
      void run(async (signal) => {
        const returnToPlan = rememberPlan();
        const { underlay, note, unitNote } = await readDxfFile(file, signal);
        if (!returnToPlan()) return;
        editorStore.getState().setPlanUnderlay(underlay);
        // The next revision has the scale of the drawing before, whatever its unit.
        const placed = activePlanDocument(editorStore.getState().scene)?.underlay.transform;
        const isOwnScale = placed?.scale === underlay.transform.scale;
        setNotes([note, isOwnScale ? unitNote : ""].filter(Boolean));
        showNewBackground();
      }, "Could not parse DXF.");
    },
    pick: (pages) => setPending((now) => now && { ...now, picked: new Set(pages) }),
    importPicked() {
      if (!pending || pending.picked.size === 0) return;
      const { picked } = pending;
      const { name, bytes } = pending.file;
      void run(async (signal) => {
        // Opened anew: the previews that were still being drawn end with the former file.
        const file = await PdfFile.open(name, bytes, signal);
        setPending({ file, picked });
        await importPages(file, [...picked]);
      }, "Could not read PDF pages.");
    },
    cancel,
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
