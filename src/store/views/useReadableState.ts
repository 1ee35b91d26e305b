import { useStore } from "zustand";
import { createStore } from "zustand/vanilla";
import { type EditorStore, editorStore } from "../editorStore";

/** Nobody reads numbers that change faster than that. */
const READABLE_MS = 100;

/** The editor's state; while something is dragged, it is brought up to date only so often. */
const readable = createStore<EditorStore>()(() => editorStore.getState());
let shownAt = 0;
let pause: ReturnType<typeof setTimeout> | undefined;

function showLatest(): void {
  shownAt = performance.now();
  readable.setState(editorStore.getState(), true);
}

editorStore.subscribe(({ isDragging }) => {
  clearTimeout(pause);
  const isDue = performance.now() - shownAt >= READABLE_MS;
  if (isDue || !isDragging || !readable.getState().isDragging) showLatest();
  else pause = setTimeout(showLatest, READABLE_MS);
});

/**
 * As `useEditor`, for what stands beside the drawing on which something is dragged, such as its
 * coordinates: to follow every step takes the browser nearly as long as to draw the step itself.
 */
export function useReadableState<T>(select: (state: EditorStore) => T): T {
  return useStore(readable, select);
}
