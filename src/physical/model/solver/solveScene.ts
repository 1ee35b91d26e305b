import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Id, SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import {
  addVec3,
  anchorPoint,
  faceNormal,
  isSamePlace,
  isZeroVec3,
  quarterTurn,
  rotateDirectionInPlan,
  rotatePointInPlan,
  type SceneBox,
  scaleVec3,
} from "./boxGeometry";
import { conduitObstacles } from "./conduitObstacles";
import { type ConduitRoute, findRoute, routePath } from "./conduitRoutes";
import { separateTracks } from "./conduitTracks";
import {
  applyEndOffset,
  type ConnectionEndName,
  endOffset,
  fanOut,
  spreadOnPlan,
  spreadOnWall,
} from "./connectionEnds";
import { resolvePlacements } from "./placements";
import { boxOnPlan, tipped } from "./planRoutes";
import { isRackPowerWire } from "./rackPowerLanes";
import { rackPowerRouter } from "./rackPowerRoutes";
import { turnedBoxes } from "./turnedBoxes";

/**
 * Physical views: rooms in three dimensions, seen as elevations, sections and plans. Items say how
 * they are placed, on the floor, on a wall, in a rack or on each other; the solver finds where that
 * is.
 */

/** The scene itself, an elevation's version, or a plan's lists. */
interface SolvableScene {
  components: readonly SceneComponent[];
  connections: readonly SceneConnection[];
}

export interface SolvedConnection {
  connection: SceneConnection;
  /** At least two points */
  path: Vec3[];
  from: ConnectionEnd;
  to: ConnectionEnd;
  /** Ends at a free point instead of a component. */
  stub?: true;
}

export interface SolvedScene<S extends SolvableScene = SolvableScene> {
  scene: S;
  boxes: ReadonlyMap<Id, SceneBox>;
  /** In the order of the scene */
  components: { component: SceneComponent; box: SceneBox }[];
  /** In the order of the scene, without those that lead to a missing component */
  connections: SolvedConnection[];
  errors: string[];
}

export const defaultStubLength = 12;

interface SolveOptions {
  /** The scene is a plan: its conduits run over the floor, not along a wall. */
  isPlan?: boolean;
  /** The drawing's own: model inches for one inch of paper */
  scale?: number;
}

/** Room between two conduits beside each other, in the building and on paper */
const CONDUIT_SPACING = 2.5;
const SPACING_ON_PAPER = 0.03;

/**
 * Boxes and routes of everything in a scene. It never fails: what is wrong with the scene stands
 * in `errors`. Callers solve again whenever the scene has changed.
 */
export function solveScene<S extends SolvableScene>(
  scene: S,
  { isPlan = false, scale = 1 }: SolveOptions = {},
): SolvedScene<S> {
  const { boxes: placed, errors } = resolvePlacements(scene);
  const boxes = isPlan ? placed : turnedBoxes(scene.components, placed);
  const solveConnection = connectionSolver(scene, boxes, { isPlan, scale });
  const connections = scene.connections.flatMap((connection) => {
    const solved = solveConnection(connection);
    if (!solved) errors.push(`Connection ${connection.id} references a missing component`);
    return solved ? keptSolution(solved) : [];
  });
  return {
    scene,
    boxes,
    components: scene.components.flatMap((component) => {
      const box = boxes.get(component.id);
      return box ? [{ component, box }] : [];
    }),
    connections,
    errors,
  };
}

const keptSolutions = new WeakMap<SceneConnection, SolvedConnection>();

/** What runs as before stays the very same record, so that drawings need not look into it. */
function keptSolution(solved: SolvedConnection): SolvedConnection {
  const kept = keptSolutions.get(solved.connection);
  if (kept && isSameSolution(kept, solved)) return kept;
  keptSolutions.set(solved.connection, solved);
  return solved;
}

function isSameSolution(a: SolvedConnection, b: SolvedConnection): boolean {
  return (
    a.stub === b.stub &&
    isSameEnd(a.from, b.from) &&
    isSameEnd(a.to, b.to) &&
    isSamePath(a.path, b.path)
  );
}

function isSameEnd(a: ConnectionEnd, b: ConnectionEnd): boolean {
  return a.axis === b.axis && a.offset === b.offset;
}

function isSamePath(a: readonly Vec3[], b: readonly Vec3[]): boolean {
  const isSameAt = (point: Vec3, i: number) => isSamePlace(point, b[i] ?? point);
  return a === b || (a.length === b.length && a.every(isSameAt));
}

interface SolvedEnd {
  box: SceneBox;
  point: Vec3;
  /** Out of the face */
  direction: Vec3;
  offset: ConnectionEnd;
}

function connectionSolver(
  { components, connections }: SolvableScene,
  boxes: ReadonlyMap<Id, SceneBox>,
  { isPlan, scale }: Required<SolveOptions>,
): (connection: SceneConnection) => SolvedConnection | null {
  const byId = new Map(components.map((component) => [component.id, component]));
  const spreadAxis = isPlan ? spreadOnPlan : spreadOnWall;
  const turnOf = (id: Id) => (isPlan && byId.get(id)?.rotationDeg) || 0;
  const fannedOut = fanOut(connections, boxes, { spreadAxis, turnOf });
  const routeRackPower = rackPowerRouter({ components, connections }, boxes);
  const equipment = components.flatMap((component): [Id, SceneBox][] => {
    const box = boxes.get(component.id);
    if (!box || isAnnotation(component)) return [];
    return [[component.id, isPlan ? boxOnPlan(box, component.rotationDeg) : box]];
  });
  const obstacles = conduitObstacles(new Map(equipment));

  function solveEnd(connection: SceneConnection, name: ConnectionEndName): SolvedEnd | null {
    const end = connection[name];
    const box = end && boxes.get(end.component);
    if (!end || !box) return null;
    const offset = isRackPowerWire(connection)
      ? ({ axis: name === "from" ? "x" : "z", offset: 0 } as const)
      : endOffset(
          { axis: spreadAxis(end.anchor), box },
          fannedOut(connection, name),
          name === "from" ? connection.fromOffset : connection.toOffset,
        );
    const normal = faceNormal(end.anchor);
    const rotation = (!box.facing && byId.get(end.component)?.rotationDeg) || 0;
    const point = applyEndOffset(anchorPoint(box, end.anchor), offset);
    return {
      box,
      point: rotatePointInPlan(point, box.center, rotation),
      direction: rotateDirectionInPlan(quarterTurn(normal, box.facing), rotation),
      offset,
    };
  }

  const ends = new Map(
    connections.map((connection) => {
      const [from, to] = [solveEnd(connection, "from"), solveEnd(connection, "to")];
      return [connection, { from, to }];
    }),
  );
  const inRoom = (place: Vec3) => (isPlan ? tipped(place) : place);

  function conduitRoute(connection: SceneConnection): ConduitRoute | null {
    const { from, to } = ends.get(connection) ?? {};
    if (!from || isRackPowerWire(connection)) return null;
    const at = inRoom(from.point);
    if (!connection.to) {
      const fromDir = isZeroVec3(from.direction) ? { x: 0, y: 0, z: 1 } : from.direction;
      const length = connection.stubLength ?? defaultStubLength;
      const freeEnd = connection.toPoint ?? addVec3(from.point, scaleVec3(fromDir, length));
      const options = { connection, obstacles, isPlan, fromDir: inRoom(fromDir) };
      return findRoute(at, inRoom(freeEnd), options);
    }
    if (!to) return null;
    return findRoute(at, inRoom(to.point), {
      connection,
      obstacles,
      isPlan,
      fromDir: inRoom(from.direction),
      toDir: inRoom(to.direction),
      ...(connection.routeHint === "behindWall" &&
        !isPlan && {
          runDepth: Math.min(from.box.min.y, to.box.min.y),
        }),
    });
  }

  const routes = connections.flatMap((connection) => conduitRoute(connection) ?? []);
  const spacing = Math.max(CONDUIT_SPACING, SPACING_ON_PAPER * scale);
  const separated = separateTracks(
    routes.map(({ track }) => track),
    spacing,
    obstacles,
  );
  const paths = new Map(
    routes.map((route, i) => {
      const path = routePath(route, separated[i] ?? route.track.points);
      return [route.connection, isPlan ? path.map(inRoom) : path];
    }),
  );

  return (connection) => {
    const { from, to } = ends.get(connection) ?? {};
    if (!from) return null;
    const path =
      to && isRackPowerWire(connection)
        ? routeRackPower(connection, from.point, to.point)
        : paths.get(connection);
    if (!path) return null;
    if (to) return { connection, path, from: from.offset, to: to.offset };
    const free = { axis: from.offset.axis, offset: 0 };
    return { connection, path, from: from.offset, to: free, stub: true };
  };
}
