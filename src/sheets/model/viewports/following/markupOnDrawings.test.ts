/*
 * Runs whole edits through the editor store and measures how markup on a sheet moves on paper
 * afterwards. The setup builds one schematic frame with three marks; each case reads their places,
 * edits, and reads again, so the expected numbers are distances in inches and not coordinates.
 * Later cases put a plan or an elevation in the frame instead, where clouds are held to the middle
 * of their device and frames to the middle of a rack.
 */
import { beforeEach, expect, test } from "vitest";
import { boundsBox, boxCentre } from "../../../../foundations/model/geometry/boxes";
import type { Id, SheetPage, SheetViewport, UvPoint } from "../../../../foundations/model/scene";
import { blankUnderlay } from "../../../../physical/model/plans/underlays";
import { editorStore } from "../../../../store/editorStore";
import { shownDevices } from "../shownDevices";
import { viewportContent } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";

const store = editorStore.getState;
/** The scale at which 96 units of a schematic are an inch of paper */
const scale = 96;
/**
 * Read anew at each call, since a page held from before an edit would still show the old places.
 */
const page = () => store().scene.sheet?.pages[0] as SheetPage;
const viewport = (id: Id) => page().viewports.find((item) => item.id === id) as SheetViewport;
/**
 * Cases pick displays by position, as with slice(2), so they count on the order in which displays
 * were added.
 */
const devices = () => store().scene.schematic?.devices.map(({ id }) => id) ?? [];

/** Three displays in a row, with a note in the frame, one beside it, and one that points at the last display */
let drawing: Id;
beforeEach(() => {
  store().newProject("Hall");
  // At 96 units an inch these lie 0, 5 and 10 inches along the drawing.
  for (const x of [0, 480, 960]) store().addSchematicDevice("legacy:display", { x, y: 0 });
  drawing = store().addSheetViewport("schematic");
  store().updateSheetViewport(drawing, { x: 4, y: 4, scale });
  const size = { w: 1, h: 0.5 };
  // Its middle, (6.5, 5.25), is inside the frame whose corner is at (4, 4); that of the next two
  // marks, (1.5, 1.25), is outside it.
  store().addSheetAnnotation({ type: "text", x: 6, y: 5, ...size });
  store().addSheetAnnotation({ type: "cloud", x: 1, y: 1, ...size });
  const tip = middleOnPaper(devices()[2]);
  // The end of a leader counts from the middle of its mark, so 1 + 1 / 2 and 1 + 0.5 / 2 come off
  // the tip.
  const leaderEnd = { u: tip.u - 1.5, v: tip.v - 1.25 };
  store().addSheetAnnotation({ type: "callout", x: 1, y: 1, ...size, leaderEnd });
});

/**
 * Takes the way from the edge of the printed bounds, divides it by the scale and adds it to the
 * frame's corner. A device that isn't shown gives the middle of the printed bounds.
 */
function middleOnPaper(device: Id | undefined): UvPoint {
  const shown = viewport(drawing);
  const { visible, printedBounds } = viewportFrame(store().scene, shown);
  const place = shownDevices(viewportContent(store().scene, shown)).get(device ?? "");
  const { u, v } = boxCentre(boundsBox(place ?? printedBounds));
  return {
    u: visible.x + (u - printedBounds.minU) / shown.scale,
    v: visible.y + (v - printedBounds.minV) / shown.scale,
  };
}

/** How far the note in the frame, the one beside it, and the tip have come across, in inches */
function waysAfter(edit: () => void): number[] {
  const places = () => {
    const tips = page()
      .annotations.slice(2)
      .map(({ x, w, leaderEnd }) => x + w / 2 + (leaderEnd?.u ?? 0));
    return [
      ...page()
        .annotations.slice(0, 2)
        .map(({ x }) => x),
      ...tips,
    ];
  };
  // Plain numbers are kept here, so the edit can't alter them. A small way to the left would round
  // to -0, which toEqual tells from 0; hence the 0 added at the end.
  const before = places();
  edit();
  // Devices stand on a grid that is no part of an inch.
  return places().map((place, i) => Math.round(place - (before[i] ?? 0)) + 0);
}

const addDevice = (inches: number) =>
  store().addSchematicDevice("legacy:display", { x: inches * scale, y: 0 });
const moveDevices = (ids: readonly Id[], inches: number) =>
  store().moveSchematicDevices(ids, inches * scale, 0);
/**
 * The scale is left out: with the drawing unchanged and only the place different, wayOnPaper gives
 * null.
 */
const shift = { frameWidth: 9, frameHeight: 4, contentCenter: { u: 0, v: 0 } };

// A display at -5 inches widens the drawing to the left while the frame keeps its corner, so all
// that stood there comes 5 inches to the right. With one of three displays moved, the usual way is
// 0 and only the tip follows; with two of three, it is 1 for the note as well.
test.each<[string, () => unknown, number[]]>([
  ["all goes along where a device is added at the left", () => addDevice(-5), [5, 0, 5]],
  ["a moved device takes the tip along", () => moveDevices(devices().slice(2), 1), [0, 0, 1]],
  ["most devices take notes along, too", () => moveDevices(devices().slice(1), 1), [1, 0, 1]],
  ["a moved frame leaves markup", () => store().updateSheetViewport(drawing, { x: 3 }), [0, 0, 0]],
  ["so does who looks around in it", () => store().updateSheetViewport(drawing, shift), [0, 0, 0]],
])("%s, and one undo takes it back", (_, edit, ways) => {
  const before = page().annotations;
  expect(waysAfter(edit)).toEqual(ways);
  // A single step must take back both the edit and the markup that followed it.
  store().undo();
  expect(page().annotations).toEqual(before);
});

test("where as many devices have moved as stayed, markup stays on the drawing", () => {
  // Now two of four displays move and two stay. The tie falls to the way of the drawing's origin,
  // which is 0, but the tip still goes with the display it touches.
  addDevice(15);
  expect(waysAfter(() => moveDevices(devices().slice(2), 1))).toEqual([0, 0, 1]);
});

test("markup follows a newer version of its drawing when the sheet does", () => {
  store().addSchematicVersion();
  // The frame still shows the former version, so nothing moves yet; the 5 inches come in one go
  // when the sheet takes the newer one.
  expect(waysAfter(() => addDevice(-5))).toEqual([0, 0, 0]);
  expect(waysAfter(() => store().acceptAllVersionUpdatesOnSheet())).toEqual([5, 0, 5]);
});

test("at another scale, notes and tips keep their spot on the drawing, and their size", () => {
  const [note, beside] = page().annotations ?? [];
  // The drawing becomes twice as large on paper: the middle of the note goes from (6.5, 5.25) to
  // (9, 6.5), and half its size off that gives 8.5 and 6.25.
  store().setSheetViewportScale(drawing, scale / 2);
  // The middle was 2.5 inches from the corner of the frame, and 1.25 above it.
  expect(page().annotations[0]).toEqual({ ...note, x: 8.5, y: 6.25 });
  expect(page().annotations[1]).toEqual(beside);
  const { x = 0, w = 0, leaderEnd } = page().annotations[2] ?? {};
  expect(x + w / 2 + (leaderEnd?.u ?? 0)).toBeCloseTo(middleOnPaper(devices()[2]).u);
});

test.each(["no background", "a background whose scale was wrong"])(
  "when a plan with %s gets another scale, a cloud stays round its device",
  (background) => {
    store().openDrawing("plan", store().scene.planDocuments?.[0]?.id ?? "");
    const points = [0, 1200].map((x) => ({ x, y: x }));
    const vectors = [{ layer: "WALLS", points }];
    const isDrawing = background !== "no background";
    if (isDrawing) store().setPlanUnderlay({ ...blankUnderlay(), kind: "dxf", vectors });
    else store().applyPlanDrawingScale(96);
    // The cloud goes round the last device, farthest from (0, 0), where a wrong growth would shift
    // a spot most.
    const [, , cloudIn] = [100, 400, 900].map((u) =>
      store().addComponentFromPartAt("generic-65", { view: "plan", u, v: u / 2 }),
    );
    // From here on middleOnPaper measures in the frame of the plan.
    drawing = store().addSheetViewport("plan");
    const formerScale = viewport(drawing).scale;
    const { u, v } = middleOnPaper(cloudIn ?? "");
    store().addSheetAnnotation({ type: "cloud", x: u - 0.5, y: v - 0.25, w: 1, h: 0.5 });

    if (isDrawing) {
      for (const at of [0, 100]) store().addPlanCalibratePoint({ u: at, v: 0 });
      store().applyPlanCalibrate(300);
    } else store().applyPlanDrawingScale(128);
    // Without a real change of scale, the checks below would pass with nothing done.
    expect(viewport(drawing).scale).not.toBe(formerScale);
    const cloud = page().annotations.at(-1);
    const place = middleOnPaper(cloudIn ?? "");
    expect(cloud && boxCentre(cloud).u).toBeCloseTo(place.u);
    expect(cloud && boxCentre(cloud).v).toBeCloseTo(place.v);
  },
);

test("the frame of an elevation goes along with the rack in its middle, and with nothing else", () => {
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const line = { center: { x: 0, y: 0 }, bearingDeg: 0, width: 288 };
  const wall = store().placePlanWallTag({ planDocumentId, viewKind: "elevation", ...line });
  store().openDrawing("elevation", wall.wallElevationId);
  for (const u of [-24, 0, 24]) {
    store().addComponentFromPartAt("ma-bgr-4127", { view: "elevation", u, v: 40 });
  }
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 100, v: 60 });
  const [, second = "", third = "", display = ""] = store().scene.components.map(({ id }) => id);
  const frames = [-24, 0, 24, 100].map((u) => {
    const id = store().addSheetViewport("elevation");
    // At this scale a frame shows 24 by 84 units, and racks stand 24 apart, so the middle of just
    // one rack falls in each of the first three.
    const sides = { scale: 12, frameWidth: 2, frameHeight: 7 };
    store().updateSheetViewport(id, { ...sides, contentCenter: { u, v: 40 } });
    return id;
  });
  const middles = () => frames.map((id) => Math.round(viewport(id).contentCenter?.u ?? 0));
  for (const ids of [[second, third], [display]]) {
    store().dragByMany(ids, { view: "elevation", du: 24, dv: 0 });
    store().endChange();
  }
  // The second and third frames follow their racks by 24, from 0 to 24 and from 24 to 48. The
  // display went as far, yet its frame stays at 100.
  expect(middles()).toEqual([-24, 24, 48, 100]);

  // The wall is measured anew: its middle lies a foot farther to the left, and each frame shows the same.
  store().updatePlanWallTag(wall.tagId, { center: { x: 12, y: 0 }, width: 312 });
  // Each centre rises by 12, that of the display too, for here the wall's measure has changed and
  // not the place of a device.
  expect(middles()).toEqual([-12, 36, 60, 112]);
});
