import type { TemplateField, TitleBlockTemplate } from "../../foundations/model/scene";

/** Values that every project and sheet has, with the names of their inputs, in menu order. */
export const templateBindingLabels: Readonly<Record<string, string>> = {
  "project.line1": "Line 1",
  "project.line2": "Line 2",
  "project.line3": "Line 3",
  "project.line4": "Line 4",
  "project.drawnBy": "Drawn by",
  "project.checkedBy": "Checked by",
  "project.date": "Date",
  "sheet.number": "Sheet number",
  "sheet.title": "Sheet title",
  "sheet.scale": "Scale",
};

const customPrefix = "custom.";

/** Whether the value is typed in for this template, under a name of its own. */
export function isCustomBinding(binding: string): boolean {
  return binding.startsWith(customPrefix);
}

/** The name under which a custom value is stored. */
export function customBindingKey(binding: string): string {
  return binding.slice(customPrefix.length);
}

/** What the user calls the value of a field: "Project line 1", "Sheet number", "Room no". */
export function fieldDisplayName({ bind, label }: Pick<TemplateField, "bind" | "label">): string {
  if (isCustomBinding(bind)) return label?.trim() || customBindingKey(bind);
  const name = templateBindingLabels[bind] ?? bind;
  return bind.startsWith("project.line") ? `Project ${name.toLowerCase()}` : name;
}

interface TemplateCustomField {
  key: string;
  label: string;
  scope: "project" | "sheet";
}

/**
 * The values that the template asks for besides those that every title block has. One entry for each
 * key: several fields may show the same value, and the first describes it.
 */
export function templateCustomFields(
  template: Pick<TitleBlockTemplate, "fields">,
): TemplateCustomField[] {
  const found = new Map<string, TemplateCustomField>();
  for (const field of template.fields) {
    if (!isCustomBinding(field.bind)) continue;
    const key = customBindingKey(field.bind);
    if (found.has(key)) continue;
    found.set(key, { key, label: field.label?.trim() || key, scope: scopeOf(field) });
  }
  return [...found.values()];
}

/** Whether a custom value is one for the whole project or one for each sheet. */
export function customFieldScope(
  template: Pick<TitleBlockTemplate, "fields">,
  key: string,
): "project" | "sheet" {
  const first = template.fields.find(({ bind }) => bind === customPrefix + key);
  return first ? scopeOf(first) : "project";
}

function scopeOf({ scope }: TemplateField): "project" | "sheet" {
  return scope === "sheet" ? "sheet" : "project";
}
