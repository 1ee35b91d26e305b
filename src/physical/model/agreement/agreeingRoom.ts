import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { joinedItemsOnPlans, keepConduitWays } from "../components/keptConduitWays";
import { isSameSize } from "../solver/boxGeometry";
import { type Entry, entriesIn, isOnPlan, type RoomRecords } from "../walls/roomRecords";
import { removeLostWallTags } from "../walls/wallElevations";
import { nearestWall } from "../walls/wallOwners";
import { rememberMarkers } from "../wallTags/formerMarkers";
import { noteWaysToGo } from "../wallTags/lateMarkers";
import { planToElevation } from "../wallTags/wallTagGeometry";
import { carryEnds } from "./conduitEnds";
import { followCorrectedScale } from "./correctedScales";
import { deleteEverywhere } from "./deletions";
import { meetOwnItems, partEqualRooms, partMarkers, shareLinks, uniteCopies } from "./markedPlaces";
import { type EditedRoom, editedRoom } from "./markerChanges";
import { type MarkerTruth, truthsOfMarkers } from "./markerMoves";
import { followingTags, measureWalls, moveTags, shiftWithEquipment } from "./measuredWalls";
import { leaveWhatHasMoved } from "./olderContent";
import { PlaceFollowing, SAME_PLACE, type Truth } from "./placeFollowing";
import { type DrawingEdit, movedItems, roomEdits } from "./roomEdits";
import { followTurns, turnedItems } from "./turnedItems";
import { type ArrivedItems, changeWalls, joinDrawings, leaveWalls } from "./whoHangsWhere";

/**
 * Plans and elevations show one room. After an edit, what it has changed comes to all other
 * drawings; what it left alone stays as it is. `roomRecords.ts` knows which records are one thing,
 * `roomEdits.ts` what an edit has changed, and `markerChanges.ts` what it has made of the markers of
 * walls. From there each step relies on those before it:
 *
 *   markers   what each marks, and what it ties together          measuredWalls, markedPlaces
 *   notes     what is drawn round a wall that is measured anew    measuredWalls
 *   records   what came and went is the same everywhere           olderContent, deletions
 *   places    what moved stands at its place in all drawings      markerMoves, placeFollowing
 *   walls     what stands before a wall hangs there               whoHangsWhere
 *   looks     sides and conduits, by where all stands now         turnedItems, conduitEnds
 *
 * All functions change the scene that they are given.
 */

/** A finished edit */
export function agreeInRoom(scene: Scene, before: Scene): void {
  if (followCorrectedScale(scene, before)) return;
  const joined = joinedItemsOnPlans(scene);
  // Other markers of a wall go first: whatever is measured from here on is measured by them. Copies become
  // one before markers part, since a marker that leaves takes none of what they shared.
  removeLostWallTags(scene);
  leaveWhatHasMoved(scene, before);
  moveTags(scene, followingTags(scene, before));
  uniteCopies(scene);
  const edited = editedRoom(scene, before);
  const { room, markers } = edited;
  rememberMarkers(scene, before);
  noteWaysToGo(edited);
  partMarkers(edited, { isDragging: false });
  // Which walls are redrawn is certain only as long as no plan item has moved.
  measureWalls(edited);
  shiftWithEquipment(scene, before);
  const left = leftByMarkers(edited);
  const isMarkedAnew = [...markers.values()].some(({ now }) => now !== "stayed");
  if (!isMarkedAnew && left.length === 0 && !roomEdits(scene, before).some(changesPlaces)) return;

  const orphans = deleteEverywhere(edited);

  // Who was moved by hand can't be told any more once all others have followed.
  const moved = movedByHand(edited);
  partEqualRooms(edited, moved);
  followPlaces(edited, { isDragging: false });
  meetOwnItems(edited);

  // Things change their walls with the records that they have; what still lacks one gets it after that, and
  // boxes are back in their walls by then.
  const rehung = changeWalls(edited, moved);
  putBoxesBack(edited);
  const put = [
    ...moved.filter((entry) => !isOnPlan(entry)),
    ...moved.filter(({ item }) => rehung.includes(item)),
  ].flatMap((entry) => room.thing(entry));
  const arrived = arrivedItems(edited, put, [
    ...orphans,
    ...left,
    ...rehung,
    ...moved.map(({ item }) => item),
  ]);
  joinDrawings(room, arrived, (tie) => markers.get(tie)?.now);
  const gone = leaveWalls(edited);
  if (gone.length > 0) joinDrawings(room, { items: gone, placed: new Set() }, () => undefined);

  followTurns(edited);
  keepConduitWays(scene, joined);
  carryEnds(edited);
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
  const edited = editedRoom(scene, before);
  const { room, former } = edited;
  const places = placesThatHold(edited, { isDragging: true });
  const touched = [...places.flat(), ...turnedItems(edited)];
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
  const edited = editedRoom(scene, before);
  partMarkers(edited, { isDragging: true });
  followPlaces(edited, { isDragging: true });
  followTurns(edited);
}

/** The free ends of conduits, during a drag */
export function followFreeEnds(scene: Scene, before: Scene): void {
  carryEnds(editedRoom(scene, before));
}

// ── Where things stand ───────────────────────────────────────────────────────

function followPlaces(edited: EditedRoom, options: { isDragging: boolean }): void {
  const places = placesThatHold(edited, options);
  for (const { item, rotationDeg } of places.flat()) {
    if (rotationDeg !== undefined) setPlanRotation(item, rotationDeg);
  }
  const following = new PlaceFollowing(edited.room);
  for (const truths of places) following.follow(truths);
}

/** What the user did in the drawing in front holds over all else. */
function placesThatHold(edited: EditedRoom, options: { isDragging: boolean }): MarkerTruth[][] {
  const { room, former } = edited;
  const edits = roomEdits(room.scene, former.scene);
  const moved = (isInFront: boolean) =>
    edits
      .filter((edit) => edit.isInFront === isInFront)
      .flatMap((edit) => movedItems(edit, room, former));
  const inFront = oncePerThing(room, moved(true));
  return [inFront, ...truthsOfMarkers(edited, options), moved(false)];
}

/** Who moves a thing of two equal rooms in both has moved it once. */
function oncePerThing(room: RoomRecords, truths: Truth[]): Truth[] {
  const known = new Set<SceneComponent>();
  return truths.filter((truth) => {
    if (known.has(truth.item)) return false;
    for (const { item } of room.thing(truth)) known.add(item);
    return true;
  });
}

// ── Who hangs where ──────────────────────────────────────────────────────────

/** Plans show boxes in their walls again that were moved out of them. */
function putBoxesBack({ room, former }: EditedRoom): void {
  const boxes = roomEdits(room.scene, former.scene)
    .flatMap((edit) => movedItems(edit, room, former))
    .flatMap((entry) => room.thing(entry).flatMap((record) => room.withHanging(record)))
    .flatMap((entry) => room.thing(entry))
    .filter((entry) => room.isSetIntoWall(entry));
  new PlaceFollowing(room).follow(
    boxes.map(({ drawing, item }) => ({ drawing, item, spot: true, height: false })),
  );
}

// ── What an edit has changed ─────────────────────────────────────────────────

/** What the user has put elsewhere. What has gone along with a marker is where it was. */
function movedByHand({ room, former, markers }: EditedRoom): Entry[] {
  const front = roomEdits(room.scene, former.scene).find(({ isInFront }) => isInFront);
  if (!front) return [];
  // What gets another size grows at its wall.
  const edited = front.edited.filter(({ item, before }) => isSameSize(item.size, before.size));
  const isCarried = (moved: Entry) =>
    [...markers].some(([{ tag, plan }, { now, was }]) => {
      const item = was && former.find(was.plan, moved.item.id);
      if (!item || plan !== moved.drawing || now === "stayed") return false;
      const from = planToElevation(was.tag, former.centerOf({ drawing: was.plan, item }));
      const to = planToElevation(tag, room.centerOf(moved));
      return Math.hypot(to.x - from.x, to.y - from.y) < SAME_PLACE;
    });
  return movedItems({ ...front, edited }, room, former).filter(
    (moved) => moved.spot && !isCarried(moved),
  );
}

/** What was before a marker that is gone, or marks something else now, may hang on other walls, too. */
function leftByMarkers({ room, former, markers }: EditedRoom): SceneComponent[] {
  const stayed = [...markers.values()].map(({ now, was }) => now === "stayed" && was);
  const changed = former.ties.filter((tie) => !stayed.includes(tie));
  const items = [...new Set(changed.map(({ wall }) => wall))].flatMap(entriesIn);
  const onPlans = items.flatMap((entry) => former.equipment(entry)).filter(isOnPlan);
  return onPlans.flatMap(({ item }) => room.entriesOf(item.id).map((entry) => entry.item));
}

/** What comes onto a plan together hangs on a wall where all of it is there: a copied room stays whole. */
function arrivedItems(
  { room, former }: EditedRoom,
  put: readonly Entry[],
  orphans: readonly SceneComponent[],
): ArrivedItems {
  const edits = roomEdits(room.scene, former.scene);
  const isAtOneWall = ({ drawing, added }: DrawingEdit) => {
    const carriers = added.map((item) => room.carrierOf({ drawing, item }));
    return new Set(carriers.map((item) => nearestWall(room, { drawing, item }))).size < 2;
  };
  const hung = edits.filter(isAtOneWall).flatMap((edit) => edit.added);
  const added = edits.flatMap((edit) => edit.added);
  const edited = edits.flatMap((edit) => edit.edited.filter(isPlacedAnew));
  const placed = [...hung, ...put.map(({ item }) => item)];
  const items = [...orphans, ...added, ...edited.map(({ item }) => item)];
  return { items, placed: new Set(placed) };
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
