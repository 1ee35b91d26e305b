import { boxCentre } from "../../../foundations/model/geometry/boxes";
import {
  clampCropInsets,
  hasCropInsets,
  minFrameSize,
  viewportNaturalSize,
} from "../../../foundations/model/paper/viewports";
import type { Scene, SheetViewport, UvPoint } from "../../../foundations/model/scene";
import { fitsInto, nearestPlace, roomsForFrames, wholeFrame } from "./paperRooms";
import { viewportContent, viewportContentBounds, viewportScale } from "./viewportContent";
import { insideViewPatch, viewportFrame } from "./viewportViewModel";

/**
 * What the user changes in a viewport, with what follows from a new scale. A frame that goes round
 * its whole drawing still does so afterwards, as long as the sheet has room for it. Any other frame
 * shows a part of the drawing on purpose, and stays, with the middle of that part.
 */
export function withDrawingFramed(
  scene: Scene,
  viewport: SheetViewport,
  patch: Partial<SheetViewport>,
): Partial<SheetViewport> {
  if (!patch.scale) return patch;
  if (hasCropInsets(viewport.cropInsets)) {
    return { ...patch, ...scaledCrop(scene, viewport, patch.scale) };
  }
  const { wholeAtScale } = viewport;
  if (!wholeAtScale && !isRoundWholeDrawing(scene, viewport)) {
    return withDrawingFollowed(scene, viewport, patch);
  }
  // Texts keep their size on paper, so that labels reach further out at a smaller scale.
  const bounds = viewportContentBounds(scene, { ...viewport, ...patch, ...wholeFrame });
  const size = viewportNaturalSize(bounds, patch.scale);
  const place = viewportFrame(scene, viewport);
  const { frame, contentCenter, followsTag } = place;
  const rooms = roomsForFrames(scene);
  const hasRoom = rooms.some((room) => fitsInto(room, size));
  // As wide as its marker says, it runs off the sheet in any case.
  if (!hasRoom && !followsTag) {
    // The scale alone cuts the frame: a note goes on to tell what is missing in it.
    const cut = insideViewPatch(place, { scale: patch.scale, contentCenter });
    return { ...patch, ...cut, wholeDrawing: true, wholeAtScale: wholeAtScale ?? viewport.scale };
  }
  const { width: w, height: h } = size;
  const moves = hasRoom && (w > frame.w || h > frame.h);
  return { ...patch, ...(moves && nearestPlace(rooms, { ...frame, w, h })), ...wholeFrame };
}

/**
 * A crop chooses what a viewport shows: the frame grows or shrinks round just that, as long as the
 * sheet has room for it.
 */
function scaledCrop(scene: Scene, viewport: SheetViewport, scale: number): Partial<SheetViewport> {
  const place = viewportFrame(scene, viewport);
  const { contentCenter, visible, frame, drop } = place;
  const growth = viewportScale(viewport) / scale;
  const size = { width: visible.w * growth, height: visible.h * growth };
  const rooms = roomsForFrames(scene);
  const isTooSmall = Math.min(size.width, size.height) < minFrameSize;
  if (isTooSmall || !rooms.some((room) => fitsInto(room, size))) {
    return insideViewPatch(place, { scale, contentCenter: middleKept(viewport, place, scale) });
  }
  const { left, bottom, right, top } = clampCropInsets(viewport.cropInsets, frame.w, frame.h);
  const { x, y } =
    growth > 1 ? nearestPlace(rooms, { ...visible, w: size.width, h: size.height }) : visible;
  const scaled = { ...frame, w: frame.w * growth, h: frame.h * growth };
  return {
    ...insideViewPatch({ frame: scaled, drop: drop * growth }, { scale, contentCenter }),
    x: x - left * growth,
    y: y - bottom * growth,
    cropInsets: {
      left: left * growth,
      bottom: bottom * growth,
      right: right * growth,
      top: top * growth,
    },
  };
}

/** What a crop leaves lies mostly beside the middle of the whole frame, and would slip out of sight. */
function middleKept(
  viewport: SheetViewport,
  { contentCenter, visible, frame }: ReturnType<typeof viewportFrame>,
  scale: number,
): UvPoint {
  const [middle, frameMiddle] = [boxCentre(visible), boxCentre(frame)];
  const change = viewportScale(viewport) - scale;
  return {
    u: contentCenter.u + (middle.u - frameMiddle.u) * change,
    v: contentCenter.v + (middle.v - frameMiddle.v) * change,
  };
}

/**
 * What the user does to a frame by hand. One that goes round its whole drawing then, be it still or
 * again, follows the drawing, and has no size of its own.
 */
export function withDrawingFollowed(
  scene: Scene,
  viewport: SheetViewport,
  patch: Partial<SheetViewport>,
): Partial<SheetViewport> {
  const changed = { ...viewport, ...patch };
  if (!isRoundWholeDrawing(scene, changed, ROUNDING)) return { ...patch, wholeAtScale: undefined };
  // Texts under the drawing hang below the corner of such a frame.
  const { printedBounds } = viewportFrame(scene, changed);
  const { minV } = viewportContentBounds(scene, { ...changed, ...wholeFrame });
  const below = minV - printedBounds.minV;
  const y = changed.y + below / viewportScale(changed);
  return { ...patch, ...wholeFrame, ...(below > ROUNDING && { y }) };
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
  const whole = { ...viewport, ...wholeFrame };
  const drawing = viewportContentBounds(scene, whole);
  const content = viewportContent(scene, whole);
  const foot = content.kind === "shapes" ? (content.foot ?? Infinity) : Infinity;
  const bottoms = [drawing.minV, Math.min(drawing.minV, foot)];
  const { printedBounds: shown } = viewportFrame(scene, viewport);
  const isNear = (a: number, b: number, length: number) => Math.abs(a - b) <= tolerance * length;
  const width = drawing.maxU - drawing.minU;
  const height = drawing.maxV - drawing.minV;
  return (
    isNear(shown.minU, drawing.minU, width) &&
    isNear(shown.maxU, drawing.maxU, width) &&
    bottoms.some((bottom) => isNear(shown.minV, bottom, height)) &&
    isNear(shown.maxV, drawing.maxV, height)
  );
}
