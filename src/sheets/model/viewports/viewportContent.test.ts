import { expect, test } from "vitest";
import type { Scene, SheetViewport, WallTag } from "../../../foundations/model/scene";
import { addBlankPlanDocument } from "../../../physical/model/plans/planDocuments";
import { ensureWallElevations } from "../../../physical/model/walls/wallElevations";
import { editorStore } from "../../../store/editorStore";
import { elevationSceneForViewport, viewportContent, viewportFrameSize } from "./viewportContent";

test("an elevation viewport is as wide as its wall tag; a section is only cut to it", () => {
  const scene: Scene = {
    view: { layout: "single", active: "sheet", panes: ["sheet"] },
    components: [],
    connections: [],
  };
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

  expect(viewportFrameSize(scene, elevation, bounds)).toEqual({ width: 3, height: 2 });
  const section = { ...elevation, view: "section" } as const;
  expect(viewportFrameSize(scene, section, bounds)).toEqual({ width: 9, height: 2 });
  expect(elevationSceneForViewport(scene, section)?.cut).toMatchObject({ x: 0, width: 144 });
});

test("a wall that is marked on a plan is shown from end to end", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  store().addComponentFromPartAt("generic-65", { view: "elevation", u: 100, v: 60 });
  const planDocumentId = store().scene.planDocuments?.[0]?.id ?? "";
  const wall = {
    viewKind: "elevation",
    center: { x: 0, y: 0 },
    bearingDeg: 0,
    width: 600,
  } as const;
  const { tagId, wallElevationId } = store().placePlanWallTag({ ...wall, planDocumentId });
  const viewport = { view: "elevation", wallElevationId, scale: 24 } as SheetViewport;
  const shownWall = (shown: SheetViewport) => {
    const content = viewportContent(store().scene, shown);
    return content.kind === "shapes" ? content.shapes.find(({ id }) => id === "wall") : null;
  };
  expect(shownWall({ ...viewport, planWallTagId: tagId })).toMatchObject({ x: -300, w: 600 });
  // Without the marker, nobody knows where the wall ends.
  expect(shownWall(viewport)).not.toMatchObject({ w: 600 });
});

test("a sheet draws a drawing again only when that drawing has changed", () => {
  const store = editorStore.getState;
  store().newProject("Hall");
  for (const view of ["elevation", "plan", "schematic"] as const) store().addSheetViewport(view);
  const contents = () => {
    const { scene } = store();
    return scene.sheet?.pages[0]?.viewports.map((viewport) => viewportContent(scene, viewport));
  };
  const [elevation, plan, schematic] = contents() ?? [];

  store().moveSheetViewport(store().scene.sheet?.pages[0]?.viewports[0]?.id ?? "", 3, 3);
  store().addBlankSchematicDevice();
  const [sameElevation, samePlan, newSchematic] = contents() ?? [];
  expect(sameElevation).toBe(elevation);
  expect(samePlan).toBe(plan);
  expect(newSchematic?.bounds).not.toEqual(schematic?.bounds);

  store().setMeasureUnits("mm");
  expect(contents()?.[0]).not.toBe(elevation);
});
