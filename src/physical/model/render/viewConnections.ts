import type { ViewProjection } from "../../../foundations/model/canvas/viewState";
import type {
  DrawPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { LineJump } from "../../../foundations/model/geometry/paths";
import type { SceneConnection, UvBounds, UvPoint } from "../../../foundations/model/scene";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import type { SolvedConnection } from "../solver/solveScene";
import { keepDrawings } from "./keptDrawings";
import { emptyBounds, extendBounds, extendByBounds } from "./viewExtents";
import { conduitLabel, grownBox, longestSegment } from "./viewLabels";
import { addCrossingHops } from "./wireHops";

export interface DrawnConnection {
  shapes: DrawPrimitive[];
  reach: UvBounds;
  /** Labels of components keep clear of conduits. */
  obstacles: Box[];
  /** Drawn over racks and their equipment, not under them */
  inFront: boolean;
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
    obstacles: [],
    inFront: true,
  };
}

// ── Conduits ─────────────────────────────────────────────────────────────────

function drawConduit(
  solved: SolvedConnection,
  { projection, heightOf }: ConnectionLook,
): DrawnConnection {
  const { connection, path, stub } = solved;
  const points = path.map(projection.project);
  const drawn: DrawnConnection = {
    shapes: [{ ...runShape(solved, points), layer: "CONDUIT", stroke: "#94a3b8" }],
    reach: emptyBounds(),
    obstacles: points.flatMap((point, i) => {
      const previous = points[i - 1];
      return previous ? [grownBox(boxBetween(previous, point), CONDUIT_CLEARANCE)] : [];
    }),
    inFront: false,
  };
  for (const point of points) extendBounds(drawn.reach, point);
  if (stub) addStubCap(drawn, connection, points);

  const segment = longestSegment(points);
  if (!segment) return drawn;
  const { id, textSize, labelOffset } = connection;
  const label = conduitLabel(
    {
      id,
      text: conduitText(connection),
      color: "#334155",
      owner: { kind: "conduit", id },
      textSize,
    },
    { segment, offset: labelOffset?.[projection.view] },
    heightOf,
  );
  drawn.shapes.push(...label.shapes);
  extendByBounds(drawn.reach, label.reach);
  return drawn;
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

function boxBetween(a: UvPoint, b: UvPoint): Box {
  return {
    x: Math.min(a.u, b.u),
    y: Math.min(a.v, b.v),
    w: Math.abs(b.u - a.u),
    h: Math.abs(b.v - a.v),
  };
}
