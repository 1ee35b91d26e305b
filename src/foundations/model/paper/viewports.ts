import { clamp } from "../geometry/clamp";
import { boundsCenter } from "../geometry/planeGeometry";
import type { CropInsets, UvBounds, UvPoint } from "../scene";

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
function viewportNaturalSize(modelBounds: UvBounds, scale: number): FrameSize {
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
interface FramePlacement {
  x: number;
  y: number;
  frameWidth: number;
  frameHeight: number;
  contentCenter: UvPoint;
  /** Nothing: not cropped. Always there, so that it replaces the crop of the viewport. */
  cropInsets: CropInsets | undefined;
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
  const cropInsets = { ...drag.originCrop, [edge]: clamp(inset, 0, rest) };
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
