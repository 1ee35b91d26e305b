/*
 * Checks how the place of a title block and its stretch bands change together: when a side is
 * dragged, when the paper changes, and when an edit puts something into the free part of a strip.
 * The cases start from the example strip and vary it by spreading, so parts left alone keep their
 * identity, which withFreeBand relies on.
 */
import { expect, test } from "vitest";
import type { TitleBlockTemplate } from "../../../foundations/model/scene";
import { exampleTemplate } from "../exampleTemplate";
import { crushedItems, moveRegionSide, redrawnForPaper, withFreeBand } from "./regionEdits";
import { templateProblems } from "./templateProblems";

/** A strip at the right of a sheet of 36 by 24 inches: free from 9 inches up to its top at 23.5 */
const strip = exampleTemplate;
const { border: _, ...unbordered } = strip;

const withText = (template: TitleBlockTemplate, y: number): TitleBlockTemplate => ({
  ...template,
  texts: [...template.texts, { text: "ACME", x: 33, y, height: 0.2 }],
});

test("anchor and bands follow the place of the title block", () => {
  // Lowering the top to 9 leaves the right edge free above the block, so the anchor turns into a
  // corner and both bands end where the block begins.
  const corner = moveRegionSide(strip, 3, 9);
  expect(corner.region).toEqual({ anchor: "bottom-right", rect: [32.5, 0.5, 35.5, 9] });
  expect(corner.stretch).toEqual({ x: [0.5, 32.5], y: [9, 23.5] });
  const again = moveRegionSide(corner, 3, 23.5);
  expect(again.region).toEqual(strip.region);
  expect(again.stretch.y[0]).toBeGreaterThan(8.5);
  // A side stops at the edge of the paper, and short of the other side.
  expect(moveRegionSide(strip, 2, 99).region.rect[2]).toBe(36);
  // The right side stands at 35.5 and the smallest region is 0.25 wide, so the left side stops at
  // 35.25.
  expect(moveRegionSide(strip, 0, 99).region.rect[0]).toBe(35.25);
});

test.each<[string, TitleBlockTemplate, number[], number[]]>([
  ["with a border stays in the middle", strip, [35.5, 3.5, 38.5, 26.5], [3.5, 35.5]],
  [
    "without one keeps its distance to the lower right corner",
    { ...unbordered, stretch: { x: [0, 32.5], y: [9, 24] } },
    [38.5, 0.5, 41.5, 23.5],
    [0, 38.5],
  ],
])("on other paper a title block %s", (_, template, region, across) => {
  // The sheet grows by 6 both ways: with a border the block moves by 3 and 3, without one by 6 to
  // the right and not up.
  const moved = redrawnForPaper(template, { width: 42, height: 30 });
  expect(moved.region.rect).toEqual(region);
  expect(moved.stretch.x).toEqual(across);
  expect(templateProblems(moved)).toEqual([]);
});

test("what is drawn into the free part of a strip moves the band away from it", () => {
  const edited = withText(strip, 12);
  // The added text comes last, so its place in the list is the old length.
  expect(crushedItems(edited)).toEqual([`text:${strip.texts.length}`]);
  const mended = withFreeBand(strip, edited);
  expect(crushedItems(mended)).toEqual([]);
  expect(mended.stretch.y[0]).toBeGreaterThan(12.2);
  // A band that the user sets stays where it is.
  const byHand = { ...strip, stretch: { ...strip.stretch, y: [1, 5] as [number, number] } };
  // A new stretch object counts as set by hand, so the very same template comes back.
  expect(withFreeBand(strip, byHand)).toBe(byHand);
});

test("a strip that is full keeps its band, and what stands there is named", () => {
  const region = { anchor: "right", rect: [32.5, 9, 35.5, 23.5] } as const;
  const free = { ...strip, region: region as unknown as TitleBlockTemplate["region"] };
  const lines = Array.from({ length: 60 }, () => "Notes").join("\n");
  const text = { text: lines, x: 33, y: 23.6, height: 0.2, vAlign: "top" } as const;
  // Both templates share one region and one stretch object; otherwise the edit would pass for a
  // band set by hand and nothing would be searched.
  const full = withFreeBand(free, { ...free, texts: [...free.texts, text] });
  expect(full.stretch).toBe(free.stretch);
  expect(crushedItems(full)).toContain(`text:${strip.texts.length}`);
});
