import type { Scene } from "../../foundations/model/scene";
import {
  type ComponentRefIds,
  componentRefIds,
} from "../../schematic/model/devices/componentRefIds";

/** Views of walls and plans take the schematic's ids from here: they know nothing of its rules. */
export function shownRefIds(scene: Scene): ComponentRefIds {
  return componentRefIds(scene);
}
