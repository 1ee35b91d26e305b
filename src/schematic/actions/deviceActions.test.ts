/*
 * Drives device, wire and markup actions through the one shared editor store and checks the scene,
 * the selection and the undo history they leave. A test builds a small page through actions or
 * `loadScene`, acts, and reads the state back with `store()`, `device` and `page`. Actions replace
 * state, so it has to be read again after one, while a value taken earlier stays as it was. Where
 * `past` is compared with `toBe`, the very same array shows that no undo step was made.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { jack, roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { Id, SchematicLink } from "../../foundations/model/scene";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import { newDeviceCopy } from "../model/devices/deviceCopies";
import { findSchematicDevice } from "../model/devices/deviceLookups";

const store = editorStore.getState;
const device = (id: Id | null) => findSchematicDevice(store().scene, id);
const page = () => store().scene.schematic;

beforeAll(installStoreWiring);
beforeEach(() => store().newProject("Hall"));

// `nextPlace` gives x 40, 220 and 400, then a second row at y 150; the grid of 7 turns these into
// 42, 217, 399 and 147. The refused product leaves the history at the four steps of the blank
// devices.
test("new devices fill the page row by row, and what is no product is refused", () => {
  for (let count = 0; count < 4; count++) store().addBlankSchematicDevice();
  expect(page()?.devices.map(({ position: { x, y } }) => [x, y])).toEqual([
    [42, 42],
    [217, 42],
    [399, 42],
    [42, 147],
  ]);
  expect(store().addSchematicDevice("no-such")).toBeNull();
  expect(store().userMessage).toBe("Unknown product “no-such”.");
  expect(store().past).toHaveLength(4);
});

test("a copy of a copy is a drawing of the real device, and all of them follow an edit", () => {
  const id = store().addSchematicDevice("legacy:display", { x: 0, y: 0 }) ?? "";
  const copy = store().addSchematicDeviceImpersonation(id);
  // `copy` is itself a drawing, yet the new one names `id` as its original: the real device is
  // looked up first, so copies don't form chains.
  const other = store().addSchematicDeviceImpersonation(copy ?? "");
  expect(device(other)).toMatchObject({ impersonatesId: id, position: { x: 182, y: 0 } });

  store().updateSchematicDevice(copy ?? "", { ipAddress: " 10.0.0.5 ", deviceType: "  " });
  store().setSchematicDeviceRole(other ?? "", "projector");
  for (const drawing of [id, copy, other]) {
    expect(device(drawing)).toMatchObject({ ipAddress: "10.0.0.5", role: "projector" });
  }
  expect(device(id)?.refId).toBeUndefined();
  const { past } = store();
  // The address is already set, so this edit changes nothing and makes no undo step.
  store().updateSchematicDevice(id, { ipAddress: "10.0.0.5" });
  expect(store().past).toBe(past);

  expect(store().addSchematicDeviceImpersonation("gone")).toBeNull();
  expect(store().userMessage).toBe("Cannot create a view of that device.");
});

test("devices move on the grid and take their portable cables along; markup moves freely", () => {
  const id = store().addSchematicDevice("legacy:source", { x: 0, y: 0 }) ?? "";
  store().addPortableCable(jack(id, "p1"), { x: 150, y: 30 });
  const mark = store().addSchematicAnnotation({ type: "rect", x: 5, y: 5, w: 20, h: 20 });
  const { past } = store();
  // Three units are less than half a grid step: the device falls back to x 0, while the markup
  // goes from 5 to 8. That alone still makes an undo step.
  store().moveSchematicDevices([id, mark], 3, 0);
  expect(page()?.annotations[0]?.x).toBe(8);
  expect(device(id)?.position.x).toBe(0);
  // Nine snaps to 7, and the cable's free end goes by the 7 that the device really covered, from
  // 150 to 157, not by 9.
  store().moveSchematicDevices([id, mark], 9, 0);
  expect(device(id)?.position.x).toBe(7);
  expect(page()?.links[0]?.freeAt).toEqual({ x: 157, y: 30 });
  expect(store().past).toHaveLength(past.length + 2);
  store().undo();
  expect(page()?.links[0]?.freeAt).toEqual({ x: 150, y: 30 });
});

test("hiding unused jacks pulls the devices below up, and showing them pushes them back", () => {
  store().loadScene(
    sceneWithDevices(
      roleDevice("X", "switcher", { x: 0, y: 0 }),
      roleDevice("D", "display", { x: 0, y: 420 }),
    ),
  );
  store().addPortType("X", "hdmi", { count: 12 });
  // Twelve more jacks make X taller, so D has to give way below 420. The place it gets here is
  // what showing the jacks again has to bring back exactly.
  const lowered = device("D")?.position.y ?? 0;
  expect(lowered).toBeGreaterThan(420);
  store().setSchematicHideUnused(true);
  expect(device("D")?.position.y).toBeLessThan(lowered);
  store().setSchematicHideUnused(false);
  expect(device("D")?.position.y).toBe(lowered);

  // The wire filter is only a way of looking.
  const { scene } = store();
  store().setSchematicClassFilter(["hdmi"]);
  expect(store().scene).toBe(scene);
});

test("a label follows manufacturer and part number until somebody types one", () => {
  store().loadScene(
    sceneWithDevices(roleDevice("S", "source"), { ...roleDevice("T", "source"), label: "Codec" }),
  );
  const patch = { manufacturer: " Acme ", partNumber: "X-1" };
  store().updateSchematicDevice("T", { partNumber: "C" });
  // The label of S doesn't count as typed, so it takes the trimmed manufacturer and the part
  // number; "Codec" on T counts as typed and outlasts both edits.
  store().editSchematicSelection({ devices: { ids: ["S", "T"], patch } });
  expect(device("S")).toMatchObject({ label: "Acme X-1", manufacturer: "Acme" });
  expect(device("T")).toMatchObject({ label: "Codec", partNumber: "X-1" });
  const { past } = store();
  store().editSchematicSelection({ devices: { ids: ["S", "T"], patch } });
  store().editSchematicSelection({});
  expect(store().past).toBe(past);
});

test("wires of a selection get common values, or each its own", () => {
  store().loadScene(sceneWithDevices(roleDevice("X", "switcher"), roleDevice("D", "display")));
  const [a = "", b = ""] = store().linkSchematicPortPairs([
    { from: jack("X", "p4"), to: jack("D", "p1") },
    { from: jack("X", "p5"), to: jack("D", "p2") },
  ]);
  const lengths = new Map([
    [a, 20],
    [b, 0],
  ]);
  // `each` is called per wire and may give every one another patch. It overwrites the common 5:
  // the first wire gets 20, and 0 clears the length of the second.
  const each = ({ id }: SchematicLink) => ({ lengthFt: lengths.get(id) });
  store().editSchematicSelection({ links: { ids: [a, b], patch: { lengthFt: 5 } } });
  store().editSchematicSelection({ links: { ids: [a, b], each } });
  store().editSchematicSelection({
    links: { ids: [a, b], patch: { renderMode: "tag", cableType: " Cat6 " } },
  });
  expect(page()?.links.map(({ lengthFt, cableType, tag }) => [lengthFt, cableType, tag])).toEqual([
    [20, "Cat6", "A"],
    [undefined, "Cat6", "B"],
  ]);
  // Going back to lines with `manualLineRoute` has to leave each wire a stored route of at least
  // two points.
  store().editSchematicSelection({
    links: { ids: [a, b], patch: { renderMode: "line", manualLineRoute: true } },
  });
  expect(page()?.links.every(({ customPoints }) => customPoints && customPoints.length > 1)).toBe(
    true,
  );
});

test("a route drawn by hand comes along when both of its devices move, and not with one", () => {
  const display = roleDevice("D", "display", { x: 350, y: 0 });
  store().loadScene(sceneWithDevices(roleDevice("S", "source"), display));
  const id = store().linkSchematicDevices("S", "D") ?? "";
  const points = [
    { x: 105, y: 49 },
    { x: 210, y: 49 },
    { x: 210, y: 70 },
    { x: 350, y: 70 },
  ];
  store().setSchematicLinksCustomPoints([{ id, points }]);
  const route = () => page()?.links[0]?.customPoints;
  // The distances are multiples of the grid of 7, so the devices move exactly as far as asked.
  // Here S moves alone, and shifting the stored points would tear them off D.
  store().moveSchematicDevices(["S"], 0, 14);
  expect(route()).toEqual(points);
  store().moveSchematicDevices(["S", "D"], 70, 14);
  expect(route()).toEqual(points.map(({ x, y }) => ({ x: x + 70, y: y + 14 })));
});

test("a flag that was placed by hand comes along with its device, also for the page at the other end", () => {
  const sourceId = store().addSchematicDevice("legacy:source", { x: 0, y: 0 }) ?? "";
  // The new page becomes the active one, so the display stands on another page than the source,
  // and the wire is kept on both.
  store().addSchematicDocument();
  const displayId = store().addSchematicDevice("legacy:display", { x: 0, y: 0 }) ?? "";
  const linkId = store().linkSchematicDevices(sourceId, displayId) ?? "";
  store().setSchematicLinkFlagAt(linkId, "to", { x: -70, y: 140 });
  store().setSchematicLinkFlagTurn(linkId, "to", -35);
  const ends = () => store().scene.schematicDocuments?.map(({ links }) => links[0]?.to);
  // The move of (70, 7) is added to the flag at (-70, 140), and its x part alone to the turn: -35
  // + 70 = 35.
  const moved = { flagAt: { x: 0, y: 147 }, flagTurnX: 35 };
  store().moveSchematicDevices([displayId], 70, 7);
  expect(ends()).toMatchObject([moved, moved]);
  // This action takes a place instead of a distance; it works out (-70, -7) itself, which reverses
  // both sums.
  store().moveSchematicDevice(displayId, { x: 0, y: 0 });
  const back = { flagAt: { x: -70, y: 140 }, flagTurnX: -35 };
  expect(ends()).toMatchObject([back, back]);
});

test("a click selects the whole group, and a port group stays open with its device", () => {
  const grouped = { groupId: "g" };
  store().loadScene(
    sceneWithDevices(
      { ...roleDevice("A", "source"), ...grouped },
      { ...roleDevice("B", "source"), ...grouped },
      roleDevice("C", "source"),
    ),
  );
  store().selectSchematic("B");
  expect(store()).toMatchObject({
    selectedSchematicIds: ["B", "A"],
    selectedSchematicId: "B",
    selectionReferenceId: "B",
  });
  // A port group needs a single selected device, and here the group has put two into the
  // selection.
  store().selectSchematicPortGroup("hdmi::hdmi::out");
  expect(store().selectedSchematicPortGroup).toBeNull();
  store().toggleSchematicDeviceSelect("A");
  expect(store().selectedSchematicId).toBeNull();

  store().selectSchematic("C");
  store().selectSchematicPortGroup("hdmi::hdmi::out");
  // Clicking the same device again keeps its port group open; adding the group of A to the
  // selection closes it.
  store().selectSchematic("C");
  expect(store().selectedSchematicPortGroup?.deviceId).toBe("C");
  store().toggleSchematicDeviceSelect("A");
  expect(store().selectedSchematicIds).toEqual(["C", "A", "B"]);
  expect(store().selectedSchematicPortGroup).toBeNull();
  store().selectSchematic(null);
  expect(store().selectedSchematicIds).toEqual([]);
});

test("a device that goes leaves its other drawing as the real one", () => {
  const master = roleDevice("S", "source");
  store().loadScene(sceneWithDevices(master, newDeviceCopy(master, "S2", { x: 0, y: 300 })));
  store().removeSchematicDevice("S");
  expect(page()?.devices.map(({ id, impersonatesId }) => [id, impersonatesId])).toEqual([
    ["S2", undefined],
  ]);
  const { past } = store();
  store().removeSchematicDevice("S");
  expect(store().past).toBe(past);
});

test("a resized callout goes on pointing at the same place", () => {
  // A width of -40 from x 100 is stored as x 60 and width 40. `leaderEnd` counts from the middle
  // of the box, so 60 and 50 from (80, 110) point at (140, 160).
  const id = store().addSchematicAnnotation({
    ...{ type: "callout", x: 100, y: 100, w: -40, h: 20 },
    leaderEnd: { u: 60, v: 50 },
  });
  expect(page()?.annotations[0]).toMatchObject({ x: 60, w: 40, leaderCap: "arrow" });
  store().beginChange();
  // From the new middle, (140, 160) is 40 and 58 away. Between `beginChange` and `endChange` the
  // resize is one undo step, the second after adding.
  store().resizeSchematicAnnotation(id, { x: 60, y: 100, w: 80, h: 4 });
  store().endChange();
  // The middle went from (80, 110) to (100, 102).
  expect(page()?.annotations[0]).toMatchObject({ w: 80, h: 4, leaderEnd: { u: 40, v: 58 } });
  expect(store().past).toHaveLength(2);

  // A line that is given no points gets them halfway down its box, at v 2 for a height of 4; a new
  // width carries the far end along to u 20.
  const line = store().addSchematicAnnotation({ type: "line", x: 0, y: 0, w: 10, h: 4 });
  store().updateSchematicAnnotation(line, { w: 20 });
  expect(page()?.annotations[1]?.points).toEqual([
    { u: 0, v: 2 },
    { u: 20, v: 2 },
  ]);
});
