import { isRecord } from "../../foundations/model/files/unknownValues";
import type {
  CableLabelPlacement,
  ColorHex,
  Direction,
  Id,
  RackWidth,
  SignalLineStyle,
} from "../../foundations/model/scene";

/**
 * Single values as a project file may hold them: each reader gives the value when it is usable and
 * nothing when it is not, so that the caller can put the default in its place.
 */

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

export function textOf(value: unknown): string | undefined {
  return typeof value === "string" ? value : undefined;
}

/** A text with something to read in it, as stored: blanks at its ends stay. */
export function filledText(value: unknown): string | undefined {
  return typeof value === "string" && value.trim() !== "" ? value : undefined;
}

export function textListOf(value: unknown): string[] | undefined {
  const texts = listOf(value).filter((entry) => filledText(entry) !== undefined) as string[];
  return texts.length > 0 ? texts : undefined;
}

export function positiveNumber(value: unknown): number | undefined {
  return typeof value === "number" && Number.isFinite(value) && value > 0 ? value : undefined;
}

/** Also reads a number that was stored as text. */
export function numberOf(value: unknown): number | undefined {
  if (value === undefined || value === null) return undefined;
  const number = Number(value);
  return Number.isFinite(number) ? number : undefined;
}

export function lineWeightOf(value: unknown): number | undefined {
  const weight = numberOf(value);
  return weight === undefined ? undefined : Math.min(Math.max(weight, 0.25), 6);
}

export function colorOf(value: unknown): ColorHex | undefined {
  return typeof value === "string" && /^#[0-9a-fA-F]{6}$/.test(value) ? value : undefined;
}

export const lineStyleOf = choiceOf<SignalLineStyle>("solid", "dashed", "dotted", "dashDot");
export const directionOf = choiceOf<Direction>("in", "out", "bidirectional");
export const rackWidthOf = choiceOf<RackWidth>("full", "half", "third", "quarter");
export const labelPlacementOf = choiceOf<CableLabelPlacement>("center", "ends", "none");

function choiceOf<Choice extends string>(...choices: Choice[]) {
  return (value: unknown): Choice | undefined => choices.find((choice) => choice === value);
}

/** The record without the fields that have no value, so that a file does not name them. */
export function definedFields<T extends object>(record: T): T {
  const fields = Object.entries(record).filter(([, value]) => value !== undefined);
  return Object.fromEntries(fields) as T;
}
