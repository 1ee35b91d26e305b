import type {
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { endsOn, takeOutComponents } from "../components/takeOutComponents";
import { relativeClosure } from "./linkedTwins";
import { removeLostPlanCopies } from "./twinCopies";
import { storeActiveElevation, storeElevationAndMirror, wallElevationById } from "./wallElevations";
import { isInsideWallTagView } from "./wallTagGeometry";
import { hangBeforeWall, isSetIntoWall, linkedPairs, poseFromElevation } from "./wallTagPoses";
import { allWallTags, isLinkedByTag } from "./wallTags";

/**
 * An item that is moved on its plan from one marked wall to another changes its elevation too:
 *
 *    ──■──── A            ─────── A     the item of elevation A, with its id, its height
 *            │                    │     and all that hangs on it, is now one of elevation B
 *            │      ──▶           ■
 *            B                    B
 *
 * In the middle of the room, or before a wall without a tag, it stays in the elevation that it
 * came from.
 */
export function moveItemsToTheirWalls(scene: Scene, planItemIds: Iterable<Id>): boolean {
  const moved = new Set(planItemIds);
  storeActiveElevation(scene);
  let hasChanged = false;
  for (const plan of scene.planDocuments ?? []) {
    // A copy, since items may go from the list on the way.
    for (const item of plan.components.filter(({ id }) => moved.has(id))) {
      const change = wallChangeOf(scene, plan, item);
      if (!change) {
        if (returnIntoWall(scene, plan, item)) hasChanged = true;
        continue;
      }
      const taken = hangOnOtherWall(plan, item, change);
      for (const tag of allWallTags(scene)) {
        if (tag.wallElevationId !== change.from.elevation.id) continue;
        removeLostPlanCopies(scene, tag, (id) => taken.has(id));
      }
      for (const { elevation } of [change.from, change.to]) {
        storeElevationAndMirror(scene, elevation);
      }
      hasChanged = true;
    }
  }
  return hasChanged;
}

/** A box that is set into a wall can be moved along it, but not out of it. */
function returnIntoWall(scene: Scene, plan: PlanDocument, item: SceneComponent): boolean {
  const { placement } = item;
  if (placement.type !== "absolute") return false;
  const isHeldBy = (tag: WallTag) =>
    isLinkedByTag(tag, item.id) && isInsideWallTagView(tag, placement.pos);
  const wall = markedWall(scene, plan.wallTags.find(isHeldBy));
  if (!wall) return false;
  const pair = linkedPairs(plan, wall.tag, wall.elevation).find((entry) => entry.plan === item);
  if (!pair?.center || !isSetIntoWall(pair.elev)) return false;
  poseFromElevation(wall.tag, { ...pair, center: pair.center });
  return true;
}

interface MarkedWall {
  tag: WallTag;
  elevation: WallElevation;
}

interface WallChange {
  from: MarkedWall;
  to: MarkedWall;
  /** The item in the elevation that it leaves */
  elevItemId: Id;
  /** Where two walls meet, an item stands before both, and each elevation has one of its own. */
  isThere: boolean;
}

function wallChangeOf(
  scene: Scene,
  plan: PlanDocument,
  { id, placement }: SceneComponent,
): WallChange | null {
  if (placement.type !== "absolute") return null;
  const { wallTags } = plan;
  const isBefore = (tag: WallTag) => isInsideWallTagView(tag, placement.pos);
  const from = markedWall(
    scene,
    wallTags.find((tag) => isLinkedByTag(tag, id) && !isBefore(tag)),
  );
  const to = markedWall(scene, wallTags.find(isBefore));
  const link = from?.tag.componentLinks?.find((entry) => entry.planComponentId === id);
  if (!from || !to || !link || from.elevation === to.elevation) return null;

  const { elevComponentId: elevItemId } = link;
  const isThere = linkedPairs(plan, to.tag, to.elevation).some((pair) => pair.plan.id === id);
  // An older version of a wall may still have what hangs on the other one by now.
  const isDouble = !isThere && to.elevation.components.some((item) => item.id === elevItemId);
  return isDouble ? null : { from, to, elevItemId, isThere };
}

function markedWall(scene: Scene, tag: WallTag | undefined): MarkedWall | null {
  const elevation = tag && wallElevationById(scene, tag.wallElevationId);
  return elevation ? { tag, elevation } : null;
}

/** Gives what the former elevation has lost. */
function hangOnOtherWall(
  plan: PlanDocument,
  item: SceneComponent,
  { from, to, elevItemId, isThere }: WallChange,
): ReadonlySet<Id> {
  const taken = isThere ? new Set([elevItemId]) : relativeClosure(from.elevation, [elevItemId]);
  const components = from.elevation.components.filter(({ id }) => taken.has(id));
  const connections = from.elevation.connections.filter((connection) =>
    endsOn(connection).every((id) => taken.has(id)),
  );
  const links = from.tag.componentLinks?.filter((link) => taken.has(link.elevComponentId)) ?? [];

  takeOutComponents(from.elevation, taken);
  from.tag.componentLinks = from.tag.componentLinks?.filter((link) => !links.includes(link));
  if (isThere) return taken;

  // The free end of a stub was a place on the old wall.
  for (const connection of connections) delete connection.toPoint;
  to.elevation.components.push(...components);
  to.elevation.connections.push(...connections);
  to.tag.componentLinks = [...(to.tag.componentLinks ?? []), ...links];
  poseBeforeWall(plan, to, { item, elevItemId, taken });
  return taken;
}

/** The item stands on its new wall as a new one would, and turns to it on the plan. */
function poseBeforeWall(
  plan: PlanDocument,
  { tag, elevation }: MarkedWall,
  { item, elevItemId, taken }: { item: SceneComponent; elevItemId: Id; taken: ReadonlySet<Id> },
): void {
  const elev = elevation.components.find(({ id }) => id === elevItemId);
  if (elev) hangBeforeWall(tag, item, elev);
  for (const pair of linkedPairs(plan, tag, elevation)) {
    const { center } = pair;
    if (center && taken.has(pair.elev.id)) poseFromElevation(tag, { ...pair, center });
  }
}
