import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import { mostFollowedWires } from "../routing/pageRouting";
import type { DrawnFlag } from "./flags/flagGroups";
import { branchId, lineId, portableId, stubId } from "./pieceIds";
import { type PortableLine, portableLines } from "./portableLines";
import { keepWhileEqual } from "./steadyRecords";
import { changedRuns, crossedRoutes, routesWithNewHops, type StraightRuns } from "./wireCrossings";
import type { WireLayout } from "./wireLayout";
import { plainPath, wirePath } from "./wirePaths";

/**
 * Every drawn line of a page's wires, so that each hops over all others that it crosses. The same
 * record until the line changes.
 */
interface WirePathItem {
  /** See `pieceIds.ts`. */
  id: string;
  points: readonly Point[];
  portable?: true;
  /** Of a wire that is drawn as a line. */
  layout?: WireLayout;
}

export function wirePathItems(
  page: PageGeometry,
  routed: readonly WireLayout[],
  flags: readonly DrawnFlag[],
): WirePathItem[] {
  const items = [
    ...routed.filter(({ mode }) => mode === "line").map(lineItem),
    ...flags.flatMap(flagItems),
    ...portableLines(page).map(portableItem),
  ];
  return items.filter(({ points }) => points.length > 1);
}

const lineItem = oncePerRecord((layout: WireLayout): WirePathItem => {
  return { id: lineId(layout.link.id), points: layout.points, layout };
});

const flagItems = oncePerRecord((flag: DrawnFlag): WirePathItem[] => {
  const branches = flag.members.map((member) => ({ id: branchId(member), points: member.branch }));
  return [{ id: stubId(flag), points: flag.stubPoints }, ...branches];
});

const portableItem = oncePerRecord(({ link, points }: PortableLine): WirePathItem => {
  return { id: portableId(link.id), points, portable: true };
});

interface DrawnPiece extends WirePathItem {
  /** With its hops over all others */
  path: string;
  /** Those hops alone */
  hops: string;
}

/** A wire that is drawn as a line. */
export type DrawnLine = DrawnPiece & { layout: WireLayout };

/** All lines of a drawing, ready to be drawn. */
export interface DrawnPieces {
  items: readonly WirePathItem[];
  /** Of each item. The same record until the item or its path changes. */
  pieces: readonly DrawnPiece[];
  lines: readonly DrawnLine[];
  /** Route and path text of each item, by its id. */
  routes: ReadonlyMap<string, readonly Point[]>;
  paths: ReadonlyMap<string, string>;
  crossed: StraightRuns;
}

export function drawnPieces(items: readonly WirePathItem[]): DrawnPieces {
  // Lines that cross thousands of others would be nothing but hops.
  const crossed = crossedRoutes(items.length > mostFollowedWires ? [] : items.map(routeOf));
  const pieces = items.map((item) => drawnPiece(item, crossed));
  return {
    items,
    pieces,
    lines: linesOf(pieces),
    routes: new Map(pieces.map(({ id, points }) => [id, points])),
    paths: new Map(pieces.map(({ id, path }) => [id, path])),
    crossed,
  };
}

function drawnPiece(item: WirePathItem, crossed: StraightRuns): DrawnPiece {
  const { points, portable } = item;
  const { line, hops } = wirePath(points, crossed);
  const path = portable ? portableWavePath(points, crossed) : line;
  return steadyPiece(item, { ...item, path, hops });
}

const steadyPiece = keepWhileEqual<DrawnPiece>((a, b) => a.path === b.path);

/**
 * The same as `drawnPieces`, but only those that changed since are drawn anew, and those that hop
 * over them.
 */
export function redrawnPieces(before: DrawnPieces, items: readonly WirePathItem[]): DrawnPieces {
  if (hasSameFields(items, before.items)) return before;
  if (items.length > mostFollowedWires) return drawnPieces(items);
  const change = {
    come: routesMissingIn(before.items, items),
    gone: routesMissingIn(items, before.items),
  };
  const crossed = changedRuns(before.crossed, change);
  const hopping = routesWithNewHops(crossed, change);
  const routes = new Map(before.routes);
  const paths = new Map(before.paths);
  // Lines that only have another place in the list come back below.
  before.items.forEach((item, i) => {
    if (item.id === items[i]?.id) return;
    routes.delete(item.id);
    paths.delete(item.id);
  });
  const pieces = items.map((item, i) => {
    const known = before.pieces[i];
    if (known && item === before.items[i] && !hopping.has(item.points)) return known;
    const piece = drawnPiece(item, crossed);
    routes.set(piece.id, piece.points);
    paths.set(piece.id, piece.path);
    return piece;
  });
  return { items, pieces, lines: linesOf(pieces), routes, paths, crossed };
}

/** They stand before all other pieces. */
function linesOf(pieces: readonly DrawnPiece[]): readonly DrawnLine[] {
  const count = pieces.findLastIndex(({ layout }) => layout) + 1;
  return pieces.slice(0, count) as DrawnLine[];
}

/** Those of the second list that the first one does not have at the same place. */
function routesMissingIn(
  others: readonly WirePathItem[],
  items: readonly WirePathItem[],
): (readonly Point[])[] {
  return items
    .filter((item, i) => item !== others[i] && item.points !== others[i]?.points)
    .map(routeOf);
}

function routeOf({ points }: WirePathItem): readonly Point[] {
  return points;
}

// ── Portable cables ──────────────────────────────────────────────────────────

/** The loose end of a portable cable is drawn as a wave. */
const WAVE_LENGTH = 28;
const WAVE_HEIGHT = 2.25;
const WAVE_COUNT = 2;
const WAVE_STEPS = 24;

export function portableWavePath(points: readonly Point[], crossed?: StraightRuns): string {
  const { ortho, waveFrom, tip } = splitPortableTail(points);
  if (!waveFrom || !tip) return "";
  const start = crossed ? wirePath(ortho, crossed, points).line : plainPath(ortho);
  return (start || `M ${waveFrom.x} ${waveFrom.y}`) + waveTail(waveFrom, tip);
}

interface PortableTail {
  /** The part that runs like any other wire. */
  ortho: Point[];
  waveFrom?: Point;
  tip?: Point;
}

function splitPortableTail(points: readonly Point[]): PortableTail {
  const ortho = [...points];
  const tip = ortho.at(-1);
  let rest = WAVE_LENGTH;
  while (ortho.length > 1) {
    const end = ortho.pop() as Point;
    const start = ortho.at(-1) as Point;
    const run = Math.hypot(end.x - start.x, end.y - start.y);
    if (run > rest + 0.01) {
      const share = rest / run;
      ortho.push({
        x: end.x + (start.x - end.x) * share,
        y: end.y + (start.y - end.y) * share,
      });
      break;
    }
    rest -= run;
  }
  return { ortho, waveFrom: ortho.at(-1), tip };
}

function waveTail(from: Point, tip: Point): string {
  const length = Math.hypot(tip.x - from.x, tip.y - from.y);
  if (length < 0.5) return "";
  const along = { x: (tip.x - from.x) / length, y: (tip.y - from.y) / length };
  let path = "";
  for (let step = 1; step <= WAVE_STEPS; step++) {
    const share = step / WAVE_STEPS;
    const offset = step < WAVE_STEPS ? Math.sin(share * WAVE_COUNT * 2 * Math.PI) * WAVE_HEIGHT : 0;
    const x = from.x + along.x * share * length - along.y * offset;
    const y = from.y + along.y * share * length + along.x * offset;
    path += ` L ${x} ${y}`;
  }
  return path;
}
