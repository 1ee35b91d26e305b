/*
 * Draws one sheet at a time into the page body while an output runs, with a progress card beside
 * it. The shown index in the shell state drives both: when it moves on, the next sheet is mounted
 * and the card counts up, and null takes them away. As long as the surface is mounted, the
 * document's root and head carry the paper size for printing.
 */
import { useLayoutEffect } from "react";
import type { FrameSize } from "../../foundations/model/paper/viewports";
import { TextButton } from "../../foundations/views/controls/buttons";
import { renderInPageBody } from "../../foundations/views/controls/pageBody";
import { useStableValue } from "../../foundations/views/controls/stableValue";
import { DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { sheetPaperInches } from "../../sheets/model/sheetBook";
import { sheetPageCaption } from "../../sheets/model/sheetPages";
import { PrintedSheetPage } from "../../sheets/views/canvas/SheetPageDrawing";
import { useEditor } from "../../store/editorStore";
import { canCancel, cancelSheetOutput, sheetSurfaceClass } from "../commands/sheetOutput";
import { type SheetOutput, useShell } from "../services/shellState";
import styles from "./dialogs/projectDialogs.module.css";
import { ErrorBoundary } from "./ErrorBoundary";
import "./SheetExportSurface.css";

/** While sheets are being output: the one that a print of this window shows, and the progress. */
export function SheetExportSurface() {
  const output = useShell((state) => state.sheetOutput);
  // Compared with null, since 0 is the first sheet.
  if (!output || output.shownIndex === null) return null;
  return (
    <>
      <PrintedSurface pageId={output.pageIds[output.shownIndex]} />
      <OutputProgress output={output} shownIndex={output.shownIndex} />
    </>
  );
}

function PrintedSurface({ pageId }: { pageId: string | undefined }) {
  const book = useEditor((state) => state.scene.sheet);
  // The effect in usePrintedPaper compares the size by identity. A new object with each draw would
  // take the page rule out and put it in again, though the paper is the same.
  usePrintedPaper(useStableValue(book ? sheetPaperInches(book) : null));
  // The key gives each sheet a fresh boundary. Without it one failed sheet would leave those after
  // it empty too, as this fallback never calls retry.
  return renderInPageBody(
    <div className={sheetSurfaceClass} aria-hidden="true">
      {/* An empty surface tells the output that the sheet can't be drawn. */}
      <ErrorBoundary key={pageId} fallback={() => null}>
        <PrintedSheetPage pageId={pageId} />
      </ErrorBoundary>
    </div>,
  );
}

const PRINTING_CLASS = "ondrel-sheet-pdf-export";
const PAGE_RULE_ID = "ondrel-sheet-pdf-page";

/** A print of the window has exactly the size of the paper. */
function usePrintedPaper(paper: FrameSize | null): void {
  // A layout effect, so that the size is in force before the browser paints the sheet.
  useLayoutEffect(() => {
    if (!paper) return;
    const { classList, style } = document.documentElement;
    const [width, height] = [`${paper.width}in`, `${paper.height}in`];
    const pageRule = document.getElementById(PAGE_RULE_ID) ?? document.createElement("style");
    pageRule.id = PAGE_RULE_ID;
    // Paper of 36 by 24 inches gives a page size of 36in 24in.
    pageRule.textContent = `@page { size: ${width} ${height}; margin: 0; }`;
    // Appending also moves a rule that is already there to the end of the head, where it wins over
    // earlier page rules of equal weight.
    document.head.append(pageRule);
    classList.add(PRINTING_CLASS);
    style.setProperty("--ondrel-sheet-pdf-w", width);
    style.setProperty("--ondrel-sheet-pdf-h", height);
    // Without this, later prints of the window would keep the size of the sheet.
    return () => {
      classList.remove(PRINTING_CLASS);
      style.removeProperty("--ondrel-sheet-pdf-w");
      style.removeProperty("--ondrel-sheet-pdf-h");
      pageRule.remove();
    };
  }, [paper]);
}

const titles = { pdf: "PDF Sheet Set", print: "Print" };

function OutputProgress({ output, shownIndex }: { output: SheetOutput; shownIndex: number }) {
  const { mode, pageIds } = output;
  const page = useEditor(({ scene }) =>
    scene.sheet?.pages.find(({ id }) => id === pageIds[shownIndex]),
  );
  // The sheet in work already counts: index 2 of 5 reads "Sheet 3 of 5" and fills three fifths of
  // the bar.
  return (
    <DialogCard
      title={titles[mode]}
      message={`Sheet ${shownIndex + 1} of ${pageIds.length}: ${page ? sheetPageCaption(page) : ""}`}
      // A stray click or key must not throw away what has been waited for.
      escapeCancels={false}
      onCancel={() => {}}
      actions={
        <TextButton size="dialog" disabled={!canCancel(output)} onClick={cancelSheetOutput}>
          Cancel
        </TextButton>
      }
    >
      <progress
        className={styles.progress}
        value={shownIndex + 1}
        max={pageIds.length}
        aria-label="Sheets"
      />
    </DialogCard>
  );
}
