import type { AnnotationModulePiece, AnnotationType, SceneConnection } from "../scene";
import { widestLineWidth } from "./drawingFont";
import { roundHundredths } from "./lengths";

/** Text sizes are points on paper, whatever the scale of the drawing they stand in. */
export const pointsPerInch = 72;
export const noteTextSize = 9;
export const titleTextSize = 14;
export const minTextSize = 1;
export const maxTextSize = 400;
export const textSizePresets = [6, 8, 9, 10, 12, 14, 18, 24, 36] as const;

export function textSizePresetLabel(size: number): string {
  if (size === noteTextSize) return `${size} pt (note)`;
  if (size === titleTextSize) return `${size} pt (title)`;
  return `${size} pt`;
}

export function textSizeOrDefault(size: unknown, fallback = noteTextSize): number {
  return isPositive(size) ? size : fallback;
}

function isPositive(value: unknown): value is number {
  return typeof value === "number" && Number.isFinite(value) && value > 0;
}

/** Turns a text size in points into its height in the drawing. */
export type TextHeightOf = (size?: number) => number;

/** `scale` is the drawing scale: model inches for one inch of paper. */
export function pointsToModelInches(scale: number | undefined): TextHeightOf {
  const modelPerPaper = isPositive(scale) ? scale : 1;
  return (size) => (textSizeOrDefault(size) * modelPerPaper) / pointsPerInch;
}

export function textHeightInches(size: number | undefined, scale: number | undefined): number {
  return pointsToModelInches(scale)(size);
}

/** Model inches: the height of labels that have no size of their own. */
export const defaultLabelHeight = 1.7;

export const fixedLabelHeight: TextHeightOf = () => defaultLabelHeight;

/** Width that a label takes at a text height; short ones still get a box that can be hit. */
export function labelTextWidth(text: string, height: number): number {
  return Math.max(widestLineWidth(text.split("\n"), height), height * 1.5);
}

/** Room for a label. It is one line high, also for a label of several lines. */
export function labelBoxSize(
  text: string,
  size: number | undefined,
  heightOf: TextHeightOf,
): { w: number; h: number } {
  const h = heightOf(size);
  return { w: labelTextWidth(text, h), h };
}

// ── Sizes by name, in older projects and library files ───────────────────────

/** Model inches. */
export const legacyTextSizes = { small: 1.4, medium: 1.7, large: 2.1, xlarge: 3.5, huge: 6 };
export type TextSizeName = keyof typeof legacyTextSizes;
/** Sheets and elevations count as "model", schematics and wall plates as "pixel". */
export type TextSurface = "model" | "plan" | "pixel";
export interface TextSizeContext {
  surface: TextSurface;
  scale: number;
}

export function isTextSizeName(value: unknown): value is TextSizeName {
  return typeof value === "string" && Object.hasOwn(legacyTextSizes, value);
}

export function legacyTextSizeInches(name: TextSizeName, surface: TextSurface): number {
  const height = legacyTextSizes[name];
  if (surface === "plan") return (height * legacyTextSizes.huge) / legacyTextSizes.medium;
  // "huge" was never enlarged there, and so came out smaller than "xlarge".
  if (surface === "pixel" && height < legacyTextSizes.huge) return height * 8;
  return height;
}

export function legacyTextSizePoints(
  name: TextSizeName,
  surface: TextSurface,
  scale: number,
): number {
  return (legacyTextSizeInches(name, surface) * pointsPerInch) / scale;
}

export function legacyTextSizeValue(name: TextSizeName, context: TextSizeContext): number {
  const points = legacyTextSizePoints(name, context.surface, context.scale);
  return roundHundredths(points) > 0 ? roundHundredths(points) : points;
}

/** A name becomes its number; a missing size that of the fallback; anything else stays. */
export function migratedTextSize(
  value: unknown,
  context: TextSizeContext,
  fallbackName?: TextSizeName,
): unknown {
  if (isTextSizeName(value)) return legacyTextSizeValue(value, context);
  const missing = value === undefined || value === null;
  return missing && fallbackName ? legacyTextSizeValue(fallbackName, context) : value;
}

/** Items of an older file: their size may be a name, or nothing at all. */
interface SizedItem {
  textSize?: unknown;
}

export function assignTextSize(item: SizedItem, value: unknown): void {
  if (value === undefined || value === null) delete item.textSize;
  else item.textSize = value;
}

const annotationsWithText: readonly AnnotationType[] = ["text", "callout", "tag", "tagKey"];

/** The size that markup without one was drawn with. */
export function defaultTextSizeName(
  annotationType: AnnotationType,
  onPlan: boolean,
): TextSizeName | undefined {
  if (!annotationsWithText.includes(annotationType)) return undefined;
  return onPlan && annotationType !== "tag" ? "large" : "medium";
}

/** The three functions below change the items in place; `withDefaults` fills in missing sizes. */
export function migrateAnnotationTextSizes(
  annotations: readonly (SizedItem & { annotationType: AnnotationType })[] | undefined,
  context: TextSizeContext,
  withDefaults: boolean,
): void {
  const onPlan = context.surface === "plan";
  for (const item of annotations ?? []) {
    const fallback = withDefaults ? defaultTextSizeName(item.annotationType, onPlan) : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}

export function migrateConnectionTextSizes(
  connections: readonly SceneConnection[] | undefined,
  context: TextSizeContext,
  withDefaults: boolean,
): void {
  for (const item of connections ?? []) {
    const fallback = withDefaults ? "medium" : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}

export function migrateModulePieceTextSizes(
  pieces: readonly AnnotationModulePiece[] | undefined,
  { scale }: TextSizeContext,
  withDefaults: boolean,
): void {
  const context: TextSizeContext = { surface: "model", scale };
  for (const item of pieces ?? []) {
    const { annotationType } = item.annotation;
    const fallback = withDefaults ? defaultTextSizeName(annotationType, false) : undefined;
    assignTextSize(item, migratedTextSize(item.textSize, context, fallback));
  }
}
