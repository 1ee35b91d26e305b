import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import { layoutSchematicDevices, makeWayBelow, stackDevicesVertically } from "./deviceStacking";

test("a device that grows pushes down all that stand below it, and nothing beside it", () => {
  const devices = [
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "dsp", { x: 0, y: 300 }),
    roleDevice("c", "dsp", { x: 49, y: 600 }),
    roleDevice("d", "dsp", { x: 500, y: 300 }),
  ];
  const before = layoutSchematicDevices({ devices, links: [] });
  const after = before.map((box) => (box.id === "a" ? { ...box, h: box.h + 21 } : box));
  stackDevicesVertically(devices, { before, after });
  expect(devices.map(({ position }) => position.y)).toEqual([0, 321, 621, 300]);
});

test("devices stay where they were put, unless one above grows or is wired to them", () => {
  const tops = [0, 161, 364, 1000];
  const devices = tops.map((y, i) => roleDevice("abcd"[i] ?? "", "dsp", { x: 0, y }));
  const before = layoutSchematicDevices({ devices, links: [] });
  expect(before[0]?.h).toBe(133);
  const places = ({ growth = 0, wired = "" }) => {
    const moved = devices.map((device) => ({ ...device }));
    const after = before.map((box) => (box.id === "a" ? { ...box, h: box.h + growth } : box));
    makeWayBelow(moved, { before, after, newPairs: new Set([wired]) });
    return moved.map(({ position }) => position.y);
  };
  expect(places({ wired: "b|c" })).toEqual(tops);
  expect(places({ growth: -42 })).toEqual(tops);
  // 24 for the wire and 14 for the label, in whole steps of the grid.
  expect(places({ wired: "a|b" })).toEqual([0, 175, 364, 1000]);
  expect(places({ growth: 42 })).toEqual([0, 203, 378, 1000]);
});

test("devices that made way go back where they were put, unless somebody moved them since", () => {
  const tops = [0, 175, 364];
  const devices = tops.map((y, i) => roleDevice("abc"[i] ?? "", "dsp", { x: 0, y }));
  const grow = (growth: number) => {
    const before = layoutSchematicDevices({ devices, links: [] });
    const after = before.map((box) => (box.id === "a" ? { ...box, h: box.h + growth } : box));
    makeWayBelow(devices, { before, after, newPairs: new Set() });
    return devices.map(({ position }) => position.y);
  };
  const [, second] = devices;
  expect([grow(14), grow(-14), grow(14)].map((places) => places[1])).toEqual([189, 175, 189]);
  if (second) second.position = { x: 0, y: 196 };
  expect(grow(-14)).toEqual([0, 196, 364]);
});

test("a page that was folded and unfolded is as it was", () => {
  // Unfolded, the last device stands nearest to "b", and folded to "a".
  const devices = [
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "dsp", { x: 119, y: 49 }),
    roleDevice("c", "dsp", { x: 63, y: 217 }),
  ];
  const fold = (heights: { a: number; b: number }) => {
    const before = layoutSchematicDevices({ devices, links: [] });
    return before.map((box) => ({ ...box, h: heights[box.id as "a"] ?? box.h }));
  };
  const [folded, unfolded] = [
    { a: 119, b: 63 },
    { a: 133, b: 133 },
  ];
  stackDevicesVertically(devices, { before: fold(unfolded), after: fold(folded) });
  expect(devices[2]?.position.y).toBe(203);
  stackDevicesVertically(devices, { before: fold(folded), after: fold(unfolded) });
  expect(devices.map(({ position }) => position.y)).toEqual([0, 49, 217]);
});
