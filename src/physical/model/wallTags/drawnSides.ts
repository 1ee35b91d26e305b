import { followsWall } from "../walls/hangingPlaces";
import { entriesIn, type RoomRecords, type Tie } from "../walls/roomRecords";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import { isAtHome } from "../walls/wallOwners";
import { facesAway, tagItemBearing } from "./wallTagGeometry";

/**
 * What a marker means that looks at its wall from the other side now: that the wall is drawn from there, or that it
 * was the marker that stood on the wrong side.
 */
export function changeOfSide(
  was: Tie,
  former: RoomRecords,
  isAlone: boolean,
): "turnedOver" | "turnedRound" | "turnedAlone" {
  if (isSeenAlike(was, former)) return "turnedOver";
  if (isAlone && !tellsSide(was, former)) return "turnedAlone";
  return isDrawnOnWall(was, former) ? "turnedRound" : "turnedOver";
}

/** Whether another plan has the wall, and sees it from the same side: what hangs there stays on both. */
function isSeenAlike({ plan, wall, tag }: Tie, former: RoomRecords): boolean {
  return former.ties.some(
    (other) =>
      other.wall === wall &&
      other.plan !== plan &&
      !facesAway(tagItemBearing(tag), tagItemBearing(other.tag)),
  );
}

/** Of several plans with a wall, the first one that has put something there tells from which side it is drawn. */
function tellsSide({ plan, wall }: Tie, former: RoomRecords): boolean {
  const ties = former.ties.filter((tie) => tie.wall === wall);
  const hasOwnItems = (tie: Tie) =>
    entriesIn(tie.plan).some(
      (one) =>
        !isPlanCopy(one.item.id) && former.twinBy(tie, one) && isAtHome(former, tie, one.item),
    );
  return ties.every((tie) => tie.plan === plan) || ties.find(hasOwnItems)?.plan === plan;
}

/** Whether all that hangs on a wall was put there on its elevation, and nothing stands out in the room */
function isDrawnOnWall({ wall: drawing }: Tie, former: RoomRecords): boolean {
  return drawing.components.every((item) => {
    const twins = former.twinsOf({ drawing, item });
    const onPlans = twins.flatMap((twin) => former.withHanging(twin));
    const isOfPlan =
      isElevationCopy(item.id) || onPlans.some((one) => !former.isPlacedByWall(one.item.id));
    const left = twins.filter((twin) => !isAtHome(former, twin.tie, twin.item));
    const isInRoom = left.some((twin) => !isPlanCopy(twin.item.id));
    const isNear = followsWall(item, 2 * former.centerOf({ drawing, item }).y);
    return twins.length === 0 || (!isOfPlan && !isInRoom && (isNear || left.length > 0));
  });
}
