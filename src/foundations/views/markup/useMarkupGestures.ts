import { type PointerEvent, useRef } from "react";
import {
  annotationToolInfo,
  isAnnotationTool,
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
import { isDoubleClick } from "../../services/doubleClicks";
import { beginPlacedText } from "../../services/typingRun";
import type { CanvasGesture, GesturePointer } from "../canvas/useCanvasGesture";
import { useAnnotationDraw } from "./useAnnotationDraw";

/** A new item: its place, and of a callout also its leader. */
export type PlacedMarkup = MarkupPlacement &
  Pick<Annotation, "leaderEnd" | "leaderAttach" | "leaderCap">;

type PointerPress = PointerEvent<Element>;

interface HeldMarkup {
  id: Id;
  item: MarkupItem;
  grip: MarkupGrip;
  /** It was released where it was pressed. */
  click?: (() => void) | undefined;
}

interface MarkupGestureOptions {
  surface: MarkupSurface;
  /** The tool in hand, of whatever kind. */
  tool: string;
  snaps: boolean;
  pointAt: (event: { clientX: number; clientY: number }) => UvPoint;
  /** Screen pixels for one unit of the drawing. */
  scale: number;
  /** Starts a gesture of the surface. */
  start: (event: PointerPress, gesture: CanvasGesture) => void;
  /** Answers the id of the new item, if it became one. */
  onPlace: (item: PlacedMarkup) => Id | null;
  /** Opens the text of an item where it stands: what is typed after placing a text is meant for it. */
  onEditText: (id: Id) => void;
  onDrag: (id: Id, patch: MarkupPatch) => void;
}

/**
 * Draws, moves and reshapes markup on a surface by hand. The surface decides what a press on an
 * item selects, and passes on the presses that are for the tool in hand.
 */
export function useMarkupGestures(options: MarkupGestureOptions) {
  const { surface, pointAt, scale, snaps, start, onDrag } = options;
  const draw = useAnnotationDraw({
    tool: options.tool,
    calloutSize: surface.clickedSize("callout"),
    commit: place,
  });
  const clickTolerance = clickTolerancePx / Math.max(scale, 0.05);
  const isToolInHand = isAnnotationTool(options.tool);
  /** The last press on a text: a click there draws nothing, as it may be the first of two that open it. */
  const textPress = useRef<{ at: number; textId: Id; isSecond: boolean }>(null);

  function place(item: PlacedMarkup): void {
    const id = options.onPlace(item);
    if (!id || !isTextBoxAnnotation(item.type)) return;
    beginPlacedText();
    options.onEditText(id);
  }

  /**
   * Whether a press on a text is for the tool in hand; no other item gets any. The text tool opens the
   * text, and so does a double click.
   */
  function drawsOver(event: PointerPress, textId: Id): boolean {
    const { tool } = options;
    if (!isToolInHand || tool === "annText") return false;
    if (isDragSizeTool(tool)) {
      const isSecond = isDoubleClick(event, textId);
      textPress.current = { at: event.timeStamp, textId, isSecond };
    }
    return true;
  }

  /** Where a tool draws. */
  function drawingPointAt(event: { clientX: number; clientY: number }): UvPoint {
    return snapToMarkupGrid(surface, pointAt(event), snaps);
  }

  /** A press on the drawing that no item took; true when it was used here. */
  function press(event: PointerPress): boolean {
    const tool = draw.drawTool(options.tool);
    if (!tool) return false;
    event.preventDefault();
    const at = drawingPointAt(event);
    const pointer = pointAt(event);
    if (draw.click(tool, at, { press: event, pointer, tolerance: clickTolerance })) return true;
    const { type } = annotationToolInfo(tool);
    if (!isDragSizeTool(tool)) {
      place(placeMarkup(surface, type, at));
      return true;
    }
    const onText = textPress.current?.at === event.timeStamp ? textPress.current : null;
    const drag = draftDrag({ type, from: at, to: at });
    const clickText = () => onText?.isSecond && options.onEditText(onText.textId);
    start(event, { ...drag, click: onText ? clickText : drag.end });
    return true;
  }

  function draftDrag(pressed: MarkupDraft): CanvasGesture {
    let draft = pressed;
    return {
      isEdit: false,
      move({ at, shift }) {
        const to = snapToMarkupGrid(surface, at, snaps && !shift);
        draft = dragMarkupDraft(draft, to, shift);
        return { draft };
      },
      end: () => place(finishMarkupDraft(surface, draft, scale)),
    };
  }

  /** Takes hold of an item or of one of its handles, whose point goes where `placeOf` says. */
  function grab(
    event: PointerPress,
    { id, item, grip, click }: HeldMarkup,
    placeOf = ({ at }: GesturePointer) => at,
  ): void {
    const drag = holdMarkup(surface, item, { grip, press: pointAt(event) });
    start(event, {
      isEdit: true,
      move(pointer) {
        const catchPlace = (at: UvPoint) => placeOf({ ...pointer, at });
        const manner = { shift: pointer.shift, snaps, catchPlace };
        onDrag(id, dragMarkup(surface, drag, pointer.at, manner));
      },
      click,
    });
  }

  return {
    isToolInHand,
    sequence: draw.sequence,
    drawsOver,
    press,
    grab,
    /** Shows where the next click of an open sequence would land. */
    hover(event: PointerPress): boolean {
      if (!draw.sequenceOpen()) return false;
      draw.hover(drawingPointAt(event), event.shiftKey);
      return true;
    },
    /** The page's double click finishes an open path. */
    doubleClick: draw.finish,
  };
}
