import { useMemo } from "react";
import type {
  Id,
  PhysicalView,
  PlanDocument,
  PlanUnderlay,
  Scene,
  SceneComponent,
  SceneConnection,
} from "../../../foundations/model/scene";
import { type DisplayUnits, displayUnits } from "../../../foundations/model/text/lengths";
import { type EditorStore, useEditor } from "../../../store/editorStore";
import { shownRefIds } from "../../../store/model/drawingPlaces";
import { sceneAround } from "../../../store/model/editScope";
import { resolvePlanDocument } from "../../model/plans/planDocuments";
import {
  physicalSceneSelector,
  renderPlanDocument,
  renderSceneView,
} from "../../model/render/renderScene";
import type { ViewRender } from "../../model/render/renderView";
import { markedWallWidth, type ViewRenderOptions } from "../../model/render/viewFrame";
import { documentDrawingScale, viewDrawingScale } from "../../model/walls/drawingScales";
import { elevationSnapshot, resolveWallElevation } from "../../model/walls/wallElevations";

/** The drawing that a pane shows, with its shapes. */
export interface CanvasPage extends ViewRender {
  /** Null on elevations and sections, and in a project without plans. */
  plan: PlanDocument | null;
  /** Of a marked wall, as its elevation shows it; else zero */
  wallWidth: number;
  /** The background of a plan */
  underlay: PlanUnderlay | null;
  components: readonly SceneComponent[];
  connections: readonly SceneConnection[];
  /** Model inches for one inch of paper */
  textScale: number;
  units: DisplayUnits;
}

export function useCanvasPage(view: PhysicalView, pageId: Id | null): CanvasPage {
  const around = ({ scene }: EditorStore) => ({ scene: sceneAround(scene, pageId) });
  const scene = useEditor((state) => physicalSceneSelector(around(state)));
  const units = useEditor((state) => displayUnits(state.scene));
  const isDragging = useEditor((state) => state.isDragging);
  const plan = view === "plan" ? resolvePlanDocument(scene, pageId) : null;
  const refIds = useEditor((state) => shownRefIds(state.scene));
  const planScale = plan ? documentDrawingScale(scene, { kind: "plan", id: plan.id }) : 1;
  // An edit on a wall leaves the plans as they are, and must not draw them again.
  const drawing = plan ?? scene;
  return useMemo(
    () =>
      "wallTags" in drawing
        ? pageOfPlan(drawing, { textScale: planScale, units, isDragging, refIds })
        : pageOfWall(drawing, { view, pageId, units, isDragging, refIds }),
    [drawing, planScale, view, pageId, units, isDragging, refIds],
  );
}

function pageOfPlan(
  plan: PlanDocument,
  { isDragging, refIds, ...look }: DrawnLook & { textScale: number },
): CanvasPage {
  const { components, connections, underlay } = plan;
  return {
    ...renderPlanDocument(plan, null, { ...look, isDragging, refIds }),
    plan,
    wallWidth: 0,
    underlay,
    components,
    connections,
    ...look,
  };
}

type DrawnLook = Required<Pick<ViewRenderOptions, "units" | "isDragging">> &
  Pick<ViewRenderOptions, "refIds">;

interface ShownWall extends DrawnLook {
  view: PhysicalView;
  pageId: Id | null;
}

/** An elevation or its section; also the plan of a project that has only this one wall. */
function pageOfWall(
  scene: Scene,
  { view, pageId, units, isDragging, refIds }: ShownWall,
): CanvasPage {
  const elevation = view === "plan" ? null : resolveWallElevation(scene, pageId);
  const isOther = elevation && elevation.id !== scene.activeWallElevationId;
  const shown = isOther ? elevationSnapshot(scene, elevation) : scene;
  const textScale = viewDrawingScale(shown, view);
  const { components, connections, planUnderlay } = shown;
  return {
    ...renderSceneView(shown, view, {
      textScale,
      units,
      isDragging,
      refIds,
      sectionMarkers: view === "elevation",
    }),
    plan: null,
    wallWidth: view === "elevation" ? markedWallWidth(shown) : 0,
    underlay: (view === "plan" && planUnderlay) || null,
    components,
    connections,
    textScale,
    units,
  };
}

/**
 * The pieces of the drawing module that is open on this page: all else on it is frozen, whichever
 * pane is in front. Null while none is open.
 */
export function openModulePieces({ plan, components }: CanvasPage): readonly Id[] | null {
  const module = plan ? null : components.find((component) => component.moduleEditing);
  return module ? (module.moduleEditingPieceIds ?? []) : null;
}
