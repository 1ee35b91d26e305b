/*
 * Drives the plate actions through the real editor store and checks what they do to plates, to the
 * schematic devices that stand for them, to wires and to sheet viewports. The tests share that one
 * store, so a new project is started before each of them. The helpers read the state again at each
 * call and therefore show it as the last action left it. Wires, and devices or viewports around a
 * plate, are mostly written straight into the scene with commitScene. User messages and the number
 * of undo steps are checked as results, too.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { isOlderVersion } from "../../foundations/model/editing/versions";
import type { SchematicDevice, SchematicDocument, Wallplate } from "../../foundations/model/scene";
import { plateBlockHeight, plateBlockWidth } from "../../schematic/model/geometry/plateBlock";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { paneShownPage } from "../../store/model/panePages";
import { installStoreWiring } from "../../store/storeWiring";
import { platePixelsPerInch, plateSize } from "../model/plateTypes";
import { viewportPlate } from "../model/plateVersions";

/**
 * The getter itself, not a state: store() has to be called again after an action, as a kept result
 * would be out of date.
 */
const store = editorStore.getState;
/**
 * The cast hides that there may be no plate, so a test has to create one first.
 */
const plate = () => store().scene.wallplates?.[0] as Wallplate;
const page = () => store().scene.schematic as SchematicDocument;
const device = () => page().devices[0] as SchematicDevice;
const jackNames = () => device().ports.map(({ name }) => name);
/**
 * Takes the first jack with that name, and gives an empty string when there is none.
 */
const idOf = (name: string) => plate().connections.find((jack) => jack.name === name)?.id ?? "";

beforeAll(installStoreWiring);
// Clears away the plates, pages and wires of the test before.
beforeEach(() => {
  store().newProject("Hall");
});

test("a plate's jacks stand on the schematic by signal and name", () => {
  // True also puts the plate on the schematic, which is why device() finds something without a
  // call of placeWallplate. The blanks around the name are there to be trimmed.
  const id = store().createWallplate(true, "  Stage box ");
  store().setWallplateType(id, "6-gang");
  // Six inserts but five jacks: the "decora" one gets no port on the device.
  for (const face of ["nl4", "hdmi", "xlr-3-female", "xlr-3-female", "decora", "blank"]) {
    store().addWallplateConnection(id, face);
  }
  expect(plate().name).toBe("Stage box");
  expect(device()).toMatchObject({
    label: "Stage box",
    role: "source",
    position: { x: 49, y: 49 },
  });
  // The order differs from the one in which the inserts were added, and the second of two equal
  // faces gets the number 2.
  expect(jackNames()).toEqual(["XLR 3F", "XLR 3F 2", "HDMI", "Blank", "NL4"]);
  expect(device().ports[3]).toMatchObject({ format: "blank", signal: "control" });
  // The property must be missing altogether; one that is present but undefined would fail here.
  expect(device().ports[3]).not.toHaveProperty("connector");
  expect(new Set(device().ports.map(({ direction }) => direction))).toEqual(
    new Set(["bidirectional"]),
  );
  expect(plateBlockHeight(device().ports.length)).toBe(112);

  // A new name can change the place of a jack: this one goes from third to first.
  store().renameWallplateConnection(id, idOf("HDMI"), "Flex A");
  expect(jackNames()).toEqual(["Flex A", "XLR 3F", "XLR 3F 2", "Blank", "NL4"]);
  // A long name of twelve characters, to see how wide the block becomes.
  store().renameWallplateConnection(id, idOf("NL4"), "000000000000");
  expect(plateBlockWidth(jackNames())).toBe(105);
});

test("connectors that nobody has named never share a name, nor do their copies", () => {
  const id = store().createWallplate(false);
  store().setPaneView(0, "plate");
  store().setWallplateType(id, "2-ru");
  // Gives the names "XLR 3F", "XLR 3F 2" and "XLR 3F 3"; only the id of the middle one is kept,
  // for the deletion that follows.
  const [, second = ""] = [1, 2, 3].map(() => store().addWallplateConnection(id, "xlr-3-female"));
  store().deleteWallplateConnection(id, second);
  store().addWallplateConnection(id, "xlr-3-female");
  const names = () => plate().connections.map(({ name }) => name);
  // The 2 that became free is not used again: with 3 as the highest number left, the next is 4.
  expect(names()).toEqual(["XLR 3F", "XLR 3F 3", "XLR 3F 4"]);

  // A typed name, unlike the automatic ones, is repeated by the copy.
  store().renameWallplateConnection(id, idOf("XLR 3F 3"), "Lectern");
  store().selectPlateItems(plate().connections.map((connection) => connection.id));
  store().copySelection();
  store().pasteClipboard();
  // The three copies follow the three originals. The highest number there is 4, so the automatic
  // names go on with 5 and 6.
  expect(names().slice(3)).toEqual(["XLR 3F 5", "Lectern", "XLR 3F 6"]);
  // The pasted copies are still selected and go with the cut. That leaves 4 as the highest number
  // again, so the second paste gives the same names as the first.
  store().cutSelection();
  store().pasteClipboard();
  expect(names().slice(3)).toEqual(["XLR 3F 5", "Lectern", "XLR 3F 6"]);
});

test("a plate made on the schematic has a free name, and is the one that the pane turns to", () => {
  // Makes "Wall plate 1" to "Wall plate 3". The first is deleted below, and the next name is still
  // 4, not the 1 that became free.
  const ids = [1, 2, 3].map(() => store().createWallplate(false));
  store().setActiveView("plate");
  store().deleteWallplate(ids[0] ?? "");
  store().setActiveView("schematic");
  const id = store().createWallplate(true);
  store().setActiveView("plate");
  // The plate was made while the schematic was in view, yet the pane shows it on turning to the
  // plates.
  expect(paneShownPage(store().scene, 0, "plate")).toBe(id);
  expect(store().scene.wallplates?.map(({ name }) => name)).toEqual(
    [2, 3, 4].map((number) => `Wall plate ${number}`),
  );
});

test("a plate's second place is renamed with it, whether its number is typed or not", () => {
  const id = store().createWallplate(true, "FB-1");
  // The id is that of the second device of the same plate, not of another plate.
  const second = store().placeWallplate(id);
  // The first and third labels are typed with the "(2)" of the second place, which must not get
  // into the plate's name. The middle one comes without it and is taken whole.
  for (const [typed, name] of [
    ["FB-2 (2)", "FB-2"],
    ["FB-3", "FB-3"],
    ["FB-3 (2)", "FB-3"],
  ] as const) {
    store().updateSchematicDevice(second, { label: typed });
    expect(plate().name).toBe(name);
  }
});

test("a plate's device stands where it was put, also on another one", () => {
  const id = store().createWallplate(true);
  // The 50 asked for becomes 49, so the device lands where the first one stands. Neither is pushed
  // aside.
  store().placeWallplate(id, { x: 50, y: 50 });
  expect(page().devices.map(({ position }) => position)).toEqual([
    device().position,
    { x: 49, y: 49 },
  ]);
});

test("a plate with more jacks pushes away the device that stands below it", () => {
  const id = store().createWallplate(true);
  const below = store().addSchematicDevice("legacy:dsp", { x: 49, y: 140 });
  // Three jacks make the block taller, and the device below goes from y 140 to 168, which is 28
  // further down.
  for (let count = 0; count < 3; count++) store().addWallplateConnection(id, "hdmi");
  const { devices = [] } = store().scene.schematic ?? {};
  expect(devices.find((item) => item.id === below)?.position.y).toBe(168);
});

test("versions carry jacks, wires and viewports along", () => {
  const id = store().createWallplate(false);
  store().addWallplateConnection(id, "xlr-3-female");
  const jackB = store().addWallplateConnection(id, "hdmi");
  const deviceId = store().placeWallplate(id);
  // A port's id is put together from the device's id, "-wp-" and the jack's id. The wires in these
  // tests are written by hand and need exactly this form to meet the jack.
  const portB = `${deviceId}-wp-${jackB}`;
  const first = plate().currentVersionId;
  // Adds in one commit a display with one input, a wire from the second jack to it, and a viewport
  // pinned to the first version.
  commitScene(editorStore.setState, store, "front", ({ schematic, sheet }) => {
    const port = {
      id: "d-1",
      name: "In",
      direction: "in",
      signal: "video",
      format: "hdmi",
    } as const;
    const position = { x: 400, y: 49 };
    const display = { id: "d", productId: "", role: "display", label: "TV", position };
    schematic?.devices.push({ ...display, ports: [port] });
    schematic?.links.push({
      id: "wire",
      from: { deviceId, portId: portB },
      to: { deviceId: "d", portId: "d-1" },
      signal: "video",
      format: "hdmi",
      renderMode: "line",
    });
    sheet?.pages[0]?.viewports.push({
      id: "v",
      view: "plate",
      x: 1,
      y: 1,
      scale: 1,
      wallplateId: id,
      pinnedVersionId: first,
    });
  });
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[0] ?? {};
  // Faces as the viewport shows them, which means those of its pinned version. They can differ
  // from the faces of plate(), which is at the current one.
  const shownFaces = () =>
    viewportPlate(store().scene, viewport())?.connections.map(({ face }) => face);
  const wires = () => page().links.length;
  const hasJackB = () => device().ports.some((port) => port.id === portB);
  // True when the viewport is pinned to a version older than the plate's current one.
  const isStale = () =>
    isOlderVersion(plate(), store().scene.sheet?.pages[0]?.viewports[0]?.pinnedVersionId);

  // The new version becomes the current one at once, so the viewport, still pinned to the first,
  // is now behind.
  const second = store().addWallplateVersion(id) ?? "";
  expect(plate()).toMatchObject({
    currentVersionId: second,
    versions: [{}, { label: "Version 2" }],
  });
  expect(isStale()).toBe(true);

  // Deleting in the current version takes the port and its wire away, but the pinned first version
  // keeps both faces.
  store().deleteWallplateConnection(id, jackB);
  expect([hasJackB(), wires()]).toEqual([false, 0]);
  expect(shownFaces()).toEqual(["xlr-3-female", "hdmi"]);

  store().setWallplateVersion(id, first);
  expect([hasJackB(), wires()]).toEqual([false, 0]);

  // Two steps back: first the change of version, then the deletion. The second version is current
  // again and has its jack and wire.
  store().undo();
  store().undo();
  expect([hasJackB(), wires()]).toEqual([true, 1]);
  expect(plate().currentVersionId).toBe(second);

  // The viewport was pinned to the version that goes, so its pin moves to the one that is left.
  // That one has both jacks again thanks to the undo, and the viewport is no longer behind.
  store().removeWallplateVersion(id, first);
  expect(viewport()).toMatchObject({ pinnedVersionId: second });
  expect([isStale(), shownFaces()]).toEqual([false, ["xlr-3-female", "hdmi"]]);
});

test("cables that go with a deleted version are named", () => {
  const id = store().createWallplate(true);
  const second = store().addWallplateVersion(id) ?? "";
  // Added after the second version was made, so the first one doesn't have this jack.
  const jack = store().addWallplateConnection(id, "bnc");
  const from = { deviceId: device().id, portId: `${device().id}-wp-${jack}` };
  commitScene(editorStore.setState, store, "front", ({ schematic }) => {
    const cable = { signal: "video", format: "sdi", renderMode: "line", portable: true } as const;
    // A cable with one end only; there is no "to". Its cableId is what the message uses in place
    // of a count.
    schematic?.links.push({ id: "wire", cableId: "V-001", from, ...cable });
  });
  // Removes the current version, and the plate falls back to the first, where the cable's jack
  // does not exist.
  store().removeWallplateVersion(id, second);
  expect(store().userMessage).toBe("V-001 lost its jack and was deleted. Undo brings it back.");
  store().undo();
  expect(page().links).toHaveLength(1);
});

test("a wire to another page loses both its ends with the jack", () => {
  const id = store().createWallplate(true);
  const jack = store().addWallplateConnection(id, "bnc");
  const deviceId = device().id;
  // Kept because page() turns to the new page once it is added, and the test has to come back to
  // this one.
  const plates = page().id;
  store().addSchematicDocument({ name: "Rack room" });
  commitScene(editorStore.setState, store, "front", (scene) => {
    // Writes the same wire, with the same id, on both pages, as a wire between pages is stored.
    for (const { links } of scene.schematicDocuments ?? []) {
      links.push({
        id: "wire",
        from: { deviceId, portId: `${deviceId}-wp-${jack}` },
        to: { deviceId: "router", portId: "router-1" },
        signal: "video",
        format: "sdi",
        renderMode: "tag",
      });
    }
  });
  store().deleteWallplateConnection(id, jack);
  expect(store().scene.schematicDocuments?.map(({ links }) => links.length)).toEqual([0, 0]);
  // Two links are gone, but they share an id and count as one wire.
  expect(store().userMessage).toBe("1 wire lost its jack and was deleted. Undo brings it back.");
  // The page with the plate's device has to be active again, or page() would look at the devices
  // of the other one.
  store().setActiveSchematicId(plates);
  store().deleteWallplate(id);
  expect([page().devices, store().scene.activeWallplateId]).toEqual([[], null]);
});

test("a jack that carries another signal keeps only the wires that fit", () => {
  const id = store().createWallplate(true);
  const jack = store().addWallplateConnection(id, "ethercon");
  const from = { deviceId: device().id, portId: `${device().id}-wp-${jack}` };
  commitScene(editorStore.setState, store, "front", ({ schematic }) => {
    const port = {
      id: "s-1",
      name: "1",
      direction: "in",
      signal: "network",
      format: "ethernet",
    } as const;
    const position = { x: 400, y: 49 };
    schematic?.devices.push({
      id: "s",
      productId: "",
      role: "switch",
      label: "",
      position,
      ports: [port],
    });
    const wire = {
      from,
      to: { deviceId: "s", portId: "s-1" },
      signal: "network",
      format: "ethernet",
    };
    schematic?.links.push({ ...wire, id: "wire", renderMode: "line" });
  });
  // The jack goes from network to video, while the switch's port stays network, so the wire
  // between them can't stay. The jack itself is still there, and so the message differs from the
  // one for a lost jack.
  store().setWallplateConnectionFace(id, jack, "hdmi");
  expect(device().ports[0]).toMatchObject({ connector: "hdmi", signal: "video" });
  expect(page().links).toEqual([]);
  expect(store().userMessage).toBe("1 wire no longer fits and was deleted. Undo brings it back.");
});

test("what moves together keeps its distances at the plate's edge", () => {
  const id = store().createWallplate(false);
  // Given beyond the corner, so that it is pulled in to 0.4, 0.4 and the other one stands exactly
  // 1 inch beside it.
  const corner = store().addWallplateConnection(id, "rca", { x: -5, y: -5 });
  const other = store().addWallplateConnection(id, "rca", { x: 1.4, y: 0.4 });
  // The negative width means drawn to the left: from 100 back to 70.
  const mark = store().addWallplateAnnotation(id, { type: "rect", x: 100, y: 0, w: -30, h: 2 });
  // Rounds to three places and turns the text back into a number, which keeps floating-point rests
  // out of the comparison.
  const places = () => plate().connections.map(({ x, y }) => [x, y].map((at) => +at.toFixed(3)));
  expect(places()[0]).toEqual([0.4, 0.4]);
  expect(plate().annotations[0]).toMatchObject({ x: 70, y: 0, w: 30, h: 2 });

  // Asks for 10 inches where 0.95 are possible. Both connectors take the same 0.95, from 0.4 to
  // 1.35 and from 1.4 to 2.35. The mark goes along by 114 plate pixels, from 70 to 184.
  store().movePlateItems(id, [corner, other, mark], { dx: 10, dy: 0 });
  expect(places()).toEqual([
    [1.35, 0.4],
    [2.35, 0.4],
  ]);
  expect(plate().annotations[0]?.x).toBeCloseTo(184);
  // Compares identity and not content: the plate and its version entry must hold the very same
  // list after an edit, or one of them would miss the next change.
  expect(plate().versions[0]?.connections).toBe(plate().connections);
});

test("a connector that was turned at the edge moves only the way of the arrow", () => {
  const id = store().createWallplate(false);
  // An x of 9 is far beyond this plate, so the connector ends at the right edge. Turning it there
  // changes the room it needs.
  const jack = store().addWallplateConnection(id, "hdmi", { x: 9, y: 2 });
  store().setWallplateConnectionAppearance(id, jack, { rotation: 90 });
  // Read after the turn, since the check is that the move upwards leaves this x as it is.
  const { x, y } = plate().connections[0] ?? { x: 0, y: 0 };
  store().movePlateItems(id, [jack], { dx: 0, dy: -0.125 });
  expect(plate().connections[0]).toMatchObject({ x, y: y - 0.125 });
});

test("packed connectors stand side by side, also against an edge", () => {
  const id = store().createWallplate(false);
  store().setWallplateType(id, "2-gang");
  // Three connectors almost on top of each other near the right edge, so packing has to spread
  // them and keep them on the plate.
  const ids = [3.9, 3.8, 3.7].map((x) => store().addWallplateConnection(id, "rca", { x, y: 2 }));
  store().selectPlateItems(ids, ids[0]);
  store().alignWallplateConnections(id, ids, "packLeft");
  const [first = 0, ...others] = plate()
    .connections.map(({ x }) => x)
    .sort();
  // Distances from the leftmost: about 1.0235 from one to the next, which rounds to 1.024 and
  // 2.047.
  expect(others.map((x) => +(x - first).toFixed(3))).toEqual([1.024, 2.047]);
  store().alignWallplateConnections(id, ids, "left");
  // A set drops equal values, so a size of 1 means that the three share one x.
  expect(new Set(plate().connections.map(({ x }) => x.toFixed(3))).size).toBe(1);
});

test("a smaller plate says how many of its connectors have moved", () => {
  const id = store().createWallplate(false);
  store().setWallplateType(id, "3-gang");
  // Without positions, the three take the next free places on a plate with room for them. On two
  // gangs one of them has to go elsewhere.
  for (let i = 0; i < 3; i++) store().addWallplateConnection(id, "hdmi");
  store().setWallplateType(id, "2-gang");
  expect(store().userMessage).toBe("On “Wall plate 1”, 1 connector had to move.");
});

test("on a plate of another size, notes stay on it or as far beside it as they were", () => {
  const id = store().createWallplate(false);
  // The widths of both plates, turned from inches into the pixels that markup is measured in.
  const [small = 0, large = 0] = [plateSize("1-gang").w, plateSize("3-gang").w].map(
    (side) => side * platePixelsPerInch,
  );
  store().setWallplateType(id, "3-gang");
  // Four cases: left of the plate, inside near its left edge, near its right edge, and beside it
  // on the right.
  for (const x of [-200, 9, large - 9, large + 50]) {
    store().addWallplateAnnotation(id, { type: "rect", x, y: -100, w: 60, h: 40 });
  }
  store().setWallplateType(id, "1-gang");
  const corners = plate().annotations.map(({ x, y }) => [x, y]);
  // The note at -200 and the one at 9 stay. The one at the right edge goes to small - 60, where
  // its width of 60 just ends at the new edge. The last keeps its 50 pixels beside the plate. The
  // heights don't change.
  expect(corners).toEqual([-200, 9, small - 60, small + 50].map((x) => [x, -100]));
});

test("choosing what is already set leaves no step to undo", () => {
  const id = store().createWallplate(false);
  const jack = store().addWallplateConnection(id, "xlr-3-female");
  // Counted after the setup; none of the calls below may add to it.
  const steps = store().past.length;
  store().setWallplateConnectionFace(id, jack, "xlr-3-female");
  store().setWallplateConnectionAppearance(id, jack, { nameSide: "top", nameSize: 20 });
  // A full turn of 360 brings the connector back to where it was and counts as no change.
  store().editWallplateConnections(id, [jack], { shell: "nickel", turn: 360 });
  store().setWallplateType(id, "1-gang");
  store().renameWallplate(id, "Wall plate 1");
  // The plate's only version can't be removed.
  store().removeWallplateVersion(id, plate().currentVersionId);
  // An index past the end, for a plate with a single jack, leaves the order as it is.
  store().reorderWallplateConnection(id, jack, 99);
  store().deleteWallplateConnection(id, "gone");
  expect(store().past).toHaveLength(steps);
});

test("a selection that another editor ended is not reordered", () => {
  const id = store().createWallplate(false);
  const mark = store().addWallplateAnnotation(id, { type: "rect", x: 0, y: 0, w: 9, h: 9 });
  // A second item above the first, so that bringing the first to the front would show in the
  // order.
  store().addWallplateAnnotation(id, { type: "text", x: 0, y: 0, w: 9, h: 9 });
  store().selectPlateItems([mark]);
  // Going to another editor ends the selection on the plate, and the reorder after it has nothing
  // to act on.
  store().setEditorMode("schematic");
  store().reorderPlateSelection(id, "front");
  expect(plate().annotations[0]?.id).toBe(mark);
});
