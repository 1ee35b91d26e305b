import { firstFreeId } from "../../../foundations/model/editing/ids";
import type { Id, Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { findWallTag } from "./wallTags";

/** What a sync of a wall tag copies into the other drawing, and how such copies are known. */

const PLAN_COPY = "plan-from-";
const ELEVATION_COPY = "elev-from-";

/** Whether a sync made this plan item for an elevation. */
export function isPlanCopy(planComponentId: Id): boolean {
  return planComponentId.startsWith(PLAN_COPY);
}

/** Whether a sync made this elevation item for a plan. */
export function isElevationCopy(elevComponentId: Id): boolean {
  return elevComponentId.startsWith(ELEVATION_COPY);
}

/** The id for a copy that joins these components of a plan. */
export function planCopyId(elevComponentId: Id, components: readonly SceneComponent[]): Id {
  return freeIdAmong(components, `${PLAN_COPY}${elevComponentId}`);
}

export function elevationCopyId(planComponentId: Id, components: readonly SceneComponent[]): Id {
  return freeIdAmong(components, `${ELEVATION_COPY}${planComponentId}`);
}

function freeIdAmong(components: readonly SceneComponent[], wanted: Id): Id {
  return firstFreeId(wanted, (taken) => components.some(({ id }) => id === taken));
}

/**
 * Takes the copies of items that their elevation has lost off the plan. Those that conduits of the
 * plan end on stay: nobody else knows where the conduits ran.
 */
export function removeLostPlanCopies(
  scene: Scene,
  tag: WallTag,
  isLost: (elevComponentId: Id) => boolean,
): void {
  const plan = findWallTag(scene, tag.id)?.doc;
  if (!plan) return;
  const connected = new Set(plan.connections.flatMap(endsOn));
  const lost = tag.componentLinks?.filter(
    ({ elevComponentId, planComponentId: id }) =>
      isLost(elevComponentId) && isPlanCopy(id) && !connected.has(id),
  );
  if (!lost?.length) return;
  takeOutComponents(plan, new Set(lost.map((link) => link.planComponentId)));
  tag.componentLinks = tag.componentLinks?.filter((link) => !lost.includes(link));
}
