import { type PointerEvent, type RefObject, useEffect, useEffectEvent } from "react";
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import type { Similarity } from "../../../foundations/model/geometry/paths";
import type { UvPoint } from "../../../foundations/model/scene";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import type { RackDropPreview } from "../../model/racks/rackPlacement";
import type { GuideLine } from "../../model/snapping/boxSnapping";

/** Where a gesture's pointer is, and which keys are held. */
export interface GesturePointer {
  at: UvPoint;
  /** Screen pixels for one inch */
  scale: number;
  shift: boolean;
  alt: boolean;
}

/** What the canvas shows while the gesture runs. */
export interface GestureFeedback {
  guides?: readonly GuideLine[];
  /** Where a dragged rack item would land */
  slot?: RackDropPreview | null;
  /** The angle to which an item is being turned */
  angle?: number;
  marquee?: Marquee;
  background?: BackgroundPreview;
}

/** A plan's background while it is dragged: the project changes only at the release. */
export interface BackgroundPreview {
  /** Plan inches by which the whole background has moved */
  whole?: { du: number; dv: number };
  /** The same for its selected pieces */
  pieces?: { du: number; dv: number };
  /** How the selected pieces are scaled or turned, in units of the page */
  map?: Similarity;
}

/**
 * What a press has taken hold of. Every move is counted from the press, never from the move before:
 * so nothing adds up, and with Shift or snapping let go, the item is under the pointer again.
 */
export interface CanvasGesture {
  // biome-ignore lint/suspicious/noConfusingVoidType: most gestures have nothing to show
  move(pointer: GesturePointer): GestureFeedback | void;
  /** The pointer was released, or Escape was pressed: the drawing stays as the last move left it. */
  end?(): void;
  /** The pointer was released where it was pressed. */
  click?(): void;
  /** It changes the drawing with every move: all moves together are one undo step. */
  isEdit: boolean;
}

interface RunningGesture {
  pointerId: number;
  gesture: CanvasGesture;
  drags: ReturnType<typeof dragThreshold>;
  feedback: GestureFeedback;
  /** False while the press may still turn out to be a click. */
  hasMoved: boolean;
}

/** Runs the one gesture that is under way on a canvas. */
export function useCanvasGesture(
  containerRef: RefObject<HTMLElement | null>,
  pointerOf: (event: PointerEvent<Element>) => GesturePointer,
) {
  const [running, setRunning, latest] = useLiveState<RunningGesture | null>(null);

  function start(event: PointerEvent<Element>, gesture: CanvasGesture): void {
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
    if (!now.hasMoved && now.gesture.isEdit) editorStore.getState().beginChange();
    const feedback = now.gesture.move(pointerOf(event)) ?? {};
    setRunning({ ...now, feedback, hasMoved: true });
    return true;
  }

  /** Also when the system takes the pointer away: no item may stay half dropped. */
  function finish(event: PointerEvent<Element>): boolean {
    const now = latest.current;
    if (now?.pointerId !== event.pointerId) return false;
    end();
    if (!now.hasMoved && event.type === "pointerup") now.gesture.click?.();
    return true;
  }

  function end(): void {
    const now = latest.current;
    setRunning(null);
    if (!now?.hasMoved) return;
    now.gesture.end?.();
    if (now.gesture.isEdit) editorStore.getState().endChange();
  }
  useEscapeKey(running !== null, end);

  return {
    start,
    move,
    finish,
    feedback: running?.feedback ?? noFeedback,
    isRunning: running !== null,
  };
}

const noFeedback: GestureFeedback = {};

function useEscapeKey(enabled: boolean, onEscape: () => void): void {
  const end = useEffectEvent(onEscape);
  useEffect(() => {
    if (!enabled) return;
    const takeKey = (event: KeyboardEvent) => {
      if (event.key === "Escape") end();
    };
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, [enabled]);
}
