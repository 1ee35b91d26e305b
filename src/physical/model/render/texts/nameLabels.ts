import { type Box, clampPointToBox, growBox } from "../../../../foundations/model/geometry/boxes";
import { type LabelSpot, labelRows, type WaitingLabel } from "./labelSpots";
import { nameGap } from "./labelSurroundings";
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
  const middle = {
    x: x + (w - size.w) / 2,
    y: y + (h - size.h) / 2,
    away: 0,
    slideU: 0,
    slideV: 0,
  };
  const beside: Readonly<Record<BoxSide, LabelSpot>> = {
    above: { ...middle, y: y + h + gap },
    right: { ...middle, x: x + w + gap },
    left: { ...middle, x: x - gap - size.w },
    below: { ...middle, y: y - gap - size.h },
  };
  yield beside[firstSide];
  yield* Object.values(beside);
  const [alongU, alongV] = [Math.abs(w - size.w) / 2, Math.abs(h - size.h) / 2];
  for (const spot of [beside.above, beside.below]) {
    for (const u of [alongU, -alongU]) yield { ...spot, slideU: u };
  }
  for (const spot of [beside.right, beside.left]) {
    for (const v of [alongV, -alongV]) yield { ...spot, slideV: v };
  }
  if (size.w < w && size.h < h) {
    const lift = (h - size.h) / 2 - INNER_GAP;
    for (const v of [lift, -lift]) yield { ...middle, slideV: v };
  }
  for (const away of labelRows()) {
    const around = growBox(box, away * size.textHeight);
    const [halfWidth, halfHeight] = [(around.w + size.w) / 2, (around.h + size.h) / 2];
    for (const { u, v, slideU, slideV } of rowSpots) {
      yield {
        x: middle.x + u * halfWidth,
        y: middle.y + v * halfHeight,
        away,
        slideU: slideU * halfWidth,
        slideV: slideV * halfHeight,
      };
    }
  }
}

/** From a name inside of a box to the box's upper or lower edge */
const INNER_GAP = 2.5;

/**
 * Places round a box: 1 is beyond its right or upper edge, 0 its middle. Corners come first. From each
 * of them a name may slide to the next.
 */
const rowSpots = [1, -1].flatMap((end) => [
  ...[1, -1, 0.5, -0.5, 0, 0.75, -0.75, 0.25, -0.25].map((u) => {
    return { u, v: end, slideU: -0.25 * Math.sign(u), slideV: 0 };
  }),
  ...[0, 0.5, -0.5].map((v) => ({ u: end, v, slideU: 0, slideV: 0.5 * (Math.sign(v) || 1) })),
  { u: end, v: 0, slideU: 0, slideV: -0.5 },
]);
