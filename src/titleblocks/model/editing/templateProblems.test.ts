/*
 * Checks that each kind of broken template leads to exactly one message, with the key of the item
 * to select where there is one. Each case replaces a few properties of the example template, which
 * must itself be valid for this to work.
 */
import { expect, test } from "vitest";
import type { TemplateField, TitleBlockTemplate } from "../../../foundations/model/scene";
import { exampleTemplate } from "../exampleTemplate";
import { templateProblems } from "./templateProblems";

const { fields, texts } = exampleTemplate;
/**
 * The first field is the one with the id "drawn-by", which is why the field cases expect
 * "field:drawn-by" even after its binding is changed.
 */
const [field] = fields as [TemplateField];
const boxRule = "its left side before its right and its bottom below its top.";

test.each<[string, Partial<TitleBlockTemplate>, string, string?]>([
  [
    "a field dragged off the left edge",
    { fields: [{ ...field, box: [-1, 1, 2, 2] }] },
    `The “Drawn by” field must lie on the sheet, ${boxRule}`,
    "field:drawn-by",
  ],
  [
    "a field dragged off the right edge",
    { fields: [{ ...field, box: [33, 1, 40, 2] }] },
    `The “Drawn by” field must lie on the sheet, ${boxRule}`,
    "field:drawn-by",
  ],
  [
    "a value of its own without a label",
    { fields: [{ ...field, bind: "custom.room", label: "" }] },
    "Give the “room” field a label of at most 80 letters.",
    "field:drawn-by",
  ],
  [
    "a text whose words were deleted",
    { texts: texts.map((text, i) => (i === 1 ? { ...text, text: "" } : text)) },
    "A text has no words. Type some, or remove it.",
    "text:1",
  ],
  [
    "a band dragged over the border",
    { stretch: { x: [0.5, 32.5], y: [9, 23.9] } },
    "The stretch band up must run from bottom to top, inside the border.",
  ],
  [
    "a smaller sheet",
    { designPaper: { width: 36, height: 22 }, stretch: { x: [0.5, 32.5], y: [9, 20] } },
    "The title block doesn’t fit this sheet size. Choose the one it is drawn for.",
  ],
])("%s is told once, in words", (_, changes, text, item) => {
  // The whole list is compared, so a repeated or additional message fails the case. The item key
  // is spread in only where a case names one.
  expect(templateProblems({ ...exampleTemplate, ...changes })).toEqual([
    { text, ...(item && { item }) },
  ]);
});
