import type { Id, Point } from "../../../../foundations/model/scene";
import { type Area, areaBetween, flipArea, isSameRoute, TOLERANCE } from "../areas";
import { type CrowdedGap, laneWidth } from "../crowdedGaps";
import { freeChannel, pageFields } from "../freeChannels";
import { differences } from "../keptByPlace";
import { firstFrom } from "./sortedLists";

/** Wires that lie on top of each other: nobody can tell which of them goes where. */

type Route = readonly Point[];
const noRoute: Route = [];

export interface LaidRun extends Area {
  /** Place of its wire in the list. */
  wire: number;
  /** Place in its route. */
  index: number;
  isUpright: boolean;
  /** Where it stands among the runs of its kind. */
  x: number;
  /** The runs of other wires on its line. */
  shares: Set<LaidRun>;
}

/**
 * The runs of all wires of a page. Most of them stay as they were in the drawing before: only those
 * that changed are looked at.
 */
export class LaidRuns {
  /** All that share a line with another one. */
  readonly sharing = new Set<LaidRun>();
  private readonly routes: Route[] = [];
  private readonly ofWires: LaidRun[][] = [];
  /** What each wire had lately, newest first; see `runsOf`. */
  private readonly latest: LaidRoute[][] = [];
  /** Both by their place across. */
  private readonly upright: LaidRun[] = [];
  private readonly level: LaidRun[] = [];

  layAll(routes: readonly Route[]): void {
    const { gone } = differences(this.routes, routes);
    // To clear the page is quicker than to take one wire after the other away.
    if (gone.length > routes.length / 2) this.clear();
    for (let wire = 0; wire < Math.max(routes.length, this.routes.length); wire++) {
      this.lay(wire, routes[wire] ?? noRoute);
    }
    this.routes.length = routes.length;
    this.ofWires.length = routes.length;
  }

  lay(wire: number, route: Route): void {
    if (this.routes[wire] === route) return;
    for (const run of this.ofWires[wire] ?? []) this.remove(run);
    this.routes[wire] = route;
    this.ofWires[wire] = this.runsOf(wire, route);
    for (const run of this.ofWires[wire] ?? []) this.add(run);
  }

  of(wire: number): readonly LaidRun[] {
    return this.ofWires[wire] ?? [];
  }

  /** The runs of all wires, or of all but one, that meet an area. */
  runsIn({ x0, y0, x1, y1 }: Area, except?: number): LaidRun[] {
    const found: LaidRun[] = [];
    for (const runs of this.ofWires) {
      for (const run of runs) {
        if (run.wire === except) break;
        if (run.x0 <= x1 && run.x1 >= x0 && run.y0 <= y1 && run.y1 >= y0) found.push(run);
      }
    }
    return found;
  }

  /** The same records when a wire comes back to a route: what was found among them then holds. */
  private runsOf(wire: number, route: Route): LaidRun[] {
    this.latest[wire] ??= [];
    const latest = this.latest[wire];
    const place = latest.findIndex(
      (each) => each.route === route || isSameRoute(each.route, route),
    );
    const [known = { route, runs: newRuns(wire, route) }] =
      place < 0 ? [] : latest.splice(place, 1);
    latest.unshift(known);
    latest.length = Math.min(latest.length, MOST_LATEST);
    return known.runs;
  }

  private clear(): void {
    for (const run of this.sharing) run.shares.clear();
    this.sharing.clear();
    for (const list of [this.routes, this.ofWires, this.upright, this.level]) list.length = 0;
  }

  private add(run: LaidRun): void {
    const line = run.isUpright ? this.upright : this.level;
    for (let i = firstFrom(line, run.x - laneWidth); i < line.length; i++) {
      const other = line[i] as LaidRun;
      if (other.x - run.x >= laneWidth - TOLERANCE) break;
      if (!areOnOneLine(run, other)) continue;
      run.shares.add(other);
      other.shares.add(run);
      this.sharing.add(run).add(other);
    }
    line.splice(firstFrom(line, run.x), 0, run);
  }

  private remove(run: LaidRun): void {
    const line = run.isUpright ? this.upright : this.level;
    line.splice(line.indexOf(run, firstFrom(line, run.x)), 1);
    this.sharing.delete(run);
    for (const other of run.shares) {
      other.shares.delete(run);
      if (other.shares.size === 0) this.sharing.delete(other);
    }
    run.shares.clear();
  }
}

interface LaidRoute {
  route: Route;
  runs: LaidRun[];
}

const MOST_LATEST = 8;

function newRuns(wire: number, route: Route): LaidRun[] {
  return route.slice(1).map((b, index) => {
    const { x0, y0, x1, y1 } = areaBetween(route[index] as Point, b);
    const isUpright = x1 - x0 <= TOLERANCE;
    const x = isUpright ? x0 : y0;
    return { wire, index, isUpright, x, x0, y0, x1, y1, shares: new Set() };
  });
}

/**
 * Runs on one line, or too close to be told apart. Where only their ends meet they can be, unless one
 * goes on just where the other turns off: two corners at one point look like a crossing.
 */
function areOnOneLine(a: LaidRun, b: LaidRun): boolean {
  const apart = Math.abs(a.x - b.x);
  if (a.wire === b.wire || apart >= laneWidth - TOLERANCE) return false;
  const length = a.isUpright
    ? Math.min(a.y1, b.y1) - Math.max(a.y0, b.y0)
    : Math.min(a.x1, b.x1) - Math.max(a.x0, b.x0);
  return length > laneWidth + TOLERANCE || (apart <= TOLERANCE && Math.abs(length) <= TOLERANCE);
}

// ── Gaps that are too narrow ─────────────────────────────────────────────────

/** The gaps in which wires lie on top of each other, each once. */
export function narrowGaps(
  runs: readonly LaidRun[],
  { laid, keys, obstacles }: { laid: LaidRuns; keys: readonly Id[]; obstacles: readonly Area[] },
): CrowdedGap[] {
  const fields = pageFields(obstacles);
  const gaps = new Map<string, CrowdedGap>();
  for (const run of runs) {
    const { isUpright, x } = run;
    const own = isUpright ? run : flipArea(run);
    for (const partner of run.shares) {
      const other = isUpright ? partner : flipArea(partner);
      const line = { x, y0: Math.max(own.y0, other.y0), y1: Math.min(own.y1, other.y1) };
      const { x0, x1 } = freeChannel(isUpright ? fields.upright : fields.level, line);
      const y = (line.y0 + line.y1) / 2;
      const across = { x0, y0: y, x1, y1: y };
      const beside = laid
        .runsIn(isUpright ? across : flipArea(across))
        .filter((each) => each.isUpright === isUpright);
      const key = `${isUpright ? "v" : "h"}${x0},${x1}`;
      const depth = beside.length;
      const lanes = lanesTaken(beside);
      const known = gaps.get(key) ?? { key, depth, lanes, wires: [] };
      const isWorse = depth - lanes > known.depth - known.lanes;
      const wires = new Set([...known.wires, ...beside.map(({ wire }) => keys[wire] as Id)]);
      gaps.set(key, { key, ...(isWorse ? { depth, lanes } : known), wires: [...wires].sort() });
    }
  }
  return [...gaps.values()].sort((p, q) => (p.key < q.key ? -1 : 1));
}

/** Places across that are far enough from each other. */
function lanesTaken(runs: readonly LaidRun[]): number {
  let count = 0;
  let latest = Number.NEGATIVE_INFINITY;
  for (const { x } of runs.toSorted((a, b) => a.x - b.x)) {
    if (x - latest < laneWidth - TOLERANCE) continue;
    latest = x;
    count++;
  }
  return count;
}
