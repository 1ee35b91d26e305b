import type { DimensionPrimitive } from "../../../../foundations/model/drawing/drawPrimitives";
import { dimensionTextPlace } from "../../../../foundations/model/drawing/primitiveStyles";
import { keepValues } from "../../../../foundations/model/editing/keptValues";
import { type Box, boxesOverlap } from "../../../../foundations/model/geometry/boxes";
import type { Obstacle, PlacedText, TakenRoom, TextRoom } from "./textRoom";

/**
 * Dimension lines of elevations and sections. Each stands upright beside what it measures, and a
 * level witness line leads there:
 *
 *     ┌───────┐ ─ ─ ┬
 *     │ lo  hi│     │ 5'-0" AFF
 *     └───────┘     │
 *   ────────────────┴── finished floor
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
  /** Tells it from the other heights of the same thing, where there is no line */
  part?: string;
  /** Height of the text */
  heightIn: number;
}

interface PlacedHeight extends PlacedText {
  line: HeightLine;
  /** Missing where it shares the line of its neighbour, and where its name tells it */
  dimension?: DimensionPrimitive;
  /** The line that it shares */
  sharedId?: string;
}

interface DrawnHeight extends PlacedHeight {
  dimension: DimensionPrimitive;
}

export interface HeightsInView {
  dimensions: DimensionPrimitive[];
  /** Those that stand with the names of what they measure */
  withoutLine: HeightLine[];
}

/**
 * Finds room for all lines. Those at one height are a row: their lines stand on one side of what they
 * measure. One without room there shares the line of its neighbour, whose witness line leads on:
 *
 *      ┬ ─ ─ □ ─ ─ □
 *      │
 *
 * No line runs through a thing of another height, which would be read at that one: where there is no
 * other way, the name of the thing tells its height.
 *
 * Lower rows come first, and stand nearer: so no line crosses the witness line of another. `nearest`
 * is how close they may come to what they measure.
 */
export function placeHeights(
  lines: readonly HeightLine[],
  room: TextRoom,
  nearest = 0,
): HeightsInView {
  const rows = new Map<string, HeightLine[]>();
  for (const line of lines) {
    const level = [line.bottom, line.top, line.text].join(" ");
    rows.set(level, [...(rows.get(level) ?? []), line]);
  }
  const lowestFirst = [...rows.values()].sort(([a], [b]) => (a?.top ?? 0) - (b?.top ?? 0));
  const placed = lowestFirst.map((row) => placeRow(row, room, nearest));
  return {
    dimensions: placed.flatMap(({ dimensions }) => dimensions),
    withoutLine: placed.flatMap(({ withoutLine }) => withoutLine),
  };
}

function placeRow(row: readonly HeightLine[], room: TextRoom, nearest: number): HeightsInView {
  const seeking = room.seeking(row).filter(({ moved }) => moved === undefined);
  const side = seeking.length > 0 ? betterSide(seeking, room.taken(), nearest) : "left";
  const inwards = side === "left" ? 1 : -1;
  const inTurn = row.toSorted((a, b) => inwards * (a.item.lo - b.item.lo));
  const placed = room.place(inTurn, (line, taken, known: readonly (PlacedHeight | undefined)[]) => {
    if (line.moved !== undefined) return placeHeight(line);
    const own = findPlace(line, { side, taken, nearest });
    return own ? placedAt(line, own) : sharedOrFar(line, known, { taken, nearest });
  });
  const shared = new Set(placed.map(({ sharedId }) => sharedId));
  const dimensions = placed.flatMap((height) => {
    if (!height.dimension) return [];
    const { id } = height.line;
    if (!shared.has(id)) return height.dimension;
    const sharers = placed.filter(({ sharedId }) => sharedId === id);
    const dimension = sharedLine(height.dimension, sharers);
    room.take({ shapes: [], taken: witnessLines(dimension) });
    return dimension;
  });
  const hasNoLine = ({ dimension, sharedId }: PlacedHeight) => !dimension && !sharedId;
  return { dimensions, withoutLine: placed.filter(hasNoLine).map(({ line }) => line) };
}

// ── Places beside an item ────────────────────────────────────────────────────
// All shares are those of the text's height.

type Side = "left" | "right";

interface LinePlace {
  /** From the usual place */
  offset: number;
  /** The middle of the text, where that isn't the middle of the line */
  textV?: number;
}

interface SideSearch {
  side: Side;
  taken: TakenRoom;
  nearest?: number;
  /** As far as it has to, across conduits and things of the same height */
  isFar?: boolean;
}

/** A row stands on the right only if its lines come nearer there by that much each. */
const WORTH_CHANGING = 4;
const NO_PLACE = 1000;

function betterSide(row: readonly HeightLine[], taken: TakenRoom, nearest: number): Side {
  const costOn = (side: Side) =>
    row.reduce((sum, line) => {
      const place = findPlace(line, { side, taken, nearest });
      return sum + (place ? Math.abs(lineU(line, place.offset) - line.item.lo) : NO_PLACE);
    }, 0);
  const worth = row.reduce((sum, { heightIn }) => sum + WORTH_CHANGING * heightIn, 0);
  const left = costOn("left");
  return left > worth && costOn("right") < left - worth ? "right" : "left";
}

function lineU({ item, distance }: HeightLine, offset: number): number {
  return item.lo - distance + offset;
}

const STEP = 0.5;
/** How far a line stands from its item at most, unless there is no other way */
const NEAR = 12;
const FAR = 1e4;

/**
 * The nearest place on a side where neither the line nor its text lies on anything, and nothing lies
 * on its witness line.
 */
function findPlace(line: HeightLine, search: SideSearch): LinePlace | undefined {
  const { side, taken, nearest = 0 } = search;
  const { distance, heightIn, item } = line;
  const step = STEP * heightIn;
  const farthest = witnessReach(line, search);
  const usual = Math.max(distance, nearest);
  const tryAt = (away: number) => {
    const offset = side === "left" ? distance - away : item.hi - item.lo + distance + away;
    const dimension = dimensionAt(line, { offset });
    const blocker = lineBlocker(dimension, taken);
    return { blocker, place: blocker ? undefined : clearText(dimension, { offset }, taken) };
  };
  for (let away = usual; away <= farthest; ) {
    const { blocker, place } = tryAt(away);
    if (place) return place;
    const past =
      blocker && (side === "left" ? item.lo - blocker.x : blocker.x + blocker.w - item.hi);
    const margin = blocker && isEquipment(blocker) ? EDGE_MARGIN : MARGIN;
    away = Math.max(away + step, (past ?? 0) + margin * heightIn);
  }
  const least = Math.max(nearest, EDGE_MARGIN * heightIn);
  for (let away = Math.min(usual - step, farthest); away > least; away -= step) {
    const { place } = tryAt(away);
    if (place) return place;
  }
  return undefined;
}

/** Room beside lines and texts */
const MARGIN = 0.2;
/** Beside equipment: nearer to it, a line reads like one of its edges. */
const EDGE_MARGIN = 0.6;
/** From one dimension line to the next */
const LINE_SPACING = 1.8;

/**
 * How far its witness lines reach on a side until they meet something. The line also stays nearer to
 * its own item than to what comes next.
 */
function witnessReach(
  { item, bottom, top, heightIn }: HeightLine,
  { side, taken, nearest = 0, isFar = false }: SideSearch,
): number {
  const most = isFar ? FAR : nearest + NEAR * heightIn;
  let reach = most;
  // On the floor, a witness line is no more than a part of the floor's own.
  for (const level of bottom ? [bottom, top] : [top]) {
    const x = side === "left" ? item.lo - 2 * most : item.hi;
    taken.find(levelZone({ x, y: level, w: 2 * most, h: 0 }, heightIn), (box) => {
      const { kind } = box;
      const isThing = isEquipment(box);
      if (kind === "line" && (isFar || box.w <= box.h)) return false;
      if (isFar && (kind === "run" || (isThing && isAsHigh(box, level)))) return false;
      if (isThing && surrounds(box, item)) return false;
      const gap = side === "left" ? item.lo - box.x - box.w : box.x - item.hi;
      reach = Math.min(reach, Math.max(0, isThing && !isFar ? gap / 2 : gap));
      return reach === 0;
    });
  }
  return reach;
}

function levelZone({ x, y, w }: Box, heightIn: number): Box {
  return { x, y: y - MARGIN * heightIn, w, h: 2 * MARGIN * heightIn };
}

function lineBlocker(
  { from, to, heightIn = 1 }: DimensionPrimitive,
  taken: TakenRoom,
): Obstacle | undefined {
  const zoneWithin = (margin: number) => {
    return { x: from.u - margin, y: from.v, w: 2 * margin, h: to.v - from.v };
  };
  const zone = zoneWithin(MARGIN * heightIn);
  const wideZone = zoneWithin(EDGE_MARGIN * heightIn);
  return taken.find(zoneWithin(LINE_SPACING * heightIn), (obstacle) => {
    const { kind, w, h } = obstacle;
    if (kind === "height") return true;
    // Lines may cross what runs level: floor and ceiling, and conduits.
    const isCrossed = (kind === "run" || kind === "line") && w > h;
    return !isCrossed && boxesOverlap(obstacle, isEquipment(obstacle) ? wideZone : zone);
  });
}

function isEquipment({ kind }: Pick<Obstacle, "kind">): boolean {
  return kind === "body" || kind === "frame";
}

/** The text stands in the middle of the line, else at the free place that is nearest to that. */
function clearText(
  dimension: DimensionPrimitive,
  place: LinePlace,
  taken: TakenRoom,
): LinePlace | undefined {
  const { from, to } = dimension;
  const { middle, height, length } = dimensionTextPlace(dimension);
  const isClear = (textV?: number) => !taken.find(textZone({ ...dimension, textV }), () => true);
  if (isClear()) return place;
  const half = length / 2 + MARGIN * height;
  for (let away = height; away <= to.v - from.v; away += height) {
    for (const textV of [middle.v - away, middle.v + away]) {
      const isOnLine = textV - half >= from.v && textV + half <= to.v;
      if (isOnLine && isClear(textV)) return { ...place, textV };
    }
  }
  return undefined;
}

function textZone(dimension: DimensionPrimitive): Box {
  const { middle, height, length } = dimensionTextPlace(dimension);
  const [w, h] = [height * (1 + 2 * MARGIN), length + 2 * MARGIN * height];
  return { x: middle.u - w / 2, y: middle.v - h / 2, w, h };
}

// ── Shared lines ─────────────────────────────────────────────────────────────

/**
 * Shares the nearest line that doesn't run through things of another height on its way; else it has a
 * line of its own, far away, that doesn't. Else its name tells the height.
 */
function sharedOrFar(
  line: HeightLine,
  known: readonly (PlacedHeight | undefined)[],
  { taken, nearest }: Pick<SideSearch, "taken"> & { nearest: number },
): PlacedHeight {
  const shared = nearestTo(
    line,
    known.flatMap((other) => (other && leadsTo(other, line, taken) ? other : [])),
  );
  if (shared) return { line, sharedId: shared.line.id, shapes: [], taken: [] };
  const far = (["left", "right"] as const).flatMap((side) => {
    const place = findPlace(line, { side, taken, nearest, isFar: true });
    return place ? placedAt(line, place) : [];
  });
  return nearestTo(line, far) ?? { line, shapes: [], taken: [] };
}

function nearestTo({ item }: HeightLine, heights: readonly DrawnHeight[]): DrawnHeight | undefined {
  const distanceOf = ({ dimension }: DrawnHeight) => Math.abs(dimension.from.u - item.lo);
  const [nearest] = heights.toSorted((a, b) => distanceOf(a) - distanceOf(b));
  return nearest;
}

/**
 * Whether its witness line can lead on through its own item to another one, without lying on a text or
 * running through a thing of another height.
 */
function leadsTo(
  height: PlacedHeight,
  { item, top, heightIn }: HeightLine,
  taken: TakenRoom,
): height is DrawnHeight {
  const { line, dimension } = height;
  if (!dimension?.witnessTo) return false;
  const { u } = dimension.from;
  const isBehind = u <= line.item.lo ? item.lo >= u : item.hi <= u;
  if (!isBehind) return false;
  const [start, end] = u <= line.item.lo ? [line.item.lo, item.lo] : [item.hi, line.item.hi];
  const way = { x: start, y: top, w: Math.max(0, end - start), h: 0 };
  const isInTheWay = (obstacle: Obstacle) =>
    obstacle.kind === "text" ||
    (isEquipment(obstacle) && !surrounds(obstacle, item) && !isAsHigh(obstacle, top));
  return !taken.find(levelZone(way, heightIn), isInTheWay);
}

/** What an item lies in or behind */
function surrounds({ x, w }: Box, { lo, hi }: HeightLine["item"]): boolean {
  return x <= lo && x + w >= hi;
}

/** At its bottom, middle or top, a line tells the height of a thing. */
function isAsHigh({ y, h }: Box, level: number): boolean {
  return [y, y + h / 2, y + h].some((height) => Math.abs(height - level) < SAME_HEIGHT);
}

/** Heights are told in whole inches. */
const SAME_HEIGHT = 0.5;

const keepShared = keepValues<DimensionPrimitive>();

/** The same line, its witness lines leading on to the items that share it */
function sharedLine(
  dimension: DimensionPrimitive,
  sharers: readonly PlacedHeight[],
): DimensionPrimitive {
  const { from, witnessFrom, witnessTo } = dimension;
  if (!witnessTo) return dimension;
  const edges = sharers.map(({ line: { item } }) => (from.u <= item.lo ? item.lo : item.hi));
  const farthest = [witnessTo.u, ...edges].reduce((far, u) =>
    Math.abs(u - from.u) > Math.abs(far - from.u) ? u : far,
  );
  return keepShared(dimension, { key: "", inputs: [farthest] }, () => ({
    ...dimension,
    witnessTo: { ...witnessTo, u: farthest },
    ...(witnessFrom && { witnessFrom: { ...witnessFrom, u: farthest } }),
  }));
}

// ── Shapes ───────────────────────────────────────────────────────────────────

const keepPlaced = keepValues<DrawnHeight>();

/** Where the user has moved it, or at its usual place */
export function placeHeight(line: HeightLine): DrawnHeight {
  return placedAt(line, { offset: line.moved ?? 0 });
}

function placedAt(line: HeightLine, place: LinePlace): DrawnHeight {
  return keepPlaced(line, { key: "", inputs: [place.offset, place.textV] }, () => {
    const dimension = dimensionAt(line, place);
    return { line, dimension, shapes: [], taken: heightObstacles(dimension) };
  });
}

function heightObstacles(dimension: DimensionPrimitive): Obstacle[] {
  const { from, to } = dimension;
  return [
    { kind: "height", x: from.u, y: from.v, w: 0, h: to.v - from.v },
    ...witnessLines(dimension),
    { kind: "text", ...textZone(dimension) },
  ];
}

function witnessLines({ from, witnessFrom, witnessTo }: DimensionPrimitive): Obstacle[] {
  return [witnessFrom, witnessTo].flatMap((edge) => {
    if (!edge) return [];
    const [x, w] = [Math.min(edge.u, from.u), Math.abs(edge.u - from.u)];
    return [{ kind: "height", x, y: edge.v, w, h: 0 }];
  });
}

function dimensionAt(
  { id, owner, distance, item, bottom, top, text, heightIn }: HeightLine,
  { offset, textV }: LinePlace,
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
    ...(textV !== undefined && { textV }),
    ...(!crossesItem && bottom !== undefined && { witnessFrom: { u: edge, v: bottom } }),
    ...(!crossesItem && { witnessTo: { u: edge, v: top } }),
  };
}
