import {
  hasAnyModifier,
  hasModKey,
  historyStepOf,
  isDeleteKey,
  isDrawingTarget,
  isMacPlatform,
  isModalOpen,
  isTextEntryTarget,
  undoesTyping,
} from "../../foundations/model/editing/keyboard";
import type { EditCommand } from "../../foundations/model/files/bridgeContract";
import { markPasteHandled, pasteHandledRecently } from "../../foundations/services/pasteTargets";
import { focusedTextField, takeBackTyping } from "../../foundations/services/typingRun";
import { editorStore } from "../../store/editorStore";
import { openPrintDialog } from "./exportCommands";
import { openProjectCommand, saveProjectCommand, startNewProject } from "./projectCommands";

type KeyHandler = (event: KeyboardEvent) => void;

/** Keys that change the drawing, whichever pane has the focus. */
export function installEditShortcuts(): () => void {
  const stopKeys = listenForKeys((event) => {
    // A key that an editor has used itself is done with.
    if (!event.defaultPrevented && runEditShortcut(event)) event.preventDefault();
  });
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
  const step = historyStepOf(event);
  if (step === "undo" && store.takeBackToolPick()) return true;
  if (step) {
    store[step]();
    return true;
  }
  if (!hasModKey(event) || event.altKey) return false;

  const key = event.key.toLowerCase();
  if (event.shiftKey) return key === "g" && store.ungroupSelection();
  switch (key) {
    case "a":
      return store.selectAll();
    case "c":
      return store.copySelection();
    case "x":
      return store.cutSelection();
    case "v":
      return pasteByKey();
    case "d":
      return store.duplicatePlanBackgroundPieces();
    case "g":
      return store.groupSelection();
    default:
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
  window.addEventListener("keydown", leaveFieldByKey);
  const stopKeys = listenForKeys((event) => {
    if (event.key !== "Escape" || hasAnyModifier(event)) return;
    event.preventDefault();
    const { setTool, selectPlanBackgroundPieces, clearSelection } = editorStore.getState();
    setTool("select");
    selectPlanBackgroundPieces(null);
    clearSelection();
  });
  return () => {
    stopKeys();
    window.removeEventListener("keydown", leaveFieldByKey);
  };
}

/** For fields that store each letter at once. Those that keep their text to themselves have left. */
function leaveFieldByKey(event: KeyboardEvent): void {
  const field = focusedTextField();
  if (event.defaultPrevented || event.isComposing || isModalOpen()) return;
  // The browser's own Escape empties a search.
  if (!(field instanceof HTMLElement) || field.matches("[type=search]")) return;
  // In a longer text, Enter begins a line.
  const isEnter = event.key === "Enter" && field.matches("input");
  if (event.key !== "Escape" && !isEnter) return;
  if (!isEnter) takeBackTyping();
  field.blur();
}

/** The keys that the desktop's menu has, for the plain web page. */
export function installBrowserFileShortcuts(): () => void {
  const commands: Record<string, () => unknown> = {
    n: startNewProject,
    o: openProjectCommand,
    p: openPrintDialog,
    // The browser's own command would keep the page, not the drawing.
    s: saveProjectCommand,
  };
  return listenForKeys((event) => {
    const command = commands[event.key.toLowerCase()];
    if (!command || !hasModKey(event) || event.shiftKey || event.altKey) return;
    runInstead(event, command);
  });
}

function runInstead(event: KeyboardEvent, command: () => unknown): void {
  event.preventDefault();
  command();
}

/** Text fields and open dialogs keep their keys; a field without typing leaves Undo to the project. */
function listenForKeys(handler: KeyHandler): () => void {
  const listener: KeyHandler = (event) => {
    const isForField = historyStepOf(event) ? undoesTyping : isTextEntryTarget;
    if (!isForField(event.target) && !isModalOpen()) handler(event);
  };
  window.addEventListener("keydown", listener);
  return () => window.removeEventListener("keydown", listener);
}
