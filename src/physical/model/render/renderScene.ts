import type {
  Id,
  PhysicalView,
  PlanDocument,
  Scene,
  UvPoint,
} from "../../../foundations/model/scene";
import { builtInStandards } from "../../../signals/model/standards/defaultStandards";
import {
  applyViewportOverrides,
  showsInView,
  type ViewOverrides,
} from "../components/componentVisibility";
import { sceneProjection } from "../components/viewAxes";
import { activePlanDocument, planVersions } from "../plans/planDocuments";
import { planSheetFrame } from "../plans/planPaper";
import { type SolvedScene, solveScene } from "../solver/solveScene";
import { renderElevationView, type ViewRender } from "./renderView";
import { sectionCutMarkIds } from "./viewBackdrop";
import type { ViewRenderOptions } from "./viewFrame";

interface SceneRenderOptions extends ViewRenderOptions {
  /** What a sheet viewport shows or hides of its own accord. */
  overrides?: ViewOverrides;
}

/** One view of a scene; its plan is that of the scene itself, not one of its plan documents. */
export function renderSceneView(
  scene: Scene,
  view: PhysicalView,
  { overrides, ...options }: SceneRenderOptions = {},
): ViewRender {
  const components = applyViewportOverrides(scene.components, overrides, view);
  const hiddenHere = new Set(
    scene.components
      .filter((component, i) => showsInView(component, view) && components[i] !== component)
      .map(({ id }) => id),
  );
  const solved = solveScene({ ...scene, components }, { scale: ownScale(options) });
  return renderElevationView(solved, view, { ...options, hiddenHere });
}

/** A sheet that shows a drawing at another scale shows the same drawing. */
function ownScale({ drawnScale, textScale }: ViewRenderOptions): number | undefined {
  return drawnScale ?? textScale;
}

/** The drawing without the marks of the section cut, which only help on screen. */
export function withoutSectionCutMarks(render: ViewRender): ViewRender {
  const shapes = render.shapes.filter(({ id }) => !sectionCutMarkIds.has(id));
  return shapes.length === render.shapes.length ? render : { ...render, shapes };
}

// ── Plans ────────────────────────────────────────────────────────────────────

/** A plan with nothing round it, as the solver and the renderer take it. */
function planDocumentAsScene(plan: PlanDocument): Scene {
  const { components, connections, underlay } = plan;
  return {
    view: { layout: "single", panes: ["plan"], active: "plan" },
    components,
    connections,
    planUnderlay: underlay,
    planDocuments: [plan],
    schematicStandards: builtInStandards,
  };
}

/** The plan as it stood at a version; without one, as it is. */
export function renderPlanDocument(
  plan: PlanDocument,
  versionId?: Id | null,
  { overrides, units = "ftIn", ...options }: SceneRenderOptions = {},
): ViewRender {
  const shown = planVersions.at(plan, versionId);
  const components = applyViewportOverrides(shown.components, overrides, "plan");
  const drawing = { ...planDocumentAsScene(shown), components };
  const solved = solveScene(drawing, { isPlan: true, scale: ownScale(options) });
  const render = renderElevationView(solved, "plan", { ...options, units });
  const page = shown.paper && planSheetFrame(shown);
  return page ? { ...render, bounds: page } : render;
}

/** Boxes and routes of what the active view shows: those of the plan, or those of the wall. */
export function resolveViewedScene(scene: Scene): SolvedScene<Scene> {
  const plan = scene.view.active === "plan" ? activePlanDocument(scene) : null;
  return plan ? solveScene(planDocumentAsScene(plan), { isPlan: true }) : solveScene(scene);
}

/** The middle of a component of the drawing in front, as a view shows it */
export function middleInView(scene: Scene, view: PhysicalView, id: Id): UvPoint | null {
  const box = resolveViewedScene(scene).boxes.get(id);
  return box ? sceneProjection(scene, view).project(box.center) : null;
}

// ── When to draw again ───────────────────────────────────────────────────────

/** All that the pictures of the physical views are made of */
const physicalSceneKeys = [
  "components",
  "connections",
  "wall",
  "cut",
  "ceiling",
  "wallElevations",
  "activeWallElevationId",
  "planDocuments",
  "activePlanDocumentId",
  "planUnderlay",
] as const satisfies readonly (keyof Scene)[];

let drawnScene: Scene | null = null;

/**
 * The scene for whoever draws the physical views: the same one as before until something in them
 * has changed. Typing on a schematic page so never redraws the elevations.
 */
export function physicalSceneSelector({ scene }: { scene: Scene }): Scene {
  const drawn = drawnScene;
  const isSame =
    drawn?.view.active === scene.view.active &&
    physicalSceneKeys.every((key) => drawn[key] === scene[key]);
  if (!isSame) drawnScene = scene;
  return isSame ? drawn : scene;
}
