import type {
  ComponentKind,
  Id,
  PlanDocument,
  SceneComponent,
  WallTag,
} from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { isProductName } from "../components/componentLabel";
import {
  isShownOnElevation,
  isShownOnPlan,
  isShownOnSection,
} from "../components/componentVisibility";
import { placePersonOnFloor } from "../components/personFigures";
import { equalOnPlan, isSameAtWall, type Pair } from "../walls/equalItems";
import {
  distanceFromWall,
  hangsOnWalls,
  heightInElevation,
  isAtFace,
  isOnLine,
  isTurnedTo,
  looksIntoWall,
  NEAR_WALL,
} from "../walls/hangingPlaces";
import {
  type Drawing,
  type Entry,
  isOtherPlace,
  type RoomRecords,
  type Tie,
} from "../walls/roomRecords";
import {
  adoptOriginal,
  elevationCopyId,
  isCopyOf,
  isPlanCopy,
  planCopyId,
  sharedFields,
} from "../walls/twinCopies";
import { isBeforeWall } from "../walls/wallOwners";
import {
  bearingOnPlan,
  elevationToPlan,
  facesAway,
  isInsideWallTagView,
  planToElevation,
  tagItemBearing,
} from "../wallTags/wallTagGeometry";
import { link } from "../wallTags/wallTags";
import type { Truth } from "./placeFollowing";
import { isSquareTo } from "./turnedItems";

/**
 * A wall tag shows the items of its elevation on the plan, and those that stand before its wall in
 * the elevation:
 *
 *   elevation            tag              plan
 *   display D  ◀── componentLinks ──▶  plan-from-D   made for D
 *   elev-from-P  ◀──────────────────▶  panel P       in front of the wall
 */

const untiedKinds: readonly ComponentKind[] = ["rackItem", "ceiling", "annotation"];

/** Racks stand in both drawings; what is mounted in them shows in the elevation only. */
function isTiedKind({ kind }: SceneComponent): boolean {
  return !untiedKinds.includes(kind);
}

/** How things come to a drawing */
export interface Arrival {
  /** Which of two records that meet has the right place */
  precedence: "plan" | "wall";
  /**
   * Whether a plan item was put there for this wall, by hand or with a new marker: then it is turned to it, and
   * hangs on it if it was moved there, or stands on its line. All else is shown as it stands.
   */
  hangs(item: SceneComponent): boolean;
  /** Whether an item of the wall was just put there: then it has left its former place on the plan. */
  isPlaced(item: SceneComponent): boolean;
}

/** An item of the wall comes onto the plan of a tag. Gives what now holds for other drawings. */
export function joinPlan(
  room: RoomRecords,
  tie: Tie,
  elev: SceneComponent,
  arrival: Arrival,
): Truth[] {
  const { tag, plan, wall } = tie;
  const onWall = { drawing: wall, item: elev };
  if (!isTiedKind(elev) || room.twinBy(tie, onWall)) return [];
  const rooms = room.ties.filter((other) => isOtherPlace(tie, other));
  const isOfOther = (item: SceneComponent) =>
    rooms.some((other) => room.twinBy(other, { drawing: plan, item }));
  const records = recordsIn(room, plan, onWall).filter((item) => !isOfOther(item));
  // An equal room that is seen from its back keeps what was drawn there.
  const looksAwayBehind = (item: SceneComponent) =>
    facesAway(item.rotationDeg ?? 0, tagItemBearing(tag)) &&
    planToElevation(tag, room.centerOf({ drawing: plan, item })).y < 0;
  if (rooms.length > 0 && records.some(looksAwayBehind)) return [];
  const known = records.find((item) => isBeforeWall(tie, item)) ?? records[0];
  const isPlaced = room.placedPairs.some(
    (pair) => pair.elevComponentId === elev.id && pair.planComponentId === known?.id,
  );
  if (known) {
    const isSeen = isBeforeWall(tie, known);
    const isMeant =
      isSeen ||
      (rooms.length === 0 && (!isPlaced || isInFront(tag, known))) ||
      (arrival.precedence === "wall" && isSameAtWall(room, tie, { plan: known, elev }));
    const pair = { plan: known, elev, ...arrival };
    if (isMeant && arrival.isPlaced(elev)) {
      return tieTogether(room, tie, { ...pair, precedence: "wall" });
    }
    // What the plan itself has stays there, unless other rooms have it where the wall does.
    const stays = rooms.length === 0 && !(isSeen && (isPlaced || isPlanCopy(known.id)));
    const hold = { precedence: "plan", hangs: () => false } as const;
    if (isMeant) return tieTogether(room, tie, { ...pair, ...(stays && hold) });
    if (isPlaced) return [];
  }
  const isLoose = (item: SceneComponent) => room.twinsOf({ drawing: plan, item }).length === 0;
  // What is put onto a wall that was marked before is one more thing.
  const equal =
    arrival.precedence === "wall" && equalOnPlan(room, tie, elev, plan.components.filter(isLoose));
  if (equal) return tieTogether(room, tie, { plan: equal, elev, ...arrival });
  return [{ ...copyOntoPlan(room, tie, elev), spot: false, height: false }];
}

/** Whether it stands before the stretch of wall that a marker marks, however far out */
function isInFront(tag: WallTag, { placement }: SceneComponent): boolean {
  return (
    placement.type === "absolute" &&
    isInsideWallTagView({ ...tag, depth: Number.POSITIVE_INFINITY }, placement.pos)
  );
}

function copyOntoPlan(room: RoomRecords, { tag, plan, wall }: Tie, elev: SceneComponent): Entry {
  const center = room.centerOf({ drawing: wall, item: elev });
  const id = planCopyId(elev.id, plan.components);
  const copy: SceneComponent = {
    ...takeWaitingCopy(plan, id),
    ...sharedFields(elev),
    id,
    placement: { type: "absolute", pos: { ...elevationToPlan(tag, center), z: center.z } },
  };
  setPlanRotation(copy, bearingOnPlan(tag, elev));
  placePersonOnFloor(copy);
  plan.components.push(copy);
  link(tag, elev.id, copy.id);
  return { drawing: plan, item: copy };
}

/**
 * While an older version of an elevation was open, files of before kept the copies of newer items
 * aside, with their labels and text sizes.
 */
function takeWaitingCopy({ waitingComponents = [] }: PlanDocument, id: Id) {
  const at = waitingComponents.findIndex(({ component }) => component.id === id);
  return at < 0 ? undefined : waitingComponents.splice(at, 1)[0]?.component;
}

/** An item that stands before the wall of a tag comes into its elevation. */
export function joinWall(
  room: RoomRecords,
  tie: Tie,
  plan: SceneComponent,
  arrival: Arrival,
): Truth[] {
  const { tag, wall } = tie;
  const onPlan = { drawing: tie.plan, item: plan };
  if (!isTiedKind(plan) || !isBeforeWall(tie, plan) || room.twinBy(tie, onPlan)) return [];
  const center = room.centerOf(onPlan);
  const isInCorner = room.twinsOf(onPlan).length > 0;
  // A copy made for one wall is no item of another.
  if (isPlanCopy(plan.id) && isInCorner) return [];
  // Equal rooms have in common what hangs at their wall, and each has its own of it.
  const rooms = room.ties.filter((other) => isOtherPlace(tie, other));
  if (rooms.length > 0 && hangsOnWalls(plan) && !isAtFace(tag, plan, NEAR_WALL)) return [];
  if (rooms.some((other) => room.twinBy(other, onPlan))) return [];
  const isKnown = (item: SceneComponent) => room.twinBy(tie, { drawing: wall, item });
  const isEqual = (elev: SceneComponent) =>
    arrival.precedence === "wall" && !isKnown(elev) && isSameAtWall(room, tie, { plan, elev });
  const known = recordsIn(room, wall, onPlan)[0] ?? wall.components.find(isEqual);
  if (known) return isKnown(known) ? [] : tieTogether(room, tie, { plan, elev: known, ...arrival });
  // The user has put it onto another wall.
  if (room.placedPairs.some(({ planComponentId }) => planComponentId === plan.id)) return [];

  const elev: SceneComponent = {
    ...sharedFields(plan),
    id: elevationCopyId(plan.id, wall.components),
    placement: { type: "absolute", pos: { ...planToElevation(tag, center), z: center.z } },
  };
  wall.components.push(elev);
  link(tag, elev.id, plan.id);
  const onWall = { drawing: wall, item: elev };
  // In a corner, the first wall has hung it flat; the second one shows it as it stands.
  if (isInCorner) return [{ ...onWall, spot: false, height: false }];
  const z = heightInElevation(elev, center.z);
  const isPlaced = arrival.isPlaced(plan);
  // A new marker moves nothing that isn't on its line, and only turns what nobody has turned.
  const isHung =
    plan.rotationDeg === undefined || isTurnedTo(tag, plan) || looksIntoWall(tag, plan);
  if (arrival.hangs(plan) && (isPlaced || isHung)) {
    const stays = !isPlaced && !isOnLine(tag, plan);
    return [hangOnWall(tie, { plan, onWall, center: { ...center, z }, stays })];
  }
  return [{ ...onWall, spot: false, height: true, center: { ...center, z } }];
}

interface Hanging {
  plan: SceneComponent;
  onWall: Entry;
  center: { z: number };
  /** It only turns to the wall: nobody has put it there. */
  stays?: boolean;
}

/**
 * What is new to a wall hangs on it, or in it, where the plan has it, and turns to it there. What
 * the user has turned to an angle of its own, as for a curved desk, stands as he left it.
 */
export function hangOnWall({ tag }: Tie, { plan, onWall, center, stays }: Hanging): Truth {
  const truth = { ...onWall, spot: true, height: true };
  if (plan.placement.type !== "absolute") return truth;
  const { x, y } = planToElevation(tag, plan.placement.pos);
  const bearing = tagItemBearing(tag);
  const isSquare = [0, bearing].some((one) => isSquareTo(plan.rotationDeg ?? 0, one));
  if (!isSquare) return { ...truth, center: { x, y, z: center.z } };
  setPlanRotation(plan, bearing);
  return { ...truth, center: { x, y: stays ? y : distanceFromWall(plan, y), z: center.z } };
}

// ── Records that are there already ───────────────────────────────────────────

/** The thing as a drawing has it, although the tag in question doesn't know */
function recordsIn(room: RoomRecords, drawing: Drawing, entry: Entry): SceneComponent[] {
  return room.everywhere(entry).flatMap((one) => (one.drawing === drawing ? one.item : []));
}

interface MeetingPair extends Pair, Pick<Arrival, "precedence" | "hangs"> {}

function tieTogether(
  room: RoomRecords,
  tie: Tie,
  { plan, elev, precedence, hangs }: MeetingPair,
): Truth[] {
  const onPlan = { drawing: tie.plan, item: plan };
  const onWall = { drawing: tie.wall, item: elev };
  const [planTwins, wallTwins] = [room.twinsOf(onPlan), room.twinsOf(onWall)];
  const isCopy = isCopyOf(plan.id, elev.id);
  if (isCopy || wallTwins.length > 0) {
    for (const { item } of room.thing(onPlan)) {
      const { label } = item;
      // What nobody has named in an equal room goes by the name that the wall has for it.
      const hasOwnName = !isCopy && !!label && !isProductName(item, label, "");
      adoptOriginal(item, elev, { hasOwnName });
    }
  } else showAsBefore(room, onPlan, elev);
  link(tie.tag, elev.id, plan.id);
  if (planTwins.length > 0) {
    // What hangs on another wall of its plan goes by that. One plan may be ahead of the others.
    if (wallTwins.length > 0 && planTwins.some((twin) => isAtFace(twin.tie.tag, plan))) return [];
    const known = wallTwins.length > 0 ? onWall : onPlan;
    return [{ ...known, spot: true, height: true }];
  }
  if (precedence === "plan" && !hangs(plan)) {
    const there = room.centerOf(onWall);
    const center = { ...there, ...planToElevation(tie.tag, room.centerOf(onPlan)) };
    return [
      { ...onPlan, spot: true, height: false },
      { ...onWall, spot: true, height: true, center },
    ];
  }
  if (precedence === "plan") {
    return [hangOnWall(tie, { plan, onWall, center: room.centerOf(onWall) })];
  }
  setPlanRotation(plan, bearingOnPlan(tie.tag, elev));
  return [{ ...onWall, spot: true, height: true }];
}

/**
 * Records that the user has made one by one agree from now on: each drawing goes on to show what it
 * showed.
 */
export function showAsBefore(room: RoomRecords, onPlan: Entry, elev: SceneComponent): void {
  elev.showOnPlan = isShownOnPlan(onPlan.item);
  for (const { item } of room.thing(onPlan)) {
    item.showOnElevation = isShownOnElevation(elev);
    item.showOnSection = isShownOnSection(elev);
  }
}
