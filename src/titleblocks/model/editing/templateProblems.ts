/*
 * Turns the errors of validateTemplate into sentences that a person in the editor can act on, with
 * the key of the item to select where there is one. Each error's path is split into part, index
 * and property: paths with an index go to itemProblem, the others to a switch over the parts.
 * Repeated sentences about the same item are then dropped. Notices about crushed items take a
 * separate way and don't count as problems.
 */
import type { FieldProblem } from "../../../foundations/model/files/schemaProblems";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { fieldDisplayName } from "../templateBindings";
import { validateTemplate } from "../validateTemplate";
import { crushedItems } from "./regionEdits";
import {
  fieldKey,
  findTemplateItem,
  lineKey,
  type TemplateItemKey,
  textKey,
} from "./templateItems";

/** Why a template can't be saved yet, and what to do about it. */
export interface TemplateProblem {
  text: string;
  /** What the problem is about, when that can be selected */
  item?: TemplateItemKey;
}

export function templateProblems(template: TitleBlockTemplate): TemplateProblem[] {
  const result = validateTemplate(template);
  if (result.ok) return [];
  const problems = result.errors.map((error) => problemInWords(template, error));
  // One item can break several rules for the same reason.
  const isFirst = ({ text, item }: TemplateProblem, at: number) =>
    problems.findIndex((other) => other.text === text && other.item === item) === at;
  // Both text and item must match to count as a repeat, so two empty texts are still told
  // separately, as "text:1" and "text:4".
  return problems.filter(isFirst);
}

/** What small sheets would push into its neighbours. Nobody has to mend that before saving. */
export function crushedItemNotices(template: TitleBlockTemplate): TemplateProblem[] {
  return crushedItems(template).map((item) => ({
    text: `${itemName(template, item)} stands where the title block stretches, and gets in the way on small sheets.`,
    item,
  }));
}

function itemName(template: TitleBlockTemplate, key: TemplateItemKey): string {
  const item = findTemplateItem(template, key);
  switch (item?.kind) {
    case "field":
      return `The “${fieldDisplayName(item.field)}” field`;
    case "text":
      return `The text “${item.text.text.trim().slice(0, LONGEST_QUOTE)}”`;
    case "logo":
      return "The logo box";
    case "table":
      return "The revision table";
    case "line":
    case undefined:
      return "A line";
  }
}

/** The check names places of the file, such as "fields[2].box[0]": nobody sees those in the editor. */
function problemInWords(template: TitleBlockTemplate, error: FieldProblem): TemplateProblem {
  // "fields[2].box[0]" gives the part "fields", the index "2" and the property "box"; the rest of
  // the path is ignored. "stretch.x" has no index, and a path that doesn't match leaves the part
  // empty and ends in the default case.
  const [, part = "", index, property = ""] =
    /^(\w+)(?:\[(\d+)\])?(?:\.(\w+))?/.exec(error.field) ?? [];
  // The index is still a string here, and comparing with undefined keeps place 0 from being taken
  // for none.
  if (index !== undefined) return itemProblem(template, { part, place: Number(index), property });
  switch (part) {
    case "name":
      return { text: "Give the title block a name of at most 80 letters." };
    case "designPaper":
    case "border":
    case "region":
      return {
        text: "The title block doesn’t fit this sheet size. Choose the one it is drawn for.",
      };
    case "stretch":
      return { text: stretchTexts[property === "x" ? "x" : "y"] };
    case "logo":
      return { text: boxText("logo box"), item: "logo" };
    case "revisionTable":
      return {
        text:
          property === "columns"
            ? "The columns of the revision table must run from left to right."
            : "The revision table must lie on the sheet.",
        item: "table",
      };
    case "fields":
    case "texts":
    case "lines":
      // Without an index the error is about the list as a whole, and the part is itself the word
      // to show.
      return { text: `There are too many ${part} for one title block. Remove some.` };
    default:
      return { text: `${error.field} ${error.message}` };
  }
}

const stretchTexts = {
  x: "The stretch band across must run from left to right, inside the border.",
  y: "The stretch band up must run from bottom to top, inside the border.",
};

function boxText(name: string): string {
  return `The ${name} must lie on the sheet, its left side before its right and its bottom below its top.`;
}

function itemProblem(
  { fields, texts }: TitleBlockTemplate,
  { part, place, property }: { part: string; place: number; property: string },
): TemplateProblem {
  const field = part === "fields" ? fields[place] : undefined;
  if (field) {
    const name = `“${fieldDisplayName(field)}” field`;
    const item = fieldKey(field.id);
    if (property === "label") {
      return { text: `Give the ${name} a label of at most 80 letters.`, item };
    }
    // Label errors have returned above, so what is neither label nor box is told as a size.
    const text = property === "box" ? boxText(name) : `A size of the ${name} is too large.`;
    return { text, item };
  }
  if (part === "lines")
    return { text: "A line lies too far from the sheet.", item: lineKey(place) };
  const item = textKey(place);
  const words = texts[place]?.text.trim() ?? "";
  // Blank words are told first, whichever property failed, since there would be nothing to quote
  // in the sentences below.
  if (words === "") return { text: "A text has no words. Type some, or remove it.", item };
  const subject = `The text “${words.slice(0, LONGEST_QUOTE)}”`;
  return { text: `${subject} is too ${property === "text" ? "long" : "large"}.`, item };
}

/**
 * Letters of a text quoted in a message, enough to recognise it by. Both uses are inside
 * functions, which run after this line has been set.
 */
const LONGEST_QUOTE = 30;
