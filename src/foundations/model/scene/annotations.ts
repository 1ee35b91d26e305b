/*
 * Models drawn markup as one wide record: a shape name with optional styling, text, geometry and
 * image fields. The record gets its place from a wrapper: sheet markup merges the fields with its
 * own x, y, w and h, while a module piece keeps the record whole under `annotation` and adds u, v,
 * w and h. Code that works on both must therefore look for the style fields at different depths.
 */
import type { ColorHex, Id, UvPoint } from "./values";
import type { ViewKind } from "./views";

export type AnnotationType =
  | "line"
  | "arrow"
  | "polyline"
  | "polygon"
  | "arc"
  | "rect"
  | "ellipse"
  | "cloud"
  | "callout"
  | "text"
  | "graphic"
  | "tag"
  | "tagKey";
export type AnnotationCap = "plain" | "arrow" | "filledDot" | "openDot";
export type LineEndStyle = "arrow" | "openArrow" | "tick" | "dot" | "none";
export interface MeasureSpec {
  kind: "length" | "area";
  offset?: number;
  startEnd?: LineEndStyle;
  endEnd?: LineEndStyle;
  labelAlong?: number;
  labelOff?: number;
  labelShift?: UvPoint;
  labelText?: string;
}
/**
 * Not a union by shape: a check of `annotationType` narrows no other field, so a reader has to
 * cope with each optional one being undefined.
 */
export interface Annotation {
  annotationType: AnnotationType;
  stroke?: ColorHex;
  strokeStyle?: "solid" | "dashed" | "thinDashed" | "centerline" | "none";
  strokeWidth?: number;
  strokeOpacity?: number;
  fill?: ColorHex;
  fillNone?: boolean;
  fillOpacity?: number;
  /** Only on markup of the physical views. */
  createdInView?: ViewKind;
  text?: string;
  textColor?: ColorHex;
  textOpacity?: number;
  textBold?: boolean;
  textItalic?: boolean;
  textUnderline?: boolean;
  textStrike?: boolean;
  textAlign?: "left" | "center" | "right";
  textVAlign?: "top" | "center" | "bottom";
  textAutoSize?: boolean;
  tagChars?: string;
  tagStyle?: "circle" | "square" | "hex";
  tagKeyNotes?: Record<string, string>;
  lockAspect?: boolean;
  points?: UvPoint[];
  cornerRadius?: number;
  leaderEnd?: UvPoint;
  leaderAttach?: UvPoint;
  leaderElbow?: UvPoint;
  startCap?: AnnotationCap;
  endCap?: AnnotationCap;
  leaderCap?: AnnotationCap;
  capScale?: number;
  leaderScale?: number;
  /** Shared between copies of a scene: never copied, never changed in place. */
  imageDataUrl?: string;
  imageFileName?: string;
  imageAspect?: number;
  measure?: MeasureSpec;
}
/** Flat markup of sheet pages (paper inches), schematic pages (units), wall plates (pixels, 120 per inch). */
export interface SheetAnnotation extends Omit<Annotation, "createdInView"> {
  id: Id;
  x: number;
  y: number;
  w: number;
  h: number;
  textSize?: number;
  groupId?: Id;
}
export interface AnnotationModulePiece {
  id: Id;
  u: number;
  v: number;
  w: number;
  h: number;
  /**
   * Stands beside the record and not in it, so copying `annotation` alone loses the text size.
   */
  textSize?: number;
  rotationDeg?: number;
  annotation: Annotation;
}
