/*
 * Builds small pages, aligns them in place and reads the result back from the same scene. No
 * request names a reference item, so the last selected id found on the page is the one that the
 * others go to.
 */
import { expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { SchematicDocument } from "../../../foundations/model/scene";
import { alignSchematicPage } from "./alignPage";
import { type DeviceLayoutBox, pageGeometry } from "./pageGeometry";

test("devices align by their drawn blocks, and take the free ends of their cables along", () => {
  const scene = sceneWithDevices(
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "amplifier", { x: 70, y: 300 }),
  );
  // Only "a" holds this cable, so the loose end has to travel as far as "a" does.
  scene.schematic?.links.push({
    id: "cable",
    from: { deviceId: "a", portId: "a-p1" },
    signal: "audio",
    format: "analog-audio",
    renderMode: "line",
    portable: true,
    freeAt: { x: -50, y: 49 },
  });
  // The id "elsewhere" is not on the page and drops out. "b" is the last one left, so it stays at
  // 70 and "a" goes there from 0, which takes the free end from -50 to 20.
  const align = () =>
    alignSchematicPage(scene, null, { command: "left", selectedIds: ["a", "elsewhere", "b"] });
  expect(align()).toBe(true);
  expect(scene.schematic?.devices.map(({ position }) => position.x)).toEqual([70, 70]);
  expect(scene.schematic?.links[0]?.freeAt).toEqual({ x: 20, y: 49 });
  // Both left edges are at 70 by now: every move is zero, and the page counts as unchanged.
  expect(align()).toBe(false);
});

test("devices stay on the grid where two middles are half a step apart, and markup with them", () => {
  const scene = sceneWithDevices(
    roleDevice("key", "dsp", { x: 350, y: 0 }),
    { ...roleDevice("paired", "switcher", { x: 420, y: 300 }), groupId: "pair" },
    roleDevice("single", "amplifier", { x: 364, y: 700 }),
  );
  const { devices = [], annotations = [] } = scene.schematic ?? {};
  annotations.push({
    id: "note",
    annotationType: "rect",
    x: 410,
    y: 290,
    w: 300,
    h: 200,
    groupId: "pair",
  });
  // "key" comes last, so the others are centred on it.
  const selectedIds = ["paired", "note", "single", "key"];
  expect(alignSchematicPage(scene, null, { command: "centerX", selectedIds })).toBe(true);
  const [, paired = 0, single = 0] = devices.map(({ position }) => position.x);
  expect([paired % 7, single % 7]).toEqual([0, 0]);
  // The note starts at 410, off the grid of 7. It takes over the snapped travel of its device
  // instead of snapping by itself, so the 10 between them stays.
  expect(paired - (annotations[0]?.x ?? 0)).toBe(10);
});

test("packed devices leave their labels in sight", () => {
  const scene = sceneWithDevices(
    roleDevice("key", "speaker", { x: 0, y: 0 }),
    roleDevice("next", "speaker", { x: 0, y: 700 }),
  );
  const selectedIds = ["next", "key"];
  alignSchematicPage(scene, null, { command: "packTop", selectedIds });
  // Packing counts the label as part of the block, so "next" ends at the foot of the label and not
  // at that of the block.
  const { blocks } = pageGeometry(scene.schematic as SchematicDocument);
  const { label } = blocks.get("key") as DeviceLayoutBox;
  expect(blocks.get("next")?.y).toBe((label?.y ?? 0) + (label?.h ?? 0));
});
