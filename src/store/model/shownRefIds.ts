import {
  type ComponentRefIds,
  componentRefIds,
} from "../../schematic/model/devices/componentRefIds";
import type { EditorState } from "../editorState";

/** Views of walls and plans take the schematic's ids from here: they know nothing of its rules. */
export function shownRefIds({ scene }: Pick<EditorState, "scene">): ComponentRefIds {
  return componentRefIds(scene);
}
