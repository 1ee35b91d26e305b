import type { Id, Scene, WallTag } from "../../../foundations/model/scene";
import { RoomRecords, type Tie, tagsOf } from "../walls/roomRecords";
import { moveAlike } from "../wallTags/markerWays";
import { updateWallTag, type WallTagPatch } from "../wallTags/wallTagEdits";
import {
  bubbleBehindWall,
  facesAway,
  isSameView,
  looksFromBehind,
  standsBackToBack,
  tagBubbleSide,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import { allWallTags } from "../wallTags/wallTags";
import { type EditedRoom, editedRoom, type MarkerChange } from "./markerChanges";
import { rule } from "./markerMoves";
import { movedItems, roomEdits } from "./roomEdits";

/**
 * Two plans may mark one wall, or one plan that of two equal rooms. When its tag is moved in one place, the
 * elevation is redrawn from there; in the other, tag and wall go the same way, and all that stands there
 * stays:
 *
 *   floor plan     ──────●──────        ceiling plan     ──────●──────
 *                        ├──▶ 30 in                            ├──▶ 30 in
 */
export function followingTags(now: Scene, was: Scene): ReadonlyMap<Id, WallTagPatch> {
  const patches = tagsThatStepOver(now, was);
  for (const tag of tagsFromBehind(withPatchedTags(now, patches), was)) {
    patches.set(tag.id, { bubbleOffset: bubbleBehindWall(tag) });
  }
  const edited = editedRoom(withPatchedTags(now, patches), was);
  for (const { tie, now: way, from } of redrawingTies(edited)) {
    for (const [other, { now: change, from: known }] of edited.markers) {
      const isOther = other.wall === tie.wall && other !== tie;
      const isLeft = change === "stayed" || change === "widened";
      if (!isOther || !isLeft || known.width !== other.tag.width) continue;
      // One that stood on the other side was right before.
      if (way === "turnedOver" && facesAway(tagItemBearing(from), tagItemBearing(known))) continue;
      for (const tag of tagsOf(other)) {
        patches.set(tag.id, moveAlike(tag, { tag: tie.tag, former: from }));
      }
    }
  }
  return patches;
}

/**
 * Markers of one wall look at the same side of it: with the circle of one, those of the others
 * change over.
 */
function tagsThatStepOver(now: Scene, was: Scene): Map<Id, WallTagPatch> {
  const patches = new Map<Id, WallTagPatch>();
  const tags = new Map(allWallTags(now).map((tag) => [tag.id, tag]));
  for (const tie of new RoomRecords(was).ties) {
    if (tie.others.length === 0) continue;
    const pairs = tagsOf(tie).flatMap((former) => {
      const tag = tags.get(former.id);
      return tag ? { tag, isOver: tagBubbleSide(tag) !== tagBubbleSide(former) } : [];
    });
    if (!pairs.some(({ isOver }) => isOver)) continue;
    for (const { tag, isOver } of pairs) {
      if (!isOver) patches.set(tag.id, { bubbleOffset: bubbleBehindWall(tag) });
    }
  }
  return patches;
}

/**
 * The markers that have come to a wall, or were turned there, and now look at it from behind the other marker
 * of its elevation: they are to take its side.
 */
function tagsFromBehind(now: Scene, was: Scene): WallTag[] {
  const former = new Map(allWallTags(was).map((tag) => [tag.id, tag]));
  // The faces of a partition are turned one after the other.
  const stoodBackToBack = (tag: WallTag, other: WallTag) => {
    const [one, two] = [former.get(tag.id), former.get(other.id)];
    return one && two && standsBackToBack(one, two);
  };
  const hasStayed = (tag: WallTag) => {
    const before = former.get(tag.id);
    return before?.wallElevationId === tag.wallElevationId && isSameView(before, tag);
  };
  return (now.planDocuments ?? []).flatMap(({ wallTags }) => {
    const settled = wallTags.filter(hasStayed);
    return wallTags.filter((tag) => {
      if (settled.includes(tag)) return false;
      const isFromBehind = settled.some(
        (other) => looksFromBehind(tag, other) && !stoodBackToBack(tag, other),
      );
      if (!isFromBehind) settled.push(tag);
      return isFromBehind;
    });
  });
}

function withPatchedTags(scene: Scene, patches: ReadonlyMap<Id, WallTagPatch>): Scene {
  if (patches.size === 0) return scene;
  const planDocuments = scene.planDocuments?.map((plan) => {
    const wallTags = plan.wallTags.map((tag) => ({ ...tag, ...patches.get(tag.id) }));
    return { ...plan, wallTags };
  });
  return { ...scene, planDocuments };
}

export function moveTags(scene: Scene, patches: ReadonlyMap<Id, WallTagPatch>): void {
  for (const [tagId, patch] of patches) updateWallTag(scene, tagId, patch);
}

interface RedrawingTie {
  tie: Tie;
  now: MarkerChange["now"];
  /** From where the wall was drawn */
  from: WallTag;
}

/**
 * The markers by which elevations are redrawn, since what stands there stays. Those that go with their items
 * mark the same wall as before.
 */
export function redrawingTies({ room, former, markers }: EditedRoom): RedrawingTie[] {
  const changed = [...markers].flatMap(([tie, { now, from }]) =>
    from && rule[now].markers === "follow" ? { tie, now, from } : [],
  );
  if (changed.length === 0) return [];
  const moved = roomEdits(room.scene, former.scene)
    .filter((edit) => movedItems(edit, room, former).length > 0)
    .map(({ drawing }) => drawing);
  // Who looks from behind finds all on the other face of the wall: that moves plan items, too.
  return changed.filter(({ now, tie }) => now === "turnedOver" || !moved.includes(tie.plan));
}

/** What walls remember of markers that are gone changes with them: places count from the others now. */
export function moveFormerMarkers(edited: EditedRoom): void {
  for (const { tie, from: former } of redrawingTies(edited)) {
    const { tag, wall } = tie;
    wall.formerMarkers = wall.formerMarkers?.map((marker) => ({
      ...marker,
      ...moveAlike(marker, { tag, former }),
    }));
  }
}
