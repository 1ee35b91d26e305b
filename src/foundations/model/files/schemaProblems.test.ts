/*
 * Feeds errors from a compiled Ajv schema to `schemaProblems` and checks the places it names.
 */
import Ajv from "ajv";
import { expect, test } from "vitest";
import { schemaProblems } from "./schemaProblems";

/**
 * Without `allErrors` Ajv stops at the first failure, and the case that expects two fields would
 * get one.
 */
const check = new Ajv({ allErrors: true }).compile({
  type: "object",
  properties: {
    items: { type: "array", items: { type: "object", required: ["connector"] } },
    box: { type: "array", items: { type: "number" } },
  },
});

test.each([
  [{ items: [{ connector: "" }, {}], box: [1, "x"] }, ["items[1].connector", "box[1]"]],
  [3, ["(file)"]],
])("problems of %j name the place that a person must mend", (value, fields) => {
  // Ajv leaves the errors of the latest call on `check.errors`, so this must run first.
  check(value);
  expect(schemaProblems(check.errors, "is no library").map(({ field }) => field)).toEqual(fields);
});

test("a refusal without a reason still says something", () => {
  expect(schemaProblems([], "is no library")).toEqual([
    { field: "(file)", message: "is no library" },
  ]);
});
