/*
 * Lays out the example template in both preview modes and compares the words that come out.
 */
import { expect, test } from "vitest";
import { exampleTemplate } from "../exampleTemplate";
import { layoutPreview, type TemplatePreview } from "./templatePreview";

function shown(values: TemplatePreview["values"], samples: Record<string, string> = {}) {
  const preview = { paper: exampleTemplate.designPaper, values, samples };
  return layoutPreview(exampleTemplate, preview).texts.map(({ text }) => text);
}

test("boxes show what the drawing had there, or what they are for", () => {
  const withoutValues = shown("samples");
  // The sample is keyed by the field's id, not its binding; the fixed texts must stay beside it.
  expect(shown("samples", { "drawn-by": "J. Weber" })).toEqual(
    expect.arrayContaining(["J. Weber", ...withoutValues]),
  );
  expect(shown("names")).toContain("Sheet number");
  expect(withoutValues).not.toContain("Sheet number");
});
