import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../../foundations/model/geometry/boxes";
import type { UvPoint } from "../../../../foundations/model/scene";
import { type NearbyBoxes, nearbyBoxes } from "./nearbyBoxes";

/**
 * How the texts of a view find room: names, heights and the labels of conduits. Everything that is
 * drawn stands in one list of obstacles. Each text looks through its spots, the best first, and what
 * it takes is an obstacle for those after it.
 */

/** What a text sees of the drawing. All lengths are inches of the view. */
export interface Obstacle extends Box {
  kind: ObstacleKind;
  /** Of a straight line, which runs from corner to corner of its box */
  ends?: Segment;
  /** What a text or leader belongs to: it isn't in the way of that itself */
  of?: object;
}

/**
 *   body     something that one can't look through, such as a rack
 *   frame    an outline, such as a display: the names of what lies in it may stand there, too
 *   run      a conduit or wire
 *   line     of a wall, of floor and ceiling, and of markup
 *   height   a dimension line, and the witness lines that lead there
 *   text
 *   leader   from a text to what it names
 */
export type ObstacleKind = "body" | "frame" | "run" | "line" | "height" | "text" | "leader";

export type Segment = [from: UvPoint, to: UvPoint];

export interface TextPlace {
  /** What texts after it keep clear of */
  taken: readonly Obstacle[];
}

export interface PlacedText extends TextPlace {
  shapes: readonly DrawPrimitive[];
}

export type TakenRoom = NearbyBoxes<Obstacle>;

/** Where the texts of an item stood when it last looked for room */
const settledTexts = new WeakMap<object, TextPlace>();

/**
 * The room that a drawing leaves for its texts. In a drag only what changes looks for room again: the
 * texts of all else stay where they are until it is over.
 */
export class TextRoom {
  private known: TakenRoom | undefined;
  private readonly placed: TextPlace[] = [];

  constructor(
    private readonly obstacles: readonly (readonly Obstacle[])[],
    readonly isDragging: boolean,
  ) {}

  /** Those that look for room: all of them, or what a drag changes */
  seeking<Item extends object>(items: readonly Item[]): Item[] {
    return items.filter((item) => !this.settled(item));
  }

  /** Finds room for the texts of one item after another; `known` are those that have theirs. */
  place<Item extends object, Placed extends TextPlace>(
    items: readonly Item[],
    find: (item: Item, taken: TakenRoom, known: readonly (Placed | undefined)[]) => Placed,
  ): Placed[] {
    // The same kind of items always comes with the same search.
    const known = items.map((item) => this.settled(item) as Placed | undefined);
    for (const text of known) if (text) this.take(text);
    return items.map((item, i) => {
      const text = known[i] ?? this.take(find(item, this.taken(), known));
      known[i] = text;
      this.settle(item, text);
      return text;
    });
  }

  private settled(item: object): TextPlace | undefined {
    return this.isDragging ? settledTexts.get(item) : undefined;
  }

  /** Where it stands from now on, until a drag is over */
  settle(item: object, text: TextPlace): void {
    if (settledTexts.get(item) !== text) settledTexts.set(item, text);
  }

  take<Placed extends TextPlace>(text: Placed): Placed {
    this.placed.push(text);
    if (this.known) for (const obstacle of text.taken) this.known.add(obstacle);
    return text;
  }

  lift(text: TextPlace): void {
    this.placed.splice(this.placed.lastIndexOf(text), 1);
    if (this.known) for (const obstacle of text.taken) this.known.remove(obstacle);
  }

  /** Made only when something looks for room: most steps of a drag change no text at all. */
  taken(): TakenRoom {
    if (this.known) return this.known;
    this.known = nearbyBoxes<Obstacle>([]);
    for (const list of this.obstacles) for (const obstacle of list) this.known.add(obstacle);
    for (const { taken } of this.placed) for (const obstacle of taken) this.known.add(obstacle);
    return this.known;
  }
}
