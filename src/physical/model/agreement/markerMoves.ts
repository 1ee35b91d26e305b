import type { Point, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import {
  defaultTagDepth,
  planToElevation,
  tagItemBearing,
  tagViewMargin,
} from "../walls/wallTagGeometry";
import type { Truth } from "./followPlaces";
import type { RoomRecords, Tie } from "./roomRecords";

export interface MarkerTruth extends Truth {
  /** How the item is turned on the plan now, if it goes with the tag */
  turned?: { item: SceneComponent; rotationDeg: number };
}

/**
 * When a wall tag was moved or turned, its elevation looks at another part of the plan. Either the
 * plan items go with it, or they stay and the elevation is redrawn from them. Gives a list for each
 * tag: what the one in front says of an item holds.
 */
export function truthsOfMarkers(room: RoomRecords, before: RoomRecords): MarkerTruth[][] {
  const { view, activePlanDocumentId } = room.scene;
  const isInFront = ({ plan }: Tie) => view.active === "plan" && plan.id === activePlanDocumentId;
  const inOrder = [...room.ties.filter(isInFront), ...room.ties.filter((tie) => !isInFront(tie))];
  return inOrder.map((tie) => {
    const former = before.ties.find(({ tag }) => tag.id === tie.tag.id);
    if (!former || former.wall.id !== tie.wall.id || isSameView(tie.tag, former.tag)) return [];
    const isFromBehind = isSeenFromBehind(tie.tag, former.tag);
    const { plan: drawing, tag } = tie;
    const takesItems = tag.moveItemsWithTag && !goesWithOther(room, tie, before);
    return drawing.components.flatMap((item): MarkerTruth | [] => {
      const elev = room.twinBy(tie, { drawing, item });
      if (!elev) return [];
      const staysOnPlan = !takesItems && !(isFromBehind && isNearWall(room, tie, item));
      if (staysOnPlan) return { drawing, item, spot: true, height: false };
      return truthOfPair(room, tie, { plan: item, elev, former, before, isFromBehind });
    });
  });
}

/** Whether the tag only goes with that of the plan in front: see `followingTags.ts`. */
function goesWithOther({ ties, scene }: RoomRecords, { plan, wall }: Tie, before: RoomRecords) {
  const frontId = scene.view.active === "plan" ? scene.activePlanDocumentId : null;
  if (plan.id === frontId) return false;
  return ties.some((other) => {
    const former = before.ties.find(({ tag }) => tag.id === other.tag.id);
    const isEdited = other.wall === wall && other.plan.id === frontId && former;
    return isEdited && !isSameView(other.tag, former.tag);
  });
}

export function isSameView(a: WallTag, b: WallTag): boolean {
  return (
    a.center.x === b.center.x &&
    a.center.y === b.center.y &&
    tagItemBearing(a) === tagItemBearing(b)
  );
}

interface TurnedPair {
  plan: SceneComponent;
  elev: SceneComponent;
  /** The tag and its drawings as they were */
  former: Tie;
  before: RoomRecords;
  isFromBehind: boolean;
}

/** The plan item goes with its tag, and takes its place from the elevation. */
function truthOfPair(
  room: RoomRecords,
  tie: Tie,
  { plan, elev, former, before, isFromBehind }: TurnedPair,
): MarkerTruth {
  const planBefore = before.find(former.plan, plan.id) ?? plan;
  const turn = tagItemBearing(tie.tag) - tagItemBearing(former.tag);
  const turned = { item: plan, rotationDeg: (planBefore.rotationDeg ?? 0) + turn };
  const truth = { drawing: tie.wall, item: elev, turned, spot: true, height: false };
  if (!isFromBehind || !isNearWall(room, tie, plan)) return truth;

  // The viewer stands on the other side of the wall now, and right is left. The elevation stays as it
  // was drawn; what was born on the plan keeps its spot along the wall, and comes to its other face.
  const elevBefore = before.find(former.wall, elev.id) ?? elev;
  const center = before.centerOf({ drawing: former.wall, item: elevBefore });
  const isBornOnPlan = isElevationCopy(elev.id) && !isPlanCopy(plan.id);
  const { x } = isBornOnPlan ? seenFromTag(room, tie, plan) : center;
  return { ...truth, center: { ...center, x } };
}

function isSeenFromBehind(tag: WallTag, before: WallTag): boolean {
  const turn = ((tagItemBearing(tag) - tagItemBearing(before)) * Math.PI) / 180;
  return Math.cos(turn) < -1e-9;
}

function isNearWall(room: RoomRecords, tie: Tie, plan: SceneComponent): boolean {
  const { depth = defaultTagDepth } = tie.tag;
  return Math.abs(seenFromTag(room, tie, plan).y) <= depth + tagViewMargin;
}

function seenFromTag(room: RoomRecords, { tag, plan: drawing }: Tie, item: SceneComponent): Point {
  return planToElevation(tag, room.centerOf({ drawing, item }));
}
