/*
 * Turns solved connections into what a view draws: polylines, their bounds, the room they take
 * and, for conduits, a label. The power wires of racks get their projected lines first and as a
 * group, because in an elevation the hops of one depend on the others. Then connections are drawn
 * one by one: those with such a line as wires, the rest as conduits. Both stages hand a key and
 * inputs to a keeper, so whatever a drawing reads must be named there.
 */
import type { ViewProjection } from "../../../foundations/model/canvas/viewProjections";
import type {
  DrawPrimitive,
  PolylinePrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import { keepValues } from "../../../foundations/model/editing/keptValues";
import {
  boundsBox,
  boxBetween,
  growBox,
  isInsideBox,
} from "../../../foundations/model/geometry/boxes";
import type { LineJump } from "../../../foundations/model/geometry/paths";
import type { SceneConnection, UvBounds, UvPoint } from "../../../foundations/model/scene";
import { roundHundredths } from "../../../foundations/model/text/lengths";
import { drawnName } from "../../../foundations/model/text/textRules";
import type { SolvedConnection } from "../solver/solveScene";
import { keepDrawings } from "./keptDrawings";
import { longestSegment, movedConduitLabel, waitingConduitLabel } from "./texts/conduitLabels";
import type { WaitingLabel } from "./texts/labelPlacement";
import { inkObstacles, type Obstacle } from "./texts/textRoom";
import type { DrawnLabel, TextHeights } from "./texts/viewLabels";
import { emptyBounds, extendBounds } from "./viewExtents";
import { addCrossingHops } from "./wireHops";

export interface DrawnConnection {
  shapes: DrawPrimitive[];
  /**
   * Covers the run and its stub cap, but not a moved label, which brings its own reach.
   */
  reach: UvBounds;
  /** Drawn over racks and their equipment, not under them */
  inFront: boolean;
  /**
   * Room for texts to avoid: boxes along the run, the stub cap and a moved label. A label that
   * still waits adds nothing here.
   */
  taken: Obstacle[];
  /** It finds its place when all else has one. */
  waitingLabel?: WaitingLabel;
  /** One that the user has moved stays there. */
  movedLabel?: DrawnLabel;
}

/** How a view looks at its connections */
export interface ConnectionLook extends TextHeights {
  /** Equal as long as the other fields are */
  key: string;
  projection: ViewProjection;
  /** All that is seen of the drawing, where that isn't the whole */
  shownPart?: UvBounds;
}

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
    // The callback reads the connection, its line and the look. Only the key stands for the look,
    // so a new field that changes drawings must change that key too.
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
  // The lines of the whole group are kept under its first wire, with all wires as inputs, since a
  // change to one can alter the hops on another.
  return keepLines(first, { key: view, inputs: [project, ...wires] }, () => {
    const plain = wires.map(({ path }) => path.map(project));
    const lines: WireLine[] =
      view === "elevation"
        ? addCrossingHops(plain).map(({ points, jumps }) => ({ points, lineJumps: jumps }))
        : plain.map((points) => ({ points }));
    // Lines are matched to wires by index, so no step before this may drop or reorder them.
    return new Map(lines.map((line, i) => [wires[i] as SolvedConnection, line]));
  });
}

function isRackPower({ kind, routeHint }: SceneConnection): boolean {
  // Power with any other route hint is drawn as a conduit.
  return kind === "power" && routeHint === "rackPower";
}

function drawPowerWire(solved: SolvedConnection, { points, lineJumps }: WireLine): DrawnConnection {
  const wire = { ...runShape(solved, points), layer: "POWER", stroke: "#111827" } as const;
  const reach = emptyBounds();
  for (const point of points) extendBounds(reach, point);
  return {
    shapes: [{ ...wire, ...(lineJumps && { lineJumps }) }],
    reach,
    taken: runsAlong(points),
    inFront: true,
  };
}

// ── Conduits ─────────────────────────────────────────────────────────────────

function drawConduit(solved: SolvedConnection, look: ConnectionLook): DrawnConnection {
  const { connection, path, stub } = solved;
  const { view, project } = look.projection;
  const points = path.map(project);
  const drawn: DrawnConnection = {
    shapes: [{ ...runShape(solved, points), layer: "CONDUIT", stroke: "#94a3b8" }],
    reach: emptyBounds(),
    taken: runsAlong(points),
    inFront: false,
  };
  for (const point of points) extendBounds(drawn.reach, point);
  // Has to come before the label: the cap is added to `drawn` in place, and the return with a
  // moved label copies `taken` as it is by then.
  if (stub) addStubCap(drawn, connection, points);

  const segment = longestSegment(points);
  if (!segment) return drawn;
  const { id, textSize, labelOffset } = connection;
  const owner = { kind: "conduit", id } as const;
  const spec = {
    id,
    text: conduitText(connection),
    color: "#334155",
    owner,
    textSize,
    outlined: view === "plan",
  };
  const { shownPart } = look;
  const offset = labelOffset?.[view];
  const movedLabel = offset && movedConduitLabel(spec, { segment, offset }, look);
  // Judged by the whole reach of the label: one that sticks out of the shown part counts as
  // unseen, and a waiting label takes its place.
  const isSeen = ({ reach }: DrawnLabel) =>
    !shownPart || isInsideBox(boundsBox(reach), boundsBox(shownPart));
  if (movedLabel && isSeen(movedLabel)) {
    return { ...drawn, movedLabel, taken: [...drawn.taken, ...movedLabel.taken] };
  }
  // Where the conduit has no segment in the shown part, or no part is given, the longest segment
  // overall serves.
  const seen = shownPart && longestSegment(points, shownPart);
  return { ...drawn, waitingLabel: waitingConduitLabel(spec, seen ?? segment) };
}

function runsAlong(points: readonly UvPoint[]): Obstacle[] {
  return points.flatMap((to, i) => {
    // Undefined for the first point, so three points give two boxes and a single point gives none.
    const from = points[i - 1];
    // The box of a level or upright run has no height or no width until the margin gives it some.
    return from ? [{ kind: "line", ...growBox(boxBetween(from, to), RUN_MARGIN) }] : [];
  });
}

/** A text nearer to a conduit would be underlined by it. */
const RUN_MARGIN = 1.5;

/**
 * An empty label counts as none. A size of 1.0625 with the kind `power` is then written as 1.06"
 * POWER.
 */
function conduitText({ label, tradeSize = 1, kind }: SceneConnection): string {
  // Typed in millimetres, a size has more decimals than anybody reads.
  return drawnName(label || `${roundHundredths(tradeSize)}" ${kind.toUpperCase()}`);
}

/** A short line across the open end of a stub */
function addStubCap(
  drawn: DrawnConnection,
  { id }: SceneConnection,
  points: readonly UvPoint[],
): void {
  const [before, end] = points.slice(-2);
  if (!before || !end) return;
  // The cap lies square to the last segment. A run that ends upright at u 10, v 40 gets a cap from
  // u 7.5 to u 12.5 at v 40. Equal differences count as upright.
  const runsUpright = Math.abs(end.v - before.v) >= Math.abs(end.u - before.u);
  const [du, dv] = runsUpright ? [STUB_CAP / 2, 0] : [0, STUB_CAP / 2];
  const cap: PolylinePrimitive = {
    kind: "polyline",
    id: `conn-cap-${id}`,
    layer: "CONDUIT",
    points: [
      { u: end.u - du, v: end.v - dv },
      { u: end.u + du, v: end.v + dv },
    ],
    style: "solid",
    stroke: "#6b7280",
  };
  for (const point of cap.points) extendBounds(drawn.reach, point);
  drawn.taken.push(...inkObstacles([cap]));
  drawn.shapes.push(cap);
}
