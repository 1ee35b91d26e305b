import type { Id, SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import {
  addVec3,
  anchorPoint,
  faceNormal,
  isNearlySamePlace,
  isSamePlace,
  isZeroVec3,
  origin,
  rotateDirectionInPlan,
  rotatePointInPlan,
  type SceneBox,
  scaleVec3,
  subtractVec3,
} from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { carryPlaces } from "../walls/carriedPlaces";

interface Drawing {
  components: readonly SceneComponent[];
  connections: SceneConnection[];
}

interface EndCarrying {
  isPlan?: boolean;
  /** Not the boxes were moved, but their wall: all ends stay beside them. */
  isWallMoved?: boolean;
  /** The wall is seen from its other side now: what was on the right of a box is on its left. */
  isTurnedOver?: boolean;
}

/**
 * Conduits that ran straight from a box to their free end still do after the box has moved: the end
 * follows it sideways. So one that went up to the ceiling ends there. An end that lay among things that
 * moved together with the box goes along with them.
 *
 * Changes the list of the drawing after the edit, but none of its records.
 */
export function carryFreeEnds(
  before: Drawing,
  after: Drawing,
  { isPlan = false, isWallMoved = false, isTurnedOver = false }: EndCarrying = {},
): void {
  const former = new Map(before.connections.map((conduit) => [conduit.id, conduit]));
  const hasOwnEnd = (conduit: SceneConnection) => {
    const { toPoint } = former.get(conduit.id) ?? {};
    return conduit.toPoint !== undefined && toPoint && isSamePlace(toPoint, conduit.toPoint);
  };
  if (before.components === after.components || !after.connections.some(hasOwnEnd)) return;

  const [was, is] = [before, after].map((drawing) => resolvePlacements(drawing).boxes);
  const turns = new Map(after.components.map(({ id, rotationDeg = 0 }) => [id, rotationDeg]));
  after.connections = after.connections.map((conduit) => {
    const { toPoint, from } = conduit;
    const [start, end] = [was, is].map((boxes) => boxes?.get(from.component));
    if (!toPoint || !start || !end || !hasOwnEnd(conduit)) return conduit;
    const turn = turns.get(from.component) ?? 0;
    const normal = rotateDirectionInPlan(faceNormal(from.anchor), turn);
    const aside = (way: Vec3) => subtractVec3(way, scaleVec3(normal, dot(way, normal)));
    const travel = subtractVec3(end.center, start.center);
    const anchor = rotatePointInPlan(anchorPoint(start, from.anchor), start.center, turn);
    // As the box has it: its width runs up the plan when it is turned to a side wall.
    const bend = rotateDirectionInPlan(aside(subtractVec3(toPoint, anchor)), -turn);
    // What can't be seen in the drawing makes no bend in it.
    const bendAcross =
      Math.abs(isPlan ? bend.y : bend.z) > (isPlan ? start.size.d : start.size.h) / 2;
    const isStraight = Math.abs(bend.x) <= start.size.w / 2 && !bendAcross;
    // An elevation shows no bend out of the wall: a conduit in it stays in it.
    const isInWall = !isPlan && Math.abs(bend.y) <= start.size.d / 2;
    const own = isStraight ? aside(travel) : { ...origin, y: isInWall ? aside(travel).y : 0 };
    const isSameWay = (id: Id, { center }: SceneBox) => {
      const now = is?.get(id);
      return now !== undefined && isNearlySamePlace(subtractVec3(now.center, center), travel);
    };
    const moved = [...(was ?? [])].flatMap(([id, box]) => (isSameWay(id, box) ? box : []));
    const goesAlong = isWallMoved || (!isStraight && isAmong(toPoint, moved, isPlan));
    const move = goesAlong ? { ...travel, z: own.z } : { ...own };
    if (isTurnedOver) move.x += 2 * (start.center.x - toPoint.x);
    if (isZeroVec3(move)) return conduit;
    const carried = { ...conduit };
    carryPlaces({ connections: [carried] }, (point) => addVec3(point, move));
    return carried;
  });
}

/** Whether a point lies in the room that several things take, as the drawing shows it */
function isAmong(point: Vec3, boxes: readonly SceneBox[], isPlan: boolean): boolean {
  const sides = ["x", isPlan ? "y" : "z"] as const;
  const isWithin = (side: "x" | "y" | "z") =>
    boxes.some(({ min }) => min[side] <= point[side]) &&
    boxes.some(({ max }) => max[side] >= point[side]);
  return boxes.length > 1 && sides.every(isWithin);
}

function dot(a: Vec3, b: Vec3): number {
  return a.x * b.x + a.y * b.y + a.z * b.z;
}
