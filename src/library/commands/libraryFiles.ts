/*
 * Runs library import and export for the user interface and reports how each ended. The transfer
 * service does the parsing and building of library text; the code here supplies the question about
 * duplicates, picks the way a file is saved and chooses between a passing message in the editor
 * store and a notice that is awaited. An export the user cancels is reported by neither.
 */
import { errorText } from "../../foundations/model/text/errorText";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { downloadTextFile } from "../../foundations/services/pageFiles";
import { askChoice, showNotice } from "../../foundations/services/questions";
import { editorStore } from "../../store/editorStore";
import type { LibraryItem, LibraryKind } from "../model/libraryFile";
import {
  type DuplicateChoice,
  type DuplicateQuestion,
  duplicateQuestionText,
  exportUserLibrary,
  importLibrary,
  type LibraryExportFile,
} from "../services/libraryTransfer";

/**
 * Library files as menus and dialogs read and write them. What came of it stands in `userMessage`;
 * a failure waits until the user has read it.
 */

export async function importLibraryFile(file: File, shown: LibraryKind): Promise<void> {
  // The importer calls askAboutDuplicate back while it works, so this await can span several
  // dialogs.
  const { ok, message } = await importLibrary(await file.text(), askAboutDuplicate, { shown });
  if (ok) say(message);
  else await showNotice({ title: "Import", message });
}

const answersForAll = [
  { id: "skip-all", label: "Skip all remaining matches" },
  { id: "replace-all", label: "Replace all remaining matches" },
];

/**
 * The answers for all remaining matches are offered only while more questions follow: at index 2
 * of 3 they appear, at 3 of 3 they do not. Dismissing counts as cancel, whereas the default is no,
 * so neither replaces anything by accident.
 */
async function askAboutDuplicate(question: DuplicateQuestion): Promise<DuplicateChoice> {
  const answer = await askChoice({
    title: duplicateQuestionText(question),
    choices: [
      { id: "cancel", label: "Cancel" },
      ...(question.index < question.total ? answersForAll : []),
      { id: "no", label: "No" },
      { id: "yes", label: "Yes", primary: true },
    ],
    defaultChoice: "no",
    cancelChoice: "cancel",
  });
  // The cast hides mismatches from the compiler, so each choice id above must stay a member of
  // DuplicateChoice.
  return answer as DuplicateChoice;
}

export async function exportLibraryItems(
  kind: LibraryKind,
  items: readonly LibraryItem[],
): Promise<void> {
  // An empty selection ends here, before any file is built or any save dialog opens.
  if (items.length === 0) {
    say("Choose a manufacturer or a category.");
    return;
  }
  const title = kind === "schematic-products" ? "Export devices" : "Export parts";
  try {
    // Building the export sits inside the try as well, so an error there ends in the same notice
    // as a failed save.
    const isSaved = await saveExport(exportUserLibrary(kind, items), title);
    if (isSaved) say("Exported the library.");
  } catch (error) {
    const message = errorText(error, "Could not export the library.");
    await showNotice({ title: "Export", message });
  }
}

/** False when the user has changed his mind. */
async function saveExport({ filename, text }: LibraryExportFile, title: string): Promise<boolean> {
  const bridge = desktopBridge();
  // Without the desktop bridge the browser downloads the file. That path reports no cancellation,
  // so it counts as saved.
  if (!bridge) {
    downloadTextFile(filename, text, "application/json");
    return true;
  }
  const reply = await bridge.exportLibrary({ content: text, defaultPath: filename, title });
  // Turns a failed reply into an exception, which exportLibraryItems catches and shows; a
  // cancelled dialog or a missing path is no error and gives false.
  if (!reply.ok) throw new Error(reply.error);
  return !reply.canceled && reply.path !== null;
}

function say(userMessage: string): void {
  editorStore.setState({ userMessage });
}
