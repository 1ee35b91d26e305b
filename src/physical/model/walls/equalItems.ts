import type { Point, SceneComponent } from "../../../foundations/model/scene";
import { planToElevation } from "../wallTags/wallTagGeometry";
import type { RoomRecords, Tie } from "./roomRecords";

/** Equal rooms have each their own of what their wall has once. */

/** One thing, as a plan and an elevation have it */
export type Pair = Record<"plan" | "elev", SceneComponent>;

/** Inches by which a room that was drawn or copied by eye may lie beside its place */
const BY_EYE = 12;

/** Equal rooms have the same things at the same places. */
export function isSameAtWall(room: RoomRecords, tie: Tie, { plan, elev }: Pair): boolean {
  const { kind, make, model, placement } = plan;
  const isSameModel = kind === elev.kind && make === elev.make && model === elev.model;
  if (!isSameModel || placement.type !== "absolute") return false;
  const { x, y } = wayOnto(room, tie, { plan, elev });
  const isNear = Math.abs(x) < Math.max(BY_EYE, elev.size.w / 2) && Math.abs(y) < BY_EYE;
  return isNear;
}

/** Which of these plan items an item of the wall is. Those of a row meet from the left, each of them once. */
export function equalOnPlan(
  room: RoomRecords,
  tie: Tie,
  elev: SceneComponent,
  items: readonly SceneComponent[],
): SceneComponent | undefined {
  const { tag, plan, wall } = tie;
  const xOnPlan = (item: SceneComponent) =>
    planToElevation(tag, room.centerOf({ drawing: plan, item })).x;
  const xOnWall = (item: SceneComponent) => room.centerOf({ drawing: wall, item }).x;
  const free = items.toSorted((a, b) => xOnPlan(a) - xOnPlan(b));
  const row = wall.components
    .filter((item) => !room.twinBy(tie, { drawing: wall, item }))
    .toSorted((a, b) => xOnWall(a) - xOnWall(b));
  for (const next of row) {
    const at = free.findIndex((item) => isSameAtWall(room, tie, { plan: item, elev: next }));
    const [found] = at < 0 ? [] : free.splice(at, 1);
    if (next === elev) return found;
  }
  return undefined;
}

/** From where the elevation has a thing to where the plan has it, as the marker sees both */
function wayOnto(
  room: RoomRecords,
  { tag, plan: drawing, wall }: Tie,
  { plan, elev }: Pair,
): Point {
  const seen = planToElevation(tag, room.centerOf({ drawing, item: plan }));
  const { x, y } = room.centerOf({ drawing: wall, item: elev });
  return { x: seen.x - x, y: seen.y - y };
}
