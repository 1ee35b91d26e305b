import { isClickSizedBox, marqueeFromDrag } from "../../../foundations/model/canvas/marquee";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { dragMarkup, holdMarkup } from "../../../foundations/model/markup/markupGestures";
import { sheetMarkup } from "../../../foundations/model/markup/markupSurfaces";
import {
  type CropEdge,
  clampCropInsets,
  dragCropEdge,
} from "../../../foundations/model/paper/viewports";
import type {
  Id,
  Point,
  SheetPage,
  SheetTable,
  SheetViewport,
  UvPoint,
} from "../../../foundations/model/scene";
import type {
  CanvasGesture,
  GestureFeedback,
  GesturePointer,
} from "../../../foundations/views/canvas/useCanvasGesture";
import { editorStore } from "../../../store/editorStore";
import { sceneInWork } from "../../../store/model/editScope";
import { type FrameCorner, resizeTable, resizeViewportFrame } from "../../model/frameResize";
import type { ItemBox } from "../../model/itemBoxes";
import { draggedSheetItems, sheetItemOrigins } from "../../model/paperCanvas";
import { sheetMarqueeIds } from "../../model/sheetMarquee";
import { viewportScale } from "../../model/viewports/viewportContent";
import { dragTitleLineLength } from "../../model/viewports/viewportTags";
import { frameWithoutCrop, viewportFrame } from "../../model/viewports/viewportViewModel";

/** Drags on a sheet. All places are inches of paper; each drag as a whole is one undo step. */

export type SheetGesture = CanvasGesture<SheetFeedback>;

/** What the sheet shows while a drag is under way. */
export interface SheetFeedback extends GestureFeedback {
  /** What a marquee can take */
  boxes?: readonly ItemBox[];
  dragged?: DraggedItems;
}

interface DraggedItems {
  ids: ReadonlySet<Id>;
  /** The page as it was when the drag began */
  page: SheetPage;
  /** How far the items have come since then */
  by: Point;
}

const store = editorStore.getState;

function travelFrom(press: UvPoint, { at }: GesturePointer): Point {
  return { x: at.u - press.u, y: at.v - press.v };
}

// ── Moving ───────────────────────────────────────────────────────────────────

interface ItemsPress {
  /** The item under the pointer: it lands on the grid. */
  id: Id;
  /** All that moves with it */
  ids: readonly Id[];
  /** A callout held by its leader moves with its tip, else its tip stays where it points. */
  byLeader: boolean;
  at: UvPoint;
}

export function itemsDrag(page: SheetPage, press: ItemsPress): SheetGesture {
  const origins = sheetItemOrigins(page, press.ids);
  const mark =
    origins.length === 1 ? page.annotations.find(({ id }) => id === press.id) : undefined;
  const grip = { kind: "body", byLeader: press.byLeader } as const;
  const held = mark && holdMarkup(sheetMarkup, mark, { grip, press: { u: mark.x, v: mark.y } });
  const ids = new Set(press.ids);
  return {
    isEdit: true,
    move(pointer) {
      const moves = draggedSheetItems({
        origins,
        primaryId: press.id,
        travel: travelFrom(press.at, pointer),
        shift: pointer.shift,
        snaps: store().snapEnabled,
      });
      const [first] = moves;
      const [origin] = origins;
      if (!first || !origin) return {};
      if (!held) {
        store().moveSheetItemsLive(moves);
        return { dragged: { ids, page, by: { x: first.x - origin.x, y: first.y - origin.y } } };
      }
      const free = { shift: false, snaps: false };
      const patch = dragMarkup(sheetMarkup, held, { u: first.x, v: first.y }, free);
      store().updateSheetAnnotationLive(press.id, patch);
      return {};
    },
  };
}

// ── Frames of viewports ──────────────────────────────────────────────────────

export function viewportResizeDrag(
  viewport: SheetViewport,
  corner: FrameCorner,
  press: UvPoint,
): SheetGesture {
  const { id } = viewport;
  const place = viewportFrame(sceneInWork(store().scene), viewport);
  // The frame goes on showing what it does now, and is true to scale again where it is as large as it was.
  const { scaleCustom } = viewport;
  const fixed = { ...frameWithoutCrop(viewport, place), scale: viewport.scale, scaleCustom };
  const { visible: start, followsTag } = place;
  const scale = viewportScale(viewport);
  return {
    isEdit: true,
    move(pointer) {
      const { shift } = pointer;
      const travel = travelFrom(press, pointer);
      const drag = { corner, start, travel, shift, snaps: store().snapEnabled };
      const { x, y, ...size } = resizeViewportFrame(drag, { scale, followsTag });
      store().updateSheetViewportLive(id, { ...fixed, x, y });
      store().resizeSheetViewport(id, size);
    },
  };
}

export function viewportCropDrag(
  viewport: SheetViewport,
  edge: CropEdge,
  press: UvPoint,
): SheetGesture {
  const { frame, contentCenter, drop } = viewportFrame(sceneInWork(store().scene), viewport);
  const scale = viewportScale(viewport);
  // With a size of its own, it goes on to show the texts below its drawing.
  const [frameWidth, frameHeight] = [frame.w, frame.h + drop];
  const start = {
    ...{ edge, scale, x: frame.x, y: frame.y - drop, frameWidth, frameHeight },
    contentCenter: { u: contentCenter.u, v: contentCenter.v - (drop * scale) / 2 },
    originCrop: clampCropInsets(viewport.cropInsets, frameWidth, frameHeight),
  };
  return {
    isEdit: true,
    move(pointer) {
      const { x, y } = travelFrom(press, pointer);
      store().updateSheetViewportLive(
        viewport.id,
        dragCropEdge({ ...start, dPaperX: x, dPaperY: y }),
      );
    },
  };
}

// ── Tables and tags ──────────────────────────────────────────────────────────

export function tableResizeDrag(
  { id, scale = 1 }: SheetTable,
  start: Box,
  { corner, at }: { corner: FrameCorner; at: UvPoint },
): SheetGesture {
  return {
    isEdit: true,
    move(pointer) {
      const { shift } = pointer;
      const drag = { corner, start, travel: travelFrom(at, pointer), shift };
      const snaps = store().snapEnabled;
      store().updateSheetTableLive(id, resizeTable({ ...drag, snaps }, scale));
    },
  };
}

interface TagLine {
  /** On the surface, in pixels */
  lineStartX: number;
  lineEndX: number;
  /** Sheet tags have no frame to catch. */
  frameRightX?: number;
}

/** Null: the line ends with the frame of its viewport. */
export function tagLineDrag(
  { lineEndX, ...line }: TagLine,
  press: UvPoint,
  setLength: (length: number | null) => void,
): SheetGesture {
  return {
    isEdit: true,
    move(pointer) {
      const { scale: pxPerInch } = pointer;
      const pointerX = lineEndX + travelFrom(press, pointer).x * pxPerInch;
      setLength(dragTitleLineLength({ ...line, pointerX, pxPerInch }));
    },
  };
}

// ── Selecting by a frame ─────────────────────────────────────────────────────

export function sheetMarqueeDrag(
  page: SheetPage,
  boxes: readonly ItemBox[],
  { at: press, onTake }: { at: UvPoint; onTake: (ids: readonly Id[]) => void },
): SheetGesture {
  let hits: Id[] = [];
  return {
    isEdit: false,
    move({ at, scale }) {
      const marquee = marqueeFromDrag(press.u, press.v, at.u, at.v);
      hits = isClickSizedBox(marquee.box, scale) ? [] : sheetMarqueeIds(page, boxes, marquee);
      return { marquee, boxes };
    },
    end: () => onTake(hits),
  };
}
