import type { LabelFrame, LabelSpot, WaitingLabel } from "./labelSpots";
import type { LabelSurroundings } from "./labelSurroundings";
import type { LabelSize } from "./viewLabels";

/** So many numbers tell of an open spot: x, y, away, slideU, slideV and doubt. */
const STRIDE = 6;

/**
 * The spots that things leave to a label, the nearest first. Things stay where they are while labels look
 * for room, many times over: so each spot is compared with them once, when a search first comes as far.
 */
export class OpenSpots {
  /** The numbers of each: tens of thousands of records would cost more than the search. */
  private readonly open: number[] = [];
  private readonly spots: Iterator<LabelSpot, undefined>;
  private next: LabelSpot | undefined;
  /** Where the label stands if there is no room */
  readonly usual: LabelSpot;

  constructor(
    label: WaitingLabel,
    size: LabelSize,
    private readonly surroundings: LabelSurroundings,
  ) {
    this.spots = label.spots(size)[Symbol.iterator]();
    this.next = this.spots.next().value;
    if (!this.next) throw new Error(`No spot for the label of ${label.spec.id}`);
    this.usual = this.next;
  }

  /** Puts a text on the open spot with this number; false if there is none that is nearer than that. */
  put(frame: LabelFrame, number: number, nearerThan: number): boolean {
    const { open } = this;
    const at = STRIDE * number;
    while (at >= open.length) {
      if (!this.next || this.next.away >= nearerThan) return false;
      putOn(frame, this.next);
      this.next = this.spots.next().value;
      if (!this.isOpen(frame)) continue;
      const doubt = frame.away > 0 ? this.surroundings.doubtAt(frame) : 0;
      open.push(frame.x, frame.y, frame.away, frame.slideU, frame.slideV, doubt);
    }
    frame.x = open[at] as number;
    frame.y = open[at + 1] as number;
    frame.away = open[at + 2] as number;
    frame.slideU = open[at + 3] as number;
    frame.slideV = open[at + 4] as number;
    frame.doubt = open[at + 5] as number;
    return frame.away < nearerThan;
  }

  /** It may slide on to get there. */
  private isOpen(frame: LabelFrame): boolean {
    const { surroundings } = this;
    for (let thing = surroundings.thingAt(frame); thing; thing = surroundings.thingAt(frame)) {
      if (!surroundings.slidesPast(frame, thing)) return false;
    }
    return true;
  }
}

function putOn(frame: LabelFrame, { x, y, away, slideU, slideV }: LabelSpot): void {
  frame.x = x;
  frame.y = y;
  frame.away = away;
  frame.slideU = slideU;
  frame.slideV = slideV;
}
