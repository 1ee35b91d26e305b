import { beforeEach, expect, test } from "vitest";
import type { SceneComponent } from "../../foundations/model/scene";
import { emptyLibraryState, setLibraryState } from "../../library/services/libraryState";
import { addUserElevationPart, addUserProduct } from "../../library/services/userLibraryEditing";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];
const find = (id: string | null) =>
  store().scene.components.find((component) => component.id === id);
const productId = "qsys-core-8-flex";

beforeEach(() => {
  setLibraryState(emptyLibraryState());
  store().newProject();
  store().addSchematicDevice(productId);
});

test.each([
  ["elevation", "elevationComponentId"],
  ["plan", "planComponentId"],
] as const)("equipment put on the %s is the one device of the schematic", (view, link) => {
  store().setActiveView(view);
  const first = store().addComponentFromPartAt(productId, { view, u: 40, v: 60 });
  expect(devices()[0]?.[link]).toBe(first);
  store().addComponentFromPartAt(productId, { view, u: 80, v: 60 });
  expect(devices()[0]?.[link]).toBe(first);
});

test("a device that is put on the schematic is the equipment that hangs on the wall already", () => {
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 40, v: 60 } as const;
  const screen = store().addComponentFromPartAt("samsung-qb65c", place);
  store().addSchematicDevice("samsung-qb65c");
  expect(devices()[1]?.elevationComponentId).toBe(screen);
  store().addSchematicDevice("samsung-qb65c");
  expect(devices()[2]?.elevationComponentId).toBeUndefined();
});

test("of two equal devices nobody knows which one comes to the wall", () => {
  store().addSchematicDevice(productId);
  store().setActiveView("elevation");
  for (const u of [40, 80])
    store().addComponentFromPartAt(productId, { view: "elevation", u, v: 60 });
  expect(devices().map((device) => device.elevationComponentId)).toEqual([undefined, undefined]);
  store().addSchematicDevice(productId);
  expect(devices()[2]?.elevationComponentId).toBeUndefined();
});

test("equipment of another room stays there", () => {
  const drop = (u: number) =>
    store().addComponentFromPartAt("samsung-qb65c", { view: "elevation", u, v: 60 });
  store().placeSchematicOnElevation(devices()[0]?.id ?? "");
  store().addSchematicDevice("samsung-qb65c");

  // This page has a wall of its own, and the next wall is no part of that room.
  store().addWallElevation({ name: "Room 102" });
  const next = drop(0);
  expect(devices()[1]?.elevationComponentId).toBeUndefined();
  store().addSchematicDocument({ name: "Room 102" });
  store().addSchematicDevice("samsung-qb65c");
  expect(devices()[0]?.elevationComponentId).toBe(next);
  store().setActiveWallElevationId(store().scene.wallElevations?.[0]?.id ?? "");
  const first = drop(0);
  const [page] = store().scene.schematicDocuments ?? [];
  expect(page?.devices[1]?.elevationComponentId).toBe(first);
});

test("an amplifier that belongs into this rack is the one that is dropped into it", () => {
  store().addSchematicDevice(productId);
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-series") ?? "";
  store().assignSchematicDeviceRack(devices()[1]?.id ?? "", rackId);
  const panel = store().addComponentFromPartAt(productId, { view: "elevation", u: 0, v: 20 });
  expect(devices().map((device) => device.elevationComponentId)).toEqual([undefined, panel]);
});

test("an amplifier that belongs into another rack stays there while there is a second one", () => {
  store().addSchematicDevice(productId);
  store().setActiveView("elevation");
  const [other = "", rackId] = [-60, 60].map((u) =>
    store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u, v: 20 }),
  );
  store().assignSchematicDeviceRack(devices()[0]?.id ?? "", other);
  const panel = store().addComponentFromPartAt(productId, { view: "elevation", u: 60, v: 20 });
  expect(devices()).toMatchObject([
    { assignedRackId: other },
    { assignedRackId: rackId, elevationComponentId: panel },
  ]);
});

test("a rack in the place of a deleted one takes in what that has left", () => {
  store().setActiveView("elevation");
  const dropRack = (partId: string, u = 0) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u, v: 20 }) ?? "";
  const deviceId = devices()[0]?.id ?? "";
  const former = dropRack("ma-bgr-2527");
  store().placeSchematicDeviceInRack(deviceId, former, { startRu: 9, railSlot: 0 });
  const panel = devices()[0]?.elevationComponentId ?? "";
  store().removeComponent(former);

  const rackId = dropRack("ma-erk-2725", 3);
  expect(find(panel)?.rackMount).toMatchObject({ rackId, startRu: 9 });
  expect(devices()[0]?.assignedRackId).toBe(rackId);

  store().removeComponent(rackId);
  const other = dropRack("ma-bgr-2527", 60);
  expect(find(panel)?.rackMount).toBeUndefined();
  const item = { id: panel, start: { x: -9.5, y: 16, w: 19, h: 1.75 } };
  store().dragRackItemFromStart(item, { du: 60, dv: 0, snapDistance: 1 });
  store().snapRackItemMounts([item]);
  expect(devices()[0]?.assignedRackId).toBe(other);
  expect(store().scene.schematicDocuments?.[0]?.devices).toBe(store().scene.schematic?.devices);
});

test("a smaller rack leaves loose what it has no room for", () => {
  store().setActiveView("elevation");
  const drop = (partId: string) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u: 0, v: 20 }) ?? "";
  const former = drop("ma-bgr-2527");
  for (let ru = 1; ru <= 25; ru++) drop("blank-ru");
  store().removeComponent(former);
  drop("ma-bgr-1927");
  const mounts = store().scene.components.flatMap(({ rackMount }) => rackMount?.startRu ?? []);
  expect([mounts.length, new Set(mounts).size]).toEqual([19, 19]);
  expect(store().userMessage).toBe(
    "BGR-1927 (19RU) has no room for blank panels, which still hang loose.",
  );
});

test.each([
  ["ma-bgr-4527", "ma-wrk-44-27"],
  ["ma-wrk-44-27", "ma-bgr-4527"],
])("%s gives way to %s, and what was in it keeps its units", (former, next) => {
  store().setActiveView("elevation");
  const drop = (partId: string, v = 20) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u: 0, v }) ?? "";
  const units = [7, 1, 29, 40, 30, 44];
  const old = drop(former);
  const panels = units.map((unit) => drop("blank-ru", 2.5 + (unit - 0.5) * 1.75));
  store().removeComponent(old);
  const rackId = drop(next);
  expect(panels.map((id) => find(id)?.rackMount)).toMatchObject(
    units.map((startRu) => ({ rackId, startRu })),
  );
});

test("what would hang between two zones of a sectional rack goes to free units, in its order", () => {
  store().setActiveView("elevation");
  const drop = (partId: string, v = 20) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u: 0, v }) ?? "";
  const former = drop("ma-bgr-4527");
  const panels = [1, 6, 7, 8, 20].map((unit) => drop("blank-ru", 2.5 + (unit - 0.5) * 1.75));
  store().removeComponent(former);
  const rackId = drop("ma-sr-40-28");
  expect(panels.map((id) => find(id)?.rackMount)).toMatchObject([
    { rackId, srZone: "base", startRu: 1 },
    ...[1, 2, 3, 15].map((startRu) => ({ rackId, srZone: "center", startRu })),
  ]);
});

test("a half-width panel stays on its side, and as narrow as it is", () => {
  store().setActiveView("elevation");
  const drop = (partId: string, u = 0) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u, v: 20 }) ?? "";
  const former = drop("ma-bgr-2527");
  const panel = drop("blank-ru-half", 5);
  store().removeComponent(former);
  const rackId = drop("ma-bgr-2527");
  const mount = { rackId, railSlot: 6, railSpan: 6 };
  expect(find(panel)?.rackMount).toMatchObject(mount);

  store().removeComponent(rackId);
  const other = drop("ma-bgr-2527", 60);
  store().dragBy(other, { view: "elevation", du: -60, dv: 0 });
  store().fillDroppedRacks([other]);
  expect(find(panel)?.rackMount).toMatchObject({ ...mount, rackId: other });
});

test("floor racks stand side by side wherever they are dropped, wall racks hang below the ceiling", () => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 96 });
  const drop = (partId: string, u: number, v: number) => {
    const id = store().addComponentFromPartAt(partId, { view: "elevation", u, v });
    const rack = store().scene.components.find((component) => component.id === id);
    const { x, z } = rack?.placement.type === "absolute" ? rack.placement.pos : { x: 0, z: 0 };
    return [x, z - (rack?.size.h ?? 0) / 2];
  };
  expect([1, 2, 3].map(() => drop("ma-bgr-4527", 10, 60))).toEqual([
    [10, 0],
    [33, 0],
    [-13, 0],
  ]);
  expect(drop("ma-dwr-12-17", 90, 50)).toEqual([90, 36]);
  expect(drop("ma-dwr-12-17", 150, 90)).toEqual([150, 68]);
});

test("a ceiling microphone hangs above the last spot, unless it is dropped by hand", () => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 120 });
  store().setViewDropAnchor("elevation", 30, 50);
  const placeOf = (id: string | null) => find(id)?.placement;
  const clicked = store().addComponentFromPart("shure-mxa920-s");
  expect(placeOf(clicked)).toMatchObject({ pos: { x: 30, z: 120 - 2.15 / 2 } });
  const place = { view: "elevation", u: -30, v: 50 } as const;
  const dropped = store().addComponentFromPartAt("shure-mxa920-s", place);
  expect(placeOf(dropped)).toMatchObject({ pos: { x: -30, z: 50 } });
});

test("on a plan, it hangs from the ceiling of the room it is dropped in, not of the wall last seen", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  for (const [x, height] of [
    [0, 86],
    [600, 250],
  ] as const) {
    const wall = { planDocumentId, viewKind: "elevation", center: { x, y: 0 } } as const;
    const { wallElevationId } = store().placePlanWallTag({ ...wall, bearingDeg: 0, width: 240 });
    store().setActiveWallElevationId(wallElevationId);
    store().setCeiling({ height });
  }
  store().setActiveView("plan");
  const topOf = (component?: SceneComponent) =>
    component?.placement.type === "absolute" && component.placement.pos.z + component.size.h / 2;
  const onPlan = () => store().scene.planDocuments?.[0]?.components ?? [];
  for (const u of [0, 600, 1200]) {
    store().addComponentFromPartAt("sennheiser-tcc-2", { view: "plan", u, v: 100 });
  }
  store().beginPlaceSchematicOnPlan(store().addSchematicDevice("jbl-control-26ct") ?? "");
  store().placeSchematicAtPlanPoint(0, 160);
  expect(onPlan().map(topOf)).toEqual([86, 250, 250, 86]);
});

test("equipment dropped into a rack is the device of the schematic, and keeps its height there", () => {
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-series");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const panel = store().addComponentFromPartAt(productId, place) ?? "";
  expect(devices()[0]).toMatchObject({ elevationComponentId: panel, assignedRackId: rackId });
  store().setRackItemRuCount(panel, 3);
  expect(devices()[0]?.ruCount).toBe(3);
});

test.each([
  ["3", { ruCount: 3, size: { w: 19, h: 5.25, d: 15 } }],
  ["half", { ruCount: 1, size: { w: 9.5, h: 1.75, d: 15 } }],
])("equipment comes into a rack with the size that its device was given: %s", (size, panel) => {
  const id = store().addSchematicDevice("crown-xti-1002") ?? "";
  store().setSchematicDeviceRu(id, size);
  store().setSchematicDeviceSize(id, { d: 15 });
  store().setActiveView("elevation");
  store().addComponentFromPart("ma-ewr-8-17");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const item = store().addComponentFromPartAt("crown-xti-1002", place);
  expect(find(item)).toMatchObject(panel);
  expect(devices()[1]).toMatchObject({ elevationComponentId: item, ruCount: panel.ruCount });
});

test("equipment stays out of a rack that has no room for the size of its device", () => {
  const id = store().addSchematicDevice("crown-xti-1002") ?? "";
  store().setSchematicDeviceRu(id, "3");
  store().setActiveView("elevation");
  store().addComponentFromPart("ma-ewr-8-17");
  for (let unit = 1; unit <= 6; unit++) store().addComponentFromPart("blank-ru");
  const { scene } = store();
  const place = { view: "elevation", u: 0, v: 20 } as const;
  expect(store().addComponentFromPartAt("crown-xti-1002", place)).toBeNull();
  expect(store().scene).toBe(scene);
  expect(store().userMessage).toMatch("No free rail space");
});

test("a panel goes into the rack that it is dropped on, at that unit, whatever is selected", () => {
  store().setActiveView("elevation");
  const [left = "", right = ""] = [-60, 60].map((u) =>
    store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u, v: 20 }),
  );
  const mountOf = (id: string | null) => find(id)?.rackMount;
  store().select(left);
  const panel = store().addComponentFromPartAt("blank-ru", { view: "elevation", u: 60, v: 20 });
  expect(mountOf(panel)).toMatchObject({ rackId: right, startRu: 11 });
  // The next one follows it, although now the panel is selected.
  expect(mountOf(store().addComponentFromPart("blank-ru"))).toMatchObject({
    rackId: right,
    startRu: 1,
  });
});

test("what was drawn for a device of two units takes as many of the rack that it is dropped on", () => {
  const annotation = { annotationType: "rect" } as const;
  const modulePieces = [{ id: "p", u: 0, v: 0, w: 17, h: 3.5, annotation }];
  addUserElevationPart({
    ...{ id: "face", name: "Face", kind: "generic", schematicId: "amp" },
    ...{ widthIn: 17, depthIn: 12, heightIn: 3.5, moduleView: "elevation", modulePieces },
  });
  const product = { id: "amp", name: "Amp", category: ["Audio"], role: "amplifier", ports: [] };
  addUserProduct({ ...product, rackUnits: 2, rackMountable: true, moduleId: "face" });
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const rackId = store().addComponentFromPartAt("ma-bgr-2527", place);
  const ids = [0, 1].map(() => store().addComponentFromPartAt("face", place));
  const [first, next] = ids.map((id) => find(id)?.rackMount?.startRu ?? 0);
  expect(find(ids[0] ?? "")).toMatchObject({ ruCount: 2, rackMount: { rackId, railSpan: 12 } });
  expect(Math.abs((first ?? 0) - (next ?? 0))).toBe(2);
});

test("equipment dropped on a rack of the plan is mounted in that rack", () => {
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  store().beginPlaceComponentOnPlan(rackId ?? "");
  store().placeSchematicAtPlanPoint(100, 50);
  const item = store().addComponentFromPartAt(productId, { view: "plan", u: 95, v: 45 });
  expect(find(item)).toMatchObject({ kind: "rackItem", rackMount: { rackId, startRu: 1 } });
  expect(devices()[0]?.elevationComponentId).toBe(item);
  expect(store().userMessage).toMatch(/^Placed ".+" in BGR-2527/);
});

test("racks dropped and pasted at a side wall stand in its row, and take what is dropped on their edge", () => {
  store().setActiveView("plan");
  store().applyPlanDrawingScale(48);
  const { wallElevationId } = store().placePlanWallTag({
    ...{ planDocumentId: store().scene.activePlanDocumentId ?? "", viewKind: "elevation" },
    ...{ center: { x: 200, y: 100 }, bearingDeg: 90, width: 160 },
  });
  const racks = [88.5, 111.5].map((v) => {
    const id = store().addComponentFromPartAt("ma-bgr-4127", { view: "plan", u: 185, v }) ?? "";
    store().setComponentRotation(id, 90);
    return id;
  });
  store().addComponentFromPartAt(productId, { view: "plan", u: 185, v: 101 });
  const wall = store().scene.wallElevations?.find(({ id }) => id === wallElevationId);
  const [item] = wall?.components.filter(({ rackMount }) => rackMount) ?? [];
  expect(item?.rackMount?.rackId).toBe(`elev-from-${racks[1]}`);

  store().select(racks[0] ?? "");
  store().copySelection();
  store().pasteClipboard();
  const { planDocuments = [], activePlanDocumentId } = store().scene;
  const plan = planDocuments.find(({ id }) => id === activePlanDocumentId);
  const row = plan?.components.map(({ placement }) =>
    placement.type === "absolute" ? [placement.pos.x, placement.pos.y].map(Math.round) : [],
  );
  expect(row).toEqual([
    [185, 89],
    [185, 112],
    [185, 66],
  ]);
});

test("a figure is drawn behind what hangs on the wall, and in grey", () => {
  const display = store().addComponentFromPart("samsung-qb65c");
  const person = store().addComponentFromPart("person-male");
  expect(store().scene.components.map(({ id }) => id)).toEqual([person, display]);
  expect(find(person)?.figureStroke).toBe("#9ca3af");
});

test("people stand before their wall and beside each other, also in a section", () => {
  const people = ["person-male", "person-female"].map((id) =>
    find(store().addComponentFromPart(id)),
  );
  const [man, woman] = people.map((person) => {
    const y = person?.placement.type === "absolute" ? person.placement.pos.y : 0;
    const half = (person?.size.w ?? 0) / 2;
    return { from: y - half, to: y + half };
  });
  expect(man?.from).toBeGreaterThan(0);
  expect(woman?.from).toBeGreaterThan(man?.to ?? 0);
});
