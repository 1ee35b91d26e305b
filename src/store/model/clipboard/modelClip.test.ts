/*
 * Runs copy, cut and paste of items in physical views, and of schematic devices, through the
 * editor store. Each test builds a small scene, selects part of it, and checks the pasted records,
 * their links to one another and the message to the user. Pasting leaves the copies selected, and
 * many checks find them that way; others take the last records of a list, so the order in which
 * items are added matters. Loading a scene between copying and pasting stands for changing to
 * another project.
 */
import { beforeEach, describe, expect, test, vi } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../../tests/fixtures/schematicPage";
import type { SceneComponent } from "../../../foundations/model/scene";
import { editorStore } from "../../editorStore";

/**
 * Calls of vi.mock are moved above the imports, so the object that the factory uses has to be
 * hoisted as well. The offset is read at each call, which lets a test change it between two
 * pastes.
 */
const pointer = vi.hoisted(() => ({ offset: null as { dx: number; dy: number } | null }));
vi.mock("../../../foundations/services/pasteTargets", () => ({
  pasteOffsetAtPointer: () => pointer.offset,
  shownPart: () => null,
}));

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];

beforeEach(() => {
  pointer.offset = null;
  // The scene starts with one device, D, so tests find their own by id or as the last in the list.
  store().loadScene(sceneWithDevices(roleDevice("D", "display")));
});

test("the panel of a wall plate is pasted into a rack as high as the plate is now", () => {
  const plateId = store().createWallplate(true);
  store().setWallplateType(plateId, "1-ru");
  const device = devices().find(({ wallplateId }) => wallplateId === plateId)?.id ?? "";
  store().setActiveView("elevation");
  // The rack is an argument and so is added before the panel, which makes the panel the last
  // component.
  store().placeSchematicDeviceInRack(device, store().addComponentFromPart("ma-bgr-2527") ?? "");
  store().select(store().scene.components.at(-1)?.id ?? "");
  store().cutSelection();
  // The plate grows while its panel lies only in the clipboard. Pasting has to take the height
  // from the plate as it is now: 3 rack units of 1.75 in are 5.25 in.
  store().setWallplateType(plateId, "3-ru");
  store().pasteClipboard();
  expect(store().scene.components.at(-1)).toMatchObject({ ruCount: 3, size: { h: 5.25 } });
});

test("conduits come along with the items that they join; one that stays behind is named", () => {
  store().setActiveView("elevation");
  const [a = "", b = "", c = ""] = [0, 40, 80].flatMap(
    (u) => store().addComponentFromPartAt("box-2gang", { view: "elevation", u, v: 30 }) ?? [],
  );
  const conduits = [store().addConnection(a, b), store().addConnection(b, c)];
  // Both conduits are selected, but c is not, so only the one from a to b has both its ends in the
  // clip.
  store().selectMany([a, b, ...conduits.flatMap((id) => id ?? [])]);
  store().cutSelection();
  expect(store().userMessage).toMatch(/^Conduits can only be copied/);
  // Cutting b also takes away the conduit to c, though that one wasn't copied. After pasting, a
  // single conduit is back, and it joins the new ids.
  expect(store().scene.connections).toEqual([]);
  store().pasteClipboard();
  const [from, to] = store().selectedIds;
  expect(store().scene.connections).toMatchObject([
    { kind: "conduit", from: { component: from }, to: { component: to } },
  ]);
});

test("who cuts a box out of a plan hears of its conduits on the wall", () => {
  store().setActiveView("elevation");
  const [a = "", b = ""] = ["a", "b"].flatMap((label, i) => {
    const box = store().addComponentFromPartAt("box-2gang", {
      view: "elevation",
      u: 40 * i,
      v: 18,
    });
    // The labels are set because the message names both ends of the conduit.
    store().updateComponent(box ?? "", { label });
    return box ?? [];
  });
  store().addConnection(a, b);
  const { id: planDocumentId = "" } = store().scene.planDocuments?.[0] ?? {};
  const wall = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 200 };
  store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...wall });
  store().select(`plan-from-${b}`);
  store().cutSelection();
  expect(store().userMessage).toMatch(/^The conduit from a to b lost its place/);
});

test("the pointer holds a group by the middle of what it covers", () => {
  store().newProject("Hall");
  store().setActiveView("plan");
  const add = (x: number, y: number, size: { w: number; d: number; h: number }) => {
    const id = store().addBlankComponent();
    store().updatePlacement(id, { type: "absolute", pos: { x, y, z: 30 } });
    store().updateComponent(id, { size });
    return id;
  };
  const table = add(0, 0, { w: 100, d: 10, h: 30 });
  const chair = add(50, 45, { w: 10, d: 10, h: 30 });
  // Turned by 90 degrees, the table covers x from -5 to 5 and y from -50 to 50; the chair reaches
  // x 55 and y 50. The middle of both is (25, 0). Without the turn it would be (2.5, 22.5), and
  // the mean of the two positions would give y 22.5.
  store().setComponentRotation(table, 90);
  store().selectMany([table, chair]);
  store().copySelection();
  const clip = store().workspaceClipboard;
  expect(clip?.surface === "model" && clip.anchor).toMatchObject({ x: expect.closeTo(25), y: 0 });
});

test("markup is drawn anew in another view, where it lay round the items", () => {
  store().setActiveView("plan");
  const box = store().addComponentFromPartAt("box-2gang", { view: "plan", u: 0, v: 0 }) ?? "";
  // The frame starts at its corner, so the cloud has its middle at (30, 10), measured from the box
  // at 0. On the wall the same 10 has to appear as height, in z.
  const frame = { x: 20, y: 0, w: 20, h: 20 };
  const cloud = store().addWorkspaceAnnotation({ type: "cloud", view: "plan", ...frame }) ?? "";
  store().addStubToPoint(cloud, { view: "plan", u: 60, v: 10 });
  store().selectMany([box, cloud]);
  store().copySelection();
  store().setActiveView("elevation");
  store().pasteClipboard();
  const [item, mark] = store().scene.components;
  const distance = ({ placement: a }: SceneComponent, { placement: b }: SceneComponent) =>
    a.type === "absolute" && b.type === "absolute" && [b.pos.x - a.pos.x, b.pos.z - a.pos.z];
  expect(item && mark && distance(item, mark)).toEqual([30, 10]);
  expect(mark).toMatchObject({
    size: { w: 20, h: 20 },
    annotation: { createdInView: "elevation" },
  });
  // The end of the conduit is no place on a wall.
  expect(store().scene.connections).toEqual([]);
});

test.each([
  ["beside the original", null, 6],
  ["under the pointer", { dx: 200, dy: 40 }, 200],
])("notes stay on the racks that they were copied with: %s", (_, offset, dx) => {
  store().setActiveView("elevation");
  const racks = [0, 60].map(
    (u) => store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u, v: 30 }) ?? "",
  );
  const frame = { x: 55, y: 20, w: 10, h: 10 };
  const cloud = store().addWorkspaceAnnotation({ type: "cloud", view: "elevation", ...frame });
  // An item without an absolute place counts as 0, 0 before and after, so its move would be 0 and
  // fail the comparison with dx.
  const places = (ids: readonly string[]) =>
    ids.map((id) => {
      const item = store().scene.components.find((component) => component.id === id);
      return item?.placement.type === "absolute" ? item.placement.pos : { x: 0, z: 0 };
    });
  const copied = [...racks, cloud ?? ""];
  store().selectMany(copied);
  store().copySelection();
  pointer.offset = offset;
  store().pasteClipboard();
  const pasted = places(store().selectedIds);
  const moves = places(copied).map(({ x, z }, i) => [
    Math.round((pasted[i]?.x ?? 0) - x),
    (pasted[i]?.z ?? 0) - z,
  ]);
  // Racks and cloud have to move by the same amount, or the note would come off its rack. The
  // pointer's dy of 40 changes no height: the expected move in z is 0 in both cases.
  expect(moves).toEqual(copied.map(() => [dx, 0]));
});

describe("equipment of racks", () => {
  const at = (u: number) => ({ view: "elevation", u, v: 20 }) as const;
  const find = (id?: string) => store().scene.components.find((component) => component.id === id);
  const mountOf = (id?: string) => find(id)?.rackMount;
  const pasted = () => {
    // Checking the result here keeps a refused paste from passing unnoticed, as the old selection
    // would then be returned.
    expect(store().pasteClipboard()).toBe(true);
    return store().selectedIds;
  };
  let racks: (string | null)[];
  let panel: string;

  beforeEach(() => {
    store().newProject("Hall");
    store().setActiveView("elevation");
    racks = [0, 60].map((u) => store().addComponentFromPartAt("ma-dwr-12-17", at(u)));
    // The rack is selected first so that the panel goes into it. At 4 units high, a few copies are
    // enough to fill a rack.
    store().select(racks[0] ?? null);
    panel = store().addComponentFromPart("blank-ru") ?? "";
    store().setRackItemRuCount(panel, 4);
    store().select(panel);
    store().copySelection();
  });

  test("a copy takes the next free place, or the one under the pointer", () => {
    expect(mountOf(pasted()[0])).toMatchObject({ rackId: racks[0] });
    pointer.offset = { dx: 60, dy: 0 };
    expect(mountOf(pasted()[0])).toMatchObject({ rackId: racks[1] });
    pointer.offset = null;
    pasted();
    // A refused paste must not add a step to undo, so the history has to remain the very same
    // object, not just an equal one.
    const { past } = store();
    expect(store().pasteClipboard()).toBe(false);
    expect(store().userMessage).toBe("No free rail space in the selected rack.");
    expect(store().past).toBe(past);
  });

  test("a panel that comes with another rack finds a free place in it", () => {
    store().select(racks[1] ?? null);
    store().addComponentFromPart("blank-ru");
    // The clip holds a panel from the first rack and the whole second rack, whose own panel comes
    // along without being selected.
    store().selectMany([panel, racks[1] ?? ""]);
    store().copySelection();
    store().addWallElevation({ name: "East" });
    pasted();
    const { components } = store().scene;
    const starts = components.flatMap(({ rackMount }) => rackMount?.startRu ?? []);
    // The rack's own panel of one unit keeps unit 1, and the panel of 4 units starts at 2. Had
    // both kept unit 1, they would overlap.
    expect(starts).toEqual([1, 2]);
  });

  test("a rack copied with its equipment keeps the power wires in it", () => {
    const [fed = ""] = pasted();
    store().startPowerWire(panel);
    store().addRackPowerConnection(fed);
    store().selectMany([racks[0] ?? "", panel, fed]);
    store().copySelection();
    const [rackId] = pasted();
    // The rack comes first in the selection, and its two items are the last components, source
    // before fed item. The copied wire has to name these new ids in its ends and in powerSourceId,
    // not those of the originals.
    const items = store()
      .scene.components.slice(-2)
      .map(({ id }) => id);
    expect(items.map((id) => mountOf(id)?.rackId)).toEqual([rackId, rackId]);
    expect(store().scene.connections[1]).toMatchObject({
      ...{ kind: "power", powerSourceId: items[0] },
      ...{ from: { component: items[0] }, to: { component: items[1] } },
    });
  });
});

test("a rack takes along what is in it, and devices know where they stand when it is back", () => {
  const placed = store().addSchematicDevice("qsys-core-8-flex") ?? "";
  // The pair is rack first, then the item in it, the order in which both were added. That lets it
  // be compared with the component ids further down.
  const placeOf = () => {
    const device = devices().find(({ id }) => id === placed);
    return [device?.assignedRackId, device?.elevationComponentId];
  };
  store().setActiveView("elevation");
  const rack = store().addComponentFromPart("ma-bgr-2527") ?? "";
  store().placeSchematicDeviceInRack(placed, rack);
  const before = placeOf();
  expect(before[0]).toBe(rack);

  store().select(rack);
  store().copySelection();
  store().pasteClipboard();
  const [copy, inCopy] = store().scene.components.slice(2);
  expect(inCopy?.rackMount?.rackId).toBe(copy?.id);
  store().select(rack);
  store().cutSelection();
  expect(store().scene.components).toEqual([copy, inCopy]);
  // The device doesn't pass to the copy that still stands there: once its own item is cut, it
  // stands nowhere.
  expect(placeOf()).toEqual([undefined, undefined]);
  store().addWallElevation({ name: "East" });
  store().pasteClipboard();
  // After a cut the old ids are free, so the pasted items get them back, and the device finds its
  // place again under the same ids.
  expect(store().scene.components.map(({ id }) => id)).toEqual(before);
  expect(placeOf()).toEqual(before);

  // A plan doesn't show what would be left in mid-air.
  store().beginPlaceComponentOnPlan(rack);
  store().placeSchematicAtPlanPoint(100, 50);
  expect(store().cutSelection()).toBe(false);
  expect(store().userMessage).toMatch(/^A plan shows racks without what is in them/);
  expect(store().scene.planDocuments?.[0]?.components).toHaveLength(1);
});

test("in another project from the same template, a copy stands for no device of an equal id", () => {
  const amplifier = store().addSchematicDevice("qsys-core-8-flex") ?? "";
  // The template is taken before the amplifier is placed, so in it the device has the same id but
  // stands nowhere. The pasted item must not be linked to it just because the ids agree.
  const template = store().scene;
  store().placeSchematicOnElevation(amplifier);
  store().setActiveView("elevation");
  store().selectMany(store().scene.components.map(({ id }) => id));
  store().copySelection();
  store().loadScene(structuredClone(template));
  store().setActiveView("elevation");
  store().pasteClipboard();
  expect(store().scene.components).toHaveLength(1);
  expect(devices().map((device) => device.elevationComponentId)).toEqual([undefined, undefined]);
});

test("in another project from the same template, a device is nothing that stands there under an equal id", () => {
  store().setActiveView("elevation");
  const display = store().addComponentFromPart("samsung-qm55c") ?? "";
  const template = structuredClone(store().scene);
  store().placeComponentOnSchematic(display);
  const original = devices().at(-1)?.id ?? "";
  const drawing = store().addSchematicDeviceImpersonation(original) ?? "";
  // The original is pasted where only the display has an equal id, its drawing where the original
  // itself is present under one. Neither may be linked to what it finds there.
  for (const copied of [original, drawing]) {
    store().selectSchematic(copied);
    store().copySelection();
    // The scene is kept before another is loaded, and loaded again at the end, because the second
    // round needs both devices as they were.
    const { scene } = store();
    // The other branch has the device, too, as another model.
    store().loadScene(copied === original ? template : structuredClone(scene));
    store().setActiveView("schematic");
    store().pasteClipboard();
    const pasted = devices().at(-1);
    expect(pasted?.partNumber ?? pasted?.label).toContain("QM55C");
    // The keys themselves have to be gone, not just undefined, which is why leaveProject deletes
    // them.
    expect(pasted).not.toHaveProperty("elevationComponentId");
    expect(pasted).not.toHaveProperty("impersonatesId");
    store().loadScene(structuredClone(scene));
  }
});

test("a copy of what hangs on something doesn't cover the original", () => {
  store().setActiveView("elevation");
  const [carrier, hung] = [50, 60].map((v) =>
    store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 0, v }),
  );
  const held = {
    refAnchor: "center",
    selfAnchor: "center",
    offset: { x: 0, y: 0, z: 10 },
  } as const;
  // With an offset of 10 from the carrier at 50, the hung box stays at 60. A copy that kept this
  // relation unchanged would lie exactly on it; instead it gets a place of its own, 6 to the side
  // and 6 up, at 66.
  store().updatePlacement(String(hung), { type: "relative", ref: String(carrier), ...held });
  store().select(String(hung));
  store().copySelection();
  store().pasteClipboard();
  expect(store().scene.components.at(-1)?.placement).toMatchObject({ pos: { x: 6, z: 66 } });
});
