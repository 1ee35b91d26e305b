import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { PlanDocument, Point, WallElevation, WallTag } from "../../../foundations/model/scene";
import type { RoomRecords } from "../agreement/roomRecords";
import { isElevationCopy, isPlanCopy } from "./twinCopies";
import {
  bearingOnPlan,
  bubbleBehindWall,
  elevationToPlan,
  isInsideWallTagView,
  planToElevation,
  thinnestPartition,
} from "./wallTagGeometry";

/**
 * A wall that has lost its marker keeps its drawing, and its plan keeps what was put onto that. Both together
 * tell where the wall was, and from which side it was drawn.
 */

interface UnmarkedWall {
  plan: PlanDocument;
  wall: WallElevation;
}

type WallLine = Pick<WallTag, "center" | "bearingDeg" | "width" | "bubbleOffset">;

/**
 * A new line along the wall, with its circle on the side from which the wall was drawn; undefined where that is
 * the other face of a partition.
 */
export function lineAsDrawn(
  room: RoomRecords,
  unmarked: UnmarkedWall,
  line: WallLine,
): WallLine | undefined {
  const behind = { ...line, bubbleOffset: bubbleBehindWall(line) };
  const [here, there] = [line, behind].map((one) =>
    knownPlaces(room, unmarked, one).filter(({ isTurnedAlike }) => isTurnedAlike),
  );
  if (!there || there.length <= (here?.length ?? 0)) return line;
  return middleOf(there.map(({ way }) => way.y)) < thinnestPartition ? behind : undefined;
}

/** The middle of the wall as it was drawn, if its plan still tells. A few things may have been moved. */
export function formerCenter(
  room: RoomRecords,
  unmarked: UnmarkedWall,
  line: WallLine,
): Point | undefined {
  const places = knownPlaces(room, unmarked, line);
  if (places.length === 0) return undefined;
  return elevationToPlan(line, { x: middleOf(places.map(({ way }) => way.x)), y: 0 });
}

interface KnownPlace {
  /** From where the elevation has it to where the plan has it */
  way: Point;
  /** Whether the plan has it turned as the elevation shows it */
  isTurnedAlike: boolean;
}

/** What the plan itself has put onto the wall, and a marker sees there */
function knownPlaces(
  room: RoomRecords,
  { plan, wall }: UnmarkedWall,
  line: WallLine,
): KnownPlace[] {
  const copies = wall.components.filter(({ id }) => isElevationCopy(id));
  return copies.flatMap((copy) => {
    const onWall = { drawing: wall, item: copy };
    const drawn = room.centerOf(onWall);
    return room.counterpartsOf(onWall).flatMap(({ drawing, item }) => {
      const place = room.centerOf({ drawing, item });
      const isOwn = drawing === plan && !isPlanCopy(item.id);
      const seen = planToElevation(line, place);
      if (!isOwn || !isInsideWallTagView(line, place)) return [];
      const turn = normalizeAngle((item.rotationDeg ?? 0) - bearingOnPlan(line, copy));
      return {
        way: { x: seen.x - drawn.x, y: seen.y - drawn.y },
        isTurnedAlike: Math.abs(turn) < 45,
      };
    });
  });
}

function middleOf(distances: readonly number[]): number {
  return distances.toSorted((a, b) => a - b)[distances.length >> 1] ?? 0;
}
