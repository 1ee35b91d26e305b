import { parseCssColor } from "../editing/colors";
import { clamp } from "../geometry/clamp";
import type {
  CableLabelPlacement,
  ColorHex,
  Direction,
  Id,
  RackWidth,
  SignalLineStyle,
} from "../scene";
import { isRecord } from "./unknownValues";

/** Single values as a project file may hold them. */

/** Gives the value when it is usable, and nothing when it is not: the caller knows the default. */
export interface Reader<T> {
  (value: unknown): T | undefined;
  /** Is never there: the type check names a reader that misses a choice which the field may hold. */
  misses?: (value: T) => void;
}
export type AnyReader = (value: unknown) => unknown;

export type StoredRecord = Record<string, unknown>;

export function listOf(value: unknown): unknown[] {
  return Array.isArray(value) ? value : [];
}

/** Records that can be found by their id; everything else in the list is dropped. */
export function recordsWithId(value: unknown): (StoredRecord & { id: Id })[] {
  return listOf(value).filter(
    (entry): entry is StoredRecord & { id: Id } => isRecord(entry) && typeof entry.id === "string",
  );
}

export function oneOf<const Choice>(...choices: Choice[]): Reader<Choice> {
  return (value) => choices.find((choice) => choice === value);
}

export const text: Reader<string> = (value) => (typeof value === "string" ? value : undefined);
export const id: Reader<Id> = text;
export const flag: Reader<boolean> = (value) => (typeof value === "boolean" ? value : undefined);

/** Plans in world coordinates reach far, but from some distance on no drawing can be computed. */
const FARTHEST = 1e9;

export const number = numberBetween(-FARTHEST, FARTHEST);
export const size = numberBetween(0, FARTHEST);
export const scale = numberBetween(1e-6, FARTHEST);
export const share = numberBetween(0, 1);

export function numberBetween(least: number, most: number): Reader<number> {
  return (value) =>
    typeof value === "number" && value >= least && value <= most ? value : undefined;
}

/** Colours go into the page's styles, where another text could name an address to be loaded. */
export const color: Reader<ColorHex> = (value) =>
  typeof value === "string" && parseCssColor(value) ? value : undefined;

/** Pictures stand in the file itself: nothing is ever fetched for one. */
export const picture: Reader<string> = (value) =>
  typeof value === "string" && /^\s*data:image\//i.test(value) ? value : undefined;

/** A text with something to read in it, as stored: blanks at its ends stay. */
export function filledText(value: unknown): string | undefined {
  return typeof value === "string" && value.trim() !== "" ? value : undefined;
}

export function textList(value: unknown): string[] | undefined {
  const texts = listOf(value).filter((entry) => filledText(entry) !== undefined) as string[];
  return texts.length > 0 ? texts : undefined;
}

export function positiveNumber(value: unknown): number | undefined {
  return typeof value === "number" && Number.isFinite(value) && value > 0 ? value : undefined;
}

/** Also reads a number that was stored as text. */
export function anyNumber(value: unknown): number | undefined {
  if (value === undefined || value === null) return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

export function lineWeight(value: unknown): number | undefined {
  const weight = anyNumber(value);
  return weight === undefined ? undefined : clamp(weight, 0.25, 6);
}

export function hexColor(value: unknown): ColorHex | undefined {
  return typeof value === "string" && /^#[0-9a-fA-F]{6}$/.test(value) ? value : undefined;
}

export const lineStyle = oneOf<SignalLineStyle>("solid", "dashed", "dotted", "dashDot");
export const direction = oneOf<Direction>("in", "out", "bidirectional");
export const rackWidth = oneOf<RackWidth>("full", "half", "third", "quarter");
export const labelPlacement = oneOf<CableLabelPlacement>("center", "ends", "none");

/** The record without the fields that have no value, so that a file does not name them. */
export function definedFields<T extends object>(record: T): T {
  const fields = Object.entries(record).filter(([, value]) => value !== undefined);
  return Object.fromEntries(fields) as T;
}
