import { beforeAll, beforeEach, expect, test } from "vitest";
import { isOtherVersion } from "../../foundations/model/editing/versions";
import type { SchematicDevice, SchematicDocument, Wallplate } from "../../foundations/model/scene";
import { plateBlockHeight, plateBlockWidth } from "../../schematic/model/geometry/plateBlock";
import { commitScene } from "../../store/commit";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import { viewportPlate } from "../model/plateVersions";

const store = editorStore.getState;
const plate = () => store().scene.wallplates?.[0] as Wallplate;
const page = () => store().scene.schematic as SchematicDocument;
const device = () => page().devices[0] as SchematicDevice;
const jackNames = () => device().ports.map(({ name }) => name);
const idOf = (name: string) => plate().connections.find((jack) => jack.name === name)?.id ?? "";

beforeAll(installStoreWiring);
beforeEach(() => {
  store().newProject("Hall");
});

test("a plate's jacks stand on the schematic by signal and name", () => {
  const id = store().createWallplate(true, "  Stage box ");
  for (const face of ["nl4", "hdmi", "xlr-3-female", "xlr-3-female", "decora", "blank"]) {
    store().addWallplateConnection(id, face);
  }
  expect(plate().name).toBe("Stage box");
  expect(device()).toMatchObject({
    label: "Stage box",
    role: "source",
    position: { x: 49, y: 49 },
  });
  expect(plate().connections.map(({ name, x, y }) => [name, x, y])).toEqual([
    ["NL4", 0.85, 0.85],
    ["HDMI", 0.85, expect.closeTo(1.9)],
    ["XLR 3F", 0.85, expect.closeTo(2.95)],
    ["XLR 3F 2", 0.85, expect.closeTo(4)],
    ["Decora", 1.375, 2.25],
    ["Blank", 0.85, 4.05],
  ]);
  expect(jackNames()).toEqual(["XLR 3F", "XLR 3F 2", "HDMI", "Blank", "NL4"]);
  expect(device().ports[3]).toMatchObject({ format: "blank", signal: "control" });
  expect(device().ports[3]).not.toHaveProperty("connector");
  expect(new Set(device().ports.map(({ direction }) => direction))).toEqual(
    new Set(["bidirectional"]),
  );
  expect(plateBlockHeight(device().ports.length)).toBe(112);

  store().renameWallplateConnection(id, idOf("HDMI"), "Flex A");
  expect(jackNames()).toEqual(["Flex A", "XLR 3F", "XLR 3F 2", "Blank", "NL4"]);
  store().renameWallplateConnection(id, idOf("NL4"), "000000000000");
  expect(plateBlockWidth(jackNames())).toBe(105);
});

test("versions carry jacks, wires and viewports along", () => {
  const id = store().createWallplate(false);
  store().addWallplateConnection(id, "xlr-3-female");
  const jackB = store().addWallplateConnection(id, "hdmi");
  const deviceId = store().placeWallplate(id);
  const portB = `${deviceId}-wp-${jackB}`;
  const first = plate().currentVersionId;
  commitScene(editorStore.setState, store, ({ schematic, sheet }) => {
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
  const shownFaces = () =>
    viewportPlate(store().scene, viewport())?.connections.map(({ face }) => face);
  const wires = () => page().links.length;
  const hasJackB = () => device().ports.some((port) => port.id === portB);
  const isStale = () =>
    isOtherVersion(plate(), store().scene.sheet?.pages[0]?.viewports[0]?.pinnedVersionId);

  const second = store().addWallplateVersion(id) ?? "";
  expect(plate()).toMatchObject({
    currentVersionId: second,
    versions: [{}, { label: "Version 2" }],
  });
  expect(isStale()).toBe(true);

  store().deleteWallplateConnection(id, jackB);
  expect([hasJackB(), wires()]).toEqual([false, 0]);
  expect(shownFaces()).toEqual(["xlr-3-female", "hdmi"]);

  store().setWallplateVersion(id, first);
  expect([hasJackB(), wires()]).toEqual([true, 0]);

  store().undo();
  store().undo();
  expect([hasJackB(), wires()]).toEqual([true, 1]);
  expect(plate().currentVersionId).toBe(second);

  store().removeWallplateVersion(id, first);
  expect(viewport()).toMatchObject({ pinnedVersionId: second });
  expect([isStale(), shownFaces()]).toEqual([false, ["xlr-3-female", "hdmi"]]);
});

test("a wire to another page loses both its ends with the jack", () => {
  const id = store().createWallplate(true);
  const jack = store().addWallplateConnection(id, "bnc");
  const deviceId = device().id;
  const plates = page().id;
  store().addSchematicDocument({ name: "Rack room" });
  commitScene(editorStore.setState, store, (scene) => {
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
  store().setActiveSchematicId(plates);
  store().deleteWallplate(id);
  expect([page().devices, store().scene.activeWallplateId]).toEqual([[], null]);
});

test("a jack that carries another signal keeps only the wires that fit", () => {
  const id = store().createWallplate(true);
  const jack = store().addWallplateConnection(id, "ethercon");
  const from = { deviceId: device().id, portId: `${device().id}-wp-${jack}` };
  commitScene(editorStore.setState, store, ({ schematic }) => {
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
  store().setWallplateConnectionFace(id, jack, "hdmi");
  expect(device().ports[0]).toMatchObject({ connector: "hdmi", signal: "video" });
  expect(page().links).toEqual([]);
});

test("items move together; connectors stop inside the plate", () => {
  const id = store().createWallplate(false);
  const corner = store().addWallplateConnection(id, "rca", { x: -5, y: -5 });
  const mark = store().addWallplateAnnotation(id, { type: "rect", x: 100, y: 0, w: -30, h: 2 });
  expect(plate().connections[0]).toMatchObject({ x: 0.4, y: 0.4 });
  expect(plate().annotations[0]).toMatchObject({ x: 70, y: 0, w: 30, h: 4 });

  store().movePlateItems(id, [corner, mark], { dx: 10, dy: 0 });
  expect(plate().connections[0]?.x).toBeCloseTo(2.35);
  expect(plate().annotations[0]?.x).toBe(1270);
  expect(plate().versions[0]?.connections).toBe(plate().connections);
});

test("choosing what is already set leaves no step to undo", () => {
  const id = store().createWallplate(false);
  const jack = store().addWallplateConnection(id, "xlr-3-female");
  const steps = store().past.length;
  store().setWallplateConnectionFace(id, jack, "xlr-3-female");
  store().setWallplateConnectionAppearance(id, jack, { nameSide: "top", nameSize: 20 });
  store().editWallplateConnections(id, [jack], { shell: "nickel", turn: 360 });
  store().setWallplateType(id, "1-gang");
  store().renameWallplate(id, "Wall plate 1");
  store().removeWallplateVersion(id, plate().currentVersionId);
  store().reorderWallplateConnection(id, jack, 99);
  store().deleteWallplateConnection(id, "gone");
  expect(store().past).toHaveLength(steps);
});

test("a selection that another editor ended is not reordered", () => {
  const id = store().createWallplate(false);
  const mark = store().addWallplateAnnotation(id, { type: "rect", x: 0, y: 0, w: 9, h: 9 });
  store().addWallplateAnnotation(id, { type: "text", x: 0, y: 0, w: 9, h: 9 });
  store().selectPlateItems([mark]);
  store().setEditorMode("schematic");
  store().reorderPlateSelection(id, "front");
  expect(plate().annotations[0]?.id).toBe(mark);
});
