/*
 * Edits equipment through the store and checks that a device on the schematic and its components
 * on the elevation and the plan stay alike in model, name, size and rack units. The device holds
 * the ids of both components, so the accessors start from it and look them up wherever they are
 * drawn. They read the store anew on each call and thus show the state after the latest edit.
 * Unless a test begins another project, its first device is a display that stands on all three
 * drawings.
 */
import { beforeEach, expect, test } from "vitest";
import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import type { SchematicDevice } from "../../foundations/model/scene";
import type { LibraryFile } from "../../library/model/libraryFile";
import { findBuiltInProduct } from "../../library/model/products";
import { emptyLibraryState, setLibraryState } from "../../library/services/libraryState";
import { componentDisplayLabel } from "../../physical/model/components/componentLabel";
import { solveScene } from "../../physical/model/solver/solveScene";
import { editorStore } from "../editorStore";
import { devicePlaces } from "./drawingPlaces";

const store = editorStore.getState;
/**
 * The display from beforeEach comes first; devices that a test adds follow it, so they are read
 * from index 1 on or with at(-1).
 */
const device = () => store().scene.schematic?.devices[0];
const onWall = () => findComponentAnywhere(store().scene, device()?.elevationComponentId);
const onPlan = () => findComponentAnywhere(store().scene, device()?.planComponentId);

/** A display on the schematic, on an elevation and on a plan */
beforeEach(() => {
  store().newProject();
  const id = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(id);
  // Placing on a plan takes two calls: this one names the device, the next one gives only the
  // point.
  store().beginPlaceSchematicOnPlan(id);
  store().placeSchematicAtPlanPoint(10, 20);
});

test("another part number on the schematic is drawn in the room, but no name given there is lost", () => {
  const changePart = (partNumber: string) =>
    store().editSchematicSelection({
      devices: { ids: [device()?.id ?? ""], patch: { partNumber } },
    });
  changePart("QB75C");
  // The former label was just make and model, so it follows the part number: Samsung QB65C becomes
  // Samsung QB75C on both drawings.
  const renamed = { make: "Samsung", model: "QB75C", label: "Samsung QB75C" };
  expect([onWall(), onPlan()]).toMatchObject([renamed, renamed]);

  store().setActiveView("elevation");
  // From here on the label is a name that somebody gave, so the next part number changes the model
  // and leaves the label alone.
  store().updateComponent(onWall()?.id ?? "", { label: "Stage left" });
  changePart("QB85C");
  expect(onWall()).toMatchObject({ model: "QB85C", label: "Stage left" });
});

test("what goes by its model alone goes by the next one, on all drawings", () => {
  store().setActiveView("elevation");
  const panel = store().addComponentFromPart("qsys-tsc-116w-g2") ?? "";
  store().placeComponentOnSchematic(panel);
  // A typed label that equals the model still counts as going by it. The wall therefore turns from
  // QB65C to QB75C, while the device, whose label has the maker in it, becomes Samsung QB75C.
  store().updateComponent(onWall()?.id ?? "", { label: "QB65C" });
  store().setActiveView("schematic");
  // Both records are read before the edits. Only their ids are used afterwards, which stay the
  // same; the results are read from the store again.
  const [display, touchPanel] = store().scene.schematic?.devices ?? [];
  const replace = (device: SchematicDevice | undefined, partNumber: string) => {
    const ids = [device?.id ?? ""];
    store().editSchematicSelection({ devices: { ids, patch: { partNumber } } });
  };
  replace(display, "QB75C");
  replace(touchPanel, "TSC-101-G3");
  expect([onWall()?.label, device()?.label]).toEqual(["QB75C", "Samsung QB75C"]);
  expect(findComponentAnywhere(store().scene, panel)?.label).toBe("TSC-101-G3");
  expect(store().scene.schematic?.devices[1]?.label).toBe("TSC-101-G3");
});

test.each([
  ["netgear-m4250-26g4f-poe-p", "Netgear", "M4250-26G4F-PoE+"],
  ["ma-bgr-4127", "Middle Atlantic", "BGR-4127"],
])("what was named on a wall has its part number and its name on the schematic: %s", (...part) => {
  const [partId, manufacturer, partNumber] = part;
  store().setActiveView("elevation");
  // The labels are typed before the components come to the schematic, because they are what the
  // new devices get as refId. Make and model go into fields of their own.
  const [first = "", second = ""] = ["HE-1", "HE-2"].map((label) => {
    const id = store().addComponentFromPart(partId) ?? "";
    store().updateComponent(id, { label });
    return id;
  });
  for (const id of [first, second]) store().placeComponentOnSchematic(id);
  const names = { manufacturer, partNumber };
  const devices = () => store().scene.schematic?.devices.slice(1);
  expect(devices()).toMatchObject([
    { ...names, refId: "HE-1" },
    { ...names, refId: "HE-2" },
  ]);

  // After placing, names go one way only. HE-7 typed on the wall leaves the device at HE-1, but
  // HE-8 typed as a refId replaces HE-2 on the wall as well.
  store().updateComponent(first, { label: "HE-7" });
  store().updateSchematicDevice(devices()?.[1]?.id ?? "", { refId: "HE-8" });
  expect(devices()).toMatchObject([{ refId: "HE-1" }, { refId: "HE-8" }]);
  const onWalls = [first, second].map((id) => findComponentAnywhere(store().scene, id)?.label);
  expect(onWalls).toEqual(["HE-7", "HE-8"]);
});

test.each(["elevation", "plan"] as const)(
  "a label typed on the %s is that of the other drawing too, and the schematic stays as it is",
  (view) => {
    store().updateSchematicDevice(device()?.id ?? "", { refId: "D-101" });
    // Kept to compare by identity below: toBe fails even if the schematic is merely replaced by an
    // equal copy.
    const { schematic } = store().scene;
    store().setActiveView(view);
    const item = view === "plan" ? onPlan() : onWall();
    store().updateComponent(item?.id ?? "", { label: "D-102" });
    expect([onWall()?.label, onPlan()?.label]).toEqual(["D-102", "D-102"]);
    expect(store().scene.schematic).toBe(schematic);
  },
);

test.each([
  ["samsung-qb55c", "QB75C", "Samsung QB75C"],
  ["qsys-tsc-116w-g2", "TSC-101-G3", "TSC-101-G3"],
])("%s, whose part number was emptied first, goes by the next one", (partId, model, name) => {
  store().setActiveView("elevation");
  const id = store().addComponentFromPart(partId) ?? "";
  // The model is typed in two steps, as when a field is cleared first. The empty one in between
  // must not make the old label look like a name that was given, or it would stay.
  for (const typed of ["", model]) store().updateComponent(id, { model: typed });
  const item = findComponentAnywhere(store().scene, id);
  expect(item && componentDisplayLabel(item)).toBe(name);
});

test("a copy of equipment that was named on a wall doesn't hide the first one's name", () => {
  store().setActiveView("elevation");
  const first = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().updateComponent(first, { label: "TV-101" });
  store().placeComponentOnSchematic(first);
  store().copySelection();
  store().pasteClipboard();
  // Index 0 is the display from beforeEach, 1 the device made from the wall, 2 its pasted copy.
  const copy = () => store().scene.schematic?.devices[2];
  expect(copy()).toMatchObject({ label: "Samsung QB65C", partNumber: "QB65C" });
  // TV-101 means one piece of equipment, so the copy comes without it and is placed on the wall
  // below by make and model.
  expect(copy()?.refId).toBeUndefined();

  store().placeSchematicOnElevation(copy()?.id ?? "");
  const labelOnWall = findComponentAnywhere(store().scene, copy()?.elevationComponentId)?.label;
  expect(labelOnWall).toBe("Samsung QB65C");
});

test("the front of a panel shows the model that it became", () => {
  store().setActiveView("elevation");
  store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  // The same point as that of the rack before it, so the amplifier lands in the rack and gets a
  // front with label lines.
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const panel = store().addComponentFromPartAt("lea-connect-354", place) ?? "";
  store().updateComponent(panel, { model: "Connect 704" });
  const front = () => findComponentAnywhere(store().scene, panel)?.labelLines?.[0];
  expect(front()).toBe("LEA Connect 704");
  // A typed line is kept from then on, even though the model changes once more. Before that, the
  // first line was made from make and model and followed them.
  store().setRackItemLabelLine(panel, 0, "Stage amplifier");
  store().updateComponent(panel, { model: "Connect 354" });
  expect(front()).toBe("Stage amplifier");
});

test("another part number on the wall reaches the schematic and the plan in one step", () => {
  store().setActiveView("elevation");
  store().updateComponent(onWall()?.id ?? "", { model: "QB75C" });
  // The edit on the wall has to reach the device as partNumber and the plan as model, with the
  // label renewed on all three.
  const renamed = { model: "QB75C", label: "Samsung QB75C" };
  expect(device()).toMatchObject({ partNumber: "QB75C", label: renamed.label });
  expect([onWall(), onPlan()]).toMatchObject([renamed, renamed]);
  store().undo();
  // One undo takes back all three drawings. The device had no part number typed before, so it
  // returns to undefined and not to QB65C; the component on the plan holds its model itself.
  expect([device()?.partNumber, onPlan()?.model]).toEqual([undefined, "QB65C"]);
  store().updateComponent(onWall()?.id ?? "", { label: "Stage left" });
  store().updateComponent(onWall()?.id ?? "", { model: "QB85C" });
  expect(onWall()).toMatchObject({ model: "QB85C", label: "Stage left" });
});

test("another model of the library is as large as it is, but a size that was typed stays", () => {
  // Widths in the order schematic, wall, plan. They must agree whichever drawing was edited.
  const sizes = () => [device()?.sizeIn, onWall()?.size, onPlan()?.size].map((size) => size?.w);
  const changePart = (partNumber: string) =>
    store().updateSchematicDevice(device()?.id ?? "", { partNumber });
  changePart("QB75C");
  expect(sizes()).toEqual([66.07, 66.07, 66.07]);
  store().setActiveView("elevation");
  store().updateComponent(onWall()?.id ?? "", { model: "QB55C" });
  expect(sizes()).toEqual([48.76, 48.76, 48.76]);
  // Each dimension is kept on its own: with only the depth typed, QB65C still brings its width of
  // 57.38 but leaves the depth at 3. Once a width of 50 is typed too, QB75C no longer makes it
  // 66.07.
  store().setSchematicDeviceSize(device()?.id ?? "", { d: 3 });
  changePart("QB65C");
  const size = { w: 57.38, d: 3 };
  expect([device()?.sizeIn, onWall()?.size, onPlan()?.size]).toMatchObject([size, size, size]);
  store().setSchematicDeviceSize(device()?.id ?? "", { w: 50 });
  changePart("QB75C");
  expect(sizes()).toEqual([50, 50, 50]);
});

test("displays that hang on each other all stay on their wall when they become deeper", () => {
  store().newProject();
  store().setActiveView("elevation");
  const ids = [1, 2, 3].map(() => store().addComponentFromPart("samsung-qb55c") ?? "");
  // Makes a chain: the second display hangs on the right of the first, the third on the right of
  // the second. An error in depth at one of them would be passed on to those after it.
  for (const [i, ref] of ids.slice(0, 2).entries()) {
    const anchors = {
      refAnchor: "right",
      selfAnchor: "left",
      offset: { x: 0, y: 0, z: 0 },
    } as const;
    store().updatePlacement(ids[i + 1] ?? "", { type: "relative", ref, ...anchors });
  }
  // Solved before the edit, as the positions are worked out from the scene and the former ones
  // can't be had afterwards.
  const { boxes: former } = solveScene(store().scene);
  store().updateComponents(ids, { make: "LG", model: "65UH5N-E" });
  const { boxes } = solveScene(store().scene);
  // The smallest y of each display, before and after. Both must be 0.000, so that added depth goes
  // into the room and not into the wall.
  const backs = ids.map((id) => [former, boxes].map((some) => some.get(id)?.min.y.toFixed(3)));
  expect(backs).toEqual(ids.map(() => ["0.000", "0.000"]));
  // Shows that the depth did change; without this the test would also pass if the new model were
  // ignored.
  expect(boxes.get(ids[0] ?? "")?.size.d).toBe(1.57);
});

test("models of the user's library and of the catalogue are as large as they are, in any order", () => {
  const item = (model: string, w: number, h: number) => ({
    ...{ id: `acme-${model}`, name: `Acme ${model}`, manufacturer: "Acme", model },
    ...{ category: ["Video", "Displays"], role: "display", ports: [] },
    ...{ widthIn: w, depthIn: 3, heightIn: h },
  });
  const items = [item("W55", 48, 28), item("W65", 57, 33)];
  const document = { kind: "schematic-products", name: "Acme", items } as unknown as LibraryFile;
  setLibraryState({ libraries: [{ localId: "acme", document }] });
  const widths = () => [device()?.sizeIn, onWall()?.size, onPlan()?.size].map((size) => size?.w);
  store().setActiveView("elevation");
  // Goes from one model of the user's library to another, on to the built-in catalogue and back,
  // since a size taken from one source must not be mistaken for a typed one by the other.
  for (const [make, model, width] of [
    ["Acme", "W55", 48],
    ["Acme", "W65", 57],
    ["Samsung", "QB75C", 66.07],
    ["Acme", "W55", 48],
  ] as const) {
    // Each field on its own, as it is typed
    store().updateComponent(onWall()?.id ?? "", { make });
    // Widths are compared only after this second edit. In between, make and model may not belong
    // together, such as Samsung with W65.
    store().updateComponent(onWall()?.id ?? "", { model });
    expect(widths()).toEqual([width, width, width]);
  }
  // beforeEach starts a new project but makes no call to reset the library, so it is emptied here
  // for the tests that follow.
  setLibraryState(emptyLibraryState());
});

test("in an older version, another model is drawn as it is, and there alone", () => {
  store().setActiveView("elevation");
  const id = onWall()?.id ?? "";
  // The id of the first version is noted before another one is added, to go back to it below.
  const [first = ""] =
    store().scene.wallElevations?.[0]?.versions.map((version) => version.id) ?? [];
  store().addElevationVersion();
  store().setElevationVersion(store().scene.activeWallElevationId ?? "", first);
  store().updateComponent(id, { model: "QB75C" });
  const shown = { label: "Samsung QB75C", size: { w: 66.07 } };
  // Looked up among the components in front, because that is where the older version is shown. The
  // plan and the device keep QB65C with its width of 57.38.
  expect(store().scene.components.find((item) => item.id === id)).toMatchObject(shown);
  expect([onPlan()?.model, device()?.sizeIn?.w]).toEqual(["QB65C", 57.38]);
});

test("a device that came from the wall is placed again as large as the model that it became", () => {
  store().setActiveView("elevation");
  const display = store().addComponentFromPart("samsung-qb55c") ?? "";
  store().placeComponentOnSchematic(display);
  const id = store().scene.schematic?.devices.at(-1)?.id ?? "";
  // Upright on the wall, the QB75C is 37.66 wide. The copy is a piece of its own that nobody has
  // turned, so it is placed lying, 66.07 wide. Neither may keep the size of the QB55C it started
  // as.
  store().setPortrait(display, true);
  store().updateSchematicDevice(id, { partNumber: "QB75C" });
  store().setActiveView("schematic");
  store().selectSchematic(id);
  store().copySelection();
  store().pasteClipboard();
  const copy = () => store().scene.schematic?.devices.at(-1);
  store().placeSchematicOnElevation(copy()?.id ?? "");
  const widths = [display, copy()?.elevationComponentId].map(
    (item) => findComponentAnywhere(store().scene, item)?.size.w,
  );
  expect(widths).toEqual([37.66, 66.07]);
});

test("what hangs upright is as large as its new model too, also after a slip of the keys", () => {
  store().setActiveView("elevation");
  const panel = store().addComponentFromPart("qsys-tsc-70-g3") ?? "";
  store().placeComponentOnSchematic(panel);
  store().setActiveView("elevation");
  for (const id of [panel, onWall()?.id ?? ""]) store().setPortrait(id, true);
  const sizes = () => [device()?.sizeIn, onWall()?.size, onPlan()?.size];
  // Whether it hangs upright is no matter of the schematic.
  const upright = (w: number, d: number, h: number) => [
    { w: h, d, h: w },
    ...Array(2).fill({ w, d, h }),
  ];

  store().updateComponents([onWall()?.id ?? ""], { model: "QB75C" });
  expect(sizes()).toEqual(upright(37.66, 1.12, 66.07));
  store().updateComponent(panel, { model: "TSC-101-G3" });
  expect(findComponentAnywhere(store().scene, panel)?.size).toEqual({ w: 6.24, d: 1.54, h: 9.97 });
  // QB57C is the slip. The display must still be known as upright and untyped in size after it, so
  // that QB55C gives 27.94 by 48.76 on the drawings.
  for (const partNumber of ["QB57C", "QB55C"]) {
    store().updateSchematicDevice(device()?.id ?? "", { partNumber });
  }
  expect(sizes()).toEqual(upright(27.94, 1.12, 48.76));
});

test.each([
  ["maker first", "schematic", ["LG", "65UH5N-E"]],
  ["part number first", "elevation", ["65UH5N-E", "LG"]],
] as const)("another maker's model is as large as it is, typed with the %s", (_, view, names) => {
  store().setActiveView(view);
  // The names are typed one at a time, so for a moment one maker's name stands beside another's
  // part number. Only the end is checked, which must be the same in either order.
  for (const name of names) {
    const isMaker = name === "LG";
    if (view === "elevation") {
      store().updateComponent(onWall()?.id ?? "", isMaker ? { make: name } : { model: name });
    } else {
      const patch = isMaker ? { manufacturer: name } : { partNumber: name };
      store().updateSchematicDevice(device()?.id ?? "", patch);
    }
  }
  const { sizeIn: size } = findBuiltInProduct("lg-65uh5n") ?? {};
  expect([device()?.sizeIn, onWall()?.size, onPlan()?.size]).toEqual([size, size, size]);
});

test.each(["schematic", "elevation"] as const)(
  "another model takes its room in the rack, typed on the %s",
  (view) => {
    store().setActiveView("elevation");
    const rack =
      store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 }) ?? "";
    const id = store().addSchematicDevice("powersoft-mezzo-602-a") ?? "";
    const amplifier = () => store().scene.schematic?.devices.find((one) => one.id === id);
    const panel = () => findComponentAnywhere(store().scene, amplifier()?.elevationComponentId);
    // Half as wide as the rack, the amplifier starts in slot 6 of 12 and takes one unit, 25.
    store().placeSchematicDeviceInRack(id, rack, { startRu: 25, railSlot: 6 });
    // The schematic calls the two fields manufacturer and partNumber, the wall make and model.
    // Either way, the device and its panel must come out the same.
    const rename = (make: string, model: string) =>
      view === "schematic"
        ? store().updateSchematicDevice(id, { manufacturer: make, partNumber: model })
        : store().updateComponent(panel()?.id ?? "", { make, model });
    store().setActiveView(view);

    rename("Crown", "DCi 4|1250");
    expect(amplifier()).toMatchObject({ ruCount: 2, rackWidth: "full" });
    // Two units at full width take all 12 slots from slot 0. Starting at 24 they fill units 24 and
    // 25, so the panel still covers the unit it had.
    const place = { rackId: rack, startRu: 24, railSlot: 0, railSpan: 12 };
    const { sizeIn: { d } = {} } = findBuiltInProduct("crown-dci-4-1250") ?? {};
    expect(panel()).toMatchObject({ ruCount: 2, size: { w: 19, d, h: 3.5 }, rackMount: place });
    expect(amplifier()?.sizeIn?.d).toBe(d);

    // A misspelt model in between must not turn the two units of the Crown into a number that was
    // typed: the right name brings back one unit and half the width.
    const mistype = () => rename("Powersoft", "Mezo 602 A");
    mistype();
    rename("Powersoft", "Mezzo 602 A");
    expect(amplifier()).toMatchObject({ ruCount: 1, rackWidth: "half" });
    expect(panel()).toMatchObject({ ruCount: 1, rackMount: { railSpan: 6 } });

    // Three units are now typed, so neither the Crown with two nor the Mezzo with one changes them
    // any more, on the schematic or in the rack.
    store().setSchematicDeviceRu(id, "3");
    rename("Crown", "DCi 4|1250");
    mistype();
    rename("Powersoft", "Mezzo 602 A");
    expect([amplifier()?.ruCount, panel()?.ruCount]).toEqual([3, 3]);
  },
);

test.each([
  ["blank panels make room", "EMPTY", { ruCount: 2, panels: 7 }, null],
  [
    "else its panel stays as it was, and the notice says so",
    "Amplifier",
    { ruCount: 1, panels: 8 },
    "“Crown DCi 4|1250” stays as large as it was: its rack has no room for more.",
  ],
])("a taller model can be typed in a full rack: %s", (_, text, { ruCount, panels }, message) => {
  store().setActiveView("elevation");
  const at = { view: "elevation", u: 0, v: 20 } as const;
  store().setRackConfig(store().addComponentFromPartAt("ma-ewr-series", at) ?? "", 8);
  const bottom = { ...at, v: 8 };
  // One unit at the bottom of a rack of 8. The seven panels added next fill the rest, and their
  // first label line decides whether they may give way.
  const id = store().addComponentFromPartAt("cisco-c9200l-24p-4g", bottom) ?? "";
  store().placeComponentOnSchematic(id);
  store().setActiveView("elevation");
  for (let count = 0; count < 7; count++) {
    store().setRackItemLabelLine(store().addComponentFromPart("blank-ru") ?? "", 0, text);
  }
  const items = () => store().scene.components.filter(({ kind }) => kind === "rackItem");
  expect(items()).toHaveLength(8);

  const device = () => store().scene.schematic?.devices.at(-1);
  const model = { manufacturer: "Crown", partNumber: "DCi 4|1250" };
  // Cleared so that the message read below can only come from the change of the model.
  store().clearUserMessage();
  store().updateSchematicDevice(device()?.id ?? "", model);
  // The device takes the new model in both cases; only its units depend on the room. With EMPTY
  // one panel goes and 2 + 6 units fill the rack, with Amplifier it remains 1 + 7.
  expect(device()).toMatchObject({ ...model, ruCount });
  expect(items()).toHaveLength(panels);
  expect(items()[0]).toMatchObject({ model: "DCi 4|1250", size: { h: 1.75 * ruCount } });
  expect(store().userMessage).toBe(message);
  // Lists each unit that a panel covers, from startRu upwards. Equal to 1 to 8, it proves that
  // nothing overlaps and no gap is left. The sort goes by text, which suits numbers of one digit.
  const rows = items().flatMap(({ rackMount, ruCount: ru = 1 }) =>
    Array.from({ length: ru }, (_row, i) => (rackMount?.startRu ?? 0) + i),
  );
  expect(rows.sort()).toEqual([1, 2, 3, 4, 5, 6, 7, 8]);
});

test("what stands loose takes the room of its new model when it comes into a rack", () => {
  store().setActiveView("elevation");
  const at = { view: "elevation", u: 0, v: 60 } as const;
  const [amplifier = "", other = ""] = [at, at].map(
    (place) => store().addComponentFromPartAt("crown-xti-1002", place) ?? "",
  );
  store().placeComponentOnSchematic(amplifier);
  store().setActiveView("elevation");
  // Only the first of the two has a device. The other must get its unit count on the component
  // itself, as there is no device to take it from.
  store().updateComponents([amplifier, other], { make: "Powersoft", model: "Mezzo 602 A" });
  expect(store().scene.schematic?.devices.at(-1)).toMatchObject({ ruCount: 1, rackWidth: "half" });
  expect(findComponentAnywhere(store().scene, other)).toMatchObject({ ruCount: 1 });
});

test("a panel that was given more rack units has them on the schematic too", () => {
  store().setActiveView("elevation");
  store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  const place = { view: "elevation", u: 0, v: 20 } as const;
  const panel = store().addComponentFromPartAt("cisco-c9200l-24p-4g", place) ?? "";
  // Set while the panel has no device yet, so the device must take over the two units when it is
  // made.
  store().setRackItemRuCount(panel, 2);
  store().placeComponentOnSchematic(panel);
  const { devices = [] } = store().scene.schematic ?? {};
  expect(devices.at(-1)).toMatchObject({ elevationComponentId: panel, ruCount: 2 });
});

test("what stands in the room alone is called, built and wired as the model that it became", () => {
  store().setActiveView("elevation");
  const at = { view: "elevation", u: 0, v: 60 } as const;
  const [panel = "", display = ""] = ["qsys-tsc-116w-g2", "samsung-qb55c"].map(
    (part) => store().addComponentFromPartAt(part, at) ?? "",
  );
  store().updateComponent(panel, { model: "TSC-101-G3" });
  // A name keeps its form: the display was called by maker and model and becomes Q-SYS TSC-70-G3,
  // whereas the panel above went by its model alone and becomes TSC-101-G3.
  store().updateComponent(display, { make: "Q-SYS", model: "TSC-70-G3" });
  const item = (id: string) => findComponentAnywhere(store().scene, id);
  expect(item(panel)).toMatchObject({ label: "TSC-101-G3", size: { w: 9.97, d: 1.54, h: 6.24 } });
  expect(item(display)?.label).toBe("Q-SYS TSC-70-G3");
  // An emptied label is no name to keep, so the next model fills it again.
  store().updateComponent(panel, { label: "" });
  store().updateComponent(panel, { model: "TSC-70-G3" });
  expect(item(panel)?.label).toBe("TSC-70-G3");
  store().placeComponentOnSchematic(display);
  // The new device is the product that the component has become, not the Samsung display it was
  // added as.
  expect(store().scene.schematic?.devices.at(-1)?.productId).toBe("qsys-tsc-70-g3");
});

test("a width typed on the wall is that of the device and of the plan, and the other way round", () => {
  store().setActiveView("elevation");
  // Typed on the wall first, then on the schematic: 60 and 70 must each reach the two other
  // drawings.
  store().updateComponent(onWall()?.id ?? "", { size: { w: 60, d: 2, h: 34 } });
  expect([device()?.sizeIn?.w, onPlan()?.size.w]).toEqual([60, 60]);
  store().setSchematicDeviceSize(device()?.id ?? "", { w: 70 });
  expect([onWall()?.size.w, onPlan()?.size.w]).toEqual([70, 70]);
});

test("the first name that an item gets is its name on the plan too", () => {
  store().newProject();
  store().setActiveView("elevation");
  const item = store().addBlankComponent();
  // The label is empty when the marker brings the item onto the plan, so its twin there starts
  // without a name. No device is placed in this test; the two components must find each other
  // without one.
  store().updateComponent(item, { label: "" });
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const place = { center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 };
  store().placePlanWallTag({ ...place, planDocumentId, viewKind: "elevation" });
  store().setActiveView("elevation");
  store().updateComponent(item, { make: "Biamp", label: "Hall left" });
  // The id of the twin is derived from that of the item on the wall.
  const twin = findComponentAnywhere(store().scene, `plan-from-${item}`);
  expect(twin).toMatchObject({ make: "Biamp", label: "Hall left" });
});

test("each drawing of a device leads to the room", () => {
  const copyId = store().addSchematicDeviceImpersonation(device()?.id ?? "") ?? "";
  // Asked for the copy, whose places are those of the device it stands for. The order counts, and
  // the section is among them although the device was placed only on the elevation and the plan.
  const places = devicePlaces(store().scene, "schematic", { deviceId: copyId });
  expect(places.map(({ place }) => place)).toEqual(["elevation", "section", "plan"]);
});
