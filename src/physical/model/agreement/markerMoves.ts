import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Point, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { followsWall } from "../walls/hangingPlaces";
import { isPlanCopy } from "../walls/twinCopies";
import { elevationToPlan, planToElevation, tagItemBearing } from "../walls/wallTagGeometry";
import { isLinkedByTag } from "../walls/wallTags";
import type { Truth } from "./followPlaces";
import type { EditedRoom, MarkerChange } from "./markerChanges";
import { type Entry, entriesIn, type Tie } from "./roomRecords";
import { isBeforeWall } from "./wallMembers";

/**
 * How a thing keeps up with the marker of its wall, by what the elevation says of it from now on:
 *
 *                 along the wall    out of it
 *   stays         as now seen       as now seen      it is where it was on the plan
 *   keepsToWall   as now seen       as before
 *   goesAlong     as before         as before
 */
type Way = "stays" | "keepsToWall" | "goesAlong";

/**
 * What nobody moved stays where it is. Only boxes go with the wall that they are set into, and what hangs on a
 * wall changes its face with the viewer: no further than `followsWall` says. Where all goes along, it does so
 * however far.
 */
const rule: Record<MarkerChange["now"], Record<"boxes" | "others", Way>> = {
  new: { boxes: "stays", others: "stays" },
  again: { boxes: "stays", others: "stays" },
  stayed: { boxes: "stays", others: "stays" },
  widened: { boxes: "stays", others: "stays" },
  moved: { boxes: "keepsToWall", others: "stays" },
  turned: { boxes: "goesAlong", others: "stays" },
  turnedOver: { boxes: "keepsToWall", others: "keepsToWall" },
  turnedRound: { boxes: "goesAlong", others: "goesAlong" },
  carrying: { boxes: "goesAlong", others: "goesAlong" },
  amongRooms: { boxes: "goesAlong", others: "goesAlong" },
};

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
  const usual = room.isSetIntoWall(onWall) ? boxes : others;
  const goal = elevationToPlan(tie.tag, places[usual]);
  const isFollowing =
    others === "goesAlong"
      ? isOfMarker(edited, was, onPlan.item)
      : followsWall(onPlan.item, Math.hypot(goal.x - plan.x, goal.y - plan.y));
  const way = isFollowing ? usual : "stays";
  const truth = { spot: true, height: false };
  const onElevation = { ...onWall, ...truth, center: { ...elev, ...places[way] } };
  if (way === "stays") return [onElevation, { ...onPlan, ...truth }];
  const turn = tagItemBearing(tie.tag) - tagItemBearing(was.tag);
  const rotationDeg = (onPlan.item.rotationDeg ?? 0) + turn;
  return [onElevation, { ...onPlan, ...truth, center: { ...plan, ...goal }, rotationDeg }];
}

/** Whether a marker that takes its items along takes this one, too */
function isOfMarker({ former }: EditedRoom, was: Tie, { id }: SceneComponent): boolean {
  const item = former.find(was.plan, id);
  return (
    isPlanCopy(id) ||
    (item !== undefined &&
      isOwnItem(was, item) &&
      isBeforeWall(was, former.carrierOf({ drawing: was.plan, item })))
  );
}

/** Where one wall was marked over another, or copied, what both show goes with the first. */
function isOwnItem({ plan, tag }: Tie, { id }: SceneComponent): boolean {
  const isAlike = (other: WallTag) =>
    Math.abs(normalizeAngle(tagItemBearing(other) - tagItemBearing(tag))) <= 45;
  const first = plan.wallTags.find((other) => isLinkedByTag(other, id) && isAlike(other));
  return !first || first.wallElevationId === tag.wallElevationId;
}
