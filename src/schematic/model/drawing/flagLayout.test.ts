/*
 * Tests the geometry of flags: the stub from jack to flag, the range in which its bend can be
 * dragged, the trunk that joins the branches of a cable, and the hover zone. The cases share a
 * jack at (100, 50) that faces right, so stubs run towards larger x. Pages are empty, except where
 * a stub has to go round a device.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { Point } from "../../../foundations/model/scene";
import { pageGeometry } from "../geometry/pageGeometry";
import { flagTrunk } from "./flagGroups";
import { flagGeometry, flagHitBox, flagLayout, flagStubRoute, flagTurnRange } from "./flagLayout";

const anchor = { x: 100, y: 50 };
const flag = { anchor, side: "right", label: "A" } as const;
const emptyPage = pageGeometry({ devices: [], links: [] });

test("a flag stands straight out of its jack, far enough for its cable label", () => {
  expect(flagGeometry(flag, emptyPage).stubPoints).toEqual([anchor, { x: 121, y: 50 }]);
  const { stubPoints, pill } = flagGeometry({ ...flag, cableText: "A-002" }, emptyPage);
  expect(stubPoints).toEqual([anchor, { x: 149, y: 50 }]);
  // The label sits halfway along the stub: (100 + 149) / 2 = 124.5.
  expect(pill).toMatchObject({ x: 124.5, y: 50 });
});

test.each([
  { name: "straight", to: { x: 150, y: 50.3 }, way: "100,50 150,50" },
  {
    name: "with one bend of the user's",
    to: { x: 150, y: 90 },
    turnX: 120,
    way: "100,50 120,50 120,90 150,90",
  },
  {
    name: "with a bend no further than the flag",
    to: { x: 150, y: 90 },
    turnX: 999,
    way: "100,50 150,50 150,90",
  },
  {
    name: "round the device in between",
    to: { x: 400, y: 50 },
    device: 200,
    way: /^100,50 .* 400,50$/,
  },
])("the stub of a moved flag runs $name", ({ to, turnX, device, way }) => {
  const devices = device ? [roleDevice("d", "dsp", { x: device, y: 0 })] : [];
  const page = pageGeometry({ devices, links: [] });
  const route = flagStubRoute({ anchor, flagPoint: to, side: "right", turnX }, page);
  const text = route.map(({ x, y }: Point) => `${x},${y}`).join(" ");
  if (typeof way === "string") expect(text).toBe(way);
  else {
    expect(text).toMatch(way);
    // A detour that comes back to y 50 has at least two bends up or down, hence four points or
    // more.
    expect(route.length).toBeGreaterThan(3);
  }
});

test("a flag that stands beside its own jack has no bend to drag", () => {
  expect(flagTurnRange(anchor, { x: 104, y: 90 }, "right")).toBeNull();
  // The range begins 7 beyond the jack and ends at the flag; a flag at 104 doesn't even reach 107.
  expect(flagTurnRange(anchor, { x: 150, y: 90 }, "right")).toEqual({ min: 107, max: 150 });
});

test("the branches of a combined flag meet at the height of its middle wire", () => {
  // The second jack reaches furthest out, so the trunk stands at 5 + 14 = 19. With four pins the
  // middle is index 1, at y 14; its branch runs straight with two points, while the others bend
  // once and have three.
  const pins = [0, 14, 28, 42].map((y) => ({ x: y === 14 ? 5 : 0, y }));
  const trunk = flagTrunk(pins, "right");
  expect(trunk.anchor).toEqual({ x: 19, y: 14 });
  expect(trunk.branches.map((branch) => branch.length)).toEqual([3, 2, 3, 3]);
});

test("the zone that keeps a flag's button open is as large on screen at every zoom", () => {
  const layout = flagLayout(flag);
  const below = { x: layout.jumpX, y: layout.jumpY + 20 };
  expect(flagHitBox(below, layout, 1)).toBe(true);
  // At zoom 2 the same 20 units cover 40 on screen, which is out of the zone.
  expect(flagHitBox(below, layout, 2)).toBe(false);
  expect(flagHitBox(below, layout, 0)).toBe(true);
});
