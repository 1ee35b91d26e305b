import { widestLineWidth } from "./drawingFont";

/** Text sizes are points on paper, whatever the scale of the drawing they stand in. */
export const pointsPerInch = 72;
export const noteTextSize = 9;
const titleTextSize = 14;
export const minTextSize = 1;
export const maxTextSize = 400;
export const textSizePresets = [6, 8, 9, 10, 12, 14, 18, 24, 36] as const;

export function textSizePresetLabel(size: number): string {
  if (size === noteTextSize) return `${size} pt (note)`;
  if (size === titleTextSize) return `${size} pt (title)`;
  return `${size} pt`;
}

function isPositive(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value) && value > 0;
}

/** Turns a text size in points into its height in the drawing. */
export type TextHeightOf = (size?: number) => number;

/** `scale` is the drawing scale: model inches for one inch of paper. */
export function pointsToModelInches(scale: number | undefined): TextHeightOf {
  const modelPerPaper = isPositive(scale) ? scale : 1;
  return (size) => ((isPositive(size) ? size : noteTextSize) * modelPerPaper) / pointsPerInch;
}

export function textHeightInches(size: number | undefined, scale: number | undefined): number {
  return pointsToModelInches(scale)(size);
}

/** Model inches: the height of labels that have no size of their own. */
export const defaultLabelHeight = 1.7;

/** Width that a label takes at a text height; short ones still get a box that can be hit. */
export function labelTextWidth(text: string, height: number): number {
  return Math.max(widestLineWidth(text.split("\n"), height), height * 1.5);
}
