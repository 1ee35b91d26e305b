import { keepValues } from "../../../../foundations/model/editing/keptValues";
import {
  type Box,
  boundsBox,
  boxBetween,
  boxCentre,
  isInsideBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import { segmentCrossesBox } from "../../../../foundations/model/geometry/planeGeometry";
import type { UvBounds, UvPoint } from "../../../../foundations/model/scene";
import type { TextHeightOf } from "../../../../foundations/model/text/textSizes";
import type { PlacedText, TextRoom } from "./textRoom";
import {
  drawnLabel,
  type LabelSize,
  type LabelSpec,
  labelLeaderPoints,
  labelSize,
  textBox,
} from "./viewLabels";

/** A name, or the label of a conduit, that goes wherever there is room */
export interface WaitingLabel {
  spec: LabelSpec;
  idPrefix?: string;
  /** What it names */
  box: Box;
  /** The places so far beside that, the best first */
  spots(size: LabelSize, away: number): readonly LabelSpot[];
}

export interface LabelSpot {
  /** The middle of the text */
  at: UvPoint;
  /** Where its leader ends, if it has one there */
  target: UvPoint | null;
}

/** How far out labels are looked for, in heights of their text: ever faster out of a full drawing */
const farRows = [1, 2, 3, 4, 5, 6, 8, 10, 13, 17, 22, 28, 36, 46];

/**
 * Each label takes the first of its places that is free. Those that need no leader are given first: a
 * name at the corner of its thing would else stand right above the next one, and seem to mean that.
 * One that has no place beside what it names looks farther out, once all others have theirs.
 */
export function placeLabels(
  labels: readonly WaitingLabel[],
  room: TextRoom,
  { heightOf, shownPart }: LabelLook,
): PlacedText[] {
  const sizeOf = ({ spec }: WaitingLabel) => labelSize(spec, heightOf);
  const shown = shownPart && boundsBox(shownPart);
  const freePlaceIn =
    (rows: readonly number[], isPlain = false) =>
    (label: WaitingLabel) =>
      freePlace(label, { size: sizeOf(label), rows, room, shown, isPlain });
  return room.place(
    labels,
    freePlaceIn([0], true),
    freePlaceIn([0]),
    freePlaceIn(farRows),
    (label) => {
      const size = sizeOf(label);
      const [usual] = label.spots(size, 0);
      return usual && drawnAt(label, usual, size);
    },
  );
}

interface LabelLook {
  heightOf: TextHeightOf;
  /** All that a frame shows of the drawing */
  shownPart?: UvBounds;
}

interface LabelSearch {
  size: LabelSize;
  rows: readonly number[];
  room: TextRoom;
  /** What is in sight there has its whole label there. */
  shown: Box | undefined;
  /** Only places without a leader */
  isPlain: boolean;
}

/** Of the nearest free places, the first one whose leader strikes nothing through, else the first. */
function freePlace(label: WaitingLabel, search: LabelSearch): PlacedText | undefined {
  const { size, rows, room, shown, isPlain } = search;
  const isInSight = shown && isPointInBox(boxCentre(label.box), shown);
  for (const row of rows) {
    const free = label.spots(size, row * size.textHeight).filter(({ at, target }) => {
      const text = textBox(at, size);
      if ((isPlain && target) || (isInSight && !isInsideBox(text, shown))) return false;
      return room.isFree(text);
    });
    const spot = free.find((place) => strikesNothing(place, size, room)) ?? free[0];
    if (spot) return drawnAt(label, spot, size);
  }
  return undefined;
}

function strikesNothing({ at, target }: LabelSpot, size: LabelSize, room: TextRoom): boolean {
  if (!target) return true;
  const leader = labelLeaderPoints(at, size, target);
  return room.isFree(
    boxBetween(...leader),
    (other) => other.kind !== "line" && segmentCrossesBox(leader, other),
  );
}

const keepDrawn = keepValues<PlacedText>();

/** A label keeps its shapes for as long as it stands where it stood: views pass over them. */
function drawnAt(label: WaitingLabel, spot: LabelSpot, size: LabelSize): PlacedText {
  const { spec, box, idPrefix } = label;
  return keepDrawn(label, { key: "", inputs: [spot.at.u, spot.at.v, size.textHeight] }, () =>
    drawnLabel(spec, { ...spot, size, box }, idPrefix),
  );
}
