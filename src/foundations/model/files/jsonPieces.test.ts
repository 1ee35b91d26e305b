/*
 * Compares the joined pieces with the output of `JSON.stringify`, compact and indented.
 */
import { expect, test } from "vitest";
import { jsonPieces } from "./jsonPieces";

/**
 * As the whole value, its records are taken apart field by field; nested at depth 3, the list goes
 * out in nine groups of 50.
 */
const long = Array.from({ length: 450 }, (_, i) => ({ i, text: `line\n"${i}"`, none: undefined }));
const deep = { a: [{ b: { c: [{ d: { e: { f: [{ g: [1, [2]] }] } } }] } }] };

test.each([
  ["an empty record", {}],
  ["a list with holes", [undefined, null, [], {}]],
  ["fields without a value", { a: undefined, b: [], c: { d: undefined } }],
  ["a long list", long],
  ["long lists in lists", { list: [[long], { long }] }],
  ["more levels than are taken apart", deep],
])("%s reads as it would in one piece", (_, value) => {
  for (const space of ["", "  "]) {
    expect([...jsonPieces(value, space)].join("")).toBe(JSON.stringify(value, null, space));
  }
});
