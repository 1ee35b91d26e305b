/*
 * Sends one selection through copy, remap and insert, back onto the page it came from. The
 * originals stay there, so the pasted items clash with them in ids, cable numbers and flag
 * letters. The checks read what was appended behind the first four devices and three wires.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import { newDeviceCopy } from "../devices/deviceCopies";
import { copySchematicSelection, insertSchematicClip, remapSchematicClip } from "./schematicClip";
import { editedSchematicPage } from "./schematicPages";

test("a paste is a system of its own: new ids, numbers and letters, no foreign links", () => {
  const scene = sceneWithDevices(
    {
      ...roleDevice("S", "source"),
      refId: "SRC-1",
      planComponentId: "p1",
      elevationComponentId: "e1",
    },
    newDeviceCopy(roleDevice("S", "source"), "S2", { x: 0, y: 200 }),
    { ...roleDevice("D", "display"), assignedRackId: "no-rack" },
    roleDevice("E", "display"),
  );
  const page = editedSchematicPage(scene);
  const wire = { signal: "video", format: "hdmi", cableId: "V-001", renderMode: "tag" } as const;
  const flagAt = { x: 5, y: 5 };
  // Wire b leads to E, which is not copied, so it must not be pasted. Wire c is portable: only its
  // from end has to be among the copied devices.
  page.links.push(
    { ...wire, id: "a", from: { ...jack("S", "p1"), flagAt }, to: jack("D", "p1"), tag: "A" },
    { ...wire, id: "b", from: jack("S", "p1"), to: jack("E", "p1"), tag: "B" },
    { ...wire, id: "c", from: jack("S", "p2"), portable: true, freeAt: { x: 1, y: 1 } },
  );

  const clip = copySchematicSelection(page, ["S", "S2", "D"]);
  if (!clip) throw new Error("Nothing was copied");
  const pasted = remapSchematicClip(clip, { x: 24, y: 24 });
  insertSchematicClip(scene, pasted);

  const [source, copy, display] = page.devices.slice(4);
  expect(source).toMatchObject({ position: { x: 24, y: 24 } });
  // The original still holds these places, so the copy must give them up.
  for (const key of ["refId", "planComponentId", "elevationComponentId"]) {
    expect(source).not.toHaveProperty(key);
  }
  expect(copy?.impersonatesId).toBe(source?.id);
  expect(display).not.toHaveProperty("assignedRackId");

  const [flag, cable, ...others] = page.links.slice(3);
  // V-001 is in use, so V-002 follows; letters A and B are too, hence C. The flag moves to 5 + 24
  // = 29.
  expect(flag).toMatchObject({
    from: { deviceId: source?.id, portId: `${source?.id}-p1`, flagAt: { x: 29, y: 29 } },
    to: { deviceId: display?.id, portId: `${display?.id}-p1` },
    cableId: "V-002",
    tag: "C",
  });
  expect(cable).toMatchObject({ portable: true, freeAt: { x: 25, y: 25 } });
  // Portable cables lose a duplicate number without getting a new one.
  expect(cable).not.toHaveProperty("cableId");
  expect(others).toEqual([]);
  expect(copySchematicSelection(page, ["nothing"])).toBeNull();
});
