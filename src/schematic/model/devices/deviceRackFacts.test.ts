/*
 * Checks which size a device is given and which places in a rack are offered for it. The sizes run
 * through a table of fallbacks. The rack test builds one scene with a half-width item on RU 1 and
 * a full-width one on RU 2, then reads the picker's cells, boxes and refusals from it. Its later
 * expectations all depend on those two items.
 */
import { expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { SceneComponent } from "../../../foundations/model/scene";
import { rackPartFor } from "../../../library/model/parts/rackCatalogue";
import { rackPicker, rackPlaceRefusal, rackRoomText, resolveDeviceSize } from "./deviceRackFacts";

const panel = roleDevice("P", "touchpanel");
const body: SceneComponent = {
  id: "b",
  kind: "generic",
  size: { w: 5, d: 0, h: 4 },
  placement: { type: "absolute", pos: { x: 0, y: 0, z: 0 } },
};

// Each row takes away one source of the size: first the device's own, then a body. A size without
// width is passed over whole, so its height of 2 isn't mixed with the body's 5 by 4. A rack item's
// size doesn't count either, and the role decides.
test.each([
  ["its own size", { ...panel, ruCount: 2, sizeIn: { w: 7, d: 0, h: 2 } }, body, [7, 0, 2]],
  [
    "its body, when its own has no width",
    { ...panel, sizeIn: { w: 0, d: 1, h: 2 } },
    body,
    [5, 0, 4],
  ],
  ["not the size of its panel", panel, { ...body, kind: "rackItem" as const }, [9, 1.5, 6]],
  ["the usual size for an unknown role", { ...panel, role: "tuba" }, undefined, [17, 10, 2]],
])("a device measures %s", (_name, device, component, [w, d, h]) => {
  expect(resolveDeviceSize(device, undefined, component)).toEqual({ w, d, h });
});

test("the picker offers what is free beside equipment of the same width only", () => {
  const scene = sceneWithDevices();
  const { size, ruCount, rackSeries } = rackPartFor("bgr", 25);
  const placement = body.placement;
  const rack: SceneComponent = { id: "rack", kind: "rack", size, ruCount, rackSeries, placement };
  // Spans are in twelfths of the row: 6 is the left half from slot 0, 12 the full width.
  const item = (id: string, startRu: number, railSpan: number): SceneComponent => {
    const rackMount = { rackId: "rack", startRu, railSlot: 0, railSpan };
    return { ...body, id, kind: "rackItem", ruCount: 1, rackMount };
  };
  scene.components.push(rack, item("half", 1, 6), item("full", 2, 12));

  const picker = rackPicker(scene, rack, { ru: 1, railSpan: 6 });
  // A span of 6 gives two cells per row. RU 1 keeps its right one free, while RU 2 is blocked as a
  // whole.
  const cells = picker?.rows.slice(0, 3).map(({ label, isBlocked, cells }) => {
    return [label, isBlocked, ...cells.map(({ isOccupied, isFree }) => [isOccupied, isFree])];
  });
  const taken = [true, false];
  const free = [false, true];
  expect(cells).toEqual([
    ["1", false, taken, free],
    ["2", true, taken, taken],
    ["3", false, free, free],
  ]);
  const [first] = picker?.items ?? [];
  expect(first?.box).toEqual(picker?.rows[0]?.cells[0]?.box);
  // The width follows from the rail span, not from the 5 of the item's own size.
  expect(first?.box.w).toBeCloseTo(9.5);

  const refusals = picker?.rows.slice(0, 2).map((row) => {
    // In the blocked row the second cell is asked, to show that the item starting at slot 0 is
    // named there as well.
    const cell = row.cells.at(row.isBlocked ? 1 : 0);
    return cell && rackPlaceRefusal(picker, row, cell);
  });
  expect(refusals).toEqual(["RU 1 is occupied: EMPTY.", "RU 2 is occupied: EMPTY."]);

  // Two units high, it finds no room below the full-width one, and none above the top.
  const tall = rackPicker(scene, rack, { ru: 2, railSpan: 6, itemId: "half" });
  const starts = tall?.rows.filter(({ cells }) => cells.some((cell) => cell.isFree));
  // Starts run from RU 3 to RU 24, which is 22 rows: from 24 the device fills 24 and 25, the top.
  expect(starts?.map(({ slot }) => slot.ru)).toEqual(Array.from({ length: 22 }, (_, i) => i + 3));
  // Two units of 1.75 each.
  expect(tall?.boxAt({ startRu: 3, railSlot: 6 })?.h).toBeCloseTo(3.5);
  expect(rackRoomText({ ru: 1, railSpan: 6 })).toBe("1RU · ½-width");
});
