import type { Box } from "../geometry/boxes";
import type { AnnotationType, Id, SheetAnnotation, UvPoint } from "../scene";
import { newSheetAnnotation } from "./annotation";
import type { MarkupSurface } from "./markupSurfaces";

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
  { leastSide }: MarkupSurface,
): SheetAnnotation {
  const box = {
    x: Math.min(x, x + w),
    y: Math.min(y, y + h),
    w: Math.max(leastSide, Math.abs(w)),
    h: Math.max(leastSide, Math.abs(h)),
  };
  const { leaderEnd, leaderAttach, leaderCap = type === "callout" ? "arrow" : undefined } = drawn;
  const isLine = type === "line" || type === "arrow";
  const points = drawn.points ?? (isLine ? levelLine(box) : undefined);
  const props = { points, leaderEnd, leaderAttach, leaderCap };
  const given = Object.fromEntries(Object.entries(props).filter(([, value]) => value));
  return newSheetAnnotation({ id, type, ...box, props: given });
}

/** Points count from the corner of the box. */
function levelLine({ w, h }: Box): UvPoint[] {
  return [
    { u: 0, v: h / 2 },
    { u: w, v: h / 2 },
  ];
}
