/*
 * Turns one edited property, given as a key and a loosely typed field value, into a partial record
 * that holds just the fields to change. Each function picks the field by key and converts the
 * value to the type stored there: missing text becomes an empty string, and a flag is on only for
 * a real `true`. Keys that the viewport function doesn't handle itself go on to the tag function,
 * so null comes back only when both refuse.
 */
import {
  type FieldValue,
  parseColorAlphaValue,
  parseScaleChoiceValue,
} from "../../foundations/model/editing/propertyFields";
import type {
  SheetTable,
  SheetTag,
  SheetViewport,
  ViewportDisplayOverride,
} from "../../foundations/model/scene";
import type { SchematicSelectionEdit } from "../../schematic/model/pages/selectionEdits";

/**
 * What an edited property changes on a record. All answer null for a property that the record
 * doesn't have. A field without a value is to be removed. Markup has `markupPatch`.
 */

type DevicePatch = NonNullable<SchematicSelectionEdit["devices"]>["patch"];

export function devicePatch(key: string, value: FieldValue): DevicePatch | null {
  switch (key) {
    case "manufacturer":
    case "partNumber":
      return { [key]: String(value ?? "") };
    case "hideUnusedPorts":
    case "showIpAddress":
      return { [key]: value === true };
    default:
      return null;
  }
}

type WirePatch = NonNullable<NonNullable<SchematicSelectionEdit["links"]>["patch"]>;

export function wirePatch(key: string, value: FieldValue): WirePatch | null {
  switch (key) {
    case "lengthFt":
      // `Number(null)` is 0, so an emptied length has to be caught first, or it would be stored as
      // a length of zero.
      return { lengthFt: value === null ? null : Number(value) };
    case "cableType":
      return { cableType: String(value ?? "") };
    case "renderMode":
      return { renderMode: value === "tag" ? "tag" : "line" };
    case "manualLineRoute":
      return { manualLineRoute: value === true };
    default:
      return null;
  }
}

type TitledPatch = Partial<
  Pick<
    SheetTag,
    "showTag" | "showCircle" | "showTitle" | "showScale" | "title" | "scale" | "scaleCustom"
  >
>;

/** The title line that viewports and tags have alike. */
export function sheetTagPatch(key: string, value: FieldValue): TitledPatch | null {
  switch (key) {
    case "showTag":
    case "showCircle":
    case "showTitle":
    case "showScale":
      return { [key]: value === true };
    case "title":
      return { title: String(value ?? "") };
    case "drawingScale": {
      // One choice writes both fields, so that a custom scale from before can't stay beside a
      // newly chosen one. An answer of null is passed on as it is, as for an unknown key.
      const choice = parseScaleChoiceValue(String(value));
      return choice && { scale: choice.scale, scaleCustom: choice.custom };
    }
    default:
      return null;
  }
}

export function viewportPatch(key: string, value: FieldValue): Partial<SheetViewport> | null {
  switch (key) {
    case "showBorder":
      return { showBorder: value === true };
    case "fill": {
      const { color, alpha } = parseColorAlphaValue(String(value));
      // Colour and alpha arrive in one string and are stored apart. `fill` is named without a
      // value so that it is removed from the record.
      return { fillColor: color, fillAlpha: alpha, fill: undefined };
    }
    case "borderColor":
      return { borderColorHex: parseColorAlphaValue(String(value)).color };
    case "borderStyle":
      return { borderStyle: value as SheetViewport["borderStyle"] };
    case "borderWidth":
      return { borderWidthPx: Math.round(Number(value)) };
    case "cornerRadius":
      // Zero, negative numbers, null and text that is no number all fail the comparison and remove
      // the field: 4 stays 4, 0 gives undefined.
      return { cornerRadius: Number(value) > 0 ? Number(value) : undefined };
    default:
      return sheetTagPatch(key, value);
  }
}

export function sheetTablePatch(key: string, value: FieldValue): Partial<SheetTable> | null {
  if (key === "tableTitle") return { title: String(value ?? "") };
  return key === "tableScale" ? { scale: Number(value) } : null;
}

const displayFlags: ReadonlyMap<string, keyof ViewportDisplayOverride> = new Map([
  ["vpShow", "show"],
  ["vpLabel", "showLabel"],
  ["vp:showCenterDim", "showCenterDim"],
  ["vp:showBottomDim", "showBottomDim"],
  ["vp:showRackHeightDim", "showRackHeightDim"],
]);

/** How one sheet viewport shows a component. */
export function displayOverridePatch(
  key: string,
  value: FieldValue,
): ViewportDisplayOverride | null {
  const flag = displayFlags.get(key);
  // The key of the edit differs from the field's name: "vpLabel" with true gives `{ showLabel:
  // true }`. Another value stores false and doesn't remove the override.
  return flag ? { [flag]: value === true } : null;
}
