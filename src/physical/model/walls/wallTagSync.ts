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
import { isShownOnPlan } from "../components/componentVisibility";
import {
  addPlanCopy,
  elevationCopyId,
  isPlanCopy,
  planCopyId,
  setLostCopiesAside,
  sharedFields,
} from "./twinCopies";
import { moveItemsToTheirWalls } from "./wallChanges";
import { storeActiveElevation, storeElevationAndMirror, wallElevationById } from "./wallElevations";
import { elevationToPlan, isInsideWallTagView, tagViewBearing } from "./wallTagGeometry";
import {
  elevationCentres,
  hangBeforeWall,
  heightInElevation,
  type LinkedPair,
  linkedPairs,
  poseFromElevation,
  turnToWall,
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
  const placed = equipmentPlacedTwice(scene);
  for (const { plan, elev } of linkPlacedEquipment({ doc, tag, elevation, placed })) {
    if (updatePoses) continue;
    hangBeforeWall(tag, plan, elev);
    turnToWall(tag, plan, elev);
  }
  const wall = { doc, tag, elevation, placed, pairs: linkedPairs(doc, tag, elevation) };
  if (updatePoses) result.posesUpdated = updatePlanPoses(wall);
  result.addedToPlan = addPlanCopies(wall);
  if (addToElevation) result.addedToElevation = addElevationCopies(wall);
  storeElevationAndMirror(scene, elevation);
  return result;
}

export function hasNews(result: WallTagSyncResult): boolean {
  return result.addedToPlan + result.addedToElevation + result.posesUpdated > 0;
}

export function syncStatusText(result: WallTagSyncResult): string {
  if (!hasNews(result)) return "Already up to date";
  const added = result.addedToPlan + result.addedToElevation;
  const [verb, count] = added > 0 ? ["Added", added] : ["Updated", result.posesUpdated];
  return `${verb} ${count} ${count === 1 ? "item" : "items"}`;
}

/** Answers whether anything has changed. */
export function resyncPlanWallTags(
  scene: Scene,
  plan: PlanDocument,
  options?: WallTagSyncOptions,
): boolean {
  return plan.wallTags.map((tag) => syncWallTag(scene, tag.id, options)).some(hasNews);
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
  for (const tag of allWallTags(scene)) {
    if (tag.wallElevationId !== elevation.id) continue;
    setLostCopiesAside(scene, tag);
    syncWallTag(scene, tag.id, { addToElevation: false });
  }
}

interface TaggedWall {
  doc: PlanDocument;
  tag: WallTag;
  elevation: WallElevation;
  /** What the user has put into both kinds of drawings himself, so that it needs no copies */
  placed: readonly ComponentLink[];
  /** As they were before the sync */
  pairs: readonly LinkedPair[];
}

/** Equipment that the user has put onto an elevation and onto a plan, one after the other. */
function equipmentPlacedTwice(scene: Scene): ComponentLink[] {
  const onWalls = (scene.wallElevations ?? []).flatMap((elevation) => elevation.components);
  const wallIds = new Set(onWalls.map(({ id }) => id));
  const devices = currentSchematicPages(scene).flatMap((page) => page.devices);
  return [
    ...onWalls.map(({ id, planComponentId }) => [id, planComponentId]),
    ...devices.map((device) => [device.elevationComponentId, device.planComponentId]),
  ].flatMap(([elevComponentId, planComponentId]) =>
    elevComponentId && planComponentId && wallIds.has(elevComponentId)
      ? [{ elevComponentId, planComponentId }]
      : [],
  );
}

/** What stands before the wall on the plan is the very item of the elevation. */
function linkPlacedEquipment({
  doc,
  tag,
  elevation,
  placed,
}: Omit<TaggedWall, "pairs">): Omit<LinkedPair, "center">[] {
  return placed.flatMap((link) => {
    const elev = elevation.components.find(({ id }) => id === link.elevComponentId);
    const plan = doc.components.find(({ id }) => id === link.planComponentId);
    if (!elev || !isSyncableKind(elev.kind) || isLinkedByTag(tag, elev.id)) return [];
    if (plan?.placement.type !== "absolute" || isLinkedByTag(tag, plan.id)) return [];
    if (!isInsideWallTagView(tag, plan.placement.pos)) return [];
    addLink(tag, link);
    // Each drawing goes on to show what it showed.
    elev.showOnPlan = isShownOnPlan(plan);
    return [{ plan, elev }];
  });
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

function addPlanCopies({ doc, tag, elevation, placed, pairs }: TaggedWall): number {
  const planIds = new Set(doc.components.map(({ id }) => id));
  const placedHere = placed.filter((link) => planIds.has(link.planComponentId));
  const linked = new Set([
    ...pairs.map(({ elev }) => elev.id),
    ...placedHere.map((link) => link.elevComponentId),
  ]);
  const centers = elevationCentres(elevation);
  const count = doc.components.length;

  for (const component of elevation.components) {
    const center = centers.get(component.id);
    if (!center || linked.has(component.id) || !isSyncableKind(component.kind)) continue;
    const id = planCopyId(component.id, doc.components);
    const { x, y } = elevationToPlan(tag, center);
    addPlanCopy(doc, {
      ...sharedFields(component),
      id,
      placement: { type: "absolute", pos: { x, y, z: center.z } },
      rotationDeg: tagViewBearing(tag),
    });
    addLink(tag, { elevComponentId: component.id, planComponentId: id });
  }
  return doc.components.length - count;
}

function addElevationCopies({ doc, tag, elevation, placed, pairs }: TaggedWall): number {
  const linked = new Set([
    ...pairs.map(({ plan }) => plan.id),
    ...placed.map((link) => link.planComponentId),
  ]);
  const count = elevation.components.length;

  for (const component of doc.components) {
    const { id: planId, kind, placement } = component;
    // A copy made for one wall is no item of another.
    if (linked.has(planId) || isPlanCopy(planId) || !isSyncableKind(kind)) continue;
    if (placement.type !== "absolute" || !isInsideWallTagView(tag, placement.pos)) continue;
    const id = elevationCopyId(planId, elevation.components);
    const z = heightInElevation(component, placement.pos.z);
    const elev: SceneComponent = {
      ...sharedFields(component),
      id,
      placement: { type: "absolute", pos: { x: 0, y: 0, z } },
    };
    elevation.components.push(elev);
    addLink(tag, { elevComponentId: id, planComponentId: planId });
    hangBeforeWall(tag, component, elev);
    // In a corner it stays turned to the wall that it came to first.
    const others = doc.wallTags.filter((other) => other !== tag);
    if (!others.some((other) => isLinkedByTag(other, planId))) turnToWall(tag, component, elev);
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
