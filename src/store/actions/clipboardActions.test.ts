/*
 * Drives copy, cut and paste through the real editor store and checks the scene, the selection and
 * the messages that come out. Before each test a schematic with one selected display, D, is loaded
 * and the pointer counts as being off the drawing. Tests for sheets, plates, plans and elevations
 * build their own content and switch the view first, since the view in front decides what can be
 * pasted. The pointer lookup is mocked, so a test sets the offset it wants instead of moving a
 * mouse.
 */
import { beforeEach, expect, test, vi } from "vitest";
import { add, markWall, place, plan } from "../../../tests/fixtures/markedWalls";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { PdfVector, Scene } from "../../foundations/model/scene";
import { deviceRefIds } from "../../schematic/model/devices/deviceLabels";
import { portGroupKey } from "../../signals/model/ports/portGroups";
import { editorStore } from "../editorStore";

/**
 * vi.mock is moved above the imports, and vi.hoisted puts this object there too, so the mock can
 * refer to it. Tests change its offset field and never replace the object; null means that the
 * pointer is not on a fitting drawing.
 */
const pointer = vi.hoisted(() => ({ offset: null as { dx: number; dy: number } | null }));
vi.mock("../../foundations/services/pasteTargets", () => ({
  pasteOffsetAtPointer: () => pointer.offset,
  shownPart: () => null,
}));

const store = editorStore.getState;
const devices = () => store().scene.schematic?.devices ?? [];

beforeEach(() => {
  pointer.offset = null;
  store().loadScene(sceneWithDevices(roleDevice("D", "display")));
  store().selectSchematic("D");
});

test("pasted devices go aside, a step farther each time, or to the pointer, whatever stands there", () => {
  store().copySelection();
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  // The steps are 24 and 48, and the offsets then snap to the grid, whose lines here are multiples
  // of 7: 24 becomes 21 and 48 becomes 49.
  expect(devices().map(({ position: { x, y } }) => [x, y])).toEqual([
    [0, 0],
    [21, 21],
    [49, 49],
  ]);
  expect(store().selectedSchematicIds).toEqual([devices().at(-1)?.id]);

  pointer.offset = { dx: 50, dy: 7 };
  store().pasteClipboard();
  // The offset of 50 snaps to 49, while 7 is on the grid already.
  expect(devices().at(-1)?.position).toEqual({ x: 49, y: 7 });

  // The next one doesn't hide it, unless it is gone.
  store().undo();
  // The undo took the copy at the pointer away, so the first of these two takes its place again.
  // The second finds it there and goes one step aside: 50 + 24 = 74 snaps to 77, and 7 + 24 = 31
  // snaps to 28.
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  const places = devices().map(({ position }) => position);
  expect(places.slice(3)).toEqual([
    { x: 49, y: 7 },
    { x: 77, y: 28 },
  ]);

  pointer.offset = null;
  store().copySelection();
  store().pasteClipboard();
  // A new copy starts counting afresh from the device selected last, at 77 and 28: one step,
  // snapped to 21, gives 98 and 49.
  expect(devices().at(-1)?.position).toEqual({ x: 98, y: 49 });
});

test("a clip of another kind of drawing is not pasted", () => {
  store().copySelection();
  store().setActiveView("elevation");
  const { past } = store();
  expect(store().pasteClipboard()).toBe(false);
  // The same history object proves that the refused paste left no undo step.
  expect(store().past).toBe(past);
  store().setActiveView("schematic");
  store().pasteClipboard();
  // The refusal did not cost the clip: back on a schematic, it can still be pasted.
  expect(devices()).toHaveLength(2);
});

test("cutting a device leaves its copies on other pages, and it can be pasted again", () => {
  const second = store().addSchematicDocument({ name: "Rack" });
  const copyId = store().addSchematicDeviceImpersonation("D");
  store().setActiveSchematicId(store().scene.schematicDocuments?.[0]?.id ?? "");
  store().selectSchematic("D");
  expect(store().cutSelection()).toBe(true);
  expect(devices()).toEqual([]);
  store().setActiveSchematicId(second);
  expect(devices()).toMatchObject([{ id: copyId }]);
  // With its original gone, the copy on the other page has nothing to refer to and becomes a
  // device of its own.
  expect(devices()[0]).not.toHaveProperty("impersonatesId");
  store().pasteClipboard();
  expect(devices()).toHaveLength(2);
});

test.each([
  ["counted", {}],
  ["typed", { D: "TV-2" }],
])("devices that were cut out are called as before when they come back: %s", (_, typed) => {
  // D and F are cut from between others, so that both the gaps and the devices left standing are
  // put to the test.
  const ids = ["D", "E", "F", "G"];
  store().loadScene(sceneWithDevices(...ids.map((id) => roleDevice(id, "display"))));
  for (const [id, refId] of Object.entries(typed)) store().updateSchematicDevice(id, { refId });
  const before = devices();
  const names = deviceRefIds(before);
  store().selectSchematicDevices(["D", "F"]);
  store().cutSelection();
  store().pasteClipboard();
  expect(deviceRefIds(devices())).toEqual(names);
  // Arrays are compared in order, so D and F have to return to their old places in the list and
  // not to its end. The typed case also shows that a name given by hand survives and that none is
  // written into the other devices.
  expect(devices().map(({ id, refId }) => [id, refId])).toEqual(
    before.map(({ id, refId }) => [id, refId]),
  );
  // The second paste makes new devices. They may not push the first four out of their names.
  store().pasteClipboard();
  expect([...deviceRefIds(devices()).values()].slice(0, 4)).toEqual([...names.values()]);
});

test("devices that move to another page keep their ids, but for those that it has", () => {
  const displays = ["D", "E", "F", "G"].map((id) => roleDevice(id, "display"));
  store().loadScene(sceneWithDevices(...displays));
  store().placeSchematicOnElevation("G");
  store().setActiveView("schematic");
  const second = store().addSchematicDocument();
  // This display is on the second page before the others arrive, and it holds TV-1 there.
  const own = store().addSchematicDevice("legacy:display") ?? "";
  store().placeComponentOnSchematic(store().scene.components[0]?.id ?? "", second);
  store().setActiveSchematicId("schem-1");
  store().selectSchematicDevices(["D", "F"]);
  store().cutSelection();
  store().setActiveSchematicId(second);
  store().pasteClipboard();
  const refIds = Object.fromEntries(deviceRefIds(devices()));
  // TV-1 is taken by the page's own display, so D comes in as TV-2. F and G are TV-3 and TV-4.
  expect(refIds).toEqual({ [own]: "TV-1", D: "TV-2", F: "TV-3", G: "TV-4" });
});

test("a wire that comes back takes another letter when its own is in use by then", () => {
  const add = (productId: string) => store().addSchematicDevice(productId) ?? "";
  const [dsp = "", spare = ""] = [0, 1].map(() => add("legacy:dsp"));
  store().addSchematicDocument();
  const [amplifier = "", other = ""] = [0, 1].map(() => add("legacy:amplifier"));
  // This wire runs between the two pages, so each page has an end of it and shows its letter.
  const back = store().linkSchematicDevices(dsp, amplifier);
  store().selectSchematic(amplifier);
  store().cutSelection();
  // Drawn while the first wire is cut out, this one gets the letter A that has become free.
  const drawn = store().linkSchematicDevices(spare, other);
  store().pasteClipboard();
  const letters = (store().scene.schematicDocuments ?? []).map(({ links }) =>
    [drawn, back].map((id) => links.find((link) => link.id === id)?.tag),
  );
  // Each row is a page, with the newly drawn wire first. The returning wire has to give way to B,
  // and on both pages alike.
  expect(letters).toEqual([
    ["A", "B"],
    ["A", "B"],
  ]);
});

test("a device that was cut keeps its place on the elevation; a copy has none", () => {
  store().placeSchematicOnElevation("D");
  const placed = devices()[0]?.elevationComponentId;
  expect(placed).toBeTruthy();
  store().setActiveView("schematic");
  store().selectSchematic("D");
  store().cutSelection();
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  // The first paste brings the cut device back with its link to the elevation. The second is a
  // copy, and two devices may not claim the same component there.
  expect(devices().map((device) => device.elevationComponentId)).toEqual([placed, undefined]);
});

test("what is cut out takes its wires to another page; a copy leaves them and names them", () => {
  const source = store().addSchematicDevice("legacy:source") ?? "";
  const wire = store().linkSchematicDevices(source, "D") ?? "";
  store().setSchematicLinkCableId(wire, "TIE-17");
  const [first] = store().scene.schematicDocuments ?? [];
  const second = store().addSchematicDocument({ name: "Rack" });
  store().setActiveSchematicId(first?.id ?? "");
  store().selectSchematic("D");
  store().cutSelection();
  store().setActiveSchematicId(second);
  store().pasteClipboard();
  const drawn = () => store().scene.schematicDocuments?.map(({ links }) => links);
  const tie = { id: wire, cableId: "TIE-17", renderMode: "tag" };
  // D now stands on the second page and its source on the first. The one wire is therefore listed
  // on both, under the same id and cable number, and drawn as a tag.
  expect(drawn()).toMatchObject([[tie], [tie]]);

  // D is in use again, so this paste makes a copy. Its wire would lead to the source, which is not
  // in the clip, so the wire is left out and named in the message.
  store().pasteClipboard();
  expect(store().userMessage).toBe(
    "TIE-17 was left out: it leads to a device that was not copied.",
  );
  expect(drawn()).toMatchObject([[tie], [tie]]);
});

test("a cable that two pages share has one number after a cut, unless another has got it since", () => {
  const add = () => store().addSchematicDevice("legacy:source") ?? "";
  const [first] = store().scene.schematicDocuments ?? [];
  store().linkSchematicDevices(add(), "D");
  // The second page starts as a copy of the first with its cable numbers, so V-001 stands for the
  // same cable on both.
  store().addSchematicDocument({ seedFromActive: true, keepCableNumbers: true });
  store().setActiveSchematicId(first?.id ?? "");
  const numbers = () =>
    store().scene.schematicDocuments?.map(({ links }) => links.map(({ cableId }) => cableId));
  // The callback runs between the cut and the paste, when the number of the cut cable can be given
  // to another one.
  const cutAndPaste = (meanwhile = () => {}) => {
    store().selectSchematic("D");
    store().cutSelection();
    meanwhile();
    store().pasteClipboard();
  };
  cutAndPaste();
  expect(numbers()).toEqual([["V-001"], ["V-001"]]);
  cutAndPaste(() => {
    const spare = store().addSchematicDevice("legacy:display") ?? "";
    const drawn = store().linkSchematicDevices(add(), spare) ?? "";
    store().setSchematicLinkCableId(drawn, "V-001");
  });
  // The cable drawn in between has V-001 by now, so the one that returns takes V-002. The second
  // page keeps its number.
  expect(numbers()).toEqual([["V-001", "V-002"], ["V-001"]]);
});

test.each([
  ["of a copied page", { seedFromActive: true, keepCableNumbers: true }, "V-001"],
  ["of a page that starts over", { restartCableNumbers: true }, "V-002"],
])("a cable %s takes another number only where its own is another's", (_, options, onNewPage) => {
  const wire = () => {
    const [from, to] = ["source", "display"].map((role) =>
      store().addSchematicDevice(`legacy:${role}`),
    );
    store().linkSchematicDevices(from ?? "", to ?? "");
  };
  const numbers = () => store().scene.schematic?.links.map(({ cableId }) => cableId);
  const [first] = store().scene.schematicDocuments ?? [];
  wire();
  store().addSchematicDocument(options);
  // The page that starts over is empty and needs a wire of its own. The copied page has one
  // already, and a second would spoil the numbers.
  if (store().scene.schematic?.links.length === 0) wire();
  const { schematic } = store().scene;
  expect(numbers()).toEqual(["V-001"]);
  store().selectSchematicDevices(schematic?.devices.map(({ id }) => id) ?? []);
  store().cutSelection();

  store().addSchematicDocument();
  store().pasteClipboard();
  // On the third page, V-001 can stay if the first page shows the same cable under it. After a
  // restart it belongs to a different cable there, so V-002 is taken.
  expect(numbers()).toEqual([onNewPage]);
  const isNamed = store().userMessage === "V-001 is V-002 here: another cable has its number.";
  expect(isNamed).toBe(onNewPage === "V-002");
  // The undo takes back the paste but not the clip, which can therefore be pasted once more on the
  // first page.
  store().undo();
  store().setActiveSchematicId(first?.id ?? "");
  store().pasteClipboard();
  // Here V-001 is on the page itself in both cases, so the pasted cable has to be V-002 either
  // way.
  expect(numbers()).toEqual(["V-001", "V-002"]);
});

test("a copy is a new thing also while an older version, without the original, is open", () => {
  const [page] = store().scene.schematicDocuments ?? [];
  store().addSchematicVersion();
  // The new version is the one in work. The devices added next exist in it alone and not in the
  // older one.
  const [before, inWork] = store().scene.schematicDocuments?.[0]?.versions ?? [];
  const source = store().addSchematicDevice("legacy:source") ?? "";
  const amp = store().addSchematicDevice("legacy:display") ?? "";
  store().linkSchematicDevices(source, amp);
  store().selectSchematicDevices([source, amp]);
  store().copySelection();
  // With the older version open, the originals are not in the open drawing. Their ids would look
  // free to a check that reads no more than that.
  store().setSchematicVersion(before?.id ?? "");
  store().addSchematicDocument();
  store().pasteClipboard();
  store().setActiveSchematicId(page?.id ?? "");
  store().setSchematicVersion(inWork?.id ?? "");
  const pages = store().scene.schematicDocuments ?? [];
  expect(pages.map((page) => page.devices.length)).toEqual([3, 2]);
  // There is one wire on each page. Had the copy kept its id, the set would hold one entry and the
  // two wires would pass for the same.
  expect(new Set(pages.flatMap(({ links }) => links.map(({ id }) => id))).size).toBe(2);

  const wall = store().scene.wallElevations?.[0]?.id ?? "";
  store().setActiveView("elevation");
  store().addElevationVersion(wall);
  const item = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().select(item);
  store().copySelection();
  // The same situation on a wall: its older version, without the display, is open when the copy
  // goes to another wall.
  store().setElevationVersion(wall, store().scene.wallElevations?.[0]?.versions[0]?.id ?? "");
  store().addWallElevation();
  store().pasteClipboard();
  expect(store().scene.components).toHaveLength(1);
  expect(store().scene.components[0]?.id).not.toBe(item);
});

test("no copy puts a second cable into a jack", () => {
  const page = (index: number) => store().scene.schematicDocuments?.[index];
  const network = store().addSchematicDevice("legacy:network") ?? "";
  store().addSchematicDocument({ name: "Room" });
  // This stands for the network device on the first page and shares its jacks, so a cable drawn
  // here fills a jack there.
  const shown = store().addSchematicDeviceImpersonation(network) ?? "";
  const panel = store().addSchematicDevice("legacy:touchpanel") ?? "";
  const uplink = store().linkSchematicDevices(shown, panel) ?? "";
  store().setSchematicLinkCableId(uplink, "N-7");
  store().addSchematicDocument({ name: "Room 2", seedFromActive: true });
  expect(page(2)?.devices).toHaveLength(2);
  // The copied page also refers to the one network device. Its jack holds N-7 already, so the
  // copied wire has to go, though both devices come along.
  expect(page(2)?.links).toEqual([]);
  expect(store().userMessage).toBe("N-7 was left out: its jack has a cable already.");
});

test("a wire whose jack is gone since it was copied is left out, and says so", () => {
  const again = store().addSchematicDeviceImpersonation("D") ?? "";
  const source = store().addSchematicDevice("legacy:source") ?? "";
  const wire = store().linkSchematicDevices(source, again) ?? "";
  store().setSchematicLinkCableId(wire, "V-3");
  store().selectSchematicDevices([source, again]);
  store().copySelection();
  const groups = new Set(devices()[0]?.ports.map(portGroupKey));
  // With a quantity of 0 for each group, D loses its jacks, and the wire on the page goes with
  // them. The clip still has that wire.
  for (const key of groups) store().setPortGroupQuantity("D", key, 0);
  expect(store().scene.schematic?.links).toEqual([]);
  store().pasteClipboard();
  expect(store().scene.schematic?.links).toEqual([]);
  expect(store().userMessage).toBe("V-3 was left out: its jack is gone.");
});

test("a device drawn again stands for itself when its original is gone before it is pasted", () => {
  const again = store().addSchematicDeviceImpersonation("D") ?? "";
  store().selectSchematic(again);
  store().copySelection();
  // The original goes first and the second drawing after it, so by the time of the paste the clip
  // refers to a device that is no longer there.
  store().removeSchematicDevice("D");
  store().removeSchematicDevice(again);
  store().pasteClipboard();
  const [pasted] = devices();
  expect(pasted?.impersonatesId).toBeUndefined();
  store().updateSchematicDevice(pasted?.id ?? "", { refId: "TV-9" });
  // Taking a label of its own shows that the pasted device really is independent and does not look
  // for its original.
  expect(devices()[0]?.refId).toBe("TV-9");
});

test("the device of a wall plate is pasted with the jacks that the plate has now", () => {
  const plateId = store().createWallplate(true);
  const hdmi = store().addWallplateConnection(plateId, "hdmi");
  store().selectSchematic(devices().find((device) => device.wallplateId === plateId)?.id ?? "");
  store().copySelection();
  // The plate is changed after the copy: the clip knows the hdmi jack, while the plate has a bnc
  // jack in its place.
  store().addWallplateConnection(plateId, "bnc");
  store().deleteWallplateConnection(plateId, hdmi);
  store().pasteClipboard();
  const jacks = devices().flatMap(({ wallplateId, ports }) =>
    wallplateId ? [ports.map(({ connector }) => connector)] : [],
  );
  // Both devices, the old and the pasted one, follow the plate and not the clip.
  expect(jacks).toEqual([["bnc"], ["bnc"]]);
  // Else wires edited later would be lost in the file.
  const { links, versions = [] } = store().scene.schematic ?? {};
  expect(versions[0]?.links).toBe(links);
});

function planWithBackground(): Scene {
  const scene = sceneWithDevices();
  const pdfVector: PdfVector = {
    ...{ format: 1, unitsPerPt: 10, pageIndex: 0, width: 1000, height: 1000 },
    styles: [{}],
    pieces: ["0 M100 100L200 200", "0 M300 300L400 400"],
  };
  // A scale of 0.1 makes one unit of the page a tenth of a plan inch, so offsets in the plan count
  // tenfold on the page.
  const transform = { scale: 0.1, rotationDeg: 0, originX: 0, originY: 0 };
  const plan = scene.planDocuments?.[0];
  if (plan) {
    plan.underlay = {
      ...{ kind: "pdfVector", pdfVector, transform },
      ...{ opacity: 1, visible: true, locked: false },
    };
    const version = plan.versions[0];
    // Plan and open version share one background object, so they cannot differ when the scene is
    // loaded.
    if (version) version.underlay = plan.underlay;
  }
  scene.view = { layout: "single", panes: ["plan"], active: "plan" };
  return scene;
}

test("pieces of a plan's background are pasted beside the original, or where the pointer is", () => {
  store().loadScene(planWithBackground());
  const pieces = () => {
    const underlay = store().scene.planDocuments?.[0]?.underlay;
    return underlay?.kind === "pdfVector" ? underlay.pdfVector?.pieces : undefined;
  };
  store().selectPlanBackgroundPieces([0]);
  expect(store().copySelection()).toBe(true);
  store().pasteClipboard();
  // One step is 120 units to the right and 120 towards smaller y: 100 becomes 220 and −20.
  expect(pieces()?.at(-1)).toBe("0 M220 -20L320 80");
  // Ids are positions in the list: two pieces were there, so the pasted one is number 2.
  expect(store().planBackgroundSelection?.ids).toEqual([2]);

  // 30 plan inches are 300 units of the page; far outside of it the pointer doesn't count.
  pointer.offset = { dx: 30, dy: 0 };
  store().pasteClipboard();
  expect(pieces()?.at(-1)).toBe("0 M400 100L500 200");
  pointer.offset = { dx: 3000, dy: 0 };
  store().pasteClipboard();
  // Two pastes were made before this one, so it lies three steps from the original: 100 + 360 =
  // 460 and 100 − 360 = −260.
  expect(pieces()?.at(-1)).toBe("0 M460 -260L560 -160");
});

test("a whole plan is copied without its markers, and the user hears how they are", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const room = { planDocumentId, viewKind: "elevation", bearingDeg: 0, width: 120 } as const;
  const { tagId } = store().placePlanWallTag({ ...room, center: { x: 0, y: 0 } });
  store().setActiveView("plan");
  const display = store().addComponentFromPart("samsung-qb65c") ?? "";
  // A marker and a display are selected together. The copy succeeds for the display, and the
  // message tells what became of the marker.
  store().selectMany([tagId, display]);
  expect(store().copySelection()).toBe(true);
  expect(store().userMessage).toMatch(/^Markers are copied one at a time/);
});

test.each([
  ["", () => {}],
  [", also when the project was opened again", () => store().loadScene(store().scene)],
  [
    ", also when it was on another plan",
    () => {
      // The marker is put on a second plan and cut from there again, so it has been away from its
      // first wall for two moves when it returns.
      const planId = plan()?.id ?? "";
      store().setActivePlanDocumentId(store().addPlanDocument("Level 2"));
      store().pasteClipboard();
      store().cutSelection();
      store().setActivePlanDocumentId(planId);
    },
  ],
])(
  "a marker that was cut goes to the pointer with all that hangs on its wall%s",
  (_, meanwhile) => {
    store().setActiveView("elevation");
    add("generic-65", { view: "elevation", u: 30, v: 60 });
    store().setActiveView("plan");
    const { tagId } = markWall();
    add("qsys-tsc-70-g3", { view: "plan", u: -20, v: 1 });
    const onWall = () => store().scene.wallElevations?.map((wall) => wall.components.map(place));
    // Taken before the cut: the paste has to bring the equipment back to exactly these places on
    // its walls.
    const before = onWall();
    store().selectPlanWallTag(tagId);
    store().cutSelection();
    meanwhile();
    pointer.offset = { dx: 0, dy: 200 };
    store().pasteClipboard();
    expect(onWall()).toEqual(before);
    const places = plan()?.components.map((item) => place(item).slice(0, 2));
    // Everything moved by 200 with the marker, and u stayed. The sort compares text, which is why
    // −20 comes before −30.
    expect(places?.sort()).toEqual([
      [-20, 201.27],
      [-30, 201.25],
    ]);
  },
);

test("connectors and markup of a plate are copied, cut and pasted together", () => {
  const plates = () => store().scene.wallplates ?? [];
  const first = store().createWallplate(false);
  const jack = store().addWallplateConnection(first, "xlr-3-female", { x: 1, y: 1 });
  const mark = store().addWallplateAnnotation(first, {
    type: "rect",
    x: 60,
    y: 60,
    w: 120,
    h: 120,
  });
  store().setActiveView("plate");
  store().selectPlateItems([jack, mark], jack);
  expect(store().cutSelection()).toBe(true);
  expect(plates()[0]).toMatchObject({ connections: [], annotations: [] });

  store().createWallplate(false);
  // The offset is in inches of the plate, so the connector at 1 and 1 should arrive at 1.5 and 2.
  pointer.offset = { dx: 0.5, dy: 1 };
  expect(store().pasteClipboard()).toBe(true);
  const [insert] = plates()[1]?.connections ?? [];
  const [box] = plates()[1]?.annotations ?? [];
  expect(insert).toMatchObject({ name: "XLR 3F", x: 1.5, y: 2 });
  // Markup is measured in 120ths of the connector's unit. Before the cut the distance was 60 / 120
  // − 1 = −0.5, and it has to be the same after the paste.
  expect((box?.x ?? 0) / 120 - (insert?.x ?? 0)).toBeCloseTo(-0.5);
  expect(store().plateSelectedIds).toEqual([insert?.id, box?.id]);
});

test("a connector that finds only taken places on its plate says so", () => {
  const plate = store().createWallplate(false);
  store().setActiveView("plate");
  for (let i = 0; i < 2; i++) store().addWallplateConnection(plate, "hdmi");
  // The third connector is set at 9 and 9 by hand, apart from the two that were placed by
  // themselves.
  store().selectPlateItems([store().addWallplateConnection(plate, "hdmi", { x: 9, y: 9 })]);
  store().copySelection();
  store().pasteClipboard();
  // The message names the pasted connector, the fourth on the plate, and not the one that was
  // copied.
  expect(store().userMessage).toMatch(/^“HDMI 4” has no free place on this plate\./);
});

test.each([
  [
    "sheet",
    0.25,
    () => store().addSheetAnnotation({ type: "rect", x: 0, y: 1, w: 1, h: 1 }),
    () => store().scene.sheet?.pages[0]?.annotations,
  ],
  [
    "plate",
    0.2,
    () => store().addWallplateConnection(store().createWallplate(false), "hdmi", { x: 1, y: 1 }),
    () => store().scene.wallplates?.[0]?.connections,
  ],
  [
    "elevation",
    6,
    () => store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 0, v: 50 }) ?? "",
    () =>
      store().scene.components.flatMap(({ placement }) =>
        placement.type === "absolute" ? placement.pos : [],
      ),
  ],
] as const)("on a %s, too, each paste goes a step farther: %d", (view, step, add, places) => {
  store().setActiveView(view);
  const id = add();
  // Each kind of surface keeps its selection in its own way, so each has its own call.
  if (view === "sheet") store().selectSheetItems([id]);
  else if (view === "plate") store().selectPlateItems([id]);
  else store().select(id);
  const start = places()?.[0]?.x ?? 0;
  store().copySelection();
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  const away = places()?.map(({ x }) => x - start);
  // Places are taken relative to the original, which itself stays at 0. closeTo allows for
  // rounding in sums such as 0.2 + 0.2.
  expect(away).toEqual([0, step, 2 * step].map((steps) => expect.closeTo(steps)));
});

test("what can't be copied is named, and leaves the clipboard as it was", () => {
  store().copySelection();
  const mark = store().addSchematicAnnotation({ type: "rect", x: 0, y: 0, w: 9, h: 9 });
  store().selectSchematic(mark);
  expect(store().copySelection()).toBe(false);
  expect(store().userMessage).toMatch(/^On schematics, only devices/);
  // The clip is still the device copied at the start, since the refused copy did not replace it
  // with nothing.
  expect(store().pasteClipboard()).toBe(true);
  expect(devices()).toHaveLength(2);
});

test("the number of a deleted cable is free again", () => {
  const numbers = () => store().scene.schematic?.links.map(({ cableId }) => cableId);
  const [from, to] = ["source", "display"].map((role) =>
    store().addSchematicDevice(`legacy:${role}`),
  );
  const wire = () => store().linkSchematicDevices(from ?? "", to ?? "") ?? "";
  const first = wire();
  // The older version keeps the first wire with V-001. A wire that is left in an old version alone
  // must not block the number for new ones.
  store().addSchematicVersion();
  store().removeSchematicLink(first);
  wire();
  expect(numbers()).toEqual(["V-001"]);
});
