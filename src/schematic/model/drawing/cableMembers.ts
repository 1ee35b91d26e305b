import type { Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import { schematicGrid } from "../geometry/schematicGrid";
import { AreaColumns } from "../routing/areaColumns";
import { type Area, areaBetween } from "../routing/areas";
import { type CombineRun, followLead, withJoints } from "./combineRuns";
import type { PlacedWire } from "./placedWires";

type Path = readonly Point[];

/** How far beside their jacks the wires of a cable may join, the best first */
const jointReaches = [4, 3, 2, 5, 6].map((steps) => steps * schematicGrid);

/**
 * The ways of wires that share a cable. Each runs on the row of its jack until its lead turns off.
 * Where a device or another wire is in the way of one of them, all join the lead beside their jacks:
 * a line that runs along another one would look like a part of it.
 *
 *   ●────────╮        ●─╮
 *   ●──[ ]───┤   →    ●─┤  [ ]
 *   ●────────┴──      ●─┴──────────
 */
export function pathsInCables(
  paths: ReadonlyMap<PlacedWire, Path>,
  runs: ReadonlyMap<PlacedWire, CombineRun>,
  { blocks }: PageGeometry,
): ReadonlyMap<PlacedWire, Path> {
  if (runs.size === 0) return paths;
  const devices = [...blocks.values()].map(({ x, y, w, h }) => {
    return { x0: x, y0: y, x1: x + w, y1: y + h };
  });
  const led = [...paths].filter(([wire]) => (runs.get(wire)?.lead ?? wire) === wire);
  const rows = new AreaColumns([...devices, ...led.flatMap(([, path]) => levelRuns(path))]);
  const uprightsOf = new Map(led.map(([wire, path]) => [wire, uprightRuns(path)]));
  const uprights = new AreaColumns([...uprightsOf.values()].flat());

  const inCables = new Map(paths);
  const inOrder = [...new Set(runs.values())].toSorted((a, b) => (a.id < b.id ? -1 : 1));
  for (const { lead, members } of inOrder) {
    const leadPath = paths.get(lead);
    if (!leadPath) continue;
    const following = members.filter((member) => member !== lead);
    const own = uprightsOf.get(lead);
    const runsOnOthers = (path: Path | null) => [
      ...rowsAtJacks(path ?? []).filter((run) => rows.overlap(run)),
      ...uprightRuns(path ?? []).filter((run) => uprights.overlap(run, own)),
    ];
    let least = Number.POSITIVE_INFINITY;
    let chosen: readonly (Path | null)[] = [];
    for (const shape of [leadPath, ...jointReaches.map((reach) => withJoints(leadPath, reach))]) {
      const ways = following.map((member) => followLead(shape, lead, member));
      const count = ways.flatMap(runsOnOthers).length;
      if (count < least) [least, chosen] = [count, ways];
      if (count === 0) break;
    }
    chosen.forEach((path, i) => {
      if (!path) return;
      inCables.set(following[i] as PlacedWire, path);
      rows.add(rowsAtJacks(path));
      uprights.add(uprightRuns(path));
    });
  }
  return inCables;
}

/** On the rows of the jacks, where no other wire leads the way. */
function rowsAtJacks(path: Path): Area[] {
  return [...levelRuns(path.slice(0, 2)), ...levelRuns(path.slice(-2))];
}

/** As wide as a line: one without width overlaps nothing that runs along it. */
function levelRuns(path: Path): Area[] {
  return runsOf(path).flatMap(({ x0, y0, x1, y1 }) =>
    y0 === y1 ? [{ x0, y0: y0 - 1, x1, y1: y1 + 1 }] : [],
  );
}

function uprightRuns(path: Path): Area[] {
  return runsOf(path).flatMap(({ x0, y0, x1, y1 }) =>
    x0 === x1 ? [{ x0: x0 - 1, y0, x1: x1 + 1, y1 }] : [],
  );
}

function runsOf(path: Path): Area[] {
  return path.slice(1).map((point, i) => areaBetween(path[i] as Point, point));
}
