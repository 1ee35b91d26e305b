import {
  hasAnyModifier,
  hasModKey,
  isMacPlatform,
  isModalOpen,
  isTextEntryTarget,
} from "../../foundations/model/editing/keyboard";
import { editorStore } from "../../store/editorStore";
import { setTool } from "../services/shellState";
import { openProjectCommand, startNewProject } from "./projectCommands";

type KeyHandler = (event: KeyboardEvent) => void;

/** Keys that change the drawing, whichever pane has the focus. */
export function installEditShortcuts(): () => void {
  return listenForKeys((event) => {
    if (!hasModKey(event) || event.altKey) return;
    const { undo, redo } = editorStore.getState();
    const key = event.key.toLowerCase();
    if (key === "z") runInstead(event, event.shiftKey ? redo : undo);
    else if (key === "y" && !event.shiftKey && !isMacPlatform()) runInstead(event, redo);
  });
}

/** Escape drops what a tool has picked so far, returns to the select tool and selects nothing. */
export function installEscapeKey(): () => void {
  return listenForKeys((event) => {
    if (event.key !== "Escape" || hasAnyModifier(event)) return;
    event.preventDefault();
    setTool("select");
    editorStore.getState().clearSelection();
  });
}

/** The keys that the desktop's menu has, for the plain web page. */
export function installBrowserFileShortcuts(): () => void {
  const commands: Record<string, () => unknown> = { n: startNewProject, o: openProjectCommand };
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

/** Text fields and open dialogs keep their keys. */
function listenForKeys(handler: KeyHandler): () => void {
  const listener: KeyHandler = (event) => {
    if (!isTextEntryTarget(event.target) && !isModalOpen()) handler(event);
  };
  window.addEventListener("keydown", listener);
  return () => window.removeEventListener("keydown", listener);
}
