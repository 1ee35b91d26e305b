import type { Id, Scene } from "../../../foundations/model/scene";
import { RoomRecords } from "./roomRecords";

/**
 * Tells what becomes of equipment when its elevation is deleted: plans keep it, but only the elevation has
 * tied them together. Empty when one plan at most shows it.
 */
export function looseCopiesText(scene: Scene, elevationId: Id): string {
  const ties = new RoomRecords(scene).ties.filter(({ wall }) => wall.id === elevationId);
  const holders = ties.filter(({ tag }) => tag.componentLinks?.length).map(({ plan }) => plan.name);
  const [first, ...others] = new Set(holders);
  if (others.length === 0) return "";
  const names = new Intl.ListFormat("en").format(others);
  const follows =
    others.length === 1 ? "has of it no longer follows" : "have of it no longer follows";
  return `Its equipment stays on the plans. What ${names} ${follows} ${first}.`;
}
