import { hasCropInsets, viewportNaturalSize } from "../../../foundations/model/paper/viewports";
import type { Scene, SheetViewport } from "../../../foundations/model/scene";
import { fitsInto, nearestPlace, roomsForFrames, wholeFrame } from "./paperRooms";
import { viewportContentBounds } from "./viewportContent";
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
  const size = viewportNaturalSize(bounds, patch.scale);
  const { frame, contentCenter } = viewportFrame(scene, viewport);
  const rooms = roomsForFrames(scene);
  if (!rooms.some((room) => fitsInto(room, size))) {
    return { ...patch, frameWidth: frame.w, frameHeight: frame.h, contentCenter };
  }
  const { width: w, height: h } = size;
  const grows = w > frame.w || h > frame.h;
  return { ...patch, ...(grows && nearestPlace(rooms, { ...frame, w, h })), ...wholeFrame };
}

/** The size that the user drags a frame to. One that still goes round its whole drawing has none. */
export function withDraggedSize(
  scene: Scene,
  viewport: SheetViewport,
  size: Partial<SheetViewport>,
): Partial<SheetViewport> {
  const isWhole = isRoundWholeDrawing(scene, { ...viewport, ...size }, ROUNDING);
  return isWhole ? { ...size, ...wholeFrame } : size;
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
