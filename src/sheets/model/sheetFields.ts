/*
 * Translates sheet tags, viewports and tables into keyed fields for a property panel, and edited
 * values back into changes of a record. Each target pairs a list of fields with a `read` function
 * that holds on to the record it was made from. The patch functions go the other way: they return
 * a partial record and leave the original alone. Viewports share the title line with tags, so
 * their reader and their patch handle their own keys first and pass the rest on. A key has to be
 * spelled alike in the field list, the reader and the patch.
 */
import {
  checkField,
  colorAlphaValue,
  colorField,
  type FieldValue,
  numberField,
  type PropertyField,
  type PropertyTarget,
  parseColorAlphaValue,
  parseScaleChoiceValue,
  scaleChoiceValue,
  selectField,
  textField,
} from "../../foundations/model/editing/propertyFields";
import { cornerRadiusField } from "../../foundations/model/markup/markupFields";
import { defaultViewportScale } from "../../foundations/model/paper/paperScales";
import type { SheetTable, SheetTag, SheetViewport } from "../../foundations/model/scene";
import {
  borderColorHex,
  borderWidthPx,
  defaultViewportBorder,
  lineStyleOptions,
} from "./viewports/viewportStyle";

/** Sheet items as the panel for several selected items sees them. Markup has `annotationTarget`. */

export function sheetTagTarget(tag: SheetTag): PropertyTarget {
  return {
    id: tag.id,
    kind: "sheet-tag",
    fields: titleLineFields,
    read: (key) => readTitleLineField(tag, key),
  };
}

/**
 * The list of fields is settled when the target is made: switching the border on or off takes a
 * new target before the line fields come or go. A viewport that stores nothing about its border
 * counts as having one.
 */
export function sheetViewportTarget(viewport: SheetViewport): PropertyTarget {
  return {
    id: viewport.id,
    kind: "sheet-viewport",
    fields: [
      ...titleLineFields,
      colorField("fill", "Fill"),
      checkField("showBorder", "Border"),
      ...(viewport.showBorder === false ? [] : borderFields),
      cornerRadiusField("Corner radius"),
    ],
    read: (key) => readSheetViewportField(viewport, key),
  };
}

/** The table as it is drawn: title and scale are those of its series. */
export function sheetTableTarget(table: SheetTable): PropertyTarget {
  return {
    id: table.id,
    kind: "sheet-table",
    fields: [
      textField("tableTitle", "Title"),
      numberField("tableScale", "Text scale", { min: 0.2, max: 4, step: 0.05 }),
    ],
    // A table without a scale reads as 1, and any other key as null.
    read: (key) => {
      if (key === "tableTitle") return table.title ?? "";
      return key === "tableScale" ? (table.scale ?? 1) : null;
    },
  };
}

/** What viewports and sheet tags have alike. */
const titleLineFields: readonly PropertyField[] = [
  textField("tag", "Tag (circle)", true),
  checkField("showTag", "Tag"),
  checkField("showCircle", "Circle"),
  checkField("showTitle", "Title"),
  checkField("showScale", "Scale"),
  textField("title", "Title"),
  { key: "drawingScale", label: "Scale", control: { kind: "scale" } },
];

const borderFields: readonly PropertyField[] = [
  { key: "borderColor", label: "Line", control: { kind: "color", opaque: true } },
  selectField("borderStyle", "Line style", lineStyleOptions),
  numberField("borderWidth", "Thickness", { min: 1, max: 24, step: 1 }),
];

function readTitleLineField(item: SheetTag | SheetViewport, key: string): FieldValue {
  switch (key) {
    case "tag":
    case "title":
      return item[key] ?? "";
    case "showTag":
    case "showCircle":
    case "showTitle":
    case "showScale":
      // Only a stored false switches a part off, so records that lack the flag show it.
      return item[key] !== false;
    case "drawingScale":
      return scaleChoiceValue(item.scale ?? defaultViewportScale, item.scaleCustom === true);
    default:
      return null;
  }
}

function readSheetViewportField(viewport: SheetViewport, key: string): FieldValue {
  switch (key) {
    case "fill": {
      // The defaults apply only to undefined. Without a stored alpha, `fill` decides between
      // opaque and clear; a stored alpha of 0 wins even when `fill` is set.
      const { fillColor = "#ffffff", fillAlpha = viewport.fill ? 1 : 0 } = viewport;
      return colorAlphaValue(fillColor, fillAlpha);
    }
    case "showBorder":
      return viewport.showBorder !== false;
    case "borderColor":
      return colorAlphaValue(borderColorHex(viewport), 1);
    case "borderStyle":
      return viewport.borderStyle ?? defaultViewportBorder.borderStyle;
    case "borderWidth":
      // Whole pixels, as the patch stores them: a width of 2.6 reads as 3.
      return Math.round(borderWidthPx(viewport));
    case "cornerRadius":
      return viewport.cornerRadius ?? 0;
    default:
      return readTitleLineField(viewport, key);
  }
}

// ── Edited properties ─────────────────────────────────────────────────────────
// What they change on a record; null for a property that it doesn't have. A field without a value is
// to be removed.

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
      // The case labels limit the computed key to these four flags. Any value but true switches
      // the part off.
      return { [key]: value === true };
    case "title":
      return { title: String(value ?? "") };
    case "drawingScale": {
      const choice = parseScaleChoiceValue(String(value));
      // Both fields change together, so the custom mark of an earlier choice can't outlive its
      // scale. A choice that can't be parsed passes on as null, which means no change.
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
      // Once the alpha is stored, `fill` has no more say in what is read, so it is removed along
      // with the edit.
      return { fillColor: color, fillAlpha: alpha, fill: undefined };
    }
    case "borderColor":
      // The line is always opaque: the reader reports an alpha of 1, and the one that comes with
      // the value is dropped here.
      return { borderColorHex: parseColorAlphaValue(String(value)).color };
    case "borderStyle":
      return { borderStyle: value as SheetViewport["borderStyle"] };
    case "borderWidth":
      return { borderWidthPx: Math.round(Number(value)) };
    case "cornerRadius":
      // Zero, a negative number or something that isn't a number removes the radius, and the
      // reader then shows 0.
      return { cornerRadius: Number(value) > 0 ? Number(value) : undefined };
    default:
      return sheetTagPatch(key, value);
  }
}

/**
 * Answers to the two keys that `sheetTableTarget` offers. The scale is taken as it comes; its
 * range from 0.2 to 4 stands only in the field.
 */
export function sheetTablePatch(key: string, value: FieldValue): Partial<SheetTable> | null {
  if (key === "tableTitle") return { title: String(value ?? "") };
  return key === "tableScale" ? { scale: Number(value) } : null;
}
