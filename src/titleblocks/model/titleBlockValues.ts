/*
 * Turns the binding of a title block field into the text to show, from the data of the project and
 * of one sheet. A lookup goes first by the kind of binding: custom ones are found by key in the
 * values of the sheet or the project, the others in a fixed list of names. Either way a missing
 * value comes out as an empty string, so callers need no check of their own.
 */
import { scaleLabel } from "../../foundations/model/paper/paperScales";
import type { SheetPage, SheetRevision, SheetTitleBlock } from "../../foundations/model/scene";
import { customBindingKey, customFieldScope, isCustomBinding } from "./templateBindings";

/** What the fields of a title block show. */
export interface TitleBlockValueSource {
  /** Empty for a binding without a value. */
  value: (binding: string) => string;
  /** Oldest first */
  revisions: readonly SheetRevision[];
}

export function titleBlockValues(
  titleBlock: SheetTitleBlock,
  page: SheetPage,
): TitleBlockValueSource {
  // `value` looks into the title block and page at each call, while the revision list is picked
  // once, here. Only undefined or null becomes "": a value that was left empty on purpose passes
  // through unchanged.
  return {
    value: (binding) =>
      (isCustomBinding(binding)
        ? customValue(titleBlock, page, customBindingKey(binding))
        : fixedValue(titleBlock, page, binding)) ?? "",
    revisions: page.revisions ?? [],
  };
}

function fixedValue(
  titleBlock: SheetTitleBlock,
  page: SheetPage,
  binding: string,
): string | undefined {
  switch (binding) {
    case "project.line1":
      return titleBlock.projectName;
    case "project.line2":
      return titleBlock.companyName;
    case "project.line3":
      return titleBlock.client;
    case "project.line4":
      return titleBlock.location;
    case "project.drawnBy":
      return titleBlock.drawnBy;
    case "project.checkedBy":
      return titleBlock.checkedBy;
    case "project.date":
      return titleBlock.date;
    case "sheet.number":
      return page.sheetNumber;
    case "sheet.title":
      return page.title;
    case "sheet.scale":
      return sheetScaleText(page);
    // A name outside the list shows as blank instead of throwing.
    default:
      return "";
  }
}

function customValue(
  { template, customValues }: SheetTitleBlock,
  page: SheetPage,
  key: string,
): string | undefined {
  // The template decides where a key is looked up. Without a template the project's values are
  // used, and a key of sheet scope that the page lacks does not fall back to the project's value.
  const isOfSheet = template !== undefined && customFieldScope(template, key) === "sheet";
  return (isOfSheet ? page.customValues : customValues)?.[key];
}

/** The scale of all drawings on a sheet, empty for a sheet without drawings. */
function sheetScaleText({ viewports }: Pick<SheetPage, "viewports">): string {
  // Labels are compared, not scales: drawings whose labels read the same count as one.
  const labels = new Set(
    viewports.map(({ scale, view, scaleCustom }) => scaleLabel(scale, view, scaleCustom)),
  );
  // Two drawings with one label give that label, two different labels give "As noted", and an
  // empty set falls to the default "".
  const [label = ""] = labels;
  return labels.size > 1 ? "As noted" : label;
}

/** The four lines that say what the project is and for whom. */
export function projectLines(titleBlock: SheetTitleBlock): string[] {
  const { projectName, companyName, client, location } = titleBlock;
  // Blank lines stay in as "", so there are four entries in the order of `project.line1` to
  // `project.line4`, and a line's index tells which one it is. Unlike the values looked up by
  // binding, these are trimmed.
  return [projectName, companyName, client, location].map((line) => line?.trim() ?? "");
}
