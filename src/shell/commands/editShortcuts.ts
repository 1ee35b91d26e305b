import {
  commandOf,
  hasAnyModifier,
  isDeleteKey,
  isDrawingTarget,
  isMacPlatform,
  isModalOpen,
  isTextEntryTarget,
} from "../../foundations/model/editing/keyboard";
import type { EditCommand } from "../../foundations/model/files/bridgeContract";
import { takeKeys } from "../../foundations/services/keyTurns";
import { markPasteHandled, pasteHandledRecently } from "../../foundations/services/pasteTargets";
import { focusedTextField, takeBackTyping } from "../../foundations/services/typingRun";
import { editorStore } from "../../store/editorStore";
import { openPrintDialog } from "./exportCommands";
import { openProjectCommand, saveProjectCommand, startNewProject } from "./projectCommands";

/** Keys that change the drawing, whichever pane has the focus. */
export function installEditShortcuts(): () => void {
  const stopKeys = takeKeys("window", runEditShortcut);
  window.addEventListener("copy", copyFromMenu);
  window.addEventListener("cut", copyFromMenu);
  window.addEventListener("paste", pasteFromMenu);
  window.addEventListener("beforeinput", keepUndoInField, true);
  return () => {
    stopKeys();
    window.removeEventListener("beforeinput", keepUndoInField, true);
    window.removeEventListener("copy", copyFromMenu);
    window.removeEventListener("cut", copyFromMenu);
    window.removeEventListener("paste", pasteFromMenu);
  };
}

/**
 * The browser has one history for all text fields. Once the focused one has nothing to undo, it
 * would go on in fields that the user has left, or that lie behind a dialog.
 */
function keepUndoInField(event: InputEvent): void {
  const isHistory = event.inputType === "historyUndo" || event.inputType === "historyRedo";
  if (isHistory && event.target !== document.activeElement) event.preventDefault();
}

/** False when the key keeps its usual meaning: it names no command, or there was nothing to do. */
function runEditShortcut(event: KeyboardEvent): boolean {
  const store = editorStore.getState();
  if (isDeleteKey(event)) {
    if (!isDrawingTarget(event.target)) return false;
    return store.takeBackToolPick() || store.deleteSelection() !== false;
  }
  switch (commandOf(event)) {
    case "undo":
      if (!store.takeBackToolPick()) store.undo();
      return true;
    case "redo":
      store.redo();
      return true;
    case "selectAll":
      return store.selectAll();
    case "copy":
      return store.copySelection();
    case "cut":
      return store.cutSelection();
    case "paste":
      return pasteByKey();
    case "duplicate":
      return store.duplicatePlanBackgroundPieces();
    case "group":
      return store.groupSelection();
    case "ungroup":
      return store.ungroupSelection();
    case "new":
    case "open":
    case "print":
    case "save":
    case null:
      return false;
  }
}

function pasteByKey(): boolean {
  const pasted = editorStore.getState().pasteClipboard();
  if (pasted) markPasteHandled();
  return pasted;
}

/** A command of the desktop's menu. False: it is left to the focused text field. */
export function runEditCommand(command: EditCommand): boolean {
  return pressModKey(command === "selectAll" ? "a" : "z", command === "redo");
}

/** The events of these names come from the menu, and also after a key that had nothing to do. */
function copyFromMenu(event: ClipboardEvent): void {
  if (event.defaultPrevented || isTextEntryTarget(event.target)) return;
  if (pressModKey(event.type === "cut" ? "x" : "c")) event.preventDefault();
}

/**
 * Does what a key does, whichever editor has the focus: most have commands of their own on it.
 * Returns whether one of them took it.
 */
function pressModKey(key: string, shiftKey = false): boolean {
  const mod = isMacPlatform() ? { metaKey: true } : { ctrlKey: true };
  const press = { key, shiftKey, ...mod, bubbles: true, cancelable: true };
  const focused = document.activeElement ?? document.body;
  return !focused.dispatchEvent(new KeyboardEvent("keydown", press));
}

/** The paste event comes from the menu, and also right after the key has pasted. */
function pasteFromMenu(event: ClipboardEvent): void {
  if (event.defaultPrevented || isTextEntryTarget(event.target)) return;
  if (pasteHandledRecently()) event.preventDefault();
  else if (!isModalOpen() && editorStore.getState().pasteClipboard()) event.preventDefault();
}

/**
 * Escape ends what is under way, takes the select tool in hand and selects nothing. In a text field
 * it takes back what was typed, and leaves the field; Enter leaves it with what was typed.
 */
export function installEscapeKey(): () => void {
  const stopFields = takeKeys("field", leaveFieldByKey);
  const stopKeys = takeKeys("window", (event) => {
    if (event.key !== "Escape" || hasAnyModifier(event)) return false;
    const { setTool, selectPlanBackgroundPieces, clearSelection } = editorStore.getState();
    setTool("select");
    selectPlanBackgroundPieces(null);
    clearSelection();
    return true;
  });
  return () => {
    stopKeys();
    stopFields();
  };
}

/** For fields that store each letter at once. Those that keep their text to themselves have left. */
function leaveFieldByKey(event: KeyboardEvent): boolean {
  const field = focusedTextField();
  if (event.isComposing || isModalOpen()) return false;
  // The browser's own Escape empties a search.
  if (!(field instanceof HTMLElement) || field.matches("[type=search]")) return false;
  // In a longer text, Enter begins a line.
  const isEnter = event.key === "Enter" && field.matches("input");
  if (event.key !== "Escape" && !isEnter) return false;
  if (!isEnter) takeBackTyping();
  field.blur();
  // The browser's own use of Enter, such as to pick an offered text, goes on.
  return false;
}

/** The keys that the desktop's menu has, for the plain web page. */
export function installBrowserFileShortcuts(): () => void {
  return takeKeys("window", (event) => {
    switch (commandOf(event)) {
      case "new":
        void startNewProject();
        return true;
      case "open":
        void openProjectCommand();
        return true;
      case "print":
        openPrintDialog();
        return true;
      // The browser's own command would keep the page, not the drawing.
      case "save":
        void saveProjectCommand();
        return true;
      case "undo":
      case "redo":
      case "selectAll":
      case "copy":
      case "cut":
      case "paste":
      case "duplicate":
      case "group":
      case "ungroup":
      case null:
        return false;
    }
  });
}
