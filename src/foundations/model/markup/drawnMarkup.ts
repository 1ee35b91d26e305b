import { definedFields } from "../files/storedValues";
import type { Box } from "../geometry/boxes";
import type { Annotation, AnnotationType, Id, SheetAnnotation, UvPoint } from "../scene";
import { newSheetAnnotation } from "./annotation";
import type { MarkupSurface } from "./markupSurfaces";
import { markupTypes } from "./markupTypes";

/** A markup item as it was drawn. Its box may have been drawn in any direction. */
export interface DrawnMarkup
  extends Box,
    Pick<SheetAnnotation, "points" | "leaderEnd" | "leaderAttach" | "leaderCap"> {
  type: AnnotationType;
}

/** The drawn item as flat markup of its surface. */
export function markupFromDrawing(
  id: Id,
  { type, x, y, w, h, ...drawn }: DrawnMarkup,
  { leastDrawn }: MarkupSurface,
): SheetAnnotation {
  const box = {
    x: Math.min(x, x + w),
    y: Math.min(y, y + h),
    w: Math.max(leastDrawn.w, Math.abs(w)),
    h: Math.max(leastDrawn.h, Math.abs(h)),
  };
  return newSheetAnnotation({ id, type, ...box, props: drawnFields({ type, ...drawn }, box) });
}

/** What the item holds of the way it was drawn, in a box that may have grown since. */
export function drawnFields(
  { type, points, leaderEnd, leaderAttach, leaderCap }: Omit<DrawnMarkup, keyof Box>,
  box: Pick<Box, "w" | "h">,
): Partial<Annotation> {
  const { shape, manner } = markupTypes[type];
  return definedFields({
    points: points ?? (shape === "line" ? levelLine(box) : undefined),
    leaderEnd,
    leaderAttach,
    leaderCap: leaderCap ?? (manner === "callout" ? "arrow" : undefined),
  });
}

/** With points, the two ends of a line can be dragged. They count from the corner of its box. */
export function levelLine({ w, h }: Pick<Box, "w" | "h">): UvPoint[] {
  return [
    { u: 0, v: h / 2 },
    { u: w, v: h / 2 },
  ];
}
