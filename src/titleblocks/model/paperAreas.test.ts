/*
 * Checks which rectangles of a 24 by 18 sheet stay free for drawings beside each kind of title
 * block.
 */
import { expect, test } from "vitest";
import type { SheetTitleBlock } from "../../foundations/model/scene";
import { exampleTemplate } from "./exampleTemplate";
import { paperDrawingAreas } from "./paperAreas";
import { defaultTitleBlock } from "./titleBlockDefaults";

// The template is scaled by 18 / 24 = 0.75: its margin of 0.5 becomes 0.375, and its strip edge,
// 3.5 from the right, ends up at 24 - 2.625 = 21.375. The corner block leaves two overlapping
// areas, one beside it and one above.
test.each<[string, Partial<SheetTitleBlock>, number[][]]>([
  ["a strip below", {}, [[0, 1.5, 24, 18]]],
  ["a strip on the right", { placement: "right" }, [[0, 0, 22.5, 18]]],
  [
    "a block in the corner",
    { style: "traditional" },
    [
      [0, 0, 20.05, 18],
      [0, 1.95, 24, 18],
    ],
  ],
  [
    "a template, drawn smaller on smaller paper",
    { template: exampleTemplate },
    [[0.375, 0.375, 21.375, 17.625]],
  ],
  ["a hidden template", { template: exampleTemplate, show: false }, [[0, 0, 24, 18]]],
  [
    "a damaged template",
    { template: { ...exampleTemplate, stretch: undefined } as never },
    [[0, 1.5, 24, 18]],
  ],
])("room for drawings beside %s", (_, fields, areas) => {
  const titleBlock = { ...defaultTitleBlock("Hall"), ...fields };
  expect(paperDrawingAreas(titleBlock, { width: 24, height: 18 })).toEqual(areas);
});
