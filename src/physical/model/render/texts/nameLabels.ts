import { type Box, clampPointToBox, growBox } from "../../../../foundations/model/geometry/boxes";
import { type LabelSpot, labelRows, nameGap, type WaitingLabel } from "./labelPlacement";
import { type LabelSize, type LabelSpec, leaderRoom, type NamedBox } from "./viewLabels";

export type BoxSide = "above" | "right" | "left" | "below";

/** The name of a component, or of its receptacle, that goes wherever there is room. */
export function waitingName(spec: LabelSpec, named: NamedBox, firstSide?: BoxSide): WaitingLabel {
  const { box } = named;
  return {
    spec,
    names: { box },
    spots: (size) => nameSpots(box, size, firstSide),
    leaderTarget: (at) => clampPointToBox(at, leaderRoom(named, at)),
  };
}

/**
 * The places for the name of a box, the best first: beside it, inside of it, and then in rows round
 * it, each farther away, with a leader.
 *
 *              1
 *      ┌──────────────┐
 *    3 │      5       │ 2
 *      └──────────────┘
 *              4
 */
function* nameSpots(box: Box, size: LabelSize, firstSide: BoxSide = "above"): Generator<LabelSpot> {
  const { x, y, w, h } = box;
  const gap = nameGap(size.h);
  const middle = { x: x + (w - size.w) / 2, y: y + (h - size.h) / 2, away: 0 };
  const beside: Readonly<Record<BoxSide, LabelSpot>> = {
    above: { ...middle, y: y + h + gap },
    right: { ...middle, x: x + w + gap },
    left: { ...middle, x: x - gap - size.w },
    below: { ...middle, y: y - gap - size.h },
  };
  yield beside[firstSide];
  yield* Object.values(beside);
  for (const level of [y + h + gap, y - gap - size.h]) {
    for (const along of [x, x + w - size.w]) yield { x: along, y: level, away: 0 };
  }
  if (size.w < w && size.h < h) {
    const lift = (h - size.h) / 2 - INNER_GAP;
    for (const v of [0, lift, -lift]) yield { ...middle, y: middle.y + v };
  }
  for (const away of labelRows()) {
    const around = growBox(box, away * size.h);
    for (const { u, v } of rowSpots) {
      yield {
        x: middle.x + (u * (around.w + size.w)) / 2,
        y: middle.y + (v * (around.h + size.h)) / 2,
        away,
      };
    }
  }
}

/** From a name inside of a box to the box's upper or lower edge */
const INNER_GAP = 2.5;

/** Places round a box: 1 is beyond its right or upper edge, 0 its middle. Corners come first. */
const rowSpots = [1, -1].flatMap((end) => [
  ...[1, -1, 0.5, -0.5, 0, 0.75, -0.75, 0.25, -0.25].map((u) => ({ u, v: end })),
  ...[0, 0.5, -0.5].map((v) => ({ u: end, v })),
]);
