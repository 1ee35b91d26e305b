import type { Point, SceneComponent } from "../../../foundations/model/scene";
import { followsWall, isTurnedTo } from "../walls/hangingPlaces";
import { type Entry, entriesIn, isOtherPlace, type Tie } from "../walls/roomRecords";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import { belongsTo, isAtHome } from "../walls/wallOwners";
import { elevationToPlan, planToElevation, tagItemBearing } from "../wallTags/wallTagGeometry";
import type { EditedRoom, MarkerChange } from "./markerChanges";
import type { Truth } from "./placeFollowing";

/** Inches along its wall that a box may go with that: it is turned a little, but not to another wall. */
const MOST_ALONG = 2;

export interface MarkerTruth extends Truth {
  /** How the item is turned on the plan now */
  rotationDeg?: number;
}

/**
 * Where things stand after the markers of their walls were moved. Gives a list for each marker: what the one
 * in front says of an item holds.
 */
export function truthsOfMarkers(
  edited: EditedRoom,
  { isDragging }: { isDragging: boolean },
): MarkerTruth[][] {
  const { room, former, markers } = edited;
  const { view, activePlanDocumentId } = room.scene;
  const isInFront = ({ plan }: Tie) => view.active === "plan" && plan.id === activePlanDocumentId;
  const inOrder = [...room.ties.filter(isInFront), ...room.ties.filter((tie) => !isInFront(tie))];
  return inOrder.map((tie) => {
    const { now, was } = markers.get(tie) ?? {};
    if (!now || !was || now === "stayed" || now === "widened") return [];
    return entriesIn(tie.plan).flatMap((onPlan) => {
      const item = room.twinBy(tie, onPlan);
      // In which room a marker is, only the end of its way tells.
      const isUnderWay = isDragging && now === "amongRooms" && !isPlanCopy(onPlan.item.id);
      if (!item || isUnderWay) return [];
      const before = former.find(was.plan, onPlan.item.id) ?? onPlan.item;
      const onWall = { drawing: tie.wall, item };
      const isOwn = belongsTo(former, was, before);
      return truthsOfPair(edited, { now, was, tie, onPlan, onWall, before, isOwn });
    });
  });
}

/**
 * Whether a wall has gone on by this marker, and not by others yet: what it leaves in the room is where it was on other
 * plans. Equal rooms have it where their wall does.
 */
export function isAheadAlone({ room, markers }: EditedRoom, tie: Tie): boolean {
  const isCarried = markers.get(tie)?.now === "carrying";
  return isCarried && !room.ties.some((other) => isOtherPlace(tie, other));
}

interface MarkedPair extends Record<"tie" | "was", Tie>, Record<"onPlan" | "onWall", Entry> {
  now: MarkerChange["now"];
  /** The plan item before the edit */
  before: SceneComponent;
  /** Whether it was at this wall: a marker may see what is that of another one. */
  isOwn: boolean;
}

/**
 * What nobody moved stays where it is, and the elevation is measured anew. Only boxes stay in their wall, and what
 * hangs at the face that the circle has left goes to the other one. Where the marker takes all along, it is the
 * other way round: the elevation stays.
 */
function truthsOfPair(edited: EditedRoom, pair: MarkedPair): MarkerTruth[] {
  const { now, was, tie, onPlan, onWall, isOwn } = pair;
  const [plan, elev] = [edited.room.centerOf(onPlan), edited.room.centerOf(onWall)];
  const seen = planToElevation(tie.tag, plan);
  const [bearing, turn] = [tagItemBearing(tie.tag), turnOf(onPlan.item) - tagItemBearing(was.tag)];
  const truth = { spot: true, height: false };
  const isCarried = goesAlong(edited, pair);
  const place = isCarried ? elev : placeInWall(edited, pair);
  if (place) {
    const center = { ...plan, ...elevationToPlan(tie.tag, place) };
    // On the other face of its wall, a thing looks to the same end of it.
    const rotationDeg = bearing + (isOnOtherSide(now) && !isCarried ? -turn : turn);
    return [
      { ...onWall, ...truth, center: { ...elev, ...place } },
      { ...onPlan, ...truth, center, rotationDeg },
    ];
  }
  // What stands there already looks to the viewer, as it did before.
  const isBeforeViewer = seen.y > 0 && followsWall(onPlan.item, seen.y);
  const isTurned =
    isOwn && isOnOtherSide(now) && isBeforeViewer && isTurnedTo(was.tag, onPlan.item);
  return [
    { ...onWall, ...truth, center: { ...elev, ...seen }, isOwnView: isAheadAlone(edited, tie) },
    { ...onPlan, ...truth, ...(isTurned && { rotationDeg: bearing }) },
  ];
}

const turnOf = ({ rotationDeg = 0 }: SceneComponent) => rotationDeg;

export const isOnOtherSide = (now: MarkerChange["now"]) =>
  now === "turnedOver" || now === "putRight";

/** Where a thing is on its elevation that stays in its wall, or at that; nothing for all others */
function placeInWall(edited: EditedRoom, pair: MarkedPair): Point | undefined {
  const { room, former } = edited;
  const { now, was, tie, onPlan, onWall, before, isOwn } = pair;
  const [plan, elev] = [room.centerOf(onPlan), room.centerOf(onWall)];
  const seen = planToElevation(tie.tag, plan);
  const isLeftBehind = isOnOtherSide(now) && seen.y < 0;
  const isOfWall = room.isSetIntoWall(onWall) || isLeftBehind;
  if (!isOfWall || !isOwn || !isAtHome(former, was, before)) return undefined;
  const isTurned = !isOnOtherSide(now) && tagItemBearing(tie.tag) !== tagItemBearing(was.tag);
  const place = { x: isTurned ? elev.x : seen.x, y: elev.y };
  const { x, y } = elevationToPlan(tie.tag, place);
  const isNear =
    followsWall(onPlan.item, Math.hypot(x - plan.x, y - plan.y)) &&
    Math.abs(place.x - seen.x) < MOST_ALONG;
  return isNear ? place : undefined;
}

/** Whether its marker takes it along, or other drawings tell where it is: the elevation has it as before. */
function goesAlong({ room, markers }: EditedRoom, { now, onWall, isOwn }: MarkedPair): boolean {
  if (now === "carrying" || now === "amongRooms") return isOwn;
  if (!isOnOtherSide(now)) return false;
  if (now === "putRight" && !isElevationCopy(onWall.item.id)) return true;
  const owner = room.twinsOf(onWall).find(({ item }) => !isPlanCopy(item.id));
  return owner ? markers.get(owner.tie)?.now === "stayed" : now === "putRight";
}
