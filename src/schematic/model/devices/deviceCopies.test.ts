/*
 * Tests how the drawings of one device stay in step across edits, wiring, removals and pages. Most
 * tests start from one master with two copies and place them on one or two pages. The edits change
 * the scene in place, so the tests read the result from the same scene afterwards. Port ids carry
 * the id of their drawing as a prefix, which is why expected ids differ between drawings only in
 * that part.
 */
import { expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { SchematicDevice } from "../../../foundations/model/scene";
import { addSchematicPage } from "../pages/schematicPages";
import { newDeviceCopy, syncCopiesFromMaster, usedPortKeysAcrossCopies } from "./deviceCopies";
import { cycleDeviceCopy, deviceCopies, findSchematicDevice } from "./deviceLookups";
import {
  moveSchematicDeviceToPage,
  removeSchematicDeviceInstances,
  removeSchematicPage,
} from "./pageDeviceEdits";

/**
 * "low" comes first in the list but lies further down the page than "high". That tells list order,
 * which decides the heir, from reading order, which decides the stepping.
 */
function masterWithCopies() {
  const master: SchematicDevice = { ...roleDevice("M", "switcher"), refId: "MX-A", ruCount: 2 };
  const copies = [
    newDeviceCopy(master, "low", { x: 0, y: 300 }),
    newDeviceCopy(master, "high", { x: 400, y: 20 }),
  ];
  return { master, copies };
}

test("copies follow their master, but keep their place", () => {
  const { master, copies } = masterWithCopies();
  master.label = "Matrix";
  master.ports = master.ports.slice(0, 2);
  delete master.ruCount;
  // Changes to the master reach the copies only with this call. The master may be in the list, as
  // only copies are written to.
  syncCopiesFromMaster(master, [master, ...copies]);
  expect(copies[0]).toMatchObject({ label: "Matrix", position: { x: 0, y: 300 } });
  expect(copies[0]?.ports.map(({ id }) => id)).toEqual(["low-p1", "low-p2"]);
  // A field that the master lost is deleted on the copy, not kept at its old value. The reference
  // id is never copied.
  expect(copies[0]).not.toHaveProperty("ruCount");
  expect(copies[0]).not.toHaveProperty("refId");
});

test("a jack that is wired on one drawing is taken on all", () => {
  const { master, copies } = masterWithCopies();
  const wire = { id: "w", signal: "video", format: "hdmi", renderMode: "line" } as const;
  const links = [{ ...wire, from: jack("low", "p4"), to: jack("D", "p1") }];
  const used = usedPortKeysAcrossCopies([master, ...copies], links);
  // The wire touches only "low", yet p4 counts as taken on "M" and "high" too. "D" has no copies,
  // so just its wired jack is listed.
  expect([...used].sort()).toEqual(["D:D-p1", "M:M-p4", "high:high-p4", "low:low-p4"]);
});

test("when the master is removed alone, its first copy takes over with its reference id", () => {
  const { master, copies } = masterWithCopies();
  const scene = sceneWithDevices(master, ...copies);
  // Without "all", only the drawing "M" goes. "low" is promoted, and "high" must name it as its
  // new master.
  removeSchematicDeviceInstances(scene, "M");
  expect(
    scene.schematic?.devices.map(({ id, refId, impersonatesId }) => [id, refId, impersonatesId]),
  ).toEqual([
    ["low", "MX-A", undefined],
    ["high", undefined, "low"],
  ]);
  // Starting from a copy, "all" also takes the master.
  removeSchematicDeviceInstances(scene, "high", "all");
  expect(scene.schematic?.devices).toEqual([]);
});

test("a deleted page leaves no copy without a master, and no flag to a device that is gone", () => {
  const { master, copies } = masterWithCopies();
  const scene = sceneWithDevices(...copies, roleDevice("D", "display"));
  const page = addSchematicPage(scene);
  page.devices.push(master);
  const ends = { from: jack("M", "p4"), to: jack("D", "p1") };
  const wire = { id: "w", ...ends, signal: "video", format: "hdmi", renderMode: "tag" } as const;
  // The same wire is put on both pages, as a flag on each, so deleting one page must also clear it
  // from the other.
  for (const { links } of scene.schematicDocuments ?? []) links.push({ ...wire });

  expect(removeSchematicPage(scene, page.id)).toBe(true);
  const [left] = scene.schematicDocuments ?? [];
  expect(left?.links).toEqual([]);
  // The copies were on the page that stays: the first inherits the typed id, the second now
  // follows it, and the display is untouched.
  expect(left?.devices.map(({ refId, impersonatesId }) => [refId, impersonatesId])).toEqual([
    ["MX-A", undefined],
    [undefined, "low"],
    [undefined, undefined],
  ]);
  // The last page can't be removed.
  expect(removeSchematicPage(scene, left?.id ?? "")).toBe(false);
});

test("drawings are stepped through from the master on, as the pages are read", () => {
  const { master, copies } = masterWithCopies();
  const scene = sceneWithDevices(...copies);
  addSchematicPage(scene).devices.push(master);
  const drawings = deviceCopies(scene, "low");
  // The master leads although its page comes second; the copies follow from top to bottom, y 20
  // before y 300.
  expect(drawings.map(({ device }) => device.id)).toEqual(["M", "high", "low"]);
  // One step back from the first drawing wraps round to the last.
  expect(cycleDeviceCopy(drawings, "M", -1)?.device.id).toBe("low");
  expect(cycleDeviceCopy([], "M", 1)).toBeUndefined();
});

test("a device takes its wires to another page; one that now joins two pages stands on both", () => {
  const scene = sceneWithDevices(roleDevice("S", "source"), roleDevice("D", "display"));
  const [first] = scene.schematicDocuments ?? [];
  const wire = { signal: "video", format: "hdmi", renderMode: "line" } as const;
  // "cable" hangs on the source alone and should move with it. "joint" also needs the display,
  // which stays behind, so it must end up on both pages as a tagged wire.
  first?.links.push(
    { ...wire, id: "cable", from: jack("S", "p2"), portable: true, freeAt: { x: 1, y: 1 } },
    { ...wire, id: "joint", from: jack("S", "p1"), to: jack("D", "p1") },
  );
  const second = addSchematicPage(scene);
  moveSchematicDeviceToPage(scene, "S", second.id);
  expect(findSchematicDevice(scene, "S")).toBe(second.devices[0]);
  expect(first?.links.map(({ id, renderMode, tag }) => [id, renderMode, tag])).toEqual([
    ["joint", "tag", "A"],
  ]);
  expect(second.links.map(({ id }) => id).sort()).toEqual(["cable", "joint"]);
  // The page and its version must hold the very same list, not an equal one; otherwise later edits
  // of one would miss the other.
  expect(second.versions[0]?.links).toBe(second.links);
});
