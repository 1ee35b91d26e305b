import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";

export function canTakePowerWire({ kind }: SceneComponent): boolean {
  return kind === "rackItem" || kind === "outlet";
}

/**
 * The rack item from which power wires are being drawn. Wiring rests while its elevation is not in
 * front, and is over when an undo or a deletion has taken the item away.
 */
export function powerWireSource({
  scene,
  powerWireSourceId,
}: {
  scene: Scene;
  powerWireSourceId: Id | null;
}): Id | null {
  const isHere = scene.components.some(({ id }) => id === powerWireSourceId);
  return isHere ? powerWireSourceId : null;
}
