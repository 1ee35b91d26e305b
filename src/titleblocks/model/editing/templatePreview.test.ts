import { beforeEach, expect, test } from "vitest";
import { editorStore } from "../../../store/editorStore";
import { exampleTemplate } from "../exampleTemplate";
import { layoutPreview, type TemplatePreview } from "./templatePreview";

const store = editorStore.getState;

beforeEach(() => store().newProject("Hall"));

function shown(values: TemplatePreview["values"], samples: Record<string, string> = {}) {
  const preview = { paper: exampleTemplate.designPaper, values, samples };
  const { texts } = layoutPreview(exampleTemplate, { ...preview, sheets: store().scene.sheet });
  return texts.map(({ text }) => text);
}

test("a box shows what the drawing had there, and else what the sheet has", () => {
  const texts = shown("samples", { "drawn-by": "J. Weber" });
  expect(texts).toEqual(expect.arrayContaining(["J. Weber", "AV100", "Hall"]));
  expect(shown("names")).toContain("Sheet number");
});
