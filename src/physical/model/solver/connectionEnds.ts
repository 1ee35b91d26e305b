import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import { clamp } from "../../../foundations/model/geometry/clamp";
import type { AnchorName, Id, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import {
  anchorPoint,
  faceNormal,
  nearlyEqual,
  rotatePointInPlan,
  type SceneBox,
} from "./boxGeometry";

export type ConnectionEndName = "from" | "to";

const FAN_OUT_SPACING = 2.5;
/** From the middle of an end to the edge of its side */
const EDGE_GAP = 0.5;

/**
 * How far each end stands from the middle of its side. Those that share a side stand next to each
 * other in the order of where they lead, so that no two of them cross at once:
 *
 *      │  │  │
 *   ┌──●──●──●──┐
 */
export function fanOut(
  connections: readonly SceneConnection[],
  boxes: ReadonlyMap<Id, SceneBox>,
  { spreadAxis, turnOf }: SeenSides,
): (connection: SceneConnection, end: ConnectionEndName) => number {
  const sides = new Map<string, { side: Side; ends: SharedEnd[] }>();
  const addEnd = (connection: SceneConnection, end: ConnectionEndName) => {
    const own = connection[end];
    const box = own && boxes.get(own.component);
    if (!own || !box) return;
    const axis = spreadAxis(own.anchor);
    const side = { axis, box };
    const other = connection[end === "from" ? "to" : "from"];
    const otherBox = other && boxes.get(other.component);
    const target =
      other && otherBox
        ? rotatePointInPlan(
            anchorPoint(otherBox, other.anchor),
            otherBox.center,
            turnOf(other.component),
          )
        : (connection.toPoint ?? box.center);
    // The side turns with its component.
    const seen = rotatePointInPlan(target, box.center, -turnOf(own.component));
    const towards = seen[axis] - box.center[axis];
    const key = `${own.component}:${own.anchor}`;
    const shared = sides.get(key) ?? { side, ends: [] };
    shared.ends.push({ connection, end, towards });
    sides.set(key, shared);
  };
  for (const connection of connections) {
    addEnd(connection, "from");
    addEnd(connection, "to");
  }

  const offsets = {
    from: new Map<SceneConnection, number>(),
    to: new Map<SceneConnection, number>(),
  };
  for (const { side, ends } of sides.values()) {
    ends.sort((a, b) => a.towards - b.towards);
    const last = ends.length - 1;
    const spacing = Math.min(FAN_OUT_SPACING, (2 * sideReach(side)) / Math.max(1, last));
    for (const [i, { connection, end, towards }] of ends.entries()) {
      const isOpposite = nearlyEqual(keepEndOnSide(towards, side), towards);
      const isLoneStub = last === 0 && !connection.to && isOpposite;
      // Nobody clicks exactly opposite the middle: a stub for itself runs straight to where it was drawn.
      offsets[end].set(connection, isLoneStub ? towards : (i - last / 2) * spacing);
    }
  }
  return (connection, end) => offsets[end].get(connection) ?? 0;
}

/** How a drawing shows the sides of its components */
interface SeenSides {
  spreadAxis: SpreadAxis;
  /** Degrees */
  turnOf: (component: Id) => number;
}

/** A side of a component, as far as ends can move on it */
interface Side {
  axis: ConnectionEnd["axis"];
  box: SceneBox;
}

interface SharedEnd {
  connection: SceneConnection;
  end: ConnectionEndName;
  /** Where the connection leads, from the middle of the side */
  towards: number;
}

/** The offset that the user gave an end, or its place beside those that share its side. */
export function endOffset(
  side: Side,
  fannedOut: number,
  ownOffset: number | undefined,
): ConnectionEnd {
  const offset = ownOffset === undefined ? fannedOut : keepEndOnSide(ownOffset, side);
  return { axis: side.axis, offset };
}

/** An end can't leave its side, however far it is dragged. */
export function keepEndOnSide(offset: number, side: Side): number {
  const reach = sideReach(side);
  return clamp(offset, -reach, reach);
}

function sideReach({ axis, box: { min, max } }: Side): number {
  return Math.max(0, (max[axis] - min[axis]) / 2 - EDGE_GAP);
}

export function applyEndOffset(point: Vec3, { axis, offset }: ConnectionEnd): Vec3 {
  return { ...point, [axis]: point[axis] + offset };
}

/** The axis along which the ends at an anchor stand side by side */
type SpreadAxis = (anchor: AnchorName) => ConnectionEnd["axis"];

/** On a wall, ends at the top and bottom spread along it, all others above each other. */
export const spreadOnWall: SpreadAxis = (anchor) => (faceNormal(anchor).z === 0 ? "z" : "x");

/** Nobody sees from above what stands above each other. */
export const spreadOnPlan: SpreadAxis = (anchor) => (faceNormal(anchor).x === 0 ? "x" : "y");
