/*
 * Checks that handle directions, in screen axes with y down, give the matching resize cursors.
 */
import { expect, test } from "vitest";
import { resizeCursorForAngle } from "./cursors";

test("a resize cursor follows the direction of its handle", () => {
  expect([1, -1].map((dy) => resizeCursorForAngle(1, dy))).toEqual(["nwse-resize", "nesw-resize"]);
  expect(resizeCursorForAngle(0, 1)).toBe("ns-resize");
});
