import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Id, Vec3 } from "../../../foundations/model/scene";
import { addVec3 } from "../solver/boxGeometry";
import type { ConnectionEndName } from "../solver/connectionEnds";
import { defaultStubLength, type SolvedConnection } from "../solver/solveScene";
import type { SeenConnection } from "./viewConnections";
import type { Range } from "./viewExtents";
import type { ViewFrame } from "./viewFrame";

/**
 * The conduits and wires between things that a view shows. In a section, one that leads to something
 * outside of its cut is drawn as far as it lies in the cut.
 */
export function seenConnections(
  connections: readonly SolvedConnection[],
  { cut, beyondCut }: Pick<ViewFrame, "cut" | "beyondCut">,
  shownIds: ReadonlySet<Id>,
): SeenConnection[] {
  return connections.flatMap((solved): SeenConnection | [] => {
    const { from, to } = solved.connection;
    const [isFromSeen, isToSeen] = [from, to ?? from].map((end) => shownIds.has(end.component));
    if (isFromSeen && isToSeen) return solved;
    if (!cut || !to || solved.connection.kind !== "conduit") return [];
    if (isFromSeen && beyondCut.has(to.component)) return leavingConduit(solved, "to", cut);
    if (isToSeen && beyondCut.has(from.component)) return leavingConduit(solved, "from", cut);
    return [];
  });
}

const keepLeaving = keepValues<SeenConnection>();

function leavingConduit(
  solved: SolvedConnection,
  leaves: ConnectionEndName,
  { min, max }: Range,
): SeenConnection {
  return keepLeaving(solved, { key: leaves, inputs: [min, max] }, () => {
    const outwards = leaves === "to" ? solved.path : solved.path.toReversed();
    const path = visiblePart(pathWithin(outwards, { min, max }));
    return { ...solved, path: leaves === "to" ? path : path.reverse(), leaves };
  });
}

/** From its first point, which may lie at the very edge, to where it leaves the cut */
function pathWithin([start, ...rest]: readonly Vec3[], cut: Range): Vec3[] {
  if (!start) return [];
  const [min, max] = [Math.min(cut.min, start.x), Math.max(cut.max, start.x)];
  const path = [start];
  for (const point of rest) {
    const last = path.at(-1) ?? start;
    if (point.x >= min && point.x <= max) {
      path.push(point);
      continue;
    }
    const edge = point.x < min ? min : max;
    const share = (edge - last.x) / (point.x - last.x);
    const along = (axis: "y" | "z") => last[axis] + share * (point[axis] - last[axis]);
    path.push({ x: edge, y: along("y"), z: along("z") });
    break;
  }
  return path;
}

/** Shorter ones would be lost behind what they come from. */
const LEAST_LENGTH = 4;

/** One that runs along the wall at once would be a mere point: it is drawn as a stub. */
function visiblePart(path: readonly Vec3[]): Vec3[] {
  const [start] = path;
  const reach = start
    ? path.map(({ y, z }) => Math.max(Math.abs(y - start.y), Math.abs(z - start.z)))
    : [];
  if (!start || Math.max(...reach) >= LEAST_LENGTH) return [...path];
  return [start, addVec3(start, { x: 0, y: 0, z: defaultStubLength })];
}
