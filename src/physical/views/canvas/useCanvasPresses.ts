import {
  type DragEvent,
  type MouseEvent,
  type PointerEvent,
  type RefObject,
  useRef,
  useState,
} from "react";
import { partMime } from "../../../foundations/model/editing/dragTypes";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import type { Id, Point, UvPoint } from "../../../foundations/model/scene";
import { acceptDrops } from "../../../foundations/views/canvas/acceptDrops";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore, useEditor } from "../../../store/editorStore";
import { useSurfaceGesture } from "../../../store/views/useSurfaceGesture";
import { spotInRoom } from "../../model/plans/planPaper";
import { powerWireSource } from "../../model/racks/rackPower";
import { straightWallEnd } from "../../model/wallTags/wallTagGeometry";
import { usePointPicking } from "../measuring/usePointPicking";
import {
  pickTextPiece,
  piecesInMarquee,
  pressBackground,
  useEditedBackground,
} from "./backgroundGestures";
import { itemAroundPoint, PICK_PX, slightItemNear } from "./canvasItems";
import { useCanvasMarkup } from "./canvasMarkup";
import type { OpenEditor } from "./InPlaceEditors";
import { marqueeDrag } from "./marqueeDrag";
import type { PageFeedback } from "./pageGestures";
import { type PressedCanvas, pressedByTool, pressHandlers } from "./pressHandlers";
import type { CanvasPage } from "./useCanvasPage";
import type { CanvasView } from "./useCanvasView";

interface CanvasPressOptions {
  page: CanvasPage;
  looking: CanvasView;
  containerRef: RefObject<HTMLElement | null>;
  onOpen: (editor: OpenEditor) => void;
}

/**
 * Leads every pointer event of a canvas to the one that it is for: the measuring tools first, then
 * what is drawn under the pointer, then the other tools, the plan's background and the marquee.
 */
export function useCanvasPresses({ page, looking, containerRef, onOpen }: CanvasPressOptions) {
  const { shapes } = page;
  const { transform, pointAt } = looking;
  const { scale } = transform;
  const tool = useEditor((state) => state.tool);
  const background = useEditedBackground(page);
  const gesture = useSurfaceGesture<PageFeedback>(containerRef, (event) => {
    return { at: pointAt(event), scale };
  });
  const picking = usePointPicking({ page, tool, scale, pointAt });
  const markup = useCanvasMarkup({
    ...{ page, tool, pointAt, scale },
    start: gesture.start,
    snappedPlace: ({ at, shift, alt }) =>
      shift ? at : picking.dragCorner(at, { shiftKey: shift, altKey: alt }),
    hasVectorPage: background?.vector != null,
    onOpen,
  });
  const wallTag = useWallTagCursor(page, { ...picking, pointAt });
  /** The display or panel under the pointer that takes a press inside its frame */
  const [hoveredFace, setHoveredFace] = useLiveState<Id | null>(null);
  const hasTool = markup.isToolInHand || picking.isPicking;
  const picksPlaces = usePicksPlaces(page);
  /** Tells whether the last press on the bare canvas became a drag. */
  const drags = useRef<ReturnType<typeof dragThreshold>>(null);

  const canvas: PressedCanvas = {
    page,
    scale,
    pointAt,
    start: gesture.start,
    markup,
    editText: (id) => onOpen({ kind: "text", id }),
    editLength: (id) => onOpen({ kind: "length", id }),
  };
  const itemPresses = pressHandlers(canvas);

  /** A point that is measured, or a place on the plan, is meant whatever lies under it. */
  function pressBeforeItems(event: PointerEvent<Element>): void {
    if (!picking.press(event)) {
      if (!picksOnPlan(page, tool)) return;
      const marksWall = editorStore.getState().tool === "wallTag";
      const snapped = () => picking.dragCorner(pointAt(event), event);
      pressedByTool(marksWall ? { ...canvas, pointAt: snapped } : canvas, event);
    }
    event.stopPropagation();
  }

  function pressCanvas(event: PointerEvent<Element>): void {
    drags.current = dragThreshold(event);
    const at = pointAt(event);
    const item = markup.isToolInHand
      ? null
      : (slightItemNear(page, { at, reach: PICK_PX / scale }) ?? itemAroundPoint(shapes, at));
    if (item && itemPresses.onComponentPointerDown(item, event)) return;
    if (pressedByTool(canvas, event) || markup.press(event)) return;
    const taken = background && pressBackground(event, { page, background, transform, at });
    if (taken === "selected") return;
    gesture.start(event, taken ?? startMarquee(event, at));
  }

  /** A press beside everything selects nothing, unless a key says that more is to come. */
  function startMarquee(event: PointerEvent<Element>, at: UvPoint) {
    const isAdditive = isToggleSelectKey(event);
    if (!isAdditive) {
      const { select, selectPlanWallTag } = editorStore.getState();
      select(null);
      selectPlanWallTag(null);
    }
    return marqueeDrag(page, { at, isAdditive }, (frame) => piecesInMarquee(background, frame));
  }

  function movePointer(event: PointerEvent<Element>): void {
    const isTaken = gesture.move(event) || markup.hover(event) || picking.hover(event);
    if (!isTaken) wallTag.follow(event);
    const isBare =
      !isTaken &&
      !hasTool &&
      (event.target as Element).closest("[cursor]:not([cursor=default])") === null;
    setHoveredFace(isBare ? itemAroundPoint(shapes, pointAt(event)) : null);
  }

  function releasePointer(event: PointerEvent<Element>): void {
    gesture.release(event);
    picking.dropCorner();
  }

  function leaveCanvas(): void {
    picking.leave();
    setHoveredFace(null);
  }

  function doubleClick(event: MouseEvent): void {
    if (picking.doubleClick() || markup.doubleClick() || hasTool || !background) return;
    const { selectedIds, selectedPlanWallTagId } = editorStore.getState();
    // The clicks were on an item.
    if (selectedIds.length > 0 || selectedPlanWallTagId) return;
    // To the browser, a click and a drag right after it are a double click too.
    if (drags.current?.(event)) return;
    const piece = pickTextPiece(background, pointAt(event), transform);
    if (piece !== null) onOpen({ kind: "pieceText", piece });
  }

  return {
    /** For the element of the canvas */
    handlers: {
      onPointerDown: pressCanvas,
      onPointerMove: movePointer,
      onPointerUp: releasePointer,
      onPointerLeave: leaveCanvas,
      onDoubleClick: doubleClick,
    },
    pressBeforeItems,
    /** For what is drawn on it */
    itemPresses,
    background,
    gesture,
    picking,
    markup,
    wallTag,
    hoveredFace,
    /** A markup or measuring tool is in hand. */
    hasTool,
    /** A press picks a component or a place, and selects nothing. */
    picksPlaces,
  };
}

function usePicksPlaces(page: CanvasPage): boolean {
  const tool = useEditor((state) => state.tool);
  const isWiring = useEditor((state) => powerWireSource(state) !== null);
  const isOnPlan = useEditor((state) => picksOnPlan(page, tool, state));
  return isOnPlan || isWiring || tool === "conduit" || tool === "stub";
}

/** A device from another drawing waits for its place, or a wall for its ends. */
function picksOnPlan(
  { view }: CanvasPage,
  tool: string,
  { pendingPlaceSchematicId } = editorStore.getState(),
): boolean {
  return view === "plan" && (pendingPlaceSchematicId !== null || tool === "wallTag");
}

/**
 * The ends of a wall catch hold of the drawing, as measured points do. The second one follows the
 * pointer until it is clicked.
 */
function useWallTagCursor(
  { view, plan }: CanvasPage,
  {
    dragCorner,
    dropCorner,
    pointAt,
  }: ReturnType<typeof usePointPicking> & Pick<CanvasView, "pointAt">,
) {
  const draft = useEditor((state) => state.wallTagDraft);
  const [cursor, setCursor] = useState<Point | null>(null);
  const start = draft?.planId === plan?.id ? draft : null;
  if (!start && cursor) setCursor(null);
  return {
    start,
    cursor,
    follow(event: PointerEvent<Element>): void {
      if (view !== "plan" || editorStore.getState().tool !== "wallTag") {
        dropCorner();
        return;
      }
      const { u, v } = dragCorner(pointAt(event), event);
      if (!start) return;
      setCursor(straightWallEnd(start, { x: u, y: v }, event.shiftKey));
    },
  };
}

/** Parts from the library are dropped where the pointer is. */
export function partDropHandlers(
  { paneIndex, page }: { paneIndex: number; page: CanvasPage },
  pointAt: CanvasView["pointAt"],
) {
  return {
    ...acceptDrops(partMime),
    onDrop(event: DragEvent): void {
      const partId = event.dataTransfer.getData(partMime);
      if (!partId) return;
      event.preventDefault();
      const { focusPane, addComponentFromPartAt } = editorStore.getState();
      // The part goes into the drawing in front, and the inspector shows it.
      focusPane(paneIndex);
      const spot = spotInRoom(page.plan, pointAt(event));
      addComponentFromPartAt(partId, { view: page.view, ...spot });
    },
  };
}
