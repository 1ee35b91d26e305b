import type { Id, Point, SchematicLink } from "../../../foundations/model/scene";
import type { DeviceLayoutBox } from "../geometry/pageGeometry";
import { adjustManualRoute } from "../geometry/routePoints";
import type { Side } from "../wires/connectionRules";
import { areaBetween, TOLERANCE } from "./areas";
import { type CrowdedZone, crowdedZones, lengthInZone, usesZone, zoneDepth } from "./crowdedGaps";
import { bendCost } from "./gridSearch";
import { cachedRoute, routeWire } from "./routeCache";
import { routeObstacles, wireStub } from "./routeObstacles";
import type { CostZone } from "./routingGrid";
import { type NudgedWire, nudgeWires } from "./wireNudging";
import {
  type RouteEnds,
  type Surroundings,
  simplifyPolyline,
  stubLength,
  stubTips,
} from "./wireRouter";

/**
 * All wires of a page together. Each takes its own best way first; then some give way where too
 * many meet, and those that run side by side are set apart. Hand-made routes stay as they are.
 */

/** A wire with its ends on the page. */
export interface WireEnds {
  link: Pick<SchematicLink, "id" | "manualLineRoute" | "customPoints" | "customMidX">;
  fromA: Point;
  toA: Point;
  fromSide: Side;
  toSide: Side;
}

export interface PageWire {
  wire: WireEnds;
  /** Wires drawn as flags have a route too, but it neither makes way nor takes room. */
  mode: "line" | "tag";
  /** How long the first and last runs stay where there is room; as a rule the stub. */
  reach?: number;
}

export interface RoutedPage {
  /** In the order of the wires. */
  paths: (readonly Point[])[];
  /** Gaps that stay too narrow for their wires. */
  crowded: CrowdedZone[];
}

/** Ready for the router. */
interface PreparedWire {
  key: Id;
  ends: RouteEnds;
  /** A hand-made route. */
  fixed: readonly Point[] | null;
  reach: number;
}

export function routePageWires(
  wires: readonly PageWire[],
  boxes: Iterable<DeviceLayoutBox>,
  snap: boolean,
): RoutedPage {
  const page: Surroundings = { obstacles: routeObstacles(boxes), snap };
  const prepared = wires.map(({ wire, reach }) => prepareWire(wire, reach, snap));
  const lines = prepared.filter((_, i) => wires[i]?.mode === "line");
  const routed = routeLineWires(lines, page);

  const linePaths = new Map(lines.map((line, i) => [line, routed.paths[i]]));
  const { obstacles } = page;
  const paths = prepared.map(
    (wire) => linePaths.get(wire) ?? wire.fixed ?? routeWire({ ends: wire.ends, obstacles, snap }),
  );
  return { paths, crowded: routed.crowded };
}

function prepareWire(wire: WireEnds, reach: number | undefined, snap: boolean): PreparedWire {
  const { link, fromA: from, toA: to, fromSide, toSide } = wire;
  const ends = keptEnds(link, { from, to, fromSide, toSide, fromStub: wireStub, toStub: wireStub });
  return { key: link.id, ends, fixed: manualRoute(link, ends, snap), reach: reach ?? wireStub };
}

/** The same record as before while a wire stays at its place: its route is then found at once. */
const latestEnds = new WeakMap<WireEnds["link"], RouteEnds>();

function keptEnds(link: WireEnds["link"], ends: RouteEnds): RouteEnds {
  const latest = latestEnds.get(link);
  if (latest && isSameEnds(latest, ends)) return latest;
  latestEnds.set(link, ends);
  return ends;
}

function isSameEnds(a: RouteEnds, b: RouteEnds): boolean {
  const isSamePlace = a.from.x === b.from.x && a.from.y === b.from.y;
  const isSameTarget = a.to.x === b.to.x && a.to.y === b.to.y;
  return isSamePlace && isSameTarget && a.fromSide === b.fromSide && a.toSide === b.toSide;
}

function manualRoute(link: WireEnds["link"], ends: RouteEnds, snap: boolean): Point[] | null {
  if (!link.manualLineRoute) return null;
  const { from, to } = ends;
  const { customPoints, customMidX } = link;
  if (customPoints && customPoints.length > 1) return adjustManualRoute(from, to, customPoints);
  if (customMidX === undefined) return null;

  const tips = stubTips(ends, snap);
  const { x0, x1 } = areaBetween(tips.from, tips.to);
  const x = Math.min(x1, Math.max(x0, customMidX));
  return simplifyPolyline([from, { x, y: from.y }, { x, y: to.y }, to]);
}

/**
 * A hand-made route that equals the automatic one does not pin the wires beside it: all of them
 * then run as if nobody had touched it.
 */
function routeLineWires(wires: readonly PreparedWire[], page: Surroundings): RoutedPage {
  if (wires.every(({ fixed }) => !fixed)) return routeWithRelief(wires, page);
  const automatic = routeWithRelief(
    wires.map((wire) => ({ ...wire, fixed: null })),
    page,
  );
  const isAsRouted = wires.every(
    ({ fixed }, i) => !fixed || isSamePath(simplifyPolyline(fixed), automatic.paths[i] ?? []),
  );
  return isAsRouted ? automatic : routeWithRelief(wires, page);
}

export function isSamePath(a: readonly Point[], b: readonly Point[]): boolean {
  return (
    a.length === b.length &&
    a.every(({ x, y }, i) => {
      const other = b[i] as Point;
      return Math.abs(x - other.x) <= TOLERANCE && Math.abs(y - other.y) <= TOLERANCE;
    })
  );
}

// ── Making way in crowded gaps ───────────────────────────────────────────────

const MOST_ROUNDS = 4;
const CROWDED_COST = 1000;
const LIMIT_SLACK = 2;

interface RelievedWire extends NudgedWire {
  ends: RouteEnds;
  /** Gaps that the wire has left to others. */
  penalties: CostZone[];
}

function routeWithRelief(lines: readonly PreparedWire[], page: Surroundings): RoutedPage {
  const { obstacles, snap } = page;
  let wires = lines.map(
    ({ key, ends, fixed, reach }): RelievedWire => ({
      key,
      ends,
      points: fixed ?? routeWire({ ends, obstacles, snap }),
      movable: !fixed,
      fromStub: reach,
      toStub: reach,
      penalties: [],
    }),
  );
  let crowded = crowdedZones(wires, obstacles);
  for (let round = 0; round < MOST_ROUNDS && crowded.length > 0; round++) {
    const leaving = new Set(crowded.flatMap((gap) => sendSomeAway(gap, wires, page)));
    if (leaving.size === 0) break;
    wires = wires.map((wire) => {
      if (!leaving.has(wire)) return wire;
      const { ends, penalties } = wire;
      return { ...wire, points: routeWire({ obstacles, snap, ends, zones: penalties }) };
    });
    crowded = crowdedZones(wires, obstacles);
  }
  return { paths: nudgeWires(wires, page), crowded };
}

interface Detour {
  wire: RelievedWire;
  extra: number;
}

/** Chooses the wires that lose least by another way, and bars the gap to them. */
function sendSomeAway(
  { zone, lanes, wires: ids }: CrowdedZone,
  wires: readonly RelievedWire[],
  page: Surroundings,
): RelievedWire[] {
  const need = zoneDepth(wires, zone) - lanes;
  const penalty = { ...zone, cost: CROWDED_COST };
  const candidates = wires
    .filter(({ key, movable }) => movable && ids.includes(key))
    .map((wire) => ({ wire, length: lengthInZone(wire.points, penalty) }))
    .toSorted((a, b) => a.length - b.length || compareKeys(a.wire, b.wire));

  let chosen: Detour[] = [];
  for (const { wire } of candidates) {
    const { ends, points, penalties } = wire;
    const present = routeCost(points);
    const worst = chosen.length < need ? undefined : chosen.at(-1);
    const mostExtra = worst?.extra ?? Number.POSITIVE_INFINITY;
    const detour = cachedRoute(
      { ...page, ends, zones: [...penalties, penalty] },
      present + mostExtra - stubLength(ends, page.snap) + LIMIT_SLACK,
    );
    if (!detour || usesZone(detour, penalty)) continue;
    chosen.push({ wire, extra: routeCost(detour) - present });
    chosen.sort((a, b) => a.extra - b.extra || compareKeys(a.wire, b.wire));
    chosen = chosen.slice(0, Math.max(0, need));
  }
  for (const { wire } of chosen) wire.penalties.push(penalty);
  return chosen.map(({ wire }) => wire);
}

function compareKeys(a: { key: Id }, b: { key: Id }): number {
  return a.key < b.key ? -1 : Number(a.key > b.key);
}

/** On the scale of the search: the length, and the cost of each bend. */
function routeCost(points: readonly Point[]): number {
  let length = 0;
  for (let i = 1; i < points.length; i++) {
    const a = points[i - 1] as Point;
    const b = points[i] as Point;
    length += Math.abs(a.x - b.x) + Math.abs(a.y - b.y);
  }
  return length + Math.max(0, points.length - 2) * bendCost;
}
