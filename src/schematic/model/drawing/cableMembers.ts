import type { Point } from "../../../foundations/model/scene";
import type { PageGeometry } from "../geometry/pageGeometry";
import { AreaColumns } from "../routing/areaColumns";
import { type Area, areaBetween } from "../routing/areas";
import { type CombineRun, followLead, withJoints } from "./combineRuns";
import type { PlacedWire } from "./placedWires";

type Path = readonly Point[];

/**
 * The ways of wires that share a cable. Each runs on the row of its jack until its lead turns off.
 * Where a device or another wire is in the way of one of them, all join the lead beside their jacks.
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
  const taken = new AreaColumns([...devices, ...led.flatMap(([, path]) => levelRuns(path))]);

  const inCables = new Map(paths);
  const inOrder = [...new Set(runs.values())].toSorted((a, b) => (a.id < b.id ? -1 : 1));
  for (const { lead, members } of inOrder) {
    const leadPath = paths.get(lead);
    if (!leadPath) continue;
    const following = members.filter((member) => member !== lead);
    const along = (path: Path) => following.map((member) => followLead(path, lead, member));
    const usual = along(leadPath);
    const rows = usual.flatMap((path) => (path ? rowsAtJacks(path) : []));
    const isBlocked = rows.some((row) => taken.overlap(row));
    const chosen = isBlocked ? along(withJoints(leadPath)) : usual;
    chosen.forEach((path, i) => {
      if (!path) return;
      inCables.set(following[i] as PlacedWire, path);
      taken.add(rowsAtJacks(path));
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
  return path.slice(1).flatMap((b, i) => {
    const a = path[i] as Point;
    const { x0, y0, x1, y1 } = areaBetween(a, b);
    return a.y === b.y ? [{ x0, y0: y0 - 1, x1, y1: y1 + 1 }] : [];
  });
}
