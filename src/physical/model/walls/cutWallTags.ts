import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  PlanDocument,
  Scene,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { PlaceFollowing } from "../agreement/followPlaces";
import { RoomRecords } from "../agreement/roomRecords";
import { endsOn } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { carryPlaces } from "./carriedPlaces";
import { isPlanCopy } from "./twinCopies";
import { wallElevationById } from "./wallElevations";
import { copyWallTag, type PasteWallTagOptions, type WallTagSetup } from "./wallTagCopies";
import { deleteWallTag } from "./wallTagEdits";
import { findWallTag, isLinkedByTag } from "./wallTags";

/**
 * A wall tag that is cut out and pasted is the same tag, with the same wall: devices on schematics, racks,
 * versions and sheets go on to know it. Pasted again, it brings another wall, as a copy does.
 */

/**
 * Takes the tag off its plan; its elevation stays, with all that is tied to it. Gives what the plan had of it
 * until now; null when there is none.
 */
export function cutWallTag(scene: Scene, tagId: Id, project: number): WallTagSetup | null {
  const setup = copyWallTag(scene, tagId);
  if (!setup) return null;
  const viewportIds: Id[] = [];
  forEachSheetViewport(scene, ({ id, planWallTagId }) => {
    if (planWallTagId === tagId) viewportIds.push(id);
  });
  deleteWallTag(scene, tagId);
  return { ...setup, cut: { project, viewportIds } };
}

/** Whether the wall of a tag that was cut out still waits for it. */
export function isWallTagAway(scene: Scene, { tag, cut }: WallTagSetup, project: number): boolean {
  const isCut = cut?.project === project && !findWallTag(scene, tag.id);
  return isCut && wallElevationById(scene, tag.wallElevationId) !== undefined;
}

/** Puts the tag somewhere else, with its wall and all that the plan had of it. Null without a plan for it. */
export function putBackWallTag(
  scene: Scene,
  setup: WallTagSetup,
  { dx, dy, planDocumentId = setup.planDocumentId }: PasteWallTagOptions,
): WallTag | null {
  const { tag: source, cut } = setup;
  const plan = planDocumentById(scene, planDocumentId);
  const elevation = wallElevationById(scene, source.wallElevationId);
  if (!plan || !elevation) return null;
  const tag: WallTag = {
    ...copyRecords(source),
    planDocumentId,
    pinnedVersionId: elevation.currentVersionId,
    center: { x: source.center.x + dx, y: source.center.y + dy },
  };
  tag.componentLinks = linksThatHold(setup, plan, elevation);
  putBackItems(setup, plan, { tag, dx, dy });
  plan.wallTags.push(tag);
  const hung = elevation.components.filter(({ id }) => isLinkedByTag(tag, id));
  new PlaceFollowing(new RoomRecords(scene)).follow(
    hung.map((item) => ({ drawing: elevation, item, spot: true, height: false })),
  );
  forEachSheetViewport(scene, (viewport) => {
    if (cut?.viewportIds.includes(viewport.id)) viewport.planWallTagId = tag.id;
  });
  return tag;
}

/** Another plan gets copies of its own, and what hangs on another wall by now hangs there. */
function linksThatHold(
  { tag, planDocumentId }: WallTagSetup,
  plan: PlanDocument,
  elevation: WallElevation,
): WallTag["componentLinks"] {
  const isOwnPlan = plan.id === planDocumentId;
  const [onWall, onPlan] = [elevation, plan].map(
    ({ components }) => new Set(components.map(({ id }) => id)),
  );
  return tag.componentLinks?.filter(({ elevComponentId, planComponentId: id }) => {
    const isThere = onPlan?.has(id) || (isOwnPlan && isPlanCopy(id));
    const isTaken = plan.wallTags.some((other) => isLinkedByTag(other, id));
    return isThere && !isTaken && onWall?.has(elevComponentId);
  });
}

/** The copies that went with the tag, as they were, and the conduits that ended on them */
function putBackItems(
  { planComponents, planConnections }: WallTagSetup,
  plan: PlanDocument,
  { tag, dx, dy }: { tag: WallTag; dx: number; dy: number },
): void {
  const known = new Set([...plan.components, ...plan.connections].map(({ id }) => id));
  const components = planComponents.filter(({ id }) => isLinkedByTag(tag, id) && !known.has(id));
  plan.components.push(...copyRecords(components));
  const there = new Set(plan.components.map(({ id }) => id));
  const connections = copyRecords(
    planConnections.filter(
      (conduit) => !known.has(conduit.id) && endsOn(conduit).every((id) => there.has(id)),
    ),
  );
  carryPlaces({ connections }, ({ x, y, z }) => ({ x: x + dx, y: y + dy, z }));
  plan.connections.push(...connections);
}
