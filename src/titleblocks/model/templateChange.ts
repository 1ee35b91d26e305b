import type { SheetBook, TitleBlockTemplate } from "../../foundations/model/scene";
import { type TemplateCustomField, templateCustomFields } from "./templateBindings";

type Values = Readonly<Record<string, string>>;

/**
 * Gives all sheets another title block, or another version of theirs, in place. What was typed for
 * the old one follows to the fields of the same label, for the project and for each sheet.
 */
export function changeTemplate(book: SheetBook, template: TitleBlockTemplate | undefined): void {
  const { titleBlock, pages } = book;
  const old = titleBlock.template;
  titleBlock.template = template;
  const to = template ? templateCustomFields(template) : [];
  if (!old || to.length === 0) return;
  const from = templateCustomFields(old);
  // In another version of the same title block a field may have got another label.
  const isVersion = old.id === template?.id;
  const formerOf = ({ key, label }: TemplateCustomField) =>
    from.find((former) =>
      isVersion ? former.key === key : former.label.toLowerCase() === label.toLowerCase(),
    );

  function followed(values: Values): Record<string, string> {
    const next = { ...values };
    for (const field of to) {
      const former = formerOf(field);
      // Under the same key, the old title block can have kept something else.
      const isOther = !former && from.some(({ key }) => key === field.key);
      const value = isOther ? undefined : values[former?.key ?? field.key];
      if (value === undefined) delete next[field.key];
      else next[field.key] = value;
    }
    return next;
  }

  const ofProject = titleBlock.customValues ?? {};
  titleBlock.customValues = followed(ofProject);
  for (const page of pages) {
    const values = followed(page.customValues ?? {});
    for (const field of to) {
      const former = formerOf(field);
      const shared = former?.scope === "project" ? ofProject[former.key] : undefined;
      // A value that was the same everywhere is where each sheet begins.
      if (field.scope === "sheet" && shared) values[field.key] ||= shared;
    }
    page.customValues = values;
  }
}
