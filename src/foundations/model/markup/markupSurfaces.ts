import type { Box } from "../geometry/boxes";
import { defaultViewportScale } from "../paper/paperScales";
import { boundaryScale } from "../paper/paperSizes";
import type { AnnotationType, PhysicalView } from "../scene";
import { annotationDefaultSize } from "./annotation";
import { markupTypes } from "./markupTypes";

/** What differs for markup between the surfaces */
export interface MarkupSurface {
  yDown: boolean;
  /** Drawing units for one inch of paper */
  textScale: number;
  /** Leaders of callouts start longer on a plan. */
  onPlan: boolean;
  /** Of new markup: what was drawn stays as it is, but a box without any side could not be seen. */
  leastDrawn: Pick<Box, "w" | "h">;
  /** What a handle leaves of a box. */
  leastResized: Pick<Box, "w" | "h">;
  /** Size of an item that a click placed. */
  clickedSize: (type: AnnotationType) => { w: number; h: number };
  /** Screen pixels: side of the box handles, radius of the round ones. */
  boxHandlePx: number;
  circleHandlePx: number;
  leaderHandlePx: number;
  /** While snapping is on, items are drawn and moved on multiples of this. */
  grid?: number;
  /** The same for the edges of a resized box. */
  resizeGrid?: number;
}

export const schematicMarkup: MarkupSurface = {
  yDown: true,
  textScale: boundaryScale,
  onPlan: false,
  leastDrawn: { w: 0.25, h: 0.25 },
  leastResized: { w: 4, h: 4 },
  clickedSize: (type) => markupTypes[type].size.page,
  boxHandlePx: 8,
  circleHandlePx: 5.6,
  leaderHandlePx: 7,
};

/** Plates count 120 pixels for an inch and snap to eighths of it. */
export const plateMarkup: MarkupSurface = { ...schematicMarkup, textScale: 120, grid: 15 };

const inchHandles = { boxHandlePx: 10, circleHandlePx: 6, leaderHandlePx: 6 };
const leastOnSheet = { w: 0.15, h: 0.12 };
const leastInRoom = { w: 0.01, h: 0.01 };

/** Sheets move all selected items together, and snap them as they do it. */
export const sheetMarkup: MarkupSurface = {
  yDown: false,
  textScale: 1,
  onPlan: false,
  leastDrawn: leastOnSheet,
  leastResized: leastOnSheet,
  clickedSize: (type) => annotationDefaultSize(type, "sheet"),
  ...inchHandles,
  resizeGrid: 0.125,
};

export const elevationMarkup: MarkupSurface = {
  yDown: false,
  textScale: 1,
  onPlan: false,
  leastDrawn: leastInRoom,
  leastResized: leastInRoom,
  clickedSize: (type) => annotationDefaultSize(type, "model"),
  ...inchHandles,
};

/**
 * On an elevation or a plan. Texts are as large as their paper asks, so that below the usual scale
 * their boxes must grow with them. A plan without a scale is drawn at its true size, as a sheet is.
 */
export function roomMarkup({ view, textScale }: { view: PhysicalView; textScale: number }) {
  const onPlan = view === "plan";
  const { clickedSize } = onPlan && textScale === 1 ? sheetMarkup : elevationMarkup;
  const noteGrowth = Math.max(1, textScale / defaultViewportScale);
  const surface: MarkupSurface = {
    ...elevationMarkup,
    onPlan,
    textScale,
    clickedSize: (type) => {
      const { w, h } = clickedSize(type);
      const growth = markupTypes[type].isNote ? noteGrowth : 1;
      return { w: w * growth, h: h * growth };
    },
  };
  return surface;
}
