/*
 * Checks that devices on the schematic and their panels in racks stay in step when either side is
 * placed, resized, renamed, copied or removed. A device names its rack in `assignedRackId` and its
 * panel in `elevationComponentId`, while the panel's `rackMount` holds rack, unit and rail slot.
 * `panels()` reads `scene.components`, which is the wall in front, so a panel on another wall has
 * to be looked up under `wallElevations`. Messages, the length of `past` and the identity of the
 * scene tell whether an action was refused.
 */
import { beforeAll, beforeEach, expect, test } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { Id, SceneComponent } from "../../foundations/model/scene";
import { rackPartFor } from "../../library/model/parts/rackCatalogue";
import { assignedRack } from "../../physical/model/racks/projectRacks";
import { newWallplate } from "../../plates/model/plateVersions";
import { editorStore } from "../../store/editorStore";
import { installStoreWiring } from "../../store/storeWiring";
import { commitManufacturerAndPart } from "../commands/typedDeviceTexts";
import { newDeviceCopy } from "../model/devices/deviceCopies";
import { findSchematicDevice } from "../model/devices/deviceLookups";

const store = editorStore.getState;
const device = (id: Id) => findSchematicDevice(store().scene, id);
const panels = () => store().scene.components.filter(({ kind }) => kind === "rackItem");
const offsetOf = (item: SceneComponent | undefined) =>
  item?.placement.type === "relative" ? item.placement.offset : undefined;

/** An empty rack of 25 units, and a processor of half its width that stands on the page twice. */
beforeAll(installStoreWiring);
// The device is one unit high and takes 6 of the 12 rail slots; S2 is a copy of it, so that tests
// can see both follow. Loading the scene leaves the history empty, which the counts of `past` rely
// on.
beforeEach(() => {
  const dsp = { ...roleDevice("S", "dsp"), label: "Main DSP", sizeIn: { w: 9.5, d: 10, h: 1.75 } };
  const narrow = { rackMountable: true, ruCount: 1, rackWidth: "half" } as const;
  const master = { ...dsp, ...narrow };
  const scene = sceneWithDevices(master, newDeviceCopy(master, "S2", { x: 0, y: 300 }));
  const { size, ruCount, rackSeries, id: partId } = rackPartFor("bgr", 25);
  const pos = { x: 0, y: size.d / 2, z: size.h / 2 };
  const placement = { type: "absolute", pos } as const;
  scene.components.push({ id: "rack", kind: "rack", partId, ruCount, rackSeries, size, placement });
  store().loadScene(scene);
});

test("a device takes over the panel that a copied rack already has for it", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 5, railSlot: 0 });
  store().setActiveView("elevation");
  store().select("rack");
  store().copySelection();
  store().pasteClipboard();
  const [rackCopy = ""] = store().selectedIds;
  store().setActiveView("schematic");
  store().selectSchematic("S");
  store().copySelection();
  store().pasteClipboard();
  const [deviceCopy = ""] = store().selectedSchematicIds;

  // No place is given, so the panel that came along in RU 5 of the copied rack is taken over:
  // there are still two panels, not three. The next placement then moves this panel and leaves the
  // first rack alone.
  expect(store().placeSchematicDeviceInRack(deviceCopy, rackCopy)).toBe(true);
  const [, panel] = panels();
  expect(panels()).toHaveLength(2);
  expect(panel?.rackMount).toMatchObject({ rackId: rackCopy, startRu: 5 });
  expect(device(deviceCopy)?.elevationComponentId).toBe(panel?.id);
  store().placeSchematicDeviceInRack(deviceCopy, rackCopy, { startRu: 8, railSlot: 0 });
  expect(panels().map(({ rackMount }) => rackMount?.startRu)).toEqual([5, 8]);
});

test("a device goes into a rack, changes its size there, and leaves it", () => {
  const place = { startRu: 3, railSlot: 6 };
  expect(store().placeSchematicDeviceInRack("S2", "rack", place)).toBe(true);
  const [panel] = panels();
  expect(panel).toMatchObject({
    size: { w: 9.5, d: 10, h: 1.75 },
    rackMount: { rackId: "rack", startRu: 3, railSlot: 6, railSpan: 6 },
    labelLines: ["Main DSP"],
  });
  // Slots 6 to 11 are one half of the 19 wide rail, so their middle is 4.75 from the rack's. In
  // height the middle of 25 units is RU 13, and RU 3 is 10 units of 1.75 lower: -17.5.
  expect(offsetOf(panel)?.x).toBeCloseTo(4.75);
  expect(offsetOf(panel)?.y).toBeCloseTo(6.88);
  expect(offsetOf(panel)?.z).toBeCloseTo(-17.5);
  for (const id of ["S", "S2"]) {
    expect(device(id)).toMatchObject({ assignedRackId: "rack", elevationComponentId: panel?.id });
  }

  // A number of units set this way means full width, so slot 6 can't stay: the panel starts at
  // slot 0 and spans all 12. It also gets one label line per unit.
  store().setSchematicDeviceRu("S", "2");
  expect(panels()).toMatchObject([
    {
      size: { w: 19, d: 10, h: 3.5 },
      rackMount: { startRu: 3, railSlot: 0, railSpan: 12 },
      labelLines: ["Main DSP", ""],
    },
  ]);
  // RU 3 and 4 together have their middle 9.5 units below RU 13, and 9.5 times 1.75 is 16.625: the
  // lower edge stayed, and the panel grew upward.
  expect(offsetOf(panels()[0])?.z).toBeCloseTo(-16.625);

  // The width of -3 is dropped while the depth is taken. The middle goes from 6.88 to 4.88 because
  // one end holds still: 6.88 + 5 and 4.88 + 7 are both 11.88.
  store().setSchematicDeviceSize("S", { d: 14, w: -3 });
  expect(panels()[0]?.size).toEqual({ w: 19, d: 14, h: 3.5 });
  expect(offsetOf(panels()[0])?.y).toBeCloseTo(4.88);
  // The device keeps its own width and height, and only the new depth is written to it; the
  // panel's 19 and 3.5 come from its units.
  expect(device("S2")?.sizeIn).toEqual({ w: 9.5, d: 14, h: 1.75 });

  // Without units there can be no panel. The fields have to be deleted, not set to undefined, and
  // on the copy as well.
  store().setSchematicDeviceRu("S", "none");
  expect(panels()).toEqual([]);
  expect(store().userMessage).toMatch(/^“.+” is no longer in .+\.$/);
  for (const field of ["assignedRackId", "elevationComponentId", "ruCount"]) {
    expect(device("S2")).not.toHaveProperty(field);
  }
  expect(store().past).toHaveLength(4);
});

test("a device that stood on the wall and the plan is in its rack alone", () => {
  store().placeSchematicOnElevation("S");
  store().beginPlaceSchematicOnPlan("S");
  store().placeSchematicAtPlanPoint(100, 50);
  const drawn = () => {
    const { wallElevations = [], planDocuments = [] } = store().scene;
    return [...wallElevations, ...planDocuments].flatMap(({ components }) =>
      components.map(({ kind }) => kind),
    );
  };
  // The rack and the box on the wall come first, then the box on the plan. Once the device is in
  // the rack both boxes must be gone, or it would be drawn more than once.
  expect(drawn()).toEqual(["rack", "generic", "generic"]);
  store().placeSchematicDeviceInRack("S", "rack");
  expect(drawn()).toEqual(["rack", "rackItem"]);
  expect(device("S")).toMatchObject({ elevationComponentId: panels()[0]?.id });
});

test("a device moves within its rack past its own panel, but into no other", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 0 });
  const { id } = panels()[0] ?? {};
  expect(store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 6 })).toBe(true);
  expect(panels()).toMatchObject([{ id, rackMount: { railSlot: 6 } }]);

  const other = store().addSchematicDevice("legacy:amplifier") ?? "";
  const { past } = store();
  // RU 2 is free, so this refusal isn't for want of room. With one unit the device then needs all
  // 12 slots of RU 1, where S holds 6 to 11. The last call names a device where a rack is needed.
  expect(store().placeSchematicDeviceInRack(other, "rack", { startRu: 2, railSlot: 0 })).toBe(
    false,
  );
  store().setSchematicDeviceRu(other, "1");
  expect(store().placeSchematicDeviceInRack(other, "rack", { startRu: 1, railSlot: 0 })).toBe(
    false,
  );
  expect(store().placeSchematicDeviceInRack(other, "S", { startRu: 1, railSlot: 0 })).toBe(false);
  expect(store().past).toHaveLength(past.length + 1);
});

test("a panel goes to a rack on another wall with the text that was typed on it", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 0 });
  const id = panels()[0]?.id ?? "";
  store().setRackItemLabelLine(id, 0, "STAGE LEFT");
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 2, railSlot: 0 });
  const [rack] = store().scene.components;
  store().addWallElevation({ name: "Back wall" });
  // The new wall is in front now, so pushing onto `components` puts a second rack on the back
  // wall. The change is made to a clone and loaded, as the store's own state must not be edited in
  // place.
  const scene = structuredClone(store().scene);
  if (rack) scene.components.push({ ...rack, id: "back" });
  store().loadScene(scene);

  store().placeSchematicDeviceInRack("S", "back", { startRu: 9, railSlot: 0 });
  expect(panels()).toMatchObject([{ id, labelLines: ["STAGE LEFT"] }]);
  expect(device("S")).toMatchObject({ assignedRackId: "back", elevationComponentId: id });
  const front = store().scene.wallElevations?.[0];
  expect(front?.components.map(({ id }) => id)).toEqual(["rack"]);
  // The version in work and its wall share one array. An edit on a wall that isn't in front has to
  // keep it so, or the two would drift apart.
  expect(front?.versions[0]?.components).toBe(front?.components);
});

test("a device goes into a rack of a wall that is not in front", () => {
  store().addWallElevation({ name: "Back wall" });
  expect(store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 0 })).toBe(true);
  expect(panels()).toEqual([]);
  const front = store().scene.wallElevations?.[0];
  expect(front?.components.map(({ id }) => id)).toEqual([
    "rack",
    device("S")?.elevationComponentId,
  ]);
  expect(front?.versions[0]?.components).toBe(front?.components);
  expect(assignedRack(device("S") ?? roleDevice("S", "dsp"), store().scene)?.id).toBe("rack");
});

test("a device finds no full row in a full rack, and hears how much is missing", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 0 });
  store().setActiveView("elevation");
  // A half blank beside S and 24 full ones fill all 25 units. A full row for S would need its
  // neighbor's half, so one unit is missing and the device keeps its half width.
  for (const partId of ["blank-ru-half", ...Array.from({ length: 24 }, () => "blank-ru")]) {
    store().select("rack");
    store().addComponentFromPart(partId);
  }
  store().setSchematicDeviceRu("S", "1");
  expect(store().userMessage).toMatch(/: 1 RU is missing\.$/);
  expect(device("S")?.rackWidth).toBe("half");
});

test("a device that has grown past its neighbor in the rack tells where it is now", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 1, railSlot: 0 });
  store().setActiveView("elevation");
  store().select("rack");
  store().addComponentFromPart("blank-ru");
  store().clearUserMessage();
  // The blank sits in RU 2, right above S. Two units from RU 1 would overlap it, so S goes on to
  // RU 3 and the blank stays.
  store().setSchematicDeviceRu("S", "2");
  expect(panels().map(({ rackMount }) => rackMount?.startRu)).toEqual([3, 2]);
  expect(store().userMessage).toBe("“Main DSP” had no room at RU 1, and begins at RU 3 now.");
});

test("a device whose rack was deleted changes its size where it hangs, beside another rack", () => {
  store().placeSchematicDeviceInRack("S", "rack", { startRu: 4, railSlot: 0 });
  const beside = structuredClone(store().scene);
  for (const rack of beside.components.filter(({ id }) => id === "rack")) {
    const pos = { x: 60, y: rack.size.d / 2, z: rack.size.h / 2 };
    beside.components.push({ ...rack, id: "beside", placement: { type: "absolute", pos } });
  }
  store().loadScene(beside);
  store().setActiveView("elevation");
  store().removeComponent("rack");
  // The panel has lost its rack, and the resize must not hang it into the one beside it: it gets
  // its new size and still has no `rackMount`.
  store().setSchematicDeviceRu("S", "2");
  expect(panels()[0]).toMatchObject({ ruCount: 2, size: { w: 19, h: 3.5 } });
  expect(panels()[0]?.rackMount).toBeUndefined();
});

test("a device whose panel was moved into another rack stays there when the first one goes", () => {
  store().placeSchematicDeviceInRack("S", "rack");
  const scene = structuredClone(store().scene);
  const panel = scene.components.find(({ kind }) => kind === "rackItem");
  for (const rack of scene.components.filter(({ id }) => id === "rack")) {
    scene.components.push({ ...rack, id: "other" });
  }
  // In this clone the two sides disagree: the panel sits in "other", while the device was assigned
  // to "rack". Removing "rack" must go by the panel, so the device ends up with "other" instead of
  // with no rack.
  if (panel?.rackMount) panel.rackMount.rackId = "other";
  store().loadScene(scene);
  store().removeComponent("rack");
  expect(device("S")).toMatchObject({ assignedRackId: "other" });
  store().removeComponent("other");
  expect(device("S")).not.toHaveProperty("assignedRackId");
});

test("a rack panel goes into a rack under the name of its plate; other plates don't", () => {
  const scene = structuredClone(store().scene);
  scene.wallplates = [
    { ...newWallplate("panel", "Patch"), plateType: "2-ru" },
    newWallplate("wall", "Wall"),
  ];
  store().loadScene(scene);
  const [panel, wall] = ["panel", "wall"].map((id) => store().placeWallplate(id));
  const place = { startRu: 5, railSlot: 0 };
  expect(store().placeSchematicDeviceInRack(wall ?? "", "rack", place)).toBe(false);
  expect(store().placeSchematicDeviceInRack(panel ?? "", "rack", place)).toBe(true);
  expect(panels()).toMatchObject([{ ruCount: 2, labelLines: ["Patch", ""] }]);

  // Another size of the plate is one of its panel; another version is only looked at.
  store().addWallplateVersion("panel");
  store().setWallplateType("panel", "3-ru");
  expect(panels()).toMatchObject([{ ruCount: 3, rackMount: { startRu: 5 }, size: { h: 5.25 } }]);
  // The first version has 2 units, yet looking at it leaves the panel at the 3 of the newest. The
  // 4 units set below go to the newest version too, though the first one is shown.
  store().setWallplateVersion("panel", store().scene.wallplates?.[0]?.versions[0]?.id ?? "");
  expect(panels()).toMatchObject([{ ruCount: 3 }]);

  // What is resized in the rack is the plate itself.
  store().setRackItemRuCount(panels()[0]?.id ?? "", 4);
  const [plate] = store().scene.wallplates ?? [];
  expect(plate?.versions.map(({ plateType }) => plateType)).toEqual(["2-ru", "4-ru"]);
  store().setWallplateType("panel", "2-gang");
  expect(panels()).toEqual([]);
  expect(device(panel ?? "")).not.toHaveProperty("assignedRackId");
  expect(store().userMessage).toBe("“Patch” has left its rack: it is no rack panel now.");
});

test("a plate and its panel have one name, also with an older version of the elevation", () => {
  const scene = structuredClone(store().scene);
  scene.wallplates = [{ ...newWallplate("plate", "Patch"), plateType: "2-ru" }];
  store().loadScene(scene);
  const [block = "", other = ""] = [1, 2].map(() => store().placeWallplate("plate"));
  store().placeSchematicDeviceInRack(block, "rack", { startRu: 5, railSlot: 0 });
  // Both blocks draw the same plate, but only the first has a panel. The five places that hold the
  // name must agree, whether it was changed on the panel or on the plate.
  const names = () => [
    store().scene.wallplates?.[0]?.name,
    ...[block, other].map((id) => device(id)?.label),
    panels()[0]?.model,
    panels()[0]?.labelLines?.[0],
  ];
  store().setActiveView("elevation");
  store().updateComponent(panels()[0]?.id ?? "", { model: "PP-48" });
  expect(names()).toEqual(Array(5).fill("PP-48"));

  const first = store().scene.wallElevations?.[0]?.currentVersionId ?? "";
  store().addElevationVersion();
  store().renameWallplate("plate", "Stage");
  // This elevation version dates from before the rename. A new version made from it has to take
  // the plate's present name, and without a message to the user.
  store().setElevationVersion(store().scene.activeWallElevationId ?? "", first);
  store().addElevationVersion();
  expect(names()).toEqual(Array(5).fill("Stage"));
  expect(store().userMessage).toBeNull();
});

test("a plate's block that is back with an older schematic has a panel of the plate's size", () => {
  const scene = structuredClone(store().scene);
  scene.wallplates = [{ ...newWallplate("plate", "Patch"), plateType: "3-ru" }];
  store().loadScene(scene);
  const block = store().placeWallplate("plate");
  store().placeSchematicDeviceInRack(block, "rack", { startRu: 5, railSlot: 0 });
  expect(panels()).toMatchObject([{ ruCount: 3 }]);
  const first = store().scene.schematic?.currentVersionId ?? "";
  // The first schematic version keeps the block. In the new one it is removed while its panel
  // stays in the rack, and with no block in work the change to 1 unit doesn't reach that panel.
  store().addSchematicVersion();
  store().removeSchematicDevice(block);
  store().setWallplateType("plate", "1-ru");
  expect(panels()).toMatchObject([{ ruCount: 3 }]);
  store().setSchematicVersion(first);
  // The new version is made from the first, so the block is in work again and its panel takes the
  // single unit that the plate has by now.
  store().addSchematicVersion();
  expect(panels()).toMatchObject([{ ruCount: 1 }]);
});

test("a panel has the size of its plate's older version once that is in work, if the rack has room", () => {
  const scene = structuredClone(store().scene);
  scene.wallplates = [{ ...newWallplate("plate", "Patch"), plateType: "3-ru" }];
  store().loadScene(scene);
  const panel = store().placeWallplate("plate");
  store().placeSchematicDeviceInRack(panel, "rack", { startRu: 5, railSlot: 0 });
  const versions = () => store().scene.wallplates?.[0]?.versions ?? [];
  store().addWallplateVersion("plate");
  store().setWallplateType("plate", "1-ru");
  // Looking at the version with 3 units changes nothing in the rack. A new version made from it
  // does: the panel grows again and still begins at RU 5.
  store().setWallplateVersion("plate", versions()[0]?.id ?? "");
  expect(panels()).toMatchObject([{ ruCount: 1 }]);
  store().addWallplateVersion("plate");
  expect(panels()).toMatchObject([{ ruCount: 3, rackMount: { startRu: 5 } }]);
  store().undo();
  expect(panels()).toMatchObject([{ ruCount: 1 }]);

  const rack = store().scene.components.find(({ id }) => id === "rack");
  for (let ru = rack?.ruCount ?? 0; ru > 0; ru -= 1) {
    if (ru === 5) continue;
    const device = store().addBlankSchematicDevice();
    store().setSchematicDeviceRu(device, "1");
    store().placeSchematicDeviceInRack(device, "rack", { startRu: ru, railSlot: 0 });
  }
  const full = store().scene;
  // Both calls would put 3 units in work: a copy of the first version, or that version itself once
  // the newest is removed. With every other row filled the panel has just RU 5, so 2 are missing,
  // and the scene must stay the same object.
  expect(store().addWallplateVersion("plate")).toBeNull();
  store().removeWallplateVersion("plate", versions()[1]?.id ?? "");
  expect(store().scene).toBe(full);
  expect(store().userMessage).toMatch(/^The equipment doesn't fit into .*: 2 RU are missing\.$/);
});

test("a device that is named in its rack is called so on its panel too", () => {
  const ids = [store().addBlankSchematicDevice(), store().addBlankSchematicDevice()];
  for (const id of ids) {
    store().setSchematicDeviceRu(id, "1");
    store().placeSchematicDeviceInRack(id, "rack");
  }
  expect(panels()).toMatchObject([{ labelLines: ["Device"] }, { labelLines: ["Device"] }]);
  // With no manufacturer given, the part number alone becomes the label and reaches the first
  // panel. The second device must keep its own text.
  commitManufacturerAndPart(ids[0] ?? "", { partNumber: "Multiviewer 16" });
  expect(panels()).toMatchObject([
    { labelLines: ["Multiviewer 16"], model: "Multiviewer 16" },
    { labelLines: ["Device"] },
  ]);
});

test("equipment that is dragged from the wall onto a rack is mounted there, if it has room", () => {
  store().placeSchematicOnElevation("S");
  const [, loose] = store().scene.components;
  // Drag and drop stand between `beginChange` and `endChange`, so together they make one undo
  // step, or none when the drop is refused.
  const dragOntoRack = () => {
    store().beginChange();
    store().dragBy(loose?.id ?? "", { view: "elevation", du: -5, dv: 20 });
    store().mountDroppedEquipment([loose?.id ?? ""]);
    store().endChange();
  };
  const { past } = store();
  dragOntoRack();
  const [panel] = panels();
  expect(store().scene.components).toHaveLength(2);
  expect(panel?.rackMount).toMatchObject({ rackId: "rack", startRu: 12, railSlot: 0, railSpan: 6 });
  expect(device("S2")).toMatchObject({ assignedRackId: "rack", elevationComponentId: panel?.id });
  expect(store().past).toHaveLength(past.length + 1);

  store().undo();
  // The rack now has 19 units, filled by 19 blanks. The refused drop has to take the drag back as
  // well, which the identical scene object shows.
  store().setRackConfig("rack", 19);
  for (let i = 0; i < 19; i++) store().addComponentFromPart("blank-ru");
  const { scene } = store();
  dragOntoRack();
  expect(store().scene).toBe(scene);
  expect(store().userMessage).toBe("No free rail space in the selected rack.");
});

test("several that are dragged onto a rack are mounted together, but not with one that stays beside it", () => {
  const amplifier = store().addSchematicDevice("lea-connect-354") ?? "";
  for (const id of ["S", amplifier]) store().placeSchematicOnElevation(id);
  const ids = store()
    .scene.components.slice(1)
    .map(({ id }) => id);
  // Each piece is set at its distance from x 0, the middle of the rack, and then all are dragged
  // by -100. From 200 the second ends at 100, beside the rack, so neither is mounted; from 100
  // both end on it.
  const dragOntoRack = (...distances: number[]) => {
    for (const [i, x] of distances.entries()) {
      store().updatePlacement(ids[i] ?? "", { type: "absolute", pos: { x, y: 5, z: 20 + 10 * i } });
    }
    store().beginChange();
    store().dragByMany(ids, { view: "elevation", du: -100, dv: 0 });
    store().mountDroppedEquipment(ids);
    store().endChange();
  };
  dragOntoRack(100, 200);
  expect(panels()).toEqual([]);
  dragOntoRack(100, 100);
  expect(store().selectedIds).toEqual(panels().map(({ id }) => id));
  expect(["S", amplifier].map((id) => device(id)?.assignedRackId)).toEqual(["rack", "rack"]);
});

test("a rack that stands on the schematic too keeps the size of its model, and goes into no rack", () => {
  const scene = structuredClone(store().scene);
  // The device is now drawn on the wall by the rack itself. New units, a new size or a place in a
  // rack must leave the scene as it is, or the rack would take on a device's measures or end up
  // inside itself.
  Object.assign(findSchematicDevice(scene, "S") ?? {}, { elevationComponentId: "rack" });
  store().loadScene(scene);
  const { scene: loaded } = store();
  store().setSchematicDeviceRu("S", "2");
  store().setSchematicDeviceSize("S", { w: 30 });
  store().placeSchematicDeviceInRack("S", "rack");
  expect(store().scene).toBe(loaded);
});
