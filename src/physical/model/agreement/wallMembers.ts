import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type {
  ComponentKind,
  Id,
  PlanDocument,
  Point,
  SceneComponent,
  WallTag,
} from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { isShownOnPlan } from "../components/componentVisibility";
import { placePersonOnFloor } from "../components/personFigures";
import { distanceFromWall, heightInElevation } from "../walls/hangingPlaces";
import {
  adoptOriginal,
  elevationCopyId,
  isCopyOf,
  isPlanCopy,
  planCopyId,
  sharedFields,
} from "../walls/twinCopies";
import {
  elevationToPlan,
  isInsideWallTagView,
  planToElevation,
  tagItemBearing,
} from "../walls/wallTagGeometry";
import type { Truth } from "./followPlaces";
import type { Drawing, Entry, RoomRecords, Tie } from "./roomRecords";
import { bearingOnPlan } from "./turnedItems";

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

export function isBeforeWall({ tag, plan }: Tie, item: SceneComponent): boolean {
  const { placement } = item;
  return (
    placement.type === "absolute" &&
    isInsideWallTagView(tag, placement.pos) &&
    !plan.wallTags.some((other) => hangsOnOtherFace(item, placement.pos, { tag, other }))
  );
}

/** Inches by which the lines of both faces of a partition may cross, drawn by hand */
const CROSSED_LINES = 1;

/** A tag sees a little way into its wall. What is there may hang on the other face of a partition. */
function hangsOnOtherFace(
  { rotationDeg }: SceneComponent,
  point: Point,
  { tag, other }: Record<"tag" | "other", WallTag>,
): boolean {
  const [front, back] = [tagItemBearing(tag), tagItemBearing(other)];
  const [here, there] = [planToElevation(tag, point).y, planToElevation(other, point).y];
  // Two walls that look at each other across a corridor are as far apart as it is wide.
  const isPartition = facesAway(front, back) && here + there < CROSSED_LINES;
  if (!isPartition || here >= 0 || !isInsideWallTagView(other, point)) return false;
  // Inside the partition, a deep box may be nearer to the face that it doesn't open to.
  const isTurned = rotationDeg !== undefined && there < 0;
  return isTurned ? facesAway(rotationDeg, front) : here < there;
}

function facesAway(bearing: number, other: number): boolean {
  return Math.abs(normalizeAngle(bearing - other)) > 135;
}

/** Which of two records that meet has the right place */
export type Precedence = "plan" | "wall";

/** An item of the wall comes onto the plan of a tag. Gives what now holds for other drawings. */
export function joinPlan(
  room: RoomRecords,
  tie: Tie,
  elev: SceneComponent,
  precedence: Precedence,
): Truth[] {
  const { tag, plan, wall } = tie;
  const onWall = { drawing: wall, item: elev };
  if (!isTiedKind(elev) || room.twinBy(tie, onWall)) return [];
  const placed = room.placedPairs
    .filter(({ elevComponentId }) => elevComponentId === elev.id)
    .flatMap(({ planComponentId }) => room.find(plan, planComponentId) ?? []);
  const known = placed[0] ?? recordIn(room, plan, onWall);
  if (known) {
    const isMet = !placed.includes(known) || isBeforeWall(tie, known);
    return isMet ? tieTogether(room, tie, { plan: known, elev, precedence }) : [];
  }
  const center = room.centerOf(onWall);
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
  return [];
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
  precedence: Precedence,
): Truth[] {
  const onPlan = { drawing: tie.plan, item: plan };
  if (!isTiedKind(plan) || !isBeforeWall(tie, plan) || room.twinBy(tie, onPlan)) return [];
  // A copy made for one wall is no item of another.
  if (isPlanCopy(plan.id) && room.twinsOf(onPlan).length > 0) return [];
  const placed = room.placedPairs.find(({ planComponentId }) => planComponentId === plan.id);
  const known = placed
    ? room.find(tie.wall, placed.elevComponentId)
    : recordIn(room, tie.wall, onPlan);
  if (known) return tieTogether(room, tie, { plan, elev: known, precedence });
  if (placed) return [];

  const center = room.centerOf(onPlan);
  const elev: SceneComponent = {
    ...sharedFields(plan),
    id: elevationCopyId(plan.id, tie.wall.components),
    placement: { type: "absolute", pos: { ...planToElevation(tie.tag, center), z: center.z } },
  };
  const isInCorner = room.twinsOf(onPlan).length > 0;
  tie.wall.components.push(elev);
  link(tie.tag, elev.id, plan.id);
  const onWall = { drawing: tie.wall, item: elev };
  // In a corner, the first wall has hung it flat; the second one shows it as it stands.
  if (isInCorner) return [{ ...onWall, spot: false, height: false }];
  const z = heightInElevation(elev, center.z);
  return [hangOnWall(tie, { plan, onWall, center: { ...center, z } })];
}

/** What is new to a wall hangs on it, or in it, where the plan has it, and turns to it there. */
export function hangOnWall(
  { tag }: Tie,
  { plan, onWall, center }: { plan: SceneComponent; onWall: Entry; center: { z: number } },
): Truth {
  if (plan.placement.type !== "absolute") return { ...onWall, spot: true, height: true };
  const { x, y } = planToElevation(tag, plan.placement.pos);
  setPlanRotation(plan, tagItemBearing(tag));
  const place = { x, y: distanceFromWall(onWall.item, y), z: center.z };
  return { ...onWall, spot: true, height: true, center: place };
}

// ── Records that are there already ───────────────────────────────────────────

/** The thing as a drawing has it, although the tag in question doesn't know */
function recordIn(room: RoomRecords, drawing: Drawing, entry: Entry): SceneComponent | undefined {
  const known = room.thing(entry);
  const untied = known.flatMap((one) => room.untiedTwinsOf(one)).flatMap((one) => room.thing(one));
  return [...known, ...untied].find((other) => other.drawing === drawing)?.item;
}

interface MeetingPair {
  plan: SceneComponent;
  elev: SceneComponent;
  precedence: Precedence;
}

function tieTogether(
  room: RoomRecords,
  tie: Tie,
  { plan, elev, precedence }: MeetingPair,
): Truth[] {
  const onPlan = { drawing: tie.plan, item: plan };
  const onWall = { drawing: tie.wall, item: elev };
  const [planTwins, wallTwins] = [room.twinsOf(onPlan), room.twinsOf(onWall)];
  const adopt = (copies: Entry[], original: SceneComponent) => {
    for (const { item } of copies) adoptOriginal(item, original);
  };
  if (isCopyOf(plan.id, elev.id) || wallTwins.length > 0) adopt(room.thing(onPlan), elev);
  else if (isCopyOf(elev.id, plan.id)) adopt(room.thing(onWall), plan);
  // Each drawing goes on to show what it showed.
  else elev.showOnPlan = isShownOnPlan(plan);
  link(tie.tag, elev.id, plan.id);
  if (planTwins.length > 0) {
    const known = wallTwins.length > 0 ? onWall : onPlan;
    return [{ ...known, spot: true, height: true }];
  }
  if (precedence === "plan") {
    return [hangOnWall(tie, { plan, onWall, center: room.centerOf(onWall) })];
  }
  setPlanRotation(plan, bearingOnPlan(tie.tag, elev));
  return [{ ...onWall, spot: true, height: true }];
}

export function link(tag: WallTag, elevComponentId: Id, planComponentId: Id): void {
  // Links whose items are gone would stand in the way.
  const others = tag.componentLinks?.filter(
    (other) =>
      other.elevComponentId !== elevComponentId && other.planComponentId !== planComponentId,
  );
  tag.componentLinks = [...(others ?? []), { elevComponentId, planComponentId }];
}
