import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Scene, SceneComponent } from "../../../foundations/model/scene";
import { isOnPlan, RoomRecords } from "../walls/roomRecords";

/**
 * The component as a plan shows it: only there equipment is seen turned. An elevation or section has
 * it from the front, whichever way it faces. Markup turns where it is drawn.
 */
export function itemOnPlan(scene: Scene, component: SceneComponent): SceneComponent | undefined {
  if (scene.view.active === "plan" || isAnnotation(component)) return component;
  const room = new RoomRecords(scene);
  const records = room.entriesOf(component.id).flatMap((entry) => room.equipment(entry));
  return records.find(isOnPlan)?.item;
}
