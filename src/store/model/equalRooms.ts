import type { Id, Scene, WallTag } from "../../foundations/model/scene";
import {
  isOtherPlace,
  RoomRecords,
  type Tie,
  tagsOf,
} from "../../physical/model/agreement/roomRecords";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";

/** Equal rooms of a plan share the drawing of a wall: what is deleted there goes from all of them. */

/**
 * The markers among the selected items that stand in one of several equal rooms. Who deletes them with what
 * hangs there means this room alone.
 */
export function markersOfOneRoom(scene: Scene, selectedIds: readonly Id[]): WallTag[] {
  const plan = activePlanDocument(scene);
  const ties = new RoomRecords(scene).ties.filter((tie) => tie.plan.id === plan?.id);
  const isSelected = (tie: Tie) => tagsOf(tie).every(({ id }) => selectedIds.includes(id));
  const others = ties.filter((tie) => !isSelected(tie));
  return ties
    .filter((tie) => isSelected(tie) && others.some((other) => isOtherPlace(other, tie)))
    .flatMap(tagsOf);
}

/**
 * After a deletion on the plan in front: what the user reads when it has taken things from rooms where he had
 * selected nothing.
 */
export function emptiedRoomsText(
  before: Scene,
  after: Scene,
  selectedIds: readonly Id[],
): string | null {
  const [was, is] = [before, after].map(activePlanDocument);
  if (before.view.active !== "plan" || !was || !is) return null;
  const there = new Set(is.components.map(({ id }) => id));
  const isGone = (id: Id) => !there.has(id) && was.components.some((item) => item.id === id);
  const markers = was.wallTags.filter(({ id }) => is.wallTags.some((tag) => tag.id === id));
  const isEmptied = markers
    .flatMap(({ componentLinks = [] }) => componentLinks)
    .some(({ planComponentId: id }) => !selectedIds.includes(id) && isGone(id));
  return isEmptied ? "It was deleted from all equal rooms." : null;
}
