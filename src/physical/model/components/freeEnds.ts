import type { SceneComponent, SceneConnection } from "../../../foundations/model/scene";
import { addVec3, faceNormal, isSamePlace, isZeroVec3, subtractVec3 } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { carryPlaces } from "../walls/carriedPlaces";

interface Drawing {
  components: readonly SceneComponent[];
  connections: SceneConnection[];
}

interface EndCarrying {
  /** Not the boxes were moved, but their wall: all ends stay beside them. */
  isWallMoved?: boolean;
  /** The wall is seen from its other side now: what was on the right of a box is on its left. */
  isTurnedOver?: boolean;
}

/**
 * Conduits that ran straight up or down to their free end still do after the box has moved: so one that went up
 * to the ceiling ends there. All other free ends stay where they are.
 *
 * Changes the list of the drawing after the edit, but none of its records.
 */
export function carryFreeEnds(
  before: Drawing,
  after: Drawing,
  { isWallMoved = false, isTurnedOver = false }: EndCarrying = {},
): void {
  const former = new Map(before.connections.map((conduit) => [conduit.id, conduit]));
  const hasOwnEnd = (conduit: SceneConnection) => {
    const { toPoint } = former.get(conduit.id) ?? {};
    return conduit.toPoint !== undefined && toPoint && isSamePlace(toPoint, conduit.toPoint);
  };
  if (before.components === after.components || !after.connections.some(hasOwnEnd)) return;

  const [was, is] = [before, after].map((drawing) => resolvePlacements(drawing).boxes);
  after.connections = after.connections.map((conduit) => {
    const { toPoint, from } = conduit;
    const [start, end] = [was, is].map((boxes) => boxes?.get(from.component));
    if (!toPoint || !start || !end || !hasOwnEnd(conduit)) return conduit;
    const isUpright = faceNormal(from.anchor).z !== 0;
    // An elevation shows no bend out of the wall, nor a section one along it.
    const follows = (side: "x" | "y") =>
      isWallMoved ||
      (isUpright && start.min[side] <= toPoint[side] && toPoint[side] <= start.max[side]);
    const travel = subtractVec3(end.center, start.center);
    const move = { x: follows("x") ? travel.x : 0, y: follows("y") ? travel.y : 0, z: 0 };
    if (isTurnedOver) move.x += 2 * (start.center.x - toPoint.x);
    if (isZeroVec3(move)) return conduit;
    const carried = { ...conduit };
    carryPlaces({ connections: [carried] }, (point) => addVec3(point, move));
    return carried;
  });
}
