import { type PointerEvent, type RefObject, useEffect, useEffectEvent } from "react";
import type { Marquee } from "../../model/canvas/marquee";
import { isUndoKey } from "../../model/editing/keyboard";
import { clamp } from "../../model/geometry/clamp";
import type { MarkupDraft } from "../../model/markup/markupGestures";
import type { UvPoint } from "../../model/scene";
import { dragThreshold } from "./dragThreshold";
import { useKeys } from "./useKeys";
import { useLiveState } from "./useLiveState";

/** Where a gesture's pointer is, and which keys are held. */
export interface GesturePointer {
  at: UvPoint;
  /** Screen pixels for one unit of the drawing */
  scale: number;
  shift: boolean;
  alt: boolean;
}

/** What a gesture's place and keys are read from */
export type HeldPointer = Pick<
  PointerEvent<Element>,
  "clientX" | "clientY" | "shiftKey" | "altKey"
>;

/** What a surface shows while a gesture runs; those that show more have a record of their own. */
export interface GestureFeedback {
  marquee?: Marquee;
  /** What is being drawn */
  draft?: MarkupDraft;
}

/**
 * What a press has taken hold of. Every move is counted from the press, never from the move before:
 * so nothing adds up, and with Shift or snapping let go, the item is under the pointer again.
 */
export interface CanvasGesture<Feedback extends GestureFeedback = GestureFeedback> {
  /** With the same record as before, nothing is drawn anew. */
  // biome-ignore lint/suspicious/noConfusingVoidType: most gestures have nothing to show
  move(pointer: GesturePointer): Feedback | void;
  /** The pointer was released. */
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
  pointerOf: (event: HeldPointer) => GesturePointer;
  /** Open and close the undo step of an edit. */
  beginChange: () => void;
  endChange: () => void;
  /** Takes back what an edit has changed, as if it had never begun. */
  cancelChange: () => void;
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
    const held = keptInSight(event, containerRef.current);
    const feedback = now.gesture.move(pointerOf(held)) ?? {};
    if (now.hasMoved && feedback === now.feedback) return true;
    setRunning({ ...now, feedback, hasMoved: true });
    return true;
  }

  function release(event: PointerEvent<Element>): boolean {
    const now = latest.current;
    if (now?.pointerId !== event.pointerId) return false;
    if (now.hasMoved) end();
    else {
      setRunning(null);
      now.gesture.click?.(event);
    }
    return true;
  }

  function end(): void {
    const now = latest.current;
    setRunning(null);
    if (!now?.hasMoved) return;
    now.gesture.end?.();
    if (now.gesture.isEdit) endChange();
  }

  function putBack(): void {
    const now = latest.current;
    setRunning(null);
    if (now?.hasMoved && now.gesture.isEdit) cancelChange();
  }

  useKeysWhileHeld(running !== null, putBack);
  // What has changed the drawing stays, what was still to be decided at the release is dropped.
  useLostPointer(containerRef, running !== null, running?.gesture.isEdit ? end : putBack);

  return {
    start,
    move,
    release,
    /** As Escape and Undo do. */
    putBack,
    feedback: running?.feedback ?? ({} as Partial<Feedback>),
    isRunning: running !== null,
  };
}

/** A hand that slips off the drawing leaves what it holds at the edge, where it is still seen. */
function keptInSight(event: HeldPointer, container: HTMLElement | null): HeldPointer {
  if (!container) return event;
  const { left, top } = container.getBoundingClientRect();
  return {
    clientX: clamp(event.clientX, left, left + container.clientWidth),
    clientY: clamp(event.clientY, top, top + container.clientHeight),
    shiftKey: event.shiftKey,
    altKey: event.altKey,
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

const modifierKeys: readonly string[] = ["Shift", "Control", "Alt", "AltGraph", "Meta"];

/**
 * While something is held, Escape and Undo mean that alone, and put it back. No other key does
 * anything: a tool or a deletion would take the drawing away from under the hand.
 */
function useKeysWhileHeld(isHeld: boolean, onPutBack: () => void): void {
  useKeys("hand", isHeld, (event) => {
    if (modifierKeys.includes(event.key)) return false;
    if (event.key === "Escape" || isUndoKey(event)) onPutBack();
    return true;
  });
}
