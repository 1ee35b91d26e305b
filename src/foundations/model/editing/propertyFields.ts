import type { LongUnit } from "../text/lengths";
import type { ColorAlpha } from "./colors";
import { isSameTree } from "./recordCopies";

/**
 * How editors describe the properties of an item, so that one panel can edit several items of
 * different kinds at once: every selected item becomes a target with a list of fields, and
 * fields that all targets share are merged.
 */

export type FieldValue = string | number | boolean | null;

export interface SelectOption {
  value: string;
  label: string;
}

type FieldControl =
  /** With `lines`, a text of several. */
  | { kind: "text"; lines?: true }
  | { kind: "check" }
  | ({ kind: "number" } & NumberControl)
  | { kind: "select"; options: readonly SelectOption[] }
  /** Degrees, edited only by buttons that turn by a quarter. */
  | { kind: "turn"; step: number }
  /** A colour-alpha text; an opaque colour has no opacity of its own. */
  | { kind: "color"; opaque?: boolean }
  /** A scale-choice text. */
  | { kind: "scale" };

interface NumberControl {
  min: number;
  max: number;
  step: number;
  /** The number is a length in inches, and may be typed as any length. */
  parseFeet?: boolean;
  /** The same for a length in feet or metres */
  unit?: LongUnit;
}

export interface PropertyField {
  /** The same key means the same property on every kind of item that has it. */
  key: string;
  label: string;
  /** The value names one item (an id, a tag): never offered for several items at once. */
  unique?: boolean;
  control: FieldControl;
}

/** Decides which records an edit goes to. */
export type PropertyTargetKind =
  | "component"
  | "component-mark"
  | "component-measure"
  | "plate-connection"
  | "plate-mark"
  | "schematic-device"
  | "schematic-mark"
  | "schematic-link"
  | "sheet-mark"
  | "sheet-viewport"
  | "sheet-tag"
  | "sheet-table"
  | "viewport-item";

/** One selected item. Built afresh from the current scene on every drawing, never kept. */
export interface PropertyTarget {
  id: string;
  kind: PropertyTargetKind;
  fields: readonly PropertyField[];
  /** The item's value with its defaults applied; nothing for a key that it does not know. */
  read: (key: string) => FieldValue | undefined;
}

/** A field that all selected items have. */
export interface SharedField {
  key: string;
  label: string;
  control: FieldControl;
  mixed: boolean;
  /** The common value; null when mixed. Of mixed colours it is the part that they share. */
  value: FieldValue;
}

// ── making fields ────────────────────────────────────────────────────────────

export function textField(key: string, label: string, unique = false): PropertyField {
  return { key, label, unique, control: { kind: "text" } };
}

export function linesField(key: string, label: string): PropertyField {
  return { key, label, control: { kind: "text", lines: true } };
}

export function colorField(key: string, label: string): PropertyField {
  return { key, label, control: { kind: "color" } };
}

export function checkField(key: string, label: string): PropertyField {
  return { key, label, control: { kind: "check" } };
}

export function numberField(key: string, label: string, range: NumberControl): PropertyField {
  return { key, label, control: { kind: "number", ...range } };
}

export function selectField(
  key: string,
  label: string,
  options: readonly SelectOption[],
): PropertyField {
  return { key, label, control: { kind: "select", options } };
}

export const textAlignOptions: readonly SelectOption[] = [
  { value: "left", label: "Left" },
  { value: "center", label: "Center" },
  { value: "right", label: "Right" },
];

export const verticalTextAlignOptions: readonly SelectOption[] = [
  { value: "top", label: "Top" },
  { value: "center", label: "Middle" },
  { value: "bottom", label: "Bottom" },
];

export const textSideOptions: readonly SelectOption[] = [
  { value: "top", label: "Top" },
  { value: "right", label: "Right" },
  { value: "bottom", label: "Bottom" },
  { value: "left", label: "Left" },
];

// ── values that hold two things in one text ──────────────────────────────────

export function colorAlphaValue(color: string, alpha: number): string {
  return `${color}|${alpha}`;
}

export function parseColorAlphaValue(text: string): { color: string; alpha: number } {
  const [color, alpha] = colorParts(text);
  return { color, alpha: readNumber(alpha) ?? 1 };
}

/** For several items: either part alone, "#ff0000|" or "|0.5", leaves each item the other one. */
export function colorPartValue({ color = "", alpha }: Partial<ColorAlpha>): string {
  return `${color}|${alpha ?? ""}`;
}

/** The value with the missing part of the item's own. Who picks a colour wants to see it. */
export function withOwnColorPart(value: string, own: string): string {
  const [ownColor, ownAlpha] = colorParts(own);
  const [color, alpha] = colorParts(value);
  return `${color || ownColor}|${alpha || (ownAlpha === "0" ? "1" : ownAlpha)}`;
}

function commonColorPart(values: readonly FieldValue[]): string {
  const [first = ["", ""], ...others] = values.map((value) => colorParts(String(value ?? "")));
  return first.map((part, i) => (others.every((other) => other[i] === part) ? part : "")).join("|");
}

function colorParts(text: string): [color: string, alpha: string] {
  const bar = text.lastIndexOf("|");
  return bar < 0 ? [text, ""] : [text.slice(0, bar), text.slice(bar + 1)];
}

/** The scale counts model inches per paper inch, as `scale` of viewports and tags does. */
export function scaleChoiceValue(scale: number, custom: boolean): string {
  return `${custom ? "custom" : "preset"}:${scale}`;
}

export function parseScaleChoiceValue(text: string): { scale: number; custom: boolean } | null {
  const colon = text.indexOf(":");
  if (colon < 0) return null;
  const scale = readNumber(text.slice(colon + 1));
  return scale === null ? null : { scale, custom: text.startsWith("custom:") };
}

function readNumber(text: string): number | null {
  if (text.trim() === "") return null;
  const value = Number(text);
  return Number.isFinite(value) ? value : null;
}

// ── what several items share ─────────────────────────────────────────────────

/**
 * The fields that every target has in the same form, in the order of the first target. None for one
 * item alone, which has an inspector of its own.
 */
export function mergeSharedFields(targets: readonly PropertyTarget[]): SharedField[] {
  const first = targets[0];
  if (!first || targets.length < 2) return [];
  const shared = new Map<string, SharedField>();
  for (const field of first.fields) {
    if (shared.has(field.key)) continue;
    const control = sharedControl(field, targets);
    if (!control) continue;
    const values = targets.map((target) => target.read(field.key) ?? null);
    const value = values[0] ?? null;
    const mixed = values.some((other) => other !== value);
    const { key, label } = field;
    const common = control.kind === "color" ? commonColorPart(values) : null;
    shared.set(key, { key, label, control, mixed, value: mixed ? common : value });
  }
  return [...shared.values()];
}

/** All fields of one item alone, as panels show them */
export function ownFields({ fields, read }: PropertyTarget): SharedField[] {
  return fields.map((field) => ({ ...field, mixed: false, value: read(field.key) ?? null }));
}

/** The control that serves all targets, or nothing when one lacks the field or edits it otherwise. */
function sharedControl(
  field: PropertyField,
  targets: readonly PropertyTarget[],
): FieldControl | null {
  const optionLists: (readonly SelectOption[])[] = [];
  for (const target of targets) {
    const own = target.fields.find((other) => other.key === field.key);
    if (!own || own.unique || !controlsMatch(field.control, own.control)) return null;
    if (own.control.kind === "select") optionLists.push(own.control.options);
  }
  if (field.control.kind !== "select") return field.control;
  const options = commonSelectOptions(optionLists);
  return options.length > 0 ? { kind: "select", options } : null;
}

/** Whether two fields of one key can be edited by one control. */
function controlsMatch(a: FieldControl, b: FieldControl): boolean {
  if (a.kind === "number" || a.kind === "turn") return isSameTree(a, b);
  if (a.kind === "color" && b.kind === "color") return !a.opaque === !b.opaque;
  return a.kind === b.kind;
}

/** The options of the first list that every other list offers too. */
function commonSelectOptions(lists: readonly (readonly SelectOption[])[]): SelectOption[] {
  const [first = [], ...others] = lists;
  return first.filter(({ value }) =>
    others.every((list) => list.some((option) => option.value === value)),
  );
}

export function isSharedField(target: PropertyTarget, key: string): boolean {
  return target.fields.some((field) => field.key === key && !field.unique);
}

/** The ids of the targets of some kinds that an edit of one field reaches, in selection order. */
export function targetIdsWithField(
  targets: readonly PropertyTarget[],
  key: string,
  kinds: readonly PropertyTargetKind[],
): string[] {
  return targets
    .filter((target) => kinds.includes(target.kind) && isSharedField(target, key))
    .map((target) => target.id);
}

export function selectionCountLabel(count: number): string {
  return count === 1 ? "1 item selected" : `${count} items selected`;
}
