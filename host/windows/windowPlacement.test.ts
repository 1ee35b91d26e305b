/*
 * Checks where a saved window opens again and how its place is kept on disk. The displays are
 * plain objects and no real window takes part: a table of saved rectangles runs through
 * restoreWindowBounds, once for each case. The last test writes and reads a real file in a
 * temporary folder, so its steps build on one another.
 */
import fs from "node:fs";
import path from "node:path";
import { expect, test } from "vitest";
import { temporaryFolder } from "../../tests/fixtures/temporaryFolder";
import type { Display, Rect } from "../desktop/desktopShell";
import { readWindowBounds, restoreWindowBounds, writeWindowBounds } from "./windowPlacement";

const rect = (x: number, y: number, width: number, height: number): Rect => ({
  x,
  y,
  width,
  height,
});
/**
 * A display without its own work area has no menu bar: the work area starts where the bounds do.
 */
const display = (id: string, bounds: Rect, workArea = bounds): Display => ({
  id,
  primary: id === "laptop",
  internal: id === "laptop",
  bounds,
  workArea,
});
/**
 * The bar takes the top 25 pixels, so 25 is the highest y for a window that overlaps it and
 * reaches no display above.
 */
const laptop = display("laptop", rect(0, 0, 1728, 1117), rect(0, 25, 1728, 1052));
const right = display("right", rect(1728, 0, 1280, 800));
const above = display("above", rect(880, -1440, 3440, 1440));

test.each<[string, Rect | null, Display[], Rect]>([
  ["across two displays", rect(1400, 80, 1440, 900), [laptop, right], rect(1400, 80, 1440, 900)],
  ["larger than its display", rect(1800, 40, 1440, 900), [laptop, right], rect(1728, 0, 1280, 800)],
  [
    "larger than all that it reaches",
    rect(100, 40, 3840, 2100),
    [laptop, right],
    rect(0, 25, 1728, 1052),
  ],
  ["half off the last display", rect(1600, 40, 900, 700), [laptop], rect(828, 40, 900, 700)],
  ["under the menu bar", rect(1500, 4, 1100, 700), [laptop, right], rect(1500, 25, 1100, 700)],
  [
    "level with the bar, beside it",
    rect(1800, 0, 900, 700),
    [laptop, right],
    rect(1800, 0, 900, 700),
  ],
  [
    "through the bar from above",
    rect(900, -40, 900, 700),
    [laptop, above],
    rect(900, -40, 900, 700),
  ],
  [
    "on a display that is gone",
    rect(4000, 40, 1100, 700),
    [laptop, right],
    rect(314, 201, 1100, 700),
  ],
  ["larger than all that is left", rect(9000, 0, 4000, 2000), [laptop], rect(0, 25, 1728, 1052)],
  ["never saved", null, [laptop], rect(144, 101, 1440, 900)],
])("a window %s opens in reach", (_, saved, displays, expected) => {
  // Matches only the rectangle, because the result also carries `placed`. Centred on the laptop,
  // 1440 by 900 gives x = (1728 - 1440) / 2 = 144 and y = 25 + (1052 - 900) / 2 = 101.
  expect(restoreWindowBounds(saved, displays)).toMatchObject(expected);
});

test("without a display to measure, the desktop chooses the place", () => {
  expect(restoreWindowBounds(null, [])).toEqual({ width: 1440, height: 900, placed: "default" });
});

test("a damaged placement file counts as none", () => {
  const folder = temporaryFolder();
  const file = path.join(folder, "new", "window-bounds.json");

  expect(readWindowBounds(fs, file)).toBeNull();
  expect(writeWindowBounds(fs, file, rect(-1800.4, 40.2, 1440, 900))).toBe(true);
  expect(fs.readFileSync(file, "utf8")).toBe('{"x":-1800,"y":40,"width":1440,"height":900}\n');
  // A width of 10 is below the least of 50, so the write is refused and the file keeps the earlier
  // place, as the next read shows.
  expect(writeWindowBounds(fs, file, rect(0, 0, 10, 900))).toBe(false);
  expect(readWindowBounds(fs, file)).toEqual(rect(-1800, 40, 1440, 900));
  // The first and last fail to parse; the other two parse, but hold no usable sizes.
  for (const damaged of ["{", "[1,2,3,4]", '{"x":0,"y":0,"width":"wide","height":900}', ""]) {
    fs.writeFileSync(file, damaged);
    expect(readWindowBounds(fs, file)).toBeNull();
  }
});
