import { defaultInkColor } from "../drawing/primitiveStyles";
import { ownEntry } from "../files/unknownValues";
import type {
  Annotation,
  AnnotationType,
  ColorHex,
  Id,
  SceneComponent,
  SheetAnnotation,
  UvPoint,
  ViewKind,
} from "../scene";
import { noteTextSize, textHeightInches } from "../text/textSizes";
import { markupTypes } from "./markupTypes";
import { noteBoxSize } from "./noteText";

// ── What new markup looks like ──────────────────────────────────────────────

export const defaultAnnotationStroke: ColorHex = defaultInkColor;
export const defaultAnnotationFill: ColorHex = "#ffffff";
export const defaultAnnotationStrokeWidth = 2;
export const defaultAnnotationFillOpacity = 0.35;

export function annotationDefaults(type: AnnotationType, view: ViewKind): Annotation {
  const { fill, starts } = markupTypes[type];
  return {
    annotationType: type,
    stroke: defaultAnnotationStroke,
    strokeStyle: "solid",
    strokeWidth: defaultAnnotationStrokeWidth,
    fill: defaultAnnotationFill,
    fillNone: fill !== "filled",
    fillOpacity: defaultAnnotationFillOpacity,
    createdInView: view,
    ...starts,
    ...(type === "tagKey" && { tagKeyNotes: {} }),
  };
}

const SHEET_NOTE_GRID = 0.05;

/** Size of an item placed by a click, in inches of the drawing or of paper. */
export function annotationDefaultSize(
  type: AnnotationType,
  space: "model" | "sheet",
): { w: number; h: number; d: number } {
  const { size, text, starts } = markupTypes[type];
  if (space === "model") return { ...size.room, d: 0.1 };
  const { w, h } = size.paper;
  const height = textHeightInches(noteTextSize, 1);
  const note = text === "typed" && noteBoxSize(starts?.text ?? "", height, SHEET_NOTE_GRID);
  return note ? { w: Math.max(note.w, w), h: Math.max(note.h, h), d: 0.01 } : { w, h, d: 0.01 };
}

interface NewSheetAnnotation {
  id: Id;
  type: AnnotationType;
  x: number;
  y: number;
  w?: number;
  h?: number;
  props?: Partial<SheetAnnotation>;
}

/** A new item of the flat markup on sheets, schematic pages and wall plates. */
export function newSheetAnnotation({
  id,
  type,
  x,
  y,
  w,
  h,
  props,
}: NewSheetAnnotation): SheetAnnotation {
  const { createdInView: _, ...defaults } = annotationDefaults(type, "plan");
  const size = annotationDefaultSize(type, "sheet");
  return {
    ...defaults,
    id,
    x,
    y,
    w: w ?? size.w,
    h: h ?? size.h,
    textSize: noteTextSize,
    ...props,
  };
}

/** Tip of a callout that has none of its own, relative to the centre of its box. */
export function defaultCalloutLeaderEnd(w: number, h: number, onPlan: boolean): UvPoint {
  return { u: Math.max(onPlan ? 12 : 0.35, 0.55 * w), v: -Math.max(onPlan ? 8 : 0.25, 0.75 * h) };
}

export function isAspectLockedGraphic(
  item: Pick<Annotation, "annotationType" | "lockAspect">,
): boolean {
  return item.annotationType === "graphic" && item.lockAspect !== false;
}

// ── Markup of the physical views ────────────────────────────────────────────

export function isAnnotation(component: Pick<SceneComponent, "kind">): boolean {
  return component.kind === "annotation";
}

export function annotationShownInView(
  annotation: Pick<Annotation, "createdInView">,
  view: ViewKind,
): boolean {
  return annotation.createdInView === undefined || annotation.createdInView === view;
}

/** The show flags of a component that carries markup drawn in a view. */
export function annotationVisibilityForView(
  view: ViewKind,
): Required<Pick<SceneComponent, "showOnPlan" | "showOnElevation">> {
  return { showOnPlan: view === "plan", showOnElevation: view !== "plan" };
}

// ── Tags and their legend ───────────────────────────────────────────────────

export type TagStyle = NonNullable<Annotation["tagStyle"]>;

export const tagStyleOptions: readonly { value: TagStyle; label: string }[] = [
  { value: "circle", label: "Circle" },
  { value: "square", label: "Square" },
  { value: "hex", label: "Hex" },
];

export interface TagListEntry {
  /** The tag's own id. */
  id: Id;
  chars: string;
  tagStyle: TagStyle;
  note: string;
}

/** At most two capital letters or digits. */
export function normalizeTagChars(text: string | undefined): string {
  return (text ?? "")
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, "")
    .slice(0, 2);
}

/** The rows of a legend: the tags among some markup, with the legend's notes on them. */
export function tagKeyEntries(
  annotations: readonly (Annotation & { id: Id })[],
  notes: Record<string, string> = {},
): TagListEntry[] {
  return annotations
    .filter((item) => item.annotationType === "tag")
    .map(({ id, tagChars, tagStyle = "circle" }) => {
      const chars = normalizeTagChars(tagChars) || "?";
      return { id, chars, tagStyle, note: ownEntry(notes, id) ?? ownEntry(notes, chars) ?? "" };
    })
    .sort((a, b) => a.chars.localeCompare(b.chars) || a.id.localeCompare(b.id));
}

const LETTERS = [..."ABCDEFGHIJKLMNOPQRSTUVWXYZ"];
const LETTER_TAGS = [...LETTERS, ...LETTERS.flatMap((a) => LETTERS.map((b) => a + b))];
const NUMBER_TAGS = Array.from({ length: 99 }, (_, i) => String(i + 1));

/** The next free characters for a new tag, going on with letters or numbers as the others do. */
export function nextTagChars(existing: readonly string[]): string {
  const taken = existing.map(normalizeTagChars);
  const count = (pattern: RegExp) => taken.filter((chars) => pattern.test(chars)).length;
  const prefersNumbers = count(/^\d+$/) > count(/^[A-Z]+$/);
  const sequence = prefersNumbers
    ? [...NUMBER_TAGS, ...LETTER_TAGS]
    : [...LETTER_TAGS, ...NUMBER_TAGS];
  return sequence.find((chars) => !taken.includes(chars)) ?? "A";
}
