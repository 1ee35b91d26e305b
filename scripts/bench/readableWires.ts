/**
 * Whether the wires of a page can be read: what lies on top of what, on pages of catalogue devices in
 * wide and in narrow columns. The narrowest have no room for all their wires; Checks then says so.
 */
import type { Point } from "../../src/foundations/model/scene";
import { type DrawnWires, drawnWires } from "../../src/schematic/model/drawing/drawnWires";
import { flagArea } from "../../src/schematic/model/drawing/flags/flagLayout";
import { pillArea, placedLabels } from "../../src/schematic/model/drawing/labelPlaces";
import { layoutWires } from "../../src/schematic/model/drawing/wireLayout";
import { type PageGeometry, pageGeometry } from "../../src/schematic/model/geometry/pageGeometry";
import { type Area, areaBetween } from "../../src/schematic/model/routing/areas";
import { type CataloguePage, cataloguePages } from "./cataloguePages";

export interface PageFaults {
  /** Wires that run on top of another one. */
  shared: number;
  /** Those of them in a gap of which Checks says nothing. */
  silent: number;
  /** Numbers on other numbers, on flags or below devices. */
  covered: number;
  /** Wires that run through flags: they read as if they ended there. */
  throughFlags: number;
  crossings: number;
  /** Those that look like a joint. */
  withoutHop: number;
}

export const readableWiresMeasurements = [
  { name: "Wires on top of others, on 72 pages", unit: "wires", run: () => sumOf("shared") },
  { name: "  of which Checks says nothing", unit: "wires", run: () => sumOf("silent") },
  { name: "  wire numbers that are covered", unit: "numbers", run: () => sumOf("covered") },
  { name: "  wires through flags", unit: "wires", run: () => sumOf("throughFlags") },
  { name: "  crossings", unit: "crossings", run: () => sumOf("crossings") },
  { name: "  crossings without a hop", unit: "crossings", run: () => sumOf("withoutHop") },
];

let allFaults: PageFaults[] | undefined;

async function sumOf(fault: keyof PageFaults): Promise<number> {
  allFaults ??= cataloguePages().map(pageFaults);
  return allFaults.reduce((sum, faults) => sum + faults[fault], 0);
}

export function pageFaults({
  devices,
  links,
}: Pick<CataloguePage, "devices" | "links">): PageFaults {
  const page = pageGeometry({ devices, links });
  const routed = layoutWires(page, { snap: true });
  const wires = drawnWires(page, routed, "center");
  const runs = [...wires.routes].flatMap(([id, points]) => runsOf(id, points));
  const shared = wiresOnOthers(runs);
  const reported = new Set(routed.flatMap(({ crowdedGap }) => crowdedGap?.wires ?? []));
  return {
    shared: shared.size,
    silent: [...shared].filter((id) => !reported.has(id)).length,
    covered: coveredLabels(page, wires),
    throughFlags: wiresThroughFlags(wires, runs),
    crossings: crossings(runs),
    withoutHop: crossings(
      [...wires.routes].flatMap(([id, route]) => straightParts(id, route, wires.paths.get(id))),
    ),
  };
}

interface Run extends Area {
  wire: string;
}

/** Pieces are named by their wire: "line:wire-1", "stub:wire-1:from". */
function runsOf(pieceId: string, points: readonly Point[]): Run[] {
  const wire = pieceId.split(":")[1] ?? "";
  return points.slice(1).map((b, i) => ({ wire, ...areaBetween(points[i] as Point, b) }));
}

const isLevel = ({ y0, y1 }: Area) => y0 === y1;
const isUpright = ({ x0, x1 }: Area) => x0 === x1;

/** Closer, and nobody can tell two lines apart. */
const SAME_LINE = 3.5;
const LONG_ENOUGH_TO_MISLEAD = 21;

function wiresOnOthers(runs: readonly Run[]): Set<string> {
  const found = new Set<string>();
  runs.forEach((a, i) => {
    for (const b of runs.slice(i + 1)) {
      const areLevel = isLevel(a) && isLevel(b) && Math.abs(a.y0 - b.y0) < SAME_LINE;
      const areUpright = isUpright(a) && isUpright(b) && Math.abs(a.x0 - b.x0) < SAME_LINE;
      const length = areLevel
        ? Math.min(a.x1, b.x1) - Math.max(a.x0, b.x0)
        : Math.min(a.y1, b.y1) - Math.max(a.y0, b.y0);
      const isShared = (areLevel || areUpright) && length >= LONG_ENOUGH_TO_MISLEAD;
      if (isShared && a.wire !== b.wire) found.add(a.wire).add(b.wire);
    }
  });
  return found;
}

function crossings(runs: readonly Run[]): number {
  const upright = runs.filter(isUpright);
  const crossed = (a: Run) =>
    upright.filter((b) => a.wire !== b.wire && isIn(b.x0, a.x0, a.x1) && isIn(a.y0, b.y0, b.y1));
  return runs.filter(isLevel).reduce((count, run) => count + crossed(run).length, 0);
}

/** What is left of the runs beside hops and round corners: two such parts that cross look joined. */
function straightParts(pieceId: string, route: readonly Point[], path = ""): Run[] {
  const parts: Run[] = [];
  let from: Point = { x: 0, y: 0 };
  for (const [, command, numbers = ""] of path.matchAll(/([MLAQ]) ([^MLAQ]+)/g)) {
    const [x = 0, y = 0] = numbers.trim().split(" ").map(Number).slice(-2);
    if (command === "L") parts.push(...runsOf(pieceId, [from, { x, y }]));
    from = { x, y };
  }
  // The top of a hop over several wires lies off the route.
  return parts.filter(
    (part) =>
      route.some(({ y }) => isLevel(part) && y === part.y0) ||
      route.some(({ x }) => isUpright(part) && x === part.x0),
  );
}

function isIn(value: number, low: number, high: number): boolean {
  return value > low + 0.5 && value < high - 0.5;
}

/** Edges that only touch can be read. */
function cover(a: Area, b: Area): boolean {
  const slack = 0.5;
  return a.x0 < b.x1 - slack && a.x1 > b.x0 + slack && a.y0 < b.y1 - slack && a.y1 > b.y0 + slack;
}

function coveredLabels(page: PageGeometry, wires: DrawnWires): number {
  const { flags } = wires;
  const labels = placedLabels(page, wires);
  const ofFlags = flags.flatMap(({ pill, members }) => [pill, ...members.map((each) => each.pill)]);
  const poses = [...labels.flatMap((each) => each.poses), ...ofFlags.flatMap((pose) => pose ?? [])];
  const pills = poses.map(pillArea);
  const blocks = [...page.blocks.values()].map(({ x, y, w, h }) => {
    return { x0: x, y0: y, x1: x + w, y1: y + h };
  });
  const above = [...pills, ...flags.map(({ layout }) => flagArea(layout)), ...blocks];
  return pills.filter((pill) => above.some((other) => other !== pill && cover(pill, other))).length;
}

function wiresThroughFlags({ flags }: DrawnWires, runs: readonly Run[]): number {
  const through = runs.filter(({ wire, x0, y0, x1, y1 }) => {
    const stroke = { x0: x0 - 1, y0: y0 - 1, x1: x1 + 1, y1: y1 + 1 };
    return flags.some((flag) => flag.link.id !== wire && cover(flagArea(flag.layout), stroke));
  });
  return new Set(through.map(({ wire }) => wire)).size;
}
