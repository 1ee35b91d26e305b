import { makeListId } from "../../../foundations/model/editing/ids";
import { forEachSheetViewport } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  PlanDocument,
  Scene,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { takeOutComponents } from "../components/takeOutComponents";
import { planDocumentById } from "../plans/planDocuments";
import { isPlanCopy } from "./twinCopies";
import {
  createWallElevation,
  deleteWallElevation,
  setActiveElevation,
  storeActiveElevation,
  wallElevationById,
} from "./wallElevations";
import {
  defaultBubbleOffset,
  defaultTagBottomLabel,
  defaultTagDepth,
  rotateVector,
  tagBubbleSide,
} from "./wallTagGeometry";
import {
  lookFromOtherSide,
  poseElevationFromPlanCopies,
  posePlanCopiesFromElevation,
  shiftPlanCopies,
} from "./wallTagPoses";
import { syncWallTag } from "./wallTagSync";
import { allWallTags, findWallTag } from "./wallTags";

/** All functions but `untaggedElevations` change the scene that they are given. */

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
  const elev = elevationForNewTag(scene, options);
  const { viewKind, center, bearingDeg, width } = options;
  const labelTop = options.labelTop ?? options.label ?? elev.tag;
  const tag: WallTag = {
    id: makeListId("walltag", plan.wallTags.length),
    planDocumentId: plan.id,
    wallElevationId: elev.id,
    pinnedVersionId: elev.currentVersionId,
    viewKind,
    center: { ...center },
    bearingDeg,
    width,
    depth: defaultTagDepth,
    bubbleOffset: defaultBubbleOffset({ bearingDeg }),
    labelTop,
    labelBottom: options.labelBottom ?? defaultTagBottomLabel,
    label: labelTop,
    moveItemsWithTag: false,
    viewRotationDeg: 0,
    componentLinks: [],
  };
  plan.wallTags.push(tag);
  syncWallTag(scene, tag.id);
  setActiveElevation(scene, elev.id);
  return { tag, elev };
}

function elevationForNewTag(
  scene: Scene,
  { wallElevationId, seedFromActive }: NewWallTag,
): WallElevation {
  if (wallElevationId) {
    const elevation = wallElevationById(scene, wallElevationId);
    if (!elevation) throw new Error(`Wall elevation not found: ${wallElevationId}`);
    return elevation;
  }
  const [free] = untaggedElevations(scene);
  return free ?? createWallElevation(scene, { seedFromActive, components: [], connections: [] });
}

function untaggedElevations(scene: Scene): WallElevation[] {
  const tagged = new Set(allWallTags(scene).map((tag) => tag.wallElevationId));
  return (scene.wallElevations ?? []).filter(({ id }) => !tagged.has(id));
}

// ── Changing ─────────────────────────────────────────────────────────────────

export type WallTagPatch = Partial<Omit<WallTag, "id" | "planDocumentId" | "wallElevationId">>;

/**
 * When the tag moves or turns, either its plan items go with it, or they stay and the elevation is
 * redrawn from them. Answers whether the tag now looks at another part of the plan, so that its
 * contents are to be synced.
 */
export function updateWallTag(scene: Scene, tagId: Id, patch: WallTagPatch): boolean {
  const found = findWallTag(scene, tagId);
  if (!found) return false;
  const { doc: plan, tag } = found;
  const before = { ...tag, bubbleOffset: tag.bubbleOffset ?? defaultBubbleOffset(tag) };
  Object.assign(tag, patch);
  if (patch.labelTop !== undefined) tag.label = patch.labelTop;
  else if (patch.label !== undefined) tag.labelTop = patch.label;
  if (tag.bearingDeg !== before.bearingDeg && !patch.bubbleOffset) {
    tag.bubbleOffset = rotateVector(before.bubbleOffset, tag.bearingDeg - before.bearingDeg);
  }

  const shift = { x: tag.center.x - before.center.x, y: tag.center.y - before.center.y };
  const isMoved = shift.x !== 0 || shift.y !== 0;
  const isReshaped =
    tag.width !== before.width ||
    tag.bearingDeg !== before.bearingDeg ||
    (tag.viewRotationDeg ?? 0) !== (before.viewRotationDeg ?? 0);
  const isTurnedOver = tagBubbleSide(tag) !== tagBubbleSide(before);

  if (isTurnedOver) lookFromOtherSide(scene, plan, tag);
  else if (tag.moveItemsWithTag && isReshaped) posePlanCopiesFromElevation(scene, plan, tag);
  else if (tag.moveItemsWithTag && isMoved) shiftPlanCopies(plan, tag, shift);
  else if (isMoved || isReshaped) poseElevationFromPlanCopies(scene, plan, tag);
  return isMoved || isReshaped || isTurnedOver || tag.depth !== before.depth;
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
  removeGeneratedPlanCopies(plan, tag);
  const shown = { wallElevationId: elevation.id, pinnedVersionId: elevation.currentVersionId };
  Object.assign(tag, shown);
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.planWallTagId === tagId) Object.assign(viewport, shown);
  });
  syncWallTag(scene, tagId);
  return true;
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
  removeGeneratedPlanCopies(plan, tag);
  plan.wallTags.splice(plan.wallTags.indexOf(tag), 1);
  forEachSheetViewport(scene, (viewport) => {
    if (viewport.planWallTagId === tagId) delete viewport.planWallTagId;
  });
  const { wallElevationId } = tag;
  const isShownByOther = allWallTags(scene).some(
    (other) => other.wallElevationId === wallElevationId,
  );
  if (deleteElevation && !isShownByOther) deleteWallElevation(scene, wallElevationId);
}

/** What the plan has from the elevation goes; what the elevation has from the plan stays. */
function removeGeneratedPlanCopies(plan: PlanDocument, tag: WallTag): void {
  const linked = tag.componentLinks?.map((link) => link.planComponentId) ?? [];
  const removed = new Set(linked.filter(isPlanCopy));
  tag.componentLinks = [];
  takeOutComponents(plan, removed);
}
