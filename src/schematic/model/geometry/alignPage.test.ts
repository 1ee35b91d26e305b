import { expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { alignSchematicPage } from "./alignPage";

test("devices align by their drawn blocks, and take the free ends of their cables along", () => {
  const scene = sceneWithDevices(
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "amplifier", { x: 70, y: 300 }),
  );
  scene.schematic?.links.push({
    id: "cable",
    from: { deviceId: "a", portId: "a-p1" },
    signal: "audio",
    format: "analog-audio",
    renderMode: "line",
    portable: true,
    freeAt: { x: -50, y: 49 },
  });
  const align = () =>
    alignSchematicPage(scene, null, { command: "left", selectedIds: ["a", "elsewhere", "b"] });
  expect(align()).toBe(true);
  expect(scene.schematic?.devices.map(({ position }) => position.x)).toEqual([70, 70]);
  expect(scene.schematic?.links[0]?.freeAt).toEqual({ x: 20, y: 49 });
  expect(align()).toBe(false);
});
