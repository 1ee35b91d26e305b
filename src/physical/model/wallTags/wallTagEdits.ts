import { makeListId } from "../../../foundations/model/editing/ids";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  PlanDocument,
  Scene,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { componentsInUse, takeOutComponents } from "../components/takeOutComponents";
import { planDocumentById, planVersions, unlinkViewportsFromTags } from "../plans/planDocuments";
import { RoomRecords } from "../walls/roomRecords";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import {
  createWallElevation,
  deleteWallElevation,
  elevationVersions,
  setActiveElevation,
  storeActiveElevation,
  wallElevationById,
} from "../walls/wallElevations";
import { isAtOtherFace } from "../walls/wallOwners";
import { formerMarkerAt, lineAsDrawn, lineAsSeen } from "./formerMarkers";
import {
  bubbleBehindWall,
  defaultBubbleOffset,
  defaultTagBottomLabel,
  defaultTagDepth,
  isInsideWallTagView,
  looksFromBehind,
  rotateVector,
} from "./wallTagGeometry";
import { allWallTags, findWallTag, isLinkedByTag, tagsByPlace } from "./wallTags";

/** All functions change the scene that they are given. */

// ── Placing ──────────────────────────────────────────────────────────────────

export interface NewWallTag extends Pick<WallTag, "viewKind" | "center" | "bearingDeg" | "width"> {
  planDocumentId: Id;
  /** Missing: the first elevation without a tag, else a new one. */
  wallElevationId?: Id;
  /** A new elevation starts with wall, ceiling and scale of the active one. */
  seedFromActive?: boolean;
  labelTop?: string;
  label?: string;
  labelBottom?: string;
}

/** Puts a tag on a plan and opens its elevation. Fails when plan or elevation don't exist. */
export function placeWallTag(
  scene: Scene,
  options: NewWallTag,
): { tag: WallTag; elev: WallElevation } {
  storeActiveElevation(scene);
  const plan = planDocumentById(scene, options.planDocumentId);
  if (!plan) throw new Error(`Plan document not found: ${options.planDocumentId}`);
  const { viewKind, center, bearingDeg, width } = options;
  const line = lineAsSeen(scene, plan, {
    ...{ planDocumentId: plan.id, center: { ...center }, bearingDeg, width },
    bubbleOffset: defaultBubbleOffset({ bearingDeg }),
  });
  const elev = elevationForNewTag(scene, plan, { ...options, ...line });
  const drawn = lineAsDrawn(scene, elev, line);
  const labelTop = options.labelTop ?? options.label ?? elev.tag;
  const tag: WallTag = {
    id: makeListId("walltag", plan.wallTags.length),
    planDocumentId: plan.id,
    wallElevationId: elev.id,
    pinnedVersionId: elev.currentVersionId,
    viewKind,
    center: drawn.center,
    bearingDeg: drawn.bearingDeg,
    width: drawn.width,
    depth: defaultTagDepth,
    bubbleOffset: drawn.bubbleOffset,
    labelTop,
    labelBottom: options.labelBottom ?? defaultTagBottomLabel,
    label: labelTop,
    moveItemsWithTag: false,
    viewRotationDeg: 0,
    componentLinks: [],
  };
  plan.wallTags.push(tag);
  setActiveElevation(scene, elev.id);
  return { tag, elev };
}

function elevationForNewTag(
  scene: Scene,
  plan: PlanDocument,
  { wallElevationId, seedFromActive, ...line }: NewWallTag & Pick<WallTag, "bubbleOffset">,
): WallElevation {
  if (wallElevationId) {
    const elevation = wallElevationById(scene, wallElevationId);
    if (!elevation) throw new Error(`Wall elevation not found: ${wallElevationId}`);
    return elevation;
  }
  const elevations = scene.wallElevations ?? [];
  const tagged = new Set(allWallTags(scene).map((tag) => tag.wallElevationId));
  const isOnlyWall = elevations.length === 1 && tagged.size === 0;
  const former = elevations.find((elevation) => formerMarkerAt(elevation, line));
  const free = elevations.find((elevation) => {
    if (tagged.has(elevation.id)) return false;
    if (elevation.components.length === 0) return true;
    const seen = seenBeforeWall(scene, elevation, plan, line);
    // The only wall is the one that is meant, unless all of it hangs elsewhere.
    return (isOnlyWall || seen.length > 0) && !seen.includes(false);
  });
  return (
    former ??
    free ??
    createWallElevation(scene, { seedFromActive, components: [], connections: [] })
  );
}

/** Of all that a plan has from an elevation without a tag, whether it stands before a wall */
function seenBeforeWall(
  scene: Scene,
  elevation: WallElevation,
  plan: PlanDocument,
  wall: Pick<WallTag, "center" | "bearingDeg" | "width" | "bubbleOffset">,
): boolean[] {
  const room = new RoomRecords(scene);
  return elevation.components.flatMap((item) =>
    room
      .counterpartsOf({ drawing: elevation, item })
      .filter(({ drawing }) => drawing === plan)
      .map(
        ({ item }) =>
          item.placement.type === "absolute" &&
          isInsideWallTagView(wall, item.placement.pos) &&
          !isAtOtherFace(item, item.placement.pos, { tag: wall }),
      ),
  );
}

// ── Changing ─────────────────────────────────────────────────────────────────

export type WallTagPatch = Partial<Omit<WallTag, "id" | "planDocumentId" | "wallElevationId">>;

/** False for an unknown tag. */
export function updateWallTag(scene: Scene, tagId: Id, patch: WallTagPatch): boolean {
  const tag = findWallTag(scene, tagId)?.tag;
  if (!tag) return false;
  const { bearingDeg, bubbleOffset = defaultBubbleOffset(tag) } = tag;
  Object.assign(tag, patch);
  if (patch.labelTop !== undefined) tag.label = patch.labelTop;
  else if (patch.label !== undefined) tag.labelTop = patch.label;
  if (tag.bearingDeg !== bearingDeg && !patch.bubbleOffset) {
    tag.bubbleOffset = rotateVector(bubbleOffset, tag.bearingDeg - bearingDeg);
  }
  return true;
}

/** Stands for an elevation that is still to be made. */
export const newElevationChoice = "__new__";

/** Points a tag at another elevation; without an id at a new one. False for an unknown id. */
export function assignWallTagElevation(
  scene: Scene,
  tagId: Id,
  elevationId: Id | null | undefined,
): boolean {
  const found = findWallTag(scene, tagId);
  if (!found) return false;
  const isNew = !elevationId || elevationId === newElevationChoice;
  const elevation = isNew ? createWallElevation(scene) : wallElevationById(scene, elevationId);
  if (!elevation) return false;

  const { doc: plan, tag } = found;
  const former = wallElevationById(scene, tag.wallElevationId);
  if (former === elevation) return false;
  // What is changed in an older version of the plan stays there.
  if (former && planVersions.isLatest(plan)) {
    removeElevationCopies(scene, elevationVersions.inWork(former), { plan, tag });
  }
  removePlanCopies(plan, tag);
  // A letter that somebody typed stays.
  if (tag.labelTop === former?.tag) tag.label = tag.labelTop = elevation.tag;
  const shown = { wallElevationId: elevation.id, pinnedVersionId: elevation.currentVersionId };
  Object.assign(tag, shown);
  // Who marks a wall once more, from its other end, means the same side of it.
  const isFromBehind = plan.wallTags.some((other) => other !== tag && looksFromBehind(tag, other));
  if (isFromBehind) tag.bubbleOffset = bubbleBehindWall(tag);
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.planWallTagId === tagId) Object.assign(viewport, shown);
  });
  return true;
}

/** For the user, when a marker was linked: its plan has nothing any more of what the former elevation had there. */
export function emptiedWallText(before: Scene, after: Scene, tagId: Id): string | null {
  const [was, is] = [findWallTag(before, tagId), findWallTag(after, tagId)];
  const former = wallElevationById(before, was?.tag.wallElevationId);
  const isEmptied = was?.tag.componentLinks?.length && is?.tag.componentLinks?.length === 0;
  if (!isEmptied || !former) return null;
  return `What hung there stays on elevation ${former.tag}. Undo brings it back.`;
}

/** The same, when that has brought something into other rooms of the plan */
export function sharedItemsText(before: Scene, after: Scene, tagId: Id): string | null {
  const { doc: plan, tag } = findWallTag(after, tagId) ?? {};
  const [was, is] = [before, after].map((one) => wallElevationById(one, tag?.wallElevationId));
  const known = new Set(was?.components.map(({ id }) => id));
  const tags = plan?.wallTags.filter(({ wallElevationId }) => wallElevationId === is?.id) ?? [];
  const rooms = tagsByPlace(tags).length - 1;
  if (rooms < 1 || !is?.components.some(({ id }) => !known.has(id))) return null;
  const others = rooms === 1 ? "another room" : `${rooms} other rooms`;
  return `What was drawn in this room now hangs in ${others}, too. Undo takes it back.`;
}

// ── Deleting ─────────────────────────────────────────────────────────────────

/** With `deleteElevation` the elevation goes too, unless another tag shows it or it is the last. */
export function deleteWallTag(
  scene: Scene,
  tagId: Id,
  { deleteElevation = false }: { deleteElevation?: boolean } = {},
): void {
  const found = findWallTag(scene, tagId);
  if (!found) return;
  const { doc: plan, tag } = found;
  takeTagOffPlan(plan, tag);
  unlinkViewportsFromTags(scene, new Set([tagId]));
  const { wallElevationId } = tag;
  const isShownByOther = allWallTags(scene).some(
    (other) => other.wallElevationId === wallElevationId,
  );
  if (deleteElevation && !isShownByOther) deleteWallElevation(scene, wallElevationId);
}

/** The tag may stand on another plan: sheets go on to know it. */
export function takeTagOffPlan(plan: PlanDocument, tag: WallTag): void {
  removePlanCopies(plan, tag);
  plan.wallTags.splice(plan.wallTags.indexOf(tag), 1);
}

/** What the plan has from the elevation goes, unless another tag shows it. */
function removePlanCopies(plan: PlanDocument, tag: WallTag): void {
  const linked = tag.componentLinks?.map((link) => link.planComponentId) ?? [];
  tag.componentLinks = [];
  const isShown = (id: Id) => plan.wallTags.some((other) => isLinkedByTag(other, id));
  takeOutComponents(plan, new Set(linked.filter((id) => isPlanCopy(id) && !isShown(id))));
}

/**
 * What the elevation has from the plan goes, unless another tag shows it there, something was added to it, or
 * the user has placed it on one more plan from there. The drawing of a removed marker, which this one has only
 * looked at, keeps what stands before its own wall.
 */
function removeElevationCopies(
  scene: Scene,
  elevation: WallElevation,
  { plan, tag }: { plan: PlanDocument; tag: WallTag },
): void {
  const { wallElevationId, componentLinks = [] } = tag;
  const others = allWallTags(scene).filter(
    (other) => other !== tag && other.wallElevationId === wallElevationId,
  );
  const standsElsewhere = (planId: Id) => {
    const placement = plan.components.find(({ id }) => id === planId)?.placement;
    return placement?.type === "absolute" && !isInsideWallTagView(tag, placement.pos);
  };
  const placed = new RoomRecords(scene).placedPairs.map((pair) => pair.elevComponentId);
  const needed = new Set([...componentsInUse(elevation), ...placed]);
  // What this plan has from the elevation itself stands on another one.
  const copies = componentLinks.flatMap(({ elevComponentId: id, planComponentId }) => {
    const isCopy = isElevationCopy(id) && !isPlanCopy(planComponentId) && !needed.has(id);
    return isCopy && (others.length > 0 || !standsElsewhere(planComponentId)) ? id : [];
  });
  const isShown = (id: Id) => others.some((other) => isLinkedByTag(other, id));
  takeOutComponents(elevation, new Set(copies.filter((id) => !isShown(id))));
}
