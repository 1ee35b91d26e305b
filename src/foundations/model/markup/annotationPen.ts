import type { LineStyle, RectPrimitive } from "../drawing/drawPrimitives";
import type { Box } from "../geometry/boxes";
import type { Id, SheetAnnotation, ViewKind } from "../scene";
import type { DisplayUnits } from "../text/lengths";
import { defaultAnnotationFill, defaultAnnotationStroke, type TagListEntry } from "./annotation";

/** A markup item of any surface, in the surface's own units. */
export interface AnnotationDrawInput extends SheetAnnotation {
  /** The item that a press on the drawing selects. */
  ownerId: Id;
  view: ViewKind;
  yDown?: boolean;
  /** Drawing units for one inch of paper. */
  textScale?: number;
  units?: DisplayUnits;
  /** Rows of a tag key. */
  legendEntries?: readonly TagListEntry[];
}

/** On sheets, and in drawings of full size, lengths are those on paper. */
export function isOnPaper({ textScale }: AnnotationDrawInput): boolean {
  return textScale === 1;
}

/** What the shapes of one item share. */
export interface AnnotationPen {
  /** Line style, colour and fill of the item's outline. */
  outline: { layer: "ANNOTATION"; style: LineStyle; stroke: string };
  ink: string;
  fill: { fill?: string };
  owner: { kind: "component"; id: Id };
}

export function annotationPen(input: AnnotationDrawInput): AnnotationPen {
  const ink = input.stroke ?? defaultAnnotationStroke;
  return {
    outline: { layer: "ANNOTATION", style: input.strokeStyle ?? "solid", stroke: ink },
    ink,
    fill: input.fillNone ? {} : { fill: input.fill ?? defaultAnnotationFill },
    owner: { kind: "component", id: input.ownerId },
  };
}

export function hitBox(id: string, ownerId: Id, { x, y, w, h }: Box): RectPrimitive {
  const hidden = { layer: "ANNOTATION", style: "solid", hitOnly: true } as const;
  return { kind: "rect", id, ...hidden, componentId: ownerId, x, y, w, h };
}

/**
 * The extent of a line. It takes no presses, as the line is its own target: the box of a long
 * arrow would keep them from everything that stands beside the arrow.
 */
export function extentBox(id: string, ownerId: Id, box: Box): RectPrimitive {
  return { ...hitBox(id, ownerId, box), boundsOnly: true };
}

/** The box of a path; that of a level or plumb one would be flat. */
export function pathBox({ x, y, w, h }: Box): Box {
  return { x, y, w: Math.max(w, 0.25), h: Math.max(h, 0.25) };
}
