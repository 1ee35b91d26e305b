import type { SceneComponent, WallTag } from "../../../foundations/model/scene";
import { setPlanRotation } from "../components/componentFieldWrites";
import { type Entry, isOnPlan, type RoomRecords, type Tie } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { quarterTurns, tagItemBearing } from "../wallTags/wallTagGeometry";
import type { EditedRoom } from "./markerChanges";
import { isAheadAlone } from "./markerMoves";

/**
 * Plans show how a thing is turned, each as it lies on the page. A wall has it from the front, or from
 * the side if it is turned by a quarter. What an edit has turned against its wall, and what stands before
 * a wall that was turned, is turned alike in all drawings. All else stays as it was drawn.
 */
export function followTurns(edited: EditedRoom): void {
  const { room } = edited;
  const all = turnedItems(edited);
  const pairs = all.filter(({ isOwnView }) => !isOwnView);
  const news = new Set(pairs.filter((pair) => pair.isNew).map(({ item }) => item));
  const isInFront = ({ drawing }: Entry) =>
    room.scene.view.active === "plan" && drawing.id === room.scene.activePlanDocumentId;
  const turned = pairs.filter((pair) => !pair.isNew);
  const own = pairs.filter(({ item }) => !isPlanCopy(item.id));
  // Of those that came to another wall in equal rooms, one was put there, and has turned to it.
  const isTurned = ({ item }: Entry) =>
    edited.former.entriesOf(item.id).some((was) => was.item.rotationDeg !== item.rotationDeg);
  // A record that has just been made or found takes over how others have the thing.
  const known = pairs.flatMap((pair) => room.thing(pair)).filter((one) => isOnPlan(one));
  turnAlike(room, [
    ...turned.filter(isInFront),
    ...turned,
    ...known.filter(({ item }) => !news.has(item)),
    ...pairs.filter(isTurned),
    ...own.filter(isInFront),
    ...own,
    ...pairs,
  ]);
  for (const pair of all.filter(({ isOwnView }) => isOwnView)) {
    for (const { tie, item } of room.twinsOf(pair)) showSide(item, turnAgainst(tie.tag, pair.item));
  }
}

interface TurnedItem extends Entry {
  /** Whether the plan item has just come before the wall */
  isNew: boolean;
  /** Whether its wall has turned, on this plan alone: in the others, it is as it was. */
  isOwnView: boolean;
}

/** Plan items that stand otherwise against a wall than before */
export function turnedItems(edited: EditedRoom): TurnedItem[] {
  return edited.room.ties.flatMap((tie) => turnedBefore(tie, edited));
}

function turnedBefore(tie: Tie, edited: EditedRoom): TurnedItem[] {
  const { room, former: before, markers } = edited;
  const { tag, plan: drawing, wall } = tie;
  // An older version of the wall doesn't know how things are turned by now.
  const known = markers.get(tie)?.was;
  const former = known?.wall.currentVersionId === wall.currentVersionId ? known : undefined;
  // Moves of a drag leave most drawings alone.
  if (former?.tag === tag && former.plan.components === drawing.components) return [];
  return drawing.components.flatMap((item) => {
    const elev = room.twinBy(tie, { drawing, item });
    if (!elev) return [];
    const was = former && before.find(former.plan, item.id);
    const isNew =
      !was || before.twinBy(former, { drawing: former.plan, item: was })?.id !== elev.id;
    const isSame = !isNew && isSameAngle(turnAgainst(tag, item), turnAgainst(former.tag, was));
    const hasStayed = !isNew && was.rotationDeg === item.rotationDeg;
    const isOwnView = hasStayed && isAheadAlone(edited, tie);
    return isSame ? [] : { drawing, item, isNew, isOwnView };
  });
}

/** Turns things in all drawings as these plan items have them. What is given first holds. */
export function turnAlike(room: RoomRecords, onPlans: readonly Entry[]): void {
  const settled = new Set<SceneComponent>();
  for (const first of onPlans) {
    if (settled.has(first.item)) continue;
    settled.add(first.item);
    // The list grows from plan to plan.
    const truths = [first];
    for (const truth of truths) {
      for (const { tie, item: elev } of room.twinsOf(truth)) {
        const turn = turnAgainst(tie.tag, truth.item);
        showSide(elev, turn);
        for (const twin of room.twinsOf({ drawing: tie.wall, item: elev })) {
          if (settled.has(twin.item)) continue;
          settled.add(twin.item);
          truths.push(twin);
          const { tag } = twin.tie;
          if (!isSameAngle(turnAgainst(tag, twin.item), turn)) {
            setPlanRotation(twin.item, turn + tagItemBearing(tag));
          }
        }
      }
    }
  }
}

function turnAgainst(tag: WallTag, { rotationDeg = 0 }: SceneComponent): number {
  return rotationDeg - tagItemBearing(tag);
}

/** Degrees: fields show a tenth. */
const TURN_TOLERANCE = 0.06;

function showSide(elev: SceneComponent, turn: number): void {
  const end = (["left", "right"] as const).find((one) =>
    isSameAngle(turn, quarterTurns[one], TURN_TOLERANCE),
  );
  if (end) elev.sideways = end;
  else delete elev.sideways;
}

/** Whether something looks along a wall, out of it or into it */
export function isSquareTo(rotationDeg: number, bearing: number): boolean {
  return isSameAngle(4 * rotationDeg, 4 * bearing, 4 * TURN_TOLERANCE);
}

function isSameAngle(a: number, b: number, tolerance = 1e-6): boolean {
  const turn = (((a - b) % 360) + 360) % 360;
  return Math.min(turn, 360 - turn) < tolerance;
}
