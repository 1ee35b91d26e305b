/*
 * Holds the tools of the drawing panes, the keys that choose them and the choices offered by the
 * property panels. The markup tools are built from one table that pairs a tool with the type it
 * makes; what is known about that type is merged in, and a map by id then answers questions about
 * a tool. The key tables are read in two directions: from a key press to a tool, and from a tool
 * to the label of its shortcut. The lists and maps are built once, when the module loads.
 */
import {
  hasAnyModifier,
  isMacPlatform,
  type KeyPress,
  letterOf,
  shortcutLabel,
} from "../editing/keyboard";
import type { SelectOption } from "../editing/propertyFields";
import type { AnnotationCap, AnnotationType } from "../scene";
import { type MarkupType, markupTypes } from "./markupTypes";

// ── Tools ───────────────────────────────────────────────────────────────────

/** The type of markup that each makes, in the order of every tool row and list */
const madeTypes = {
  annLine: "line",
  annArrow: "arrow",
  annPolyline: "polyline",
  annPolygon: "polygon",
  annArc: "arc",
  annRect: "rect",
  annEllipse: "ellipse",
  annCloud: "cloud",
  annCallout: "callout",
  annText: "text",
  annGraphic: "graphic",
} as const satisfies Record<string, AnnotationType>;

/**
 * Derived from the table above, so a new entry there widens this type too.
 */
export type AnnotationToolId = keyof typeof madeTypes;

/** A tool knows all about the type that it makes. */
interface AnnotationTool extends MarkupType {
  id: AnnotationToolId;
  type: AnnotationType;
}

/**
 * Object.keys returns plain strings, hence the cast. It keeps the order in which the table is
 * written, so moving a line there moves the tool in the rows.
 */
export const annotationTools: readonly AnnotationTool[] = (
  Object.keys(madeTypes) as AnnotationToolId[]
).map((id) => ({ id, type: madeTypes[id], ...markupTypes[madeTypes[id]] }));

export type MeasureToolId = "measure" | "measureArea";

/** Every tool of the drawing panes outside the schematic. */
export type CanvasToolId =
  | "select"
  | "sheetTag"
  | "sheetTable"
  | "conduit"
  | "stub"
  | "wallTag"
  | MeasureToolId
  | AnnotationToolId;

/**
 * Keyed by string rather than by tool id, so that the checks below can be asked about a tool of
 * another kind, such as "select" or "conduit".
 */
const toolsById: ReadonlyMap<string, AnnotationTool> = new Map(
  annotationTools.map((tool) => [tool.id, tool]),
);

export function annotationToolInfo(toolId: AnnotationToolId): AnnotationTool {
  // The map is filled from the same table that defines AnnotationToolId, so the lookup finds an
  // entry for every value the type allows.
  return toolsById.get(toolId) as AnnotationTool;
}

export function isAnnotationTool(toolId: string): toolId is AnnotationToolId {
  return toolsById.has(toolId);
}

/** One drag gives the item its size. */
export function isDragSizeTool(toolId: string): boolean {
  // For a tool that makes no markup the lookup gives undefined, and the answer is false.
  return toolsById.get(toolId)?.manner === "drag";
}

export function isPointPathTool(toolId: string): boolean {
  return toolsById.get(toolId)?.manner === "path";
}

export function isMeasureTool(toolId: string): toolId is MeasureToolId {
  return toolId === "measure" || toolId === "measureArea";
}

/** A double press on such an item edits its text in place. */
export function isTextBoxAnnotation(type: AnnotationType): boolean {
  // The same "typed" mark makes annotationDefaultSize measure the starting text when an item is
  // placed on a sheet.
  return markupTypes[type].text === "typed";
}

// ── Keys ────────────────────────────────────────────────────────────────────

interface ToolKey<Tool> {
  tool: Tool;
  letter: string;
  shift?: true;
}

/**
 * A letter may stand twice if the shift differs, as A does for arrow and arc. The pair of letter
 * and shift must stay unique: the search takes the first match, so a second entry with the same
 * pair could not be reached.
 */
const drawingToolKeys: readonly ToolKey<"select" | "wire" | AnnotationToolId>[] = [
  { tool: "select", letter: "S" },
  { tool: "wire", letter: "W" },
  { tool: "annLine", letter: "L" },
  { tool: "annArrow", letter: "A" },
  { tool: "annArc", letter: "A", shift: true },
  { tool: "annPolyline", letter: "P" },
  { tool: "annPolygon", letter: "P", shift: true },
  { tool: "annRect", letter: "R" },
  { tool: "annEllipse", letter: "E" },
  { tool: "annCloud", letter: "C" },
  { tool: "annCallout", letter: "C", shift: true },
  { tool: "annText", letter: "T" },
  { tool: "annGraphic", letter: "G" },
];

/**
 * Kept apart from the drawing keys, so the caller decides where M measures.
 */
const measureToolKeys: readonly ToolKey<MeasureToolId>[] = [
  { tool: "measure", letter: "M" },
  { tool: "measureArea", letter: "M", shift: true },
];

export function drawingToolForKey(event: KeyPress) {
  return toolForKey(drawingToolKeys, event);
}

export function measureToolForKey(event: KeyPress) {
  return toolForKey(measureToolKeys, event);
}

/**
 * Gives undefined when the press belongs to no tool, which leaves the key to others.
 */
function toolForKey<Tool>(keys: readonly ToolKey<Tool>[], event: KeyPress): Tool | undefined {
  // Combinations such as Ctrl+C are left alone; otherwise copying would choose the cloud tool.
  // Shift is not among these modifiers, as it is compared below.
  if (hasAnyModifier(event)) return undefined;
  const pressed = letterOf(event);
  // Shift has to match exactly, and an entry without it counts as false. Shift+S therefore chooses
  // nothing, although S alone chooses "select".
  return keys.find(({ letter, shift = false }) => letter === pressed && event.shiftKey === shift)
    ?.tool;
}

/**
 * Takes any string, because tools without a key are asked about as well; they get undefined
 * instead of a label.
 */
export function drawingToolShortcutLabel(tool: string, mac = isMacPlatform()): string | undefined {
  return toolShortcutLabel(drawingToolKeys, tool, mac);
}

export function measureToolShortcutLabel(tool: MeasureToolId, mac = isMacPlatform()) {
  return toolShortcutLabel(measureToolKeys, tool, mac);
}

function toolShortcutLabel(keys: readonly ToolKey<string>[], tool: string, mac: boolean) {
  // A tool is expected once in its table: with two keys, the label would name the first.
  const found = keys.find((entry) => entry.tool === tool);
  return found && shortcutLabel({ key: found.letter, shift: found.shift }, mac);
}

// ── Choices of the property panels ──────────────────────────────────────────

export const annotationLineStyleOptions: readonly SelectOption[] = [
  { value: "solid", label: "Solid" },
  { value: "dashed", label: "Dashed" },
  { value: "thinDashed", label: "Thin dashed" },
  { value: "centerline", label: "Centerline" },
  { value: "none", label: "None" },
];

/** A measurement without its line would be a number without a place. */
export const measureLineStyles: readonly SelectOption[] = annotationLineStyleOptions.filter(
  ({ value }) => value !== "none",
);

export const annotationCapOptions: readonly { value: AnnotationCap; label: string }[] = [
  { value: "plain", label: "Plain line" },
  { value: "arrow", label: "Arrow" },
  { value: "filledDot", label: "Filled dot" },
  { value: "openDot", label: "Empty dot" },
];

/** Names of the alignment buttons; the drop-downs of shared fields have shorter ones. */
export const textHAlignOptions = [
  { value: "left", label: "Align left" },
  { value: "center", label: "Align center" },
  { value: "right", label: "Align right" },
] as const;

export const textVAlignOptions = [
  { value: "top", label: "Align top" },
  { value: "center", label: "Align middle" },
  { value: "bottom", label: "Align bottom" },
] as const;

export const textStyleToggles = [
  { key: "textBold", label: "Bold" },
  { key: "textItalic", label: "Italic" },
  { key: "textUnderline", label: "Underline" },
  { key: "textStrike", label: "Strikethrough" },
] as const;

// ── In-place text and legends ───────────────────────────────────────────────

/** What a key does to the text being edited; every other key types. */
export function textEditKeyAction(
  key: string,
  singleLine: boolean,
): "cancel" | "commit" | undefined {
  // Escape is tested before the line mode, so it cancels in both kinds of field. Enter commits a
  // single line; in a text of several lines the result is undefined, and the key is free to break
  // the line.
  if (key === "Escape") return "cancel";
  return key === "Enter" && singleLine ? "commit" : undefined;
}
