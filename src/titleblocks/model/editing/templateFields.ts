import type {
  Rect4,
  TemplateField,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { boxInCell } from "../analysis/formCells";
import { isLabelText, labelCaption } from "../analysis/labelWords";
import { customBinding, type FieldBinding, newFieldId } from "../analysis/newFields";
import { bandHolds, drawnTolerance, type PlanePoint, rectCentre } from "../analysis/rectangles";
import { cellAround, type RuleSpan } from "../analysis/rules";
import { templateBindingLabels } from "../templateBindings";
import { templateTextBounds } from "../templateText";
import { updateTemplateField } from "./templateEdits";

// ── What a field shows ───────────────────────────────────────────────────────

export const fixedBindings: readonly string[] = Object.keys(templateBindingLabels);

/** The first value that no field shows yet */
function freeBinding({ fields }: TitleBlockTemplate): FieldBinding {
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
  if (choice !== "custom")
    return updateTemplateField(template, id, { bind: choice, scope: undefined });
  const others = template.fields.filter((entry) => entry !== field);
  const custom = customBinding(others, field.label?.trim() || "Field");
  return updateTemplateField(template, id, { ...custom, scope: field.scope ?? custom.scope });
}

// ── Texts become fields, and fields texts ────────────────────────────────────

export function textIsLabel({ text }: TemplateText): boolean {
  return isLabelText(text);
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
  const labelBottoms = template.texts.flatMap((other, i) => {
    const above = i !== place && textIsLabel(other) ? templateTextBounds(other) : null;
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
  const texts = template.texts.toSpliced(place, 1);
  return {
    template: { ...template, texts, fields: [...template.fields, field] },
    fieldId: field.id,
  };
}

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
  const { border, designPaper, lines } = template;
  const horizontal: RuleSpan[] = [];
  const vertical: RuleSpan[] = [];
  for (const { points, closed } of lines) {
    const path = closed && points.length > 2 ? [...points, ...points.slice(0, 1)] : points;
    for (const [i, [x1, y1]] of path.entries()) {
      const [x0, y0] = path[i - 1] ?? [x1, y1];
      if (i === 0) continue;
      if (Math.abs(y1 - y0) < drawnTolerance) horizontal.push(ruleSpan(y0, x0, x1));
      else if (Math.abs(x1 - x0) < drawnTolerance) vertical.push(ruleSpan(x0, y0, y1));
    }
  }
  const rules = { horizontal: horizontal.sort(byPosition), vertical: vertical.sort(byPosition) };
  return cellAround(point, rules, border?.rect ?? [0, 0, designPaper.width, designPaper.height]);
}

function ruleSpan(position: number, from: number, to: number): RuleSpan {
  return { c: position, a0: Math.min(from, to), a1: Math.max(from, to), w: 0 };
}

function byPosition(a: RuleSpan, b: RuleSpan): number {
  return a.c - b.c;
}
