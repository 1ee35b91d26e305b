import type {
  ComponentKind,
  Id,
  PlanDocument,
  SceneComponent,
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
  followsWall,
  heightInElevation,
  isAtFace,
  isOnLine,
  isTurnedTo,
  looksIntoWall,
} from "../walls/hangingPlaces";
import { facesAway, hangsBehind, isBeyondWall, isPutAtOtherFace } from "../walls/partitionFaces";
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
  isElevationCopy,
  isPlanCopy,
  planCopyId,
  sharedFields,
  sourceIdsOf,
} from "../walls/twinCopies";
import { isBeforeWall, isOfNextRoom, nearestWall } from "../walls/wallOwners";
import {
  bearingOnPlan,
  elevationToPlan,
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
  const { plan, wall } = tie;
  const onWall = { drawing: wall, item: elev };
  if (!isTiedKind(elev) || room.twinBy(tie, onWall)) return [];
  const rooms = room.ties.filter((other) => isOtherPlace(tie, other));
  // What another room has of this wall is none of this one, nor what one has of another wall elsewhere.
  const isFree = (item: SceneComponent) => {
    const entry = { drawing: plan, item };
    if (rooms.some((other) => room.twinBy(other, entry))) return false;
    const isLoose = rooms.length === 0 || room.twinsOf(entry).length === 0;
    return isLoose || isSameAtWall(room, tie, { plan: item, elev });
  };
  const placed = room.placedPairs
    .filter(({ elevComponentId }) => elevComponentId === elev.id)
    .flatMap(({ planComponentId }) => room.find(plan, planComponentId) ?? [])
    .filter(isFree);
  const records = recordsIn(room, plan, onWall).filter(isFree);
  // An equal room that is seen from its back keeps what was drawn there.
  const looksAway = (item: SceneComponent) =>
    facesAway(item.rotationDeg ?? 0, tagItemBearing(tie.tag));
  if (rooms.length > 0 && records.some(looksAway)) return [];
  const known = placed[0] ?? records.find((item) => isBeforeWall(tie, item)) ?? records[0];
  const isBefore = known !== undefined && isBeforeWall(tie, known);
  const isHere =
    isBefore ||
    (known && arrival.precedence === "wall" && isSameAtWall(room, tie, { plan: known, elev }));
  // Another plan may be ahead: what hangs on another wall of this one comes here with that.
  const isLate =
    room.twinsOf(onWall).length > 0 &&
    known !== undefined &&
    room.twinsOf({ drawing: plan, item: known }).some((twin) => isAtFace(twin.tie.tag, known));
  if (!isHere && isLate) return [];
  if (known && (isHere || (rooms.length === 0 && !placed[0]))) {
    const pair = { plan: known, elev, ...arrival };
    if (arrival.isPlaced(elev)) return tieTogether(room, tie, { ...pair, precedence: "wall" });
    // What the plan itself has stays there, unless other rooms have it where the wall does.
    const isOwn = !placed[0] && (!isBefore || !isPlanCopy(known.id));
    const stays = isOwn && rooms.length === 0;
    const hold = { precedence: "plan", hangs: () => false } as const;
    return tieTogether(room, tie, { ...pair, ...(stays && hold) });
  }
  // Of equal rooms, the first one has what the user has put elsewhere.
  const isFirst = !rooms.some((other) => room.ties.indexOf(other) < room.ties.indexOf(tie));
  if (placed[0] && isFirst) return [];
  const isLoose = (item: SceneComponent) => room.twinsOf({ drawing: plan, item }).length === 0;
  // What is put onto a wall that was marked before is one more thing.
  const equal =
    arrival.precedence === "wall" && equalOnPlan(room, tie, elev, plan.components.filter(isLoose));
  if (equal) return tieTogether(room, tie, { plan: equal, elev, ...arrival });

  // It stands where it should, and maybe before another wall.
  return [{ ...copyOntoPlan(room, tie, elev), spot: false, height: false }];
}

function copyOntoPlan(room: RoomRecords, { tag, plan, wall }: Tie, elev: SceneComponent): Entry {
  const center = room.centerOf({ drawing: wall, item: elev });
  const id = formerIdOnPlan(room, elev) ?? planCopyId(elev.id, plan.components);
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
  const onPlan = { drawing: tie.plan, item: plan };
  if (!isTiedKind(plan) || !isBeforeWall(tie, plan) || room.twinBy(tie, onPlan)) return [];
  // What was just put there, the nearest wall turns to itself.
  const isPut = arrival.isPlaced(plan) && nearestWall(room, onPlan) === tie;
  const isOfOther = room.twinsOf(onPlan).some((twin) => isTurnedTo(twin.tie.tag, plan));
  if (!isPut && hangsBehind(tie.tag, plan, isOfOther)) return [];
  // A copy made for one wall is no item of another.
  if (isPlanCopy(plan.id) && room.twinsOf(onPlan).length > 0) return [];
  if (!isPut && isOfNextRoom(room, tie, plan)) return [];
  // Nor is what this wall has in an equal room.
  if (room.ties.some((other) => isOtherPlace(tie, other) && room.twinBy(other, onPlan))) return [];
  const placed = room.placedPairs.find(({ planComponentId }) => planComponentId === plan.id);
  const isKnown = (item: SceneComponent) => room.twinBy(tie, { drawing: tie.wall, item });
  const known = placed
    ? room.find(tie.wall, placed.elevComponentId)
    : (recordsIn(room, tie.wall, onPlan)[0] ??
      tie.wall.components.find(
        (elev) => isSameAtWall(room, tie, { plan, elev }) && !isKnown(elev),
      ));
  // An equal room that has lost its marker keeps its own of it.
  if (known && isKnown(known)) return [];
  if (known) return tieTogether(room, tie, { plan, elev: known, ...arrival });
  if (placed) return [];

  const center = room.centerOf(onPlan);
  const elev: SceneComponent = {
    ...sharedFields(plan),
    id: formerIdOnWall(room, tie, plan) ?? elevationCopyId(plan.id, tie.wall.components),
    placement: { type: "absolute", pos: { ...planToElevation(tie.tag, center), z: center.z } },
  };
  const isInCorner = room.twinsOf(onPlan).length > 0;
  tie.wall.components.push(elev);
  link(tie.tag, elev.id, plan.id);
  const onWall = { drawing: tie.wall, item: elev };
  // In a corner, the first wall has hung it flat; the second one shows it as it stands.
  if (isInCorner) return [{ ...onWall, spot: false, height: false }];
  const z = heightInElevation(elev, center.z);
  const isPlaced =
    arrival.isPlaced(plan) &&
    !tie.plan.wallTags.some((other) => isPutAtOtherFace(center, { tag: tie.tag, other }));
  // A new marker moves nothing that isn't on its line, and only turns what nobody has turned.
  const isLoose = plan.rotationDeg === undefined && !isBeyondWall(tie.tag, plan);
  const isHung = isTurnedTo(tie.tag, plan) || looksIntoWall(tie.tag, plan);
  const hangs = isPlaced || isLoose || isHung;
  if (arrival.hangs(plan) && hangs) {
    const stays = !isPlaced && !isOnLine(tie.tag, plan);
    return [hangOnWall(tie, { plan, onWall, center: { ...center, z }, stays })];
  }
  return [{ ...onWall, spot: false, height: true, center: { ...center, z } }];
}

/**
 * What was deleted may come back with an older version of the plan. Those of the wall have it, too: under
 * the id that it has there, it is one thing once they come back.
 */
function formerIdOnWall(room: RoomRecords, { tag }: Tie, plan: SceneComponent): Id | undefined {
  const links = tag.componentLinks?.filter(({ planComponentId }) => planComponentId === plan.id);
  return links
    ?.map(({ elevComponentId }) => elevComponentId)
    .find((id) => room.entriesOf(id).length === 0);
}

/** The same for what was first on the plan, and comes back with an older version of the wall */
function formerIdOnPlan(room: RoomRecords, elev: SceneComponent): Id | undefined {
  const [original] = isElevationCopy(elev.id) ? sourceIdsOf(elev.id) : [];
  return original && room.entriesOf(original).length === 0 ? original : undefined;
}

interface Hanging {
  plan: SceneComponent;
  onWall: Entry;
  center: { z: number };
  /** The wall that it comes from */
  from?: Tie;
  /** It only turns to the wall: nobody has put it there. */
  stays?: boolean;
  /** It stands there as it is: who has moved it had another place in mind. */
  isPassing?: boolean;
}

/**
 * What is new to a wall hangs on it, or in it, where the plan has it, and turns to it there. What
 * the user has turned to an angle of its own, as for a curved desk, stands as he left it.
 */
export function hangOnWall({ tag }: Tie, hanging: Hanging): Truth {
  const { plan, onWall, center, from, stays, isPassing } = hanging;
  if (plan.placement.type !== "absolute") return { ...onWall, spot: true, height: true };
  const { x, y } = planToElevation(tag, plan.placement.pos);
  const walls = [0, tagItemBearing(tag), from ? tagItemBearing(from.tag) : 0];
  if (isPassing || !walls.some((bearing) => isSquareTo(plan.rotationDeg ?? 0, bearing))) {
    return { ...onWall, spot: true, height: true, center: { x, y, z: center.z } };
  }
  setPlanRotation(plan, tagItemBearing(tag));
  const place = { x, y: stays ? y : distanceFromWall(onWall.item, y), z: center.z };
  return { ...onWall, spot: true, height: true, center: place };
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
    const [there, { x, y }] = [
      room.centerOf(onWall),
      planToElevation(tie.tag, room.centerOf(onPlan)),
    ];
    // A box goes with the wall that it is set into, also when that is drawn again a little further out.
    const isInWall = room.isSetIntoWall(onWall) && followsWall(elev, y - there.y);
    const center = { ...there, x, ...(!isInWall && { y }) };
    const onPage = { ...room.centerOf(onPlan), ...elevationToPlan(tie.tag, center) };
    return [
      { ...onPlan, spot: true, height: false, center: onPage },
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
