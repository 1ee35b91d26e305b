import { type FieldValue, parseColorAlphaValue } from "../editing/propertyFields";
import type { Annotation, SheetAnnotation } from "../scene";

/** What an edited property changes on a markup item; the physical views keep the text size apart. */
type MarkupPropertyPatch = Partial<Annotation> & { textSize?: number };

const choices: ReadonlySet<string> = new Set<keyof MarkupPropertyPatch>([
  "strokeStyle",
  "startCap",
  "endCap",
  "leaderCap",
  "textAlign",
  "textVAlign",
  "tagStyle",
  "text",
]);
const numbers: ReadonlySet<string> = new Set<keyof MarkupPropertyPatch>([
  "strokeWidth",
  "cornerRadius",
  "capScale",
  "leaderScale",
  "textSize",
]);
const flags: ReadonlySet<string> = new Set<keyof MarkupPropertyPatch>([
  "fillNone",
  "textBold",
  "textItalic",
  "textUnderline",
  "textStrike",
  "textAutoSize",
  "lockAspect",
]);

/** Null for a property that markup doesn't have, and for a number that is none. */
export function markupPatch(key: string, value: FieldValue): MarkupPropertyPatch | null {
  if (choices.has(key)) return { [key]: String(value ?? "") };
  if (flags.has(key)) return { [key]: value === true };
  if (numbers.has(key)) {
    const number = typeof value === "boolean" || value === null ? Number.NaN : Number(value);
    return Number.isFinite(number) ? { [key]: number } : null;
  }
  const { color, alpha } = parseColorAlphaValue(String(value));
  switch (key) {
    case "stroke":
      return { stroke: color, strokeOpacity: alpha };
    case "fill":
      // Whoever picks a colour wants to see it.
      return { fill: color, fillOpacity: alpha, fillNone: false };
    case "textColor":
      return { textColor: color, textOpacity: alpha };
    default:
      return null;
  }
}

/** The points of a path whose box gets another size: its shape stretches with the box. */
export function stretchedPoints(
  { points, w, h }: SheetAnnotation,
  size: Partial<Pick<SheetAnnotation, "w" | "h">>,
): Pick<SheetAnnotation, "points"> {
  if (!points || (size.w === undefined && size.h === undefined)) return {};
  const byWidth = w > 0 ? (size.w ?? w) / w : 1;
  const byHeight = h > 0 ? (size.h ?? h) / h : 1;
  return { points: points.map(({ u, v }) => ({ u: u * byWidth, v: v * byHeight })) };
}
