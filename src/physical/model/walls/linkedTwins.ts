import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { type Drawing, RoomRecords } from "./roomRecords";

interface Twin {
  component: SceneComponent;
  /** The plan or elevation that holds the twin */
  drawing: Drawing;
}

/** The same item in other drawings, as wall tags link them. */
export function twinsOf(scene: Scene, componentId: Id): Twin[] {
  const room = new RoomRecords(scene);
  return room
    .entriesOf(componentId)
    .flatMap((entry) => room.twinsOf(entry))
    .map(({ item: component, drawing }) => ({ component, drawing }));
}
