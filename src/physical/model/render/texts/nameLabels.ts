import { type Box, boxCentre, clampPointToBox } from "../../../../foundations/model/geometry/boxes";
import type { LabelSpot, WaitingLabel } from "./labelPlacement";
import type { LabelSize, LabelSpec } from "./viewLabels";

/** The name of a component, or of its receptacle, that goes wherever there is room */
export function waitingName(spec: LabelSpec, box: Box): WaitingLabel {
  return { spec, box, spots: (size, away) => labelCandidates(box, size, away) };
}

const LABEL_GAP = 1.75;

/** The sides of a box on which its name may stand, the best first: 1 is to the right and above. */
const sides = [
  [0, 1],
  [1, 0],
  [-1, 0],
  [0, -1],
  [1, 1],
  [-1, 1],
  [1, -1],
  [-1, -1],
] as const;
const besideSides = [1, -1].flatMap((end) =>
  [1, -1].flatMap(
    (half) =>
      [
        [half / 2, end],
        [end, half / 2],
      ] as const,
  ),
);

/**
 * The places round a box. At a corner, and farther away, a leader tells what the name belongs to:
 *
 *    6      1      5
 *      ┌─────────┐
 *    3 │         │ 2
 *      └─────────┘
 *    8      4      7
 */
function labelCandidates(box: Box, { w, h }: LabelSize, away: number): LabelSpot[] {
  const { u, v } = boxCentre(box);
  const reachU = (box.w + w) / 2 + LABEL_GAP + away;
  const reachV = (box.h + h) / 2 + LABEL_GAP + away;
  return [...sides, ...(away > 0 ? besideSides : [])].map(([sideU, sideV]) => {
    const at = { u: u + sideU * reachU, v: v + sideV * reachV };
    const hasLeader = away > 0 || (sideU !== 0 && sideV !== 0);
    return { at, target: hasLeader ? clampPointToBox(at, box) : null };
  });
}
