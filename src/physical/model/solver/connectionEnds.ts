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

export function endKey(connectionId: Id, end: ConnectionEndName): string {
  return `${connectionId}:${end}`;
}

/** By `endKey` */
export function fanOutIndex(
  connections: readonly SceneConnection[],
  boxes: ReadonlyMap<Id, SceneBox>,
): Map<string, FanOut> {
  const groups = new Map<string, { key: string; towards: number }[]>();

  const addEnd = (connection: SceneConnection, end: ConnectionEndName) => {
    const own = connection[end];
    const box = own && boxes.get(own.component);
    if (!own || !box) return;
    const other = connection[end === "from" ? "to" : "from"];
    const otherBox = other && boxes.get(other.component);
    const target = other && otherBox ? anchorPoint(otherBox, other.anchor) : box.center;
    const group = `${own.component}:${own.anchor}`;
    const ends = groups.get(group) ?? [];
    ends.push({ key: endKey(connection.id, end), towards: target[spreadAxis(own.anchor)] });
    groups.set(group, ends);
  };
  for (const connection of connections) {
    addEnd(connection, "from");
    addEnd(connection, "to");
  }

  const fanOut = new Map<string, FanOut>();
  for (const ends of groups.values()) {
    ends.sort((a, b) => a.towards - b.towards);
    ends.forEach(({ key }, index) => {
      fanOut.set(key, { index, count: ends.length });
    });
  }
  return fanOut;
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
