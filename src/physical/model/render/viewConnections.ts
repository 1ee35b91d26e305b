import type { ViewProjection } from "../../../foundations/model/canvas/viewProjections";
import type {
  DrawPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { LineJump } from "../../../foundations/model/geometry/paths";
import type { SceneConnection, UvBounds, UvPoint } from "../../../foundations/model/scene";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import type { SolvedConnection } from "../solver/solveScene";
import { type ConduitLabel, type ConduitRun, conduitLabel, longestSegment } from "./conduitLabels";
import { keepDrawings } from "./keptDrawings";
import { emptyBounds, extendBounds } from "./viewExtents";
import { boxBetween, grownBox } from "./viewLabels";
import { addCrossingHops } from "./wireHops";

export interface DrawnConnection {
  shapes: DrawPrimitive[];
  reach: UvBounds;
  /** Labels of components keep clear of conduits and wires. */
  obstacles: Box[];
  /** Drawn over racks and their equipment, not under them */
  inFront: boolean;
  /** It finds its place when all else has one. */
  label?: ConduitLabel;
}

/** How a view looks at its connections */
export interface ConnectionLook {
  /** Equal as long as the other fields are */
  key: string;
  projection: ViewProjection;
  heightOf: TextHeightOf;
}

const CONDUIT_CLEARANCE = 1.5;
const STUB_CAP = 5;

const keepConnection = keepDrawings<SceneConnection, DrawnConnection>();

/** Conduits and the power wires of racks, with their labels. */
export function drawConnections(
  connections: readonly SolvedConnection[],
  look: ConnectionLook,
): DrawnConnection[] {
  const wireLines = powerWireLines(connections, look.projection);
  return connections.map((solved) => {
    const line = wireLines.get(solved);
    return keepConnection(solved.connection, { key: look.key, inputs: [solved, line] }, () =>
      line ? drawPowerWire(solved, line) : drawConduit(solved, look),
    );
  });
}

function runShape(
  { connection, from, to, stub }: SolvedConnection,
  points: UvPoint[],
): Omit<PolylinePrimitive, "layer"> {
  return {
    kind: "polyline",
    id: `conn-${connection.id}`,
    points,
    style: "solid",
    connectionId: connection.id,
    ends: { from, to, ...(stub && { toStub: true }) },
  };
}

// ── Power wires of racks ─────────────────────────────────────────────────────

interface WireLine {
  points: UvPoint[];
  lineJumps?: LineJump[];
}

const keepLines = keepValues<ReadonlyMap<SolvedConnection, WireLine>>();

/** In an elevation the wires hop over each other, so that each line depends on all others. */
function powerWireLines(
  connections: readonly SolvedConnection[],
  { view, project }: ViewProjection,
): ReadonlyMap<SolvedConnection, WireLine> {
  const wires = connections.filter(({ connection }) => isRackPower(connection));
  const [first] = wires;
  if (!first) return new Map();
  return keepLines(first, { key: view, inputs: [project, ...wires] }, () => {
    const plain = wires.map(({ path }) => path.map(project));
    const lines: WireLine[] =
      view === "elevation"
        ? addCrossingHops(plain).map(({ points, jumps }) => ({ points, lineJumps: jumps }))
        : plain.map((points) => ({ points }));
    return new Map(lines.map((line, i) => [wires[i] as SolvedConnection, line]));
  });
}

function isRackPower({ kind, routeHint }: SceneConnection): boolean {
  return kind === "power" && routeHint === "rackPower";
}

function drawPowerWire(solved: SolvedConnection, { points, lineJumps }: WireLine): DrawnConnection {
  const wire = { ...runShape(solved, points), layer: "POWER", stroke: "#111827" } as const;
  const reach = emptyBounds();
  for (const point of points) extendBounds(reach, point);
  return {
    shapes: [{ ...wire, ...(lineJumps && { lineJumps }) }],
    reach,
    obstacles: conduitRuns(points),
    inFront: true,
  };
}

// ── Conduits ─────────────────────────────────────────────────────────────────

function drawConduit(solved: SolvedConnection, look: ConnectionLook): DrawnConnection {
  const { connection, path, stub } = solved;
  const { view, project } = look.projection;
  const points = path.map(project);
  const runs = conduitRuns(points);
  const drawn: DrawnConnection = {
    shapes: [{ ...runShape(solved, points), layer: "CONDUIT", stroke: "#94a3b8" }],
    reach: emptyBounds(),
    obstacles: runs,
    inFront: false,
  };
  for (const point of points) extendBounds(drawn.reach, point);
  if (stub) addStubCap(drawn, connection, points);

  const segment = longestSegment(points);
  if (!segment) return drawn;
  const { id, textSize, labelOffset } = connection;
  const owner = { kind: "conduit", id } as const;
  const spec = { id, text: conduitText(connection), color: "#334155", owner, textSize };
  const label = conduitLabel({ spec, segment, runs }, labelOffset?.[view], look.heightOf);
  return { ...drawn, label };
}

function conduitRuns(points: readonly UvPoint[]): ConduitRun[] {
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    return from ? [{ ...grownBox(boxBetween(from, to), CONDUIT_CLEARANCE), ends: [from, to] }] : [];
  });
}

function conduitText({ label, tradeSize = 1, kind }: SceneConnection): string {
  return label || `${tradeSize}" ${kind.toUpperCase()}`;
}

/** A short line across the open end of a stub */
function addStubCap(
  drawn: DrawnConnection,
  { id }: SceneConnection,
  points: readonly UvPoint[],
): void {
  const [before, end] = points.slice(-2);
  if (!before || !end) return;
  const runsUpright = Math.abs(end.v - before.v) >= Math.abs(end.u - before.u);
  const [du, dv] = runsUpright ? [STUB_CAP / 2, 0] : [0, STUB_CAP / 2];
  const cap = [
    { u: end.u - du, v: end.v - dv },
    { u: end.u + du, v: end.v + dv },
  ];
  for (const point of cap) extendBounds(drawn.reach, point);
  drawn.shapes.push({
    kind: "polyline",
    id: `conn-cap-${id}`,
    layer: "CONDUIT",
    points: cap,
    style: "solid",
    stroke: "#6b7280",
  });
}
