import {
  mirroredPlanProjection,
  type ViewProjection,
  viewProjection,
} from "../../../foundations/model/canvas/viewProjections";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type {
  PhysicalView,
  Scene,
  UvPoint,
  Vec3,
  ViewKind,
} from "../../../foundations/model/scene";
import type { SceneBox } from "../solver/boxGeometry";

type PlanScene = Pick<Scene, "wall" | "planDocuments">;

/**
 * Projects of the first releases have no plans: their plan is drawn from the one wall, seen from
 * behind it, so that x runs to the left.
 */
export function isScenePlanMirrored({ wall, planDocuments }: PlanScene): boolean {
  return wall !== undefined && !planDocuments?.length;
}

/** The room's x of a place, or of a distance, across the plan that the scene shows. */
export function planUToSceneX(scene: PlanScene, u: number): number {
  return isScenePlanMirrored(scene) ? -u : u;
}

export function sceneProjection(scene: PlanScene, view: ViewKind): ViewProjection {
  const isMirrored = view === "plan" && isScenePlanMirrored(scene);
  return isMirrored ? mirroredPlanProjection : viewProjection(view);
}

/** A box in the room as a view shows it. */
export function boxInView(
  { min, max }: Pick<SceneBox, "min" | "max">,
  { project }: ViewProjection,
): Box {
  const [a, b] = [project(min), project(max)];
  const [x, y] = [Math.min(a.u, b.u), Math.min(a.v, b.v)];
  return { x, y, w: Math.abs(b.u - a.u), h: Math.abs(b.v - a.v) };
}

/** A point as it was picked in a view */
export interface ViewPoint extends UvPoint {
  view: PhysicalView;
}

/** The place in the room at a point of a view; `place` tells what can't be seen from there. */
export function roomPointInView(scene: PlanScene, { view, u, v }: ViewPoint, place: Vec3): Vec3 {
  switch (view) {
    case "plan":
      return { x: planUToSceneX(scene, u), y: v, z: place.z };
    case "elevation":
      return { x: u, y: place.y, z: v };
    case "section":
      return { x: place.x, y: u, z: v };
  }
}
