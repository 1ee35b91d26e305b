import type { PointerEvent, RefObject } from "react";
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
import {
  type CanvasGesture,
  type GestureFeedback,
  useCanvasGesture,
} from "../canvas/useCanvasGesture";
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

interface MarkupFeedback extends GestureFeedback {
  draft?: MarkupDraft;
}

/**
 * Draws, moves and reshapes markup on a surface by hand. The surface decides what a press on an
 * item selects; it passes its pointer events on, and each answers true when it was used here.
 */
export function useMarkupGestures(options: MarkupGestureOptions) {
  const { surface, containerRef, pointAt, scale, snaps, onDrag } = options;
  const gesture = useCanvasGesture<MarkupFeedback>({
    containerRef,
    pointerOf: (event) => {
      return { at: pointAt(event), scale, shift: event.shiftKey, alt: event.altKey };
    },
    beginChange: options.beginChange,
    cancelChange: options.cancelChange,
  });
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

  function place(item: PlacedMarkup): void {
    const id = options.onPlace(item);
    if (!id || !isTextBoxAnnotation(item.type)) return;
    beginPlacedText();
    options.onEditText(id);
  }

  /** Where a tool draws. */
  function drawingPointAt(event: { clientX: number; clientY: number }): UvPoint {
    return snapToMarkupGrid(surface, pointAt(event), snaps);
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
    gesture.start(event, draftDrag({ type, from: at, to: at }));
    return true;
  }

  function draftDrag(pressed: MarkupDraft): CanvasGesture<MarkupFeedback> {
    let draft = pressed;
    const finish = () => place(finishMarkupDraft(surface, draft, scale));
    return {
      isEdit: false,
      move({ at, shift }) {
        const to = snapToMarkupGrid(surface, at, snaps && !shift);
        draft = dragMarkupDraft(draft, to, shift);
        return { draft };
      },
      end: finish,
      click: finish,
    };
  }

  /** Takes hold of an item or of one of its handles. */
  function grab(event: PointerPress, id: Id, item: MarkupItem, grip: MarkupGrip): void {
    const drag = holdMarkup(surface, item, { grip, press: pointAt(event) });
    gesture.start(event, {
      isEdit: true,
      move: ({ at, shift }) => onDrag(id, dragMarkup(surface, drag, at, { shift, snaps })),
    });
  }

  function move(event: PointerPress): boolean {
    if (gesture.move(event)) return true;
    if (!draw.sequenceOpen()) return false;
    draw.hover(drawingPointAt(event), event.shiftKey);
    return true;
  }

  return {
    draft: gesture.feedback.draft ?? null,
    isDragging: gesture.isRunning,
    sequence: draw.sequence,
    /** While it is open, every press on the drawing belongs to it, also one on an item. */
    sequenceOpen: draw.sequenceOpen,
    press,
    grab,
    move,
    release: gesture.release,
    /** The page's double click finishes an open path. */
    doubleClick: (event: { clientX: number; clientY: number; shiftKey: boolean }) =>
      draw.doubleClick(drawingPointAt(event), event.shiftKey, clickTolerance),
  };
}
