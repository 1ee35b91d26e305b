import { expect, test } from "vitest";
import type { SheetBook, TemplateField, TitleBlockTemplate } from "../../foundations/model/scene";
import { exampleTemplate } from "./exampleTemplate";
import { changeTemplate } from "./templateChange";

type Field = [key: string, label: string, scope?: "sheet"];

const template = (id: string, ...fields: Field[]): TitleBlockTemplate => ({
  ...exampleTemplate,
  id,
  fields: fields.map(
    ([key, label, scope]): TemplateField => ({
      ...{ id: key, bind: `custom.${key}`, label, box: [1, 1, 2, 2], height: 0.1 },
      ...(scope && { scope }),
    }),
  ),
});

function sheets(used: TitleBlockTemplate, project: object, ...pages: object[]): SheetBook {
  return {
    titleBlock: { template: used, customValues: project },
    pages: pages.map((customValues) => ({ customValues })),
  } as unknown as SheetBook;
}

const valuesOf = ({ titleBlock, pages }: SheetBook) => [
  titleBlock.customValues,
  ...pages.map(({ customValues }) => customValues),
];

test("what was typed follows the label into another title block", () => {
  const book = sheets(
    template("old", ["field", "Проект"], ["field-2", "Лист", "sheet"]),
    { field: "L-1" },
    { "field-2": "7" },
  );
  changeTemplate(book, template("new", ["field", "Чертил"], ["plan", "лист", "sheet"]));
  expect(valuesOf(book)).toEqual([{}, { "field-2": "7", plan: "7" }]);
});

test("a field that becomes one for each sheet begins with the value of the project", () => {
  const book = sheets(template("own", ["phase", "Phase"]), { phase: "Tender" }, {}, { phase: "A" });
  changeTemplate(book, template("own", ["phase", "Stage", "sheet"]));
  expect(valuesOf(book)).toEqual([{ phase: "Tender" }, { phase: "Tender" }, { phase: "A" }]);
  // Once: a sheet that was emptied since stays empty.
  const [first] = book.pages;
  if (first) first.customValues = { phase: "" };
  changeTemplate(book, template("own", ["phase", "Stage", "sheet"]));
  expect(first?.customValues).toEqual({ phase: "" });
});
