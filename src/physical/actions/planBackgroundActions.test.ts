/*
 * Checks how plans and the things on them react when a background is set, removed, moved, turned,
 * calibrated or given a drawing scale. Small made-up drawings and PDF pages go in through the
 * store actions, and positions, sizes, sheet frames and elevations are read back and compared with
 * worked numbers. A new project with the plan in front precedes every test. The recurring
 * distinction is between correcting a scale, which takes along what was drawn on the page, and
 * finding the first scale of a new print, which leaves an existing room as it is.
 */
import { beforeEach, expect, test } from "vitest";
import { place } from "../../../tests/fixtures/markedWalls";
import { measureValueText, newMeasureProps } from "../../foundations/model/drawing/measurement";
import { boundsCenter, growBounds } from "../../foundations/model/geometry/planeGeometry";
import type {
  PlanUnderlay,
  RasterPage,
  SceneComponent,
  SheetViewport,
} from "../../foundations/model/scene";
import { viewportFrameSize } from "../../sheets/model/viewports/viewportContent";
import { viewportFrame } from "../../sheets/model/viewports/viewportViewModel";
import { editorStore } from "../../store/editorStore";
import { isDirty } from "../../store/services/sceneRevisions";
import { activePlanDocument, hasKnownScale } from "../model/plans/planDocuments";
import { planSheetFrame } from "../model/plans/planPaper";
import { blankUnderlay, underlayWorldBounds } from "../model/plans/underlays";
import { defaultDxfTransform, planToUnderlay } from "../model/plans/underlayTransforms";
import { renderPlanDocument } from "../model/render/renderScene";
import { isElevationCopy } from "../model/walls/twinCopies";
import { tagEnds } from "../model/wallTags/wallTagGeometry";

const store = editorStore.getState;
const plans = () => store().scene.planDocuments ?? [];
/**
 * This is the first plan of the project, which need not be the open one once a test has added
 * more.
 */
const plan = () => plans()[0];

/** A drawing in feet, 120 by 80 */
const drawing: PlanUnderlay = {
  ...blankUnderlay("Ground floor.dxf"),
  kind: "dxf",
  vectors: [
    {
      layer: "WALLS",
      points: [
        { x: 10, y: 5 },
        { x: 130, y: 85 },
      ],
    },
  ],
  transform: defaultDxfTransform({ minX: 10, minY: 5, maxX: 130, maxY: 85 }),
};

/** A drawing whose file names no unit: it seems to be in inches. */
function inMillimetres(minX: number): PlanUnderlay {
  // The left edge can be chosen, so that two revisions get a different extent: from 4000 the
  // drawing is 16,000 units wide, from -40,000 it is 60,000.
  const [from, to] = [
    { x: minX, y: 2000 },
    { x: 20_000, y: 8000 },
  ] as const;
  const transform = defaultDxfTransform({ minX, minY: from.y, maxX: to.x, maxY: to.y }, 1);
  return { ...drawing, kind: "dxf", vectors: [{ layer: "WALLS", points: [from, to] }], transform };
}

/**
 * One unit of the background is one inch of the plan here, with no turn and no offset.
 */
const unplaced = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };

/**
 * The picture is 3600 pixels wide whatever the paper measures, at a fixed ratio of three to two.
 * On paper of 36 inches a pixel is 0.01 inch at true size, on 18 inches half of that. `pageIndex`
 * counts from 0.
 */
function page(pageIndex: number, mediaWidthIn = 36): PlanUnderlay {
  const transform = unplaced;
  const size = { imageWidth: 3600, imageHeight: 2400 };
  const media = { mediaWidthIn, mediaHeightIn: (mediaWidthIn * 2) / 3 };
  const raster: RasterPage = {
    pageIndex,
    imageDataUrl: "data:image/png,",
    transform,
    ...size,
    ...media,
  };
  return {
    ...blankUnderlay("Plans.pdf"),
    kind: "raster",
    pages: [raster],
    activePage: 0,
    transform,
  };
}

beforeEach(() => {
  store().newProject();
  store().setActiveView("plan");
});

test("a calibrated drawing takes the measurements on it along, in one undo step", () => {
  store().setPlanUnderlay(drawing);
  // A unit of the drawing is a foot, so the scale is 12, and its lower corner at 10 and 5 is
  // brought to zero by -120 and -60.
  expect(plan()?.underlay.transform).toMatchObject({ scale: 12, originX: -120, originY: -60 });
  const id = store().addWorkspaceAnnotation({
    ...{ type: "polyline", view: "plan", x: 0, y: 0, w: 120, h: 0 },
    points: [
      { u: 0, v: 0 },
      { u: 120, v: 0 },
    ],
    props: { ...newMeasureProps("length"), measure: { kind: "length", offset: 12 } },
  });
  const measurement = () => plan()?.components.find((component) => component.id === id);
  const steps = store().past.length;

  store().startPlanCalibrate();
  // The third point is one too many. The result below is that of the first two, 120 inches apart,
  // so it has to be ignored.
  for (const u of [0, 120, 500]) store().addPlanCalibratePoint({ u, v: 0 });
  // A length of 0 gives no scale. The picking goes on with its points kept, so that a proper
  // length can follow.
  store().applyPlanCalibrate(0);
  expect(store().planCalibrateMode).toBe(true);
  store().applyPlanCalibrate(360);

  expect(store().past).toHaveLength(steps + 1);
  expect(store().planCalibrateMode).toBe(false);
  const { scale, originX, originY } = plan()?.underlay.transform ?? {};
  // 360 for 120 is a factor of 3, applied about the middle of the picked line at 60. The origin
  // goes from -120 to 60 - 3 * 180 = -480, and from -60 to -180 in the other direction.
  expect([scale, originX, originY]).toEqual([36, -480, -180]);
  const item = measurement();
  const { points = [], measure } = item?.annotation ?? {};
  expect(measure?.offset).toBe(36);
  // The points of an annotation count from its left edge, so that edge is added to get their place
  // on the plan.
  const left = item?.placement.type === "absolute" ? item.placement.pos.x - item.size.w / 2 : 0;
  // The line grows about the same middle as the drawing, from 0 and 120 to -120 and 240. Its
  // length of 360 inches then reads as thirty feet.
  expect(points.map(({ u }) => u + left)).toEqual([-120, 240]);
  expect(measure && measureValueText(measure, points, "ftIn")).toBe(`30'-0"`);
});

test("a background for a plan that is in use leaves all that stands on it", () => {
  const id = store().addBlankComponent();
  store().setPlanUnderlay(drawing);
  // Since something stands on the plan, it keeps its name and paper. A blank plan takes the name
  // of the file instead, as the next test shows.
  expect(plans()).toMatchObject([{ name: "Plan 1", components: [{ id }] }]);
  expect(plan()?.paper).toBeDefined();
});

test("older versions of a blank plan survive a new background, and sheets still find the plan", () => {
  const { id } = plan() ?? {};
  store().setPlanUnderlay(drawing);
  // The id has to survive, because sheets refer to the plan by it.
  expect(plans()).toMatchObject([{ id, name: "Ground floor.dxf" }]);
  expect(plan()).not.toHaveProperty("paper");

  store().addPlanVersion();
  store().setPlanUnderlay(null);
  store().setPlanUnderlay(drawing);
  // Taking the background away makes the plan blank again, yet it has a second version, and
  // neither that step nor the next may replace the plan and lose it.
  expect(plan()?.versions).toHaveLength(2);
});

test("pages go into the open plan and after it, at its scale", () => {
  store().addPlanDocument("Last");
  // Adding a plan opens it, so the first one has to be opened again before the pages come.
  store().setActivePlanDocumentId(plan()?.id ?? "");
  store().applyPlanDrawingScale(48);
  store().importPlanPdfPages([page(0), page(1), page(4)]);
  // The first page fills the open plan, which keeps its name. The others become plans right after
  // it, before "Last", named by their page index plus one.
  expect(plans().map(({ name }) => name)).toEqual(["Plan 1", "PDF p.2", "PDF p.5", "Last"]);
  expect(store().scene.activePlanDocumentId).toBe(plan()?.id);
  for (const { paper, drawingScale, underlay } of plans().slice(0, 3)) {
    expect(paper).toMatchObject({ pageSize: "ARCH-D", orientation: "landscape" });
    expect(drawingScale).toBe(48);
    // 36 inches of paper at 1:48 are 1728 inches across 3600 pixels, which is 0.48 for a pixel.
    expect(underlay.transform).toMatchObject({ scale: 0.48 });
  }
});

test("a drawing scale sizes a page about its middle, and can be taken back", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  expect(store().userMessage).toBe("Applied drawing scale (1:48 on paper width 36.00″).");
  // The page keeps its middle at 18. At this scale it is 1728 inches wide, so its left edge lies
  // 864 to the left of that.
  expect(plan()?.underlay.transform).toMatchObject({ scale: 0.48, originX: 18 - 864 });
  expect(store().viewFocusRequest).toMatchObject({ view: "plan", u: 18, v: 12 });

  store().clearPlanDrawingScale();
  // Nothing stands on the page, so it returns to its true size: 36 inches across 3600 pixels,
  // starting at 0.
  expect(plan()?.underlay.transform).toMatchObject({ scale: 0.01, originX: 0 });
  const steps = store().past.length;
  store().clearPlanDrawingScale();
  expect(store().past).toHaveLength(steps);
});

test("a page means no lengths until it is calibrated or has a drawing scale", () => {
  store().importPlanPdfPages([page(0)]);
  expect(hasKnownScale(plan())).toBe(false);
  store().startPlanCalibrate();
  store().addPlanCalibratePoint({ u: 0, v: 0 });
  store().addPlanCalibratePoint({ u: 1, v: 0 });
  store().applyPlanCalibrate(96);
  expect(hasKnownScale(plan())).toBe(true);
  // Takes the calibration back, so that the drawing scale below is judged on its own.
  store().undo();
  // At 1:1 the page does not change its size at all, and still the scale counts as known, because
  // it was chosen.
  store().applyPlanDrawingScale(1);
  expect(hasKnownScale(plan())).toBe(true);
});

test.each([
  ["the usual one that it was printed at", { length: 24.1, scale: 24 }],
  ["none when it was printed at no usual one", { length: 27, scale: undefined }],
])("a calibrated page gives its plan a drawing scale: %s", (_case, { length, scale }) => {
  store().applyPlanDrawingScale(48);
  store().importPlanPdfPages([page(0)]);
  store().startPlanCalibrate();
  store().addPlanCalibratePoint({ u: 0, v: 0 });
  store().addPlanCalibratePoint({ u: 48, v: 0 });
  // The points are 48 inches apart at 1:48, which is one inch on paper. The true length is
  // therefore the scale itself: 24.1 is close enough to the usual 24, while 27 is close to none
  // and leaves the plan without a drawing scale.
  store().applyPlanCalibrate(length);
  expect(plan()?.drawingScale).toBe(scale);
  store().undo();
  expect(plan()?.drawingScale).toBe(48);
});

/** The page shows `points` of its own units, `length` apart, at this distance. */
function calibrate(points: [number, number], length: number): void {
  store().startPlanCalibrate();
  // Both points lie on one horizontal line, so their distance is the difference of the two
  // numbers, and the background is resized by `length` divided by it.
  for (const u of points) store().addPlanCalibratePoint({ u, v: 0 });
  store().applyPlanCalibrate(length);
}

test.each([
  ["a page", page(0), page(0), 1],
  ["a page of a part of the building", page(0), page(0, 18), 0.5],
  ["a line drawing", drawing, { ...drawing, sourceName: "Revision B.dxf" }, 1],
])("%s lies where the removed background lay, at its scale", (_, first, next, share) => {
  const addBackground = (underlay: PlanUnderlay) => {
    if (underlay.kind === "raster") store().importPlanPdfPages([underlay]);
    else store().setPlanUnderlay(underlay);
  };
  // The background is calibrated, moved and turned first, so that a new one put at its default
  // place would be noticed.
  addBackground(first);
  calibrate([0, 10], 471);
  store().movePlanBackground(100, 50);
  store().rotatePlanBackground(90);
  // The scale is taken out because it alone may differ. A page of 18 inches has as many pixels as
  // one of 36, so at the same drawing scale each of its pixels covers half as much.
  const { scale = 0, ...place } = plan()?.underlay.transform ?? {};
  store().setPlanUnderlay(null);
  // Clears what the earlier steps have said, so that the message checked below comes from the new
  // background.
  store().clearUserMessage();
  addBackground(next);
  expect(plan()?.underlay.transform).toEqual({ ...place, scale: expect.closeTo(scale * share) });
  expect(store().userMessage).toContain("Check it against a known length.");
});

test("a drawing with the coordinates of another office comes to the plan, not far beside it", () => {
  store().setPlanUnderlay(drawing);
  // Keeps the plan in use after its background is gone.
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 500, v: 200 });
  store().setPlanUnderlay(null);
  const vectors = [{ layer: "WALLS", points: [5e6, 5e6 + 700].map((x) => ({ x, y: x })) }];
  const transform = defaultDxfTransform({ minX: 5e6, minY: 5e6, maxX: 5e6 + 700, maxY: 5e6 + 700 });
  store().setPlanUnderlay({ ...drawing, kind: "dxf", vectors, transform });
  // The drawing lies five million units out. Put where the former one lay, it would end up far
  // from the plan, so it keeps the transform that starts from its own corner.
  expect(plan()?.underlay.transform).toEqual(transform);
});

test("the next page has its own paper, as it is turned", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  store().rotatePlanBackground(90);
  // This paper belongs to the page that is removed next and must not be passed on. The quarter
  // turn is: a sheet of 18 by 12 inches comes in as 12 by 18.
  store().setPlanPaper("ARCH-E", "portrait");
  store().setPlanUnderlay(null);
  store().importPlanPdfPages([page(0, 18)]);
  expect(plan()?.paper).toMatchObject({ orientation: "portrait", widthIn: 12, heightIn: 18 });
});

test("a drawing scale that is chosen while a plan has no background is that of the next one", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  const id = store().addComponentFromPartAt("generic-65", { view: "plan", u: 300, v: 160 });
  const before = plan()?.components;
  store().setPlanUnderlay(null);
  store().applyPlanDrawingScale(96);
  // There is no background to measure on, so this has to do nothing: neither move the equipment
  // nor spoil the scale of 96 chosen just before.
  calibrate([0, 10], 999);
  expect(plan()?.components).toEqual(before);
  store().importPlanPdfPages([page(0)]);
  // 36 inches at 1:96 across 3600 pixels.
  expect(plan()?.underlay.transform.scale).toBeCloseTo(0.96);
  expect(plan()?.components).toMatchObject([{ id }]);
});

test("all that stands on a page keeps its spot there when the scale is corrected", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  const item = store().addComponentFromPartAt("generic-65", { view: "plan", u: 300, v: 160 });
  const { tagId } = store().placePlanWallTag({
    ...{ planDocumentId: plan()?.id ?? "", viewKind: "elevation", bearingDeg: 0, width: 240 },
    center: { x: 300, y: 60 },
  });
  const note = store().addWorkspaceAnnotation({
    ...{ type: "text", view: "plan", x: -120, y: 90, w: 60, h: 12 },
  });
  /** In the units of the page; devices are as large as they are. */
  const spots = () => {
    // Read on every call, since the transform is what the test changes; an older one would make
    // all spots seem to move.
    const { transform = unplaced } = plan()?.underlay ?? {};
    const onPage = (x: number, y: number) => Object.values(planToUnderlay(transform, x, y));
    const items = [item, note].map((id) => plan()?.components.find((entry) => entry.id === id));
    const tag = plan()?.wallTags.find(({ id }) => id === tagId);
    const ends = tag && Object.values(tagEnds(tag)).map(({ x, y }) => onPage(x, y));
    return [
      ends,
      ...items.map((entry) => {
        const at = entry?.placement.type === "absolute" ? entry.placement.pos : { x: 0, y: 0 };
        const { w = 0 } = entry?.size ?? {};
        // The note grows with the page, so its width is compared in units of the page. A display
        // keeps its real width, so that is compared as it is.
        return [onPage(at.x, at.y), entry?.annotation ? w / transform.scale : w];
      }),
    ];
  };
  // Numbers become text with six decimals, which hides the rounding errors of the scaling there
  // and back.
  const rounded = () => JSON.parse(JSON.stringify(spots(), (_, n) => n?.toFixed?.(6) ?? n));
  const before = rounded();
  // 60 for 120 halves everything, so 0.48 for a pixel becomes 0.24.
  calibrate([0, 120], 60);
  expect(plan()?.underlay.transform.scale).toBeCloseTo(0.24);
  expect(rounded()).toEqual(before);
  // With things standing on it, the page is not brought back to paper size. Just the drawing scale
  // goes, and the spots stay the same.
  store().clearPlanDrawingScale();
  expect(rounded()).toEqual(before);
  store().undo();
  store().undo();
  expect(rounded()).toEqual(before);
});

test.each([
  ["an empty page", null],
  ["an architect's DXF", drawing],
])("a room that was drawn on %s keeps its lengths when a PDF comes under it", (_, before) => {
  if (before) store().setPlanUnderlay(before);
  const room = { planDocumentId: plan()?.id ?? "", viewKind: "elevation", bearingDeg: 0 } as const;
  store().placePlanWallTag({ ...room, center: { x: 600, y: 300 }, width: 240 });
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 500, v: 200 });
  const places = () => [plan()?.wallTags[0]?.center, plan()?.components[0]?.placement];
  // A copy, so that the later edits cannot reach the places it is compared with.
  const drawn = structuredClone(places());
  store().setPlanUnderlay(null);
  store().importPlanPdfPages([page(0)]);
  // This is the first scale of a print that came under an existing room, so the page adapts to it
  // and nothing on the plan moves.
  store().applyPlanDrawingScale(48);
  expect(places()).toEqual(drawn);
});

test("what hangs on a marked wall goes on to do so when the scale is corrected", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(96);
  const center = { x: 300, y: 60 };
  const wall = { viewKind: "elevation", center, bearingDeg: 0, width: 240 } as const;
  store().placePlanWallTag({ ...wall, planDocumentId: plan()?.id ?? "" });
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 320, v: 64 });
  const distances = () => {
    // The same display is read twice: from the plan, where its distance is counted from the line
    // of the marker, and from the elevation in front, where y is the distance from the wall.
    const [onPlan, onWall] = [plan(), store().scene].map((drawing) => {
      const placement = drawing?.components[0]?.placement;
      return placement?.type === "absolute" ? placement.pos.y : 0;
    });
    return { onPlan: (onPlan ?? 0) - (plan()?.wallTags[0]?.center.y ?? 0), onWall };
  };
  const { onWall } = distances();
  // A quarter of the former scale brings the marker nearer the origin of the plan, and the display
  // has to follow it without shrinking its gap to the wall.
  store().applyPlanDrawingScale(24);
  expect(distances()).toEqual({ onPlan: expect.closeTo(onWall ?? 0), onWall });
});

const viewport = (index = 0) => store().scene.sheet?.pages[0]?.viewports[index] as SheetViewport;

/** Four marked walls of a room on the first page, and an item of each kind */
function markedRoom(): void {
  const planDocumentId = plan()?.id ?? "";
  // Together the walls enclose a rectangle from 180 to 420 and from 60 to 240, each turned a
  // quarter further than the one before.
  const walls = [
    { center: { x: 300, y: 60 }, bearingDeg: 0, width: 240 },
    { center: { x: 420, y: 150 }, bearingDeg: 90, width: 180 },
    { center: { x: 300, y: 240 }, bearingDeg: 180, width: 240 },
    { center: { x: 180, y: 150 }, bearingDeg: 270, width: 180 },
  ];
  for (const wall of walls) {
    store().placePlanWallTag({ ...wall, planDocumentId, viewKind: "elevation" });
  }
  const onPlan = { view: "plan" } as const;
  // Two inches from the line of the first wall, so it also shows there. The display and the
  // loudspeaker that follow stand free in the room.
  store().addComponentFromPartAt("generic-65", { ...onPlan, u: 330, v: 62 });
  store().addComponentFromPartAt("generic-65", { ...onPlan, u: 300, v: 150 });
  store().addComponentFromPartAt("jbl-control-26ct", { ...onPlan, u: 250, v: 130 });
  for (const { id } of elevations()) {
    // Components, annotations and the cut go to the drawing in front, so each elevation is opened
    // before it is furnished.
    store().openDrawing("elevation", id);
    const onWall = { view: "elevation" } as const;
    for (const u of [-50, 50])
      store().addComponentFromPartAt("generic-65", { ...onWall, u, v: 60 });
    store().addWorkspaceAnnotation({ type: "rect", ...onWall, x: 20, y: 40, w: 60, h: 40 });
    store().setCut({ enabled: true, x: 50, width: 60 });
  }
  // The loop leaves the last elevation in front, and the callers go on to edit the plan.
  store().openDrawing("plan", planDocumentId);
}

const elevations = () => store().scene.wallElevations ?? [];

/** What was put onto each elevation, and what comes from the plan */
const thingsOnWalls = () =>
  elevations().map(({ components, cut }) => {
    const isOfPlan = ({ id }: SceneComponent) => isElevationCopy(id);
    // What was put on the wall itself is kept whole, as no part of it may change. Copies from the
    // plan are reduced to their place, the one thing that a correction moves.
    return {
      cut,
      own: components.filter((item) => !isOfPlan(item)),
      ofPlan: components.filter(isOfPlan).map(place),
    };
  });

test("a new print under a room can get any scale, and the room stays as it is", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  markedRoom();
  const room = () => [plan()?.components, plan()?.wallTags, elevations()];
  const before = room();
  store().setPlanUnderlay(null);
  store().importPlanPdfPages([page(0, 30)]);
  calibrate([0, 120], 250);
  // At the scale of 48 that the plan already has, a page of 30 inches comes in at 0.4 for a pixel.
  // Calibrating 120 to 250 then resizes the page alone.
  expect(plan()?.underlay.transform.scale).toBeCloseTo((0.4 * 250) / 120);
  expect(room()).toEqual(before);
  // A longer line, a wrong entry of the list: the right scale is still being looked for.
  store().movePlanBackground(10, 0);
  // Wrong tries in between must not add up: after 96 and then 48 the room is still that of the
  // beginning.
  for (const scale of [96, 48]) store().applyPlanDrawingScale(scale);
  expect(room()).toEqual(before);
  // What is drawn on the print from now on goes with it.
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 500, v: 200 });
  store().applyPlanDrawingScale(96);
  // The display put on the plan since then ends the search. From 48 to 96 is now a correction, so
  // the room doubles and its wall of 240 becomes 480.
  expect(plan()?.wallTags[0]?.width).toBeCloseTo(480);
});

test("what was put onto an elevation keeps its distances there when the scale is corrected", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  markedRoom();
  const before = thingsOnWalls();
  // One copy in all, on the first wall. Seen from the room, 330 on the plan is 30 to the left of
  // the middle at 300.
  expect(before.flatMap(({ ofPlan }) => ofPlan)).toEqual([[-30, 1.75, 60]]);
  store().applyPlanDrawingScale(96);
  expect(plan()?.wallTags.map(({ width }) => width)).toEqual([480, 360, 480, 360]);
  // The copy goes twice as far from the middle of the wall, from -30 to -60. Its depth of 1.75 and
  // its height of 60 are real measures and stay.
  const ofPlan = [[[-60, 1.75, 60]], [], [], []];
  expect(thingsOnWalls()).toEqual(before.map((wall, i) => ({ ...wall, ofPlan: ofPlan[i] })));
  store().applyPlanDrawingScale(48);
  expect(thingsOnWalls()).toEqual(before);
});

test("a corrected plan changes nothing on another one that marks the same wall", () => {
  store().importPlanPdfPages([page(0), page(1)]);
  const wall = { viewKind: "elevation", center: { x: 200, y: 60 }, bearingDeg: 0 } as const;
  const [, tag] = plans().map(({ id }) => {
    store().openDrawing("plan", id);
    store().applyPlanDrawingScale(48);
    return store().placePlanWallTag({ ...wall, planDocumentId: id, width: 240 });
  });
  // The marker on the second plan now stands for the wall of the first one, so both plans share
  // one elevation.
  store().assignPlanWallTagElevation(tag?.tagId ?? "", plan()?.wallTags[0]?.wallElevationId);
  store().openDrawing("plan", plan()?.id ?? "");
  store().addComponentFromPartAt("generic-65", { view: "plan", u: 150, v: 62 });
  const before = [plan(), elevations()];
  store().openDrawing("plan", plans()[1]?.id ?? "");
  store().applyPlanDrawingScale(96);
  // The display was put on the first plan, so correcting the second must alter neither that plan
  // nor the shared elevation.
  expect([plan(), elevations()]).toEqual(before);
  const marker = plans()[1]?.wallTags[0];
  expect(marker?.width).toBe(480);
  // The marker doubles, but the display keeps the 50 inches from its middle that the first plan
  // gave it, 200 less 150.
  expect((marker?.center.x ?? 0) - (place(plans()[1]?.components[0])[0] ?? 0)).toBeCloseTo(50);
});

test.each([
  ["the plan that it shows", false],
  ["the next version of its plan", true],
])("a frame goes on showing the same when the scale is corrected of %s", (_, isNext) => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  const id = store().addSheetViewport("plan");
  const cropInsets = { left: 1, bottom: 0, right: 2, top: 0 };
  // The centre is the middle of the page, which a new scale leaves in place. The uneven insets
  // show whether the cropping survives too.
  const frame = { frameWidth: 18, frameHeight: 12, contentCenter: { u: 18, v: 12 }, cropInsets };
  store().updateSheetViewport(id, { scale: 96, ...frame });
  const shown = () => {
    const { visible, printedBounds } = viewportFrame(store().scene, viewport());
    const { transform = unplaced } = plan()?.underlay ?? {};
    const { minU, maxU } = printedBounds;
    // The printed range is turned into units of the page, because in inches of the plan it has to
    // change along with the scale.
    const onPage = [minU, maxU].map((u) => Math.round(planToUnderlay(transform, u, 0).x));
    return { onPage, visible };
  };
  const before = shown();
  store().openDrawing("plan", plan()?.id ?? "");
  if (isNext) store().addPlanVersion();
  store().applyPlanDrawingScale(96);
  // With a new version, the comparison is made once the sheet has taken it over.
  if (isNext) store().acceptAllPlanVersionUpdates(plan()?.id ?? "");
  expect(shown()).toEqual(before);
  // Everything on the plan is twice as large, so the frame needs twice the scale, 192 for 96, to
  // show the same piece at the same size.
  expect(viewport().scale).toBe(192);
});

test("the first scale of a new print leaves a whole plan as large on its sheet, and a part of the room as it is", () => {
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(48);
  markedRoom();
  store().addSheetViewport("plan");
  const part = store().addSheetViewport("plan");
  // This frame shows a piece of the room and not the whole page, so its centre and scale describe
  // the room itself.
  const frame = { frameWidth: 4, frameHeight: 4, contentCenter: { u: 300, v: 150 }, scale: 48 };
  store().updateSheetViewport(part, frame);
  const { w } = viewportFrame(store().scene, viewport()).visible;
  store().openDrawing("plan", plan()?.id ?? "");
  store().setPlanUnderlay(null);
  store().importPlanPdfPages([page(0)]);
  store().applyPlanDrawingScale(96);
  // The whole page doubles its size on the plan but not on the sheet. The frame of the part keeps
  // every field, because the room under it has not moved.
  expect(viewportFrame(store().scene, viewport()).visible.w).toBeCloseTo(w);
  expect(viewport(1)).toMatchObject(frame);
});

test("a page without a scale fills its sheet, and stays as large there when its plan gets one", () => {
  store().importPlanPdfPages([page(0)]);
  store().addSheetViewport("plan");
  expect(store().userMessage).toContain("has no scale yet");
  const width = () => viewportFrame(store().scene, viewport()).visible.w;
  const before = width();
  expect(before).toBeGreaterThan(10);
  store().openDrawing("plan", plan()?.id ?? "");
  store().applyPlanDrawingScale(48);
  expect(width()).toBeCloseTo(before);
  // The scale that keeps the page as large on its sheet follows from the page, so it is marked as
  // a custom one.
  expect(viewport().scaleCustom).toBe(true);
});

test("a page that is turned on its side takes its paper with it", () => {
  store().importPlanPdfPages([page(0)]);
  store().rotatePlanBackground(90);
  expect(plan()?.paper).toMatchObject({ orientation: "portrait", widthIn: 24, heightIn: 36 });
  // The angle replaces the former one and is not added to it: 180 is landscape again, whereas a
  // sum of 270 would still be portrait.
  store().rotatePlanBackground(180);
  expect(plan()?.paper).toMatchObject({ orientation: "landscape", widthIn: 36, heightIn: 24 });
});

/** What a sheet shows of the plan, and the room that its drawing takes there */
function shownPlan() {
  // Reads the open plan and not the first, because some tests put the drawing on an added one. The
  // drawing is grown by 12 inches on each side, which is the margin that the page is expected to
  // leave.
  const open = activePlanDocument(store().scene);
  const drawing = open && underlayWorldBounds(open.underlay);
  return (
    open && { page: renderPlanDocument(open).bounds, drawing: drawing && growBounds(drawing, 12) }
  );
}

/**
 * Reaches 600 units to the left of zero, so that hiding this layer changes the extent of the
 * drawing clearly.
 */
const farWing = { layer: "WING", points: [-600, 10].map((x) => ({ x, y: 5 })) };

test.each([
  ["without paper", false],
  ["on paper without a scale", true],
])("a plan goes round its drawing, wherever that is moved and turned: %s", (_, hasPaper) => {
  if (hasPaper) store().addPlanDocument();
  // The check narrows the type, as a background has vectors only when it is a line drawing.
  const vectors = drawing.kind === "dxf" ? [...drawing.vectors, farWing] : [];
  store().setPlanUnderlay({ ...drawing, kind: "dxf", vectors });
  const edits = [
    () => store().movePlanBackground(-30_000, 0),
    () => store().setPlanUnderlayLayerHidden("WING", true),
    () => store().rotatePlanBackground(-90),
    () => store().movePlanBackground(60_000, 100),
    () => store().setPlanUnderlayLayerHidden("WING", false),
  ];
  for (const edit of edits) {
    edit();
    // Compared after each edit, since a frame that lags behind in the middle could have caught up
    // by the end.
    expect(shownPlan()?.page).toEqual(shownPlan()?.drawing);
  }
});

test("paper with a scale stays where it is while its drawing is moved and turned", () => {
  store().addPlanDocument();
  // With a scale the paper has a size of its own in the building, so the drawing moves across it
  // instead of taking it along.
  store().applyPlanDrawingScale(96);
  store().setPlanUnderlay(drawing);
  const middle = () => {
    const { page } = shownPlan() ?? {};
    return page && boundsCenter(page);
  };
  const before = middle();
  store().movePlanBackground(600, 0);
  store().rotatePlanBackground(-90);
  expect(middle()).toEqual(before);
});

test.each([
  ["without paper", false],
  ["on paper without a scale", true],
])(
  "a drawing far smaller than it seemed fills its plan once it is calibrated: %s",
  (_, hasPaper) => {
    if (hasPaper) store().addPlanDocument();
    store().setPlanUnderlay(inMillimetres(4000));
    // A thousand millimetres are about 39.37 inches, so the drawing shrinks by 25.4: from 16,000
    // inches wide to about 630. The page has to shrink with it.
    calibrate([12_000, 13_000], 1000 / 25.4);
    expect(shownPlan()?.page).toEqual(shownPlan()?.drawing);
  },
);

test("the frame of a moved drawing from an older project ends with its next revision", () => {
  store().setPlanUnderlay(inMillimetres(4000));
  const far = { minU: -90_000, maxU: 90_000, minV: -12, maxV: 9000 };
  // Puts a stored frame on the background, far larger than the drawing. It still holds while the
  // plan is without a background, and the next drawing replaces it.
  store().updatePlanUnderlay({ sheetFrame: far });
  store().setPlanUnderlay(null);
  expect(shownPlan()?.page).toEqual(far);
  store().setPlanUnderlay(inMillimetres(-40_000));
  expect(shownPlan()?.page).toEqual(shownPlan()?.drawing);
});

test.each([
  ["with the drawing, when nothing else stands on the plan", () => {}, 100],
  [
    "with a marked wall",
    () => {
      const planDocumentId = plan()?.id ?? "";
      const wall = { viewKind: "elevation", center: { x: 60, y: 0 }, bearingDeg: 0 } as const;
      store().placePlanWallTag({ ...wall, planDocumentId, width: 240 });
    },
    0,
  ],
  [
    "with equipment",
    () => void store().addComponentFromPartAt("generic-65", { view: "plan", u: 100, v: 100 }),
    0,
  ],
])(
  "a measurement stays %s as that is moved, and on its line when it gets another scale",
  (_, prepare, travel) => {
    store().setPlanUnderlay(drawing);
    // Runs before the measurement is made, so that whatever holds it in place is already on the
    // plan.
    prepare();
    const points = [0, 120].map((u) => ({ u, v: 0 }));
    const id = store().addWorkspaceAnnotation({
      ...{ type: "polyline", view: "plan", x: 0, y: 0, w: 120, h: 0, points },
      props: { ...newMeasureProps("length"), measure: { kind: "length" } },
    });
    const at = () => {
      const item = plan()?.components.find((component) => component.id === id);
      return item?.placement.type === "absolute" ? item.placement.pos.x : 0;
    };
    store().movePlanBackground(100, 0);
    // The middle of the measurement is at 60. Alone on the plan it goes along by 100; a marked
    // wall or equipment keeps it where it is.
    expect(at()).toBe(60 + travel);
    calibrate([0, 120], 240);
    // The length doubles about 60, the middle of the picked line. A measurement at 160 goes to 60
    // + 2 * 100 = 260, and one at 60 stays.
    expect(at()).toBeCloseTo(60 + 2 * travel);
  },
);

test("stepping through the plans goes round and leaves the project clean", () => {
  store().addPlanDocument();
  store().addPlanDocument();
  // Adding plans counts as a change, so the project is marked as saved here; what makes it dirty
  // after this would be the stepping itself.
  store().markDocumentSaved();
  const shown = () => plans().findIndex(({ id }) => id === store().scene.activePlanDocumentId);
  store().cyclePlanUnderlayPage(1);
  // The third plan is open after it was added, so one step forward wraps round to the first.
  expect(shown()).toBe(0);
  store().cyclePlanUnderlayPage(-1);
  expect(shown()).toBe(2);
  store().setActivePlanUnderlayPage(7);
  // The index is not wrapped like the steps but held at the last plan.
  expect(shown()).toBe(2);
  expect(isDirty(store())).toBe(false);
});

test.each([
  ["the first equipment", () => store().addComponentFromPartAt("generic-65", { view: "plan" })],
  ["a drawing scale", () => store().applyPlanDrawingScale(48)],
])("a room that was drawn on a blank page keeps its look when %s comes", (_, change) => {
  store().newProject("Hall");
  store().setActiveView("plan");
  // 10 by 8 inches, right in the middle of the page
  store().addWorkspaceAnnotation({ type: "rect", view: "plan", x: 7, y: 5, w: 10, h: 8 });
  const room = () => store().scene.planDocuments?.[0]?.components[0];
  store().addSheetViewport("plan");
  const frame = () => {
    const [viewport] = store().scene.sheet?.pages[0]?.viewports ?? [];
    return viewport && viewportFrameSize(store().scene, viewport);
  };
  const before = frame();
  store().setActiveView("plan");
  change();
  // The rectangle has its middle at 12 and 9, which is that of the page, so growing leaves it in
  // place. In both cases it grows by 48, from 10 by 8 inches to 480 by 384.
  expect(room()?.placement).toMatchObject({ pos: { x: 12, y: 9 } });
  expect(room()?.size).toMatchObject({ w: 480, d: 384 });
  // On the sheet the frame keeps its size, although the page behind it has become a room.
  expect(frame()).toEqual(before);
  // One step takes back the new size together with the change that caused it.
  store().undo();
  expect(room()?.size).toMatchObject({ w: 10, d: 8 });
});

test("a page goes on to be a room when its only equipment is deleted", () => {
  store().newProject("Hall");
  store().setActiveView("plan");
  store().addWorkspaceAnnotation({ type: "rect", view: "plan", x: 7, y: 5, w: 10, h: 8 });
  const id = store().addComponentFromPartAt("generic-65", { view: "plan" }) ?? "";
  const page = () => {
    const [shown] = plans();
    return shown && planSheetFrame(shown);
  };
  // Taken after the equipment has come, when the page already has the size of a room. Deleting it
  // must not shrink the page to paper again.
  const before = page();
  store().removeComponent(id);
  expect(page()).toEqual(before);
});
