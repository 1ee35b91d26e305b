import type {
  SheetBook,
  SheetTitleBlock,
  TitleBlockInput,
  TitleBlockTemplate,
} from "../../foundations/model/scene";
import { normalizeLabel } from "./analysis/labelWords";
import { printedLabels } from "./editing/templateFields";
import { fieldDisplayName, templateCustomFields } from "./templateBindings";
import { validTemplateOf } from "./validateTemplate";

type Values = Readonly<Record<string, string>>;

/** Lines that stand for whatever a title block calls them. The first is always the project's name. */
const projectLines = {
  "project.line2": "companyName",
  "project.line3": "client",
  "project.line4": "location",
} as const;
const lineKeys = Object.keys(projectLines) as (keyof typeof projectLines)[];

/**
 * Gives all sheets another title block, or another version of theirs, in place. What was typed for
 * the old one follows to the fields of the same label, for the project and for each sheet. Gives a
 * sentence about what finds none: it waits for a title block that has one.
 */
export function changeTemplate(
  book: SheetBook,
  template: TitleBlockTemplate | undefined,
): string | null {
  const { titleBlock, pages } = book;
  const own = validTemplateOf(titleBlock);
  const old = own ? inputsOf(own) : titleBlock.former;
  titleBlock.template = template;
  delete titleBlock.former;
  if (!template) {
    // A built-in title block has no names for these values, but the next one may.
    if (old) titleBlock.former = old;
    return null;
  }
  const change = templateChange(old, inputsOf(template));

  const lines = lineKeys.map((key) => [key, titleBlock[projectLines[key]]]);
  const ofProject: Values = { ...titleBlock.customValues, ...Object.fromEntries(lines) };
  const next = change.followed(ofProject);
  for (const key of lineKeys) {
    titleBlock[projectLines[key]] = next[key] ?? "";
    delete next[key];
  }
  titleBlock.customValues = next;

  const ofPages = pages.map(({ customValues = {} }) => customValues);
  for (const page of pages) {
    page.customValues = change.followed(page.customValues ?? {});
    for (const { field, source } of change.moves) {
      const shared = source?.scope === "project" ? ofProject[source.key] : undefined;
      // A value that was the same everywhere is where each sheet begins.
      if (field.scope === "sheet" && shared) page.customValues[field.key] ||= shared;
    }
  }
  const names = lostNames(change.lost, [ofProject, ...ofPages]);
  const losesRevisions =
    old?.id !== template.id &&
    !template.revisionTable &&
    pages.some(({ revisions }) => revisions.length > 0);
  if (losesRevisions) names.push("revisions");
  if (names.length === 0) return null;
  return `This title block has no field for ${new Intl.ListFormat("en").format(names)}.`;
}

/** What is typed in for a title block, and may stand in another place of the next one */
type Inputs = NonNullable<SheetTitleBlock["former"]>;

function inputsOf(template: TitleBlockTemplate): Inputs {
  const printed = printedLabels(template);
  const lines = lineKeys.flatMap((key): TitleBlockInput | [] => {
    const name = printed.get(key);
    if (name === undefined) return [];
    const isUnnamed = name === fieldDisplayName({ bind: key });
    return { key, label: isUnnamed ? "" : name, scope: "project" };
  });
  return { id: template.id, inputs: [...lines, ...templateCustomFields(template)] };
}

function templateChange(old: Inputs | undefined, { id, inputs: to }: Inputs) {
  const from = old?.inputs ?? [];
  // In another version of the same title block a field may have got another label.
  const isVersion = old?.id === id;
  const isFollowed = (former: TitleBlockInput) => to.some((field) => follows(former, field));

  function sourceOf(field: TitleBlockInput): TitleBlockInput | undefined {
    const inPlace = from.find(({ key }) => key === field.key);
    // Several lines may stand under one label.
    if (isVersion || (inPlace && follows(inPlace, field))) return inPlace;
    const isUnnamed = inPlace && !(inPlace.label && field.label) && !isFollowed(inPlace);
    return from.find((former) => follows(former, field)) ?? (isUnnamed ? inPlace : undefined);
  }

  const moves = to.map((field) => ({ field, source: sourceOf(field) }));
  const lost = isVersion
    ? []
    : from.filter((former) => !moves.some(({ source }) => source === former));

  function followed(values: Values): Record<string, string> {
    const next = { ...values };
    for (const { key } of isVersion ? [] : from) {
      // Lines are also those of the built-in title blocks.
      if (!(key in projectLines)) delete next[key];
    }
    for (const { field, source } of moves) {
      // Under the same key, the old title block can have kept something else.
      const isOther = from.some(({ key }) => key === field.key);
      const own = values[waitingKey(field.label)] ?? (isOther ? undefined : values[field.key]);
      const value = source ? values[source.key] : own;
      delete next[waitingKey(field.label)];
      if (value === undefined) delete next[field.key];
      else next[field.key] = value;
    }
    for (const { key, label } of lost) {
      const value = values[key];
      if (value && label && next[key] !== value) next[waitingKey(label)] = value;
    }
    return next;
  }

  return { moves, lost, followed };
}

function follows(former: TitleBlockInput, field: TitleBlockInput): boolean {
  const isSameLabel = normalizeLabel(former.label) === normalizeLabel(field.label);
  // The project has no room for what differs from sheet to sheet.
  return (
    isSameLabel && field.label !== "" && (former.scope === "project" || field.scope === "sheet")
  );
}

/** No field has a key with a blank in it. */
function waitingKey(label: string): string {
  return `label ${normalizeLabel(label)}`;
}

function lostNames(lost: readonly TitleBlockInput[], values: readonly Values[]): string[] {
  return lost.flatMap(({ key, label, scope }) => {
    const value = values.map((some) => some[key]?.trim()).find(Boolean);
    const name = label || fieldDisplayName({ bind: key });
    return value ? (scope === "sheet" ? name : `${name} (“${value}”)`) : [];
  });
}
