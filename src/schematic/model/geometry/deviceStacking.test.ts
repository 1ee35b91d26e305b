import { expect, test } from "vitest";
import { roleDevice } from "../../../../tests/fixtures/schematicPage";
import type { SchematicLink } from "../../../foundations/model/scene";
import { layoutSchematicDevices, stackDevicesVertically } from "./deviceStacking";

test("a device that grows pushes down all that stand below it, and nothing beside it", () => {
  const devices = [
    roleDevice("a", "dsp", { x: 0, y: 0 }),
    roleDevice("b", "dsp", { x: 0, y: 300 }),
    roleDevice("c", "dsp", { x: 49, y: 600 }),
    roleDevice("d", "dsp", { x: 500, y: 300 }),
  ];
  const before = layoutSchematicDevices({ devices, links: [] });
  const after = before.map((box) => (box.id === "a" ? { ...box, h: box.h + 21 } : box));
  stackDevicesVertically(devices, { before, after, links: [] });
  expect(devices.map(({ position }) => position.y)).toEqual([0, 321, 621, 300]);
});

test("two wired devices keep room for their wire and the label between them", () => {
  const devices = [roleDevice("a", "dsp"), roleDevice("b", "dsp", { x: 0, y: 160 })];
  const link: SchematicLink = {
    id: "w",
    from: { deviceId: "a", portId: "a-p3" },
    to: { deviceId: "b", portId: "b-p1" },
    signal: "audio",
    format: "analog-audio",
    renderMode: "line",
  };
  const boxes = layoutSchematicDevices({ devices, links: [link] });
  const height = boxes[0]?.h ?? 0;
  stackDevicesVertically(devices, { before: boxes, after: boxes, links: [link] });
  expect(devices[1]?.position.y).toBe(height + 24 + 14);
});
