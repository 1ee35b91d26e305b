import type { PlanDocument, Point, WallElevation, WallTag } from "../../../foundations/model/scene";
import type { RoomRecords } from "../agreement/roomRecords";
import { followsWall } from "./hangingPlaces";
import { isElevationCopy, isPlanCopy } from "./twinCopies";
import {
  bubbleBehindWall,
  planToElevation,
  tagItemBearing,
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
    knownPlaces(room, unmarked, one).filter(({ looksOut }) => looksOut),
  );
  if (!there || there.length <= (here?.length ?? 0)) return line;
  return middleOf(there.map(({ way }) => way.y)) < thinnestPartition ? behind : undefined;
}

/** How far the drawing of a wall has to go along it to fit the plan again. A few things may have been moved. */
export function wayToFormerPlaces(
  room: RoomRecords,
  unmarked: UnmarkedWall,
  line: WallLine,
): number {
  return middleOf(knownPlaces(room, unmarked, line).map(({ way }) => way.x));
}

interface KnownPlace {
  /** From where the elevation has it to where the plan has it */
  way: Point;
  /** Whether it is turned to the viewer */
  looksOut: boolean;
}

/** What the plan itself has put onto the wall, and still has about as far out of it */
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
      if (!isOwn || !followsWall(item, seen.y - drawn.y)) return [];
      const turn = ((item.rotationDeg ?? 0) - tagItemBearing(line)) * (Math.PI / 180);
      return {
        way: { x: seen.x - drawn.x, y: seen.y - drawn.y },
        looksOut: Math.cos(turn) > Math.SQRT1_2,
      };
    });
  });
}

function middleOf(distances: readonly number[]): number {
  return distances.toSorted((a, b) => a - b)[distances.length >> 1] ?? 0;
}
