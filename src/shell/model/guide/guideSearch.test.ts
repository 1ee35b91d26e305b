import { expect, test } from "vitest";
import { type HelpSearchEntry, search, versionFeatures } from "./guideSearch";

const entry = (id: string, fields: Partial<HelpSearchEntry> = {}): HelpSearchEntry => ({
  id,
  title: id,
  summary: "",
  keywords: "",
  headings: [],
  body: "",
  ...fields,
});

const entries = [
  entry("Zones", { body: "cable ".repeat(30) }),
  entry("Wires", { headings: ["Several wires", "Cable type"], summary: "cable" }),
  entry("Adapters", { keywords: "cable", body: "cable 2.11.7 2.11.7" }),
  entry("Export", { body: "viewport" }),
  entry("Jacks", { body: "ports" }),
];

test.each([
  // A long text must not win by its length alone.
  ["cable", ["Zones 10", "Adapters 9", "Wires 9 cable-type"]],
  ["cable-type", ["Wires 13 cable-type"]],
  // No heading is about both.
  ["wires type", ["Wires 20"]],
  ["cable nowhere", []],
  ["2.11.7", ["Adapters 2"]],
  // Words that begin so come before those that only hold it.
  ["port", ["Jacks 1", "Export 13"]],
  ["q", []],
  ["  ", []],
])("a search for %j", (query, found) => {
  const hits = search(entries, query).map(({ id, score, anchor }) =>
    `${id} ${score} ${anchor}`.trim(),
  );
  expect(hits).toEqual(found);
});

test.each([
  ["2.0", "- A\n- B"],
  // "None." is no news, and neither are the fixes under it.
  ["1.0", ""],
  ["3.0", ""],
])("the features of version %s", (version, features) => {
  const text =
    "# What's new\r\n- x\n## 2.0\n### Features\n- A\n- B\n\n### Fixes\n- C\n## 1.0\n### Features\nNone.\n### Fixes\n- D\n";
  expect(versionFeatures(text, version)).toBe(features);
});
