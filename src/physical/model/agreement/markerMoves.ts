import type { Point } from "../../../foundations/model/scene";
import { FURTHEST_OFF, followsWall, isAtFace } from "../walls/hangingPlaces";
import { type Entry, entriesIn, isOtherPlace, type Tie } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { belongsTo, isAtHome } from "../walls/wallOwners";
import { elevationToPlan, planToElevation, tagItemBearing } from "../wallTags/wallTagGeometry";
import type { EditedRoom, MarkerChange } from "./markerChanges";
import type { Truth } from "./placeFollowing";

/**
 * How a thing keeps up with the marker of its wall, by what the elevation says of it from now on:
 *
 *                 along the wall    out of it
 *   stays         as now seen       as now seen      it is where it was on the plan
 *   keepsToWall   as now seen       as before
 *   goesAlong     as before         as before
 */
type Way = "stays" | "keepsToWall" | "goesAlong";

interface Consequences {
  /** What is set into the wall */
  boxes: Way;
  /** All else that the marker ties to it */
  others: Way;
  /** The markers of the same wall on other plans, and in equal rooms */
  markers: "stay" | "follow";
}

/**
 * What nobody moved stays where it is. Only boxes go with the wall that they are set into, and what hangs on a
 * wall changes its face with the viewer: no further than `followsWall` says. Where all others go along, they
 * do so however far. So does what `isToldElsewhere` when the viewer changes sides.
 */
export const rule: Record<MarkerChange["now"], Consequences> = {
  new: { boxes: "stays", others: "stays", markers: "stay" },
  pasted: { boxes: "stays", others: "stays", markers: "stay" },
  again: { boxes: "stays", others: "stays", markers: "follow" },
  stayed: { boxes: "stays", others: "stays", markers: "stay" },
  widened: { boxes: "stays", others: "stays", markers: "follow" },
  moved: { boxes: "keepsToWall", others: "stays", markers: "follow" },
  turned: { boxes: "goesAlong", others: "stays", markers: "follow" },
  turnedOver: { boxes: "keepsToWall", others: "keepsToWall", markers: "follow" },
  turnedRound: { boxes: "goesAlong", others: "goesAlong", markers: "stay" },
  turnedAlone: { boxes: "keepsToWall", others: "keepsToWall", markers: "stay" },
  carrying: { boxes: "goesAlong", others: "goesAlong", markers: "stay" },
  amongRooms: { boxes: "goesAlong", others: "goesAlong", markers: "stay" },
};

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
  const { room, markers } = edited;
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
      return truthsOfPair(edited, { now, was, tie, onPlan, onWall: { drawing: tie.wall, item } });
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
}

function truthsOfPair(edited: EditedRoom, pair: MarkedPair): MarkerTruth[] {
  const { now, was, tie, onPlan, onWall } = pair;
  const { room } = edited;
  const [plan, elev] = [room.centerOf(onPlan), room.centerOf(onWall)];
  const seen = planToElevation(tie.tag, plan);
  const places: Record<Way, Point> = {
    stays: seen,
    keepsToWall: { x: seen.x, y: elev.y },
    goesAlong: elev,
  };
  const { boxes, others } = rule[now];
  const isTold = others === "keepsToWall" && isToldElsewhere(edited, pair);
  const own = room.isSetIntoWall(onWall) ? boxes : others;
  const usual = isTold ? "goesAlong" : own;
  const goal = elevationToPlan(tie.tag, places[usual]);
  const isNear =
    followsWall(onPlan.item, Math.hypot(goal.x - plan.x, goal.y - plan.y)) &&
    Math.abs(places[usual].x - seen.x) < MOST_ALONG;
  const isFollowing = isTold || (isOwnItem(edited, pair) && (others === "goesAlong" || isNear));
  const way = isFollowing ? usual : "stays";
  const truth = { spot: true, height: false };
  const onElevation = { ...onWall, ...truth, center: { ...elev, ...places[way] } };
  if (way === "stays") {
    // A wall that was marked from behind has turned to the wrong side what hangs on it.
    const turned = { ...onPlan.item, rotationDeg: tagItemBearing(tie.tag) };
    const isFound = others === "keepsToWall" && isAtFace(tie.tag, turned, FURTHEST_OFF);
    return [
      { ...onElevation, isOwnView: isAheadAlone(edited, tie) },
      { ...onPlan, ...truth, ...(isFound && { rotationDeg: turned.rotationDeg }) },
    ];
  }
  const turn = (onPlan.item.rotationDeg ?? 0) - tagItemBearing(was.tag);
  // On the other face of its wall, a thing looks to the same end of it.
  const rotationDeg =
    tagItemBearing(tie.tag) + (others === "keepsToWall" && !isTold ? -turn : turn);
  return [onElevation, { ...onPlan, ...truth, center: { ...plan, ...goal }, rotationDeg }];
}

/** Whether another plan tells where a thing is, and sees it as before, or the drawing of the wall does */
function isToldElsewhere({ room, markers }: EditedRoom, { now, onWall }: MarkedPair): boolean {
  const owner = room.twinsOf(onWall).find(({ item }) => !isPlanCopy(item.id));
  return owner ? markers.get(owner.tie)?.now === "stayed" : now === "turnedAlone";
}

/**
 * Whether an item keeps up with its marker, and isn't that of another one. Where a drawing is turned round, that
 * is what was made there.
 */
function isOwnItem({ former }: EditedRoom, { now, was, onPlan }: MarkedPair): boolean {
  const item = former.find(was.plan, onPlan.item.id) ?? onPlan.item;
  if (now === "turnedRound") return former.isPlacedByWall(item.id);
  const isCarried = now === "carrying" || now === "amongRooms";
  return isCarried ? belongsTo(former, was, item) : isAtHome(former, was, item);
}
