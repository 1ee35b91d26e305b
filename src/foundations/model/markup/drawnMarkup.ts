import type { Box } from "../geometry/boxes";
import type { AnnotationType, Id, SheetAnnotation, UvPoint } from "../scene";
import { newSheetAnnotation } from "./annotation";

/** A markup item as it was drawn. Its box may have been drawn in any direction. */
export interface DrawnMarkup
  extends Box,
    Pick<SheetAnnotation, "points" | "leaderEnd" | "leaderAttach" | "leaderCap"> {
  type: AnnotationType;
}

/** The drawn item as flat markup. `minSide` is the smallest box that can be taken hold of. */
export function markupFromDrawing(
  id: Id,
  { type, x, y, w, h, ...drawn }: DrawnMarkup,
  minSide: number,
): SheetAnnotation {
  const box = {
    x: Math.min(x, x + w),
    y: Math.min(y, y + h),
    w: Math.max(minSide, Math.abs(w)),
    h: Math.max(minSide, Math.abs(h)),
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
