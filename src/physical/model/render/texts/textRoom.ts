import type { DrawPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { inkBoxes } from "../../../../foundations/model/drawing/inkBoxes";
import type { Box } from "../../../../foundations/model/geometry/boxes";
import { segmentCrossesBox } from "../../../../foundations/model/geometry/planeGeometry";
import type { UvPoint } from "../../../../foundations/model/scene";
import { NearbyBoxes } from "./nearbyBoxes";

/** What texts keep clear of, in inches of the view */
export interface Obstacle extends Box {
  /** Dimension lines may cross lines that run level, and leaders all but texts. Equipment has no kind. */
  kind?: "line" | "text";
  /** Of a leader: the box round it is mostly empty. */
  ends?: Segment;
}

/** The box round a slanted line is mostly empty: lines are taken in pieces that rise by no more. */
const LONGEST_RISE = 6;

export function inkObstacles(shapes: readonly DrawPrimitive[]): Obstacle[] {
  return shapes.flatMap((shape) =>
    inkBoxes([shape], LONGEST_RISE).map((box) => ({
      ...box,
      kind: shape.kind === "label" ? "text" : "line",
    })),
  );
}

export type Segment = [from: UvPoint, to: UvPoint];

export interface PlacedText<Shape extends DrawPrimitive = DrawPrimitive> {
  shapes: readonly Shape[];
  /** What texts after it keep clear of */
  taken: readonly Obstacle[];
}

/** Where each item had its text when it last looked for room */
const settledTexts = new WeakMap<object, PlacedText>();

/**
 * The room that a drawing leaves for its texts: heights, names and the labels of conduits. In a drag
 * only what changes looks for room again: the texts of all else stay where they are until it is over.
 */
export class TextRoom {
  private readonly taken = new NearbyBoxes<Obstacle>();

  constructor(
    obstacles: readonly Obstacle[],
    private readonly isDragging: boolean,
  ) {
    this.take(obstacles);
  }

  /** What only touches a zone leaves it free. */
  isFree(zone: Box, isInTheWay: (obstacle: Obstacle) => boolean = () => true): boolean {
    return !this.taken.some(zone, (obstacle) => {
      const { ends } = obstacle;
      return isInTheWay(obstacle) && (!ends || segmentCrossesBox(ends, zone));
    });
  }

  /**
   * Finds room for the text of one item after another. Those that find none take part in the next
   * search, when all others have their place.
   */
  place<Item extends object, Text extends PlacedText>(
    items: readonly Item[],
    ...searches: readonly ((item: Item) => Text | undefined)[]
  ): Text[] {
    // The same kind of items always comes with the same searches.
    const settled = (item: Item) => settledTexts.get(item) as Text | undefined;
    const texts = items.map((item) => (this.isDragging ? settled(item) : undefined));
    for (const text of texts) if (text) this.take(text.taken);
    for (const search of searches) {
      for (const [i, item] of items.entries()) {
        const text = texts[i] ? undefined : search(item);
        if (!text) continue;
        texts[i] = text;
        settledTexts.set(item, text);
        this.take(text.taken);
      }
    }
    return texts.flatMap((text) => text ?? []);
  }

  private take(obstacles: readonly Obstacle[]): void {
    for (const obstacle of obstacles) this.taken.add(obstacle);
  }
}
