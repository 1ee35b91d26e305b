import type { ConnectionEnd } from "../../../foundations/model/drawing/drawPrimitives";
import type { AnchorName, Id, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import { anchorPoint, faceNormal, type SceneBox } from "./boxGeometry";

export type ConnectionEndName = "from" | "to";

/**
 * The place of an end among those that share its anchor. They stand side by side in the order of
 * where they lead, so that no two of them cross at once:
 *
 *      │  │  │
 *   ┌──●──●──●──┐
 */
export interface FanOut {
  index: number;
  count: number;
}

const FAN_OUT_SPACING = 2.5;

/** The places of all ends that share their anchor with others. */
export function fanOutIndex(
  connections: readonly SceneConnection[],
  boxes: ReadonlyMap<Id, SceneBox>,
): (connection: SceneConnection, end: ConnectionEndName) => FanOut | undefined {
  const groups = new Map<string, EndAtAnchor[]>();

  const addEnd = (connection: SceneConnection, end: ConnectionEndName) => {
    const own = connection[end];
    const box = own && boxes.get(own.component);
    if (!own || !box) return;
    const other = connection[end === "from" ? "to" : "from"];
    const otherBox = other && boxes.get(other.component);
    const target = other && otherBox ? anchorPoint(otherBox, other.anchor) : box.center;
    const towards = target[spreadAxis(own.anchor)];
    const key = `${own.component}:${own.anchor}`;
    const group = groups.get(key);
    if (group) group.push({ connection, end, towards });
    else groups.set(key, [{ connection, end, towards }]);
  };
  for (const connection of connections) {
    addEnd(connection, "from");
    addEnd(connection, "to");
  }

  const fanOut = {
    from: new Map<SceneConnection, FanOut>(),
    to: new Map<SceneConnection, FanOut>(),
  };
  for (const ends of groups.values()) {
    const count = ends.length;
    if (count === 1) continue;
    ends.sort((a, b) => a.towards - b.towards);
    for (const [index, { connection, end }] of ends.entries()) {
      fanOut[end].set(connection, { index, count });
    }
  }
  return (connection, end) => fanOut[end].get(connection);
}

interface EndAtAnchor {
  connection: SceneConnection;
  end: ConnectionEndName;
  /** Where the connection leads, along the side on which its end stands */
  towards: number;
}

/** The offset that the user gave an end, or its place among those that share its anchor. */
export function endOffset(
  anchor: AnchorName,
  fanOut: FanOut | undefined,
  ownOffset: number | undefined,
): ConnectionEnd {
  const axis = spreadAxis(anchor);
  if (ownOffset !== undefined) return { axis, offset: ownOffset };
  if (!fanOut) return { axis, offset: 0 };
  return { axis, offset: (fanOut.index - (fanOut.count - 1) / 2) * FAN_OUT_SPACING };
}

export function applyEndOffset(point: Vec3, { axis, offset }: ConnectionEnd): Vec3 {
  return { ...point, [axis]: point[axis] + offset };
}

/** Ends at the top and bottom spread along the wall, all others above each other. */
function spreadAxis(anchor: AnchorName): "x" | "z" {
  return faceNormal(anchor).z === 0 ? "z" : "x";
}
