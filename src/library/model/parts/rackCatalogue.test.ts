/*
 * Pins down how racks are picked and measured: the catalogue is asked for models by series, height
 * and depth, and its unit counts and measures are compared with worked-out numbers. The geometry
 * functions are tested alongside, as they have to agree with it on rack units and zones. The tests
 * only read, so their order does not matter.
 */
import { describe, expect, test } from "vitest";
import {
  rackRuSlots,
  railFrontY,
  sectionalZoneLayout,
} from "../../../physical/model/racks/rackGeometry";
import { makeBox } from "../../../physical/model/solver/boxGeometry";
import {
  type RackSeries,
  rackPartFor,
  rackParts,
  rackSeriesTemplates,
  rackTotalRu,
} from "./rackCatalogue";

// An undefined depth sets off the default parameter, which picks the usual depth of the series.
// The last row asks for 32 in, which is not made in 19 units, and gets the first model of that
// height.
test.each<[RackSeries, number, number | undefined, string]>([
  ["bgr", 41, undefined, "BGR-4127"],
  ["wrk", 40, undefined, "WRK-40-27"],
  ["sr", 46, undefined, "SR-46-28"],
  ["dwr", 12, 26.3, "DWR-12-26"],
  ["bgr", 19, 32, "BGR-1927"],
])("%s with %d units, %s deep, is %s", (series, ru, depth, model) => {
  expect(rackPartFor(series, ru, depth).model).toBe(model);
});

test("a height that is not made is refused", () => {
  expect(() => rackPartFor("bgr", 20)).toThrow("No rack config for bgr 20 RU");
});

test("the catalogue holds every model once, and a template for each series", () => {
  // The set drops repeated ids, so a clash lowers the count; 78 models and 7 series templates.
  expect(new Set([...rackParts, ...rackSeriesTemplates].map(({ id }) => id)).size).toBe(78 + 7);
  expect(rackParts.find(({ id }) => id === "ma-bgr-19sa-27")?.ruCount).toBe(19);
  expect(rackSeriesTemplates.map(({ model, size }) => [model, size.h])).toEqual([
    ["BGR", 47.875],
    ["BGR-SA", 47.875],
    ["ERK", 81.13],
    ["WRK", 83.125],
    ["SR", 90.75],
    ["EWR", 28],
    ["DWR", 38.5],
  ]);
});

describe("measures", () => {
  const size = (h: number) => ({ w: 23, d: 27, h });

  // The first rack has 4 + 40 + 3 units; for the others 40 / 1.75 = 22.86 is rounded to 23.
  test("a sectional rack counts all three zones, any other its height if nothing else is known", () => {
    expect(rackTotalRu({ partId: "ma-sr-40-28", size: size(90.75) })).toBe(47);
    expect(rackTotalRu({ size: size(40) })).toBe(23);
    expect(rackTotalRu({ rackSeries: "unheard-of", size: size(40) })).toBe(23);
  });

  // In the sectional rack 47 units take 82.25 of 90.75 in, leaving four margins of 2.125. The
  // centre starts at 2.125 + 4 × 1.75 + 2.125 = 11.25.
  test("units stand between the rails, in sectional racks zone by zone", () => {
    const front = { x: 0, y: 0, w: 23, h: 47.875 };
    const slots = rackRuSlots(front, { series: "bgr", totalRu: 25 });
    expect(slots[0]).toEqual({ ru: 1, x: 2.75, y: 2.0625, w: 17.5, h: 1.75 });

    const wide = { x: 0, y: 0, w: 23.56, h: 90.75 };
    const zoned = rackRuSlots(wide, { series: "sr", totalRu: 47, centerRu: 40 });
    expect(sectionalZoneLayout(wide, 40).margin).toBe(2.125);
    expect(zoned.filter(({ ru }) => ru === 1).map(({ zone, y }) => [zone, y])).toEqual([
      ["base", 2.125],
      ["center", 11.25],
      ["top", 83.375],
    ]);
  });

  test.each([
    ["bgr", 27, undefined, 25.38],
    ["sr", 28.34, "top", 6.2996],
    ["sr", 28.34, "center", 26.6396],
  ] as const)("the rails of %s, %d deep, zone %s, stand at %d", (series, d, zone, y) => {
    const box = makeBox({ x: 0, y: d / 2, z: 0 }, { w: 23, d, h: 40 });
    expect(railFrontY(box, series, zone)).toBeCloseTo(y, 6);
  });
});
