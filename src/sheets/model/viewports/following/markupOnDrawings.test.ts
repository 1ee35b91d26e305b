import { beforeEach, expect, test } from "vitest";
import { copyRecords } from "../../../../foundations/model/editing/recordCopies";
import {
  type Box,
  boundsBox,
  growBox,
  isInsideBox,
} from "../../../../foundations/model/geometry/boxes";
import type {
  Id,
  LinkEnd,
  Scene,
  SheetAnnotation,
  SheetViewport,
} from "../../../../foundations/model/scene";
import { editorStore } from "../../../../store/editorStore";
import { withDrawingFramed } from "../scaledFrame";
import { shownDevices } from "../shownDevices";
import { viewportContent } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import { withMarkupOnDrawings } from "./markupOnDrawings";

const store = editorStore.getState;
/** The scale at which 96 units of a schematic are an inch of paper */
const scale = 96;
const marks = (scene: Scene) => scene.sheet?.pages[0]?.annotations as SheetAnnotation[];

beforeEach(() => {
  store().newProject("Hall");
  for (const x of [0, 480]) store().addSchematicDevice("legacy:display", { x, y: 0 });
  const drawing = store().addSheetViewport("schematic");
  store().updateSheetViewport(drawing, { x: 4, y: 4, scale });
  store().addSheetAnnotation({ type: "cloud", x: 9.5, y: 4.5, w: 1, h: 1 });
  store().addSheetAnnotation({ type: "text", x: 1, y: 1, w: 1, h: 1 });
  store().addSheetAnnotation({
    type: "callout",
    x: 1,
    y: 5,
    w: 1,
    h: 0.5,
    leaderEnd: { u: 8, v: 0 },
  });
  const points = [
    { u: 0, v: 0 },
    { u: 8, v: 0 },
  ];
  store().addSheetAnnotation({ type: "arrow", x: 2, y: 5, w: 8, h: 0, points });
});

/** The scene after the devices were moved, and how far each mark and its tip have come. */
function movesAfter(...devices: number[]) {
  const { scene: before } = store();
  const next = copyRecords(before);
  for (const i of devices) {
    const device = next.schematic?.devices[i];
    if (device) device.position = { x: device.position.x - scale, y: device.position.y + scale };
  }
  const after = marks(withMarkupOnDrawings(next, before));
  const tipOf = ({ x, w, points, leaderEnd }: SheetAnnotation) =>
    x + (points?.at(-1)?.u ?? (leaderEnd ? w / 2 + leaderEnd.u : 0));
  return marks(before).map((mark, i) => {
    const now = after[i] as SheetAnnotation;
    const by = [now.x - mark.x, now.y - mark.y, tipOf(now) - tipOf(mark)];
    return by.map((distance) => Math.round(distance * 1e6) / 1e6);
  });
}

test("markup stays on the devices that kept their place, and what lies beside the frame only with its tip", () => {
  // The first display goes an inch to the left and down, so the second comes as far right and up.
  expect(movesAfter(0)).toEqual([
    [1, 1, 1],
    [0, 0, 0],
    [0, 0, 1],
    [0, 0, 1],
  ]);
});

test("markup about a device goes where the device does", () => {
  expect(movesAfter(1)).toEqual([
    [-1, 0, -1],
    [0, 0, 0],
    [0, 0, -1],
    [0, 0, -1],
  ]);
});

test("where all devices were moved together, the frame follows them, and no markup moves", () => {
  expect(
    movesAfter(0, 1)
      .flat()
      .every((distance) => distance === 0),
  ).toBe(true);
});

const addFarDevice = () => store().addSchematicDevice("legacy:display", { x: -504, y: 0 });

test.each<[string, () => void, prepare?: () => void]>([
  ["a device that is added", addFarDevice],
  [
    "a drag",
    () => {
      const [first] = store().scene.schematic?.devices ?? [];
      store().moveSchematicDevice(first?.id ?? "", { x: -504, y: 0 });
      store().endChange();
    },
  ],
  [
    "an update to another version",
    () => store().acceptAllVersionUpdatesOnSheet(),
    () => {
      store().addSchematicVersion();
      addFarDevice();
    },
  ],
])(
  "after %s, markup is where it was on the drawing, and one undo takes it back",
  (_, edit, prepare) => {
    prepare?.();
    const place = () => marks(store().scene)[0]?.x;
    expect(place()).toBe(9.5);
    edit();
    expect(place()).toBeCloseTo(9.5 + 504 / scale);
    store().undo();
    expect(place()).toBe(9.5);
  },
);

test("at another scale, markup is still about the same devices", () => {
  const before = marks(store().scene);
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  store().setSheetViewportScale(drawing?.id ?? "", 2 * scale);
  const [cloud, text, callout, arrow] = marks(store().scene);
  expect(cloud).toMatchObject({ x: 6.75, y: 4.25, w: 0.5, h: 0.5 });
  expect(text).toEqual(before[1]);
  // From bare paper to half as far into the drawing: 9.5 was 5.5 inches from its corner, 10 was 6.
  expect(callout).toMatchObject({ x: 1, y: 5, leaderEnd: { u: 6.75 - 1.5 } });
  expect(arrow).toMatchObject({ x: 2, w: 5 });
  store().undo();
  expect(marks(store().scene)).toEqual(before);
});

test("where a frame keeps its size, markup is back at its devices when the former scale is", () => {
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  const id = drawing?.id ?? "";
  store().updateSheetViewport(id, {
    frameWidth: 7,
    frameHeight: 4,
    contentCenter: { u: 240, v: 0 },
  });
  const before = marks(store().scene);
  for (const next of [scale / 4, scale]) store().setSheetViewportScale(id, next);
  expect(marks(store().scene)).toEqual(before);
});

test("who tries several scales finds markup where it was, also what a large one has covered", () => {
  const id = store().addSheetViewport("schematic");
  store().updateSheetViewport(id, { x: 4, y: 1, scale: 2 * scale });
  const leaderEnd = { u: -4, v: -1 };
  store().addSheetAnnotation({ type: "callout", x: 8, y: 2, w: 1, h: 0.5, leaderEnd });
  const before = marks(store().scene);
  const place = () => store().scene.sheet?.pages[0]?.viewports[1];
  // The largest has no room on the sheet: its frame keeps the size that it had.
  for (const next of [1, 0.5, 0.1, 0.5, 1, 2]) {
    const { scene } = store();
    const patch = withDrawingFramed(scene, place() as SheetViewport, { scale: next * scale });
    store().updateSheetViewport(id, patch);
  }
  // Another one had no room so far below.
  const rise = (place()?.y ?? 0) - 1;
  expect(rise).toBeGreaterThan(0);
  const after = marks(store().scene);
  expect(after.slice(0, -1)).toEqual(before.slice(0, -1));
  expect(after.at(-1)).toMatchObject({ x: 8, leaderEnd: { u: -4, v: expect.closeTo(rise - 1) } });
});

test.each([scale / 2, scale, 2 * scale])(
  "after a scale without room, frame and markup are at scale %d as without that step",
  (next) => {
    const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
    const scaled = (...scales: number[]) => {
      for (const one of scales) store().setSheetViewportScale(drawing?.id ?? "", one);
      const viewport = store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
      const result = [
        rounded(viewportFrame(store().scene, viewport).visible),
        ...marks(store().scene).map((mark) => [rounded(boxOf(mark)), rounded(leaderTip(mark))]),
      ];
      for (const _ of scales) store().undo();
      return result;
    };
    const straight = next === scale ? scaled() : scaled(next);
    expect(scaled(1, 2, next)).toEqual(straight);
  },
);

test("a note beside a drawing stays there when a device goes far out, and comes back", () => {
  store().addSheetAnnotation({ type: "text", x: 12, y: 5, w: 1, h: 0.5 });
  const note = marks(store().scene).at(-1);
  const [device] = store().scene.schematic?.devices ?? [];
  for (const x of [-504, 504]) store().moveSchematicDevices([device?.id ?? ""], x, 0);
  expect(marks(store().scene).at(-1)).toEqual(note);
});

/** In inches of paper */
function devicesOnPaper(viewportId: Id | undefined): Box[] {
  const { scene } = store();
  const viewport = scene.sheet?.pages[0]?.viewports.find(({ id }) => id === viewportId);
  if (!viewport) return [];
  const { visible, printedBounds } = viewportFrame(scene, viewport);
  return [...shownDevices(viewportContent(scene, viewport)).values()].map((place) => {
    const [left, low] = [place.minU - printedBounds.minU, place.minV - printedBounds.minV];
    const [x, y] = [visible.x + left / viewport.scale, visible.y + low / viewport.scale];
    const { w, h } = boundsBox(place);
    return { x, y, w: w / viewport.scale, h: h / viewport.scale };
  });
}

const rounded = (sides: object) =>
  Object.values(sides).map((length) => Number(length.toFixed(6)) + 0);
const boxOf = ({ x, y, w, h }: Box): Box => ({ x, y, w, h });
const leaderTip = ({ x, y, w, h, leaderEnd }: SheetAnnotation) => ({
  u: x + w / 2 + (leaderEnd?.u ?? 0),
  v: y + h / 2 + (leaderEnd?.v ?? 0),
});

test("markup stays in its part of devices that hide their unused jacks, and comes back", () => {
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  const devices = () => devicesOnPaper(drawing?.id);
  store().addSchematicDevice("legacy:display", { x: 0, y: 240 });
  const leaderEnd = (({ x, y, w, h }: Box) => ({ u: x + w / 2, v: y + h / 4 }))(
    devices()[2] as Box,
  );
  for (const device of devices()) {
    store().addSheetAnnotation({ type: "cloud", ...growBox(device, 0.1) });
  }
  store().addSheetAnnotation({ type: "callout", x: -1, y: -1, w: 2, h: 2, leaderEnd });
  const clouds = () => marks(store().scene).slice(4, -1).map(boxOf).map(rounded);
  const tip = () => leaderTip(marks(store().scene).at(-1) as SheetAnnotation);
  const before = devices();

  for (const hides of [true, false]) {
    store().setSchematicHideUnused(hides);
    const [, , { x, y, w, h } = boxOf(before[0] as Box)] = devices();
    expect(h < (before[2]?.h ?? 0)).toBe(hides);
    expect(clouds()).toEqual(devices().map((device) => rounded(growBox(device, 0.1))));
    expect(rounded(tip())).toEqual(rounded({ u: x + w / 2, v: y + h / 4 }));
  }
});

test("a cloud stays round neighbours that move by different lengths, and an arrow before its device", () => {
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  const devices = () => devicesOnPaper(drawing?.id);
  const [first, second] = devices() as [Box, Box];
  const [left, low] = [first.x - 0.1, Math.min(first.y, second.y) - 0.1];
  const [right, high] = [second.x + second.w + 0.1, first.y + first.h + 0.1];
  store().addSheetAnnotation({ type: "cloud", x: left, y: low, w: right - left, h: high - low });
  const leaderEnd = { u: second.x + second.w + 0.3, v: second.y + second.h / 2 };
  store().addSheetAnnotation({ type: "callout", x: -1, y: -1, w: 2, h: 2, leaderEnd });
  const [cloud, callout] = marks(store().scene).slice(-2);
  const id = store().scene.schematic?.devices[1]?.id ?? "";
  store().moveSchematicDevices([id], 0, 42);

  const [, moved] = devices() as [Box, Box];
  const [around, pointing] = marks(store().scene).slice(-2) as [SheetAnnotation, SheetAnnotation];
  for (const device of devices()) expect(isInsideBox(device, around)).toBe(true);
  expect(leaderTip(pointing).v).toBeCloseTo(moved.y + moved.h / 2);
  store().moveSchematicDevices([id], 0, -42);
  const back = marks(store().scene).slice(-2) as [SheetAnnotation, SheetAnnotation];
  expect(rounded(boxOf(back[0]))).toEqual(rounded(boxOf(cloud as SheetAnnotation)));
  expect(rounded(leaderTip(back[1]))).toEqual(rounded(leaderTip(callout as SheetAnnotation)));
});

test("an arrow at a jack points at the same one when others above it are hidden", () => {
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  const [first, second] = store().scene.schematic?.devices ?? [];
  const [from, to] = [first, second].map((device) => {
    return { deviceId: device?.id ?? "", portId: device?.ports.at(-1)?.id ?? "" };
  }) as [LinkEnd, LinkEnd];
  store().linkSchematicPorts(from, to);
  const jackHeight = () => {
    const viewport = store().scene.sheet?.pages[0]?.viewports[0] as SheetViewport;
    const content = viewportContent(store().scene, viewport);
    const block = content.kind === "schematic" && content.model.page.blocks.get(from.deviceId);
    const { y = 0, h = 0 } = devicesOnPaper(drawing?.id)[0] ?? {};
    return block ? y + h - (block.rowYs.get(from.portId) ?? 0) / scale : Number.NaN;
  };
  const leaderEnd = { u: (devicesOnPaper(drawing?.id)[0]?.x ?? 0) + 0.1, v: jackHeight() };
  store().addSheetAnnotation({ type: "callout", x: -1, y: -1, w: 2, h: 2, leaderEnd });
  store().setSchematicHideUnused(true);
  expect(jackHeight()).not.toBeCloseTo(leaderEnd.v);
  expect(leaderTip(marks(store().scene).at(-1) as SheetAnnotation).v).toBeCloseTo(jackHeight());
});

test("the callout of a display goes along to a wall at right angles", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? store().addPlanDocument();
  const wall = { planDocumentId, viewKind: "elevation", width: 240 } as const;
  store().placePlanWallTag({ ...wall, center: { x: 0, y: 0 }, bearingDeg: 0 });
  store().placePlanWallTag({ ...wall, center: { x: 120, y: -120 }, bearingDeg: 90 });
  store().openDrawing("plan", planDocumentId);
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 0, v: 0 });
  const plan = store().addSheetViewport("plan", { documentId: planDocumentId });
  store().updateSheetViewport(plan, { x: 8, y: 8, scale: 48 });
  const display = () => devicesOnPaper(plan)[0] as Box;
  // A quarter along it, just before its front
  const { x, y, w, h } = display();
  const leaderEnd = { u: x + w / 4, v: y + h + 0.05 };
  store().addSheetAnnotation({ type: "callout", x: -1, y: -1, w: 2, h: 2, leaderEnd });
  const [item] = store().scene.planDocuments?.[0]?.components ?? [];
  store().openDrawing("plan", planDocumentId);
  store().dragBy(item?.id ?? "", { view: "plan", du: 118, dv: -100 });
  store().endChange();
  const turned = display();
  expect(turned.h).toBeCloseTo(w);
  const tip = leaderTip(marks(store().scene).at(-1) as SheetAnnotation);
  expect(tip.u).toBeCloseTo(turned.x - 0.05);
  expect(tip.v).toBeCloseTo(turned.y + turned.h / 4);
});

test.each([false, true])(
  "a drawing that grows over another one never takes its markup (issued: %s)",
  (isIssued) => {
    const documentId = store().addSchematicDocument();
    store().addSchematicDevice("legacy:display", { x: 0, y: 0 });
    const lower = store().addSheetViewport("schematic", { documentId });
    store().updateSheetViewport(lower, { x: 14, y: 4 });
    const first = store().scene.schematicDocuments?.[0]?.id ?? "";
    const upper = store().addSheetViewport("schematic", { documentId: first });
    store().updateSheetViewport(upper, { x: 4, y: 4, scale });
    store().addSheetAnnotation({ type: "cloud", x: 14.2, y: 4.2, w: 0.3, h: 0.3 });
    const cloud = marks(store().scene).at(-1);
    if (isIssued) store().addSheetPageVersion(store().scene.sheet?.pages[0]?.id ?? "");
    store().openDrawing("schematic", first);
    for (const x of [1200, -504]) store().addSchematicDevice("legacy:display", { x, y: 0 });
    expect(marks(store().scene).at(-1)).toEqual(cloud);
  },
);

test("where a wall loses its marker, markup stays on its devices, and the wall is whole when it is marked again", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? store().addPlanDocument();
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 288 };
  const mark = () =>
    store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line }).tagId;
  const marker = mark();
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  const wall = store().addSheetViewport("elevation", { planWallTagId: marker });
  store().updateSheetViewport(wall, { x: 12, y: 10, scale: 48 });
  const cloudOfDisplay = () => growBox(devicesOnPaper(wall)[0] as Box, 0.1);
  store().addSheetAnnotation({ type: "cloud", ...cloudOfDisplay() });
  const cloud = () => boxOf(marks(store().scene).at(-1) as SheetAnnotation);
  const former = cloud();
  store().removePlanWallTag(marker);
  expect(cloud().x).not.toBeCloseTo(former.x);
  expect(rounded(cloud())).toEqual(rounded(cloudOfDisplay()));
  mark();
  expect(rounded(cloud())).toEqual(rounded(cloudOfDisplay()));
  const viewport = store().scene.sheet?.pages[0]?.viewports.find(({ id }) => id === wall);
  const { minU, maxU } = viewportContent(store().scene, viewport as SheetViewport).bounds;
  expect(maxU - minU).toBeGreaterThan(line.width);
});

test("a device that is pushed past another one, key by key, takes none of its markup along", () => {
  const [device] = store().scene.schematic?.devices ?? [];
  const placesAfter = (presses: number) => {
    for (let i = 0; i < presses; i++)
      store().moveSchematicDevices([device?.id ?? ""], 840 / presses, 0);
    const places = marks(store().scene).map(({ x, w }) => [x.toFixed(6), w.toFixed(6)]);
    for (let i = 0; i < presses; i++) store().undo();
    return places;
  };
  expect(placesAfter(12)).toEqual(placesAfter(1));
});

test("where a wall has become longer at one end, markup stays on what hangs on it", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 288 };
  const marker = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 0, v: 60 });
  const wall = store().addSheetViewport("elevation", { planWallTagId: marker.tagId });
  store().updateSheetViewport(wall, { x: 12, y: 10, scale: 48 });
  store().addSheetAnnotation({ type: "cloud", x: 14, y: 11, w: 1, h: 1 });
  const moves = [48, -48].map((end) => {
    const [tag] = store().scene.planDocuments?.[0]?.wallTags ?? [];
    const { center, width } = tag ?? line;
    const longer = { center: { ...center, x: center.x + end }, width: width + 96 };
    const before = marks(store().scene).at(-1)?.x ?? 0;
    store().updatePlanWallTag(marker.tagId, longer);
    return Math.round((marks(store().scene).at(-1)?.x ?? 0) - before);
  });
  expect(moves.sort()).toEqual([0, 2]);
});

test("a detail goes along where all of its drawing is moved, and shows the same devices", () => {
  const devices = (store().scene.schematic?.devices ?? []).map(({ id }) => id);
  // Off the grid, onto which the move of all will bring it
  store().moveSchematicDevice(devices[0] ?? "", { x: 0, y: -1 });
  for (const u of [0, 24]) {
    store().addComponentFromPartAt("ma-bgr-4127", { view: "elevation", u, v: 40 });
  }
  const racks = store().scene.components.map(({ id }) => id);
  const detail = { frameWidth: 4, frameHeight: 4, contentCenter: { u: 10, v: 40 } };
  const details = (["schematic", "elevation"] as const).map((view) => {
    const id = store().addSheetViewport(view);
    store().updateSheetViewport(id, detail);
    return id;
  });
  const middles = () =>
    store()
      .scene.sheet?.pages[0]?.viewports.filter(({ id }) => details.includes(id))
      .map(({ contentCenter }) => contentCenter);
  const dragRacks = (ids: string[]) => {
    store().dragByMany(ids, { view: "elevation", du: 24, dv: 0 });
    store().endChange();
  };

  store().moveSchematicDevices(devices, 140, 70);
  dragRacks(racks);
  const followed = [
    { u: 150, v: -30 },
    { u: 34, v: 40 },
  ];
  expect(middles()).toEqual(followed);
  // What else the frames show has stayed.
  store().moveSchematicDevices(devices.slice(1), 140, 0);
  dragRacks(racks.slice(1));
  expect(middles()).toEqual(followed);
  // On a schematic, the frame is there for the devices in it.
  store().moveSchematicDevices(devices.slice(0, 1), 42, 0);
  expect(middles()?.[0]).toEqual({ u: 192, v: -30 });
});

test("the detail of a rack shows that rack, also where others come into the row", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? store().addPlanDocument();
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 288 };
  const wall = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
  store().openDrawing("elevation", wall.wallElevationId);
  for (const u of [-24, 0, 24]) {
    store().addComponentFromPartAt("ma-bgr-4127", { view: "elevation", u, v: 40 });
  }
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 100, v: 60 });
  const [, second = "", third = "", display = ""] = store().scene.components.map(({ id }) => id);
  const details = [-24, 0, 24, 100].map((u) => {
    const id = store().addSheetViewport("elevation");
    store().updateSheetViewport(id, {
      ...{ scale: 12, frameWidth: 2, frameHeight: 7 },
      contentCenter: { u, v: 40 },
    });
    return id;
  });
  store().dragByMany([second, third], { view: "elevation", du: 24, dv: 0 });
  store().endChange();
  store().dragBy(display, { view: "elevation", du: 12, dv: 0 });
  store().endChange();
  const middles = store()
    .scene.sheet?.pages[0]?.viewports.filter(({ id }) => details.includes(id))
    .map(({ contentCenter }) => contentCenter?.u);
  expect(middles).toEqual([-24, 24, 48, 100]);
});

test.each([
  ["longer at one end", { center: { x: 24, y: 0 }, width: 288 }, [40]],
  ["elsewhere", { center: { x: -30, y: 0 } }, [-60, 40, 70]],
])(
  "a detail of an issued wall shows the same device in the version that has its marker %s",
  (_, marker, places) => {
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? store().addPlanDocument();
    const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 240 };
    const wall = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
    store().openDrawing("elevation", wall.wallElevationId);
    for (const u of places)
      store().addComponentFromPartAt("box-2gang", { view: "elevation", u, v: 40 });
    const device = () => {
      const placement = store().scene.components.find(({ kind }) => kind === "gang")?.placement;
      return placement?.type === "absolute" ? placement.pos.x : Number.NaN;
    };
    const detail = store().addSheetViewport("elevation");
    store().updateSheetViewport(detail, { contentCenter: { u: device(), v: 40 } });
    store().addElevationVersion(wall.wallElevationId);
    store().updatePlanWallTag(wall.tagId, marker);
    const middle = () =>
      store().scene.sheet?.pages[0]?.viewports.find(({ id }) => id === detail)?.contentCenter?.u;
    expect(middle()).toBe(places[0]);
    store().acceptAllElevationVersionUpdates(wall.wallElevationId);
    expect(device()).not.toBeCloseTo(places[0] ?? 0);
    expect(middle()).toBeCloseTo(device());
  },
);

test("markup comes along where a note brings a drawing back onto the sheet", () => {
  const [drawing] = store().scene.sheet?.pages[0]?.viewports ?? [];
  const id = drawing?.id ?? "";
  store().updateSheetViewport(id, { x: -3 });
  store().addSheetAnnotation({ type: "cloud", x: -1, y: 4.5, w: 1, h: 1 });
  const before = marks(store().scene);
  store().returnSheetItem(id);
  const moved = Number(store().scene.sheet?.pages[0]?.viewports[0]?.x) + 3;
  expect(moved).toBeGreaterThan(2);
  expect(marks(store().scene).at(-1)?.x).toBeCloseTo(moved - 1);
  // What lies on bare paper stays.
  expect(marks(store().scene)[1]).toEqual(before[1]);
  store().undo();
  expect(marks(store().scene)).toEqual(before);
});
