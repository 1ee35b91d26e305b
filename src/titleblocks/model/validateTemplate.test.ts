/*
 * Exercises the way from the text of a title-block file to a template: which values are refused
 * and with which words, what the accepted copy drops, and when a project's template may be drawn.
 * The table of refusals lays a few changed properties over a clone of the example template, so the
 * problems it lists come from that change alone. The last two tests turn to the validator's
 * neighbours, the collected custom fields and the prompt text.
 */
import { expect, test } from "vitest";
import type { TitleBlockTemplate } from "../../foundations/model/scene";
import { exampleTemplate } from "./exampleTemplate";
import { templateCustomFields } from "./templateBindings";
import { titleBlockPromptText } from "./titleBlockPrompt";
import {
  parseTemplateText,
  templateImportFailureText,
  validateTemplate,
  validTemplateOf,
} from "./validateTemplate";

const example = () => structuredClone(exampleTemplate);
const [field] = exampleTemplate.fields as [TitleBlockTemplate["fields"][0]];

function problemsOf(value: unknown): string[] {
  const result = validateTemplate(value);
  return result.ok ? [] : result.errors.map((problem) => `${problem.field} ${problem.message}`);
}

// The two regions near the edge bracket the tolerance of 0.01: on paper 36 wide, a right side at
// 36.01 passes and one at 36.02 does not. The later format has malformed fields as well, yet only
// its version is reported, because that check ends the validation.
test.each<[string, Partial<Record<keyof TitleBlockTemplate, unknown>>, string[]]>([
  ["nothing", {}, []],
  [
    "a later format",
    { lmtb: 2, fields: "new" },
    ["it was saved by a newer version of Lumora. Update Lumora to read it"],
  ],
  [
    "a region a hair over the edge",
    { region: { anchor: "right", rect: [32.5, 0, 36.01, 24] } },
    [],
  ],
  [
    "a region over the edge",
    { region: { anchor: "right", rect: [32.5, 0, 36.02, 24] } },
    ["region.rect must lie inside the paper"],
  ],
  [
    "a logo upside down",
    { logo: { box: [33, 6, 35, 5] } },
    ["logo.box must have left below right and bottom below top"],
  ],
  [
    "a band without length, and one beyond the border",
    { stretch: { x: [3, 3], y: [0, 23.5] } },
    [
      "stretch.x must run forward and lie inside the border or paper",
      "stretch.y must run forward and lie inside the border or paper",
    ],
  ],
  [
    "fields of one name, the last without a label",
    { fields: [field, { ...field, bind: "custom.room", label: " " }] },
    ["fields[1].id is used by another field", "fields[1].label is required for a custom field"],
  ],
  [
    "a revision table that runs backwards",
    {
      revisionTable: {
        ...exampleTemplate.revisionTable,
        header: [7, 6.7],
        columns: [{ bind: "rev", x0: 33, x1: 33 }],
      },
    },
    [
      "revisionTable.header must have bottom below top",
      "revisionTable.columns[0] must have x0 left of x1",
    ],
  ],
])("a template with %s", (_, changes, problems) => {
  // A change replaces a whole top-level property and is not merged into it, so the revision table
  // case spreads the rest itself. The order of the problems counts too.
  expect(problemsOf({ ...example(), ...changes })).toEqual(problems);
});

test("a refused file names the first three places at which it is wrong", () => {
  const result = validateTemplate({ ...example(), designPaper: { height: 24 } });
  // The missing width fails the schema, and the problem names the absent property, not the object
  // that lacks it. An accepted template would give false here and fail the comparison.
  expect(!result.ok && result.errors[0]?.field).toBe("designPaper.width");
  const errors = [1, 2, 3, 4, 5, 6, 7].map((n) => ({ field: `lines[${n}]`, message: "is wrong" }));
  expect(templateImportFailureText(errors)).toBe(
    "This title block file was not imported: lines[1] is wrong; lines[2] is wrong; lines[3] is wrong (and 4 more).",
  );
  expect(parseTemplateText("")).toEqual({
    ok: false,
    errors: [{ field: "(file)", message: "is not valid JSON" }],
  });
});

test("an accepted template is a copy without what the format doesn't know", () => {
  const file = example();
  const result = validateTemplate({
    ...file,
    id: " ",
    name: " 平面図 ",
    author: "somebody",
    texts: [{ ...file.texts[0], color: "red", bold: true, boldParagraphs: [0] }],
  });
  if (!result.ok) throw new Error("The template was refused.");
  const { template } = result;
  // The blank id is replaced. This name leaves nothing for a slug, so the fallback words are used,
  // followed by the time in base 36.
  expect(template.id).toMatch(/^tb-title-block-[0-9a-z]+$/);
  expect(template.name).toBe("平面図");
  expect(template).not.toHaveProperty("author");
  // The format doesn't know `color`, and `boldParagraphs` goes because the whole text is bold.
  expect(template.texts).toEqual([{ ...file.texts[0], bold: true }]);
  expect(template.fields).toEqual(file.fields);
  expect(template.fields[0]?.box).not.toBe(file.fields[0]?.box);
});

test("a damaged template of a project is not drawn", () => {
  expect(validTemplateOf({ template: exampleTemplate })).toBe(exampleTemplate);
  expect(
    validTemplateOf({ template: { ...exampleTemplate, lines: undefined } as never }),
  ).toBeNull();
  expect(validTemplateOf({ template: "company" as never })).toBeNull();
});

test("fields of one custom value ask for it once, as the first of them says", () => {
  const room = { ...field, bind: "custom.room" };
  const fields = [
    field,
    { ...room, label: " Room ", scope: "sheet" as const },
    { ...room, label: "Other", scope: "project" as const },
    { ...room, bind: "custom.job", label: "Job" },
  ];
  expect(templateCustomFields({ fields })).toEqual([
    { key: "room", label: "Room", scope: "sheet" },
    { key: "job", label: "Job", scope: "project" },
  ]);
});

test("an assistant that copies the example writes a file that can be imported", () => {
  const prompt = titleBlockPromptText();
  expect(prompt).toContain('"$id": "schemas/lmtb-v1.schema.json"');
  // Greedy, so the match runs to the last closing brace that stands alone on a line. Without a
  // match, the empty default is refused as bad JSON.
  const [, json = ""] = prompt.match(/Example file:\n([\s\S]*\n})\n/) ?? [];
  const result = parseTemplateText(json);
  expect(result.ok && result.template.id).toMatch(/^tb-example-design-co-[0-9a-z]+$/);
});
