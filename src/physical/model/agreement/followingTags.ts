import type { Id, Scene, WallTag } from "../../../foundations/model/scene";
import { updateWallTag, type WallTagPatch } from "../walls/wallTagEdits";
import {
  bubbleBehindWall,
  elevationToPlan,
  planToElevation,
  tagBubbleSide,
} from "../walls/wallTagGeometry";
import { isSameView } from "./markerMoves";
import { movedItems, roomEdits } from "./roomEdits";
import { RoomRecords, type Tie } from "./roomRecords";

/**
 * Two plans may mark one wall. When its tag is moved on one of them, the elevation is redrawn from
 * there; on the other, tag and wall go the same way, and all that stands there stays:
 *
 *   floor plan     ──────●──────        ceiling plan     ──────●──────
 *                        ├──▶ 30 in                            ├──▶ 30 in
 */
export function followingTags(now: Scene, was: Scene): ReadonlyMap<Id, WallTagPatch> {
  const [room, before] = [new RoomRecords(now), new RoomRecords(was)];
  const patches = new Map<Id, WallTagPatch>();
  const formerTie = ({ tag, wall }: Tie) =>
    before.ties.find((other) => other.tag.id === tag.id && other.wall.id === wall.id);
  for (const tie of room.ties) {
    const former = formerTie(tie);
    if (!former || !isRedrawnBy(room, tie, { former, before })) continue;
    for (const other of room.ties) {
      if (other.wall !== tie.wall || other.plan === tie.plan) continue;
      const was = formerTie(other);
      if (!was || !isSameMark(was.tag, other.tag)) continue;
      patches.set(other.tag.id, moveAlike(other.tag, { tag: tie.tag, former: former.tag }));
    }
  }
  return patches;
}

export function moveTags(scene: Scene, patches: ReadonlyMap<Id, WallTagPatch>): void {
  for (const [tagId, patch] of patches) updateWallTag(scene, tagId, patch);
}

/** A tag that takes its items along, or that goes with them, marks the same wall as before. */
export function isRedrawnBy(
  room: RoomRecords,
  { tag, plan }: Tie,
  { former, before }: { former: Tie; before: RoomRecords },
): boolean {
  if (isSameMark(tag, former.tag) || tag.moveItemsWithTag) return false;
  const edit = roomEdits(room.scene, before.scene).find(({ drawing }) => drawing === plan);
  return !edit || movedItems(edit, room, before).length === 0;
}

function isSameMark(a: WallTag, b: WallTag): boolean {
  return a.width === b.width && isSameView(a, b);
}

function moveAlike(
  other: WallTag,
  { tag, former }: { tag: WallTag; former: WallTag },
): WallTagPatch {
  const { bearingDeg, viewRotationDeg = 0, width } = other;
  const turn = tag.bearingDeg - former.bearingDeg;
  const viewTurn = (tag.viewRotationDeg ?? 0) - (former.viewRotationDeg ?? 0);
  const changesSide = tagBubbleSide(tag) !== tagBubbleSide(former);
  return {
    center: elevationToPlan(other, planToElevation(former, tag.center)),
    ...(turn !== 0 && { bearingDeg: bearingDeg + turn }),
    ...(viewTurn !== 0 && { viewRotationDeg: viewRotationDeg + viewTurn }),
    ...(changesSide && { bubbleOffset: bubbleBehindWall(other) }),
    ...(width === former.width && { width: tag.width }),
  };
}
