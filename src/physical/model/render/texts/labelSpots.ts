import type { Box } from "../../../../foundations/model/geometry/boxes";
import type { UvPoint } from "../../../../foundations/model/scene";
import type { LabelSize, LabelSpec } from "./viewLabels";

/** A name, or the label of a conduit, that goes wherever there is room */
export interface WaitingLabel {
  spec: LabelSpec;
  idPrefix?: string;
  names: NamedThing;
  /** Where it may stand, the nearest spot first */
  spots(size: LabelSize): Iterable<LabelSpot>;
  /** Where a leader from there ends */
  leaderTarget(at: UvPoint, size: LabelSize): UvPoint;
}

/** A box, or the runs of a conduit */
interface NamedThing {
  box?: Box;
  runs?: readonly Box[];
}

export interface LabelSpot {
  /** Left and lower edge of the text */
  x: number;
  y: number;
  /**
   * How far it is from what it names, in heights of the text. At 0 a label is read as the name of what
   * is nearest; from farther away a leader tells.
   */
  away: number;
  /** How far it may slide from there, past what is in the way: one of them is 0. */
  slideU: number;
  slideV: number;
}

const CLOSE_ROWS = 8;
const MOST_ROWS = 24;
const ROW_GROWTH = 1.25;

/**
 * How far labels with leaders stand, in heights of their text: in rows that follow each other closely
 * at first, and then get out of a full drawing quickly.
 */
export function labelRows(): number[] {
  const rows = [0.8];
  while (rows.length < MOST_ROWS) {
    const last = rows.at(-1) ?? 1;
    rows.push(rows.length < CLOSE_ROWS ? last + 1 : last * ROW_GROWTH);
  }
  return rows;
}

/** The text on one of its spots, or a little farther along: it then slides on by so much less. */
export interface LabelFrame extends LabelSize, LabelSpot {
  /** How much farther away it rather stands than here, where it seems to name something else */
  doubt: number;
}
