import type { Id, Scene, WallTag } from "../../foundations/model/scene";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import {
  isOtherPlace,
  RoomRecords,
  type Tie,
  tagsOf,
} from "../../physical/model/walls/roomRecords";

/** Equal rooms share the drawing of a wall: what is deleted there goes from all of them. */

/**
 * The markers among the selected items whose walls are shown elsewhere, too: in equal rooms, or on another plan. Who
 * deletes them with what hangs there means this place alone.
 */
export function markersOfOneRoom(scene: Scene, selectedIds: readonly Id[]): WallTag[] {
  const plan = activePlanDocument(scene);
  const { ties } = new RoomRecords(scene);
  const isSelected = (tie: Tie) => tagsOf(tie).every(({ id }) => selectedIds.includes(id));
  const others = ties.filter((tie) => !isSelected(tie));
  const isElsewhere = (tie: Tie, other: Tie) =>
    isOtherPlace(other, tie) || (other.wall === tie.wall && other.plan !== tie.plan);
  return ties
    .filter((tie) => tie.plan.id === plan?.id && isSelected(tie))
    .filter((tie) => others.some((other) => isElsewhere(tie, other)))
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
