/*
 * Drives the shared editor store through its actions and reads the resulting scene back, to pin
 * down where a part lands when it is added or dropped. The cases cover the link between a part and
 * its schematic device, the mount in a rack, the row of floor racks, and heights taken from the
 * ceiling. Because the store outlives a test, the library and the project are reset before each
 * one, and the helpers call the store again at every read so that they see the state after the
 * last action.
 */
import { beforeEach, expect, test } from "vitest";
import type { SceneComponent } from "../../foundations/model/scene";
import { emptyLibraryState, setLibraryState } from "../../library/services/libraryState";
import { addUserElevationPart, addUserProduct } from "../../library/services/userLibraryEditing";
import { editorStore } from "../../store/editorStore";

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];
/**
 * Searches the components of the drawing in front, so an item in the elevation of another wall is
 * not found here. A refused drop, whose id is null, gives undefined.
 */
const find = (id: string | null) =>
  store().scene.components.find((component) => component.id === id);
const productId = "qsys-core-8-flex";

// The device added last is the first entry of `devices()` in every test, which is why the expected
// lists of links begin with undefined. The library is emptied first, so no part drawn by one test
// reaches the next.
beforeEach(() => {
  setLibraryState(emptyLibraryState());
  store().newProject();
  store().addSchematicDevice(productId);
});

/** A part of the user's library, and the product that it draws */
function addAmplifierToLibrary(): void {
  const size = { widthIn: 17, depthIn: 12, heightIn: 3.5 };
  const annotation = { annotationType: "rect" } as const;
  const modulePieces = [{ id: "p", u: 0, v: 0, w: 17, h: 3.5, annotation }];
  const face = { name: "Amp", moduleView: "elevation", modulePieces, ...size } as const;
  // The face carries no rack units of its own. Its `schematicId` leads to the product below, and
  // from there come both the link to a device and the two units that it takes in a rack.
  addUserElevationPart({ id: "face", kind: "generic", schematicId: "amp", ...face });
  const port = { id: "lan", name: "LAN", direction: "bidirectional" } as const;
  addUserProduct({
    ...{ id: "amp", name: "Amp", category: ["Audio"], role: "amplifier", moduleId: "face" },
    ...{ rackUnits: 2, rackMountable: true },
    ports: [{ ...port, signal: "network", format: "ethernet" }],
  });
}

test.each([
  ["elevation", "elevationComponentId"],
  ["plan", "planComponentId"],
] as const)(
  "a part put on the %s is the one device of its product that stands nowhere",
  (view, link) => {
    addAmplifierToLibrary();
    store().addSchematicDevice("amp");
    store().setActiveView(view);
    // One amplifier device waits for two parts. The drop at 40 takes it, and the drop at 80 finds
    // none left, so the device must still name the first part.
    const parts = [40, 80].map((u) => store().addComponentFromPartAt("face", { view, u, v: 60 }));
    expect(devices().map((device) => device[link])).toEqual([undefined, parts[0]]);
  },
);

test("a new device is the one part of its product that hangs on the wall without a device", () => {
  addAmplifierToLibrary();
  store().setActiveView("elevation");
  const part = store().addComponentFromPart("face");
  // The part is there before its devices. The first of the two takes it and the second stays
  // without one, hence undefined on both sides of the link.
  for (const id of ["amp", "amp"]) store().addSchematicDevice(id);
  const links = devices().map(({ elevationComponentId }) => elevationComponentId);
  expect(links).toEqual([undefined, part, undefined]);
});

test("of two equal devices nobody knows which one comes to the wall, nor what equipment without a part is", () => {
  addAmplifierToLibrary();
  for (const id of ["amp", "amp"]) store().addSchematicDevice(id);
  store().setActiveView("elevation");
  // The second part belongs to the one device from the setup, and even that gets no link. The
  // check below therefore expects no link on any device, not just none on the two amplifiers.
  for (const part of ["face", productId]) {
    store().addComponentFromPartAt(part, { view: "elevation", u: 40, v: 60 });
  }
  expect(devices().flatMap((device) => device.elevationComponentId ?? [])).toEqual([]);
});

test("a new rack is empty, also before panels that hang loose", () => {
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const former = store().addComponentFromPartAt("ma-bgr-2527", place) ?? "";
  const panel = store().addComponentFromPartAt("blank-ru", place);
  store().removeComponent(former);
  // The second rack comes to the very spot of the first, where the loose panel still is. A mount
  // found by position alone would catch the panel.
  store().addComponentFromPartAt("ma-bgr-2527", place);
  expect(find(panel)?.rackMount).toBeUndefined();
});

test("floor racks stand side by side wherever they are dropped, wall racks hang where they were", () => {
  store().setActiveView("elevation");
  const drop = (partId: string, u: number, v: number) => {
    const id = store().addComponentFromPartAt(partId, { view: "elevation", u, v });
    const rack = store().scene.components.find((component) => component.id === id);
    const { x, z } = rack?.placement.type === "absolute" ? rack.placement.pos : { x: 0, z: 0 };
    // Gives the bottom edge instead of the middle, so that 0 means standing on the floor whatever
    // the height of the rack.
    return [x, z - (rack?.size.h ?? 0) / 2];
  };
  // The same spot is used three times. Each rack needs 23 inches, so the second goes to 10 + 23 =
  // 33 and the third to the other side, 10 - 23 = -13. The height of 60 is ignored.
  expect([1, 2, 3].map(() => drop("ma-bgr-4527", 10, 60))).toEqual([
    [10, 0],
    [33, 0],
    [-13, 0],
  ]);
  expect(drop("ma-dwr-12-17", 90, 50)).toEqual([90, 36]);
  expect(drop("ma-dwr-12-17", 150, 20)).toEqual([150, 6]);
  // This rack reaches 14 inches below its middle: dropped at 50 it ends at 36, at 20 it ends at 6.
  // At 10 it would end at -4, below the floor, so it is raised to 0.
  expect(drop("ma-dwr-12-17", 210, 10)).toEqual([210, 0]);
});

test("a ceiling microphone hangs above the last spot, unless it is dropped by hand", () => {
  store().setActiveView("elevation");
  store().setCeiling({ height: 120 });
  // The anchor serves as the place when a part is added without a point. The microphone takes 30
  // from it, but its height of 50 gives way to the ceiling: 120 less half of 2.15 is 118.925.
  store().setViewDropAnchor("elevation", 30, 50);
  const placeOf = (id: string | null) => find(id)?.placement;
  const clicked = store().addComponentFromPart("shure-mxa920-s");
  expect(placeOf(clicked)).toMatchObject({ pos: { x: 30, z: 120 - 2.15 / 2 } });
  const place = { view: "elevation", u: -30, v: 50 } as const;
  // A place handed over directly lacks the `isNear` mark that the usual place carries, so the
  // height of 50 counts as meant and is kept.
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
    // The ceiling is set for the wall that is active, so the wall has to be chosen first. After
    // the loop the wall at 600 is the one last seen, with its 250.
    store().setActiveWallElevationId(wallElevationId);
    store().setCeiling({ height });
  }
  store().setActiveView("plan");
  const topOf = (component?: SceneComponent) =>
    component?.placement.type === "absolute" && component.placement.pos.z + component.size.h / 2;
  const onPlan = () => store().scene.planDocuments?.[0]?.components ?? [];
  // The walls span -120 to 120 and 480 to 720. The first two drops lie before one wall each, while
  // 1200 is beyond both and gets the 250 of the nearer one.
  for (const u of [0, 600, 1200]) {
    store().addComponentFromPartAt("sennheiser-tcc-2", { view: "plan", u, v: 100 });
  }
  // Equipment that comes from a schematic device takes another way onto the plan, in two steps. At
  // x 0 it must find the ceiling of 86 as well.
  store().beginPlaceSchematicOnPlan(store().addSchematicDevice("jbl-control-26ct") ?? "");
  store().placeSchematicAtPlanPoint(0, 160);
  expect(onPlan().map(topOf)).toEqual([86, 250, 250, 86]);
});

test("a panel goes into the rack that it is dropped on, at that unit, whatever is selected", () => {
  store().setActiveView("elevation");
  const [left = "", right = ""] = [-60, 60].map((u) =>
    store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u, v: 20 }),
  );
  const mountOf = (id: string | null) => find(id)?.rackMount;
  // The left rack is selected on purpose: the drop at 60 has to win over the selection.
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
  addAmplifierToLibrary();
  store().setActiveView("elevation");
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const rackId = store().addComponentFromPartAt("ma-bgr-2527", place);
  // Both go to the same point. The first takes two units there, so the second has to move by
  // exactly two, up or down, which is why the difference is taken without its sign.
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
  // The point is 5 inches off the middle of the rack in both directions, so being over its outline
  // is enough. The item is mounted in the elevation, and since the plan stays in front, a message
  // tells where it went.
  const item = store().addComponentFromPartAt(productId, { view: "plan", u: 95, v: 45 });
  expect(find(item)).toMatchObject({ kind: "rackItem", rackMount: { rackId, startRu: 1 } });
  expect(store().userMessage).toMatch(/^Placed ".+" in BGR-2527/);
});

test("racks dropped at a side wall stand in its row, and take what is dropped on their edge", () => {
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
  // The racks have their middles 23 inches apart and meet at 100. A drop at 101 is thus just
  // inside the second one, whose copy in the elevation of that wall has to take the item.
  store().addComponentFromPartAt(productId, { view: "plan", u: 185, v: 101 });
  const wall = store().scene.wallElevations?.find(({ id }) => id === wallElevationId);
  const [item] = wall?.components.filter(({ rackMount }) => rackMount) ?? [];
  expect(item?.rackMount?.rackId).toBe(`elev-from-${racks[1]}`);

  // This spot is taken, so the rack goes to the free end of the row: 88.5 - 23 = 65.5, which
  // rounds to 66.
  store().addComponentFromPartAt("ma-bgr-4127", { view: "plan", u: 185, v: 88.5 });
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

test("people stand before their wall and beside each other, also in a section", () => {
  const people = ["person-male", "person-female"].map((id) =>
    find(store().addComponentFromPart(id)),
  );
  // Measures from the wall at y 0 outward, with half the width to either side. A person that was
  // not added would count as 0 to 0 and fail the first check below.
  const [man, woman] = people.map((person) => {
    const y = person?.placement.type === "absolute" ? person.placement.pos.y : 0;
    const half = (person?.size.w ?? 0) / 2;
    return { from: y - half, to: y + half };
  });
  expect(man?.from).toBeGreaterThan(0);
  expect(woman?.from).toBeGreaterThan(man?.to ?? 0);
});
