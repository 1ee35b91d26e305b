import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type {
  ComponentKind,
  ComponentLink,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { elevationCopyId, isPlanCopy, planCopyId, removeLostPlanCopies } from "./twinCopies";
import { moveItemsToTheirWalls } from "./wallChanges";
import { storeActiveElevation, storeElevationAndMirror, wallElevationById } from "./wallElevations";
import {
  elevationToPlan,
  isInsideWallTagView,
  planToElevation,
  tagViewBearing,
} from "./wallTagGeometry";
import {
  distanceFromWall,
  elevationCentres,
  heightInElevation,
  type LinkedPair,
  linkedPairs,
  poseFromElevation,
  presentFields,
} from "./wallTagPoses";
import { allWallTags, findWallTag, isLinkedByTag } from "./wallTags";

/**
 * A wall tag ties the items of an elevation to those of a plan. Each pair is a link on the tag:
 *
 *   elevation            tag              plan
 *   display D  ◀── componentLinks ──▶  plan-from-D   made for D by `syncWallTag`
 *   elev-from-P  ◀──────────────────▶  panel P       in front of the wall
 *
 * Whichever of the two moves, the other one follows: see `linkedTwins.ts`. All functions but the
 * look-ups change the scene that they are given.
 */

// ── What takes part ──────────────────────────────────────────────────────────

const neverSynced: readonly ComponentKind[] = ["rackItem", "ceiling", "annotation"];

/** Racks stand in both drawings; what is mounted in them shows in the elevation only. */
export function isSyncableKind(kind: ComponentKind): boolean {
  return !neverSynced.includes(kind);
}

// ── Bringing both drawings up to date ────────────────────────────────────────

interface WallTagSyncResult {
  addedToPlan: number;
  addedToElevation: number;
  posesUpdated: number;
  viewKind: WallTag["viewKind"];
}

interface WallTagSyncOptions {
  /** Whether items that are linked already take their place from the elevation; true if missing. */
  updatePoses?: boolean;
  /** Whether the elevation takes what stands before its wall; true if missing. */
  addToElevation?: boolean;
}

/** Shows the items of the elevation on the plan, and those in front of the wall in the elevation. */
export function syncWallTag(
  scene: Scene,
  tagId: Id,
  { updatePoses = true, addToElevation = true }: WallTagSyncOptions = {},
): WallTagSyncResult {
  storeActiveElevation(scene);
  const found = findWallTag(scene, tagId);
  const elevation = wallElevationById(scene, found?.tag.wallElevationId);
  const result: WallTagSyncResult = {
    addedToPlan: 0,
    addedToElevation: 0,
    posesUpdated: 0,
    viewKind: found?.tag.viewKind ?? "elevation",
  };
  if (!found || !elevation) return result;

  const { doc, tag } = found;
  linkPlacedEquipment(scene, { doc, tag, elevation });
  const wall = { doc, tag, elevation, pairs: linkedPairs(doc, tag, elevation) };
  if (updatePoses) result.posesUpdated = updatePlanPoses(wall);
  result.addedToPlan = addPlanCopies(wall);
  if (addToElevation) result.addedToElevation = addElevationCopies(wall);
  storeElevationAndMirror(scene, elevation);
  return result;
}

export function syncStatusText({
  addedToPlan,
  addedToElevation,
}: Pick<WallTagSyncResult, "addedToPlan" | "addedToElevation">): string {
  const added = addedToPlan + addedToElevation;
  if (added === 0) return "Already up to date";
  return `Added ${added} ${added === 1 ? "item" : "items"}`;
}

/** Answers whether anything has changed. */
export function resyncPlanWallTags(
  scene: Scene,
  plan: PlanDocument,
  options?: WallTagSyncOptions,
): boolean {
  const results = plan.wallTags.map((tag) => syncWallTag(scene, tag.id, options));
  return results.some(
    ({ addedToPlan, addedToElevation, posesUpdated }) =>
      addedToPlan + addedToElevation + posesUpdated > 0,
  );
}

/** After an edit of plan items: those that now stand in front of a wall enter its elevation. */
export function resyncWallTagsForComponents(scene: Scene, ids: Iterable<Id>): void {
  const changed = new Set(ids);
  // A wall may be marked on several plans.
  const concernsAll = moveItemsToTheirWalls(scene, changed);
  for (const plan of scene.planDocuments ?? []) {
    if (concernsAll || plan.components.some(({ id }) => changed.has(id))) {
      resyncPlanWallTags(scene, plan, { updatePoses: false });
    }
  }
}

/**
 * After another version of an elevation came to the front: plans show what that version holds. The
 * version itself stays as it was kept.
 */
export function showElevationOnPlans(scene: Scene, elevation: WallElevation): void {
  const held = new Set(elevation.components.map(({ id }) => id));
  for (const tag of allWallTags(scene)) {
    if (tag.wallElevationId !== elevation.id) continue;
    removeLostPlanCopies(scene, tag, (id) => !held.has(id));
    syncWallTag(scene, tag.id, { addToElevation: false });
  }
}

interface TaggedWall {
  doc: PlanDocument;
  tag: WallTag;
  elevation: WallElevation;
  /** As they were before the sync */
  pairs: readonly LinkedPair[];
}

/**
 * Equipment that the user has put into both drawings, one after the other, needs no copies: what
 * stands before the wall on the plan is the item of the elevation.
 */
function linkPlacedEquipment(
  scene: Scene,
  { doc, tag, elevation }: Omit<TaggedWall, "pairs">,
): void {
  const devices = currentSchematicPages(scene).flatMap((page) => page.devices);
  for (const { id, kind, planComponentId } of elevation.components) {
    if (!isSyncableKind(kind) || isLinkedByTag(tag, id)) continue;
    const deviceOnPlan = devices.find((device) => device.elevationComponentId === id);
    const planIds = [planComponentId, deviceOnPlan?.planComponentId];
    const plan = doc.components.find((component) => planIds.includes(component.id));
    if (plan?.placement.type !== "absolute" || isLinkedByTag(tag, plan.id)) continue;
    if (!isInsideWallTagView(tag, plan.placement.pos)) continue;
    addLink(tag, { elevComponentId: id, planComponentId: plan.id });
  }
}

function updatePlanPoses({ tag, pairs }: TaggedWall): number {
  let updated = 0;
  for (const { plan, elev, center } of pairs) {
    if (!center || !isSyncableKind(elev.kind)) continue;
    const before = poseSignature(plan);
    poseFromElevation(tag, { elev, center, plan });
    if (poseSignature(plan) !== before) updated += 1;
  }
  return updated;
}

/** Equal for two places that only rounding sets apart. */
function poseSignature({ placement, rotationDeg = 0, size }: SceneComponent): string {
  const pos = placement.type === "absolute" ? placement.pos : { x: NaN, y: NaN, z: NaN };
  const numbers = [pos.x, pos.y, pos.z, rotationDeg, size.w, size.d];
  return numbers.map((number) => Math.round(number * 1e6)).join();
}

function addPlanCopies({ doc, tag, elevation, pairs }: TaggedWall): number {
  const linked = new Set(pairs.map(({ elev }) => elev.id));
  const centers = elevationCentres(elevation);
  const count = doc.components.length;

  for (const component of elevation.components) {
    const center = centers.get(component.id);
    if (!center || linked.has(component.id) || !isSyncableKind(component.kind)) continue;
    const id = planCopyId(component.id, doc.components);
    const { x, y } = elevationToPlan(tag, center);
    doc.components.push({
      ...sharedFields(component),
      id,
      placement: { type: "absolute", pos: { x, y, z: center.z } },
      rotationDeg: tagViewBearing(tag),
    });
    addLink(tag, { elevComponentId: component.id, planComponentId: id });
  }
  return doc.components.length - count;
}

function addElevationCopies({ doc, tag, elevation, pairs }: TaggedWall): number {
  const linked = new Set(pairs.map(({ plan }) => plan.id));
  const count = elevation.components.length;

  for (const component of doc.components) {
    const { id: planId, kind, placement, size } = component;
    // A copy made for one wall is no item of another.
    if (linked.has(planId) || isPlanCopy(planId) || !isSyncableKind(kind)) continue;
    if (placement.type !== "absolute" || !isInsideWallTagView(tag, placement.pos)) continue;
    const id = elevationCopyId(planId, elevation.components);
    const { x, y } = planToElevation(tag, placement.pos);
    const z = heightInElevation(component, placement.pos.z);
    elevation.components.push({
      ...sharedFields(component),
      id,
      placement: { type: "absolute", pos: { x, y: distanceFromWall(kind, size.d, y), z } },
    });
    addLink(tag, { elevComponentId: id, planComponentId: planId });
  }
  return elevation.components.length - count;
}

/**
 * An elevation that goes back to an older version lacks items that its tags link. A copy made for
 * that version has the same id as the one in the newer version, and both share the link.
 */
function addLink(tag: WallTag, link: ComponentLink): void {
  tag.componentLinks ??= [];
  const isKnown = tag.componentLinks.some(
    ({ elevComponentId, planComponentId }) =>
      elevComponentId === link.elevComponentId && planComponentId === link.planComponentId,
  );
  if (!isKnown) tag.componentLinks.push(link);
}

/** What a copy in the other drawing has of its original */
const copiedKeys = [
  "kind",
  "label",
  "make",
  "model",
  "partId",
  "layer",
  "mounting",
  "portrait",
  "hasPower",
  "showOnPlan",
  "showOnElevation",
  "showOnSection",
  "showLabel",
] as const satisfies readonly (keyof SceneComponent)[];

function sharedFields(component: SceneComponent): Pick<SceneComponent, "kind" | "size"> {
  return {
    ...presentFields(component, copiedKeys),
    kind: component.kind,
    size: { ...component.size },
  };
}
