import {
  defaultCamera,
  frameTransform,
  type ViewTransform,
} from "../../../foundations/model/canvas/camera";
import {
  type Box,
  boundsBox,
  boxCentre,
  clampPointToBox,
} from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { boundsCenter } from "../../../foundations/model/geometry/planeGeometry";
import {
  croppedFrameRect,
  croppedModelWindow,
  hasCropInsets,
  isFrameSide,
  viewportModelWindow,
} from "../../../foundations/model/paper/viewports";
import type {
  Point,
  Scene,
  SheetViewport,
  UvBounds,
  UvPoint,
} from "../../../foundations/model/scene";
import { paperRectToScreen, type SheetTransform } from "../paperCanvas";
import { withNumbersInSight } from "./numbersInSight";
import {
  fitBoundsToWallTag,
  followsWallTagWidth,
  type ViewportContent,
  viewportContent,
  viewportFrameSize,
  viewportScale,
} from "./viewportContent";

/** Where a viewport stands on paper, and which part of its drawing it shows there. */
interface ViewportFrame {
  /** The whole frame, in inches of paper. */
  frame: Box;
  /** What the crop leaves of it. */
  visible: Box;
  /** The point of the drawing in the middle of the whole frame. */
  contentCenter: UvPoint;
  /** The part of the drawing that the visible part of the frame shows. */
  printedBounds: UvBounds;
  /** Its width is that of a wall tag: it can't be dragged. */
  followsTag: boolean;
  /** How far the visible part reaches below the frame, for texts under a drawing. */
  drop: number;
}

export interface ViewportViewModel extends ViewportFrame {
  viewport: SheetViewport;
  content: ViewportContent;
  /** The visible part of the frame on the canvas. */
  screen: Box;
  /** From the units of the drawing to the canvas. */
  transform: ViewTransform;
}

/** All that the canvas needs to draw a viewport. */
export function viewportViewModel(
  scene: Scene,
  viewport: SheetViewport,
  sheet: SheetTransform,
): ViewportViewModel {
  const whole = viewportContent(scene, viewport);
  const place = viewportFrame(scene, viewport, whole);
  const bounds = fitBoundsToWallTag(scene, viewport, whole.bounds);
  const part = enlargedPart({ ...whole, bounds }, place.printedBounds);
  const drawn = part ? viewportContent(scene, viewport, part) : whole;
  const content = withNumbersInSight(drawn, place.printedBounds);
  const screen = paperRectToScreen(sheet, place.visible);
  return {
    ...place,
    viewport,
    content,
    screen,
    transform: viewportContentTransform(place.printedBounds, screen, {
      scale: viewportScale(viewport),
      pxPerInch: sheet.sheetPxPerInch,
    }),
  };
}

/** What a frame shows of a wall or plan, if not all of it: names stand where they can be read. */
function enlargedPart(content: ViewportContent, printed: UvBounds): UvBounds | undefined {
  if (content.kind !== "shapes") return undefined;
  const { bounds } = content;
  const isWhole =
    printed.minU <= bounds.minU + SAME &&
    printed.maxU >= bounds.maxU - SAME &&
    printed.minV <= bounds.minV + SAME &&
    printed.maxV >= bounds.maxV - SAME;
  return isWhole ? undefined : printed;
}

const SAME = 0.01;

export function viewportFrame(
  scene: Scene,
  viewport: SheetViewport,
  content: ViewportContent = viewportContent(scene, viewport),
): ViewportFrame {
  const { x, y, cropInsets } = viewport;
  const followsTag = followsWallTagWidth(scene, viewport);
  const modelBounds = fitBoundsToWallTag(scene, viewport, content.bounds);
  const size = viewportFrameSize(scene, viewport, modelBounds);
  const crop = croppedFrameRect(size.width, size.height, cropInsets);
  const framed = {
    modelBounds,
    scale: viewportScale(viewport),
    frameWidth: size.width,
    frameHeight: size.height,
    contentCenter: followsTag
      ? { u: 0, v: viewport.contentCenter?.v ?? boundsCenter(modelBounds).v }
      : (viewport.contentCenter ?? middleOfFixedFrame(viewport, content)),
  };
  const printed = croppedModelWindow({ ...framed, cropInsets });
  const drop = frameDrop(viewport, content);
  return {
    frame: { x, y, w: size.width, h: size.height },
    visible: { x: x + crop.x, y: y + crop.y - drop, w: crop.width, h: crop.height + drop },
    contentCenter: boundsCenter(viewportModelWindow(framed)),
    printedBounds: { ...printed, minV: printed.minV - drop * framed.scale },
    ...{ followsTag, drop },
  };
}

/**
 * A frame that goes round its whole drawing reaches down to the last text, in inches of paper. Its
 * corner stays where it is stored, so that the drawing in it does too.
 */
function frameDrop(viewport: SheetViewport, content: ViewportContent): number {
  const { frameHeight, contentCenter, cropInsets } = viewport;
  if (isFrameSide(frameHeight) || contentCenter || (cropInsets?.bottom ?? 0) > 0) return 0;
  const foot = (content.kind === "shapes" && content.foot) || content.bounds.minV;
  return Math.max(0, content.bounds.minV - foot) / viewportScale(viewport);
}

/** A note at the edge of a schematic moves nothing in a frame that keeps its size. */
function middleOfFixedFrame(
  { frameWidth, frameHeight }: SheetViewport,
  content: ViewportContent,
): UvPoint | undefined {
  const isFixed = isFrameSide(frameWidth) && isFrameSide(frameHeight);
  return isFixed && content.kind === "schematic" ? content.model.middle : undefined;
}

/** The visible part becomes the whole frame, and shows the same at the same place. */
export function frameWithoutCrop(
  { cropInsets }: SheetViewport,
  { visible, printedBounds }: ViewportFrame,
): Partial<SheetViewport> {
  const { x, y, w: frameWidth, h: frameHeight } = visible;
  const contentCenter = boundsCenter(printedBounds);
  const placement = { x, y, frameWidth, frameHeight, contentCenter, cropInsets: undefined };
  return { ...placement, ...(hasCropInsets(cropInsets) && { wholeDrawing: undefined }) };
}

/** Another scale keeps the lower left corner and what is in sight: the frame grows or shrinks. */
export function withFrameAtScale(
  viewport: SheetViewport,
  patch: Partial<SheetViewport>,
): Partial<SheetViewport> {
  if (!patch.scale) return patch;
  const growth = viewportScale(viewport) / patch.scale;
  const { x, y, frameWidth, frameHeight, cropInsets } = viewport;
  return {
    ...patch,
    ...(frameWidth && { frameWidth: frameWidth * growth }),
    ...(frameHeight && { frameHeight: frameHeight * growth }),
    ...(cropInsets && {
      x: x + cropInsets.left * (1 - growth),
      y: y + cropInsets.bottom * (1 - growth),
      cropInsets: {
        left: cropInsets.left * growth,
        right: cropInsets.right * growth,
        top: cropInsets.top * growth,
        bottom: cropInsets.bottom * growth,
      },
    }),
  };
}

/** The printed part of a drawing fills the visible part of its frame, from the lower left corner. */
export function viewportContentTransform(
  printedBounds: UvBounds,
  screen: Box,
  { scale, pxPerInch }: { scale: number; pxPerInch: number },
): ViewTransform {
  const pxPerUnit = Math.max(pxPerInch, 1e-6) / scale;
  const frame = {
    origin: { x: screen.x, y: screen.y + screen.h },
    scale: { x: pxPerUnit, y: -pxPerUnit },
    anchor: { x: printedBounds.minU, y: printedBounds.minV },
  };
  return frameTransform(frame, defaultCamera);
}

// ── Looking around inside a viewport ─────────────────────────────────────────

const viewportMinScale = 0.5;
const viewportMaxScale = 1500;

/** What a viewport shows: its scale, and the point of the drawing in the middle of the frame. */
export interface InsideView {
  scale: number;
  contentCenter: UvPoint;
}

/** Zooms the drawing inside its frame; the point under the pointer stays there. */
export function zoomInsideView(view: InsideView, factor: number, pointer: UvPoint): InsideView {
  // As far back as it was zoomed in, the scale is the very same.
  const wanted = Number((view.scale / factor).toPrecision(12));
  const scale = clamp(wanted, viewportMinScale, viewportMaxScale);
  const ratio = scale / view.scale;
  const { u, v } = view.contentCenter;
  return {
    scale,
    contentCenter: {
      u: pointer.u + (u - pointer.u) * ratio,
      v: pointer.v + (v - pointer.v) * ratio,
    },
  };
}

/** The drawing follows a drag, given in pixels with y down. */
export function panInsideView(view: InsideView, drag: Point, pxPerInch: number): InsideView {
  const unitsPerPx = view.scale / Math.max(pxPerInch, 1e-6);
  const { u, v } = view.contentCenter;
  return {
    scale: view.scale,
    contentCenter: { u: u - drag.x * unitsPerPx, v: v + drag.y * unitsPerPx },
  };
}

/** However far the wheel turns, some of the drawing stays in the frame: who would find it again? */
export function keptInSight(
  { scale, contentCenter }: InsideView,
  { viewport, content, contentCenter: before, printedBounds }: ViewportViewModel,
): InsideView {
  const zoom = scale / viewportScale(viewport);
  const drawing = boundsBox(content.bounds);
  const printed = boundsBox(printedBounds);
  const middle = boxCentre(printed);
  const [aside, above] = [(middle.u - before.u) * zoom, (middle.v - before.v) * zoom];
  const beside = centerBeyond(drawing.w, printed.w * zoom);
  const over = centerBeyond(drawing.h, printed.h * zoom);
  const { u, v } = clampPointToBox(
    { u: contentCenter.u + aside, v: contentCenter.v + above },
    {
      ...{ x: drawing.x - beside, w: drawing.w + 2 * beside },
      ...{ y: drawing.y - over, h: drawing.h + 2 * over },
    },
  );
  return { scale, contentCenter: { u: u - aside, v: v - above } };
}

/** How far the middle of a frame may go beyond a drawing: a quarter of the smaller one stays in sight. */
function centerBeyond(drawing: number, frame: number): number {
  return frame / 2 - Math.min(drawing, frame) / 4;
}

/**
 * The change of a viewport that the user has looked around in. A frame without a size of its own
 * would shrink and grow with the drawing in it, so it gets the size that it has.
 */
export function insideViewPatch(
  { frame, drop }: Pick<ViewportFrame, "frame" | "drop">,
  { scale, contentCenter: { u, v } }: InsideView,
): Partial<SheetViewport> {
  return {
    scale,
    contentCenter: { u, v: v - (drop * scale) / 2 },
    ...(drop > 0 && { y: frame.y - drop }),
    frameWidth: frame.w,
    frameHeight: frame.h + drop,
    wholeDrawing: undefined,
  };
}
