import { firstFreeId } from "../../../foundations/model/editing/ids";
import type { Id, TemplateField } from "../../../foundations/model/scene";
import { customKeyFromLabel } from "./labelWords";

/** What a new field shows, and the id that it gets among the others. */

export type FieldBinding = Pick<TemplateField, "bind" | "label" | "scope">;

/**
 * A value of its own. Fields with one label share it, others may not: "№" and "#" leave no letters
 * for a name of the value, and would come to the same.
 */
export function customBinding(
  fields: readonly Pick<TemplateField, "bind" | "label">[],
  label: string,
): FieldBinding {
  const name = label.trim().toLowerCase();
  const bind = firstFreeId(`custom.${customKeyFromLabel(label)}`, (candidate) =>
    fields.some((field) => field.bind === candidate && field.label?.trim().toLowerCase() !== name),
  );
  return { bind, label, scope: "project" };
}

export function newFieldId(fields: readonly Pick<TemplateField, "id">[], binding: string): Id {
  return firstFreeId(binding.replaceAll(".", "-"), (candidate) =>
    fields.some(({ id }) => id === candidate),
  );
}
