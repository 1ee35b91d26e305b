import { beforeEach, describe, expect, test, vi } from "vitest";
import { roleDevice, sceneWithDevices } from "../../../tests/fixtures/schematicPage";
import type { PdfVector, Scene, SceneComponent } from "../../foundations/model/scene";
import { portGroupKey } from "../../signals/model/ports/portGroups";
import { editorStore } from "../editorStore";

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

test("pasted devices take free places on the grid, or the one under the pointer", () => {
  store().copySelection();
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  expect(devices().map(({ position: { x, y } }) => [x, y])).toEqual([
    [0, 0],
    [0, 168],
    [182, 0],
  ]);
  expect(store().selectedSchematicIds).toEqual([devices().at(-1)?.id]);

  pointer.offset = { dx: 300, dy: 7 };
  store().pasteClipboard();
  expect(devices().at(-1)?.position).toEqual({ x: 301, y: 7 });
});

test("a clip of another kind of drawing is not pasted", () => {
  store().copySelection();
  store().setActiveView("elevation");
  const { past } = store();
  expect(store().pasteClipboard()).toBe(false);
  expect(store().past).toBe(past);
  store().setActiveView("schematic");
  store().pasteClipboard();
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
  expect(devices()[0]).not.toHaveProperty("impersonatesId");
  store().pasteClipboard();
  expect(devices()).toHaveLength(2);
});

test("a wire that comes back takes another letter when its own is in use by then", () => {
  const add = (productId: string) => store().addSchematicDevice(productId) ?? "";
  const [dsp = "", spare = ""] = [0, 1].map(() => add("legacy:dsp"));
  store().addSchematicDocument();
  const [amplifier = "", other = ""] = [0, 1].map(() => add("legacy:amplifier"));
  const back = store().linkSchematicDevices(dsp, amplifier);
  store().selectSchematic(amplifier);
  store().cutSelection();
  const drawn = store().linkSchematicDevices(spare, other);
  store().pasteClipboard();
  const letters = (store().scene.schematicDocuments ?? []).map(({ links }) =>
    [drawn, back].map((id) => links.find((link) => link.id === id)?.tag),
  );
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
  expect(drawn()).toMatchObject([[tie], [tie]]);

  store().pasteClipboard();
  expect(store().userMessage).toBe(
    "TIE-17 was left out: it leads to a device that was not copied.",
  );
  expect(drawn()).toMatchObject([[tie], [tie]]);
});

test("a copy is a new thing also while an older version, without the original, is open", () => {
  const [page] = store().scene.schematicDocuments ?? [];
  store().addSchematicVersion();
  const [before, inWork] = store().scene.schematicDocuments?.[0]?.versions ?? [];
  const source = store().addSchematicDevice("legacy:source") ?? "";
  const amp = store().addSchematicDevice("legacy:display") ?? "";
  store().linkSchematicDevices(source, amp);
  store().selectSchematicDevices([source, amp]);
  store().copySelection();
  store().setSchematicVersion(before?.id ?? "");
  store().addSchematicDocument();
  store().pasteClipboard();
  store().setActiveSchematicId(page?.id ?? "");
  store().setSchematicVersion(inWork?.id ?? "");
  const pages = store().scene.schematicDocuments ?? [];
  expect(pages.map((page) => page.devices.length)).toEqual([3, 2]);
  expect(new Set(pages.flatMap(({ links }) => links.map(({ id }) => id))).size).toBe(2);

  const wall = store().scene.wallElevations?.[0]?.id ?? "";
  store().setActiveView("elevation");
  store().addElevationVersion(wall);
  const item = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().select(item);
  store().copySelection();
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
  const shown = store().addSchematicDeviceImpersonation(network) ?? "";
  const panel = store().addSchematicDevice("legacy:touchpanel") ?? "";
  const uplink = store().linkSchematicDevices(shown, panel) ?? "";
  store().setSchematicLinkCableId(uplink, "N-7");
  store().addSchematicDocument({ name: "Room 2", seedFromActive: true });
  expect(page(2)?.devices).toHaveLength(2);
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
  store().removeSchematicDevice("D");
  store().removeSchematicDevice(again);
  store().pasteClipboard();
  const [pasted] = devices();
  expect(pasted?.impersonatesId).toBeUndefined();
  store().updateSchematicDevice(pasted?.id ?? "", { refId: "TV-9" });
  expect(devices()[0]?.refId).toBe("TV-9");
});

test("the device of a wall plate is pasted with the jacks that the plate has now", () => {
  const plateId = store().createWallplate(true);
  const hdmi = store().addWallplateConnection(plateId, "hdmi");
  store().selectSchematic(devices().find((device) => device.wallplateId === plateId)?.id ?? "");
  store().copySelection();
  store().addWallplateConnection(plateId, "bnc");
  store().deleteWallplateConnection(plateId, hdmi);
  store().pasteClipboard();
  const jacks = devices().flatMap(({ wallplateId, ports }) =>
    wallplateId ? [ports.map(({ connector }) => connector)] : [],
  );
  expect(jacks).toEqual([["bnc"], ["bnc"]]);
  // Else wires edited later would be lost in the file.
  const { links, versions = [] } = store().scene.schematic ?? {};
  expect(versions[0]?.links).toBe(links);
});

test("the panel of a wall plate is pasted into a rack as high as the plate is now", () => {
  const plateId = store().createWallplate(true);
  store().setWallplateType(plateId, "1-ru");
  const device = devices().find(({ wallplateId }) => wallplateId === plateId)?.id ?? "";
  store().setActiveView("elevation");
  store().placeSchematicDeviceInRack(device, store().addComponentFromPart("ma-bgr-2527") ?? "");
  store().select(store().scene.components.at(-1)?.id ?? "");
  store().cutSelection();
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
  store().selectMany([a, b, ...conduits.flatMap((id) => id ?? [])]);
  store().cutSelection();
  expect(store().userMessage).toMatch(/^Conduits can only be copied/);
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
  store().setComponentRotation(table, 90);
  store().selectMany([table, chair]);
  store().copySelection();
  const clip = store().workspaceClipboard;
  expect(clip?.surface === "model" && clip.anchor).toMatchObject({ x: expect.closeTo(25), y: 0 });
});

test("markup is drawn anew in another view, where it lay round the items", () => {
  store().setActiveView("plan");
  const box = store().addComponentFromPartAt("box-2gang", { view: "plan", u: 0, v: 0 }) ?? "";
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

function planWithBackground(): Scene {
  const scene = sceneWithDevices();
  const pdfVector: PdfVector = {
    ...{ format: 1, unitsPerPt: 10, pageIndex: 0, width: 1000, height: 1000 },
    styles: [{}],
    pieces: ["0 M100 100L200 200", "0 M300 300L400 400"],
  };
  const transform = { scale: 0.1, rotationDeg: 0, originX: 0, originY: 0 };
  const plan = scene.planDocuments?.[0];
  if (plan) {
    plan.underlay = {
      ...{ kind: "pdfVector", pdfVector, transform },
      ...{ opacity: 1, visible: true, locked: false },
    };
    const version = plan.versions[0];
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
  expect(pieces()?.at(-1)).toBe("0 M220 -20L320 80");
  expect(store().planBackgroundSelection?.ids).toEqual([2]);

  // 30 plan inches are 300 units of the page; far outside of it the pointer doesn't count.
  pointer.offset = { dx: 30, dy: 0 };
  store().pasteClipboard();
  expect(pieces()?.at(-1)).toBe("0 M400 100L500 200");
  pointer.offset = { dx: 3000, dy: 0 };
  store().pasteClipboard();
  expect(pieces()?.at(-1)).toBe("0 M340 -140L440 -40");
});

describe("equipment of racks", () => {
  const at = (u: number) => ({ view: "elevation", u, v: 20 }) as const;
  const find = (id?: string) => store().scene.components.find((component) => component.id === id);
  const mountOf = (id?: string) => find(id)?.rackMount;
  const pasted = () => {
    expect(store().pasteClipboard()).toBe(true);
    return store().selectedIds;
  };
  let racks: (string | null)[];
  let panel: string;

  beforeEach(() => {
    store().newProject("Hall");
    store().setActiveView("elevation");
    racks = [0, 60].map((u) => store().addComponentFromPartAt("ma-dwr-12-17", at(u)));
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
    const { past } = store();
    expect(store().pasteClipboard()).toBe(false);
    expect(store().userMessage).toBe("No free rail space in the selected rack.");
    expect(store().past).toBe(past);
  });

  test("a panel that comes with another rack finds a free place in it", () => {
    store().select(racks[1] ?? null);
    store().addComponentFromPart("blank-ru");
    store().selectMany([panel, racks[1] ?? ""]);
    store().copySelection();
    store().addWallElevation({ name: "East" });
    pasted();
    const { components } = store().scene;
    const starts = components.flatMap(({ rackMount }) => rackMount?.startRu ?? []);
    expect(starts).toEqual([1, 2]);
  });

  test("a rack copied with its equipment keeps the power wires in it", () => {
    const [fed = ""] = pasted();
    store().startPowerWire(panel);
    store().addRackPowerConnection(fed);
    store().selectMany([racks[0] ?? "", panel, fed]);
    store().copySelection();
    const [rackId] = pasted();
    const items = store()
      .scene.components.slice(-2)
      .map(({ id }) => id);
    expect(items.map((id) => mountOf(id)?.rackId)).toEqual([rackId, rackId]);
    const [height, copied] = [racks[0] ?? "", rackId].map((id) => {
      const placement = find(id)?.placement;
      return placement?.type === "absolute" && placement.pos.z;
    });
    expect(copied).toBe(height);
    expect(store().scene.connections[1]).toMatchObject({
      ...{ kind: "power", powerSourceId: items[0] },
      ...{ from: { component: items[0] }, to: { component: items[1] } },
    });
  });
});

test("a rack takes along what is in it, and devices know where they stand when it is back", () => {
  const placed = store().addSchematicDevice("qsys-core-8-flex") ?? "";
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
  expect(placeOf()).toEqual([undefined, undefined]);
  store().addWallElevation({ name: "East" });
  store().pasteClipboard();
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

test("a whole plan is copied without its markers, and the user hears how they are", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const room = { planDocumentId, viewKind: "elevation", bearingDeg: 0, width: 120 } as const;
  const { tagId } = store().placePlanWallTag({ ...room, center: { x: 0, y: 0 } });
  store().setActiveView("plan");
  const display = store().addComponentFromPart("samsung-qb65c") ?? "";
  store().selectMany([tagId, display]);
  expect(store().copySelection()).toBe(true);
  expect(store().userMessage).toMatch(/^Markers are copied one at a time/);
});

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
  pointer.offset = { dx: 9, dy: 1 };
  expect(store().pasteClipboard()).toBe(true);
  const [insert] = plates()[1]?.connections ?? [];
  const [box] = plates()[1]?.annotations ?? [];
  expect(insert).toMatchObject({ name: "XLR 3F", x: expect.closeTo(2.238), y: 2 });
  expect((box?.x ?? 0) / 120 - (insert?.x ?? 0)).toBeCloseTo(-0.5);
  expect(store().plateSelectedIds).toEqual([insert?.id, box?.id]);
});

test("a connector that finds only taken places on its plate says so", () => {
  const plate = store().createWallplate(false);
  store().setActiveView("plate");
  store().selectPlateItems([store().addWallplateConnection(plate, "hdmi", { x: 9, y: 9 })]);
  store().copySelection();
  store().pasteClipboard();
  expect(store().userMessage).toMatch(/^“HDMI” has no free place on this plate\./);
});

test("copies lie in the old place on another drawing, and side by side on their own", () => {
  const first = store().createWallplate(false);
  const jack = store().addWallplateConnection(first, "hdmi");
  const places = () =>
    store()
      .scene.wallplates?.at(-1)
      ?.connections.map(({ x, y }) => [x, y]);
  const [place = []] = places() ?? [];
  store().setActiveView("plate");
  store().selectPlateItems([jack], jack);
  store().copySelection();
  const aside = (steps: number) => place.map((at) => expect.closeTo(at + 0.2 * steps));
  for (let i = 0; i < 2; i++) store().pasteClipboard();
  expect(places()).toEqual([place, aside(1), aside(2)]);
  // Under a pointer that rests, they don't cover each other either.
  pointer.offset = { dx: 0, dy: 0 };
  store().pasteClipboard();
  expect(places()?.at(-1)).toEqual(aside(3));
  pointer.offset = null;
  for (let room = 2; room < 4; room++) {
    store().createWallplate(false);
    store().pasteClipboard();
    expect(places()).toEqual([place]);
  }

  store().setActiveView("elevation");
  const height = () => store().scene.components.map(({ placement }) => placement);
  const display = store().addComponentFromPartAt("box-2gang", { view: "elevation", u: 0, v: 50 });
  const [original] = height();
  store().select(display);
  store().cutSelection();
  store().pasteClipboard();
  expect(height()).toEqual([original]);
});

test("none of several copies hides in what another room has already", () => {
  store().setActiveView("elevation");
  const put = (u: number) =>
    store().addComponentFromPartAt("box-2gang", { view: "elevation", u, v: 50 }) ?? "";
  const originals = [put(0), put(40)];
  store().selectMany(originals);
  store().copySelection();
  store().addWallElevation();
  const known = put(40);
  store().pasteClipboard();
  const copies = store().scene.components.filter(({ id }) => id !== known);
  expect(copies.map(({ placement }) => placement)).toMatchObject([
    { pos: { x: 6, z: 56 } },
    { pos: { x: 46, z: 56 } },
  ]);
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
  store().updatePlacement(String(hung), { type: "relative", ref: String(carrier), ...held });
  store().select(String(hung));
  store().copySelection();
  store().pasteClipboard();
  expect(store().scene.components.at(-1)?.placement).toMatchObject({ pos: { x: 6, z: 66 } });
});

test("what can't be copied is named, and nothing older is pasted in its place", () => {
  store().copySelection();
  const mark = store().addSchematicAnnotation({ type: "rect", x: 0, y: 0, w: 9, h: 9 });
  store().selectSchematic(mark);
  expect(store().copySelection()).toBe(false);
  expect(store().userMessage).toMatch(/^On schematics, only devices/);
  expect(store().pasteClipboard()).toBe(false);
  expect(store().userMessage).toMatch(/^On schematics, only devices/);
  expect(devices()).toHaveLength(1);
});
