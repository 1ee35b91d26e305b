/*
 * Lays out a few devices, changes the heights or names a newly wired pair, and checks which tops
 * stackDevicesVertically writes back. Heights come from the boxes alone, so a test can grow or
 * fold a device without touching its jacks.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import { layoutSchematicDevices, stackDevicesVertically } from "./deviceStacking";

test("a device that grows pushes down all that stand below it, and nothing beside it", () => {
  const devices = [
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "dsp", { x: 0, y: 300 }),
    roleDevice("c", "dsp", { x: 49, y: 600 }),
    roleDevice("d", "dsp", { x: 500, y: 300 }),
  ];
  const before = layoutSchematicDevices({ devices, links: [] });
  // Three steps of the grid. "c" gets them by way of "b", the nearest device over it, while "d"
  // shares no column with the others.
  const after = before.map((box) => (box.id === "a" ? { ...box, h: box.h + 21 } : box));
  stackDevicesVertically(devices, { before, after });
  expect(devices.map(({ position }) => position.y)).toEqual([0, 321, 621, 300]);
});

test("two devices get room for the stubs of their first wire, unless they have it", () => {
  const tops = [0, 161, 364];
  const devices = tops.map((y, i) => roleDevice("abc"[i] ?? "", "dsp", { x: 0, y }));
  const before = layoutSchematicDevices({ devices, links: [] });
  expect(before[0]?.h).toBe(133);
  const topsWired = (pair: string) => {
    // Shallow copies are enough: stacking replaces the position of a device and never writes into
    // it, so both calls start from the same tops.
    const moved = devices.map((device) => ({ ...device }));
    stackDevicesVertically(moved, { before, after: before, newPairs: new Set([pair]) });
    return moved.map(({ position }) => position.y);
  };
  // The gap is 364 - (161 + 133) = 70, more than the wire and the label need.
  expect(topsWired("b|c")).toEqual(tops);
  // 24 for the wire and 14 for the label, in whole steps of the grid.
  expect(topsWired("a|b")).toEqual([0, 175, 378]);
});

test("a page that was folded and unfolded is as it was", () => {
  // Unfolded, the last device stands nearest to "b", and folded to "a".
  const devices = [
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "dsp", { x: 119, y: 49 }),
    roleDevice("c", "dsp", { x: 63, y: 217 }),
  ];
  // Reads the positions afresh, so the second round starts from where folding has left the
  // devices. "c" keeps its own height.
  const fold = (heights: { a: number; b: number }) => {
    const before = layoutSchematicDevices({ devices, links: [] });
    return before.map((box) => ({ ...box, h: heights[box.id as "a"] ?? box.h }));
  };
  const [folded, unfolded] = [
    { a: 119, b: 63 },
    { a: 133, b: 133 },
  ];
  stackDevicesVertically(devices, { before: fold(unfolded), after: fold(folded) });
  // "a" asks for 119 + 84 = 203 and "b" for 112 + 35 = 147. Folding takes the larger, so that no
  // gap shrinks.
  expect(devices[2]?.position.y).toBe(203);
  stackDevicesVertically(devices, { before: fold(folded), after: fold(unfolded) });
  // Now "a" asks for 133 + 84 = 217 and "b" for 182 + 91 = 273. Unfolding takes the smaller, which
  // is where "c" began.
  expect(devices.map(({ position }) => position.y)).toEqual([0, 49, 217]);
});
