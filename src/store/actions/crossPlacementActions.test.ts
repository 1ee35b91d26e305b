/*
 * Drives the editor store through actions that carry equipment between the schematic, plans and
 * wall elevations, then reads the scene, user message, selection and undo history back. The
 * central rule under test is that one piece of equipment keeps one identity: placing it again
 * finds, moves or links what exists instead of adding a duplicate. The tests share a single global
 * store, so a setup step starts a new project before each one and leaves one blank device on the
 * schematic. Placing on a plan takes two calls, a begin that names the device and a click that
 * gives the point, while elevations and the schematic take one. Later tests cover copied rooms,
 * racks and wall tags, where equal items have to be paired up.
 */
import { beforeEach, expect, test } from "vitest";
import { place } from "../../../tests/fixtures/markedWalls";
import { builtInProducts } from "../../library/model/products";
import { refIdsOnPages } from "../../schematic/model/devices/deviceLabels";
import { editorStore } from "../editorStore";
import { devicePlaces } from "../model/drawingPlaces";

/**
 * Kept as a function, not a value: getState returns the state of the moment, so a result held
 * across an action would show the scene from before it. The helpers below call it afresh for the
 * same reason.
 */
const store = editorStore.getState;
const plans = () => store().scene.planDocuments ?? [];
const elevations = () => store().scene.wallElevations ?? [];
/**
 * This is the first device of the current schematic. After the setup step that is the codec, until
 * a test starts another project.
 */
const device = () => store().scene.schematic?.devices[0];

let deviceId: string;
// The blank device made here stays in front of whatever a test adds. That is why later tests skip
// index 0, filter out the product "blank" or read the last device.
beforeEach(() => {
  store().newProject("Hall");
  deviceId = store().addBlankSchematicDevice();
  store().updateSchematicDevice(deviceId, { label: "Codec" });
});

test("a device is placed on the plan that was asked for, though another was on screen", () => {
  const second = store().addPlanDocument("Plan 2");
  // Puts the first plan on screen so that the target, the second plan, differs from the active
  // one. Without this the test could pass by using whichever plan is active.
  store().setActivePlanDocumentId(plans()[0]?.id ?? "");
  store().beginPlaceSchematicOnPlan(deviceId, second);
  expect(store().userMessage).toBe("Click on the Plan page to place the device.");
  expect(store().scene.view).toMatchObject({ panes: ["plan"], panePages: [{ plan: second }] });

  // Taken after the placement has begun, so the length check at the end proves that the click adds
  // exactly one undo step and that selecting the wall tag adds none.
  const { past } = store();
  // Selects a tag first to show that a finished placement clears it: the new component becomes the
  // selection and the tag id goes back to null.
  store().selectPlanWallTag("tag");
  store().placeSchematicAtPlanPoint(100, 50);
  expect(plans()[0]?.components).toEqual([]);
  expect(plans()[1]?.components).toMatchObject([
    {
      id: `elev-${deviceId}`,
      kind: "generic",
      size: { w: 17, d: 10, h: 2 },
      placement: { type: "absolute", pos: { x: 100, y: 50, z: 3 } },
    },
  ]);
  expect(device()?.planComponentId).toBe(`elev-${deviceId}`);
  expect(store()).toMatchObject({
    userMessage: 'Placed "Codec" on the plan.',
    selectedIds: [`elev-${deviceId}`],
    selectedPlanWallTagId: null,
    pendingPlaceSchematicId: null,
    pendingPlaceComponentId: null,
  });
  expect(store().past).toHaveLength(past.length + 1);
});

test("a device that waits for its place lands on the plan that the user has turned to", () => {
  const ceiling = store().addPlanDocument("Ceiling");
  store().beginPlaceSchematicOnPlan(deviceId, plans()[0]?.id);
  // Turning the page between begin and click changes the target. The device was begun for the
  // first plan, yet the counts come out as 0 and 1 because the click lands on the page now shown.
  store().setPanePage(0, ceiling);
  store().placeSchematicAtPlanPoint(100, 50);
  expect(plans().map(({ components }) => components.length)).toEqual([0, 1]);
  expect(store().scene.activePlanDocumentId).toBe(ceiling);
});

test("a device that is on a plan moves to the other plan instead of standing on both", () => {
  store().beginPlaceSchematicOnPlan(deviceId);
  store().placeSchematicAtPlanPoint(100, 50);
  // Gives the component a conduit end on the first plan. Moving the device to the second plan
  // leaves that end without a place, which the message has to tell the user.
  store().addStubToPoint(`elev-${deviceId}`, { view: "plan", u: 100, v: 90 });
  const second = store().addPlanDocument("Plan 2");
  store().beginPlaceSchematicOnPlan(deviceId, second);
  store().placeSchematicAtPlanPoint(7, 8);
  expect(store().userMessage).toMatch("on the plan. The conduit from Codec lost its place");
  expect(plans().map(({ components }) => components.length)).toEqual([0, 1]);
  const [moved] = plans()[1]?.components ?? [];
  // The position is the new click at 7, 8, with the height of 3 that a first placement also gets,
  // so nothing of the old point at 100, 50 remains.
  expect(moved?.placement).toEqual({ type: "absolute", pos: { x: 7, y: 8, z: 3 } });
});

test("a plan on which a wall marker shows the device gets no second one", () => {
  const [first = ""] = plans().map(({ id }) => id);
  // Order matters here. The device goes onto Plan 2 and then the elevation, so the wall tag placed
  // afterwards on the first plan has something to show there. The counts are then 1 and 1, and the
  // last click must leave them so.
  store().beginPlaceSchematicOnPlan(deviceId, store().addPlanDocument("Plan 2"));
  store().placeSchematicAtPlanPoint(100, 50);
  store().placeSchematicOnElevation(deviceId);
  const wall = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 120 };
  store().placePlanWallTag({ ...wall, planDocumentId: first, viewKind: "elevation" });
  store().beginPlaceSchematicOnPlan(deviceId, first);
  store().placeSchematicAtPlanPoint(30, 8);
  expect(plans().map(({ components }) => components.length)).toEqual([1, 1]);
});

test("a placed device is shown where it is, and moves when another elevation is asked for", () => {
  store().placeSchematicOnElevation(deviceId);
  const componentId = device()?.elevationComponentId ?? "";
  expect(store()).toMatchObject({
    selectedIds: [componentId],
    editorMode: "model",
    userMessage: 'Placed "Codec" on the elevation.',
  });
  const { past } = store();
  // Without a named elevation, a repeated request is a lookup: it adds no undo step, reports where
  // the device is and asks the view to focus on it.
  store().placeSchematicOnElevation(deviceId);
  expect(store().past).toHaveLength(past.length);
  expect(store().userMessage).toBe('"Codec" is already on the elevation.');
  expect(store().viewFocusRequest).toMatchObject({ view: "elevation" });

  const second = store().addWallElevation({ name: "East" });
  // Naming a different elevation turns the same call into a move. The component keeps its id, so
  // references to it stay valid.
  store().placeSchematicOnElevation(deviceId, second);
  const ids = elevations().map(({ components }) => components.map(({ id }) => id));
  expect(ids).toEqual([[], [componentId]]);
  // An elevation also holds its components in its versions. The move has to empty that list too,
  // or the device would still stand in the old elevation's version.
  expect(elevations()[0]?.versions[0]?.components).toEqual([]);
  expect(store().scene.activeWallElevationId).toBe(second);
});

test("a component gets a device on the schematic once", () => {
  const componentId = store().addBlankComponent();
  store().placeComponentOnSchematic(componentId);
  // The codec has no elevation component at this point, so the first device with such a link is
  // the one just made.
  const placed = store().scene.schematic?.devices.find((d) => d.elevationComponentId);
  // Below the codec, which has the usual place.
  expect(placed).toMatchObject({ elevationComponentId: componentId, position: { x: 42, y: 182 } });
  expect(store()).toMatchObject({ selectedSchematicId: placed?.id, editorMode: "schematic" });
  const { past } = store();
  // The second call finds the linked device and changes nothing that could be undone.
  store().placeComponentOnSchematic(componentId);
  expect(store().past).toHaveLength(past.length);
});

/**
 * Adds a switcher and a display to the current schematic page and links them, with the display at
 * the "to" end. Called once per page below, it gives both pages a cable and a display that compete
 * for the same numbers.
 */
const wiredDisplay = () => {
  const [from = "", to = ""] = ["switcher", "display"].map(
    (role) => store().addSchematicDevice(`legacy:${role}`) ?? "",
  );
  const link = store().linkSchematicDevices(from, to) ?? "";
  return { display: to, link };
};

test("what comes to another page leaves the names there alone, and says which cable was renumbered", () => {
  const moved = wiredDisplay();
  store().updateSchematicDevice(moved.display, { refId: "TV-1" });
  store().placeSchematicOnElevation(moved.display);
  const page = store().addSchematicDocument();
  // Numbering per page lets V-001 exist on both pages. The clash arises once a cable from the
  // first page reaches the second.
  store().setCableNumberScope("page");
  const present = wiredDisplay();
  store().setSchematicLinkCableId(present.link, "V-001");
  const spare = store().addSchematicDevice("legacy:display") ?? "";
  const numbers = () =>
    store().scene.schematicDocuments?.map(({ links }) => links.map(({ cableId }) => cableId));
  const renumbered = /V-001 is V-002 here: another cable has its number\.$/;

  const target = { deviceId: spare, portId: `${spare}-p1` };
  // Rewiring the far end to the spare display makes the cable span two pages, and it is then
  // listed on both. V-001 is taken on the second page, so the arriving cable becomes V-002 in both
  // lists while the resident one keeps its number.
  expect(store().rewireSchematicLinkEnd(moved.link, { end: "to", target })).toBe(true);
  expect(store().userMessage).toMatch(renumbered);
  expect(numbers()).toEqual([["V-002"], ["V-001", "V-002"]]);
  // Returns to the state before the rewiring, so that moving the display itself is tested from the
  // same start and must give the same numbers.
  store().undo();

  store().placeComponentOnSchematic(`elev-${moved.display}`, page);
  expect(store().userMessage).toMatch(renumbered);
  expect(numbers()).toEqual([["V-002"], ["V-001", "V-002"]]);
  const refIds = refIdsOnPages(store().scene.schematicDocuments ?? []);
  // The residents come first in this list. The arriving display had been named TV-1, but that name
  // is in use on this page, so it takes TV-3 after the spare's TV-2.
  const names = [present.display, spare, moved.display].map((id) => refIds.get(id));
  expect(names).toEqual(["TV-1", "TV-2", "TV-3"]);
});

test.each([
  ["generic-75", "display"],
  ["aurora-rxt-8wm-g3", "touchpanel"],
  ["", "source"],
])("without a product, a component is on the schematic what it is: %s", (partId, role) => {
  store().setActiveView("elevation");
  const id = partId ? (store().addComponentFromPart(partId) ?? "") : store().addBlankComponent();
  store().placeComponentOnSchematic(id);
  const placed = store().scene.schematic?.devices.at(-1);
  // The role still comes from the component, but the ports stay empty: with no product behind it,
  // there are no jacks to take over.
  expect(placed).toMatchObject({ productId: "blank", role, ports: [] });
});

test("equipment in a rack comes to the schematic with its jacks, and says where it stands", () => {
  const assignedRackId = store().addComponentFromPart("ma-bgr-series");
  // The point lies over the rack, so the part is mounted in it instead of standing on the wall.
  // The assigned rack id expected below depends on that.
  const overRack = { view: "elevation", u: 0, v: 20 } as const;
  const elevationComponentId = store().addComponentFromPartAt("qsys-core-8-flex", overRack) ?? "";
  store().placeComponentOnSchematic(elevationComponentId);
  const placed = store().scene.schematic?.devices.at(-1);
  const place = { elevationComponentId, assignedRackId, ruCount: 1, rackWidth: "half" };
  expect(placed).toMatchObject({ productId: "qsys-core-8-flex", ...place });
  expect(placed?.ports).not.toHaveLength(0);
});

test("equipment of a rack from another project comes to the schematic with its jacks too", () => {
  const rack = store().addComponentFromPart("ma-bgr-series") ?? "";
  const original = store().addSchematicDevice("crown-cdi-1000") ?? "";
  store().placeSchematicDeviceInRack(original, rack);
  store().setActiveView("elevation");
  store().select(rack);
  store().copySelection();
  // The clipboard is read before the new project starts and put back after it, so the paste works
  // on the old project's rack whatever the reset does to it. The original schematic device is gone
  // by then, so product and label have to come from what was copied.
  const { workspaceClipboard } = store();
  store().newProject("Next hall");
  editorStore.setState({ workspaceClipboard });
  store().setActiveView("elevation");
  store().pasteClipboard();
  store().placeComponentOnSchematic(store().scene.components.at(-1)?.id ?? "");
  // The second project was started inside the test, without the setup step's codec, so the first
  // device is the one that came from the rack.
  expect(device()).toMatchObject({ productId: "crown-cdi-1000", label: "Crown CDi 1000" });
  expect(device()?.ports).not.toHaveLength(0);
});

// Copies a wall and its schematic page separately, then joins the two copies from either side: by
// placing the copied devices or by placing the copied components. Both ways must link existing
// pairs and create nothing.
test.each(["devices", "components"])(
  "a copied room has nothing twice once its %s are placed, if their names tell equal ones apart",
  (placed) => {
    const rack = store().addComponentFromPart("ma-bgr-series") ?? "";
    for (const id of ["samsung-qb65c", "samsung-qb65c", "crown-cdi-1000"]) {
      const device = store().addSchematicDevice(id) ?? "";
      if (id.startsWith("crown")) store().placeSchematicDeviceInRack(device, rack);
      else store().placeSchematicOnElevation(device);
    }
    const wall = store().addWallElevation({ name: "Room 102", seedFromActive: true });
    const copies = store().scene.components.map(({ id }) => id);
    const [rackCopy = "", ...equipment] = copies;
    // The other way round than on the schematic
    for (const [i, label] of ["TV-2", "TV-1"].entries()) {
      store().updateComponent(equipment[i] ?? "", { label });
    }
    const page = store().addSchematicDocument({ name: "Room 102", seedFromActive: true });
    const devices = () => store().scene.schematic?.devices ?? [];
    const { length } = devices();
    if (placed === "components") {
      for (const id of equipment) store().placeComponentOnSchematic(id, page);
    } else {
      // Skips the copy of the codec, which has no counterpart on the wall. The amplifier goes
      // through the rack action because its counterpart is mounted in the copied rack.
      for (const { id, role } of devices().slice(1)) {
        if (role === "amplifier") store().placeSchematicDeviceInRack(id, rackCopy);
        else store().placeSchematicOnElevation(id, wall);
      }
    }
    expect(store().scene.components.map(({ id }) => id)).toEqual(copies);
    expect(devices()).toHaveLength(length);
    const [first, second, ...others] = equipment;
    const links = devices().flatMap((device) => device.elevationComponentId ?? []);
    // In device order, TV-1 links to the second component and TV-2 to the first, while the
    // amplifier keeps its place. The codec has no link and drops out of the list.
    expect(links).toEqual([second, first, ...others]);
  },
);

test.each([0, 90])(
  "a room copied on the plan has nothing twice there, its wall at %s°",
  (bearingDeg) => {
    const [display = "", speaker = ""] = ["samsung-qb65c", "jbl-control-26ct"].map(
      (id) => store().addSchematicDevice(id) ?? "",
    );
    store().addSchematicDocument({ name: "Room 102", seedFromActive: true });
    // Taken from the new page right after it is seeded, without the codec. These devices have
    // nothing on the plan yet, while the originals are about to be placed there.
    const copies = store().scene.schematic?.devices.slice(1) ?? [];
    store().placeSchematicOnElevation(display);
    store().setActiveView("plan");
    const wall = { planDocumentId: plans()[0]?.id ?? "", center: { x: 0, y: 0 }, width: 120 };
    const { tagId } = store().placePlanWallTag({ ...wall, viewKind: "elevation", bearingDeg });
    store().beginPlaceSchematicOnPlan(speaker);
    store().placeSchematicAtPlanPoint(150, 150);
    // The first round copies what the placement left selected, the speaker. The second selects the
    // wall tag and copies the wall with the display it shows.
    for (const select of [() => {}, () => store().selectPlanWallTag(tagId)]) {
      select();
      store().copySelection();
      store().pasteClipboard();
    }

    const items = plans()[0]?.components;
    for (const { id, productId } of copies) {
      const model = productId === "samsung-qb65c" ? "QB65C" : "Control 26CT";
      // The later of two equal models is the pasted one. Clicking 3 units off it in both
      // directions shows that a near hit is enough to recognise the copy.
      const [x = 0, y = 0] = place(items?.findLast((item) => item.model === model));
      store().beginPlaceSchematicOnPlan(id);
      store().placeSchematicAtPlanPoint(x + 3, y - 3);
      expect(store().userMessage).toMatch("is already on the plan.");
    }
    expect(plans()[0]?.components).toEqual(items);
  },
);

test("copies of what a device has put up come to another page as the same product", () => {
  const rack = store().addComponentFromPart("ma-bgr-series") ?? "";
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(display);
  store().placeSchematicDeviceInRack(store().addSchematicDevice("crown-cdi-1000") ?? "", rack);
  store().addWallElevation({ name: "Room 102", seedFromActive: true });
  // This page is not seeded, so there are no copied devices to pair with. The devices must be
  // built from the components and still carry the right product.
  const page = store().addSchematicDocument({ name: "Room 102" });
  for (const { id, kind } of elevations()[1]?.components ?? []) {
    if (kind !== "rack") store().placeComponentOnSchematic(id, page);
  }
  // The amplifier has to point at the rack copied with it, not at the original. Matching against
  // an array also fixes its length, so exactly two devices may be on this page.
  const assignedRackId = elevations()[1]?.components.find(({ kind }) => kind === "rack")?.id;
  expect(store().scene.schematic?.devices).toMatchObject([
    { productId: "samsung-qb65c", role: "display" },
    { productId: "crown-cdi-1000", label: "Crown CDi 1000", assignedRackId },
  ]);
});

// Either end may start the pairing: the pasted component going to the schematic, or the spare
// device going to the wall. The action is named place here and hides the imported helper of that
// name.
test.each([
  ["schematic", (copy: string) => store().placeComponentOnSchematic(copy)],
  ["elevation", (_copy: string, spare: string) => store().placeSchematicOnElevation(spare)],
])("a copied display and a spare device are one, there is no third on the %s", (drawing, place) => {
  const [first = "", spare = ""] = [1, 2].map(
    () => store().addSchematicDevice("samsung-qb65c") ?? "",
  );
  store().placeSchematicOnElevation(first);
  store().copySelection();
  store().pasteClipboard();
  // Pasting selects the new component, which is how its id is found.
  const copy = store().selectedIds[0] ?? "";
  place(copy, spare);
  expect(store().userMessage).toMatch(`" is already on the ${drawing}.`);
  const devices = store().scene.schematic?.devices.filter(({ productId }) => productId !== "blank");
  expect(devices).toHaveLength(2);
  expect(devices?.[1]).toMatchObject({ id: spare, elevationComponentId: copy });
  expect(store().scene.components).toHaveLength(2);
});

test.each(["jbl-control-26ct", "sennheiser-tcc-2"])(
  "what is made for ceilings hangs right below, whichever way it comes to the wall: %s",
  (id) => {
    store().setCeiling({ height: 120 });
    store().placeSchematicOnElevation(store().addSchematicDevice(id) ?? "");
    store().addComponentFromPartAt(id, { view: "elevation" });
    // The position is the item's centre, so its top is z plus half the height: an item 4 high has
    // to sit at 118 to touch the ceiling at 120. A placement that is not absolute gives null and
    // fails the check.
    const tops = store().scene.components.map(({ placement, size }) =>
      placement.type === "absolute" ? placement.pos.z + size.h / 2 : null,
    );
    expect(tops).toEqual([120, 120]);
  },
);

test("what stands for a product, on a wall or in a rack, names its manufacturer and part", () => {
  const named = { make: "Q-SYS", model: "Core 8 Flex" };
  // Looks the product up by the end of its display name, so the test does not depend on its id.
  const product = builtInProducts.find(({ displayName }) => displayName.endsWith(named.model));
  const [onWall, inRack] = [1, 2].map(() => store().addSchematicDevice(product?.id ?? "") ?? "");
  store().placeSchematicOnElevation(onWall ?? "");
  store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation" });
  const rack = elevations()[0]?.components.at(-1)?.id ?? "";
  store().placeSchematicDeviceInRack(inRack ?? "", rack, { startRu: 1, railSlot: 0 });
  // The order follows the calls: the wall item, the rack, then the mounted item. Both routes must
  // fill in the same make and model.
  expect(elevations()[0]?.components).toMatchObject([named, { kind: "rack" }, named]);
});

test("what a wall tag put onto the plan is the same equipment there, not another", () => {
  store().setActiveView("elevation");
  const onWall = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().placeComponentOnSchematic(onWall);
  const [plan] = plans();
  store().placePlanWallTag({
    ...{ planDocumentId: plan?.id ?? "", viewKind: "elevation", center: { x: 0, y: 0 } },
    ...{ bearingDeg: 0, width: 120 },
  });
  const { scene, past } = store();
  const copy = plans()[0]?.components[0]?.id ?? "";
  // The plan copy has its own id, so it has to be traced back to the wall component before its
  // other places can be found.
  const places = devicePlaces(scene, "plan", { componentId: copy }).map(({ place }) => place);
  expect(places).toEqual(["schematic", "elevation", "section"]);

  // Asking for the copy on the elevation selects the original there. Neither this call nor the
  // next may add an undo step, as the history was read after the tag was placed.
  store().placeComponentOnElevation(copy);
  expect(store().selectedIds).toEqual([onWall]);
  store().placeComponentOnSchematic(copy);
  expect(store().past).toHaveLength(past.length);
});

test.each(["plan", "elevation"])(
  "a display that was put onto the %s first stands once in both drawings, also with a wall tag",
  (first) => {
    const id = store().addSchematicDevice("samsung-qb65c") ?? "";
    if (first === "elevation") store().placeSchematicOnElevation(id);
    store().beginPlaceSchematicOnPlan(id);
    // The point is close to the wall that the tag will mark, whose centre is at 0, 0. The tag has
    // to accept the display already standing there instead of adding one.
    store().placeSchematicAtPlanPoint(10, 2);
    if (first === "plan") store().placeSchematicOnElevation(id);
    store().placePlanWallTag({
      ...{ planDocumentId: plans()[0]?.id ?? "", viewKind: "elevation", center: { x: 0, y: 0 } },
      ...{ bearingDeg: 0, width: 120 },
    });
    const [onPlan = [], onWall = []] = [plans()[0], elevations()[0]].map((drawing) =>
      drawing?.components.map((component) => component.id),
    );
    expect([onPlan.length, onWall.length]).toEqual([1, 1]);
    // A first placement names its component after the device with the prefix "elev-", on a plan as
    // well as on a wall. The second drawing therefore needs a different id, or two components
    // would share one.
    expect(onPlan).not.toEqual(onWall);
  },
);
