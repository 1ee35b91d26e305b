import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  ComponentLink,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { PlaceFollowing } from "../agreement/placeFollowing";
import { joinPlan } from "../agreement/wallMembers";
import { connectionBetween } from "../components/componentCopies";
import { conduitName } from "../components/lostConduits";
import { endsOn } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { addVec3, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { carryPlaces } from "../walls/carriedPlaces";
import { drawingsOf, RoomRecords } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { wallElevationById } from "../walls/wallElevations";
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
  const { wallTags = [] } = planDocumentById(scene, setup.planDocumentId) ?? {};
  const index = wallTags.findIndex(({ id }) => id === tagId);
  deleteWallTag(scene, tagId);
  return { ...setup, cut: { project, viewportIds, index } };
}

/** Whether the wall of a tag that was cut out still waits for it. */
export function isWallTagAway(scene: Scene, { tag, cut }: WallTagSetup, project: number): boolean {
  const isCut = cut?.project === project && !findWallTag(scene, tag.id);
  return isCut && wallElevationById(scene, tag.wallElevationId) !== undefined;
}

interface PutBackTag {
  tag: WallTag;
  /** The conduits that the plan has no place for, as users call them */
  lostConduits: string[];
}

/** Puts the tag somewhere else, with its wall and all that its plan had of it. Null without a plan for it. */
export function putBackWallTag(
  scene: Scene,
  setup: WallTagSetup,
  { dx, dy, planDocumentId = setup.planDocumentId }: PasteWallTagOptions,
): PutBackTag | null {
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
  const known = new Set(plan.components.map(({ id }) => id));
  const copies = setup.planComponents.filter(({ id }) => isLinkedByTag(tag, id) && !known.has(id));
  plan.components.push(...copyRecords(copies));
  const index = plan.id === setup.planDocumentId ? cut?.index : undefined;
  plan.wallTags.splice(index ?? plan.wallTags.length, 0, tag);
  showWall(scene, tag);
  forEachSheetViewport(scene, (viewport) => {
    if (cut?.viewportIds.includes(viewport.id)) viewport.planWallTagId = tag.id;
  });
  return { tag, lostConduits: putBackConduits(scene, setup, plan) };
}

/** Another plan gets copies of its own, and what hangs on another wall by now hangs there. */
function linksThatHold(
  { tag, planDocumentId }: WallTagSetup,
  plan: PlanDocument,
  elevation: WallElevation,
): ComponentLink[] | undefined {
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

/** All that the wall has stands before the tag: conduits may end on any of it. */
function showWall(scene: Scene, tag: WallTag): void {
  const room = new RoomRecords(scene);
  const tie = room.ties.find((entry) => entry.tag === tag);
  // Another tag of this place shows it already.
  if (!tie || tie.others.length > 0) return;
  const truths = tie.wall.components.flatMap((item) => {
    const onWall = { drawing: tie.wall, item, spot: true, height: false };
    const isKnown = isLinkedByTag(tag, item.id);
    return isKnown
      ? onWall
      : joinPlan(room, tie, item, { precedence: "wall", hangs: () => true, isPlaced: () => true });
  });
  new PlaceFollowing(new RoomRecords(scene)).follow(truths);
}

/**
 * The conduits that went with the tag end on what this plan has of the same things, also before other walls.
 * Gives the names of those that can't.
 */
function putBackConduits(scene: Scene, setup: WallTagSetup, plan: PlanDocument): string[] {
  const room = new RoomRecords(scene);
  const known = drawingsOf(scene).flatMap(({ connections }) => connections.map(({ id }) => id));
  const conduits = setup.planConnections.filter(({ id }) => !known.includes(id));
  const ids = new Map(
    conduits.flatMap(endsOn).flatMap((id) => {
      const item = sameThingOn(plan, room, { id, setup });
      return item ? [[id, item.id] as const] : [];
    }),
  );
  const { boxes } = resolvePlacements({ components: setup.planComponents });
  const source = planDocumentById(scene, setup.planDocumentId);
  return conduits.flatMap((conduit) => {
    const connection = connectionBetween(conduit, ids);
    if (!connection) {
      return conduitName(conduit, [...setup.planComponents, ...(source?.components ?? [])]);
    }
    const box = boxes.get(conduit.from.component);
    const item = room.find(plan, connection.from.component);
    if (box && item) {
      const { x, y } = subtractVec3(room.centerOf({ drawing: plan, item }), box.center);
      carryPlaces({ connections: [connection] }, (point) => addVec3(point, { x, y, z: 0 }));
    }
    plan.connections.push(connection);
    return [];
  });
}

/** What a plan has of a thing that stood on the plan of the tag */
function sameThingOn(
  plan: PlanDocument,
  room: RoomRecords,
  { id, setup: { tag, planDocumentId } }: { id: Id; setup: WallTagSetup },
): SceneComponent | undefined {
  const link = tag.componentLinks?.find(({ planComponentId }) => planComponentId === id);
  const tie = room.tieOf(tag.id);
  const onWall = tie && room.find(tie.wall, link?.elevComponentId);
  if (onWall) return room.twinBy(tie, { drawing: tie.wall, item: onWall });
  const drawing = planDocumentById(room.scene, planDocumentId);
  const item = drawing && room.find(drawing, id);
  return item && room.equipment({ drawing, item }).find((entry) => entry.drawing === plan)?.item;
}
