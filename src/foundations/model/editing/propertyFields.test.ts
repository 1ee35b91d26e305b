/*
 * Checks which fields several selected items share and how texts that hold two things in one are
 * read back. The merging tests build small targets with the field makers and hand them to
 * `mergeSharedFields`. The two tables at the end call the parsers directly, with complete texts
 * and with broken ones.
 */
import { describe, expect, test } from "vitest";
import {
  type FieldValue,
  mergeSharedFields,
  numberField,
  type PropertyField,
  type PropertyTarget,
  parseColorAlphaValue,
  parseScaleChoiceValue,
  selectField,
  textField,
} from "./propertyFields";

function target(fields: PropertyField[], values: Record<string, FieldValue>): PropertyTarget {
  // Merging looks only at fields and values, so one id and kind serve all targets. A key missing
  // in `values`, like `radius` below, reads as undefined and merges as null.
  return { id: "a", kind: "component", fields, read: (key) => values[key] };
}

const option = (value: string) => ({ value, label: value.toUpperCase() });

describe("what several items share", () => {
  test("only fields that all have in a like form, in the order of the first item", () => {
    const first = target(
      [
        textField("tag", "Tag", true),
        numberField("size", "Size", { min: 0, max: 10, step: 1 }),
        numberField("radius", "Radius", { min: 0, max: 10, step: 1 }),
        selectField("end", "End", [option("dot"), option("arrow"), option("none")]),
        textField("manufacturer", "Manufacturer"),
      ],
      { tag: "A", size: 4, end: "dot", manufacturer: "Ferrow" },
    );
    // `tag` drops out because it is unique, although both values are "A", and `radius` because its
    // ranges differ. `end` stays, since selects need only some options in common.
    const second = target(
      [
        selectField("end", "Head", [option("arrow"), option("dot")]),
        textField("manufacturer", "Manufacturer"),
        textField("tag", "Tag", true),
        numberField("size", "Size", { min: 0, max: 10, step: 1 }),
        numberField("radius", "Radius", { min: 0, max: 4, step: 0.5 }),
      ],
      { tag: "A", size: 4, end: "arrow", manufacturer: "Ferrow" },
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
      expect.objectContaining({ key: "manufacturer", mixed: false, value: "Ferrow" }),
    ]);
  });

  test("nothing for one item, and no select without a common option", () => {
    const dot = target([selectField("end", "End", [option("dot")])], { end: "dot" });
    const arrow = target([selectField("end", "End", [option("arrow")])], { end: "arrow" });
    // One target returns early; the two below have a matching select, but its list of common
    // options is empty.
    expect(mergeSharedFields([dot])).toEqual([]);
    expect(mergeSharedFields([dot, arrow])).toEqual([]);
  });
});

// The text is split at its last bar, so "a|b|0.3" keeps "a|b" as the colour. An opacity that is
// missing or no number counts as 1.
test.each([
  ["#ff0000|0.5", "#ff0000", 0.5],
  ["#ff0000", "#ff0000", 1],
  ["#ff0000|x", "#ff0000", 1],
  ["a|b|0.3", "a|b", 0.3],
])("the colour value %s", (text, color, alpha) => {
  expect(parseColorAlphaValue(text)).toEqual({ color, alpha });
});

// Only the prefix "custom:" makes a scale custom. Without a colon or a number after it the result
// is null, not a default scale.
test.each([
  ["preset:48", { scale: 48, custom: false }],
  ["custom:0.25", { scale: 0.25, custom: true }],
  ["other:12", { scale: 12, custom: false }],
  ["48", null],
  ["preset:abc", null],
])("the scale choice %s", (text, choice) => {
  expect(parseScaleChoiceValue(text)).toEqual(choice);
});
