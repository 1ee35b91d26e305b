import {
  distanceToSegment,
  normalizeAngle,
} from "../../../foundations/model/geometry/planeGeometry";
import type { WallTag } from "../../../foundations/model/scene";
import type { EditedRoom, MarkerChange } from "../agreement/markerChanges";
import { type RoomRecords, type Tie, tagsOf } from "../walls/roomRecords";
import {
  elevationToPlan,
  marksSamePlace,
  planToElevation,
  tagItemBearing,
  tagViewMargin,
} from "./wallTagGeometry";

/**
 * Who moves a wall that two plans mark, with all that hangs there, does so on one of them first. Until he moves it on
 * the other, too, the marker there has a way to go. Plans lie anywhere on their pages: only what the wall sees of such
 * a way is the same on both.
 *
 *   floor plan     ──────●──────        ceiling plan     ──────●──────
 *                        ├──▶ 30 in                            ├┄┄▶ to go
 */

/** Whether a marker takes its items along. When one of its ends is pulled, all stays where it hangs. */
export function carriesItems(room: RoomRecords, tie: Tie, former: WallTag): boolean {
  const { moveItemsWithTag, width } = tie.tag;
  return width === former.width && (moveItemsWithTag === true || isLate(room, tie, former));
}

/** Whether it comes to where its wall is on other plans already, or has stayed */
export function isLate({ ties }: RoomRecords, { tag, plan, wall }: Tie, former: WallTag): boolean {
  const others = ties.filter((other) => other.wall === wall && other.plan !== plan);
  return others.some(({ tag: other }) =>
    comesTo(goneAlike(goalOf(former), goalOf(other), other), tag, former),
  );
}

/** After an edit. Changes the markers. */
export function noteWaysToGo({ markers }: EditedRoom): void {
  const hasGone = (now: MarkerChange["now"]) => now === "carrying" || now === "new";
  // One that was late has only come nearer to the others.
  const ahead = [...markers].flatMap(([tie, { now, from }]) =>
    from && !from.wayToGo && hasGone(now) ? { ...tie, from } : [],
  );
  for (const [tie, { now, from }] of markers) {
    const { tag, plan, wall } = tie;
    const wayToGo = from?.wayToGo;
    let goal = goalOf(wayToGo && hasGone(now) ? from : { ...tag, wayToGo });
    for (const other of ahead) {
      if (other.wall === wall && other.plan !== plan) goal = goneAlike(goal, other.from, other.tag);
    }
    for (const one of tagsOf(tie)) {
      if (distanceOf(tag, goal) > NOTHING) one.wayToGo = wayBetween(tag, goal);
      else delete one.wayToGo;
    }
  }
}

/** Inches */
const NOTHING = 0.001;

/** A hand doesn't stop right there, and two hand-drawn lines are never the same. */
function comesTo(goal: WallTag, tag: WallTag, former: WallTag): boolean {
  const at = ({ center: { x: u, y: v } }: WallTag) => ({ u, v });
  const hasPassed =
    distanceOf(former, goal) > tagViewMargin &&
    marksSamePlace(tag, goal) &&
    distanceToSegment(at(goal), at(former), at(tag)) < tagViewMargin;
  return hasPassed || distanceOf(tag, goal) < distanceOf(former, goal);
}

/** Where a marker is when it goes as another one has gone, seen from the wall */
function goneAlike(tag: WallTag, from: WallTag, to: WallTag): WallTag {
  const center = elevationToPlan(tag, planToElevation(from, to.center));
  return turned({ ...tag, center }, wayBetween(from, to).turnDeg);
}

function goalOf(tag: WallTag): WallTag {
  const { center, wayToGo } = tag;
  if (!wayToGo) return tag;
  const { x, y, turnDeg } = wayToGo;
  return turned({ ...tag, center: { x: center.x + x, y: center.y + y } }, turnDeg);
}

function turned(tag: WallTag, turnDeg: number): WallTag {
  return { ...tag, viewRotationDeg: (tag.viewRotationDeg ?? 0) + turnDeg };
}

function wayBetween(from: WallTag, to: WallTag): NonNullable<WallTag["wayToGo"]> {
  const turnDeg = normalizeAngle(tagItemBearing(to) - tagItemBearing(from));
  return { x: to.center.x - from.center.x, y: to.center.y - from.center.y, turnDeg };
}

/** Inches, also by which the ends are apart when both look another way */
function distanceOf(a: WallTag, b: WallTag): number {
  const { x, y, turnDeg } = wayBetween(a, b);
  return Math.hypot(x, y, a.width * Math.sin((turnDeg * Math.PI) / 360));
}
