/*
 * Checks which panel fields each kind of markup item offers and what value each field shows. Most
 * cases build a target from the type's own plan defaults, so a change to those defaults can alter
 * the expected lists as well.
 */
import { expect, test } from "vitest";
import { mergeSharedFields } from "../editing/propertyFields";
import type { AnnotationType } from "../scene";
import { annotationDefaults } from "./annotation";
import { annotationTarget } from "./markupFields";

const target = (type: AnnotationType) =>
  annotationTarget("sheet-mark", { id: type, ...annotationDefaults(type, "plan") });

test.each<[AnnotationType, string]>([
  ["rect", "stroke strokeStyle strokeWidth fillNone fill cornerRadius"],
  ["arrow", "stroke strokeStyle strokeWidth fillNone endCap capScale"],
  ["graphic", "stroke strokeStyle strokeWidth fillNone lockAspect"],
  [
    "tag",
    "stroke strokeStyle strokeWidth fillNone fill tagChars tagStyle textColor textSize textBold textItalic textUnderline textStrike",
  ],
])("an item of type %s offers %s", (type, keys) => {
  expect(
    target(type)
      .fields.map(({ key }) => key)
      .join(" "),
  ).toBe(keys);
});

test("every offered field can be read", () => {
  // A field without a case of its own in the reader and without an entry in its defaults reads as
  // null. This catches a field that was added to the list alone.
  for (const type of ["line", "callout", "text", "tag", "rect", "graphic"] as const) {
    const { fields, read } = target(type);
    expect(fields.filter(({ key }) => read(key) === null)).toEqual([]);
  }
});

test("an arrow and a line share their caps and differ in them", () => {
  const shared = mergeSharedFields([target("arrow"), target("line")]);
  expect(shared.find(({ key }) => key === "endCap")).toMatchObject({ label: "Head", mixed: true });
  expect(shared.some(({ key }) => key === "startCap")).toBe(false);
});

test("text follows the colour of the lines", () => {
  // With no textColor or textOpacity, both parts come from the stroke: "#ff0000" and 0.5 read as
  // one value.
  const item = {
    id: "a",
    annotationType: "text",
    stroke: "#ff0000",
    strokeOpacity: 0.5,
    textSize: 9,
  } as const;
  const { read } = annotationTarget("component-mark", item);
  expect([read("textColor"), read("textSize")]).toEqual(["#ff0000|0.5", 9]);
});
