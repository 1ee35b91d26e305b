import type { Annotation, AnnotationCap, AnnotationType } from "../scene";

/**
 * What each type of markup is. Whoever asks about a type looks it up here, so that a new one has its
 * handles, its fields and its gestures as soon as it is drawn (`drawAnnotation.ts`) and has a tool
 * (`annotationTools.ts`).
 */
export interface MarkupType {
  /** In tool rows and inspectors */
  label: string;
  /**
   * What it is drawn along, and reshaped by: its two ends, its corners, both ends and a point between
   * them, or the handles of the box that it fills. A ring is a path that ends where it began.
   */
  shape: "line" | "path" | "ring" | "arc" | "box";
  /**
   * How its tool begins and ends it: one drag from corner to corner, points clicked one by one, three
   * clicks of an arc, two of a callout, or a single click.
   */
  manner: "drag" | "path" | "arc" | "callout" | "place";
  /** Whether a new one is filled; "never" has no face. */
  fill: "filled" | "empty" | "never";
  /** Typed where it stands, or set by its other fields */
  text?: "typed" | "set";
  /** Words and pictures are as large as their paper asks, and no name may stand on them. */
  isNote?: true;
  /** What it ends with unless its item says something else. Without one, it has no caps. */
  endCap?: AnnotationCap;
  /** Of one that a click placed: inches of a room and of paper, pixels of a schematic page */
  size: Record<"room" | "paper" | "page", { w: number; h: number }>;
  /** What a new one holds beyond the common style */
  starts?: Partial<Annotation>;
}

const boxSize = { room: { w: 45, h: 45 }, paper: { w: 0.9, h: 0.9 }, page: { w: 48, h: 36 } };
const lineSize = { room: { w: 36, h: 0.5 }, paper: { w: 1.25, h: 0.02 }, page: { w: 80, h: 8 } };
/** On paper at least; there a note is as large as its first text. */
const noteSize = { room: { w: 60, h: 18 }, paper: { w: 1.6, h: 0 }, page: { w: 120, h: 36 } };

export const markupTypes: Readonly<Record<AnnotationType, MarkupType>> = {
  line: {
    ...{ label: "Line", shape: "line", manner: "drag", fill: "never" },
    endCap: "plain",
    size: lineSize,
  },
  arrow: {
    ...{ label: "Arrow", shape: "line", manner: "drag", fill: "never" },
    endCap: "arrow",
    size: lineSize,
  },
  polyline: { label: "Polyline", shape: "path", manner: "path", fill: "empty", size: boxSize },
  polygon: { label: "Polyshape", shape: "ring", manner: "path", fill: "filled", size: boxSize },
  arc: {
    ...{ label: "Arc", shape: "arc", manner: "arc", fill: "never" },
    size: { ...lineSize, page: boxSize.page },
  },
  rect: { label: "Box", shape: "box", manner: "drag", fill: "filled", size: boxSize },
  // These two mark what lies under them.
  ellipse: { label: "Ellipse", shape: "box", manner: "drag", fill: "empty", size: boxSize },
  cloud: { label: "Cloud", shape: "box", manner: "drag", fill: "empty", size: boxSize },
  callout: {
    ...{ label: "Callout", shape: "box", manner: "callout", fill: "empty" },
    ...{ text: "typed", isNote: true, size: noteSize },
    starts: { text: "NOTE" },
  },
  text: {
    ...{ label: "Text", shape: "box", manner: "place", fill: "empty" },
    ...{ text: "typed", isNote: true, size: noteSize },
    starts: { text: "Text", strokeStyle: "none" },
  },
  graphic: {
    ...{ label: "Graphic", shape: "box", manner: "place", fill: "empty", isNote: true },
    size: { room: { w: 48, h: 36 }, paper: { w: 2.4, h: 1.8 }, page: { w: 160, h: 120 } },
    starts: { lockAspect: true },
  },
  tag: {
    ...{ label: "Tag", shape: "box", manner: "place", fill: "filled", text: "set", isNote: true },
    size: { room: { w: 18, h: 18 }, paper: { w: 0.35, h: 0.35 }, page: boxSize.page },
    starts: { tagChars: "A", tagStyle: "circle" },
  },
  tagKey: {
    ...{ label: "Tag Key", shape: "box", manner: "place", fill: "empty" },
    ...{ text: "set", isNote: true },
    size: { room: { w: 90, h: 54 }, paper: { w: 2.4, h: 1.05 }, page: boxSize.page },
  },
};
