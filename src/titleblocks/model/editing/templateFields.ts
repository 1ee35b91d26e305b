import type {
  Rect4,
  TemplateField,
  TemplateText,
  TitleBlockTemplate,
} from "../../../foundations/model/scene";
import { customKeyFromLabel, isLabelText, labelCaption } from "../analysis/labelWords";
import { bandHolds, drawnTolerance, type PlanePoint, rectCentre } from "../analysis/rectangles";
import { cellAround, type RuleSpan } from "../analysis/rules";
import { fieldDisplayName, templateBindingLabels } from "../templateBindings";
import { templateTextBounds } from "../templateText";
import type { TitleBlockValueSource } from "../titleBlockValues";
import { type FieldSamples, nextFreeId, updateTemplateField } from "./templateEdits";

// ── What a field shows ───────────────────────────────────────────────────────

export const fixedBindings: readonly string[] = Object.keys(templateBindingLabels);

type FieldBinding = Pick<TemplateField, "bind" | "label" | "scope">;

function customBinding(label: string): FieldBinding {
  return { bind: `custom.${customKeyFromLabel(label)}`, label, scope: "project" };
}

/** With a name, a value of its own; without one, the first value that no field shows yet. */
export function newFieldBinding({ fields }: TitleBlockTemplate, label?: string): FieldBinding {
  if (label !== undefined) return customBinding(label);
  const free = fixedBindings.find((binding) => !fields.some(({ bind }) => bind === binding));
  return free === undefined ? customBinding("Field") : { bind: free };
}

export function fieldIdForBinding({ fields }: TitleBlockTemplate, binding: string): string {
  const taken = new Set(fields.map(({ id }) => id));
  const base = binding.replaceAll(".", "-");
  return taken.has(base) ? nextFreeId(base, taken) : base;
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
  const custom = customBinding(field.label?.trim() || "Field");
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

/** Inches between a new field and the lines at its left and right, above and below */
const SIDE_GAP = 0.04;
const EDGE_GAP = 0.03;
const LABEL_GAP = 0.015;
const SMALLEST_SIDE = 0.05;

/** The value that the drawing showed becomes a live one, in the box that it stood in. */
export function textToField(template: TitleBlockTemplate, place: number): AddedField | null {
  const text = template.texts[place];
  if (!text) return null;
  const bounds = templateTextBounds(text);
  const cell = enclosingCell(template, rectCentre(bounds));
  const labels = template.texts.flatMap((other, i) => {
    const above = i !== place && textIsLabel(other) ? templateTextBounds(other) : null;
    return above && isLabelAbove(above, bounds, cell) ? [above[1] - LABEL_GAP] : [];
  });
  const binding = newFieldBinding(template);
  const field: TemplateField = {
    id: fieldIdForBinding(template, binding.bind),
    ...binding,
    box: boxInCell(cell, Math.min(cell[3] - EDGE_GAP, ...labels)),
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
  const binding = newFieldBinding(template, labelCaption(label.text));
  const field: TemplateField = {
    id: fieldIdForBinding(template, binding.bind),
    ...binding,
    box: boxInCell(cell, bounds[1] - LABEL_GAP),
    height: Math.min(0.125, 1.5 * label.height),
    align: "center",
  };
  return { template: { ...template, fields: [...template.fields, field] }, fieldId: field.id };
}

/** In a cell with too little room the box stands over its lines: a box must have two sides. */
function boxInCell([left, bottom, right]: Rect4, top: number): Rect4 {
  const [x, y] = [left + SIDE_GAP, bottom + EDGE_GAP];
  return [x, y, Math.max(right - SIDE_GAP, x + SMALLEST_SIDE), Math.max(top, y + SMALLEST_SIDE)];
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
export function enclosingCell(template: TitleBlockTemplate, point: PlanePoint): Rect4 {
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

// ── The preview ──────────────────────────────────────────────────────────────

/** What the fields show in the editor: what they are for, or what the drawing had there. */
export type PreviewValues = "names" | "samples";

const sampleRevisions = ["2", "1"].map((rev) => ({
  id: rev,
  rev,
  date: "Date",
  description: "Revision",
}));

export function previewValues(
  { fields }: TitleBlockTemplate,
  samples: FieldSamples,
  mode: PreviewValues,
): TitleBlockValueSource {
  const shown = new Map<string, string>();
  for (const field of fields) {
    if (shown.has(field.bind)) continue;
    shown.set(field.bind, mode === "names" ? fieldDisplayName(field) : (samples[field.id] ?? ""));
  }
  return {
    value: (binding) => shown.get(binding) ?? "",
    revisions: mode === "names" ? sampleRevisions : [],
  };
}
