/*
 * Turns the stored style fields of a viewport into values to draw with: border width, border
 * colour and fill. Valid values of the user's own come first, then named ones from the tables,
 * then the defaults, so damaged fields still give something that can be drawn.
 */
import type { SelectOption } from "../../../foundations/model/editing/propertyFields";
import type { ColorHex, SheetViewport } from "../../../foundations/model/scene";

/** Border and fill of a viewport. */

type BorderColor = NonNullable<SheetViewport["borderColor"]>;
type BorderWidth = NonNullable<SheetViewport["borderWidth"]>;

/** Ink on paper, not colours of the program. */
const borderColors: Readonly<Record<BorderColor, ColorHex>> = {
  black: "#111827",
  graphite: "#374151",
  gray: "#9ca3af",
  blue: "#2563eb",
  red: "#dc2626",
  green: "#16a34a",
  violet: "#7c3aed",
};

const borderWidths: Readonly<Record<BorderWidth, number>> = {
  hairline: 0.75,
  thin: 1.25,
  medium: 2,
  heavy: 3.5,
};

export const lineStyleOptions: readonly SelectOption[] = [
  { value: "solid", label: "Solid" },
  { value: "dashed", label: "Dashed" },
  { value: "thinDashed", label: "Fine dashed" },
  { value: "centerline", label: "Centerline" },
];

export const defaultViewportBorder = {
  showBorder: true,
  borderStyle: "solid",
  borderWidth: "thin",
  borderColor: "graphite",
} as const satisfies Partial<SheetViewport>;

/** A width of the user's own wins over the named one. */
export function borderWidthPx({
  borderWidth = defaultViewportBorder.borderWidth,
  borderWidthPx: own,
}: Pick<SheetViewport, "borderWidth" | "borderWidthPx">): number {
  // Zero, negative, NaN and infinite widths fall through to the named width.
  if (own !== undefined && own > 0 && Number.isFinite(own)) return own;
  // A stored name may be missing from the table despite its type; the fallback then prevents
  // undefined.
  return borderWidths[borderWidth] ?? borderWidths.thin;
}

export function borderColorHex({
  borderColor = defaultViewportBorder.borderColor,
  borderColorHex: own,
}: Pick<SheetViewport, "borderColor" | "borderColorHex">): ColorHex {
  // A malformed colour yields the named one here, not white.
  if (own && isHexColor(own)) return own;
  return borderColors[borderColor] ?? borderColors.graphite;
}

export function hexColorOrWhite(text: string | undefined): ColorHex {
  const color = text?.trim() ?? "";
  return isHexColor(color) ? color : "#ffffff";
}

function isHexColor(text: string): boolean {
  // Takes exactly six digits in either case: "#1F2937" passes, "#fff" does not.
  return /^#[0-9a-f]{6}$/i.test(text);
}

/** What lies behind the drawing in a viewport; null when the paper shows through. */
export function viewportFill({
  fillAlpha,
  fillColor,
  fill,
}: Pick<SheetViewport, "fill" | "fillAlpha" | "fillColor">): {
  color: ColorHex;
  alpha: number;
} | null {
  // Only without a usable alpha does `fill` count.
  if (fillAlpha === undefined || !Number.isFinite(fillAlpha)) {
    return fill === true ? { color: "#ffffff", alpha: 1 } : null;
  }
  // 1.5 becomes 1; zero or less means no fill, even when `fill` is true.
  const alpha = Math.min(1, fillAlpha);
  return alpha > 0 ? { color: hexColorOrWhite(fillColor), alpha } : null;
}
