/*
 * Describes a markup item to the panel that edits several selected items at once: a list of fields
 * and a function that reads the value of each. The list is put together from the item's type,
 * looked up in markupTypes, and from whether it has a fill. Reading goes by the field's key alone,
 * so the keys in the list and those known to the reader have to stay in step. Values an item
 * leaves out are replaced by defaults on reading, and the item itself is not changed.
 */
import {
  checkField,
  colorAlphaValue,
  colorField,
  type FieldValue,
  linesField,
  numberField,
  type PropertyField,
  type PropertyTarget,
  type PropertyTargetKind,
  selectField,
  textAlignOptions,
  textField,
  verticalTextAlignOptions,
} from "../editing/propertyFields";
import type { Annotation, AnnotationType, Id } from "../scene";
import { maxTextSize, minTextSize, noteTextSize } from "../text/textSizes";
import {
  defaultAnnotationFill,
  defaultAnnotationFillOpacity,
  defaultAnnotationStroke,
  defaultAnnotationStrokeWidth,
  tagStyleOptions,
} from "./annotation";
import {
  annotationCapOptions,
  annotationLineStyleOptions,
  textStyleToggles,
} from "./annotationTools";
import { markupTypes } from "./markupTypes";

type MarkItem = Annotation & { textSize?: number };

/** A markup item as the panel for several selected items sees it. */
export function annotationTarget(
  kind: Extract<PropertyTargetKind, `${string}-mark`>,
  item: MarkItem & { id: Id },
): PropertyTarget {
  return {
    id: item.id,
    kind,
    fields: annotationFields(item),
    read: (key) => readAnnotationField(item, key),
  };
}

// ── Which fields an item offers, in display order ───────────────────────────

function annotationFields(item: Annotation): PropertyField[] {
  const type = item.annotationType;
  // The fill colour is offered only while fillNone is off, so two items of one type can have
  // different lists.
  return [
    colorField("stroke", "Line"),
    selectField("strokeStyle", "Line style", annotationLineStyleOptions),
    numberField("strokeWidth", "Thickness", { min: 1, max: 24, step: 1 }),
    checkField("fillNone", "No fill"),
    ...(item.fillNone ? [] : [colorField("fill", "Fill")]),
    ...shapeFields(item),
    ...textFields(type),
    ...(type === "graphic" ? [checkField("lockAspect", "Lock aspect")] : []),
  ];
}

function shapeFields({ annotationType: type }: Annotation): PropertyField[] {
  // The type's own end cap decides the fields: without one there are no cap fields, "plain" gives
  // a cap at both ends, and "arrow" gives the end cap alone, labelled "Head".
  const { endCap, manner } = markupTypes[type];
  const cap = (key: string, label: string) => selectField(key, label, annotationCapOptions);
  const capSize = (key: string, label: string) =>
    numberField(key, label, { min: 0.25, max: 8, step: 0.25 });
  return [
    ...(type === "rect" ? [cornerRadiusField("Corner")] : []),
    ...(endCap === "plain" ? [cap("startCap", "Start")] : []),
    ...(endCap
      ? [cap("endCap", endCap === "arrow" ? "Head" : "End"), capSize("capScale", "End size")]
      : []),
    ...(manner === "callout"
      ? [cap("leaderCap", "Leader"), capSize("leaderScale", "Leader size")]
      : []),
    ...(type === "tag"
      ? [
          textField("tagChars", "Characters", true),
          selectField("tagStyle", "Tag style", tagStyleOptions),
        ]
      : []),
  ];
}

export const textSizeField = numberField("textSize", "Text size", {
  min: minTextSize,
  max: maxTextSize,
  step: 0.5,
});

/** One range for all: drawings round no corner further than the side is long. */
export function cornerRadiusField(label: string): PropertyField {
  return numberField("cornerRadius", label, { min: 0, max: 48, step: 0.5 });
}

function textFields(type: AnnotationType): PropertyField[] {
  // A type without text gets no fields here. One whose text is "set" gets the style only, as a tag
  // does, whose characters have their own field. The others also get the text itself, its
  // alignment and its fitting.
  const { text } = markupTypes[type];
  if (!text) return [];
  const style = [
    colorField("textColor", "Color"),
    textSizeField,
    ...textStyleToggles.map(({ key, label }) => checkField(key, label)),
  ];
  if (text === "set") return style;
  return [
    linesField("text", type === "callout" ? "Callout" : "Text"),
    ...style,
    selectField("textAlign", "Align", textAlignOptions),
    selectField("textVAlign", "Vertical", verticalTextAlignOptions),
    checkField("textAutoSize", "Fit text to box"),
  ];
}

// ── What a field shows ──────────────────────────────────────────────────────

/** Values of fields that an item leaves out. */
const FIELD_DEFAULTS: Readonly<Record<string, FieldValue>> = {
  strokeStyle: "solid",
  fillNone: false,
  cornerRadius: 0,
  startCap: "plain",
  endCap: "plain",
  capScale: 1,
  leaderCap: "plain",
  leaderScale: 1,
  tagChars: "",
  tagStyle: "circle",
  text: "",
  textSize: noteTextSize,
  textBold: false,
  textItalic: false,
  textUnderline: false,
  textStrike: false,
  textAlign: "center",
  textVAlign: "center",
  textAutoSize: false,
  lockAspect: true,
};

function readAnnotationField(item: MarkItem, key: string): FieldValue {
  // Resolved before the switch because the text colour falls back on the same two values as the
  // line.
  const { stroke = defaultAnnotationStroke, strokeOpacity = 1 } = item;
  switch (key) {
    case "stroke":
      return colorAlphaValue(stroke, strokeOpacity);
    case "strokeWidth":
      // Shown in whole steps, as the field offers them: a stored 1.4 reads as 1.
      return Math.round(item.strokeWidth ?? defaultAnnotationStrokeWidth);
    case "fill":
      return colorAlphaValue(
        item.fill ?? defaultAnnotationFill,
        item.fillOpacity ?? defaultAnnotationFillOpacity,
      );
    case "textColor":
      // Colour and opacity fall back separately: text with its own colour but no opacity of its
      // own takes that of the line.
      return colorAlphaValue(item.textColor ?? stroke, item.textOpacity ?? strokeOpacity);
    case "endCap":
      // A cap left out is the one the type has by itself, so an untouched arrow does not read as
      // plain.
      return item.endCap ?? markupTypes[item.annotationType].endCap ?? "plain";
  }
  // The table also serves as the list of readable keys. A property such as id, which the item has
  // but the table lacks, gives null, and so do inherited names such as toString.
  if (!Object.hasOwn(FIELD_DEFAULTS, key)) return null;
  const value = item[key as keyof MarkItem] as FieldValue | undefined;
  // Only null and undefined count as left out. A stored false, 0 or empty string is kept:
  // lockAspect set to false stays false although its default is true.
  return value ?? FIELD_DEFAULTS[key] ?? null;
}
