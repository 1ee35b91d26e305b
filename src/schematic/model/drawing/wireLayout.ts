import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type {
  CableLabelPlacement,
  Id,
  Point,
  SchematicLink,
} from "../../../foundations/model/scene";
import { jacksOnPage } from "../geometry/jackSides";
import type { PageGeometry } from "../geometry/pageGeometry";
import { type RouteSegment, routeSegments } from "../geometry/routePoints";
import type { CrowdedGap } from "../routing/crowdedGaps";
import type { FlagInWay } from "../routing/flagsInWay";
import type { LaidWire } from "../routing/nudging/wireNudging";
import { isSamePath, routePageWires } from "../routing/pageRouting";
import type { DeviceJacks } from "../routing/passedJacks";
import { wireStub } from "../routing/routeObstacles";
import type { Side } from "../wires/connectionRules";
import type { LinkEndPorts } from "../wires/wireEnds";
import { pathsInCables } from "./cableMembers";
import { cableText, endLabelReach } from "./cableTexts";
import { type CombineRun, combineRuns } from "./combineRuns";
import { type DrawnFlag, drawnFlags, type PlacedEnds } from "./flags/flagGroups";
import { flagArea } from "./flags/flagLayout";
import { type LineWire, type SharedLabels, sharedLabels } from "./labelOwners";
import { pillArea } from "./labelPlaces";
import { type PlacedWire, placedWires } from "./placedWires";
import { type PortableLine, portableLines } from "./portableLines";
import { keepWhileEqual } from "./steadyRecords";

/**
 * One wire as every drawing of its page shows it. As long as nothing here changes it stays the same
 * record, through drags and edits: a view that compares it need not look inside. The one thing that
 * hangs on other wires too are the hops of a line; see `DrawnLine`.
 */
export interface WireLayout {
  link: SchematicLink;
  /** The jacks at its ends. */
  endPorts: LinkEndPorts;
  /** Drawn as a line, or as a flag at each end. */
  mode: "line" | "tag";
  /** From jack to jack; empty for flags. */
  points: readonly Point[];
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
  /** Set for a wire in a gap that is too narrow for all its wires and flags. */
  crowdedGap?: CrowdedGap;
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
 * its lists makes no difference to the routes. While devices are dragged, the list stays the same
 * until one of its wires changes.
 */
export function layoutWires(page: PageGeometry, options: WireLayoutOptions): readonly WireLayout[] {
  const wires = placedWires(page);
  const runs = combineRuns(wires);
  const leadOf = (wire: PlacedWire) => runs.get(wire)?.lead ?? wire;
  const isLine = (wire: PlacedWire) => leadOf(wire).link.renderMode !== "tag";
  const { snap, labelPlacement = "center" } = options;
  const hasFlag = (wire: PlacedWire) => wire.link.renderMode === "tag" || !isLine(wire);
  const flags = drawnFlags(
    page,
    wires.filter(hasFlag).map((wire) => placedEnds(wire, isLine(wire))),
    labelPlacement,
  );
  const hasEndLabels = labelPlacement === "ends";
  const reaches = hasEndLabels
    ? labelReaches(wires, runs, { snap, standards: page.standards })
    : null;
  const lines = wires.filter(isLine);
  const routed = routePageWires(
    lines.map((wire) => ({
      wire,
      isFollower: leadOf(wire) !== wire,
      reach: reaches?.get(wire),
    })),
    {
      boxes: page.wiring.deviceIds.flatMap((id) => page.blocks.get(id) ?? []),
      jacks: steadyJacks(page.memory, jacksOnPage(page)),
      flags: flags.map(flagInWay),
      portables: portableLines(page).map(laidCable),
      flaggedWires: wires.length - lines.length,
      snap,
      memory: page.memory,
    },
  );

  const ownPaths = new Map(lines.map((wire, i) => [wire, routed.paths[i] ?? []]));
  const paths = pathsInCables(ownPaths, runs, page);
  const drawn = wires.map((wire): DrawnWire => {
    const known = latestLayouts.get(wire);
    const path = paths.get(wire) ?? [];
    const points = known && isSamePath(known.points, path) ? known.points : path;
    return { wire, run: runs.get(wire), isLine: isLine(wire), points, known };
  });
  const labels = sharedLabels(drawn.filter((wire) => wire.isLine));
  const gaps = gapsByLink(routed.crowded);
  const layouts = drawn.map((wire) => wireLayout(wire, labels, gaps));
  return steadyList(page.wiring, inPageOrder(layouts, page));
}

const steadyJacks = keepWhileEqual<readonly DeviceJacks[]>();
const steadyList = keepWhileEqual<readonly WireLayout[]>(hasSameFields);

function placedEnds(wire: PlacedWire, isLine: boolean): PlacedEnds {
  const { link, fromA: fromTagAnchor, toA: toTagAnchor, fromSide, toSide } = wire;
  return { link, mode: isLine ? "line" : "tag", fromTagAnchor, toTagAnchor, fromSide, toSide };
}

/** The others go round the body of a flag, and may cross its stub and its branches. */
const flagInWay = oncePerRecord((flag: DrawnFlag): FlagInWay => {
  const branches = flag.members.map(({ branch }) => branch).filter(({ length }) => length > 1);
  return {
    id: flag.link.id,
    body: flagArea(flag.layout),
    labels: flag.pill ? [pillArea(flag.pill)] : [],
    lines: [flag.stubPoints, ...branches],
  };
});

const laidCable = oncePerRecord(({ link, points }: PortableLine): LaidWire => {
  return { wire: { key: link.id, fixed: points, reach: 0 }, points };
});

function inPageOrder(layouts: readonly WireLayout[], { wiring, links }: PageGeometry) {
  const ordered = new Array<WireLayout | undefined>(links.length);
  wiring.wires.forEach(({ index }, i) => {
    ordered[index] = layouts[i];
  });
  return ordered.filter((layout) => layout !== undefined);
}

// ── Layouts ──────────────────────────────────────────────────────────────────

interface DrawnWire extends LineWire {
  isLine: boolean;
  /** The latest layout of the wire. */
  known?: WireLayout;
}

function gapsByLink(gaps: readonly CrowdedGap[]): Map<Id, CrowdedGap> {
  // The first gap that names a wire counts.
  return new Map(gaps.toReversed().flatMap((gap) => gap.wires.map((id) => [id, gap])));
}

/** A wire that is edited, or whose ends move, is another record and has none yet. */
const latestLayouts = new WeakMap<PlacedWire, WireLayout>();

function wireLayout(
  { wire, run, isLine, points, known }: DrawnWire,
  labels: SharedLabels,
  gaps: ReadonlyMap<Id, CrowdedGap>,
): WireLayout {
  const sharedLabel = labels.get(wire);
  const showLabel = isLine && sharedLabel !== null;
  const combinedLabel = sharedLabel ?? undefined;
  const crowdedGap = gaps.get(wire.link.id);
  const isAsBefore =
    known?.points === points &&
    (known.mode === "line") === isLine &&
    known.showLabel === showLabel &&
    known.combinedLabel === combinedLabel &&
    known.combined?.id === run?.id &&
    known.combined?.leadLinkId === run?.lead.link.id &&
    isSameGap(known.crowdedGap, crowdedGap);
  if (isAsBefore) return known;

  const layout: WireLayout = {
    link: wire.link,
    endPorts: wire.endPorts,
    mode: isLine ? "line" : "tag",
    points,
    fromTagAnchor: wire.fromA,
    toTagAnchor: wire.toA,
    fromSide: wire.fromSide,
    toSide: wire.toSide,
    showLabel,
    combinedLabel,
    combined: run && { id: run.id, leadLinkId: run.lead.link.id },
    ...(isLine ? routeRuns(points) : noRuns),
    crowdedGap,
  };
  latestLayouts.set(wire, layout);
  return layout;
}

function isSameGap(a: CrowdedGap | undefined, b: CrowdedGap | undefined): boolean {
  if (!a || !b) return a === b;
  return a.key === b.key && a.depth === b.depth && hasSameFields(a.wires, b.wires);
}

type RouteRuns = Pick<WireLayout, "segments" | "fromHoriz" | "toHoriz">;

const noRuns: RouteRuns = { segments: [], fromHoriz: null, toHoriz: null };

function routeRuns(points: readonly Point[]): RouteRuns {
  return {
    segments: routeSegments(points),
    fromHoriz: levelRun(points[0], points[1]),
    toHoriz: levelRun(points.at(-2), points.at(-1)),
  };
}

function levelRun(a: Point | undefined, b: Point | undefined): LevelRun | null {
  if (!a || !b || Math.abs(a.y - b.y) >= 0.5 || Math.abs(a.x - b.x) <= 0.5) return null;
  return { y: a.y, x0: Math.min(a.x, b.x), x1: Math.max(a.x, b.x) };
}

// ── Room for labels at the ends ──────────────────────────────────────────────

/** Wires side by side keep runs of the same length, so that they turn off together. */
function labelReaches(
  wires: readonly PlacedWire[],
  runs: ReadonlyMap<PlacedWire, CombineRun>,
  { snap, standards }: Pick<WireLayoutOptions, "snap"> & Pick<PageGeometry, "standards">,
): Map<PlacedWire, number> {
  const longest = new Map<string, number>();
  for (const wire of wires) {
    const key = parallelRunKey(wire, runs.get(wire));
    const reach = endLabelReach(cableText(wire.link, standards), snap);
    longest.set(key, Math.max(reach, longest.get(key) ?? wireStub));
  }
  return new Map(
    wires.map((wire) => [wire, longest.get(parallelRunKey(wire, runs.get(wire))) ?? wireStub]),
  );
}

function parallelRunKey({ twinKey, fromSide, toSide }: PlacedWire, run?: CombineRun): string {
  return run ? `run:${run.id}` : `${twinKey}:${fromSide}->${toSide}`;
}
