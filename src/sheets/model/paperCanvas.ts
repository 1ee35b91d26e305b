import {
  type Camera,
  defaultCamera,
  frameTransform,
  type ViewTransform,
} from "../../foundations/model/canvas/camera";
import {
  type CameraFrame,
  canvasMaxZoom,
  canvasMinZoom,
  fitBoundsToView,
  pageFitPadding,
  sheetPageCameraFrame,
} from "../../foundations/model/canvas/navigation";
import type { Box } from "../../foundations/model/geometry/boxes";
import { orthoDelta } from "../../foundations/model/markup/drawnPaths";
import { snapMoveDelta } from "../../foundations/model/paper/paperGrid";
import type { FrameSize } from "../../foundations/model/paper/viewports";
import type { Id, Point, SheetPage } from "../../foundations/model/scene";
import { sheetItems } from "./sheetPages";

// ── Paper on the screen ──────────────────────────────────────────────────────

/** Paper is measured in inches from its lower left corner, y up; the canvas in pixels, y down. */
export interface SheetTransform {
  /** The canvas point of the paper's lower left corner */
  originX: number;
  originY: number;
  sheetPxPerInch: number;
  pageWidth: number;
  pageHeight: number;
}

const sheetCanvasMargin = 32;

/** The paper as large as it fits, in the middle. Without a margin it fills a surface of its shape. */
export function fitSheetPage(
  paper: FrameSize,
  surface: FrameSize,
  margin = sheetCanvasMargin,
): SheetTransform {
  const fit = Math.min(
    (surface.width - 2 * margin) / paper.width,
    (surface.height - 2 * margin) / paper.height,
  );
  const sheetPxPerInch = Math.max(fit, 1e-6);
  return {
    originX: (surface.width - paper.width * sheetPxPerInch) / 2,
    originY: (surface.height + paper.height * sheetPxPerInch) / 2,
    sheetPxPerInch,
    pageWidth: paper.width,
    pageHeight: paper.height,
  };
}

/** The fitted paper as the camera sees it: zoom keeps its middle in place, pan moves it by pixels. */
export function sheetCameraTransform(
  fitted: SheetTransform,
  { zoom, pan }: Camera,
): SheetTransform {
  const { origin, anchor } = sheetPageCameraFrame(fitted);
  const sheetPxPerInch = fitted.sheetPxPerInch * (zoom > 0 && Number.isFinite(zoom) ? zoom : 1);
  return {
    ...fitted,
    sheetPxPerInch,
    originX: origin.x + pan.x - anchor.x * sheetPxPerInch,
    originY: origin.y + pan.y + anchor.y * sheetPxPerInch,
  };
}

/** The canvas as a drawing whose unit is the inch of paper. */
export function sheetViewTransform(sheet: SheetTransform): ViewTransform {
  const { originX: x, originY: y, sheetPxPerInch } = sheet;
  const frame: CameraFrame = {
    origin: { x, y },
    scale: { x: sheetPxPerInch, y: -sheetPxPerInch },
    anchor: { x: 0, y: 0 },
  };
  return frameTransform(frame, defaultCamera);
}

export function paperToScreen(sheet: SheetTransform, { x, y }: Point): Point {
  const { originX, originY, sheetPxPerInch } = sheet;
  return { x: originX + x * sheetPxPerInch, y: originY - y * sheetPxPerInch };
}

export function paperRectToScreen(sheet: SheetTransform, { x, y, w, h }: Box): Box {
  const { sheetPxPerInch } = sheet;
  const corner = paperToScreen(sheet, { x, y: y + h });
  return { ...corner, w: w * sheetPxPerInch, h: h * sheetPxPerInch };
}

/** The camera that shows a part of the paper whole; null while the canvas is too small for anything. */
export function cameraForPaperRect(paper: FrameSize, surface: FrameSize, rect: Box): Camera | null {
  return fitBoundsToView(surface, rect, sheetPageCameraFrame(fitSheetPage(paper, surface)), {
    pad: pageFitPadding,
    minZoom: canvasMinZoom,
    maxZoom: canvasMaxZoom,
  });
}

// ── Moving items ─────────────────────────────────────────────────────────────

export interface ItemPosition extends Point {
  id: Id;
}

/** Where the items of a page stand when they are taken hold of. */
export function sheetItemOrigins(page: SheetPage, ids: readonly Id[]): ItemPosition[] {
  const items = sheetItems(page);
  return ids.flatMap((id) => {
    const item = items.find((entry) => entry.id === id);
    return item ? [{ id, x: item.x, y: item.y }] : [];
  });
}

interface ItemsDrag {
  origins: readonly ItemPosition[];
  /** The pressed item: it lands on the grid, and the others keep their distance to it. */
  primaryId: Id;
  /** Travel of the pointer since the press, in inches of paper. */
  travel: Point;
  /** Moves along one axis only. */
  shift: boolean;
  snaps: boolean;
}

export function draggedSheetItems(drag: ItemsDrag): ItemPosition[] {
  const { origins, travel, shift, snaps } = drag;
  const primary = origins.find(({ id }) => id === drag.primaryId) ?? origins[0];
  if (!primary) return [];
  const { du, dv } = orthoDelta(travel.x, travel.y, shift);
  const snapped = snapMoveDelta(primary, { x: du, y: dv }, snaps);
  // An item off the grid would jump onto it also along the axis that is held.
  const dx = shift && du === 0 ? 0 : snapped.x;
  const dy = shift && dv === 0 ? 0 : snapped.y;
  return origins.map(({ id, x, y }) => ({ id, x: x + dx, y: y + dy }));
}
