import { viewTitles } from "../../foundations/model/canvas/viewState";
import type { SelectOption } from "../../foundations/model/editing/propertyFields";
import type { Box } from "../../foundations/model/geometry/boxResize";
import type { ColorHex, Point, SheetViewport } from "../../foundations/model/scene";

// ── Border and fill ──────────────────────────────────────────────────────────

type BorderColor = NonNullable<SheetViewport["borderColor"]>;
type BorderWidth = NonNullable<SheetViewport["borderWidth"]>;

/** Ink on paper, not colours of the program. */
const borderColors: Readonly<Record<BorderColor, ColorHex>> = {
  black: "#111827",
  graphite: "#374151",
  gray: "#9ca3af",
  blue: "#2563eb",
  red: "#dc2626",
  green: "#16a34a",
  violet: "#7c3aed",
};

const borderWidths: Readonly<Record<BorderWidth, number>> = {
  hairline: 0.75,
  thin: 1.25,
  medium: 2,
  heavy: 3.5,
};

export const lineStyleOptions: readonly SelectOption[] = [
  { value: "solid", label: "Solid" },
  { value: "dashed", label: "Dashed" },
  { value: "thinDashed", label: "Fine dashed" },
  { value: "centerline", label: "Centerline" },
];

export const defaultViewportBorder = {
  showBorder: true,
  borderStyle: "solid",
  borderWidth: "thin",
  borderColor: "graphite",
} as const satisfies Partial<SheetViewport>;

/** A width of the user's own wins over the named one. */
export function borderWidthPx({
  borderWidth = defaultViewportBorder.borderWidth,
  borderWidthPx: own,
}: Pick<SheetViewport, "borderWidth" | "borderWidthPx">): number {
  if (own !== undefined && own > 0 && Number.isFinite(own)) return own;
  return borderWidths[borderWidth] ?? borderWidths.thin;
}

export function borderColorHex({
  borderColor = defaultViewportBorder.borderColor,
  borderColorHex: own,
}: Pick<SheetViewport, "borderColor" | "borderColorHex">): ColorHex {
  if (own && isHexColor(own)) return own;
  return borderColors[borderColor] ?? borderColors.graphite;
}

export function hexColorOrWhite(text: string | undefined): ColorHex {
  const color = text?.trim() ?? "";
  return isHexColor(color) ? color : "#ffffff";
}

function isHexColor(text: string): boolean {
  return /^#[0-9a-f]{6}$/i.test(text);
}

/** What lies behind the drawing in a viewport; null when the paper shows through. */
export function viewportFill({
  fillAlpha,
  fillColor,
  fill,
}: Pick<SheetViewport, "fill" | "fillAlpha" | "fillColor">): {
  color: ColorHex;
  alpha: number;
} | null {
  if (fillAlpha === undefined || !Number.isFinite(fillAlpha)) {
    return fill === true ? { color: "#ffffff", alpha: 1 } : null;
  }
  const alpha = Math.min(1, fillAlpha);
  return alpha > 0 ? { color: hexColorOrWhite(fillColor), alpha } : null;
}

// ── Texts of a tag ───────────────────────────────────────────────────────────

/** The title of a sheet tag that has none. */
export const defaultSheetTagTitle = "DETAIL";

export function viewportTitle({ title, view }: Pick<SheetViewport, "title" | "view">): string {
  return title?.trim() || viewTitles[view];
}

const MAX_TAG_LENGTH = 3;

/** The text in the circle. */
export function normalizeViewportTag(tag: string | undefined): string {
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
 * size. All sizes are pixels at zoom 1 and grow with the zoom.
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
/** From the left edge of the frame to the middle of the circle */
const CIRCLE_MIDDLE = tagCircleRadius + 2;
const TEXT_INDENT = 28;

export interface TagPlace {
  /** On screen; without a size for a sheet tag. */
  frame: Box;
  zoom: number;
  /** Pixels of one inch of paper, at this zoom. */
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
  circle: Point & { radius: number };
}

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
    textX: showCircle ? frame.x + TEXT_INDENT * zoom : frame.x,
    circle: { x: circleX, y: lineY, radius },
  };
}

export function titleLineEndX(
  lineStartX: number,
  frameRightX: number,
  { lineLength = 0, pxPerInch }: Pick<TagPlace, "lineLength" | "pxPerInch">,
): number {
  const length = lineLength * pxPerInch;
  return length > 0 && Number.isFinite(length) ? lineStartX + length : frameRightX;
}

/** The frame without a size under which a sheet tag is drawn: the middle of its circle is its place. */
export function sheetTagScreenBox({ x, y }: Point, zoom: number): Box {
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
