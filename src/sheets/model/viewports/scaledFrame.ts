import { hasCropInsets, viewportNaturalSize } from "../../../foundations/model/paper/viewports";
import type { Point, Rect4, Scene, SheetViewport } from "../../../foundations/model/scene";
import { paperDrawingArea } from "../../../titleblocks/model/stretchMap";
import { defaultSheetBook, sheetPaperInches } from "../sheetBook";
import { viewportContentBounds } from "./viewportContent";
import { tagBandHeight, tagPixelInches } from "./viewportTags";
import { viewportFrame } from "./viewportViewModel";

/**
 * What the user changes in a viewport, with what follows from a new scale. A frame that goes round
 * its whole drawing still does so afterwards, as long as the sheet has room for it. Any other frame
 * shows a part of the drawing on purpose, and stays.
 */
export function withDrawingFramed(
  scene: Scene,
  viewport: SheetViewport,
  patch: Partial<SheetViewport>,
): Partial<SheetViewport> {
  if (!patch.scale || !isRoundWholeDrawing(scene, viewport)) return patch;
  // Texts keep their size on paper, so that labels reach further out at a smaller scale.
  const bounds = viewportContentBounds(scene, { ...viewport, ...patch });
  const { width, height } = viewportNaturalSize(bounds, patch.scale);

  const [left, bottom, right, top] = roomForFrames(scene);
  if (width > right - left || height > top - bottom) {
    const { frame } = viewportFrame(scene, viewport);
    return { ...patch, frameWidth: frame.w, frameHeight: frame.h };
  }
  return {
    ...patch,
    x: Math.min(viewport.x, right - width),
    y: Math.min(viewport.y, top - height),
    ...drawingFrame,
  };
}

/** The size that the user drags a frame to. One that still goes round its whole drawing has none. */
export function withDraggedSize(
  scene: Scene,
  viewport: SheetViewport,
  size: Partial<SheetViewport>,
): Partial<SheetViewport> {
  const isWhole = isRoundWholeDrawing(scene, { ...viewport, ...size }, ROUNDING);
  return isWhole ? { ...size, ...drawingFrame } : size;
}

/** A frame without a size and middle of its own has those of its drawing, whatever becomes of it. */
const drawingFrame = {
  frameWidth: undefined,
  frameHeight: undefined,
  contentCenter: undefined,
};

/** Where a frame stands that comes back onto the sheet: with its tag, and clear of the title block. */
export function placeOnSheet(scene: Scene, viewport: SheetViewport): Point {
  const { x, y, w, h } = viewportFrame(scene, viewport).visible;
  const [left, bottom, right, top] = roomForFrames(scene);
  return {
    x: viewport.x - x + Math.max(left, Math.min(x, right - w)),
    y: viewport.y - y + Math.max(bottom, Math.min(y, top - h)),
  };
}

function roomForFrames(scene: Scene): Rect4 {
  const book = scene.sheet ?? defaultSheetBook(scene.projectName);
  const [left, bottom, right, top] = paperDrawingArea(book.titleBlock, sheetPaperInches(book));
  return [left, bottom + tagBandHeight * tagPixelInches, right, top];
}

/** Of the drawing's size: as much may be cut off or left over unnoticed. */
const UNNOTICED = 0.02;
const ROUNDING = 1e-6;

function isRoundWholeDrawing(
  scene: Scene,
  viewport: SheetViewport,
  tolerance = UNNOTICED,
): boolean {
  if (hasCropInsets(viewport.cropInsets)) return false;
  const drawing = viewportContentBounds(scene, viewport);
  const { printedBounds: shown } = viewportFrame(scene, viewport);
  const isNear = (a: number, b: number, length: number) => Math.abs(a - b) <= tolerance * length;
  const width = drawing.maxU - drawing.minU;
  const height = drawing.maxV - drawing.minV;
  return (
    isNear(shown.minU, drawing.minU, width) &&
    isNear(shown.maxU, drawing.maxU, width) &&
    isNear(shown.minV, drawing.minV, height) &&
    isNear(shown.maxV, drawing.maxV, height)
  );
}
