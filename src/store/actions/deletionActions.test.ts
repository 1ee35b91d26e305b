/*
 * Runs deletions through the real editor store and checks what goes along with the selection and
 * what stays: plan copies, devices, conduits, mounts, markers, rack panels and equal rooms. Before
 * each test the store is loaded with a fresh linked display, which some tests replace by a scene
 * or project of their own. Stubs answer the questions that a deletion asks and record their
 * wording, so a test can check both the question and the result of a reply.
 */
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { markWall } from "../../../tests/fixtures/markedWalls";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { Scene, SceneComponent, SceneConnection } from "../../foundations/model/scene";
import {
  setChoiceHandler,
  setYesNoCancelHandler,
  type YesNoCancel,
} from "../../foundations/services/questions";
import { editorStore } from "../editorStore";

/**
 * A function and not a snapshot: each `store()` reads the present state, which matters after an
 * action has replaced the scene.
 */
const store = editorStore.getState;
const size = { w: 40, d: 4, h: 24 };
const at = (x: number, y: number, z: number) => ({ type: "absolute", pos: { x, y, z } }) as const;
const end = (component: string) => ({ component, anchor: "center" }) as const;

/** A display on the wall with its mount, a conduit to it, its copy on the plan and its device. */
function linkedDisplay(): Scene {
  const device = {
    ...roleDevice("D", "display"),
    elevationComponentId: "a",
    planComponentId: "p1",
  };
  const scene = sceneWithDevices(device);
  // Positions are middles. With a depth of 4 and y at 2, the back of the display is at y 0, where
  // the mount's front meets it.
  const display: SceneComponent = { id: "a", kind: "display", size, placement: at(10, 2, 60) };
  const offset = { x: 0, y: 0, z: 0 };
  scene.components = [
    { ...display, planComponentId: "p1" },
    {
      ...{ id: "b", kind: "mount", size: { w: 10, d: 2, h: 10 } },
      placement: { type: "relative", ref: "a", refAnchor: "back", selfAnchor: "front", offset },
    },
    { id: "g", kind: "gang", size: { w: 4, d: 3, h: 4 }, placement: at(10, -1.5, 18) },
  ];
  const conduit: SceneConnection = { id: "c", kind: "conduit", from: end("g"), to: end("a") };
  scene.connections = [conduit];
  scene.planDocuments?.[0]?.components.push({ ...display, id: "p1", kind: "generic" });
  // Without its own list, the elevation is made from the root.
  delete scene.wallElevations;
  scene.view = { layout: "single", panes: ["elevation"], active: "elevation" };
  return scene;
}

function answer(reply: YesNoCancel) {
  const ask = vi.fn(async () => reply);
  setYesNoCancelHandler(ask);
  return ask;
}

const ids = (items: readonly { id: string }[] | undefined) => items?.map(({ id }) => id);
const plan = () => store().scene.planDocuments?.[0];

beforeEach(() => store().loadScene(linkedDisplay()));
// The handler outlives a test, so a stub left in place would answer questions in the next one.
afterEach(() => setYesNoCancelHandler(null));

test("deleting a display asks once about its device, and takes along what stands for it", async () => {
  const ask = answer("no");
  store().select("a");
  await expect(store().deleteSelection()).resolves.toBe(true);
  expect(ask.mock.calls).toEqual([["Delete schematic item as well?"]]);

  const { scene } = store();
  expect(ids(scene.components)).toEqual(["b", "g"]);
  // The mount loses what it was placed by and gets a place of its own. Its front was at the
  // display's back, y 2 - 4 / 2 = 0, and half its depth of 2 puts its middle at -1; x and z stay,
  // as the offset is 0.
  expect(scene.components[0]?.placement).toEqual(at(10, -1, 60));
  expect(scene.connections).toEqual([]);
  expect(plan()?.components).toEqual([]);
  const [device] = scene.schematic?.devices ?? [];
  expect(device?.id).toBe("D");
  expect(device).not.toHaveProperty("elevationComponentId");
  expect(device).not.toHaveProperty("planComponentId");
  const [elevation] = scene.wallElevations ?? [];
  // `toBe` asks for the same array: the root, the elevation and its version have to share one
  // list, or an edit of one would miss the others.
  expect(elevation?.components).toBe(scene.components);
  expect(elevation?.versions[0]?.components).toBe(scene.components);

  store().undo();
  expect(ids(store().scene.components)).toEqual(["a", "b", "g"]);
  expect(ids(plan()?.components)).toEqual(["p1"]);
  // One undo empties the history, so the display and its plan copy went in a single step.
  expect(store().past).toEqual([]);
});

// Each row gives the reply, the devices left after it and whether the display stays. Cancel has to
// leave both.
test.each([
  ["yes" as const, [], false],
  ["cancel" as const, ["D"], true],
])("the answer %s", async (reply, devices, staysPlaced) => {
  answer(reply);
  store().select("a");
  await store().deleteSelection();
  expect(ids(store().scene.schematic?.devices)).toEqual(devices);
  expect(store().scene.components.some(({ id }) => id === "a")).toBe(staysPlaced);
});

test.each(["elevationComponentId", "planComponentId"] as const)(
  "deleting its copy on the plan asks the same, also when the device lacks its %s",
  async (lackingLink) => {
    const scene = linkedDisplay();
    // One link is taken away at a time. Without `elevationComponentId` the device still names `p1`
    // itself; without `planComponentId` the way leads from `p1` to `a`, which names it as its plan
    // item, and from there to the device.
    delete scene.schematic?.devices[0]?.[lackingLink];
    store().loadScene(scene);
    const ask = answer("yes");
    store().setActiveView("plan");
    store().select("p1");
    await store().deleteSelection();
    expect(ask.mock.calls).toEqual([["Delete schematic item as well?"]]);
    expect(store().scene.schematic?.devices).toEqual([]);
  },
);

test("a pasted copy is a thing of its own", () => {
  store().select("a");
  expect(store().copySelection()).toBe(true);
  expect(store().pasteClipboard()).toBe(true);
  const copy = store().scene.components.at(-1);
  // The paste shifts the copy by 6 in x and z, from 10 and 60 to 16 and 66, while y keeps it at
  // the same depth on the wall.
  expect(copy?.placement).toEqual(at(16, 2, 66));
  expect(copy).not.toHaveProperty("planComponentId");
  expect(store().selectedIds).toEqual([copy?.id]);
  // A plain true and not a promise: the copy has no device, so nobody is asked.
  expect(store().deleteSelection()).toBe(true);
  expect(ids(store().scene.components)).toEqual(["a", "b", "g"]);
  expect(ids(plan()?.components)).toEqual(["p1"]);
});

test("what is deleted in the copy of an elevation stays in the original", () => {
  store().addWallElevation({ name: "Copy", seedFromActive: true });
  // The new elevation is in front now, so this finds the copied display; its id is read from the
  // scene and not assumed to be `a`.
  const display = store().scene.components.find(({ kind }) => kind === "display");
  store().select(display?.id ?? "");
  expect(store().deleteSelection()).toBe(true);
  const [first, copy] = store().scene.wallElevations ?? [];
  expect(ids(first?.components)).toEqual(["a", "b", "g"]);
  expect(ids(first?.connections)).toEqual(["c"]);
  expect(copy?.components).toHaveLength(2);
  expect(copy?.connections).toEqual([]);
  expect(ids(plan()?.components)).toEqual(["p1"]);
});

test("a device asks about its component, and goes alone on No", async () => {
  const ask = answer("no");
  store().setActiveView("schematic");
  store().selectSchematic("D");
  await store().deleteSelection();
  expect(ask.mock.calls).toEqual([["Delete all instances?"]]);
  expect(store().scene.schematic?.devices).toEqual([]);
  expect(ids(store().scene.components)).toContain("a");
});

// One device and several take different paths through the deletion, and both are to ask once.
test.each([1, 2])("%i devices that stand on a plan alone leave it on Yes", async (count) => {
  const devices = ["D", "E"].slice(0, count).map((id) => ({
    ...roleDevice(id, "speaker"),
    planComponentId: `on-plan-${id}`,
  }));
  const scene = sceneWithDevices(...devices);
  // Both items are on the plan whatever the count, so with one device `on-plan-E` has to remain:
  // `slice(1)` leaves just that, `slice(2)` nothing.
  for (const id of ["D", "E"]) {
    const item = { id: `on-plan-${id}`, kind: "generic", size, placement: at(0, 0, 60) } as const;
    scene.planDocuments?.[0]?.components.push(item);
  }
  store().loadScene(scene);
  const ask = answer("yes");
  store().setActiveView("schematic");
  store().selectSchematicDevices(devices.map(({ id }) => id));
  await store().deleteSelection();
  expect(ask.mock.calls).toEqual([["Delete all instances?"]]);
  expect(store().scene.schematic?.devices).toEqual([]);
  expect(ids(plan()?.components)).toEqual(["on-plan-D", "on-plan-E"].slice(count));

  store().undo();
  expect(ids(plan()?.components)).toEqual(["on-plan-D", "on-plan-E"]);
});

test("a marker of another plan is not deleted from here", () => {
  store().newProject();
  const [first = ""] = store().scene.planDocuments?.map(({ id }) => id) ?? [];
  const place = {
    viewKind: "elevation",
    center: { x: 0, y: 0 },
    bearingDeg: 0,
    width: 90,
  } as const;
  store().placePlanWallTag({ planDocumentId: first, ...place });
  // The new plan comes to the front, so the marker placed on the first is no longer shown and does
  // not count as selected.
  store().setActivePlanDocumentId(store().addPlanDocument("Level 2"));
  expect(store().deleteSelection()).toBe(false);
});

test("who deletes a marker hears which sheets would lose its drawing", async () => {
  store().newProject();
  const [planDocumentId = ""] = ids(store().scene.planDocuments) ?? [];
  const wall = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0, width: 90 } as const;
  const { tagId, wallElevationId } = store().placePlanWallTag({ planDocumentId, ...wall });
  store().addSheetViewport("elevation", { documentId: wallElevationId });
  store().addSheetPageVersion(store().scene.sheet?.pages[0]?.id ?? "");
  // Cancel keeps the marker and its drawing for the second round.
  const ask = vi.fn(async () => "cancel");
  setChoiceHandler(ask);
  const deleteMarker = () => {
    store().setActiveView("plan");
    store().selectPlanWallTag(tagId);
    return store().deleteSelection();
  };
  await deleteMarker();
  const loss = expect.stringContaining(
    "It leaves an empty frame on AV100. Older versions of AV100 will have an empty frame.",
  );
  expect(ask).toHaveBeenLastCalledWith(expect.objectContaining({ message: loss }));

  // A second marker for the same drawing means that deleting one leaves the sheets as they are, so
  // the warning has to be gone.
  store().placePlanWallTag({ planDocumentId, wallElevationId, ...wall });
  await deleteMarker();
  expect(ask).not.toHaveBeenLastCalledWith(expect.objectContaining({ message: loss }));
  // `afterEach` resets the other handler, not this one.
  setChoiceHandler(null);
});

test("a rack deleted on the plan takes its panels along, and the user hears so", () => {
  const planDocumentId = plan()?.id ?? "";
  const wall = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
  store().setActiveView("elevation");
  const rackId = store().addComponentFromPart("ma-bgr-2527") ?? "";
  store().addComponentFromPart("blank-ru");
  store().placePlanWallTag({ planDocumentId, ...wall, width: 240 });
  store().setActiveView("plan");
  store().select(`plan-from-${rackId}`);
  store().deleteSelection();
  // The prefix covers the rack and the items in it, which are of kind `rackItem`.
  expect(store().scene.components.filter(({ kind }) => kind.startsWith("rack"))).toEqual([]);
  expect(store().userMessage).toMatch(/^What stood in the rack was deleted too/);
});

test("a room that is deleted on one plan with its markers stays on the others, and on its wall", () => {
  store().newProject();
  const { wallElevationId } = markWall();
  store().setActiveView("elevation");
  const display = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().setActiveView("plan");
  store().addPlanDocument("Ceiling");
  const [floor, ceiling] = store().scene.planDocuments?.map(({ id }) => id) ?? [];
  const { tagId } = markWall({ wallElevationId, planDocumentId: ceiling });
  const itemsOn = (id = "") =>
    store().scene.planDocuments?.find((one) => one.id === id)?.components.length;
  store().selectMany([...(ids(store().scene.planDocuments?.[1]?.components) ?? []), tagId]);
  store().deleteSelection();
  expect([itemsOn(floor), itemsOn(ceiling)]).toEqual([1, 0]);
  expect(store().scene.wallElevations?.[0]?.components.map(({ id }) => id)).toEqual([display]);
});

test("one of several equal rooms is deleted alone if its marker is selected, too; else the user hears of the others", () => {
  store().newProject();
  const { wallElevationId } = markWall();
  // A second marker of the same elevation on the same plan makes two equal rooms, each with the
  // display.
  markWall({ wallElevationId, center: { x: 400, y: 0 } });
  store().setActiveView("elevation");
  const display = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().setActiveView("plan");
  const [one = "", other = ""] = ids(plan()?.components) ?? [];
  const markers = () => ids(plan()?.wallTags) ?? [];
  expect(other).not.toBe("");

  // With its marker selected, too, the second room goes alone: one item and one marker stay, the
  // display stays on the wall, and there is no message since no other room lost anything.
  store().selectMany([other, markers()[1] ?? ""]);
  expect(store().deleteSelection()).toBe(true);
  expect(ids(plan()?.components)).toEqual([one]);
  expect(markers()).toHaveLength(1);
  expect(store().scene.wallElevations?.[0]?.components.map(({ id }) => id)).toEqual([display]);
  expect(store().userMessage).toBeNull();
  store().undo();
  expect([plan()?.components, markers()]).toMatchObject([{ length: 2 }, { length: 2 }]);

  // Without the marker the deletion means the equipment itself, so it goes from both rooms.
  store().select(other);
  store().deleteSelection();
  expect(plan()?.components).toEqual([]);
  expect(store().userMessage).toBe("It was deleted from all equal rooms. Undo brings it back.");
});
