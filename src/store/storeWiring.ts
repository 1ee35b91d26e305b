import { resetTypingCoalescing, setEditHistory } from "../foundations/services/typingRun";
import { editorStore } from "./editorStore";
import { saveStandardSheetNow } from "./services/delayedSaves";
import { sceneRevision } from "./services/sceneRevisions";

/** Connects the store with the rest of the page. Runs once, before the first view is drawn. */
export function installStoreWiring(): void {
  setEditHistory({
    revision: () => sceneRevision(editorStore.getState().scene),
    undo: () => editorStore.getState().undo(),
  });

  if (typeof window === "undefined") return;
  const { endChange } = editorStore.getState();
  // A drag may end outside the drawing on which it began.
  window.addEventListener("pointerup", endChange);
  window.addEventListener("pointercancel", endChange);
  window.addEventListener("focusout", resetTypingCoalescing, { capture: true });
  window.addEventListener("pagehide", saveStandardSheetNow);
}
