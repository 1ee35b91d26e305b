import type { Id, Point } from "../../../../foundations/model/scene";
import { type Area, areaBetween, flipArea, isSameRoute, TOLERANCE } from "../areas";
import { type CrowdedGap, laneWidth } from "../crowdedGaps";
import { freeChannel, pageFields } from "../freeChannels";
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
  /** In the order of the page. */
  private wires: readonly WireRuns[] = [];
  private readonly known = new WeakMap<object, WireRuns>();
  /** Both by their place across. */
  private readonly upright: LaidRun[] = [];
  private readonly level: LaidRun[] = [];

  /** Each wire is the same record while it stays as it is, wherever it stands in the list. */
  layAll(wires: readonly object[], routes: readonly Route[]): void {
    const before = this.wires;
    this.wires = wires.map((wire, place) => this.placed(wire, place));
    const staying = new Set(this.wires.filter(({ route }, place) => route === routes[place]));
    const leaving = before.filter((wire) => !staying.has(wire));
    // To clear the page is quicker than to take one wire after the other away.
    if (leaving.length > before.length / 2) this.clear(before);
    for (const wire of leaving) this.change(wire, noRoute);
    routes.forEach((route, wire) => {
      this.lay(wire, route);
    });
  }

  lay(wire: number, route: Route): void {
    this.change(this.wires[wire] as WireRuns, route);
  }

  of(wire: number): readonly LaidRun[] {
    return this.wires[wire]?.runs ?? [];
  }

  /** The runs of all wires, or of all but one, that meet an area. */
  runsIn({ x0, y0, x1, y1 }: Area, except?: number): LaidRun[] {
    const found: LaidRun[] = [];
    for (const { runs } of this.wires) {
      for (const run of runs) {
        if (run.wire === except) break;
        if (run.x0 <= x1 && run.x1 >= x0 && run.y0 <= y1 && run.y1 >= y0) found.push(run);
      }
    }
    return found;
  }

  /** What is known of a wire, which may have another place by now. */
  private placed(wire: object, place: number): WireRuns {
    const known = this.known.get(wire) ?? { place, route: noRoute, runs: [], latest: [] };
    this.known.set(wire, known);
    if (known.place === place) return known;
    known.place = place;
    for (const run of known.latest.flatMap(({ runs }) => runs)) run.wire = place;
    return known;
  }

  private change(wire: WireRuns, route: Route): void {
    if (wire.route === route) return;
    for (const run of wire.runs) this.remove(run);
    wire.route = route;
    wire.runs = runsOf(wire, route);
    for (const run of wire.runs) this.add(run);
  }

  private clear(wires: readonly WireRuns[]): void {
    for (const run of this.sharing) run.shares.clear();
    this.sharing.clear();
    this.upright.length = 0;
    this.level.length = 0;
    for (const wire of wires) Object.assign(wire, { route: noRoute, runs: [] });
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
  runs: readonly LaidRun[];
}

interface WireRuns extends LaidRoute {
  /** In the list of the page. */
  place: number;
  /** What the wire had lately, newest first. */
  latest: LaidRoute[];
}

const MOST_LATEST = 8;

/** The same records when a wire comes back to a route: what was found among them then holds. */
function runsOf({ place, latest }: WireRuns, route: Route): readonly LaidRun[] {
  if (route.length === 0) return [];
  const index = latest.findIndex((each) => each.route === route || isSameRoute(each.route, route));
  const [known = { route, runs: runsAlong(route, place, latest) }] =
    index < 0 ? [] : latest.splice(index, 1);
  latest.unshift(known);
  latest.length = Math.min(latest.length, MOST_LATEST);
  return known.runs;
}

/** Where only a part of a route changes, the runs of the others stay the same. */
function runsAlong(route: Route, wire: number, latest: readonly LaidRoute[]): LaidRun[] {
  return route.slice(1).map((b, index) => {
    const area = areaBetween(route[index] as Point, b);
    for (const { runs } of latest) {
      const known = runs[index];
      if (known && isSameArea(known, area)) return known;
    }
    const { x0, y0, x1, y1 } = area;
    const isUpright = x1 - x0 <= TOLERANCE;
    const x = isUpright ? x0 : y0;
    return { wire, index, isUpright, x, x0, y0, x1, y1, shares: new Set() };
  });
}

function isSameArea(a: Area, b: Area): boolean {
  return a.x0 === b.x0 && a.y0 === b.y0 && a.x1 === b.x1 && a.y1 === b.y1;
}

/**
 * Runs on one line, or too close to be told apart, however little they share: where one wire arrives
 * just before the other turns off, the other seems to go straight on. Two corners at one point look
 * like a crossing.
 */
function areOnOneLine(a: LaidRun, b: LaidRun): boolean {
  const apart = Math.abs(a.x - b.x);
  if (a.wire === b.wire || apart >= laneWidth - TOLERANCE) return false;
  const length = a.isUpright
    ? Math.min(a.y1, b.y1) - Math.max(a.y0, b.y0)
    : Math.min(a.x1, b.x1) - Math.max(a.x0, b.x0);
  return apart <= TOLERANCE ? length >= -TOLERANCE : length > TOLERANCE;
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
