import type { DimensionPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import {
  dimensionBox,
  dimensionTextPlace,
} from "../../../foundations/model/drawing/primitiveStyles";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type {
  Ceiling,
  PhysicalView,
  SceneComponent,
  UvBounds,
} from "../../../foundations/model/scene";
import { type DisplayUnits, formatWholeInches } from "../../../foundations/model/text/lengths";
import { componentDimShown } from "../components/componentVisibility";
import { nearbyBoxes } from "./nearbyBoxes";
import {
  type FindBlocker,
  type FoundRoom,
  findRooms,
  type PlacedItem,
  type RoomToSearch,
} from "./roomSearch";

/**
 * Dimension lines of elevations and sections. Each stands upright beside what it measures; where it
 * doesn't cross it, level witness lines lead there.
 *
 *     ┌───────┐ ─ ─ ┬
 *     │ lo  hi│     │ 5'-0" AFF
 *     └───────┘     │
 *   ────────────────┴── finished floor
 */
export interface HeightLine extends PlacedItem {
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
  /** What it takes at its usual place */
  usualRoom: Box;
  /** Equal for lines that would look the same */
  place: string;
}

// ── Which heights a view tells ───────────────────────────────────────────────

/** How a view tells heights */
interface HeightLook {
  view: PhysicalView;
  units: DisplayUnits;
  textHeight: number;
}

interface MeasuredItem extends HeightLook {
  component: SceneComponent;
  rect: Box;
}

/** What a view can say about the heights of one component */
export function componentHeights(item: MeasuredItem): HeightLine[] {
  const { component, rect, view } = item;
  if (view === "plan") return [];
  const { id } = component;
  const bottom = rect.y;
  const center = rect.y + rect.h / 2;
  const hasCenter = componentDimShown(component, "showCenterDim");
  const hasBottom = componentDimShown(component, "showBottomDim");
  const lines: HeightLine[] = [];
  switch (component.kind) {
    case "display":
      if (hasBottom) lines.push(heightAboveFloor(item, "dim-disp-bottom", 10, bottom));
      if (hasCenter) lines.push(heightAboveFloor(item, "dim-disp-center", 18, center));
      break;
    case "gang":
    case "outlet":
    case "junction":
      if (hasCenter) lines.push(heightAboveFloor(item, `dim-${id}`, 5, center));
      break;
    case "rack":
      if (hasBottom) lines.push(heightAboveFloor(item, `dim-${id}-bottom`, 10, bottom));
      if (componentDimShown(component, "showRackHeightDim")) {
        const text = formatWholeInches(rect.h, item.units);
        const line = heightAboveFloor(item, `dim-${id}-height`, 18, rect.y + rect.h);
        lines.push(withRoom({ ...line, bottom, text }));
      }
  }
  return lines;
}

function heightAboveFloor(
  { component, rect, view, units, textHeight }: MeasuredItem,
  id: string,
  distance: number,
  height: number,
): HeightLine {
  return withRoom({
    id,
    owner: { kind: "component", id: component.id, line: id },
    distance,
    moved: component.dimOffset?.[view]?.[id],
    item: { lo: rect.x, hi: rect.x + rect.w },
    top: height,
    text: `${formatWholeInches(height, units)} AFF`,
    heightIn: textHeight,
  });
}

type DescribedHeight = Omit<HeightLine, "usualRoom" | "place" | "taken">;

function withRoom(line: DescribedHeight): HeightLine {
  const { distance, item, text, moved } = line;
  const place = [distance, item.lo, item.hi, text].join(" ");
  const taken = moved === undefined ? [] : [dimensionBox(dimensionAt(line, moved))];
  return { ...line, usualRoom: dimensionBox(dimensionAt(line, 0)), place, taken };
}

interface MeasuredComponent {
  component: SceneComponent;
  heights: readonly HeightLine[];
}

/**
 * Those of the displays, then of boxes, then of racks. In a section equal boxes at one height stand
 * behind each other, and their lines are one.
 */
export function shownHeights(measured: readonly MeasuredComponent[]): HeightLine[] {
  const heightsOf = (isShown: (component: SceneComponent) => boolean) =>
    measured.flatMap(({ component, heights }) => (isShown(component) ? heights : []));
  const lines = [
    ...displayHeights(heightsOf(({ kind }) => kind === "display")),
    ...heightsOf(({ kind }) => kind !== "display" && kind !== "rack"),
    ...heightsOf(({ kind }) => kind === "rack"),
  ];
  const known = new Set<string>();
  return lines.filter(({ moved, place }) => {
    const isSame = moved === undefined && known.has(place);
    known.add(place);
    return !isSame;
  });
}

/**
 * Displays at equal heights share the lines of the last one: else a video wall would be full of
 * them. Lines that the user has moved stay.
 */
function displayHeights(lines: readonly HeightLine[]): HeightLine[] {
  const shown: HeightLine[] = [];
  const textsOfLines = new Map<string, Set<string>>();
  for (const line of lines.toReversed()) {
    const texts = textsOfLines.get(line.owner.line) ?? new Set();
    if (line.moved === undefined && texts.has(line.text)) continue;
    shown.push(texts.size === 0 ? line : ownLine(line));
    textsOfLines.set(line.owner.line, texts.add(line.text));
  }
  return shown.reverse();
}

const keepOwnLine = keepValues<HeightLine>();

/** The lines of all displays go by one name. */
function ownLine(line: HeightLine): HeightLine {
  return keepOwnLine(line, { key: "own" }, () => ({ ...line, id: `${line.id}-${line.owner.id}` }));
}

// ── Where the lines stand ────────────────────────────────────────────────────

export interface PlacedHeight {
  dimension: DimensionPrimitive;
  /** The room that it takes with its text, and its witness lines */
  boxes: readonly [Box, ...Box[]];
}

/** Boxes that share an edge don't meet, whatever rounding says. */
const TOUCHING = 1e-6;

const keepPlaced = keepValues<PlacedHeight>();
const keepClear = keepValues<PlacedHeight>();

/** Where the texts stand until a drag is over */
const settledTexts = new WeakMap<PlacedHeight, PlacedHeight>();

interface HeightRoom extends FoundRoom {
  height: PlacedHeight;
}

/**
 * Finds room for all lines: those that the user has moved have theirs, and the others step aside,
 * to the nearest place beside their item where they meet no other line and no obstacle.
 */
export function placeHeights(lines: readonly HeightLine[], room: RoomToSearch): PlacedHeight[] {
  const rooms = findRooms(lines, room, (line, taken, blockerOf): HeightRoom => {
    if (line.moved !== undefined) {
      return { ...roomAt(line, line.moved), boxes: line.taken, free: [], blockers: [] };
    }
    const { offset, blockers } = freeOffset(line, blockerOf);
    const room = roomAt(line, offset);
    room.boxes.forEach(taken.add);
    return { ...room, free: room.boxes, blockers };
  });
  const heights = rooms.map(({ height }) => height);
  if (room.isDragging) return heights.map((height) => settledTexts.get(height) ?? height);
  const settled = withClearTexts(heights);
  heights.forEach((height, i) => {
    settledTexts.set(height, settled[i] ?? height);
  });
  return settled;
}

function roomAt(line: HeightLine, offset: number): Pick<HeightRoom, "height" | "shapes" | "boxes"> {
  const height = keepPlaced(line, { key: "", inputs: [offset] }, () => {
    const dimension = dimensionAt(line, offset);
    return { dimension, boxes: [dimensionBox(dimension), ...witnessBoxes(dimension)] };
  });
  return { height, shapes: [height.dimension], boxes: [height.boxes[0]] };
}

/** A text moves along its line until no witness line of another height runs through it. */
function withClearTexts(heights: readonly PlacedHeight[]): PlacedHeight[] {
  const witnesses = nearbyBoxes(heights.flatMap(({ boxes: [, ...lines] }) => lines));
  return heights.map((height) => {
    const { dimension } = height;
    const { middle, height: textHeight, length } = dimensionTextPlace(dimension);
    const half = (length + textHeight) / 2;
    const alongLine = (bottom: number, top: number) => {
      return { x: middle.u, y: bottom, w: 0, h: top - bottom };
    };
    const room = half - TOUCHING;
    const isClear = (at: number) => !witnesses.anyNear(alongLine(at - room, at + room));
    if (isClear(middle.v)) return height;
    const [lowest, highest] = [dimension.from.v + half, dimension.to.v - half];
    const textV = witnesses
      .near(alongLine(dimension.from.v - 1, dimension.to.v + 1))
      .flatMap(({ y }) => [y - half, y + half])
      .filter((at) => at >= lowest && at <= highest && isClear(at))
      .sort((a, b) => Math.abs(a - middle.v) - Math.abs(b - middle.v))[0];
    if (textV === undefined) return height;
    return keepClear(height, { key: "", inputs: [textV] }, () => ({
      ...height,
      dimension: { ...dimension, textV },
    }));
  });
}

function witnessBoxes({ from, witnessFrom, witnessTo }: DimensionPrimitive): Box[] {
  return [witnessFrom, witnessTo].flatMap((edge) =>
    edge ? [{ x: Math.min(edge.u, from.u), y: edge.v, w: Math.abs(edge.u - from.u), h: 0 }] : [],
  );
}

/** How far a line steps aside: to the left of its item, or to the right if that is nearer. */
function freeOffset(
  { item, distance, usualRoom: room }: HeightLine,
  blockerOf: FindBlocker,
): { offset: number; blockers: Box[] } {
  const blockers: Box[] = [];
  /** The first of all places from there on at which it meets nothing. It looks no farther than that. */
  const freeFrom = (start: number, towards: "left" | "right", farthest: number) => {
    let x = start;
    while (Math.abs(x - room.x) < farthest) {
      const blocker = blockerOf({ ...room, x: x + TOUCHING, w: room.w - 2 * TOUCHING });
      if (!blocker) break;
      blockers.push(blocker);
      x = towards === "left" ? blocker.x - room.w : blocker.x + blocker.w;
    }
    return x - room.x;
  };
  const left = freeFrom(room.x, "left", Infinity);
  const mirrored = item.hi - item.lo + 2 * distance;
  if (mirrored >= -left) return { offset: left, blockers };
  const right = freeFrom(room.x + mirrored, "right", -left);
  return { offset: right < -left ? right : left, blockers };
}

function dimensionAt(line: DescribedHeight, offset: number): DimensionPrimitive {
  const { id, owner, distance, item, bottom, top, text, heightIn } = line;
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

const keepCeilingLine = keepValues<HeightLine>();

/** The height of the ceiling, to the left of everything else. */
export function ceilingHeight(
  ceiling: Ceiling,
  { view, units, textHeight }: HeightLook,
  { drawing: { minU, maxU }, lo }: { drawing: UvBounds; lo: number },
): HeightLine {
  const line = "dim-ceiling";
  const { height } = ceiling;
  const moved = ceiling.dimOffset?.[view]?.[line];
  const inputs = [units, textHeight, minU, maxU, lo, height, moved];
  return keepCeilingLine(ceiling, { key: view, inputs }, () =>
    withRoom({
      id: line,
      owner: { kind: "ceiling", id: "ceiling", line },
      distance: lo - minU + 6,
      moved,
      item: { lo, hi: maxU },
      top: height,
      text: `${formatWholeInches(height, units)} AFF`,
      heightIn: textHeight,
    }),
  );
}
