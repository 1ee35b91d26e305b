import { beforeEach, expect, test } from "vitest";
import { jack } from "../../tests/fixtures/schematicPage";
import type { Id, SheetViewport } from "../foundations/model/scene";
import { parseProjectFile, serializeProject } from "../project/model/projectFile";
import { viewportContent } from "../sheets/model/viewports/viewportContent";
import { editorStore } from "./editorStore";

const store = editorStore.getState;
const pages = () => store().scene.schematicDocuments ?? [];
const [walls, plans] = [
  () => store().scene.wallElevations ?? [],
  () => store().scene.planDocuments ?? [],
];

/** The device that is drawn on both pages: "dsp" is the first drawing, "copy" the other. */
let dsp: Id;
let copy: Id;
const device = (id: Id) =>
  pages()
    .flatMap((page) => page.devices)
    .find((item) => item.id === id);

function openVersion(page: number, version: number): void {
  store().setActiveSchematicId(pages()[page]?.id ?? "");
  store().setSchematicVersion(pages()[page]?.versions[version]?.id ?? "");
}

/** What a sheet shows of a version: under each device its name and its reference id. */
function onSheet(page: number, version: number) {
  const schematicDocumentId = pages()[page]?.id;
  const pinnedVersionId = pages()[page]?.versions[version]?.id;
  const viewport: SheetViewport = {
    ...{ id: "v", view: "schematic", x: 0, y: 0, scale: 48 },
    schematicDocumentId,
    pinnedVersionId,
  };
  const content = viewportContent(store().scene, viewport);
  if (content.kind !== "schematic") return [];
  const { devices, refIds } = content.model.page;
  return devices.map(({ id, label, ports }) => [label, refIds.get(id), ports.length]);
}

beforeEach(() => {
  store().newProject();
  dsp = store().addSchematicDevice("legacy:dsp") ?? "";
  store().updateSchematicDevice(dsp, { label: "Old", refId: "D-7" });
  store().addSchematicDocument();
  copy = store().addSchematicDeviceImpersonation(dsp) ?? "";
});

test("a look at an old page leaves it as it was, whatever other pages say by now", () => {
  store().addSchematicVersion();
  const older = onSheet(1, 0);
  store().updateSchematicDevice(copy, { label: "New" });
  openVersion(1, 0);
  expect(device(copy)?.label).toBe("Old");
  openVersion(1, 1);
  expect(onSheet(1, 0)).toEqual(older);
  // The mark goes with the other drawing.
  store().removeSchematicDocument(pages()[0]?.id ?? "");
  expect(onSheet(0, 0)).toEqual([["Old", "D-7", 5]]);
});

test("a device lives on where it is still drawn, and what is changed there meanwhile stays", () => {
  openVersion(0, 0);
  store().addSchematicVersion();
  store().addPortType(dsp, "hdmi");
  const [port] = device(copy)?.ports.filter(({ format }) => format === "hdmi") ?? [];
  store().setActiveSchematicId(pages()[1]?.id ?? "");
  const display = store().addSchematicDevice("legacy:display") ?? "";
  const wire = store().linkSchematicPorts(
    { deviceId: copy, portId: port?.id ?? "" },
    jack(display, "p1"),
    true,
  );
  expect(wire).not.toBeNull();

  // The older version has the device without that jack.
  openVersion(0, 0);
  expect(pages()[1]?.links).toMatchObject([{ id: wire }]);
  store().setActiveSchematicId(pages()[1]?.id ?? "");
  store().updateSchematicDevice(copy, { ipAddress: "10.0.0.7" });
  openVersion(0, 1);
  expect([device(dsp)?.ipAddress, device(copy)?.ipAddress]).toEqual(["10.0.0.7", "10.0.0.7"]);

  // A still newer one lacks it altogether.
  store().addSchematicVersion();
  store().removeSchematicDevice(dsp);
  expect(device(copy)).toMatchObject({ refId: "D-7", ipAddress: "10.0.0.7" });
  openVersion(0, 1);
  store().addSchematicVersion();
  expect(device(copy)?.impersonatesId).toBeUndefined();
  expect(pages()[1]?.links).toMatchObject([{ id: wire }]);
});

test("a look at an older page renames nothing on walls and plans", () => {
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(display);
  store().beginPlaceSchematicOnPlan(display);
  store().placeSchematicAtPlanPoint(300, 300);
  openVersion(1, 0);
  store().addSchematicVersion();
  store().updateSchematicDevice(display, { partNumber: "QB75C", label: "Screen" });
  const rooms = () => [...walls(), ...plans()].map(({ components }) => components);
  const newer = rooms();
  expect(newer.flat()).toMatchObject([{ model: "QB75C" }, { model: "QB75C" }]);
  openVersion(1, 0);
  expect(device(display)?.partNumber).toBeUndefined();
  expect(rooms()).toEqual(newer);
  openVersion(1, 1);
  expect(rooms()).toEqual(newer);
});

test("an edit counts for the older version that is in front, and else for the project", () => {
  const wall = walls()[0]?.id ?? "";
  const display = store().addSchematicDevice("samsung-qb65c") ?? "";
  store().placeSchematicOnElevation(display);
  const [older, newer] = [
    walls()[0]?.currentVersionId ?? "",
    store().addElevationVersion(wall) ?? "",
  ];
  const modelIn = (version: number) => walls()[0]?.versions[version]?.components[0]?.model;

  store().setElevationVersion(wall, older);
  store().setActiveView("schematic");
  store().updateSchematicDevice(display, { partNumber: "QB75C" });
  store().setElevationVersion(wall, newer);
  expect([modelIn(0), modelIn(1), device(display)?.partNumber]).toEqual([
    "QB65C",
    "QB75C",
    "QB75C",
  ]);

  store().setElevationVersion(wall, older);
  store().setActiveView("elevation");
  store().updateComponent(store().scene.components[0]?.id ?? "", { model: "QB55C" });
  store().setElevationVersion(wall, newer);
  expect([modelIn(0), modelIn(1), device(display)?.partNumber]).toEqual([
    "QB55C",
    "QB75C",
    "QB75C",
  ]);
});

test("a drag on the older version of a page that is in front moves nothing on the newer one", () => {
  const mark = store().addSchematicAnnotation({ type: "rect", x: 0, y: 0, w: 20, h: 20 });
  store().addSchematicVersion();
  openVersion(1, 0);
  store().setActiveView("schematic");
  for (const x of [10, 20, 30]) store().moveSchematicAnnotation(mark, x, 0);
  store().endChange();
  const [older, newer] = pages()[1]?.versions ?? [];
  expect([older, newer].map((version) => version?.annotations[0]?.x)).toEqual([30, 0]);
  expect(store().scene.schematic?.currentVersionId).toBe(older?.id);
});

test("an item that was moved since is still in older drawings, but comes back to none of them", () => {
  store().placeSchematicOnElevation(dsp);
  store().beginPlaceSchematicOnPlan(dsp);
  store().placeSchematicAtPlanPoint(300, 300);
  const [wall, plan] = [walls()[0]?.id ?? "", plans()[0]?.id ?? ""];
  const [otherWall, otherPlan] = [store().addWallElevation(), store().addPlanDocument()];
  store().addElevationVersion(wall);
  store().addPlanVersion(plan);
  store().placeSchematicOnElevation(dsp, otherWall);
  store().beginPlaceSchematicOnPlan(dsp, otherPlan);
  store().placeSchematicAtPlanPoint(10, 10);
  const counts = () => [...walls(), ...plans()].map(({ components }) => components.length);
  expect(counts()).toEqual([0, 1, 0, 1]);

  store().setElevationVersion(wall, walls()[0]?.versions[0]?.id ?? "");
  store().setPlanVersion(plan, plans()[0]?.versions[0]?.id ?? "");
  expect(counts()).toEqual([1, 1, 1, 1]);
  store().addElevationVersion(wall);
  store().addPlanVersion(plan);
  expect(counts()).toEqual([0, 1, 0, 1]);
});

/** A plate with its block on the page; only its newer version has the jack. */
function plateWithNewJack() {
  const plate = store().createWallplate(true);
  const block = store().scene.schematic?.devices.at(-1)?.id ?? "";
  const older = store().scene.wallplates?.[0]?.currentVersionId ?? "";
  const newer = store().addWallplateVersion(plate) ?? "";
  const connector = store().addWallplateConnection(plate, "hdmi");
  return { plate, block, older, newer, connector };
}

test("a plate that loses a jack with its older version loses the wire, and undo brings it back", () => {
  const { plate, block, older, connector } = plateWithNewJack();
  const display = store().addSchematicDevice("legacy:display") ?? "";
  const wire = store().linkSchematicPorts(
    jack(block, `wp-${connector}`, "right"),
    jack(display, "p1"),
  );
  const links = () => pages()[1]?.links.map(({ id }) => id);
  expect(links()).toEqual([wire]);
  store().setWallplateVersion(plate, older);
  expect(links()).toEqual([wire]);
  store().addWallplateVersion(plate);
  expect([device(block)?.ports, links()]).toEqual([[], []]);
  expect(store().userMessage).toBe("V-001 lost its jack and was deleted. Undo brings it back.");
  store().undo();
  expect(links()).toEqual([wire]);
});

test("wires go that don't fit the jacks of an older plate, but those that were forced", () => {
  const plate = store().createWallplate(true);
  const block = store().scene.schematic?.devices.at(-1)?.id ?? "";
  const connectors = [1, 2].map(() => store().addWallplateConnection(plate, "ethercon") ?? "");
  const versions = () => store().scene.wallplates?.[0]?.versions ?? [];
  store().addWallplateVersion(plate);
  for (const id of connectors) store().setWallplateConnectionFace(plate, id, "hdmi");
  const display = store().addSchematicDevice("legacy:display") ?? "";
  const audio = { deviceId: copy, portId: device(copy)?.ports[0]?.id ?? "" };
  const at = (connector = "") => jack(block, `wp-${connector}`, "right");
  const [video, forced] = [
    store().linkSchematicPorts(at(connectors[0]), jack(display, "p1")),
    store().linkSchematicPorts(at(connectors[1]), audio, true),
  ];
  const links = () => pages()[1]?.links.map(({ id }) => id);
  expect(links()).toEqual([video, forced]);

  store().setWallplateVersion(plate, versions()[0]?.id ?? "");
  store().addWallplateVersion(plate);
  expect(links()).toEqual([forced]);
  expect(store().userMessage).toBe("V-001 no longer fits and was deleted. Undo brings it back.");

  // The same for an older version of the page, which has the wire.
  store().undo();
  store().addSchematicVersion();
  store().removeSchematicLink(video ?? "");
  store().addWallplateVersion(plate);
  openVersion(1, 0);
  store().addSchematicVersion();
  expect(links()).toEqual([forced]);
  expect(store().userMessage).toBe("V-001 no longer fits and was deleted. Undo brings it back.");
});

test("a device that was moved since stays there, and a wire whose jack was taken goes", () => {
  const [source = "", display = ""] = ["switcher", "display"].map(
    (kind) => store().addSchematicDevice(`legacy:${kind}`) ?? "",
  );
  const wire = store().linkSchematicPorts(jack(source, "p5"), jack(display, "p1")) ?? "";
  const older = pages()[1]?.currentVersionId ?? "";
  store().addSchematicVersion();
  store().removeSchematicLink(wire);
  store().selectSchematicDevices([display]);
  store().cutSelection();
  openVersion(0, 0);
  store().pasteClipboard();
  const goOn = () => {
    store().setActiveSchematicId(pages()[1]?.id ?? "");
    store().setSchematicVersion(older);
    store().addSchematicVersion();
    return pages().map(({ links }) => links.map(({ id }) => id));
  };
  const homes = () => pages().map(({ devices }) => devices.some(({ id }) => id === display));
  expect([goOn(), homes()]).toEqual([
    [[wire], [wire]],
    [true, false],
  ]);

  store().removeSchematicLink(wire);
  openVersion(0, 0);
  const other = store().addSchematicDevice("legacy:switcher") ?? "";
  const taken = store().linkSchematicPorts(jack(other, "p5"), jack(display, "p1"));
  expect(goOn()).toEqual([[taken], []]);
  expect(store().userMessage).toBe("V-001 lost its jack and was deleted. Undo brings it back.");
});

test("loudspeakers in parallel keep both wires when their page comes back from an older version", () => {
  const amplifier = store().addSchematicDevice("lea-connect-354") ?? "";
  openVersion(0, 0);
  store().addSchematicVersion();
  const wires = [1, 2].map(() => {
    const speaker = store().addSchematicDevice("speaker-jbl-control-26c") ?? "";
    return store().linkSchematicPorts(jack(amplifier, "spk-out-1"), jack(speaker, "spk-in"));
  });
  const links = () => pages()[1]?.links.map(({ id }) => id);
  expect(links()).toEqual(wires);
  openVersion(0, 0);
  store().addSchematicVersion();
  expect(links()).toEqual([]);
  store().loadScene(parseProjectFile(serializeProject(store().scene)).scene);
  openVersion(0, 1);
  store().addSchematicVersion();
  expect(links()).toEqual(wires);
});

test("a wire whose end has left a page meanwhile doesn't come back there", () => {
  const far = store().addSchematicDevice("legacy:display") ?? "";
  store().addSchematicVersion();
  openVersion(0, 0);
  const [source, near] = ["legacy:switcher", "legacy:display"].map(
    (product) => store().addSchematicDevice(product) ?? "",
  );
  const wire = store().linkSchematicDevices(source ?? "", far) ?? "";
  openVersion(1, 0);
  store().setActiveSchematicId(pages()[0]?.id ?? "");
  const move = { end: "to", target: jack(near ?? "", "p1") } as const;
  expect(store().rewireSchematicLinkEnd(wire, move)).toBe(true);
  openVersion(1, 1);
  expect(pages().map(({ links }) => links.length)).toEqual([1, 0]);
});

test("a cable whose far device was replaced meanwhile runs to the new one", () => {
  const near = store().addSchematicDevice("legacy:display") ?? "";
  const [far, spare] = [0, 1].map(() => {
    store().setActiveSchematicId(pages()[0]?.id ?? "");
    return store().addSchematicDevice("legacy:switcher") ?? "";
  });
  const wire = store().linkSchematicDevices(far ?? "", near) ?? "";
  for (const page of [1, 0]) {
    openVersion(page, 0);
    store().addSchematicVersion();
  }
  const jackOf = (id = "") => device(id)?.ports.find(({ direction }) => direction === "out")?.id;
  const target = { deviceId: spare ?? "", portId: jackOf(spare) ?? "" };
  expect(store().rewireSchematicLinkEnd(wire, { end: "from", target })).toBe(true);
  store().removeSchematicDevice(far ?? "");

  openVersion(1, 0);
  store().addSchematicVersion();
  const isTheSame = { id: wire, from: { deviceId: spare }, to: { deviceId: near } };
  expect(pages().map(({ links }) => links)).toMatchObject([[isTheSame], [isTheSame]]);
});

test("an older version of a plan keeps its paper and its scale", () => {
  const plan = plans()[0]?.id ?? "";
  store().setPlanPaper("ARCH-D", "landscape");
  store().applyPlanDrawingScale(48);
  const pinnedVersionId = plans()[0]?.currentVersionId;
  const viewport: SheetViewport = {
    ...{ id: "v", view: "plan", x: 0, y: 0, scale: 48 },
    planDocumentId: plan,
    pinnedVersionId,
  };
  const older = viewportContent(store().scene, viewport).bounds;
  store().addPlanVersion(plan);
  store().setPlanPaper("ARCH-C", "portrait");
  store().applyPlanDrawingScale(96);
  expect(viewportContent(store().scene, viewport).bounds).toEqual(older);
  store().setPlanVersion(plan, pinnedVersionId ?? "");
  expect(plans()[0]).toMatchObject({ drawingScale: 48, paper: { pageSize: "ARCH-D" } });
});

test("texts of an older version of an elevation keep their size", () => {
  const wall = walls()[0]?.id ?? "";
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  const pinnedVersionId = walls()[0]?.currentVersionId;
  const detail = { id: "v", x: 0, y: 0, scale: 7, scaleCustom: true };
  const viewport: SheetViewport = {
    ...detail,
    view: "elevation",
    wallElevationId: wall,
    pinnedVersionId,
  };
  const older = viewportContent(store().scene, viewport);
  store().addElevationVersion(wall);
  store().setWallElevationDrawingScale(wall, 96);
  expect(walls()[0]?.drawingScale).toBe(96);
  expect(viewportContent(store().scene, viewport)).toEqual(older);
});

test("versions of a project that an older release saved stay as they look when it is opened", () => {
  store().applyPlanDrawingScale(48);
  store().addPlanVersion();
  const file = JSON.parse(serializeProject(store().scene));
  for (const { versions } of file.scene.planDocuments) {
    for (const version of versions)
      for (const key of ["paper", "drawingScale"]) delete version[key];
  }
  store().loadScene(parseProjectFile(JSON.stringify(file)).scene);

  store().applyPlanDrawingScale(96);
  expect(plans()[0]?.versions.map(({ drawingScale }) => drawingScale)).toEqual([48, 96]);
});

test("no marker leads to an elevation that is gone, and no viewport to a marker that is", () => {
  const plan = plans()[0]?.id ?? "";
  const markWall = (planDocumentId: Id, wallElevationId: Id) => {
    const place = { center: { x: 60, y: 0 }, bearingDeg: 0, width: 120 };
    return store().placePlanWallTag({
      ...place,
      planDocumentId,
      wallElevationId,
      viewKind: "elevation",
    });
  };
  const [kept, deleted] = [store().addWallElevation(), store().addWallElevation()];
  markWall(plan, deleted);
  const older = plans()[0]?.currentVersionId ?? "";
  store().addPlanVersion(plan);
  store().removeWallElevation(deleted);
  expect(plans()[0]?.wallTags).toEqual([]);
  store().setPlanVersion(plan, older);
  store().addPlanVersion(plan);
  expect(plans()[0]?.wallTags).toEqual([]);

  const otherPlan = store().addPlanDocument();
  const { tagId } = markWall(otherPlan, kept);
  store().addSheetViewport("elevation", { planWallTagId: tagId });
  const viewport = () => store().scene.sheet?.pages[0]?.viewports[0];
  expect(viewport()).toMatchObject({ planWallTagId: tagId });
  store().removePlanDocument(otherPlan);
  expect(viewport()).not.toHaveProperty("planWallTagId");
});

test("a device that hangs on a wall hangs there in every version of its page", () => {
  openVersion(0, 0);
  store().addSchematicVersion();
  store().placeSchematicOnElevation(dsp);
  openVersion(0, 0);
  store().placeSchematicOnElevation(dsp);
  expect(store().scene.components).toHaveLength(1);
});

test("what versions once remembered of other drawings is dropped, and all versions stay", () => {
  openVersion(0, 0);
  store().addSchematicVersion();
  const file = JSON.parse(serializeProject(store().scene));
  const old = structuredClone(file);
  const [page] = old.scene.schematicDocuments;
  page.issuedNames = { [dsp]: "D-7" };
  const [{ devices }] = page.versions;
  Object.assign(page.versions[0], {
    waitingLinks: [{ at: 0, link: { id: "w", from: { deviceId: dsp, portId: "gone" } } }],
    elsewhere: { devices, links: [] },
    reopened: { held: { devices }, shown: { devices } },
  });
  const opened = parseProjectFile(JSON.stringify(old)).scene;
  expect(opened).toEqual(parseProjectFile(JSON.stringify(file)).scene);
});
