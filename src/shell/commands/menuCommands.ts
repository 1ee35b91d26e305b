import { isModalOpen } from "../../foundations/model/editing/keyboard";
import type { LeaveState, MenuAction } from "../../foundations/model/files/bridgeContract";
import { settledWithin } from "../../foundations/services/settledWithin";
import { endTyping } from "../../foundations/services/typedText";
import { hasUnsavedEditor, saveUnsavedEditors } from "../../foundations/services/unsavedEditors";
import { editorStore } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import { shellState, showWhatsNew } from "../services/shellState";
import {
  exportElevationDxf,
  exportPlanDxf,
  exportSectionDxf,
  openPrintDialog,
  openSheetPdfDialog,
} from "./exportCommands";
import {
  LONGEST_WAIT_MS,
  openProjectCommand,
  saveProjectAsCommand,
  saveProjectCommand,
  saveUnderWay,
  startNewProject,
} from "./projectCommands";
import { keepUnsavedWork } from "./recoveryCommands";

/** The menu's commands. An action that this page does not know is passed over. */
export function handleMenuAction(action: MenuAction): void {
  // The project must not change under a dialog that still speaks of it.
  if (changesProject.includes(action) && isModalOpen()) return;
  menuCommands[action]?.();
}

const changesProject: readonly MenuAction[] = ["new", "open"];

const menuCommands: Record<MenuAction, () => unknown> = {
  new: startNewProject,
  open: openProjectCommand,
  save: saveProjectCommand,
  saveAs: saveProjectAsCommand,
  exportElevation: exportElevationDxf,
  exportSection: exportSectionDxf,
  exportPlan: exportPlanDxf,
  exportSheetPdf: openSheetPdfDialog,
  printSheet: openPrintDialog,
  whatsNew: () => showWhatsNew(shellState().appInfo?.version),
};

interface LibrarySaving {
  flush: () => Promise<unknown>;
  saveState: () => LeaveState["library"];
}

/** What would be lost if the window closed now, after the writes that are about to end. */
export async function leaveStateForQuit(library: LibrarySaving): Promise<LeaveState> {
  endTyping();
  keepUnsavedWork();
  await settledWithin(LONGEST_WAIT_MS, Promise.allSettled([saveUnderWay(), library.flush()]));
  return { dirty: hasUnsavedWork(), library: library.saveState() };
}

/** In the project, or in an editor that has still to put it there */
export const hasUnsavedWork = () => isDirty(editorStore.getState()) || hasUnsavedEditor();

/** True only when nothing would be lost: the user may have gone on drawing during the save. */
export async function saveForQuit(): Promise<boolean> {
  if (hasUnsavedEditor() && !(await saveUnsavedEditors())) return false;
  return (await saveProjectCommand()) && !hasUnsavedWork();
}
