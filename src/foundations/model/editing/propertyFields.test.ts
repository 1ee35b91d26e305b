import { describe, expect, test } from "vitest";
import {
  type FieldValue,
  mergeSharedFields,
  numberField,
  type PropertyField,
  type PropertyTarget,
  paperInchesPerFootText,
  parseColorAlphaValue,
  parseScaleChoiceValue,
  parseStepperText,
  selectField,
  stepDecimals,
  stepValue,
  textField,
} from "./propertyFields";

function target(fields: PropertyField[], values: Record<string, FieldValue>): PropertyTarget {
  return { id: "a", kind: "component", fields, read: (key) => values[key] };
}

const option = (value: string) => ({ value, label: value.toUpperCase() });

describe("what several items share", () => {
  test("only fields that all have in the same form, in the order of the first item", () => {
    const first = target(
      [
        textField("tag", "Tag", true),
        numberField("size", "Size", { min: 0, max: 10, step: 1 }),
        numberField("radius", "Radius", { min: 0, max: 10, step: 1 }),
        selectField("end", "End", [option("dot"), option("arrow"), option("none")]),
        textField("maker", "Manufacturer"),
      ],
      { tag: "A", size: 4, end: "dot", maker: "Ferrow" },
    );
    const second = target(
      [
        selectField("end", "Head", [option("arrow"), option("dot")]),
        textField("maker", "Manufacturer"),
        textField("tag", "Tag", true),
        numberField("size", "Size", { min: 0, max: 10, step: 1 }),
        numberField("radius", "Radius", { min: 0, max: 10, step: 0.5 }),
      ],
      { tag: "A", size: 4, end: "arrow", maker: "Ferrow" },
    );
    expect(mergeSharedFields([first, second])).toEqual([
      expect.objectContaining({ key: "size", mixed: false, value: 4 }),
      {
        key: "end",
        label: "End",
        control: { kind: "select", options: [option("dot"), option("arrow")] },
        mixed: true,
        value: null,
      },
      expect.objectContaining({ key: "maker", mixed: false, value: "Ferrow" }),
    ]);
  });

  test("nothing for one item, and no select without a common option", () => {
    const dot = target([selectField("end", "End", [option("dot")])], { end: "dot" });
    const arrow = target([selectField("end", "End", [option("arrow")])], { end: "arrow" });
    expect(mergeSharedFields([dot])).toEqual([]);
    expect(mergeSharedFields([dot, arrow])).toEqual([]);
  });
});

test.each([
  ["#ff0000|0.5", "#ff0000", 0.5],
  ["#ff0000", "#ff0000", 1],
  ["#ff0000|x", "#ff0000", 1],
  ["a|b|0.3", "a|b", 0.3],
])("the colour value %s", (text, color, alpha) => {
  expect(parseColorAlphaValue(text)).toEqual({ color, alpha });
});

test.each([
  ["preset:48", { scale: 48, custom: false }],
  ["custom:0.25", { scale: 0.25, custom: true }],
  ["other:12", { scale: 12, custom: false }],
  ["48", null],
  ["preset:abc", null],
])("the scale choice %s", (text, choice) => {
  expect(parseScaleChoiceValue(text)).toEqual(choice);
});

describe("number fields", () => {
  const range = { min: 0, max: 100 };

  test.each([
    [0.25, 2],
    [1, 0],
    [1e-7, 7],
    [0, 0],
  ])("a step of %d needs %d decimals", (step, decimals) => {
    expect(stepDecimals(step)).toBe(decimals);
  });

  test("steps leave no crumbs of binary fractions and stay in the range", () => {
    expect(stepValue(0.1, 0.2, 1, range)).toBe(0.3);
    expect(stepValue(100, 1, 1, range)).toBe(100);
    expect(stepValue(0.5, 1, -1, range)).toBe(0);
  });

  test.each([
    ["  ", false, null],
    ["abc", false, "invalid"],
    ["1e999", false, "invalid"],
    ["250", false, 100],
    ["25.4 mm", true, 1],
    ["25.4 mm", false, "invalid"],
    ["5'-4\"", true, 64],
    ["5 1/2", true, 5.5],
    ["3'x", true, "invalid"],
  ])("typed %j (inches: %s) reads as %j", (text, parseFeet, value) => {
    expect(parseStepperText(text, { ...range, parseFeet })).toBe(value);
  });
});

test.each([
  [48, "1/4"],
  [96, "1/8"],
  [12, "1/1"],
  [1, "12/1"],
  [5, "2.4"],
])("scale %d is %s paper inches per foot", (scale, text) => {
  expect(paperInchesPerFootText(scale)).toBe(text);
});
