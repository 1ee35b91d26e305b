import type {
  CableLabelPlacement,
  Id,
  Point,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { textWidth } from "../../../foundations/model/text/drawingFont";
import { schematicGrid } from "../geometry/jackPositions";
import { linkEndSide, portAnchor } from "../geometry/jackSides";
import { type DeviceBlock, type PageGeometry, sortById } from "../geometry/pageGeometry";
import { type RouteSegment, routeSegments } from "../geometry/routePoints";
import type { CrowdedZone } from "../routing/crowdedGaps";
import { isSamePath, type RoutedPage, routePageWires } from "../routing/pageRouting";
import { wireStub } from "../routing/routeObstacles";
import { formatLabel } from "../standards/signalLookups";
import type { Side } from "../wires/connectionRules";
import { type CombineRun, combineRuns, followLead, type PlacedWire } from "./combineRuns";
import { wireLabelOwners } from "./labelOwners";
import { crossedRoutes, type StraightRuns, wirePathData } from "./wirePaths";

/** One wire as every drawing of its page shows it. */
export interface WireLayout {
  link: SchematicLink;
  /** Drawn as a line, or as a flag at each end. */
  mode: "line" | "tag";
  /** From jack to jack. Flags have a route too, which nobody sees. */
  points: readonly Point[];
  /** The line with its hops over other lines; empty for flags. */
  readonly pathD: string;
  fromTagAnchor: Point;
  toTagAnchor: Point;
  fromSide: Side;
  toSide: Side;
  showLabel: boolean;
  /** The label where it stands for several wires. */
  combinedLabel?: string;
  /** The cable that the wire runs in, and the wire that the others follow. */
  combined?: { id: Id; leadLinkId: Id };
  /** The level runs at the jacks: by them the user takes a wire end to another jack. */
  fromHoriz: LevelRun | null;
  toHoriz: LevelRun | null;
  segments: readonly RouteSegment[];
  /** Set for a line in a gap that is too narrow for all its wires. */
  crowdedGap?: CrowdedZone;
}

export interface LevelRun {
  y: number;
  x0: number;
  x1: number;
}

export interface WireLayoutOptions {
  snap: boolean;
  /** As the page has it; "center" by default. */
  labelPlacement?: CableLabelPlacement;
}

/**
 * All wires of a page that have both their devices there, in the order of the page. The order of
 * its lists makes no difference to the routes.
 */
export function layoutWires(page: PageGeometry, options: WireLayoutOptions): WireLayout[] {
  const wires = placedWires(page);
  const runs = combineRuns(wires);
  const leadOf = (wire: PlacedWire) => runs.get(wire)?.lead ?? wire;
  const isLine = (wire: PlacedWire) => leadOf(wire).link.renderMode !== "tag";
  const hasEndLabels = options.labelPlacement === "ends";
  const reaches = hasEndLabels ? labelReaches(wires, runs, options.snap) : null;
  const routed = routePageWires(
    wires.map((wire) => {
      // Those that follow a lead take no room of their own.
      const mode = isLine(wire) && leadOf(wire) === wire ? "line" : "tag";
      return { wire, mode, reach: reaches?.get(wire) };
    }),
    blocksById(page),
    options.snap,
  );
  const paths = pathsAlongLeads(wires, runs, routed);
  for (const [wire, path] of paths) paths.set(wire, keptPath(wire.link, path));

  const lines = wires
    .filter(isLine)
    .map((wire) => ({ wire, run: runs.get(wire), points: paths.get(wire) ?? [] }));
  const drawing: PageDrawing = {
    runs,
    labels: wireLabelOwners(lines),
    gaps: gapsByLink(routed.crowded),
    crossed: onFirstUse(() => crossedRoutes(lines.map(({ points }) => points))),
  };
  const layouts = new Map(
    wires.map((wire) => {
      const mode = isLine(wire) ? "line" : "tag";
      const points = paths.get(wire) ?? [];
      return [wire.link.id, new DrawnWire(wire, { mode, points }, drawing)];
    }),
  );
  return page.links.flatMap(({ id }) => layouts.get(id) ?? []);
}

/**
 * The path that a wire had when it was last laid out. A route that did not change stays the same
 * list, so that nobody computes or draws anew what hangs on it.
 */
const latestPaths = new WeakMap<SchematicLink, readonly Point[]>();

function keptPath(link: SchematicLink, path: readonly Point[]): readonly Point[] {
  const latest = latestPaths.get(link);
  if (latest && isSamePath(latest, path)) return latest;
  latestPaths.set(link, path);
  return path;
}

/** The order of the blocks settles which of several equal routes a wire takes. */
function blocksById({ devices, blocks }: PageGeometry): DeviceBlock[] {
  return sortById(devices).flatMap(({ id }) => blocks.get(id) ?? []);
}

function placedWires(page: PageGeometry): PlacedWire[] {
  return sortById(page.links).flatMap((link) => {
    const { from, to, portable } = link;
    const fromDevice = page.blocks.get(from.deviceId)?.device;
    const toDevice = to && page.blocks.get(to.deviceId)?.device;
    if (portable || !to || !fromDevice || !toDevice) return [];
    const start = placedEnd(fromDevice, from, page);
    const end = placedEnd(toDevice, to, page);
    return {
      link: link as PlacedWire["link"],
      fromA: start.anchor,
      toA: end.anchor,
      fromSide: start.side,
      toSide: end.side,
    };
  });
}

/** Where a wire end meets its jack, and on which side of the device. */
export function placedEnd(
  device: SchematicDevice,
  end: SchematicLink["from"],
  page: PageGeometry,
): { side: Side; anchor: Point } {
  const side = linkEndSide(device, end, page);
  return { side, anchor: portAnchor(device, { portId: end.portId, side }, page) };
}

/** The members of a run drawn as a line follow the route of their lead. */
function pathsAlongLeads(
  wires: readonly PlacedWire[],
  runs: ReadonlyMap<PlacedWire, CombineRun>,
  { paths }: RoutedPage,
): Map<PlacedWire, readonly Point[]> {
  const own = new Map(wires.map((wire, i) => [wire, paths[i] ?? []]));
  return new Map(
    wires.map((wire) => {
      const path = own.get(wire) ?? [];
      const lead = runs.get(wire)?.lead;
      if (!lead || lead === wire || lead.link.renderMode === "tag") return [wire, path];
      return [wire, followLead(own.get(lead) ?? [], lead, wire) ?? path];
    }),
  );
}

// ── Layouts ──────────────────────────────────────────────────────────────────

/** What the layout of a wire takes from the others. */
interface PageDrawing {
  runs: ReadonlyMap<PlacedWire, CombineRun>;
  labels: ReadonlyMap<PlacedWire, string | undefined>;
  gaps: ReadonlyMap<Id, CrowdedZone>;
  crossed: () => StraightRuns;
}

function gapsByLink(gaps: readonly CrowdedZone[]): Map<Id, CrowdedZone> {
  // The first gap that names a wire counts.
  return new Map(gaps.toReversed().flatMap((gap) => gap.wires.map((id) => [id, gap])));
}

/** A class, as its path text is made on demand: most drawings use that of `wirePathMap`. */
class DrawnWire implements WireLayout {
  readonly link: SchematicLink;
  readonly mode: "line" | "tag";
  readonly points: readonly Point[];
  readonly fromTagAnchor: Point;
  readonly toTagAnchor: Point;
  readonly fromSide: Side;
  readonly toSide: Side;
  readonly showLabel: boolean;
  readonly combinedLabel?: string;
  readonly combined?: { id: Id; leadLinkId: Id };
  readonly fromHoriz: LevelRun | null;
  readonly toHoriz: LevelRun | null;
  readonly segments: readonly RouteSegment[];
  readonly crowdedGap?: CrowdedZone;
  readonly #crossed: () => StraightRuns;

  constructor(
    wire: PlacedWire,
    { mode, points }: Pick<WireLayout, "mode" | "points">,
    { runs, labels, gaps, crossed }: PageDrawing,
  ) {
    const isLine = mode === "line";
    const run = runs.get(wire);
    const { segments, fromHoriz, toHoriz } = isLine ? routeRuns(points) : noRuns;
    this.link = wire.link;
    this.mode = mode;
    this.points = points;
    this.fromTagAnchor = wire.fromA;
    this.toTagAnchor = wire.toA;
    this.fromSide = wire.fromSide;
    this.toSide = wire.toSide;
    this.showLabel = isLine && labels.has(wire);
    this.combinedLabel = labels.get(wire);
    this.combined = run && { id: run.id, leadLinkId: run.lead.link.id };
    this.fromHoriz = fromHoriz;
    this.toHoriz = toHoriz;
    this.segments = segments;
    this.crowdedGap = isLine ? gaps.get(wire.link.id) : undefined;
    this.#crossed = crossed;
  }

  get pathD(): string {
    return this.mode === "line" ? wirePathData(this.points, this.#crossed()) : "";
  }
}

type RouteRuns = Pick<WireLayout, "segments" | "fromHoriz" | "toHoriz">;

const noRuns: RouteRuns = { segments: [], fromHoriz: null, toHoriz: null };
const runsOfRoute = new WeakMap<readonly Point[], RouteRuns>();

function routeRuns(points: readonly Point[]): RouteRuns {
  let runs = runsOfRoute.get(points);
  if (!runs) {
    const fromHoriz = levelRun(points[0], points[1]);
    const toHoriz = levelRun(points.at(-2), points.at(-1));
    runs = { segments: routeSegments(points), fromHoriz, toHoriz };
    runsOfRoute.set(points, runs);
  }
  return runs;
}

function levelRun(a: Point | undefined, b: Point | undefined): LevelRun | null {
  if (!a || !b || Math.abs(a.y - b.y) >= 0.5 || Math.abs(a.x - b.x) <= 0.5) return null;
  return { y: a.y, x0: Math.min(a.x, b.x), x1: Math.max(a.x, b.x) };
}

/** Most drawings never ask for it, and it takes as long as all the rest. */
function onFirstUse<Value>(make: () => Value): () => Value {
  let made: { value: Value } | undefined;
  return () => {
    made ??= { value: make() };
    return made.value;
  };
}

// ── Room for labels at the ends ──────────────────────────────────────────────

/** Middle of an end label, along the wire from its jack. */
export const labelEndOffset = 30;
const LABEL_GAP = 7;

const cablePillFont = { size: 8.5, weight: 700 } as const;
const MIN_PILL_WIDTH = 26;
const PILL_MARGIN = 10;

export function cablePillWidth(text: string): number {
  const { size, weight } = cablePillFont;
  return Math.max(MIN_PILL_WIDTH, textWidth(text, size, weight) + PILL_MARGIN);
}

/** What a wire is called on its label: its number, else what it carries. */
export function cableText(link: Pick<SchematicLink, "cableId" | "format">): string {
  return link.cableId?.trim() || formatLabel(link.format);
}

/** How long a run must be so that an end label finds room on it. */
export function endLabelReach(text: string, snap = true): number {
  const reach = labelEndOffset + cablePillWidth(text) / 2 + LABEL_GAP;
  return snap ? Math.ceil(reach / schematicGrid - 1e-9) * schematicGrid : reach;
}

/** Wires side by side keep runs of the same length, so that they turn off together. */
function labelReaches(
  wires: readonly PlacedWire[],
  runs: ReadonlyMap<PlacedWire, CombineRun>,
  snap: boolean,
): Map<PlacedWire, number> {
  const longest = new Map<string, number>();
  for (const wire of wires) {
    const key = parallelRunKey(wire, runs.get(wire));
    const reach = endLabelReach(cableText(wire.link), snap);
    longest.set(key, Math.max(reach, longest.get(key) ?? wireStub));
  }
  return new Map(
    wires.map((wire) => [wire, longest.get(parallelRunKey(wire, runs.get(wire))) ?? wireStub]),
  );
}

function parallelRunKey({ link, fromSide, toSide }: PlacedWire, run?: CombineRun): string {
  if (run) return `run:${run.id}`;
  const { from, to, format, signal } = link;
  return `${from.deviceId}->${to.deviceId}:${format}:${signal}:${fromSide}->${toSide}`;
}
