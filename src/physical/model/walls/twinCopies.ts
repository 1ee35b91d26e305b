import { firstFreeId } from "../../../foundations/model/editing/ids";
import type {
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  WallTag,
} from "../../../foundations/model/scene";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { wallElevationById } from "./wallElevations";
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

// ── What a copy shares with its original ─────────────────────────────────────

/** How an item is put up, and where it shows: the copy follows it at every sync. */
export const posedKeys = [
  "mounting",
  "portrait",
  "hasPower",
  "showOnPlan",
  "showOnElevation",
  "showOnSection",
] as const satisfies readonly (keyof SceneComponent)[];

/** What a copy in the other drawing has of its original */
const copiedKeys = [
  "kind",
  "label",
  "make",
  "model",
  "partId",
  "layer",
  ...posedKeys,
  "showLabel",
] as const satisfies readonly (keyof SceneComponent)[];

export function sharedFields(component: SceneComponent): Pick<SceneComponent, "kind" | "size"> {
  return {
    ...presentFields(component, copiedKeys),
    kind: component.kind,
    size: { ...component.size },
  };
}

/** Those of the fields that the component has */
export function presentFields<K extends keyof SceneComponent>(
  component: SceneComponent,
  keys: readonly K[],
): Partial<Pick<SceneComponent, K>> {
  const fields: Partial<Pick<SceneComponent, K>> = {};
  for (const key of keys) if (component[key] !== undefined) fields[key] = component[key];
  return fields;
}

// ── Items that their elevation has lost ──────────────────────────────────────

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

/**
 * Takes the copies of items that the open version of their elevation lacks off the plan. They wait
 * for the items, with their labels and text sizes.
 */
export function setLostCopiesAside(scene: Scene, tag: WallTag): void {
  const plan = findWallTag(scene, tag.id)?.doc;
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!plan || !elevation) return;
  const held = new Set(elevation.components.map(({ id }) => id));
  const before = [...plan.components];
  removeLostPlanCopies(scene, tag, (id) => !held.has(id));
  const kept = new Set(plan.components);
  const items = elevation.versions.flatMap(({ components }) => components);
  const lost = before.flatMap((copy, at) => {
    return kept.has(copy) ? [] : { at, component: ownFieldsOfCopy(copy, items) };
  });
  if (lost.length > 0) plan.waitingComponents = [...(plan.waitingComponents ?? []), ...lost];
}

/** Whatever it shares with its item, the copy will take from there again. */
function ownFieldsOfCopy(copy: SceneComponent, items: readonly SceneComponent[]): SceneComponent {
  const originals = items.filter(({ id }) => copy.id.startsWith(planCopyId(id, [])));
  const own = { ...copy };
  for (const key of copiedKeys) {
    if (key !== "kind" && originals.some((item) => item[key] === copy[key])) delete own[key];
  }
  return own;
}

/** A copy that has waited for its item comes back as it was, over and under the same others. */
export function addPlanCopy(plan: PlanDocument, copy: SceneComponent): void {
  const waiting = plan.waitingComponents ?? [];
  const former = waiting.find(({ component }) => component.id === copy.id);
  const others = waiting.filter((entry) => entry !== former);
  if (others.length > 0) plan.waitingComponents = others;
  else delete plan.waitingComponents;
  const { size, placement, rotationDeg } = copy;
  const at = former?.at ?? plan.components.length;
  plan.components.splice(at, 0, { ...copy, ...former?.component, size, placement, rotationDeg });
}
