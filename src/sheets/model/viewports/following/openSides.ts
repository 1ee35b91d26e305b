import { isSameTree } from "../../../../foundations/model/editing/recordCopies";
import {
  hasCropInsets,
  isFrameSide,
  minFrameSize,
} from "../../../../foundations/model/paper/viewports";
import type { CropInsets, Scene, SheetViewport } from "../../../../foundations/model/scene";
import { viewportContentBounds, viewportScale } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import { hasSameDrawing, type ViewportOfScene, withViewportsFollowed } from "./editedViewports";

/**
 * A crop leaves some sides open: of a long wall in two halves, each shows one of its ends, and both reach
 * up to the ceiling. When the drawing ends elsewhere there, the frame does so too, and the rest stays on its
 * spot of the paper.
 *
 *                        ┌────────┊
 *   ┌────────┊           │        ┊
 *   │        ┊ crop ──▶  │        ┊ crop     The ceiling is higher now.
 *   └────────┊           └────────┊
 */
export function withOpenSidesFollowed(scene: Scene, before: Scene): Scene {
  return withViewportsFollowed(scene, before, followingFrame);
}

/** Null where it stays as it is. */
function followingFrame(now: ViewportOfScene, was: ViewportOfScene): Partial<SheetViewport> | null {
  const { view, x, y, frameWidth, frameHeight, contentCenter, cropInsets } = now.viewport;
  // A plan ends where its paper does, whatever the size of the building.
  if (view === "plan") return null;
  const hasSides = contentCenter && isFrameSide(frameWidth) && isFrameSide(frameHeight);
  if (!hasSides || !hasCropInsets(cropInsets) || isReframed(now, was) || hasSameDrawing(now, was)) {
    return null;
  }
  const [cutNow, cutBefore] = [cutOff(now), cutOff(was)];
  const growthAt = (side: keyof CropInsets) => {
    const growth = cutNow[side] - cutBefore[side];
    const isOpen = cropInsets[side] === 0 && cutBefore[side] < REACH_OF_TEXTS;
    if (!isOpen || Math.abs(growth) < ROUNDING) return 0;
    // What stands at the end now is no text that may be cut.
    return growth > 0 ? Math.max(growth, cutNow[side]) : growth;
  };
  const [left, right] = [growthAt("left"), growthAt("right")];
  const [bottom, top] = [growthAt("bottom"), growthAt("top")];
  if ([left, right, bottom, top].every((growth) => growth === 0)) return null;
  const [width, height] = [frameWidth + left + right, frameHeight + bottom + top];
  // A wall that doesn't reach into this half any more
  const isGone =
    width < cropInsets.left + cropInsets.right + minFrameSize ||
    height < cropInsets.bottom + cropInsets.top + minFrameSize;
  if (isGone) return null;
  const halfScale = viewportScale(now.viewport) / 2;
  return {
    x: x - left,
    y: y - bottom,
    frameWidth: width,
    frameHeight: height,
    contentCenter: {
      u: contentCenter.u + (right - left) * halfScale,
      v: contentCenter.v + (top - bottom) * halfScale,
    },
  };
}

/**
 * Inches of paper: texts round a drawing keep their size, and lie out of a frame that became smaller with it.
 */
const REACH_OF_TEXTS = 0.75;
const ROUNDING = 1e-6;

/** The user has given it another size or crop. */
function isReframed(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const fields = ["scale", "frameWidth", "frameHeight", "cropInsets"] as const;
  return fields.some((field) => !isSameTree(now.viewport[field], was.viewport[field]));
}

/** How far a drawing reaches out of what its frame shows, in inches of paper */
function cutOff({ scene, viewport }: ViewportOfScene): CropInsets {
  const { minU, minV, maxU, maxV } = viewportContentBounds(scene, viewport);
  const { printedBounds: shown } = viewportFrame(scene, viewport);
  const scale = viewportScale(viewport);
  return {
    left: (shown.minU - minU) / scale,
    right: (maxU - shown.maxU) / scale,
    bottom: (shown.minV - minV) / scale,
    top: (maxV - shown.maxV) / scale,
  };
}
