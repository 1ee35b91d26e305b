/*
 * Checks how jacks are picked, put in order and paired into wires, on a page with two devices and
 * no wires. Picks are written as short texts, parsed on the way in and printed in the same form on
 * the way out, so that a case reads as lists of names. The page is built once and shared; the test
 * that needs a wire builds a second geometry from the same devices.
 */
import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../../foundations/model/scene";
import { pageGeometry } from "../geometry/pageGeometry";
import {
  extendPicks,
  isPickDrawn,
  orderPortPicks,
  type PortPick,
  pairPicksToRun,
  pickPortsInBox,
  sidePortOrder,
  wireStartFromPicks,
  wireStartPicks,
} from "./portPicks";

const switcher = roleDevice("X", "switcher");
const display = roleDevice("D", "display", { x: 300, y: 0 });
const page = pageGeometry({ devices: [switcher, display], links: [] });

/** "X-p1 left" */
function pick(text: string): PortPick {
  // What stands before the dash is the device, so "X-p1 left" is on X; a side other than "left" is
  // read as right.
  const [portId = "", side] = text.split(" ");
  return { deviceId: portId.split("-")[0] ?? "", portId, side: side === "left" ? "left" : "right" };
}
/**
 * Null becomes undefined here, which is why the case of another device expects undefined although
 * the picks were refused with null.
 */
const names = (picks: readonly PortPick[] | null | undefined) =>
  picks?.map(({ portId, side }) => `${portId} ${side}`);

// Each row holds the picks before, the mode, the jack pressed and the picks after. A run goes from
// the first pick to the pressed jack in that direction, so p3 to p2 gives p3, p2. Across sides
// there is no run, and the pressed jack stays as the only pick.
test.each([
  ["a jack is added", ["X-p1 left"], "toggle", "X-p3 left", ["X-p1 left", "X-p3 left"]],
  ["a picked jack is let go", ["X-p1 left", "X-p3 left"], "toggle", "X-p1 left", ["X-p3 left"]],
  ["a run", ["X-p1 left"], "range", "X-p3 left", ["X-p1 left", "X-p2 left", "X-p3 left"]],
  ["a run upwards", ["X-p3 left"], "range", "X-p2 left", ["X-p3 left", "X-p2 left"]],
  ["a run to the other side", ["X-p1 left"], "range", "X-p4 right", ["X-p4 right"]],
  ["another device", ["X-p1 left"], "toggle", "D-p1 left", undefined],
] as const)("extending picks: %s", (_case, before, mode, next, expected) => {
  const picks = extendPicks(before.map(pick), { pick: pick(next), mode }, page);
  expect(names(picks)).toEqual(expected);
});

test("several picks are wired to a jack and those below it, as far as there are any", () => {
  const order = sidePortOrder(display, "left", page);
  const picks = ["X-p4 right", "X-p5 right", "X-p6 right"].map(pick);
  // Aimed at the last jack but one, the run has room for two of the three picks; X-p6 gets no
  // wire.
  const target = { ...pick("D-p1 left"), portId: order.at(-2) ?? "" };
  const wires = pairPicksToRun(picks, target, order);
  expect(wires.map(({ from, to }) => [from.portId, to.portId])).toEqual([
    ["X-p4", order.at(-2)],
    ["X-p5", order.at(-1)],
  ]);
});

test("a wire takes away the dot on the other side of its two-way jack", () => {
  const [from, to] = [pick("X-p6 right"), pick("D-p3 left")];
  const wire = { id: "w", from, to, signal: "network", format: "ethernet", renderMode: "line" };
  const wired = pageGeometry({ devices: page.devices, links: [wire as SchematicLink] });
  // The third name belongs to a device that is not on the page, so it must be false with and
  // without the wire.
  const drawn = (geometry: typeof page) =>
    ["D-p3 left", "D-p3 right", "gone-p3 left"].map((name) => isPickDrawn(pick(name), geometry));
  expect(drawn(page)).toEqual([true, true, false]);
  expect(drawn(wired)).toEqual([true, false, false]);
});

test("a box picks the jacks near it, but none that are taken", () => {
  // The box ends at x = -6 and touches no jack: those found lie more than 5 but at most 8 away
  // from it.
  const box = { x: -20, y: 40, w: 14, h: 100 };
  const taken = new Map([["X", new Set(["X-p2"])]]);
  expect(names(pickPortsInBox({ box, distance: 8 }, page, taken))).toEqual([
    "X-p1 left",
    "X-p3 left",
    "X-p6 left",
    "X-p7 left",
  ]);
  expect(pickPortsInBox({ box, distance: 5 }, page)).toEqual([]);
});

test("picks are wired from top to bottom, each jack once", () => {
  // X-p6 is here on both sides, and the right one stays because it comes first. The pick on the
  // missing device drops out.
  const picks = ["X-p3 left", "X-p6 right", "X-p6 left", "X-p1 left", "gone-p1 left"].map(pick);
  const ordered = orderPortPicks(picks, page);
  expect(names(ordered)).toEqual(["X-p1 left", "X-p3 left", "X-p6 right"]);
  expect(wireStartPicks(wireStartFromPicks(ordered))).toEqual(ordered);
});
