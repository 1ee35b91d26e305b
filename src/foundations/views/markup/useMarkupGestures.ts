import { type PointerEvent, type RefObject, useEffect, useEffectEvent } from "react";
import {
  annotationToolInfo,
  isDragSizeTool,
  isTextBoxAnnotation,
} from "../../model/markup/annotationTools";
import { clickTolerancePx } from "../../model/markup/drawnPaths";
import {
  dragMarkup,
  dragMarkupDraft,
  finishMarkupDraft,
  holdMarkup,
  type MarkupDraft,
  type MarkupDrag,
  type MarkupGrip,
  type MarkupItem,
  type MarkupPatch,
  type MarkupPlacement,
  placeMarkup,
  snapToMarkupGrid,
} from "../../model/markup/markupGestures";
import type { MarkupSurface } from "../../model/markup/markupSurfaces";
import type { Annotation, Id, UvPoint } from "../../model/scene";
import { beginPlacedText } from "../../services/typingRun";
import { dragThreshold } from "../canvas/dragThreshold";
import { useLiveState } from "../canvas/useLiveState";
import { useAnnotationDraw } from "./useAnnotationDraw";

/** A new item: its place, and of a callout also its leader. */
export type PlacedMarkup = MarkupPlacement &
  Pick<Annotation, "leaderEnd" | "leaderAttach" | "leaderCap">;

interface MarkupGestureOptions {
  surface: MarkupSurface;
  /** Keeps the pointer while it drags. */
  containerRef: RefObject<HTMLElement | null>;
  /** The tool in hand, of whatever kind. */
  tool: string;
  snaps: boolean;
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
  /** Screen pixels for one unit of the drawing. */
  scale: number;
  /** Answers the id of the new item, if it became one. */
  onPlace: (item: PlacedMarkup) => Id | null;
  /** Opens the text of an item where it stands: what is typed after placing a text is meant for it. */
  onEditText: (id: Id) => void;
  /** Opens the undo step of a drag. The store closes it when the pointer is released. */
  beginChange: () => void;
  /** Escape: takes back what the drag has changed. */
  cancelChange: () => void;
  onDrag: (id: Id, patch: MarkupPatch) => void;
}

type PointerPress = PointerEvent<Element>;

type MarkupGesture = { pointerId: number } & (
  | { kind: "draft"; draft: MarkupDraft }
  /** An item is held, and moves once the pointer has left the place of the press. */
  | { kind: "hold"; id: Id; drag: MarkupDrag; drags: ReturnType<typeof dragThreshold> }
  | { kind: "drag"; id: Id; drag: MarkupDrag }
);

/**
 * Draws, moves and reshapes markup on a surface by hand. The surface decides what a press on an
 * item selects; it passes its pointer events on, and each answers true when it was used here.
 */
export function useMarkupGestures(options: MarkupGestureOptions) {
  const { surface, containerRef, pointAt, scale, snaps, onDrag } = options;
  const [gesture, setGesture, latest] = useLiveState<MarkupGesture | null>(null);
  const draw = useAnnotationDraw({
    tool: options.tool,
    calloutSize: surface.clickedSize("callout"),
    commit: {
      path: (type, box) => place({ type, ...box }),
      arc: (box) => place({ type: "arc", ...box }),
      callout: (box) => place({ type: "callout", leaderCap: "arrow", ...box }),
    },
  });
  const clickTolerance = clickTolerancePx / Math.max(scale, 0.05);
  useEscape(gesture !== null, cancel);
  useLostPointer(containerRef, gesture !== null, () => setGesture(null));

  function place(item: PlacedMarkup): void {
    const id = options.onPlace(item);
    if (!id || !isTextBoxAnnotation(item.type)) return;
    beginPlacedText();
    options.onEditText(id);
  }

  /** Where a tool draws. */
  function drawingPointAt(event: { clientX: number; clientY: number }, snapsHere = snaps): UvPoint {
    return snapToMarkupGrid(surface, pointAt(event), snapsHere);
  }

  /** A press on the drawing that no item took. */
  function press(event: PointerPress): boolean {
    const tool = draw.drawTool(options.tool);
    if (!tool) return false;
    event.preventDefault();
    const at = drawingPointAt(event);
    if (draw.click(tool, at, event, clickTolerance)) return true;
    const { type } = annotationToolInfo(tool);
    if (!isDragSizeTool(tool)) {
      place(placeMarkup(surface, type, at));
      return true;
    }
    keepPointer(event);
    const draft = { type, from: at, to: at };
    setGesture({ kind: "draft", pointerId: event.pointerId, draft });
    return true;
  }

  /** Takes hold of an item or of one of its handles. */
  function grab(event: PointerPress, id: Id, item: MarkupItem, grip: MarkupGrip): void {
    event.stopPropagation();
    keepPointer(event);
    const drag = holdMarkup(surface, item, { grip, press: pointAt(event) });
    const drags = dragThreshold(event);
    setGesture({ kind: "hold", pointerId: event.pointerId, id, drag, drags });
  }

  function keepPointer({ pointerId }: PointerPress): void {
    containerRef.current?.setPointerCapture(pointerId);
  }

  function move(event: PointerPress): boolean {
    const running = latest.current;
    const keys = { shift: event.shiftKey, snaps };
    if (running?.pointerId !== event.pointerId) {
      if (!draw.sequenceOpen()) return false;
      draw.hover(drawingPointAt(event), keys.shift);
      return true;
    }
    if (running.kind === "draft") {
      const to = drawingPointAt(event, snaps && !keys.shift);
      setGesture({ ...running, draft: dragMarkupDraft(running.draft, to, keys.shift) });
      return true;
    }
    const { id, drag } = running;
    if (running.kind === "hold") {
      if (!running.drags(event)) return true;
      options.beginChange();
      setGesture({ kind: "drag", pointerId: running.pointerId, id, drag });
    }
    onDrag(id, dragMarkup(surface, drag, pointAt(event), keys));
    return true;
  }

  function release(event: PointerPress): boolean {
    const running = latest.current;
    if (running?.pointerId !== event.pointerId) return false;
    setGesture(null);
    if (running.kind === "draft") place(finishMarkupDraft(surface, running.draft, scale));
    return true;
  }

  /** Drops what is being drawn, and puts a dragged item back. */
  function cancel(): void {
    const running = latest.current;
    setGesture(null);
    draw.cancel();
    if (running?.kind === "drag") options.cancelChange();
  }

  return {
    draft: gesture?.kind === "draft" ? gesture.draft : null,
    isDragging: gesture?.kind === "drag",
    sequence: draw.sequence,
    /** While it is open, every press on the drawing belongs to it, also one on an item. */
    sequenceOpen: draw.sequenceOpen,
    press,
    grab,
    move,
    release,
    cancel,
    /** The page's double click finishes an open path. */
    doubleClick: (event: { clientX: number; clientY: number; shiftKey: boolean }) =>
      draw.doubleClick(drawingPointAt(event), event.shiftKey, clickTolerance),
  };
}

/** The system took the pointer away: without this, the next move would go on with the drag. */
function useLostPointer(
  containerRef: RefObject<HTMLElement | null>,
  enabled: boolean,
  onLost: () => void,
): void {
  const end = useEffectEvent(onLost);
  useEffect(() => {
    const container = containerRef.current;
    if (!container || !enabled) return;
    const takeLoss = () => end();
    container.addEventListener("lostpointercapture", takeLoss);
    return () => container.removeEventListener("lostpointercapture", takeLoss);
  }, [containerRef, enabled]);
}

function useEscape(enabled: boolean, onEscape: () => void): void {
  const cancel = useEffectEvent(onEscape);
  useEffect(() => {
    if (!enabled) return;
    const takeKey = (event: KeyboardEvent) => {
      if (event.key === "Escape") cancel();
    };
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, [enabled]);
}
