import { type PointerEvent, type RefObject, useEffect, useEffectEvent } from "react";
import type { Marquee } from "../../model/canvas/marquee";
import { isUndoKey } from "../../model/editing/keyboard";
import type { UvPoint } from "../../model/scene";
import { dragThreshold } from "./dragThreshold";
import { useLiveState } from "./useLiveState";

/** Where a gesture's pointer is, and which keys are held. */
export interface GesturePointer {
  at: UvPoint;
  /** Screen pixels for one unit of the drawing */
  scale: number;
  shift: boolean;
  alt: boolean;
}

/** What a surface shows while a gesture runs; those that show more have a record of their own. */
export interface GestureFeedback {
  marquee?: Marquee;
}

/**
 * What a press has taken hold of. Every move is counted from the press, never from the move before:
 * so nothing adds up, and with Shift or snapping let go, the item is under the pointer again.
 */
export interface CanvasGesture<Feedback extends GestureFeedback = GestureFeedback> {
  /** With the same record as before, nothing is drawn anew. */
  // biome-ignore lint/suspicious/noConfusingVoidType: most gestures have nothing to show
  move(pointer: GesturePointer): Feedback | void;
  /** The pointer was released; after Escape only for edits, which then stay as they are. */
  end?(): void;
  /** The pointer was released where it was pressed. */
  click?(release: PointerEvent<Element>): void;
  /** It changes the drawing with every move: all moves together are one undo step. */
  isEdit: boolean;
}

interface RunningGesture<Feedback extends GestureFeedback> {
  pointerId: number;
  gesture: CanvasGesture<Feedback>;
  drags: ReturnType<typeof dragThreshold>;
  feedback: Partial<Feedback>;
  /** False while the press may still turn out to be a click. */
  hasMoved: boolean;
}

interface CanvasGestureOptions {
  /** Keeps the pointer while a gesture runs. */
  containerRef: RefObject<HTMLElement | null>;
  pointerOf: (event: PointerEvent<Element>) => GesturePointer;
  /** Open and close the undo step of an edit; the store also closes its own at every release. */
  beginChange: () => void;
  endChange?: () => void;
  /** Escape takes back what an edit has changed; without this, it ends the edit where it is. */
  cancelChange?: () => void;
}

/** Runs the one gesture that is under way on a surface. */
export function useCanvasGesture<Feedback extends GestureFeedback = GestureFeedback>({
  containerRef,
  pointerOf,
  beginChange,
  endChange,
  cancelChange,
}: CanvasGestureOptions) {
  const [running, setRunning, latest] = useLiveState<RunningGesture<Feedback> | null>(null);

  function start(event: PointerEvent<Element>, gesture: CanvasGesture<Feedback>): void {
    event.stopPropagation();
    const { pointerId } = event;
    containerRef.current?.setPointerCapture(pointerId);
    const drags = dragThreshold(event);
    setRunning({ pointerId, gesture, drags, feedback: {}, hasMoved: false });
  }

  function move(event: PointerEvent<Element>): boolean {
    const now = latest.current;
    if (now?.pointerId !== event.pointerId) return false;
    if (!now.drags(event)) return true;
    if (!now.hasMoved && now.gesture.isEdit) beginChange();
    const feedback = now.gesture.move(pointerOf(event)) ?? {};
    if (now.hasMoved && feedback === now.feedback) return true;
    setRunning({ ...now, feedback, hasMoved: true });
    return true;
  }

  function release(event: PointerEvent<Element>): boolean {
    const now = latest.current;
    if (now?.pointerId !== event.pointerId) return false;
    end(true);
    if (!now.hasMoved) now.gesture.click?.(event);
    return true;
  }

  /** What is still to be decided at the release is dropped; what has changed the drawing stays. */
  function cancel(): void {
    end(latest.current?.gesture.isEdit ?? false);
  }

  function end(isWanted: boolean): void {
    const now = latest.current;
    setRunning(null);
    if (!now?.hasMoved || !isWanted) return;
    now.gesture.end?.();
    if (now.gesture.isEdit) endChange?.();
  }

  function takeEscape(): void {
    const now = latest.current;
    if (!cancelChange || !now?.gesture.isEdit) {
      cancel();
      return;
    }
    setRunning(null);
    if (now.hasMoved) cancelChange();
  }
  useDropKeys(running && (running.gesture.isEdit ? "edit" : "undecided"), takeEscape);
  useLostPointer(containerRef, running !== null, cancel);

  return {
    start,
    move,
    release,
    cancel,
    feedback: running?.feedback ?? ({} as Partial<Feedback>),
    isRunning: running !== null,
  };
}

/** The system took the pointer away: without this, the next move would go on with the drag. */
function useLostPointer(
  containerRef: RefObject<HTMLElement | null>,
  isRunning: boolean,
  onLost: () => void,
): void {
  const end = useEffectEvent(onLost);
  useEffect(() => {
    const container = containerRef.current;
    if (!container || !isRunning) return;
    const takeLoss = () => end();
    container.addEventListener("lostpointercapture", takeLoss);
    return () => container.removeEventListener("lostpointercapture", takeLoss);
  }, [containerRef, isRunning]);
}

/**
 * Escape ends a gesture. Undo ends one that has changed nothing yet: it would take back the edit
 * before, which the user doesn't mean.
 */
function useDropKeys(running: "edit" | "undecided" | null, onDrop: () => void): void {
  const drop = useEffectEvent(onDrop);
  useEffect(() => {
    if (!running) return;
    const takeEscape = (event: KeyboardEvent) => {
      if (event.key === "Escape") drop();
    };
    const takeUndo = (event: KeyboardEvent) => {
      if (running === "edit" || !isUndoKey(event)) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      drop();
    };
    window.addEventListener("keydown", takeEscape);
    // Before the commands of the window.
    window.addEventListener("keydown", takeUndo, true);
    return () => {
      window.removeEventListener("keydown", takeEscape);
      window.removeEventListener("keydown", takeUndo, true);
    };
  }, [running]);
}
