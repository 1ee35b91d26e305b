import { viewTitles } from "../../../foundations/model/canvas/viewKinds";
import type { Box } from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { defaultViewportScale, scaleLabel } from "../../../foundations/model/paper/paperScales";
import type { Point, SheetTag, SheetViewport } from "../../../foundations/model/scene";
import { boldTextWidth } from "../../../foundations/model/text/drawingFont";

// ── Tags as they are drawn ───────────────────────────────────────────────────

/** A tag as it is drawn: where it hangs, and what it says. A text that is null is hidden. */
export interface DrawnTag extends TagPlace {
  circle: string | null;
  title: string | null;
  scale: string | null;
  showLine: boolean;
  /** Inches of paper up to the next tag; missing where none follows */
  titleRoom?: number;
}

/** The tag under the frame of a viewport, given on screen; null when it is hidden. */
export function viewportTag(
  viewport: SheetViewport,
  frame: Box,
  { pxPerInch, titleRoom }: Pick<DrawnTag, "pxPerInch" | "titleRoom">,
): DrawnTag | null {
  if (viewport.showTag === false) return null;
  const { tag, scale, view, scaleCustom, lineLength } = viewport;
  return {
    ...{ frame, pxPerInch, lineLength, titleRoom },
    zoom: tagZoomOf(pxPerInch),
    showLine: true,
    ...shownTexts(viewport, {
      circle: normalizeViewportTag(tag),
      title: viewportTitle(viewport),
      scale: scaleLabel(scale, view, scaleCustom),
    }),
  };
}

/** A sheet tag, the middle of whose circle is at a point of the screen. */
export function sheetTag(
  tag: SheetTag,
  center: Point,
  { pxPerInch, isSelected }: { pxPerInch: number; isSelected: boolean },
): DrawnTag {
  const isHidden = tag.showTag === false;
  const texts = {
    circle: normalizeViewportTag(tag.tag),
    title: tag.title?.trim() || defaultSheetTagTitle,
    scale: scaleLabel(tag.scale ?? defaultViewportScale, "plan", tag.scaleCustom),
  };
  const zoom = tagZoomOf(pxPerInch);
  return {
    ...{ pxPerInch, zoom },
    frame: sheetTagScreenBox(center, zoom),
    lineLength: tag.lineLength,
    // The line of a hidden tag is the only thing to find it by again.
    showLine: !isHidden || isSelected,
    ...shownTexts(isHidden ? allHidden : tag, texts),
  };
}

type TextSwitches = Pick<SheetTag, "showCircle" | "showTitle" | "showScale">;

const allHidden: TextSwitches = { showCircle: false, showTitle: false, showScale: false };

function shownTexts(
  { showCircle = true, showTitle = true, showScale = true }: TextSwitches,
  { circle, title, scale }: { circle: string; title: string; scale: string },
) {
  return {
    showCircle,
    circle: showCircle ? circle : null,
    title: showTitle ? title : null,
    scale: showScale ? scale : null,
  };
}

// ── Texts of a tag ───────────────────────────────────────────────────────────

/** The title of a sheet tag that has none. */
export const defaultSheetTagTitle = "DETAIL";

export function viewportTitle({ title, view }: Pick<SheetViewport, "title" | "view">): string {
  return title?.trim() || viewTitles[view];
}

const MAX_TAG_LENGTH = 3;

/** The text in the circle. */
function normalizeViewportTag(tag: string | undefined): string {
  return tag?.trim().slice(0, MAX_TAG_LENGTH) || "1";
}

/** The first number from 1 to 99 that none of the items has as its tag. */
export function nextFreeTagNumber(items: readonly { tag?: string }[]): string {
  const taken = new Set(items.map(({ tag }) => tag?.trim()));
  for (let number = 1; number < 100; number++) {
    if (!taken.has(String(number))) return String(number);
  }
  return String(items.length + 1);
}

// ── Tag under a drawing ──────────────────────────────────────────────────────

/**
 * The tag hangs under the frame of a viewport. A sheet tag is the same thing under a frame of no
 * size. Sizes are pixels of a sheet with 48 of them to the inch: titles 0.2 inches high, as on
 * drawings that are read at arm's length, and the same on every screen as on paper.
 *
 *   frame.x            ┌ textX
 *   ┌──────────────────────────────── frame ─────┐
 *   └────────────────────────────────────────────┘
 *     ╭───╮            TITLE
 *     │ 1 ├────────────────────────────────────●  lineY
 *     ╰───╯            1/4" = 1'-0"
 *         └ lineStartX                 lineEndX ┘
 */
export const tagBandHeight = 38;
export const tagCircleRadius = 10;
/** Of titles and scales. */
export const viewportTagTextSize = 10;
/** From the left edge of the frame to the middle of the circle, and to the texts */
const CIRCLE_MIDDLE = tagCircleRadius + 2;
export const titleIndent = 28;

const tagPixelsPerInch = 48;
/** Inches of paper for one pixel of a tag */
export const tagPixelInches = 1 / tagPixelsPerInch;

function tagZoomOf(pxPerInch: number): number {
  return pxPerInch / tagPixelsPerInch;
}

interface TagPlace {
  /** On screen; without a size for a sheet tag. */
  frame: Box;
  /** Screen pixels for one pixel of a tag */
  zoom: number;
  /** Screen pixels for one inch of paper */
  pxPerInch: number;
  showCircle: boolean;
  /** Inches of paper; without it the line ends with the frame. */
  lineLength?: number;
}

export interface TagLayout {
  lineY: number;
  lineStartX: number;
  lineEndX: number;
  /** Left end of title and scale */
  textX: number;
  /** Their baselines */
  titleY: number;
  scaleY: number;
  circle: Point & { radius: number };
}

/** From the line up to the title, and down to the scale */
const TITLE_RISE = 6;
const SCALE_DROP = 13;

export function viewportTagLayout(place: TagPlace): TagLayout {
  const { frame, zoom, showCircle } = place;
  const lineY = frame.y + frame.h + (tagBandHeight / 2) * zoom;
  const circleX = frame.x + CIRCLE_MIDDLE * zoom;
  const radius = tagCircleRadius * zoom;
  const lineStartX = showCircle ? circleX + radius : frame.x;
  return {
    lineY,
    lineStartX,
    lineEndX: titleLineEndX(lineStartX, frame.x + frame.w, place),
    textX: showCircle ? frame.x + titleIndent * zoom : frame.x,
    titleY: lineY - TITLE_RISE * zoom,
    scaleY: lineY + SCALE_DROP * zoom,
    circle: { x: circleX, y: lineY, radius },
  };
}

/** Smaller letters could not be read at arm's length. */
const LEAST_TITLE = 0.6;

/** A long title gets smaller letters before it runs under the next tag. */
export function titleSize({ title, zoom, pxPerInch, titleRoom = Infinity }: DrawnTag): number {
  const size = viewportTagTextSize * zoom;
  const width = boldTextWidth(title ?? "", size);
  return width > 0 ? size * clamp((titleRoom * pxPerInch) / width, LEAST_TITLE, 1) : size;
}

function titleLineEndX(
  lineStartX: number,
  frameRightX: number,
  { lineLength = 0, pxPerInch }: Pick<TagPlace, "lineLength" | "pxPerInch">,
): number {
  const length = lineLength * pxPerInch;
  return length > 0 && Number.isFinite(length) ? lineStartX + length : frameRightX;
}

/** The frame without a size under which a sheet tag is drawn: the middle of its circle is its place. */
function sheetTagScreenBox({ x, y }: Point, zoom: number): Box {
  return { x: x - CIRCLE_MIDDLE * zoom, y: y - (tagBandHeight / 2) * zoom, w: 0, h: 0 };
}

const LINE_SNAP_PX = 8;
const MIN_LINE_LENGTH = 0.25;

/**
 * The length of a line whose end is dragged, in inches of paper. Null at the edge of the frame: from
 * there on the line ends with the frame again, however wide that becomes.
 */
export function dragTitleLineLength(drag: {
  pointerX: number;
  lineStartX: number;
  /** Sheet tags have no frame to snap to. */
  frameRightX?: number;
  pxPerInch: number;
}): number | null {
  const { pointerX, lineStartX, frameRightX, pxPerInch } = drag;
  if (frameRightX !== undefined && Math.abs(pointerX - frameRightX) <= LINE_SNAP_PX) return null;
  return Math.max(MIN_LINE_LENGTH, (pointerX - lineStartX) / Math.max(pxPerInch, 1e-6));
}
