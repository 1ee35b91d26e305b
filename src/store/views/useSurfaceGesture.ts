import type { RefObject } from "react";
import {
  type GestureFeedback,
  type GesturePointer,
  type HeldPointer,
  useCanvasGesture,
} from "../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../editorStore";

/** The gestures of a surface that edits the open project: each edit is one undo step of it. */
export function useSurfaceGesture<Feedback extends GestureFeedback = GestureFeedback>(
  containerRef: RefObject<HTMLElement | null>,
  placeOf: (event: HeldPointer) => Pick<GesturePointer, "at" | "scale">,
) {
  const { beginChange, endChange, cancelChange } = editorStore.getState();
  return useCanvasGesture<Feedback>({
    ...{ containerRef, beginChange, endChange, cancelChange },
    pointerOf: (event) => ({ ...placeOf(event), shift: event.shiftKey, alt: event.altKey }),
  });
}
