/**
 * An older version of a drawing is open behind the user's back. Edits made elsewhere reach the last
 * version alone, and an edit of the older version in front stays there.
 */
import { beforeEach, expect, test } from "vitest";
import type { Id, SheetViewport } from "../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { commitInlineEdit } from "../sheets/commands/cellEdits";
import { viewportContent } from "../sheets/model/viewports/viewportContent";
import { editorStore } from "./editorStore";
import { sceneInWork } from "./model/editScope";

const store = editorStore.getState;
const pages = () => store().scene.schematicDocuments ?? [];
const wall = () => store().scene.wallElevations?.[0];

beforeEach(() => store().newProject());

/** Adds a version and goes back to the one before. Gives the id of the new one. */
const openOlder = {
  page(): Id {
    const older = store().scene.schematic?.currentVersionId ?? "";
    const last = store().addSchematicVersion();
    store().setSchematicVersion(older);
    return last;
  },
  wall(): void {
    const { id = "", currentVersionId = "" } = wall() ?? {};
    store().addElevationVersion(id);
    store().setElevationVersion(id, currentVersionId);
  },
};

const devicesInVersions = () => pages()[0]?.versions.map(({ devices }) => devices.length);
const panelsInVersions = () =>
  wall()?.versions.map(
    ({ components }) => components.filter(({ kind }) => kind === "rackItem").length,
  );

/** What a sheet shows of a page that it has in this version. */
function onSheet(page: number, version: number) {
  const viewport: SheetViewport = {
    ...{ id: "v", view: "schematic", x: 0, y: 0, scale: 48 },
    schematicDocumentId: pages()[page]?.id,
    pinnedVersionId: pages()[page]?.versions[version]?.id,
  };
  const content = viewportContent(store().scene, viewport);
  if (content.kind !== "schematic") throw new Error("The sheet shows no schematic.");
  const { page: drawn } = content.model;
  return { labels: drawn.devices.map(({ label }) => label), page: content.page, drawn };
}

test("racks change in the wall's last version", () => {
  store().setActiveView("elevation");
  const rack = store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  store().setActiveView("schematic");
  const amplifier = store().addSchematicDevice("lea-connect-354") ?? "";
  openOlder.wall();
  store().setActiveView("schematic");
  expect(store().placeSchematicDeviceInRack(amplifier, rack ?? "")).toBe(true);
  expect(panelsInVersions()).toEqual([0, 1]);
  store().setSchematicDeviceRu(amplifier, "none");
  expect(panelsInVersions()).toEqual([0, 0]);
});

test("a duplicate is a copy of what is seen, also of an older version", () => {
  const device = store().addSchematicDevice("lea-connect-354") ?? "";
  openOlder.page();
  store().setSchematicVersion(pages()[0]?.versions[1]?.id ?? "");
  store().removeSchematicDevice(device);
  store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
  store().addSchematicDocument({ seedFromActive: true });
  expect(store().scene.schematic?.devices).toHaveLength(1);

  store().setActiveView("elevation");
  openOlder.wall();
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  store().setCeiling({ height: 144 });
  store().addWallElevation({ seedFromActive: true });
  expect(store().scene).toMatchObject({ components: [{}], ceiling: { height: 144 } });

  const sheet = () => store().scene.sheet?.pages.at(-1);
  const { id = "", currentVersionId = "" } = sheet() ?? {};
  store().addSheetTag({ x: 2, y: 2 });
  store().addSheetPageVersion(id);
  store().removeSheetTag(sheet()?.tags[0]?.id ?? "");
  store().setSheetPageVersion(id, currentVersionId);
  store().duplicateSheetPage();
  expect(sheet()).toMatchObject({ sheetNumber: "AV101", tags: [{}] });
});

test("walls and plates change the page's last version", () => {
  const plate = store().createWallplate(true);
  const last = openOlder.page();
  store().setActiveView("elevation");
  store().placeComponentOnSchematic(store().addComponentFromPart("samsung-qb65c") ?? "");
  expect(devicesInVersions()).toEqual([1, 2]);
  store().setActiveView("plate");
  store().deleteWallplate(plate);
  expect(devicesInVersions()).toEqual([1, 1]);
  store().setSchematicVersion(last);
  expect(pages()[0]?.devices).toHaveLength(1);
});

test("what an older page sends to a wall is placed once, and known to the last version", () => {
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  const last = openOlder.page();
  for (let i = 0; i < 2; i++) {
    store().setActiveView("schematic");
    store().placeSchematicOnElevation(display);
  }
  expect(wall()?.components).toHaveLength(1);
  store().setSchematicVersion(last);
  expect(pages()[0]?.devices[0]?.elevationComponentId).toBe(wall()?.components[0]?.id);
});

test("a name given in an older page is a matter of that version", () => {
  const device = store().addSchematicDevice("legacy:dsp") ?? "";
  store().updateSchematicDevice(device, { label: "DSP" });
  store().addSchematicDocument();
  store().addSchematicDeviceImpersonation(device);
  store().setActiveSchematicId("schem-1");
  const last = openOlder.page();
  store().updateSchematicDevice(device, { label: "Trial" });
  const seen = () => [onSheet(0, 0), onSheet(0, 1), onSheet(1, 0)].map(({ labels }) => labels[0]);
  expect(seen()).toEqual(["Trial", "DSP", "DSP"]);
  store().setSchematicVersion(last);
  expect(seen()).toEqual(["Trial", "DSP", "DSP"]);
});

function cutAndPaste(...deviceIds: Id[]): void {
  store().selectSchematicDevices(deviceIds);
  store().cutSelection();
  store().pasteClipboard();
}

test("an edit of an older page gives a device all that it has on other pages today, and these stay", () => {
  store().addSchematicDocument();
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().setActiveSchematicId("schem-1");
  const drawing = store().addSchematicDeviceImpersonation(display) ?? "";
  openOlder.page();
  store().setActiveSchematicId(pages()[1]?.id ?? "");
  store().updateSchematicDevice(display, { label: "TV", refId: "TV-9" });
  store().setActiveSchematicId("schem-1");
  const inWork = () => sceneInWork(store().scene).schematicDocuments;
  const before = inWork();
  expect(onSheet(0, 0).labels).toEqual(["Samsung QB65C"]);
  store().updateSchematicDevice(drawing, { ipAddress: "10.0.0.5" });
  expect(pages()[0]?.devices).toMatchObject([{ label: "TV", ipAddress: "10.0.0.5" }]);
  expect(onSheet(0, 0).drawn.refIds.get(drawing)).toBe("TV-9**");
  expect(inWork()?.map(({ devices }) => devices)).toEqual(before?.map(({ devices }) => devices));
});

test("a device that has moved on is edited in the older page that still shows it", () => {
  const device = store().addSchematicDevice("legacy:dsp") ?? "";
  const other = store().addSchematicDocument();
  store().setActiveSchematicId("schem-1");
  const last = openOlder.page();
  store().setSchematicVersion(last);
  store().selectSchematicDevices([device]);
  store().cutSelection();
  store().setActiveSchematicId(other);
  store().pasteClipboard();
  store().setActiveSchematicId("schem-1");
  store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
  store().updateSchematicDevice(device, { label: "Mixer" });
  expect([onSheet(0, 0).labels, onSheet(0, 1).labels]).toEqual([["Mixer"], []]);
  expect(onSheet(1, 0).labels).not.toContain("Mixer");
  expect(onSheet(0, 0).drawn.refIds.get(device)).toBe("DSP-1");
});

test("a plate that is cut and pasted on an older page has the jacks and wires that it had there", () => {
  const plate = store().createWallplate(true);
  const jack = store().addWallplateConnection(plate, "hdmi");
  const [{ id: block } = { id: "" }] = pages()[0]?.devices ?? [];
  store().linkSchematicDevices(block, store().addSchematicDevice("legacy:display") ?? "");
  openOlder.page();
  store().deleteWallplateConnection(plate, jack);
  const links = pages()[0]?.links;
  expect(links).toHaveLength(1);
  cutAndPaste(block);
  expect(pages()[0]?.links).toEqual(links);
});

test("a mark dragged in an older page moves on its sheet at once", () => {
  const mark = store().addSchematicAnnotation({ type: "rect", x: 0, y: 0, w: 20, h: 20 });
  openOlder.page();
  store().moveSchematicAnnotation(mark, 50, 0);
  store().endChange();
  expect(onSheet(0, 0).page?.annotations[0]?.x).toBe(50);
});

test("a wire that ends on an older page joins both pages as they are in work", () => {
  const display = store().addSchematicDevice("legacy:display") ?? "";
  store().addSchematicDocument();
  const source = store().addSchematicDevice("legacy:source") ?? "";
  store().setActiveSchematicId("schem-1");
  const last = openOlder.page();
  const wire = store().linkSchematicDevices(source, display);
  const wires = () => pages().map(({ versions }) => versions.map(({ links }) => links.length));
  expect(wires()).toEqual([[0, 1], [1]]);
  // There the user sees it.
  expect(store().scene.schematic?.currentVersionId).toBe(last);
  expect(store().selectedSchematicLinkIds).toEqual([wire]);

  store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
  const spare = store().addSchematicDevice("legacy:display") ?? "";
  expect(store().linkSchematicDevices(source, spare)).toBeNull();
  expect(store().userMessage).toMatch("isn't in Version 2");
});

test("the version before a deleted one is in work again", () => {
  const device = store().addSchematicDevice("legacy:dsp") ?? "";
  const other = store().addSchematicDocument();
  const copy = store().addSchematicDeviceImpersonation(device) ?? "";
  store().setActiveSchematicId("schem-1");
  store().removeSchematicVersion(openOlder.page());
  store().setActiveSchematicId(other);
  store().updateSchematicDevice(copy, { label: "DSP" });
  expect([onSheet(0, 0).labels, onSheet(1, 0).labels]).toEqual([["DSP"], ["DSP"]]);
});

test("the schematic knows a plate by its last version", () => {
  const plate = store().createWallplate(true);
  const older = store().scene.wallplates?.[0]?.currentVersionId ?? "";
  store().addWallplateVersion(plate);
  store().addWallplateConnection(plate, "xlr");
  expect(pages()[0]?.devices[0]?.ports).toHaveLength(1);
  store().setWallplateVersion(plate, older);
  expect(pages()[0]?.devices[0]?.ports).toHaveLength(1);
});

test("plates that an older page shows are edited themselves, and the page stays as it is", () => {
  const plate = store().createWallplate(true);
  const jack = store().addWallplateConnection(plate, "hdmi");
  openOlder.page();
  store().addWallplateConnection(plate, "xlr");
  const older = pages()[0]?.devices;
  store().renameWallplateConnection(plate, jack, "Table");
  expect(store().userMessage).toBe("Changed in Version 2.");
  expect(store().scene.wallplates?.[0]?.connections[0]?.name).toBe("Table");
  expect(pages()[0]?.devices).toBe(older);
});

test("an older plate goes to the page in work", () => {
  const plate = store().createWallplate(false);
  store().addWallplateVersion(plate);
  store().setWallplateVersion(plate, store().scene.wallplates?.[0]?.versions[0]?.id ?? "");
  store().setActiveView("plate");
  store().placeWallplate(plate);
  expect(pages()[0]?.devices).toHaveLength(1);
});

test("a rack on an older plan takes equipment", () => {
  store().setActiveView("elevation");
  const rack = store().addComponentFromPartAt("ma-bgr-2527", { view: "elevation", u: 0, v: 20 });
  store().beginPlaceComponentOnPlan(rack ?? "");
  store().placeSchematicAtPlanPoint(50, 50);
  const { id = "", currentVersionId = "" } = store().scene.planDocuments?.[0] ?? {};
  store().addPlanVersion(id);
  store().setPlanVersion(id, currentVersionId);
  store().addComponentFromPartAt("lea-connect-354", { view: "plan", u: 50, v: 50 });
  expect(panelsInVersions()).toEqual([1]);
});

test("who is asked for a place on a plan sees what stands there today", () => {
  const plan = () => store().scene.planDocuments?.[0];
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  const { id = "", currentVersionId = "" } = plan() ?? {};
  const last = store().addPlanVersion(id);
  store().setPlanVersion(id, currentVersionId);
  store().beginPlaceSchematicOnPlan(display);
  expect(plan()?.currentVersionId).toBe(last);
});

test("what is cut out of one page goes to the last version of another, a copy to the one that is open", () => {
  const display = store().addSchematicDevice("legacy:display") ?? "";
  const other = store().addSchematicDocument();
  openOlder.page();
  const devices = () =>
    pages().map(({ versions }) => versions.map((version) => version.devices.map(({ id }) => id)));
  store().setActiveSchematicId("schem-1");
  store().selectSchematicDevices([display]);
  store().copySelection();
  store().setActiveSchematicId(other);
  store().pasteClipboard();
  expect(devices()).toEqual([[[display]], [[expect.any(String)], []]]);

  store().undo();
  store().setActiveSchematicId("schem-1");
  store().selectSchematicDevices([display]);
  store().cutSelection();
  store().setActiveSchematicId(other);
  store().pasteClipboard();
  expect(devices()).toEqual([[[]], [[], [display]]]);
});

test("a marker that is pasted into an older plan comes into sight with the last version", () => {
  const plan = () => store().scene.planDocuments?.[0];
  const { id = "", currentVersionId = "" } = plan() ?? {};
  const wall = {
    center: { x: 60, y: 0 },
    bearingDeg: 0,
    width: 120,
    viewKind: "elevation",
  } as const;
  store().placePlanWallTag({ ...wall, planDocumentId: id });
  store().copySelection();
  store().addPlanVersion(id);
  store().setPlanVersion(id, currentVersionId);
  store().pasteClipboard();
  expect(plan()?.wallTags.map((tag) => tag.id)).toContain(store().selectedPlanWallTagId);
});

test("tables can be typed into while an older page is open", () => {
  openOlder.page();
  store().setSchematicVersion(pages()[0]?.versions[1]?.id ?? "");
  const deviceId = store().addSchematicDevice("legacy:dsp") ?? "";
  store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
  store().setActiveView("sheet");
  expect(commitInlineEdit({ kind: "device", deviceId, field: "label" }, "Mixer", "DSP")).toBe(true);
  expect(onSheet(0, 1).labels).toEqual(["Mixer"]);
});

test("who goes on from an older page isn't told that wires of the newer one are lost", () => {
  const from = store().addSchematicDevice("legacy:switcher") ?? "";
  store().addSchematicVersion();
  store().linkSchematicDevices(from, store().addSchematicDevice("legacy:display") ?? "", true);
  store().setSchematicVersion(pages()[0]?.versions[0]?.id ?? "");
  store().addSchematicVersion();
  expect(store().userMessage).toBeNull();
});

test("a device is shown on the page to which it has gone, not on an older one", () => {
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(display);
  const other = store().addSchematicDocument();
  store().setActiveView("schematic");
  store().setActiveSchematicId("schem-1");
  openOlder.page();
  store().placeComponentOnSchematic(wall()?.components[0]?.id ?? "", other);
  expect(store().scene.schematic?.id).toBe(other);
});

test("an older page is the same after saving and opening, whatever its plates are today", () => {
  const plate = store().createWallplate(true);
  const jacks = ["A", "B"].map((name) => {
    const id = store().addWallplateConnection(plate, "hdmi");
    store().renameWallplateConnection(plate, id, name);
    return id;
  });
  openOlder.page();
  store().renameWallplateConnection(plate, jacks[0] ?? "", "Z");
  const older = pages()[0]?.devices;
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  expect(pages()[0]?.devices).toEqual(older);
});
