/*
 * Checks what the viewports of a sheet draw and how large their frames come out, by way of the
 * bounds and shapes that viewportContent returns. Most tests start a new project in the one shared
 * editorStore, change it through store actions and read the scene again, so the order of the steps
 * matters. Bounds are in the units of the drawing, with v upward, and frame sizes are in paper
 * inches; the scale of the viewport converts between them. Tests of enlarged drawings go through
 * viewportViewModel instead, because viewportContent learns which part is shown only from its
 * third argument.
 */
import { beforeEach, describe, expect, test } from "vitest";
import { drawnScene } from "../../../../tests/fixtures/drawnScene";
import { dimensionBox } from "../../../foundations/model/drawing/primitiveStyles";
import type { Id, Scene, SheetViewport, WallTag } from "../../../foundations/model/scene";
import { addBlankPlanDocument } from "../../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../../physical/model/walls/wallElevations";
import { editorStore } from "../../../store/editorStore";
import { elevationSceneForViewport, viewportContent, viewportFrameSize } from "./viewportContent";
import { viewportFrame, viewportViewModel } from "./viewportViewModel";

test("an elevation viewport is as wide as its wall tag; a section is only cut to it", () => {
  const scene = drawnScene("sheet");
  ensureWallElevations(scene);
  addBlankPlanDocument(scene);
  scene.planDocuments?.[0]?.wallTags.push({ id: "walltag-1", width: 144 } as WallTag);
  const bounds = { minU: 100, maxU: 148, minV: 0, maxV: 96 };
  const elevation = {
    view: "elevation",
    planWallTagId: "walltag-1",
    scale: 48,
    frameWidth: 9,
  } as SheetViewport;

  // The tag decides the width: 144 / 48 = 3, so frameWidth 9 is passed over, and so is the 48 wide
  // drawing. No frameHeight is set, so the height comes from the bounds: 96 / 48 = 2.
  expect(viewportFrameSize(scene, elevation, bounds)).toEqual({ width: 3, height: 2 });
  const section = { ...elevation, view: "section" } as const;
  // A section keeps its own frameWidth of 9. The tag reaches it only as the cut of its scene,
  // which is checked next.
  expect(viewportFrameSize(scene, section, bounds)).toEqual({ width: 9, height: 2 });
  expect(elevationSceneForViewport(scene, section)?.cut).toEqual({
    enabled: true,
    x: 0,
    width: 144,
  });
});

describe("a wall of 50 ft that a plan marks, with one display 5 ft from its left end", () => {
  // Kept as a function, so that each call reads the state as it stands after the latest action.
  const store = editorStore.getState;
  let viewport: SheetViewport;
  let display: Id;
  let marker: Id;

  beforeEach(() => {
    store().newProject("Hall");
    // The wall is 600 long and centred on u = 0, so its left end is at -300, and -240 is 60
    // inches, or 5 ft, to the right of that.
    store().addComponentFromPartAt("generic-65", { view: "elevation", u: -240, v: 60 });
    display = store().scene.components[0]?.id ?? "";
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
    const place = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
    const wall = store().placePlanWallTag({ ...place, planDocumentId, width: 600 });
    marker = wall.tagId;
    const { wallElevationId } = wall;
    // This viewport is not on any sheet; tests lay patches over it. It names the wall but no tag,
    // so the length of the wall has to be found through the tag that marks it on the plan.
    viewport = { id: "v", view: "elevation", wallElevationId, x: 0, y: 0, scale: 24 };
  });

  // Narrows the content to one that has shapes. Other kinds give an empty list, so a lookup in it
  // finds nothing and the expectation fails instead of the types.
  function shown(patch: Partial<SheetViewport> = {}) {
    const content = viewportContent(store().scene, { ...viewport, ...patch });
    return content.kind === "shapes" ? content : { shapes: [], bounds: content.bounds };
  }
  const wallOf = (patch?: Partial<SheetViewport>) =>
    shown(patch).shapes.find(({ id }) => id === "wall");

  test("is as long on viewports of before, on new ones, and where the display is hidden", () => {
    const hidden = { displayOverrides: { [display]: { show: false } } };
    // The wall is drawn at its full marked length in all three cases; the bounds, tested next, are
    // what differ between the first two.
    for (const patch of [{}, { wholeWall: true }, hidden]) {
      expect(wallOf(patch)).toMatchObject({ x: -300, w: 600 });
    }
  });

  test("is all in the frame of new viewports; those of before keep their size", () => {
    const { minU, maxU } = shown().bounds;
    // Without wholeWall the bounds keep to the part in use, here around the one display, although
    // the wall that is drawn is 600 long.
    expect(maxU - minU).toBeLessThan(200);
    // The whole wall runs from -300 to 300, and 12 more are taken in at each end.
    expect(shown({ wholeWall: true }).bounds).toMatchObject({ minU: -312, maxU: 312 });
  });

  test("has all heights within the frame that ends where the wall does", () => {
    const heights = shown({ planWallTagId: marker }).shapes.flatMap((shape) =>
      shape.kind === "dimension" ? dimensionBox(shape).x : [],
    );
    expect(heights).toHaveLength(2);
    // With a tag the frame of an elevation is exactly as wide as the wall, so anything drawn left
    // of -300 would be cut off.
    expect(Math.min(...heights)).toBeGreaterThan(-300);
  });

  test("has the height of its ceiling beside it in a section, too", () => {
    store().setCeiling({ height: 120, showDim: true });
    const { shapes } = shown({ view: "section", planWallTagId: marker });
    const height = shapes.find(({ id }) => id === "dim-ceiling");
    // If the dimension is missing, the left side is no number, which toBeGreaterThan rejects, so
    // the test cannot pass by accident. The limit of -60 tells a place beside the section from one
    // out at the wall's end at -300.
    expect(height?.kind === "dimension" && height.from.u).toBeGreaterThan(-60);
  });

  // The order is the point here: the viewport is made from the marker, a version is added, the
  // marker goes, and only then is the update accepted. The new tag names the same wall elevation,
  // so the length of the wall can be found again without the old tag.
  test("is whole in a viewport that is updated after its marker has gone, and marked again", () => {
    const id = store().addSheetViewport("elevation", { planWallTagId: marker });
    const { wallElevationId = "" } = viewport;
    store().addElevationVersion(wallElevationId);
    store().removePlanWallTag(marker);
    store().acceptElevationVersionUpdate({ kind: "sheetViewport", id });
    const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
    const place = { viewKind: "elevation", center: { x: 0, y: 0 }, bearingDeg: 0 } as const;
    store().placePlanWallTag({ ...place, planDocumentId, wallElevationId, width: 600 });
    const [updated] = store().scene.sheet?.pages[0]?.viewports ?? [];
    // The viewport is read back from the store, so it carries what the update changed. Its bounds
    // must equal those of a viewport with wholeWall.
    expect(updated && shown(updated).bounds).toMatchObject({ minU: -312, maxU: 312 });
  });
});

test("the name of the floor is whole under an elevation of small scale, and the floor stays", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  const viewport: SheetViewport = { id: "v", view: "elevation", x: 2, y: 3, scale: 192 };
  const { frame, visible, printedBounds } = viewportFrame(store().scene, viewport);
  // Turns v = 0 into a height on the sheet: visible.y is where printedBounds.minV lies, and the
  // floor is -minV / 192 above it. The next line works out the same height from y = 3 and the
  // bounds of the content, so room for text must not shift the drawing.
  const floor = visible.y - printedBounds.minV / 192;
  expect(floor).toBeCloseTo(3 - viewportContent(store().scene, viewport).bounds.minV / 192);
  // The visible part has to reach more than a tenth of an inch of paper below the frame, to hold
  // the name of the floor.
  expect(visible.y).toBeLessThan(frame.y - 0.1);
});

test("a sheet draws a drawing again only when that drawing has changed", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  for (const view of ["elevation", "plan", "schematic"] as const) store().addSheetViewport(view);
  // Asks for the content of every viewport on the first page, always with the current scene, so
  // two calls can be compared object by object.
  const contents = () => {
    const { scene } = store();
    return scene.sheet?.pages[0]?.viewports.map((viewport) => viewportContent(scene, viewport));
  };
  const [elevation, plan, schematic] = contents() ?? [];

  // The position of a viewport is not part of the key under which its drawing is kept, and the new
  // device changes only the schematic. So toBe can demand the very same objects for the elevation
  // and the plan.
  store().moveSheetViewport(store().scene.sheet?.pages[0]?.viewports[0]?.id ?? "", 3, 3);
  store().addBlankSchematicDevice();
  const [sameElevation, samePlan, newSchematic] = contents() ?? [];
  expect(sameElevation).toBe(elevation);
  expect(samePlan).toBe(plan);
  expect(newSchematic?.bounds).not.toEqual(schematic?.bounds);

  store().setMeasureUnits("mm");
  // Units are part of the key of an elevation, so another unit must give a new object.
  expect(contents()?.[0]).not.toBe(elevation);
});

test("a plan shows what lies beside its paper in frames that grow with it, and no more air than before", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  store().setPaneView(0, "plan");
  store().applyPlanDrawingScale(12);
  const widthOf = (frame: Partial<SheetViewport>) => {
    const viewport = { id: "v", view: "plan", x: 0, y: 0, scale: 12, ...frame } as const;
    const { minU, maxU } = viewportContent(store().scene, viewport).bounds;
    return maxU - minU;
  };
  const paper = widthOf({});
  const { widthIn = 0 } = store().scene.planDocuments?.[0]?.paper ?? {};
  expect(paper).toBe(12 * widthIn);
  const display = store().addComponentFromPartAt("generic-65", { view: "plan", u: 12, v: 9 });
  // The display lies on the paper, so the bounds must be exactly the paper, with no margin added.
  expect(widthOf({ wholeDrawing: true })).toBe(paper);
  store().updatePlacement(display ?? "", { type: "absolute", pos: { x: -400, y: 9, z: 0 } });
  // At x = -400 the display lies left of the paper. The right edge stays half a paper from the
  // centre, while the left one has to pass -400.
  expect(widthOf({ wholeDrawing: true })).toBeGreaterThan(400 + paper / 2);
  // What went out, and a frame that was set by hand, stay on the paper.
  expect(widthOf({})).toBe(paper);
  // A frame side set by hand switches the growth off, even with wholeDrawing.
  expect(widthOf({ wholeDrawing: true, frameWidth: 5, frameHeight: 5 })).toBe(paper);
});

test("a plate shows the notes beside it in frames that grow with it, and no more air than before", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  const wallplateId = store().createWallplate(false);
  const boundsOf = (frame: Partial<SheetViewport>) => {
    const viewport = {
      id: "v",
      view: "plate",
      x: 0,
      y: 0,
      scale: 1,
      wallplateId,
      ...frame,
    } as const;
    return viewportContent(store().scene, viewport).bounds;
  };
  const face = boundsOf({});
  const size = { w: 60, h: 60 };
  store().addWallplateAnnotation(wallplateId, { type: "rect", x: 60, y: 60, ...size });
  // This note lies within the face, so the bounds must not change at all.
  expect(boundsOf({ wholeDrawing: true })).toEqual(face);
  // An inch above the plate
  store().addWallplateAnnotation(wallplateId, { type: "rect", x: 60, y: -120, ...size });
  const { maxV, ...others } = boundsOf({ wholeDrawing: true });
  // The top rises by 0.7 in all. The line after it puts the old maxV back, so that the other three
  // sides are compared exactly.
  expect(maxV).toBeCloseTo(face.maxV - 0.4 + 1 + 0.1);
  expect({ ...others, maxV: face.maxV }).toEqual(face);
  expect(boundsOf({})).toEqual(face);
});

test("an enlarged plan names a conduit where its frame shows it, and the whole plan as before", () => {
  const store = editorStore.getState;
  store().newProject("Arena");
  const plan = store().scene.planDocuments?.[0];
  const box = (id: string, x: number) => ({
    ...{ id, kind: "generic", size: { w: 10, d: 10, h: 10 } },
    placement: { type: "absolute", pos: { x, y: 0, z: 60 } },
  });
  // The boxes stand 2000 apart, so the conduit between them has its middle near u = 1000.
  const run = { from: { component: "a", anchor: "right" }, to: { component: "b", anchor: "left" } };
  const drawing = {
    components: [box("a", 0), box("b", 2000)],
    connections: [{ id: "run", kind: "conduit", ...run }],
    drawingScale: 48,
  };
  const scene = { ...store().scene, planDocuments: [{ ...plan, ...drawing }] } as Scene;
  const labelOn = (frame: Partial<SheetViewport>) => {
    const viewport: SheetViewport = { id: "v", view: "plan", x: 0, y: 0, scale: 48, ...frame };
    const paper = { originX: 0, originY: 0, pageWidth: 36, pageHeight: 24 };
    const { content } = viewportViewModel(scene, viewport, { ...paper, sheetPxPerInch: 20 });
    const shapes = content.kind === "shapes" ? content.shapes : [];
    return shapes.find(({ owner, kind }) => owner?.kind === "conduit" && kind === "label");
  };
  // At scale 48 this frame shows 192 by 144 model inches, so u from 104 to 296. A name within 90
  // of 200 is therefore inside it.
  const enlarged = { frameWidth: 4, frameHeight: 3, contentCenter: { u: 200, v: 0 } };
  const near = labelOn(enlarged);
  expect(near?.kind === "label" && Math.abs(near.at.u - 200)).toBeLessThan(90);
  // Where the conduit is out of sight, its name is too.
  for (const frame of [{}, { ...enlarged, contentCenter: { u: 200, v: 600 } }]) {
    const middle = labelOn(frame);
    expect(middle?.kind === "label" && Math.abs(middle.at.u - 1000)).toBeLessThan(90);
  }
});

test("an enlarged part of a wall tells the heights and conduits that it shows", () => {
  const store = editorStore.getState;
  store().newProject("Arena");
  store().setActiveView("elevation");
  const drop = (partId: string, u: number, v: number) =>
    store().addComponentFromPartAt(partId, { view: "elevation", u, v }) ?? "";
  for (const u of [-1200, 0, 1200]) drop("generic-98", u, 150);
  store().addStubToPoint(drop("box-4square", 100, 18), { view: "elevation", u: 100, v: 1440 });
  // At scale 96 the frame shows 576 by 384 model inches: u from -238 to 338 and v from -72 to 312.
  // The outer displays at -1200 and 1200 are out of it, and so is most of the conduit, which
  // climbs to 1440.
  const frame = { frameWidth: 6, frameHeight: 4, contentCenter: { u: 50, v: 120 } };
  const viewport = { id: "v", view: "elevation", x: 0, y: 0, scale: 96, ...frame } as const;
  const paper = { originX: 0, originY: 0, pageWidth: 36, pageHeight: 24 };
  const { content } = viewportViewModel(store().scene, viewport, { ...paper, sheetPxPerInch: 20 });
  const shapes = content.kind === "shapes" ? content.shapes : [];
  const name = shapes.find(({ owner, kind }) => owner?.kind === "conduit" && kind === "label");
  // Half way up the conduit, the name would be near v = 729 and out of sight.
  expect(name?.kind === "label" && name.at.v).toBeLessThan(300);
  const height = shapes.find(({ id }) => id === "dim-disp-center");
  expect(height?.kind === "dimension" && Math.abs(height.from.u)).toBeLessThan(200);
});
