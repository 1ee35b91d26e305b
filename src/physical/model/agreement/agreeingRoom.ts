import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { Id, Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { isSameSize } from "../solver/boxGeometry";
import { hangsOnWalls } from "../walls/hangingPlaces";
import { removeLostWallTags } from "../walls/wallElevations";
import { tagItemBearing } from "../walls/wallTagGeometry";
import { carryEnds, wallsWithMovedMarkers } from "./conduitEnds";
import { deleteEverywhere } from "./deletions";
import { followingTags, moveTags } from "./followingTags";
import { PlaceFollowing, type Truth } from "./followPlaces";
import { type ArrivedItems, joinDrawings, type TagChange } from "./joinedDrawings";
import { partMarkers, shareLinks, uniteCopies } from "./markedPlaces";
import { type MarkerTruth, truthsOfMarkers } from "./markerMoves";
import { goOnFromOlderVersions, leaveMovedTags } from "./olderVersions";
import { type DrawingEdit, movedItems, roomEdits } from "./roomEdits";
import { type Entry, entriesIn, isOnPlan, RoomRecords, type Tie, tagsOf } from "./roomRecords";
import { followTurns, turnedItems } from "./turnedItems";
import { changeWall, leaveWall } from "./wallChanges";
import { isBeforeWall } from "./wallMembers";
import { shiftWithEquipment, shiftWithWalls } from "./wallShifts";

/**
 * Plans and elevations show one room. After an edit, what it has changed comes to all other
 * drawings; what it left alone stays as it is. `roomRecords.ts` knows which records are one thing,
 * and `roomEdits.ts` what an edit has changed. From there each step relies on those before it:
 *
 *   markers   what each marks, and what it ties together          followingTags, markedPlaces
 *   notes     what is drawn round a wall that is measured anew    wallShifts
 *   records   what came and went is the same everywhere           olderVersions, deletions
 *   places    what moved stands at its place in all drawings      markerMoves, followPlaces
 *   walls     what stands before a wall hangs there               wallChanges, joinedDrawings, wallMembers
 *   looks     sides and conduits, by where all stands now         turnedItems, conduitEnds
 *
 * All functions change the scene that they are given.
 */

/** A finished edit */
export function agreeInRoom(scene: Scene, before: Scene): void {
  // Other markers of a wall go first: whatever is measured from here on is measured by them. Copies become
  // one before markers part, since a marker that leaves takes none of what they shared.
  removeLostWallTags(scene);
  leaveMovedTags(scene, before);
  moveTags(scene, followingTags(scene, before));
  uniteCopies(scene);
  partMarkers(scene, before, { isDragging: false });
  // Only now is it certain which walls are redrawn, and as long as no plan item has moved.
  shiftWithWalls(scene, before);
  shiftWithEquipment(scene, before);
  const movedWalls = wallsWithMovedMarkers(scene, before);
  const tags = changedTags(scene, before);
  const drawn = roomEdits(scene, before);
  const left = leftByWalls(scene, before);
  if (!drawn.some(changesPlaces) && tags.size + left.length === 0) return;

  goOnFromOlderVersions(scene, before);
  const orphans = deleteEverywhere(scene, before);

  // Who was moved by hand can't be told any more once all others have followed.
  const moved = movedByHand(scene, before, tags);
  followPlaces(scene, before, { isDragging: false });

  // Things change their walls with the records that they have; what still lacks one gets it after that, and
  // boxes are back in their walls by then. What hangs on a new wall leaves the old one last: until then its
  // record there tells what it is.
  const newTies = new RoomRecords(scene).ties.filter(({ tag }) => tags.get(tag) === "new");
  changeWalls(scene, [...moved, ...takenOver(newTies)], changeWall);
  putBoxesBack(scene, before, tags);
  joinDrawings(scene, arrivedItems(roomEdits(scene, before), [...orphans, ...left]), tags);
  const gone = [
    ...onMarkedWalls(scene, newTies),
    ...carriedOffWalls(scene, before, tags),
    ...itemsOfCarriers(scene, tags),
  ];
  changeWalls(scene, gone, leaveWall);

  followTurns(new RoomRecords(scene), new RoomRecords(before));
  carryEnds(scene, before, movedWalls);
  shareLinks(scene);
}

// ── Drags ────────────────────────────────────────────────────────────────────

interface MovedItems {
  /** With all that goes along, in every drawing */
  ids: ReadonlySet<Id>;
  /** Some of them have not been moved by the drag itself. */
  takesOthers: boolean;
}

/** What a drag has moved since its press */
export function draggedItems(scene: Scene, before: Scene): MovedItems {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const places = placesThatHold(room, former, { isDragging: true });
  const touched = [...places.flat(), ...turnedItems(room, former)];
  const found = new Map<SceneComponent, Entry>(touched.map((entry) => [entry.item, entry]));
  for (const entry of found.values()) {
    const hung = room.hangingOn(entry).map((item) => ({ drawing: entry.drawing, item }));
    for (const other of [...room.twinsOf(entry), ...hung]) {
      if (!found.has(other.item)) found.set(other.item, other);
    }
  }
  const isLeftBehind = ({ item }: Entry) =>
    former.entriesOf(item.id).some((entry) => entry.item === item);
  return {
    ids: new Set([...found.keys()].map(({ id }) => id)),
    takesOthers: [...found.values()].some(isLeftBehind),
  };
}

/** During a drag all drawings follow, but walls that are only passed by take no notice. */
export function followDrag(scene: Scene, before: Scene): void {
  partMarkers(scene, before, { isDragging: true });
  followPlaces(scene, before, { isDragging: true });
  followTurns(new RoomRecords(scene), new RoomRecords(before));
}

/** The free ends of conduits, during a drag */
export function followFreeEnds(scene: Scene, before: Scene): void {
  carryEnds(scene, before, wallsWithMovedMarkers(scene, before));
}

// ── Where things stand ───────────────────────────────────────────────────────

function followPlaces(scene: Scene, before: Scene, options: { isDragging: boolean }): void {
  const room = new RoomRecords(scene);
  const places = placesThatHold(room, new RoomRecords(before), options);
  for (const { turned } of places.flat()) {
    if (turned) setPlanRotation(turned.item, turned.rotationDeg);
  }
  const following = new PlaceFollowing(room);
  for (const truths of places) following.follow(truths);
}

/** What the user did in the drawing in front holds over all else. */
function placesThatHold(
  room: RoomRecords,
  former: RoomRecords,
  options: { isDragging: boolean },
): MarkerTruth[][] {
  const edits = roomEdits(room.scene, former.scene);
  const moved = (isInFront: boolean) =>
    edits
      .filter((edit) => edit.isInFront === isInFront)
      .flatMap((edit) => movedItems(edit, room, former));
  const inFront = oncePerThing(room, moved(true));
  return [inFront, ...truthsOfMarkers(room, former, options), moved(false)];
}

/** Who moves a thing of two equal rooms in both has moved it once. */
function oncePerThing(room: RoomRecords, truths: Truth[]): Truth[] {
  if (!room.hasEqualRooms) return truths;
  const known = new Set<SceneComponent>();
  return truths.filter((truth) => {
    if (known.has(truth.item)) return false;
    for (const { item } of room.thing(truth)) known.add(item);
    return true;
  });
}

// ── Who hangs where ──────────────────────────────────────────────────────────

/** Of another wall, a new marker takes over only what hangs there. A row of racks stays together. */
function takenOver(newTies: readonly Tie[]): Entry[] {
  return newTies.flatMap((tie) =>
    entriesIn(tie.plan).filter(({ item }) => hangsOnWalls(item) && isBeforeWall(tie, item)),
  );
}

/** What hangs on another wall by now is no longer one of a wall that was marked again. */
function onMarkedWalls(scene: Scene, newTies: readonly Tie[]): Entry[] {
  const room = new RoomRecords(scene);
  return newTies.flatMap((tie) =>
    entriesIn(tie.plan).filter((entry) => {
      const isOfOther = room.twinBy(tie, entry) && !isBeforeWall(tie, entry.item);
      return hangsOnWalls(entry.item) || isOfOther;
    }),
  );
}

function changeWalls(scene: Scene, items: readonly Entry[], change: typeof changeWall): void {
  let room = new RoomRecords(scene);
  const truths: Truth[] = [];
  for (const entry of items) {
    const changed = change(room, entry);
    if (!changed) continue;
    truths.push(...changed);
    room = new RoomRecords(scene);
  }
  new PlaceFollowing(room).follow(truths);
}

/** Plans show boxes in their walls again that were moved out of them, or left behind by a wall tag. */
function putBoxesBack(scene: Scene, before: Scene, tags: ReadonlyMap<WallTag, TagChange>): void {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const moved = roomEdits(scene, before).flatMap((edit) => movedItems(edit, room, former));
  const left = room.ties.filter(({ tag }) => tags.has(tag)).flatMap(({ wall }) => entriesIn(wall));
  const boxes = [...moved, ...left]
    .flatMap((entry) => room.thing(entry).flatMap((record) => room.withHanging(record)))
    .flatMap((entry) => room.thing(entry))
    .filter((entry) => room.isSetIntoWall(entry));
  new PlaceFollowing(room).follow(
    boxes.map(({ drawing, item }) => ({ drawing, item, spot: true, height: false })),
  );
}

// ── What an edit has changed ─────────────────────────────────────────────────

/** The tags that now look at something else */
function changedTags(scene: Scene, before: Scene): ReadonlyMap<WallTag, TagChange> {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const changes = new Map<WallTag, TagChange>();
  for (const tie of room.ties) {
    const was = room.formerTie(tie, former);
    if (!was) changes.set(tie.tag, "new");
    else if (viewOf(was) !== viewOf(tie)) changes.set(tie.tag, "moved");
  }
  return changes;
}

function viewOf(tie: Tie): string {
  const views = tagsOf(tie).map((tag) => {
    const { center, width, depth } = tag;
    return [center.x, center.y, width, depth, tagItemBearing(tag)].join();
  });
  return views.join(" ");
}

/** Plan items that the user has put elsewhere; a tag that carries its items changes no walls. */
function movedByHand(scene: Scene, before: Scene, tags: ReadonlyMap<WallTag, TagChange>): Entry[] {
  const front = roomEdits(scene, before).find((edit) => edit.isInFront && isOnPlan(edit));
  if (!front) return [];
  const carried = new Set(
    [...tags.keys()].flatMap((tag) => tag.componentLinks ?? []).map((link) => link.planComponentId),
  );
  const moved = movedItems(front, new RoomRecords(scene), new RoomRecords(before));
  return moved.filter(({ spot, item }) => spot && !carried.has(item.id));
}

/** Plan items that went with the marker of their wall, and no longer stand before another one */
function carriedOffWalls(
  scene: Scene,
  before: Scene,
  tags: ReadonlyMap<WallTag, TagChange>,
): Entry[] {
  if (tags.size === 0) return [];
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  return roomEdits(scene, before)
    .filter(isOnPlan)
    .flatMap(({ drawing, edited }) => {
      const isLeft = (edit: DrawingEdit["edited"][number]) =>
        room.ties.some((tie) => {
          const was = tie.plan === drawing && room.formerTie(tie, former);
          return was && isBeforeWall(was, edit.before) && !isBeforeWall(tie, edit.item);
        });
      const left = edited.filter((edit) => isPlacedAnew(edit) && isLeft(edit));
      return left.map(({ item }) => ({ drawing, item }));
    });
}

/**
 * A marker that takes its items along leaves those of another wall over which it lay, such as the
 * one that it was copied from.
 */
function itemsOfCarriers(scene: Scene, tags: ReadonlyMap<WallTag, TagChange>): Entry[] {
  const room = new RoomRecords(scene);
  return room.ties
    .filter(({ tag }) => tag.moveItemsWithTag && tags.get(tag) === "moved")
    .flatMap((tie) => entriesIn(tie.plan).filter((entry) => room.twinBy(tie, entry)));
}

/** What plans keep of an elevation or marker that was deleted may stand before other walls, too. */
function leftByWalls(scene: Scene, before: Scene): SceneComponent[] {
  const [room, former] = [new RoomRecords(scene), new RoomRecords(before)];
  const there = new Set(scene.wallElevations?.map(({ id }) => id));
  const unmarked = former.ties.filter((tie) => !tagsOf(tie).some(({ id }) => room.tieOf(id)));
  const left = (before.wallElevations ?? []).filter(
    (wall) => !there.has(wall.id) || unmarked.some((tie) => tie.wall === wall),
  );
  const records = left.flatMap((wall) =>
    entriesIn(wall).flatMap((entry) => former.equipment(entry)),
  );
  const onPlans = records.filter(isOnPlan).flatMap(({ item }) => room.entriesOf(item.id));
  return onPlans.map(({ item }) => item);
}

function arrivedItems(
  edits: readonly DrawingEdit[],
  orphans: readonly SceneComponent[],
): ArrivedItems {
  const placed = edits.flatMap(({ added, edited }) => [
    ...added,
    ...edited.filter(isPlacedAnew).map(({ item }) => item),
  ]);
  const items = edits.flatMap(({ edited }) => edited.map(({ item }) => item));
  return { items: [...orphans, ...placed, ...items], placed: new Set(placed) };
}

/** Whether anything came, went, or stands elsewhere or another way. */
function changesPlaces({ added, lost, edited }: DrawingEdit): boolean {
  const isTurned = ({ item, before }: DrawingEdit["edited"][number]) =>
    item.rotationDeg !== before.rotationDeg || item.sideways !== before.sideways;
  return (
    added.length + lost.length > 0 || edited.some((edit) => isPlacedAnew(edit) || isTurned(edit))
  );
}

function isPlacedAnew({ item, before }: DrawingEdit["edited"][number]): boolean {
  return !isSameTree(item.placement, before.placement) || !isSameSize(item.size, before.size);
}
