import { isOlderVersion, type VersionedDrawing } from "../../foundations/model/editing/versions";
import type { Scene } from "../../foundations/model/scene";
import {
  type ComponentRefIds,
  componentRefIds,
} from "../../schematic/model/devices/componentRefIds";

/**
 * Views of walls and plans take the schematic's ids from here: they know nothing of its rules. A
 * drawing of which an older version is open shows those that it holds.
 */
export function shownRefIds(
  scene: Scene,
  drawing: VersionedDrawing | null,
): ComponentRefIds | undefined {
  const isOlder = drawing !== null && isOlderVersion(drawing, drawing.currentVersionId);
  return isOlder ? undefined : componentRefIds(scene);
}
