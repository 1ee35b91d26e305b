/*
 * Puts the system's open, save and message dialogs behind the program's own dialog interface. Each
 * call finds the native window of its parent and passes it to Electron if there is one, else it
 * uses the form without a window. Answers shrink to a path or null, or to the index of the chosen
 * button.
 */
import {
  type BrowserWindow,
  dialog,
  type MessageBoxOptions,
  type OpenDialogOptions,
  type SaveDialogOptions,
} from "electron";
import type { DesktopDialogs, DesktopWindow } from "../desktopShell";
import { ElectronWindow } from "./electronWindow";

/** The system's own dialogs, over their window while it is open. */
export const electronDialogs: DesktopDialogs = {
  async openFile(parent, { title, filters }) {
    const window = openWindowOf(parent);
    const options: OpenDialogOptions = { title, filters, properties: ["openFile"] };
    const { canceled, filePaths } = await (window
      ? dialog.showOpenDialog(window, options)
      : dialog.showOpenDialog(options));
    return canceled ? null : (filePaths[0] ?? null);
  },

  async saveFile(parent, { title, defaultPath, filter }) {
    const window = openWindowOf(parent);
    const options: SaveDialogOptions = {
      title,
      defaultPath,
      filters: [filter],
      properties: ["showOverwriteConfirmation"],
    };
    const { canceled, filePath } = await (window
      ? dialog.showSaveDialog(window, options)
      : dialog.showSaveDialog(options));
    // Cancelling and an empty path both end as null, so callers have one case for no file.
    return canceled ? null : filePath || null;
  },

  async message(parent, box) {
    const window = openWindowOf(parent);
    // Windows would draw some of the buttons as links.
    const options: MessageBoxOptions = { ...box, type: "none", noLink: true };
    const { response } = await (window
      ? dialog.showMessageBox(window, options)
      : dialog.showMessageBox(options));
    return response;
  },
};

/**
 * Null when there is no parent, when it is another kind of window, or when it is already gone.
 */
function openWindowOf(parent: DesktopWindow | null): BrowserWindow | null {
  return parent instanceof ElectronWindow && !parent.isGone() ? parent.native : null;
}
