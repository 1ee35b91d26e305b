import type { SceneComponent, WallTag } from "../../../foundations/model/scene";
import { tagItemBearing } from "../walls/wallTagGeometry";
import type { Drawing, RoomRecords, Tie } from "./roomRecords";

/**
 * A plan turns things any way; a wall sees them from the front, or from the side. What an edit has
 * turned against its wall shows so there, and so it does when the wall was turned. All else stays as
 * it was drawn.
 */
export function turnAgainstWalls(room: RoomRecords, before: RoomRecords): void {
  const marks = ({ tag, wall }: Tie) => `${tag.id} ${wall.id}`;
  const known = new Set(room.ties.map(marks));
  const lost = before.ties.filter((tie) => !known.has(marks(tie)));
  // Another plan may have said otherwise until now.
  const isLeft = ({ wall }: Tie) => lost.some((tie) => tie.wall.id === wall.id);
  for (const tie of room.ties) {
    const former = isLeft(tie) ? undefined : before.ties.find((other) => isSameTie(other, tie));
    turnAgainstWall(room, tie, (plan, elev) => {
      const was = former && before.find(former.plan, plan.id);
      const twin = was && before.twinBy(former, { drawing: former.plan, item: was });
      return was && twin?.id === elev.id ? isSideways(former.tag, was) : undefined;
    });
  }
}

/** Not if work has gone on from an older version of either drawing since */
function isSameTie(a: Tie, b: Tie): boolean {
  const isSame = (one: Drawing, other: Drawing) =>
    one.id === other.id && one.currentVersionId === other.currentVersionId;
  return a.tag.id === b.tag.id && isSame(a.plan, b.plan) && isSame(a.wall, b.wall);
}

/** `turnBefore` tells whether a pair was turned already, if it was one. */
export function turnAgainstWall(
  room: RoomRecords,
  tie: Tie,
  turnBefore: (plan: SceneComponent, elev: SceneComponent) => boolean | undefined = () => undefined,
): void {
  for (const item of tie.plan.components) {
    const elev = room.twinBy(tie, { drawing: tie.plan, item });
    const isTurned = isSideways(tie.tag, item);
    if (!elev || turnBefore(item, elev) === isTurned) continue;
    if (isTurned) elev.sideways = true;
    else delete elev.sideways;
  }
}

/** How an item of a wall is turned on the plan */
export function bearingOnPlan(tag: WallTag, { sideways }: SceneComponent): number {
  return tagItemBearing(tag) + (sideways ? 90 : 0);
}

/** Degrees: fields show a tenth. */
const TURN_TOLERANCE = 0.06;

function isSideways(tag: WallTag, { rotationDeg = 0 }: SceneComponent): boolean {
  const turn = (((rotationDeg - tagItemBearing(tag)) % 180) + 180) % 180;
  return Math.abs(turn - 90) < TURN_TOLERANCE;
}
