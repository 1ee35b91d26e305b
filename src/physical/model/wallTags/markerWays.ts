import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { WallTag } from "../../../foundations/model/scene";
import type { WallTagPatch } from "./wallTagEdits";
import {
  bubbleBehindWall,
  elevationToPlan,
  facesAway,
  minTagWidth,
  planToElevation,
  tagBubbleSide,
  tagViewMargin,
} from "./wallTagGeometry";

/** What makes another marker of a wall go the same way as one that was moved, turned or made longer */
export function moveAlike(
  other: WallTag,
  { tag, former: from }: { tag: WallTag; former: WallTag },
): WallTagPatch {
  const { bearingDeg, viewRotationDeg = 0, width } = other;
  // A line that is drawn anew may begin at its other end.
  const isBackwards = tag.id !== from.id && facesAway(tag.bearingDeg, from.bearingDeg);
  const former = isBackwards ? { ...from, bearingDeg: from.bearingDeg + 180 } : from;
  const turn = normalizeAngle(tag.bearingDeg - former.bearingDeg);
  const viewTurn = (tag.viewRotationDeg ?? 0) - (former.viewRotationDeg ?? 0);
  const changesSide = tagBubbleSide(tag) !== tagBubbleSide(former);
  // Who marks one wall on two plans by hand doesn't meet its ends to the hair.
  const isSameLength = Math.abs(other.width - former.width) <= tagViewMargin;
  return {
    center: elevationToPlan(other, planToElevation(former, tag.center)),
    ...(turn !== 0 && { bearingDeg: bearingDeg + turn }),
    ...(viewTurn !== 0 && { viewRotationDeg: viewRotationDeg + viewTurn }),
    ...(changesSide && { bubbleOffset: bubbleBehindWall(other) }),
    // Another tag may have taken the place of the one that was there.
    ...(tag.id === former.id &&
      isSameLength && {
        width: Math.max(minTagWidth, width + tag.width - former.width),
      }),
  };
}
