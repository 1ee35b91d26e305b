import type { AnnotationType } from "../scene";
import { annotationDefaultSize } from "./annotation";

/** What differs for markup between the surfaces */
export interface MarkupSurface {
  yDown: boolean;
  /** Leaders of callouts start longer on a plan. */
  onPlan: boolean;
  smallestBox: { w: number; h: number };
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
  onPlan: false,
  smallestBox: { w: 4, h: 4 },
  clickedSize: (type) => {
    if (type === "line" || type === "arrow") return { w: 80, h: 8 };
    if (type === "text" || type === "callout") return { w: 120, h: 36 };
    return type === "graphic" ? { w: 160, h: 120 } : { w: 48, h: 36 };
  },
  boxHandlePx: 8,
  circleHandlePx: 5.6,
  leaderHandlePx: 7,
};

/** Plates count 120 pixels for an inch and snap to eighths of it. */
export const plateMarkup: MarkupSurface = { ...schematicMarkup, grid: 15 };

const inchHandles = { boxHandlePx: 10, circleHandlePx: 6, leaderHandlePx: 6 };

/** Sheets move all selected items together, and snap them as they do it. */
export const sheetMarkup: MarkupSurface = {
  yDown: false,
  onPlan: false,
  smallestBox: { w: 0.15, h: 0.12 },
  clickedSize: (type) => annotationDefaultSize(type, "sheet"),
  ...inchHandles,
  resizeGrid: 0.125,
};

export const elevationMarkup: MarkupSurface = {
  yDown: false,
  onPlan: false,
  smallestBox: { w: 4, h: 4 },
  clickedSize: (type) => annotationDefaultSize(type, "model"),
  ...inchHandles,
};

export const planMarkup: MarkupSurface = { ...elevationMarkup, onPlan: true };

/** A plan without a scale is drawn at its true size, as a sheet is. */
export const paperPlanMarkup: MarkupSurface = {
  ...planMarkup,
  smallestBox: sheetMarkup.smallestBox,
  clickedSize: sheetMarkup.clickedSize,
};
