import type { PointerEvent, RefObject } from "react";
import { sheetMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type { Id, SheetPage, UvPoint } from "../../../foundations/model/scene";
import { useSteadyHandlers } from "../../../foundations/views/canvas/useSteadyHandlers";
import { useMarkupGestures } from "../../../foundations/views/markup/useMarkupGestures";
import { pressBeside } from "../../../store/commands/itemPresses";
import { editorStore, useEditor } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { useSurfaceGesture } from "../../../store/views/useSurfaceGesture";
import { type ItemBox, sheetItemBoxes } from "../../model/itemBoxes";
import { sheetMarqueeIds } from "../../model/sheetMarquee";
import { tableSourceOf } from "../../model/tables/tableContent";
import { sheetTableSize } from "../../model/tables/tableLayout";
import { defaultSheetTableScale } from "../../model/tables/tableSeries";
import { type SheetFeedback, sheetMarqueeDrag } from "./sheetDrags";
import { sheetPresses } from "./sheetPresses";
import { insideViewDrag } from "./useInsideView";
import type { SheetView } from "./useSheetView";

interface SheetPressOptions {
  page: SheetPage;
  view: SheetView;
  containerRef: RefObject<HTMLElement | null>;
  /** Opens the text of a note. */
  onEditText: (id: Id) => void;
}

/**
 * Leads every pointer event of a sheet to the one that it is for: what is drawn under the pointer
 * first, then the tool in hand, and at last the marquee.
 */
export function useSheetPresses({ page, view, containerRef, onEditText }: SheetPressOptions) {
  const { sheet, transform, pointAt, inside } = view;
  const { scale } = transform;
  const tool = useEditor((state) => state.tool);
  const snaps = useEditor((state) => state.snapEnabled);
  const store = editorStore.getState();

  const gesture = useSurfaceGesture<SheetFeedback>(containerRef, (event) => {
    return { at: pointAt(event), scale };
  });
  const markup = useMarkupGestures({
    ...{ surface: sheetMarkup, tool, snaps, pointAt, scale, onEditText },
    start: gesture.start,
    onPlace: store.addSheetAnnotation,
    onDrag: store.updateSheetAnnotationLive,
  });
  const { isToolInHand: draws } = markup;
  const places = tool === "sheetTag" || tool === "sheetTable";
  const itemPresses = useSteadyHandlers(
    sheetPresses({
      ...{ page, pointAt, markup, places },
      start: gesture.start,
      editText: onEditText,
      lookAround(event, viewportId) {
        if (inside.viewport?.id !== viewportId) return false;
        gesture.start(event, insideViewDrag(inside.viewport, { at: pointAt(event), sheet }));
        return true;
      },
      enterViewport: inside.enter,
      show: view.show,
    }),
  );

  /** A press that nothing on the sheet has taken. */
  function pressSheet(event: PointerEvent<Element>): void {
    if (editorStore.getState().editingViewportId) {
      store.select(null);
      return;
    }
    if (markup.press(event)) return;
    const at = pointAt(event);
    if (tool === "sheetTag") {
      store.addSheetTag({ x: at.u, y: at.v });
    } else if (tool === "sheetTable") {
      const { width, height } = newTableSize();
      store.addSheetTable({ x: at.u - width / 2, y: at.v - height / 2 });
      // One is rarely followed by another; the next press is to move it.
      store.setTool("select");
    } else {
      const take = pressBeside("sheet", event);
      if (inside.viewport) return;
      gesture.start(event, sheetMarqueeDrag(page, itemBoxes(page), { at, onTake: take }));
    }
  }

  /** A right click means the item under it, unless that is selected together with others. */
  function selectForMenu({ u: x, v: y }: UvPoint): void {
    const point = { box: { x, y, w: 0, h: 0 }, leftToRight: false };
    const item = sheetMarqueeIds(page, itemBoxes(page), point).at(-1);
    if (item && !store.sheetSelectionIds().includes(item)) store.selectSheetItems([item]);
  }

  return {
    selectForMenu,
    /** For the element of the canvas */
    handlers: {
      onPointerDown: pressSheet,
      onPointerMove(event: PointerEvent<Element>) {
        if (!gesture.move(event)) markup.hover(event);
      },
      onPointerUp: (event: PointerEvent<Element>) => void gesture.release(event),
      onDoubleClick: markup.doubleClick,
    },
    /** For what is drawn on it */
    itemPresses,
    ...{ gesture, markup, draws },
    /** A press draws, or places a tag or a table. */
    hasTool: draws || places,
  };
}

function itemBoxes(page: SheetPage): ItemBox[] {
  return sheetItemBoxes(sceneInWork(editorStore.getState().scene), page);
}

/** Of the index of all sheets that the table tool places */
function newTableSize(): { width: number; height: number } {
  const table = { id: "", type: "sheetIndex", x: 0, y: 0, scale: defaultSheetTableScale } as const;
  return sheetTableSize(table, tableSourceOf(editorStore.getState().scene));
}
