import type { ViewProjection } from "../../../foundations/model/canvas/viewState";
import type {
  DrawPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import type { Box } from "../../../foundations/model/geometry/boxResize";
import type { LineJump } from "../../../foundations/model/geometry/paths";
import type { SceneConnection, UvBounds, UvPoint } from "../../../foundations/model/scene";
import type { TextHeightOf } from "../../../foundations/model/text/textSizes";
import type { SolvedConnection } from "../solver/solveScene";
import { emptyBounds, extendBounds, extendByBounds } from "./viewExtents";
import { conduitLabel, grownBox, longestSegment } from "./viewLabels";
import { addCrossingHops } from "./wireHops";

export interface DrawnConnections {
  shapes: DrawPrimitive[];
  reach: UvBounds;
  /** Labels of components keep clear of conduits. */
  obstacles: Box[];
}

const CONDUIT_CLEARANCE = 1.5;
const STUB_CAP = 5;

/** Conduits and the power wires of racks, with their labels. */
export function drawConnections(
  connections: readonly SolvedConnection[],
  projection: ViewProjection,
  heightOf: TextHeightOf,
): DrawnConnections {
  const drawn: DrawnConnections = { shapes: [], reach: emptyBounds(), obstacles: [] };
  const runs = connections.map((solved) => ({
    solved,
    points: solved.path.map(projection.project),
    lineJumps: undefined as LineJump[] | undefined,
  }));
  if (projection.view === "elevation") {
    const wires = runs.filter(({ solved }) => isRackPower(solved.connection));
    const hopped = addCrossingHops(wires.map(({ points }) => points));
    wires.forEach((wire, i) => {
      wire.points = hopped[i]?.points ?? wire.points;
      wire.lineJumps = hopped[i]?.jumps;
    });
  }
  for (const { solved, points, lineJumps } of runs) {
    for (const point of points) extendBounds(drawn.reach, point);
    if (isRackPower(solved.connection)) {
      const wire = { ...runShape(solved, points), layer: "POWER", stroke: "#111827" } as const;
      drawn.shapes.push({ ...wire, ...(lineJumps && { lineJumps }) });
    } else {
      addConduit(drawn, solved, { points, projection, heightOf });
    }
  }
  return drawn;
}

function isRackPower({ kind, routeHint }: SceneConnection): boolean {
  return kind === "power" && routeHint === "rackPower";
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

interface ConduitRun {
  points: UvPoint[];
  projection: ViewProjection;
  heightOf: TextHeightOf;
}

function addConduit(
  drawn: DrawnConnections,
  solved: SolvedConnection,
  { points, projection, heightOf }: ConduitRun,
): void {
  const { connection, stub } = solved;
  drawn.shapes.push({ ...runShape(solved, points), layer: "CONDUIT", stroke: "#94a3b8" });
  points.forEach((point, i) => {
    const previous = points[i - 1];
    if (previous) drawn.obstacles.push(grownBox(boxBetween(previous, point), CONDUIT_CLEARANCE));
  });
  if (stub) addStubCap(drawn, connection, points);

  const segment = longestSegment(points);
  if (!segment) return;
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
}

function conduitText({ label, tradeSize = 1, kind }: SceneConnection): string {
  return label || `${tradeSize}" ${kind.toUpperCase()}`;
}

/** A short line across the open end of a stub */
function addStubCap(
  drawn: DrawnConnections,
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
