/*
 * Edits the fields of a title block template: picks what a field shows, and turns drawn texts into
 * fields and back. Placement rests on the drawn lines: cellFinder gives the box around a point,
 * labelPlaces tells which texts in such boxes are labels, and textToField and printedLabels build
 * on both. Fields are found by id but texts by their place in the list, so a place holds good only
 * for the template it was taken from. An id or place that names nothing yields the old template or
 * null.
 */
import type {
  Rect4,
  TemplateField,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { boxInCell, labelByPlace, textsByCell } from "../analysis/formCells";
import { isLabelText, labelCaption } from "../analysis/labelWords";
import { customBinding, type FieldBinding, newFieldId } from "../analysis/newFields";
import {
  bandHolds,
  drawnTolerance,
  isSameRect,
  type PlanePoint,
  rectCentre,
  rectHolds,
} from "../analysis/rectangles";
import { cellAround, sheetRect, templateRules } from "../analysis/rules";
import { fieldDisplayName, templateBindingLabels } from "../templateBindings";
import { templateTextBounds } from "../templateText";
import { updateTemplateField } from "./templateEdits";

// ── What a field shows ───────────────────────────────────────────────────────

export const fixedBindings: readonly string[] = Object.keys(templateBindingLabels);

/** The first value that no field shows yet */
function freeBinding({ fields }: TitleBlockTemplate): FieldBinding {
  // Fixed bindings are tried in the key order of templateBindingLabels; once all are in use, a
  // custom one is made instead.
  const free = fixedBindings.find((binding) => !fields.some(({ bind }) => bind === binding));
  return free === undefined ? customBinding(fields, "Field") : { bind: free };
}

export function setFieldBinding(
  template: TitleBlockTemplate,
  id: string,
  choice: string,
): TitleBlockTemplate {
  const field = template.fields.find((entry) => entry.id === id);
  if (!field) return template;
  // A fixed choice passes an undefined scope, since only the custom branch below sets one.
  if (choice !== "custom")
    return updateTemplateField(template, id, { bind: choice, scope: undefined });
  // The field itself is left out, so that its present binding is not among those customBinding is
  // given.
  const others = template.fields.filter((entry) => entry !== field);
  const custom = customBinding(others, field.label?.trim() || "Field");
  return updateTemplateField(template, id, { ...custom, scope: field.scope ?? custom.scope });
}

// ── Texts become fields, and fields texts ────────────────────────────────────

/** The texts that name a value: by their words, or in any language by their place in a box. */
export function labelPlaces(template: TitleBlockTemplate): ReadonlySet<number> {
  const cellAt = cellFinder(template);
  const texts = template.texts.map((shape, place) => {
    const bounds = templateTextBounds(shape);
    const { text, height } = shape;
    return { place, text, height, bounds, cell: cellAt(rectCentre(bounds)) };
  });
  const labels = textsByCell(texts).flatMap(([cell, boxed]) => {
    const byWords = boxed.filter(({ text }) => isLabelText(text));
    // Place decides only where no text in the box reads as a label and the middle of the box lies
    // in the region. Elsewhere words alone make a label.
    const isForm = rectHolds(template.region.rect, rectCentre(cell));
    if (byWords.length > 0 || !isForm) return byWords;
    return labelByPlace(cell, boxed) ?? [];
  });
  return new Set(labels.map(({ place }) => place));
}

/** What the fields are called on paper, by what they show: by their own label, or the one beside them */
export function printedLabels(template: TitleBlockTemplate): ReadonlyMap<string, string> {
  const cellAt = cellFinder(template);
  const labels = Array.from(labelPlaces(template), (place) => {
    const text = template.texts[place] as TemplateText;
    const centre = rectCentre(templateTextBounds(text));
    return { caption: labelCaption(text.text), centre, cell: cellAt(centre) };
  });
  const named = template.fields.map(({ bind, label, box }): [string, string] => {
    const [x, y] = rectCentre(box);
    const cell = cellAt([x, y]);
    const distance = ({ centre }: (typeof labels)[number]) =>
      Math.hypot(centre[0] - x, centre[1] - y);
    // Only labels in the same drawn box compete, so a closer one across a line is not taken.
    const [nearest] = labels
      .filter((other) => isSameRect(other.cell, cell))
      .sort((a, b) => distance(a) - distance(b));
    return [bind, label?.trim() || nearest?.caption || fieldDisplayName({ bind })];
  });
  // Of several fields for one value the first names it.
  return new Map(named.reverse());
}

/** A new field, and the template that has it */
interface AddedField {
  template: TitleBlockTemplate;
  fieldId: string;
}

/** The value that the drawing showed becomes a live one, in the box that it stood in. */
export function textToField(template: TitleBlockTemplate, place: number): AddedField | null {
  const text = template.texts[place];
  if (!text) return null;
  const bounds = templateTextBounds(text);
  const cell = enclosingCell(template, rectCentre(bounds));
  // Labels are looked up before the text is taken out, so that their places match the list
  // searched below.
  const labels = labelPlaces(template);
  // With several labels above, the lowest bottom edge counts: 2.7 and 2.5 give 2.5. With none,
  // Math.min of nothing is Infinity, and that is what boxInCell gets.
  const labelBottoms = template.texts.flatMap((other, i) => {
    const above = i !== place && labels.has(i) ? templateTextBounds(other) : null;
    return above && isLabelAbove(above, bounds, cell) ? [above[1]] : [];
  });
  const binding = freeBinding(template);
  const field: TemplateField = {
    id: newFieldId(template.fields, binding.bind),
    ...binding,
    box: boxInCell(cell, Math.min(...labelBottoms)),
    height: text.height,
    align: text.align ?? "left",
    ...(text.bold && { bold: true }),
  };
  // Later texts move down one place: once text 2 is gone, the former text 3 answers to place 2.
  const texts = template.texts.toSpliced(place, 1);
  return {
    template: { ...template, texts, fields: [...template.fields, field] },
    fieldId: field.id,
  };
}

/**
 * Heights grow upwards, so the label's bottom edge must be no lower than the value's top edge,
 * give or take drawnTolerance. Its middle must lie between the sides of the box, and its top must
 * not pass the top of the box.
 */
function isLabelAbove(label: Rect4, value: Rect4, cell: Rect4): boolean {
  return (
    bandHolds([cell[0], cell[2]], rectCentre(label)[0]) &&
    label[1] >= value[3] - drawnTolerance &&
    label[3] <= cell[3] + drawnTolerance
  );
}

export function addFieldUnderLabel(template: TitleBlockTemplate, place: number): AddedField | null {
  const label = template.texts[place];
  if (!label) return null;
  const bounds = templateTextBounds(label);
  const cell = enclosingCell(template, rectCentre(bounds));
  const binding = customBinding(template.fields, labelCaption(label.text));
  // The field's letters are 1.5 times as high as the label's, up to 0.125: a label of 0.08 gives
  // 0.12, one of 0.1 stops at 0.125.
  const field: TemplateField = {
    id: newFieldId(template.fields, binding.bind),
    ...binding,
    box: boxInCell(cell, bounds[1]),
    height: Math.min(0.125, 1.5 * label.height),
    align: "center",
  };
  return { template: { ...template, fields: [...template.fields, field] }, fieldId: field.id };
}

export function fieldToText(
  template: TitleBlockTemplate,
  id: string,
  words: string,
): TitleBlockTemplate {
  const field = template.fields.find((entry) => entry.id === id);
  if (!field) return template;
  const { box, height, align = "left", bold } = field;
  const [left, , right] = box;
  const [middle, y] = rectCentre(box);
  // The anchor follows the alignment: a box from 2 to 6 puts x at 2, 4 or 6 for left, center or
  // right. The text goes to the end of the list, so the places of the others stay valid.
  const text: TemplateText = {
    text: words,
    x: { left, center: middle, right }[align],
    y,
    height,
    align,
    vAlign: "middle",
    maxWidth: right - left,
    ...(bold && { bold: true }),
  };
  return {
    ...template,
    fields: template.fields.filter((entry) => entry.id !== id),
    texts: [...template.texts, text],
  };
}

/** The drawn box around a point; where no line stands it reaches to the border or the paper. */
function enclosingCell(template: TitleBlockTemplate, point: PlanePoint): Rect4 {
  return cellFinder(template)(point);
}

/**
 * The rules are worked out once and kept for all points asked of the returned function. It
 * describes the template it was made from, so make a new one after an edit.
 */
function cellFinder(template: TitleBlockTemplate): (point: PlanePoint) => Rect4 {
  const rules = templateRules(template);
  return (point) => cellAround(point, rules, sheetRect(template));
}
