import { keepValues } from "../../../foundations/model/editing/keptValues";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Point, SchematicLink } from "../../../foundations/model/scene";
import { outwardSign } from "../geometry/jackSides";
import type { DeviceLayoutBox } from "../geometry/pageGeometry";
import { adjustManualRoute } from "../geometry/routePoints";
import type { Side } from "../wires/connectionRules";
import { type Area, areaBetween, isSameRoute, TOLERANCE } from "./areas";
import {
  type CrowdedZone,
  crowdedZones,
  lengthInZone,
  type RoutedWire,
  zoneDepth,
} from "./crowdedGaps";
import {
  type FlagInWay,
  flagBody,
  flagLabels,
  flagLines,
  flagObstacles,
  gapsWithoutRoomForFlags,
} from "./flagsInWay";
import { bendCost } from "./gridSearch";
import { type LaidWire, nudgeWires, type PageSurroundings } from "./nudging/wireNudging";
import { keepPerItem, memoryOfPage, type PageMemory } from "./pageMemory";
import type { DeviceJacks } from "./passedJacks";
import { cachedRoute, routeWire } from "./routeCache";
import { nearObstacles as nearObstaclesOf, routeObstacles, wireStub } from "./routeObstacles";
import type { CostZone } from "./routingGrid";
import { withFittingStubs, withNarrowGaps } from "./stubRoom";
import { type BundledWire, bundledRoutes } from "./wireBundles";
import { directRoute, type RouteEnds, simplifyPolyline, stubLength, stubTips } from "./wireRouter";
import type { RoutedPage } from "./wiresApart";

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
  /** The same for all wires that carry the same between the same devices */
  twinKey: string;
}

export interface PageWire {
  /** While a wire stays as it is, the same record in each drawing: its route is then at hand. */
  wire: WireEnds;
  /** It runs along another one, and neither makes way nor takes room. */
  isFollower?: boolean;
  /** How long the first and last runs stay where there is room; as a rule the stub. */
  reach?: number;
}

export interface PageItems {
  boxes: readonly DeviceLayoutBox[];
  /** The same list while all stand as they did. */
  jacks?: readonly DeviceJacks[];
  /** Each the same record while it stays as it is. */
  flags?: readonly FlagInWay[];
  /** Cables with one free end. Each the same record while it stays as it is. */
  portables?: readonly LaidWire[];
  /** How many wires of the page are drawn as flags, and so are none of those to be routed. */
  flaggedWires?: number;
  snap: boolean;
  /** That of the page, if it is drawn again and again */
  memory?: PageMemory;
}

/**
 * Nobody can follow the lines of a page with more wires, and to find a way for each would silence the
 * window: they run straight across.
 */
export const mostFollowedWires = 5000;

export function routePageWires(
  wires: readonly PageWire[],
  {
    boxes,
    jacks = noJacks,
    flags = [],
    portables = [],
    flaggedWires = 0,
    snap,
    memory = memoryOfPage(""),
  }: PageItems,
): RoutedPage {
  if (wires.length + flaggedWires > mostFollowedWires) {
    const prepared = wires.map((wire) => prepareWire(wire, snap));
    return {
      paths: prepared.map((wire) => wire.fixed ?? directRoute(wire.ends, snap)),
      crowded: [],
    };
  }
  const bodies = flags.map(flagBody);
  const nearObstacles = memory.part(nearObstaclesOf)(boxes, bodies);
  const devices = nearObstacles.slice(0, nearObstacles.length - bodies.length);
  const obstacles = memory.part(routeObstacles)(boxes, [
    ...flagObstacles(flags, devices),
    ...flags.flatMap(flagLabels),
  ]);
  const prepared = withFittingStubs(memory.part(snap ? snappedWires : freeWires)(wires), devices);
  const lines = prepared.filter((_, i) => !wires[i]?.isFollower);
  const stubs = flags.flatMap(flagLines);
  const surroundings = {
    obstacles,
    nearObstacles,
    jacks,
    flagLines: stubs,
    portables,
    snap,
    memory,
  };
  const routed = memory.part(latestRoutes)(
    memory,
    {
      key: "routes",
      inputs: [snap, obstacles, nearObstacles, jacks, ...stubs, ...portables, ...lines],
    },
    () => routeLineWires(lines, surroundings),
  );

  const linePaths = routed.paths.values();
  const paths = prepared.map(({ fixed, ends }, i) => {
    const path = wires[i]?.isFollower ? fixed : linePaths.next().value;
    return path ?? routeWire({ ends, obstacles, snap });
  });
  const narrow = gapsWithoutRoomForFlags(flags, {
    devices: boxes.map(({ x, y, w, h }) => ({ x0: x, y0: y, x1: x + w, y1: y + h })),
    wires: lines.map(({ key }, i) => ({ id: key, path: routed.paths[i] ?? [] })),
  });
  return { paths, crowded: [...routed.crowded, ...narrow] };
}

const noJacks: readonly DeviceJacks[] = [];

/** Most edits move nothing: names, numbers and colours make no difference to the ways. */
const latestRoutes = () => keepValues<RoutedPage>();

/** Ready for the router. */
type PreparedWire = BundledWire;

const preparedWires = (snap: boolean) =>
  keepPerItem(
    (wire: PageWire) => prepareWire(wire, snap),
    ({ wire }) => wire.link.id,
    isSameWire,
  );
const snappedWires = () => preparedWires(true);
const freeWires = () => preparedWires(false);

function isSameWire(
  { wire: a, reach }: PageWire,
  { wire: b, reach: otherReach }: PageWire,
): boolean {
  if (reach !== otherReach) return false;
  if (a === b) return true;
  return (
    a.link.id === b.link.id &&
    a.link.manualLineRoute === b.link.manualLineRoute &&
    a.link.customPoints === b.link.customPoints &&
    a.link.customMidX === b.link.customMidX &&
    isSameRoute([a.fromA, a.toA], [b.fromA, b.toA]) &&
    a.fromSide === b.fromSide &&
    a.toSide === b.toSide &&
    a.twinKey === b.twinKey
  );
}

function prepareWire({ wire, reach = wireStub }: PageWire, snap: boolean): PreparedWire {
  const { link, twinKey, fromA: from, toA: to, fromSide, toSide } = wire;
  const ends = { from, to, fromSide, toSide, fromStub: wireStub, toStub: wireStub };
  const handMade = manualRoute(link, ends, snap);
  const fixed = handMade && isOutsideOfDevices(handMade, ends) ? handMade : null;
  const bundle = `${twinKey}:${fromSide}->${toSide}`;
  return { key: link.id, ends, fixed, reach, bundle };
}

function manualRoute(link: WireEnds["link"], ends: RouteEnds, snap: boolean): Point[] | null {
  if (!link.manualLineRoute) return null;
  const { from, to } = ends;
  const { customPoints, customMidX } = link;
  if (customPoints && customPoints.length > 1) return adjustManualRoute(from, to, customPoints);
  if (customMidX === undefined) return null;

  const tips = stubTips(ends, snap);
  const { x0, x1 } = areaBetween(tips.from, tips.to);
  const x = clamp(customMidX, x0, x1);
  return simplifyPolyline([from, { x, y: from.y }, { x, y: to.y }, to]);
}

/**
 * Where a device has gone to the other side of a hand-made route, this would run back through it, and
 * seem to end at a jack of that side.
 */
function isOutsideOfDevices(route: readonly Point[], { fromSide, toSide }: RouteEnds): boolean {
  const leaves = (jack: Point | undefined, next: Point | undefined, side: Side) =>
    !jack || !next || (next.x - jack.x) * outwardSign(side) >= -TOLERANCE;
  return leaves(route[0], route[1], fromSide) && leaves(route.at(-1), route.at(-2), toSide);
}

/**
 * A hand-made route that equals the automatic one does not pin the wires beside it: all of them
 * then run as if nobody had touched it.
 */
function routeLineWires(wires: readonly PreparedWire[], page: PageSurroundings): RoutedPage {
  if (wires.every(({ fixed }) => !fixed)) return routeWithRelief(wires, page);
  const automatic = routeWithRelief(page.memory.part(automaticWires)(wires), page);
  const isAsRouted = wires.every(
    ({ fixed }, i) => !fixed || isSamePath(simplifyPolyline(fixed), automatic.paths[i] ?? []),
  );
  return isAsRouted ? automatic : routeWithRelief(wires, page);
}

const automaticWires = () =>
  keepPerItem((wire: PreparedWire): PreparedWire => (wire.fixed ? { ...wire, fixed: null } : wire));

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
const LIMIT_SLACK = 2;
/** A longer way round costs more than it helps, and takes long to find. */
const MOST_EXTRA = 2000;
/**
 * Wires in crowded gaps, counted once for each. Where more are in each other's way, nobody can follow
 * them, and to set them apart would take minutes: each keeps its own best way.
 */
const MOST_IN_THE_WAY = 1500;

interface RelievedWire extends RoutedWire {
  wire: PreparedWire;
}

/** Gaps that wires have left to others. */
type Penalties = Map<PreparedWire, readonly CostZone[]>;

function routeWithRelief(lines: readonly PreparedWire[], page: PageSurroundings): RoutedPage {
  const { obstacles, snap, memory } = page;
  const penalties: Penalties = new Map();
  const own = lines.map((wire) => wire.fixed ?? ownWay(wire, page));
  const points = bundledRoutes(lines, own, page);
  let routes = memory.part(steadyRoutes)(
    lines.map((wire, i) => ({ wire, points: points[i] as Point[] })),
  );
  let crowded = crowdedZones(routes, page);
  const inTheWay = crowded.reduce((count, { wires }) => count + wires.length, 0);
  if (inTheWay > MOST_IN_THE_WAY) return { paths: routes.map(({ points }) => points), crowded };
  for (let round = 0; round < MOST_ROUNDS && crowded.length > 0; round++) {
    const leaving = new Set(
      crowded.flatMap((gap) => sendSomeAway(gap, { routes, penalties, page })),
    );
    if (leaving.size === 0) break;
    routes = routes.map((route) => {
      if (!leaving.has(route)) return route;
      const { wire } = route;
      const zones = penalties.get(wire);
      return { wire, points: routeWire({ ends: wire.ends, obstacles, snap, zones }) };
    });
    crowded = crowdedZones(routes, page);
  }
  return nudgeWires(routes, page);
}

/** The same records as in the drawing before where nothing has changed. */
const steadyRoutes = () =>
  keepPerItem(
    (route: RelievedWire) => route,
    ({ wire }) => wire,
    (a, b) => isSameRoute(a.points, b.points),
  );

/**
 * A gap too narrow for the usual room beside devices is still a way: first of all to the jacks in it,
 * and where need be for any wire.
 */
function ownWay({ ends }: PreparedWire, page: PageSurroundings): readonly Point[] {
  const { obstacles, nearObstacles, snap } = page;
  const wayAmong = (obstacles: readonly Area[]) =>
    cachedRoute({ ends, obstacles, snap }, Number.MAX_VALUE);
  return (
    wayAmong(obstacles) ??
    wayAmong(withNarrowGaps(page, stubTips(ends, snap))) ??
    routeWire({ ends, obstacles: nearObstacles, snap })
  );
}

interface Detour {
  route: RelievedWire;
  extra: number;
}

interface ReliefRound {
  routes: readonly RelievedWire[];
  penalties: Penalties;
  page: PageSurroundings;
}

/** Chooses the wires that lose least by another way, and bars the gap to them. */
function sendSomeAway(
  { zone, lanes, wires: ids }: CrowdedZone,
  { routes, penalties, page }: ReliefRound,
): RelievedWire[] {
  const need = zoneDepth(routes, zone) - lanes;
  const barred = { ...zone, cost: Number.POSITIVE_INFINITY };
  const withBarred = (wire: PreparedWire) => [...(penalties.get(wire) ?? []), barred];
  const detourOf = (route: RelievedWire, mostExtra: number) =>
    detourRound({ route, zones: withBarred(route.wire), mostExtra }, page);
  const candidates = routes
    .filter(({ wire }) => !wire.fixed && ids.includes(wire.key))
    .toSorted(compareKeys);

  // Most gaps have enough wires with another way that is just as short, which is quickly found.
  let chosen: Detour[] = [];
  for (const route of candidates) {
    const detour = chosen.length < need && detourOf(route, 0);
    if (detour && detour.extra <= TOLERANCE) chosen.push(detour);
  }
  const others = chosen.length < need ? without(candidates, chosen) : [];
  for (const route of shortestFirst(others, zone)) {
    const worst = chosen.length < need ? undefined : chosen.at(-1);
    const detour = detourOf(route, worst?.extra ?? MOST_EXTRA);
    if (!detour) continue;
    chosen.push(detour);
    chosen.sort((a, b) => a.extra - b.extra || compareKeys(a.route, b.route));
    chosen = chosen.slice(0, need);
  }
  for (const { route } of chosen) penalties.set(route.wire, withBarred(route.wire));
  return chosen.map(({ route }) => route);
}

function without(routes: readonly RelievedWire[], chosen: readonly Detour[]): RelievedWire[] {
  return routes.filter((route) => chosen.every((detour) => detour.route !== route));
}

/** Those that use least of the zone: they are likely to lose least. */
function shortestFirst(routes: readonly RelievedWire[], zone: CostZone): RelievedWire[] {
  const lengths = new Map(routes.map((route) => [route, lengthInZone(route.points, zone)]));
  return routes.toSorted((a, b) => (lengths.get(a) ?? 0) - (lengths.get(b) ?? 0));
}

/** Null where the wire has no other way, or only a much longer one. */
function detourRound(
  { route, zones, mostExtra }: { route: RelievedWire; zones: CostZone[]; mostExtra: number },
  { obstacles, snap }: PageSurroundings,
): Detour | null {
  const { ends } = route.wire;
  const present = routeCost(route.points);
  const likelyCost = present - stubLength(ends, snap) + LIMIT_SLACK;
  const request = { obstacles, snap, ends, zones, likelyCost };
  const detour = cachedRoute(request, likelyCost + mostExtra);
  return detour && { route, extra: routeCost(detour) - present };
}

function compareKeys({ wire: a }: RelievedWire, { wire: b }: RelievedWire): number {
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
