import type { Box } from "../geometry/boxResize";
import { boundsCenter } from "../geometry/planeGeometry";
import type {
  CropInsets,
  Id,
  Point,
  Rect4,
  Scene,
  SheetViewport,
  UvBounds,
  UvPoint,
} from "../scene";

/**
 * A viewport is a frame on paper through which a drawing is seen. Paper is measured in inches from
 * the lower left corner of the page; `scale` is model inches for one inch of paper.
 *
 *   ┌───────────── frame ─────────────┐
 *   │            top inset            │
 *   │      ┌───────────────────┐      │
 *   │ left │ visible part      │ right│     contentCenter: the model point
 *   │      └───────────────────┘      │     in the middle of the frame
 *   │           bottom inset          │
 *   └─────────────────────────────────┘
 */

/** The smallest side of a frame, and what a crop always leaves of it. */
const minFrameSize = 0.25;

export const zeroCropInsets: Readonly<CropInsets> = { left: 0, bottom: 0, right: 0, top: 0 };

// ── Crop ─────────────────────────────────────────────────────────────────────

export function hasCropInsets(insets: CropInsets | undefined): insets is CropInsets {
  return insets !== undefined && Object.values(insets).some((inset) => inset > 0);
}

/** Insets that leave a visible part; opposite ones shrink in proportion. */
export function clampCropInsets(
  insets: CropInsets | undefined,
  frameWidth: number,
  frameHeight: number,
): CropInsets {
  const { left, bottom, right, top } = insets ?? zeroCropInsets;
  const [fittedLeft, fittedRight] = fitOpposite(left, right, frameWidth);
  const [fittedBottom, fittedTop] = fitOpposite(bottom, top, frameHeight);
  return { left: fittedLeft, bottom: fittedBottom, right: fittedRight, top: fittedTop };
}

function fitOpposite(first: number, second: number, side: number): [number, number] {
  const [a, b] = [Math.max(0, first), Math.max(0, second)];
  const room = Math.max(0, side - minFrameSize);
  return a + b > room ? [(a * room) / (a + b), (b * room) / (a + b)] : [a, b];
}

/** The visible part of the frame, seen from its lower left corner. */
export function croppedFrameRect(
  frameWidth: number,
  frameHeight: number,
  insets: CropInsets | undefined,
): { x: number; y: number; width: number; height: number } {
  const { left, bottom, right, top } = clampCropInsets(insets, frameWidth, frameHeight);
  return {
    x: left,
    y: bottom,
    width: Math.max(minFrameSize, frameWidth - left - right),
    height: Math.max(minFrameSize, frameHeight - top - bottom),
  };
}

// ── Frame and model ──────────────────────────────────────────────────────────

export interface FrameSize {
  width: number;
  height: number;
}

/** The frame that shows all of the drawing. */
export function viewportNaturalSize(modelBounds: UvBounds, scale: number): FrameSize {
  return {
    width: Math.max(1, modelBounds.maxU - modelBounds.minU) / scale,
    height: Math.max(1, modelBounds.maxV - modelBounds.minV) / scale,
  };
}

/** Whether a frame has this side itself: 0.1 or less comes from old files that meant "natural". */
export function isFrameSide(side: number | undefined): side is number {
  return side !== undefined && side > 0.1;
}

export function frameSizeOrNatural({
  modelBounds,
  scale,
  frameWidth,
  frameHeight,
}: {
  modelBounds: UvBounds;
  scale: number;
  frameWidth?: number;
  frameHeight?: number;
}): FrameSize {
  const natural = viewportNaturalSize(modelBounds, scale);
  return {
    width: isFrameSide(frameWidth) ? frameWidth : natural.width,
    height: isFrameSide(frameHeight) ? frameHeight : natural.height,
  };
}

/** What decides which part of a drawing a frame shows. */
interface FramedDrawing {
  modelBounds: UvBounds;
  scale: number;
  frameWidth: number;
  frameHeight: number;
  /** Missing: the middle of the model bounds. */
  contentCenter?: UvPoint;
}

/** The model area behind the whole frame. */
export function viewportModelWindow(drawing: FramedDrawing): UvBounds {
  const { modelBounds, scale, frameWidth, frameHeight } = drawing;
  const center = drawing.contentCenter ?? boundsCenter(modelBounds);
  const halfWidth = (frameWidth * scale) / 2;
  const halfHeight = (frameHeight * scale) / 2;
  return {
    minU: center.u - halfWidth,
    maxU: center.u + halfWidth,
    minV: center.v - halfHeight,
    maxV: center.v + halfHeight,
  };
}

/** The model area that the crop leaves visible. The frame may have its natural size. */
export function croppedModelWindow(
  drawing: Omit<FramedDrawing, "frameWidth" | "frameHeight"> & {
    frameWidth?: number;
    frameHeight?: number;
    cropInsets?: CropInsets;
  },
): UvBounds {
  const { scale, cropInsets } = drawing;
  const { width, height } = frameSizeOrNatural(drawing);
  const window = viewportModelWindow({ ...drawing, frameWidth: width, frameHeight: height });
  const { left, bottom, right, top } = clampCropInsets(cropInsets, width, height);
  return {
    minU: window.minU + left * scale,
    maxU: window.maxU - right * scale,
    minV: window.minV + bottom * scale,
    maxV: window.maxV - top * scale,
  };
}

// ── Edits ────────────────────────────────────────────────────────────────────

/** The fields of a viewport that say where its frame is and what it shows. */
export interface FramePlacement {
  x: number;
  y: number;
  frameWidth: number;
  frameHeight: number;
  contentCenter: UvPoint;
  /** Nothing: not cropped. Always there, so that it replaces the crop of the viewport. */
  cropInsets: CropInsets | undefined;
}

/** Turns a crop into a smaller frame that shows the same at the same place. */
export function bakeViewportCrop(
  viewport: FramedDrawing & { x: number; y: number; cropInsets?: CropInsets },
): FramePlacement {
  const { frameWidth, frameHeight, cropInsets } = viewport;
  const visible = croppedFrameRect(frameWidth, frameHeight, cropInsets);
  return {
    x: viewport.x + visible.x,
    y: viewport.y + visible.y,
    frameWidth: visible.width,
    frameHeight: visible.height,
    contentCenter: boundsCenter(croppedModelWindow(viewport)),
    cropInsets: undefined,
  };
}

export type CropEdge = keyof CropInsets;

const opposite = { left: "right", right: "left", bottom: "top", top: "bottom" } as const;

interface CropEdgeDrag {
  /** The viewport as it was when the drag began, with `originCrop` clamped to its frame. */
  x: number;
  y: number;
  frameWidth: number;
  frameHeight: number;
  scale: number;
  contentCenter: UvPoint;
  originCrop: CropInsets;
  edge: CropEdge;
  /** Travel of the pointer in paper inches, y up. */
  dPaperX: number;
  dPaperY: number;
}

/**
 * Dragging an edge inwards crops. Dragging it outwards takes the crop back, and beyond it the
 * frame grows and shows more, while the drawing stays where it is on the paper.
 */
export function dragCropEdge(drag: CropEdgeDrag): FramePlacement {
  const { edge, scale } = drag;
  const travel = {
    left: drag.dPaperX,
    right: -drag.dPaperX,
    bottom: drag.dPaperY,
    top: -drag.dPaperY,
  };
  const inset = drag.originCrop[edge] + travel[edge];
  const growth = Math.max(0, -inset);
  const across = edge === "left" || edge === "right";
  // The middle of the frame moves by half of what is added, towards the dragged edge.
  const shift = ((edge === "left" || edge === "bottom" ? -1 : 1) * growth * scale) / 2;

  const frameWidth = Math.max(minFrameSize, drag.frameWidth + (across ? growth : 0));
  const frameHeight = Math.max(minFrameSize, drag.frameHeight + (across ? 0 : growth));
  // The opposite side keeps its crop, however far the edge is dragged.
  const rest = (across ? frameWidth : frameHeight) - minFrameSize - drag.originCrop[opposite[edge]];
  const cropInsets = { ...drag.originCrop, [edge]: Math.max(0, Math.min(inset, rest)) };
  return {
    x: drag.x - (edge === "left" ? growth : 0),
    y: drag.y - (edge === "bottom" ? growth : 0),
    frameWidth,
    frameHeight,
    contentCenter: {
      u: drag.contentCenter.u + (across ? shift : 0),
      v: drag.contentCenter.v + (across ? 0 : shift),
    },
    cropInsets: hasCropInsets(cropInsets) ? cropInsets : undefined,
  };
}

/** From the edges of the area, and between things side by side */
const SLOT_MARGIN = 0.5;
export const slotGap = 0.25;
/** Under every frame hangs its tag. */
const TAG_ROOM = 1.25;
/** Frames that keep exactly their distance do not touch. */
const ROUNDING = 1e-9;

interface SlotSearch {
  /** The parts of the page where it may stand */
  areas: readonly Rect4[];
  size: FrameSize;
  /** What stands on the page */
  taken: readonly Box[];
  /** Kept free below each thing */
  roomBelow: number;
}

export function nextViewportSlot(search: Omit<SlotSearch, "roomBelow">): Point {
  return nextFreeSlot({ ...search, roomBelow: TAG_ROOM });
}

/** The lowest free place, from left to right. On a full page it covers as little as it can. */
export function nextFreeSlot({ areas, size, taken, roomBelow }: SlotSearch): Point {
  const { width: w, height: h } = size;
  const covered = ({ x, y }: Point) =>
    taken.reduce((sum, box) => {
      const across = Math.min(x + w, box.x + box.w) - Math.max(x, box.x) + slotGap;
      const up = Math.min(y + h, box.y + box.h) - Math.max(y, box.y) + roomBelow;
      return across > ROUNDING && up > ROUNDING ? sum + across * up : sum;
    }, 0);
  const large = areas.filter(
    ([left, bottom, right, top]) => w <= right - left && h <= top - bottom,
  );
  const places = (large.length > 0 ? large : areas).flatMap(([left, bottom, right, top]) => {
    const columns = startsInside(
      [left, right - w],
      SLOT_MARGIN,
      taken.map((box) => box.x + box.w + slotGap),
    );
    const rows = startsInside(
      [bottom, top - h],
      roomBelow,
      taken.map((box) => box.y + box.h + roomBelow),
    );
    return rows.flatMap((y) => columns.map((x) => ({ x, y, covered: covered({ x, y }) })));
  });
  const { x, y } = places.reduce((best, place) => (place.covered < best.covered ? place : best));
  return { x, y };
}

/** In order, at least one. What nearly fills its area has less of a margin. */
function startsInside(
  [from, to]: readonly [number, number],
  margin: number,
  starts: readonly number[],
): number[] {
  const first = Math.max(from, Math.min(from + margin, to));
  const last = to - SLOT_MARGIN;
  const inside = [...starts, last].filter((start) => start > first && start <= last);
  return [first, ...inside.sort((a, b) => a - b)];
}

// ── The drawing in a viewport ────────────────────────────────────────────────

/** Where a viewport names its drawing: an elevation and a section show a wall. */
export const drawingIdFields = {
  elevation: "wallElevationId",
  section: "wallElevationId",
  plan: "planDocumentId",
  schematic: "schematicDocumentId",
  plate: "wallplateId",
} as const satisfies Record<SheetViewport["view"], keyof SheetViewport>;

/** Nothing when the viewport shows whatever drawing of its kind there is. */
export function namedDrawingId(viewport: SheetViewport): Id | undefined {
  return viewport[drawingIdFields[viewport.view]] || undefined;
}

// ── All viewports of a project ───────────────────────────────────────────────

type SceneWithSheet = Pick<Scene, "sheet">;

/**
 * Visits every viewport of the sheet set: on the pages, in the versions of the pages, and in the
 * list that old files keep beside the pages.
 */
export function forEachSheetViewport(
  scene: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  const pages = scene.sheet?.pages ?? [];
  visitOnce(
    scene,
    pages.flatMap((page) => [page, ...(page.versions ?? [])]),
    visit,
  );
}

/** A version of a drawing goes: viewports that were pinned to it now show another one. */
export function repinViewports(
  scene: SceneWithSheet,
  { from, to }: { from: Id; to: Id },
  showsDrawing: (viewport: SheetViewport) => boolean,
): void {
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.pinnedVersionId === from && showsDrawing(viewport)) viewport.pinnedVersionId = to;
  });
}

/** As `forEachSheetViewport`, but leaves out versions that are not shown. */
export function forEachShownViewport(
  scene: SceneWithSheet,
  visit: (viewport: SheetViewport) => void,
): void {
  visitOnce(scene, scene.sheet?.pages ?? [], visit);
}

/** A page and its current version hold the same records: each is visited once. */
function visitOnce(
  { sheet }: SceneWithSheet,
  holders: readonly { viewports?: SheetViewport[] }[],
  visit: (viewport: SheetViewport) => void,
): void {
  const onPages = holders.flatMap((holder) => holder.viewports ?? []);
  for (const viewport of new Set([...onPages, ...(sheet?.viewports ?? [])])) visit(viewport);
}
