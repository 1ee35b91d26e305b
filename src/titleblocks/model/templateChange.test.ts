/*
 * Runs changeTemplate on small sheet books and checks both the sentence it returns about values
 * without a field and the values it leaves behind. A book is changed in place, so calls within a
 * test build on each other: a later change starts from what the earlier one stored, and going back
 * to the first template shows that its values were kept. The helpers derive templates from
 * exampleTemplate, whose revision table keeps revisions out of the sentence unless a test removes
 * it.
 */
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

/**
 * Pages get no revisions, which works because changeTemplate reads their length only for a
 * template of another id that has no revision table.
 */
function sheets(used: TitleBlockTemplate, project: object, ...pages: object[]): SheetBook {
  return {
    titleBlock: { template: used, customValues: project },
    pages: pages.map((customValues) => ({ customValues })),
  } as unknown as SheetBook;
}

/**
 * The project's values first, then those of each sheet. Call it again after a change, which
 * assigns new customValues objects and leaves an earlier result stale.
 */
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
  // Has to be read before the change, which overwrites titleBlock.template.
  const own = book.titleBlock.template;
  const other = template("new", ["field", "Чертил"], ["plan", "лист", "sheet"]);
  // Both templates have the key “field”, but under different labels, so its value doesn't carry
  // over. “Лист” reaches “plan” because labels are compared in normalized form.
  expect(changeTemplate(book, other)).toBe("This title block has no field for Проект (“L-1”).");
  // A loose match, since “L-1” still waits among the project's values under a key made from its
  // label. The toEqual below shows that this entry goes once the value is back in its field.
  expect(valuesOf(book)).toMatchObject([{}, { plan: "7" }]);
  expect(book.titleBlock.customValues).not.toHaveProperty("field");
  changeTemplate(book, own);
  expect(valuesOf(book)).toEqual([{ field: "L-1" }, { "field-2": "7" }]);
});

test("client and owner change places where the next title block has them the other way round", () => {
  const titled = (id: string, ...labels: [bind: string, label?: string][]) => ({
    ...template(id),
    fields: labels.map(
      ([bind, label]): TemplateField => ({
        ...{ id: bind, bind, box: [1, 1, 2, 2], height: 0.1 },
        ...(label && { label }),
      }),
    ),
  });
  const first = titled(
    "a",
    ["project.line1", "PROJECT"],
    ["project.line3", "OWNER"],
    ["custom.client", "CLIENT"],
  );
  const second = titled(
    "b",
    ["project.line1", "JOB"],
    ["project.line3", "Client:"],
    ["custom.owner", "Owner"],
  );
  const book = sheets(first, { client: "Acme" });
  // The field project.line3 is stored as titleBlock.client, so “City” is the owner here, while the
  // client “Acme” is a custom value.
  Object.assign(book.titleBlock, { projectName: "Hall", client: "City", location: "Rome" });
  // Every field reads the values as they were before the change, so two of them can swap without
  // one overwriting the other.
  expect(changeTemplate(book, second)).toBeNull();
  expect(book.titleBlock).toMatchObject({ client: "Acme", customValues: { owner: "City" } });

  // Neither a field of another name nor a second title block gets what is not its own.
  const third = titled("c", ["project.line3", "ARCHITECT"], ["project.line2"]);
  expect(changeTemplate(book, third)).toBe(
    "This title block has no field for Client: (“Acme”) and Owner (“City”).",
  );
  expect(book.titleBlock).toMatchObject({ projectName: "Hall", client: "", location: "Rome" });
  changeTemplate(book, first);
  expect(book.titleBlock).toMatchObject({ client: "City", customValues: { client: "Acme" } });
});

test("a field that becomes one for each sheet begins with the value of the project", () => {
  const book = sheets(template("own", ["phase", "Phase"]), { phase: "Tender" }, {}, { phase: "A" });
  changeTemplate(book, template("own", ["phase", "Stage", "sheet"]));
  // Both versions have the id “own”, so the field keeps its value in spite of the new label. The
  // empty first sheet takes “Tender”, the second keeps its “A”.
  expect(valuesOf(book)).toEqual([{ phase: "Tender" }, { phase: "Tender" }, { phase: "A" }]);
  // Once: a sheet that was emptied since stays empty.
  const [first] = book.pages;
  if (first) first.customValues = { phase: "" };
  // The field already belonged to the sheets before this change, so the project's value is no
  // longer handed down.
  changeTemplate(book, template("own", ["phase", "Stage", "sheet"]));
  expect(first?.customValues).toEqual({ phase: "" });
});

test("a label that is only printed beside its field counts, also after a built-in title block", () => {
  const printed = (id: string, ...captions: string[]): TitleBlockTemplate => ({
    ...exampleTemplate,
    id,
    lines: [],
    texts: captions.map((text, i) => ({ text: `${text}:`, x: 1, y: 9 - 2 * i, height: 0.1 })),
    fields: captions.map((_, i) => ({
      id: `line${i}`,
      bind: `project.line${i + 2}`,
      box: [1, 8.5 - 2 * i, 3, 8.8 - 2 * i],
      height: 0.1,
    })),
  });
  const book = sheets(printed("a", "OWNER", "CLIENT", "FLOOR"), {});
  Object.assign(book.titleBlock, { companyName: "City", client: "Acme", location: "2" });
  // Without a template the values stay where they are, and the labels are remembered in
  // titleBlock.former for the next change.
  changeTemplate(book, undefined);
  expect(book.titleBlock).toMatchObject({ companyName: "City", client: "Acme" });
  expect(changeTemplate(book, printed("b", "CLIENT", "OWNER"))).toBe(
    "This title block has no field for FLOOR (“2”).",
  );
  expect(book.titleBlock).toMatchObject({ companyName: "Acme", client: "City" });
});

test("revisions of a sheet are named where the title block has no table for them", () => {
  const bare = { ...template("bare"), revisionTable: undefined };
  const book = sheets(template("old", ["field", "Phase"]), { field: "Tender" }, {}, {});
  // One sheet with a revision is enough for the sentence to name them; the other has an empty
  // list.
  book.pages.forEach((page, i) => {
    page.revisions = i === 0 ? [] : [{ id: "rev", rev: "A", date: "2027-01-02", description: "" }];
  });
  expect(changeTemplate(book, bare)).toBe(
    "This title block has no field for Phase (“Tender”) and revisions.",
  );
  // “Tender” isn't named again: only fields of the template being replaced can be reported, and
  // “bare” has none.
  expect(changeTemplate(book, template("next"))).toBeNull();
});
