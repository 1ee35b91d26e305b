import type { SceneComponent } from "../../../foundations/model/scene";

/** A person stands on the floor, whatever its height. One placed on something else stays there. */
export function placePersonOnFloor(component: SceneComponent): void {
  if (component.kind !== "person" || component.placement.type !== "absolute") return;
  component.placement.pos.z = component.size.h / 2;
}
