/*
 * Checks that resizeWall keeps the opposite end in place, also when the dragged end is pulled past
 * it.
 */
import { expect, test } from "vitest";
import type { WallTag } from "../../../foundations/model/scene";
import { resizeWall } from "./PlanWallTagMarker";

/**
 * At bearing 0 its ends lie at x 70 and 130.
 */
const tag: WallTag = {
  ...{ id: "tag", planDocumentId: "plan", wallElevationId: "wall", viewKind: "elevation" },
  ...{ center: { x: 100, y: 0 }, bearingDeg: 0, width: 60 },
};

test.each([
  ["end", 1, 150, { width: 80, center: { x: 110, y: 0 } }],
  ["end, past its start", 1, 20, { width: 12, center: { x: 76, y: 0 } }],
  ["start", -1, 60, { width: 70, center: { x: 95, y: 0 } }],
  ["start, past its end", -1, 180, { width: 12, center: { x: 124, y: 0 } }],
] as const)("the other end of a wall stays while its %s is dragged", (_, side, u, patch) => {
  // The v of 7 is off the wall line and must not change the centre's y.
  const pointer = { at: { u, v: 7 }, scale: 1, shift: false, alt: false };
  expect(resizeWall(tag, side)(pointer)).toEqual(patch);
});
