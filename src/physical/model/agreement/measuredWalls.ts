import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { viewportsShowing } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Point,
  Scene,
  SceneComponent,
  Vec3,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { drawnInView } from "../components/componentVisibility";
import { carryPlaces } from "../walls/carriedPlaces";
import { RoomRecords, type Tie, tagsOf } from "../walls/roomRecords";
import { turnDrawingOver } from "../walls/turnedOverWalls";
import { activeWallElevation } from "../walls/wallElevations";
import { moveAlike } from "../wallTags/markerWays";
import { updateWallTag, type WallTagPatch } from "../wallTags/wallTagEdits";
import {
  bubbleBehindWall,
  elevationToPlan,
  facesAway,
  isInLineWith,
  planToElevation,
  tagBubbleSide,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import { allWallTags } from "../wallTags/wallTags";
import { type EditedRoom, editedRoom, type MarkerChange } from "./markerChanges";
import { isOnOtherSide } from "./markerMoves";
import { roomEdits, wayOfAll } from "./roomEdits";

/**
 * Places on an elevation count from the middle of its wall, as its marker has it. When that is changed, all
 * stays where it is in the room, and the wall is measured anew:
 *
 *     ┌───●───┐  box        ──▶        ┌───●───┐
 *   ──┴───┬───┴──                ──────┴─┬─┴───┴──
 *       middle                         middle
 */

/** A marker by which a wall is measured anew */
interface Measure {
  tie: Tie;
  now: MarkerChange["now"];
  /** By which it was measured before */
  from: WallTag;
}

const measuring: readonly MarkerChange["now"][] = ["again", "widened", "moved", "turnedOver"];

function measuresOf({ markers }: EditedRoom, changes = measuring): Measure[] {
  return [...markers].flatMap(([tie, { now, from }]) =>
    from && changes.includes(now) ? { tie, now, from } : [],
  );
}

/** The other markers of the wall go the same way, on their plans and in equal rooms. */
export function followingTags(scene: Scene, before: Scene): ReadonlyMap<Id, WallTagPatch> {
  const patches = tagsThatStepOver(scene, before);
  const edited = editedRoom(withPatchedTags(scene, patches), before);
  for (const { tie, now, from } of measuresOf(edited, [...measuring, "putRight"])) {
    for (const [other, { now: change, from: known }] of edited.markers) {
      const isOther = other.wall === tie.wall && other !== tie;
      if (!isOther || change !== "stayed") continue;
      // One that stood on the other side was right before.
      if (isOnOtherSide(now) && facesAway(tagItemBearing(from), tagItemBearing(known))) continue;
      for (const tag of tagsOf(other)) {
        patches.set(tag.id, moveAlike(tag, { tag: tie.tag, former: from }));
      }
    }
  }
  return patches;
}

/** Those of its elevation and its section look at one side of a wall: with one circle, all change over. */
function tagsThatStepOver(scene: Scene, before: Scene): Map<Id, WallTagPatch> {
  const patches = new Map<Id, WallTagPatch>();
  const tags = new Map(allWallTags(scene).map((tag) => [tag.id, tag]));
  for (const tie of new RoomRecords(before).ties) {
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

/**
 * All that no plan shows is measured anew, too: notes, the stretch of the section, frames on sheets, and where
 * markers were.
 */
export function measureWalls(edited: EditedRoom): void {
  const { room } = edited;
  const ways = new Map<WallElevation, (x: number) => Point>();
  for (const { tie, now, from } of measuresOf(edited)) {
    const { tag, wall } = tie;
    wall.formerMarkers = wall.formerMarkers?.map((marker) => ({
      ...marker,
      ...moveAlike(marker, { tag, former: from }),
    }));
    // Where two plans mark one wall, both tags tell the same.
    const isAlong = now === "again" || (now !== "widened" && isInLineWith(tag, from));
    if (ways.has(wall) || !isAlong) continue;
    ways.set(wall, (x) => planToElevation(tag, elevationToPlan(from, { x, y: 0 })));
  }
  for (const [wall, placeOf] of ways) {
    const isLoose = (item: SceneComponent) => {
      const rack = room.find(wall, item.rackMount?.rackId);
      return room.twinsOf({ drawing: wall, item: rack ?? item }).length === 0;
    };
    // What plans show takes its place from there, and the free ends of conduits go with their boxes.
    const components = wall.components.filter(isLoose);
    const along = (x: number) => placeOf(x).x;
    const viewports = viewportsShowing(room.scene, wall);
    const aside = ({ x, ...point }: Vec3): Vec3 => ({ ...point, x: along(x) });
    carryPlaces({ components, cut: wall.cut, viewports }, aside);
    if (along(1) < along(0)) turnDrawingOver(wall, viewports);
    // A section also shows how far the wall went from what stands before it.
    const out = placeOf(0).y;
    const notes = components.filter(({ annotation }) => annotation?.createdInView === "section");
    carryPlaces({ components: notes }, ({ y, ...point }) => ({ ...point, y: y + out }));
  }
}

/** Who moves all that an elevation shows goes on seeing the same in its section. Changes the scene. */
export function shiftWithEquipment(scene: Scene, before: Scene): void {
  const wall = scene.view.active === "elevation" ? activeWallElevation(scene) : null;
  const edit = wall && roomEdits(scene, before).find(({ drawing }) => drawing === wall);
  const way = edit && wayOfAll(edit, scene);
  if (!way) return;
  const { components, cut } = wall;
  const isDrawn = drawnInView(components, "elevation");
  const notes = components.filter((item) => isAnnotation(item) && !isDrawn(item));
  carryPlaces({ components: notes, cut }, ({ x, ...point }) => ({ ...point, x: x + way.x }));
}
