import type { DimensionPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { dimensionTextInk } from "../../../../foundations/model/drawing/inkBoxes";
import { keepValues } from "../../../../foundations/model/editing/keptValues";
import { boxBetween, growBox } from "../../../../foundations/model/geometry/boxes";
import type { Obstacle, PlacedText, TextRoom } from "./textRoom";

/**
 * Dimension lines of elevations and sections. Each stands upright beside what it measures, and a
 * level witness line leads there:
 *
 *     ┬ ─ ─ ┌───────┐
 *     │     │ lo  hi│
 *     │     └───────┘
 *   ──┴──────────────── finished floor
 */
export interface HeightLine {
  id: string;
  owner: NonNullable<DimensionPrimitive["dimOwner"]>;
  /** How far it stands from the left edge of what it measures, as long as there is room */
  distance: number;
  /** How far the user has moved it from there. It then stays, whatever it meets. */
  moved: number | undefined;
  /** Left and right edge of what is measured */
  item: { lo: number; hi: number };
  /** Where it begins, if not at the floor */
  bottom?: number;
  top: number;
  text: string;
  /** Height of the text */
  heightIn: number;
}

/** How far a line looks for room, in heights of its text */
const FARTHEST = 200;
/** Share of a text's height that stays free round it and beside its line */
const MARGIN = 0.2;
/** Heights are told in whole inches. */
const SAME_HEIGHT = 0.5;

/** Each line stands at its usual place, else at the nearest free one. The lowest come first. */
export function placeHeights(lines: readonly HeightLine[], room: TextRoom): DimensionPrimitive[] {
  const lowestFirst = lines.toSorted((a, b) => a.top - b.top);
  const placed = room.place(lowestFirst, (line) => {
    const free = line.moved === undefined ? freePlace(line, room) : undefined;
    const dimension = free ?? dimensionAt(line, line.moved ?? 0);
    const inputs = [dimension.offsetU, dimension.textV];
    return keepDrawn(line, { key: "", inputs }, () => drawnHeight(dimension));
  });
  return placed.flatMap(({ shapes }) => shapes);
}

const keepDrawn = keepValues<PlacedText<DimensionPrimitive>>();

/** The nearest place where the height can't be read as that of something else, if there is one */
function freePlace(line: HeightLine, room: TextRoom): DimensionPrimitive | undefined {
  const { heightIn } = line;
  let nearest: DimensionPrimitive | undefined;
  // The steps grow, so that it soon gets out of a full drawing.
  for (let away = 0; away < FARTHEST * heightIn; away += heightIn / 4 + away / 40) {
    for (const offset of [0 - away, away]) {
      const dimension = dimensionAt(line, offset);
      const free = isLineFree(dimension, room) && withFreeText(dimension, room);
      if (!free) continue;
      if (passesNothing(free, line, room)) return free;
      nearest ??= free;
    }
  }
  return nearest;
}

function isLineFree({ from, to, heightIn = 1 }: DimensionPrimitive, room: TextRoom): boolean {
  const margin = MARGIN * heightIn;
  const line = { x: from.u - margin, y: from.v, w: 2 * margin, h: to.v - from.v };
  return room.isFree(line, ({ kind, w, h }) => kind !== "line" || w <= h);
}

/** Whether its witness line comes to its item without running through a thing at another height */
function passesNothing(
  { to, witnessTo = to }: DimensionPrimitive,
  { item }: HeightLine,
  room: TextRoom,
): boolean {
  return room.isFree(boxBetween(to, witnessTo), ({ kind, x, y, w, h }) => {
    const isBeside = x >= item.hi || x + w <= item.lo;
    return !kind && isBeside && Math.abs(y + h / 2 - to.v) > SAME_HEIGHT;
  });
}

/** The text may slide along its line, past a conduit that crosses that. */
function withFreeText(
  dimension: DimensionPrimitive,
  room: TextRoom,
): DimensionPrimitive | undefined {
  const { from, to, heightIn = 1 } = dimension;
  const slid = [0.25, 0.75].map((share) => ({
    ...dimension,
    textV: from.v + share * (to.v - from.v),
  }));
  return [dimension, ...slid].find((place) =>
    room.isFree(growBox(dimensionTextInk(place), MARGIN * heightIn)),
  );
}

function drawnHeight(dimension: DimensionPrimitive): PlacedText<DimensionPrimitive> {
  const { from, to, witnessFrom, witnessTo } = dimension;
  const witnesses = [witnessFrom, witnessTo].flatMap((edge): Obstacle[] => {
    if (!edge) return [];
    const [x, w] = [Math.min(edge.u, from.u), Math.abs(edge.u - from.u)];
    return [{ kind: "line", x, y: edge.v, w, h: 0 }];
  });
  const line = { x: from.u, y: from.v, w: 0, h: to.v - from.v };
  const text: Obstacle = { kind: "text", ...dimensionTextInk(dimension) };
  return { shapes: [dimension], taken: [line, ...witnesses, text] };
}

function dimensionAt(
  { id, owner, distance, item, bottom, top, text, heightIn }: HeightLine,
  offset: number,
): DimensionPrimitive {
  const u = item.lo - distance + offset;
  const crossesItem = u >= item.lo && u <= item.hi;
  const edge = u < item.lo ? item.lo : item.hi;
  return {
    kind: "dimension",
    id,
    layer: "DIMENSION",
    orientation: "vertical",
    from: { u, v: bottom ?? 0 },
    to: { u, v: top },
    interactive: true,
    offsetU: offset,
    dimOwner: owner,
    text,
    heightIn,
    ...(!crossesItem && bottom !== undefined && { witnessFrom: { u: edge, v: bottom } }),
    ...(!crossesItem && { witnessTo: { u: edge, v: top } }),
  };
}
