/*
 * Checks which wire or part of a wire a press means when two wires run closer together than the
 * pointer can tell apart. The wires are linked in the scene first, then given routes by hand, and
 * only then are geometry and drawing worked out, since both are built from the links as they
 * stand. The tests share that one drawing and only read it.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { drawnWires } from "../drawing/drawnWires";
import { placedLabels } from "../drawing/labelPlaces";
import { layoutWires } from "../drawing/wireLayout";
import { pageGeometry } from "../geometry/pageGeometry";
import { editedSchematicPage } from "../pages/schematicPages";
import { setCustomPoints } from "../wires/manualRoutes";
import { linkPortsById } from "../wires/wireEdits";
import { nearestWire, numberAt, wireHandleAt } from "./pressedWires";

const scene = sceneWithDevices(
  roleDevice("S", "source"),
  roleDevice("D", "display", { x: 400, y: 200 }),
);
linkPortsById(scene, { from: jack("S", "p1"), to: jack("D", "p1") });
linkPortsById(scene, { from: jack("S", "p4"), to: jack("D", "p3") });
const page = editedSchematicPage(scene);
/** The upright runs of both wires: 7 apart, so that each lies within the reach of the other. */
const runs = [266, 273] as const;
/**
 * Each route runs level from its jack, upright at 266 or 273, then level to the display; the first
 * link is the left one.
 */
const [left = "", right = ""] = page.links.map((link, i) => {
  const [from, to] = [
    { x: 112, y: [49, 91][i] as number },
    { x: 400, y: [249, 277][i] as number },
  ];
  const x = runs[i] as number;
  setCustomPoints(link, [from, { x, y: from.y }, { x, y: to.y }, to]);
  return link.id;
});
const geometry = pageGeometry(page);
const wires = drawnWires(geometry, layoutWires(geometry, { snap: true }), "center");
const drawing = { geometry, wires };

test("a number belongs to its wire, however near the press is to the next one", () => {
  const numbers = placedLabels(geometry, wires).map(({ poses }) => poses[0]);
  expect(numbers.map((number) => number?.x)).toEqual(runs);
  const beside = numbers.map((number, i) => {
    // Six towards the other wire: 266 + 6 = 272 is only 1 away from the run at 273, yet the press
    // must still find the first number.
    const towardsOther = i === 0 ? 6 : -6;
    return numberAt({ x: (number?.x ?? 0) + towardsOther, y: number?.y ?? 0 }, drawing)?.linkId;
  });
  expect(beside).toEqual([left, right]);
});

// 269 is 3 from the left run and 4 from the right one; at 270 it is the other way round.
test.each([
  ["left", 269, left],
  ["right", 270, right],
])("between two wires, a press nearer to the %s one means that", (_, x, nearer) => {
  // The answer must not depend on which of the two wires the pointer met.
  for (const met of [left, right]) expect(nearestWire({ x, y: 230 }, met, drawing)).toBe(nearer);
});

test("a selected wire is dragged by its upright run, and by the level ones at the jacks", () => {
  const layout = wires.routed[0];
  if (!layout) throw new Error("The wire has no route.");
  expect(wireHandleAt({ x: 271, y: 150 }, layout)).toMatchObject({ segment: { kind: "v" } });
  expect(wireHandleAt({ x: 150, y: 52 }, layout)).toMatchObject({ end: "from" });
  // 14 beside the upright run at 266, and far from the level ones.
  expect(wireHandleAt({ x: 280, y: 150 }, layout)).toBeNull();
});
