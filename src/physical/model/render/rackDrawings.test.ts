/*
 * Checks the shapes of racks and panels directly, without a scene or a solver. Racks come from the
 * catalogue and are drawn at the origin in their own size, and their unit numbers are read back
 * from the labels.
 */
import { expect, test } from "vitest";
import type { SceneComponent } from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { type RackSeries, rackPartFor } from "../../../library/model/parts/rackCatalogue";
import { rackDrawInfo, rackDrawing, rackItemFront } from "./rackDrawings";

function frontOf(series: RackSeries, ru: number) {
  const { id, size } = rackPartFor(series, ru);
  const info = rackDrawInfo({ id: "r", partId: id, size } as SceneComponent);
  if (!info) throw new Error("no drawing");
  return rackDrawing("elevation", { x: 0, y: 0, w: size.w, h: size.h }, info);
}

function numbersIn(series: RackSeries, ru: number, zone = "") {
  // A zone narrows the id prefix to that part of a sectional rack; an empty one lets the numbers
  // of all zones through.
  return frontOf(series, ru).flatMap((shape) =>
    shape.kind === "label" && shape.id.startsWith(`rack-r-ru${zone}`) ? Number(shape.text) : [],
  );
}

test("tall racks number every other unit, and always the lowest and highest", () => {
  expect(numbersIn("bgr", 25)).toHaveLength(25);
  expect(numbersIn("bgr", 45).slice(0, 3)).toEqual([1, 2, 4]);
  expect(numbersIn("bgr", 45).slice(-2)).toEqual([44, 45]);
  // Each zone counts from 1 and keeps its own last number. Here 3 is left out in the base, whose
  // last is 4, but stays in the top, where it is the last.
  expect(numbersIn("sr", 40, "-base")).toEqual([1, 2, 4]);
  expect(numbersIn("sr", 40, "-top")).toEqual([1, 2, 3]);
});

test("no two shapes of a rack share an id", () => {
  const ids = frontOf("sr", 40).map(({ id }) => id);
  expect(new Set(ids).size).toBe(ids.length);
});

test.each([
  ["one text, whatever its line, stands in the middle", 2, ["", "Amp"], { Amp: 1.75 }],
  ["a blank line between two texts keeps its place", 3, ["A", "", "B"], { A: 4.375, B: 0.875 }],
  ["a panel without texts stays blank", 2, [], {}],
])("%s", (_, ruCount, labelLines, heights) => {
  // Three units are 5.25 high with the middle at 2.625. Texts in rows 0 and 2 stand one unit above
  // and below it, at 4.375 and 0.875.
  const box = { x: 0, y: 0, w: 19, h: ruCount * 1.75 };
  const labels = rackItemFront(box, { componentId: "i", ruCount, labelLines }).flatMap((shape) =>
    shape.kind === "label" ? [[shape.text, shape.at.v]] : [],
  );
  expect(Object.fromEntries(labels)).toEqual(heights);
});

test("a long name on a third of a panel stays on it", () => {
  const panel = { componentId: "i", ruCount: 1, labelLines: ["Shure ANI4IN-BLOCK"] };
  // The rectangle of the panel comes first, its texts after it.
  const [, label] = rackItemFront({ x: 0, y: 0, w: 6.33, h: 1.75 }, panel);
  if (label?.kind !== "label") throw new Error("The panel has no name");
  expect(textWidth(label.text, label.heightIn ?? 1)).toBeLessThan(6.33);
});
