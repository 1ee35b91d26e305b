/*
 * Selects the clicked wire with the wires combined with it. Without the toggle key they replace
 * the selected wires; with it they go in or out as a whole.
 */
import { isToggleSelectKey, type ModifierKeys } from "../../../foundations/model/editing/keyboard";
import type { Id, SchematicLink } from "../../../foundations/model/scene";
import { editorStore } from "../../../store/editorStore";
import { expandCombinedLinkIds } from "../../model/wires/combineGroups";

/** The wires of one cable are selected together. */
export function selectClickedWire(
  linkId: Id,
  keys: Omit<ModifierKeys, "altKey">,
  links: readonly SchematicLink[],
): void {
  const store = editorStore.getState();
  const cable = expandCombinedLinkIds(links, [linkId]);
  if (!isToggleSelectKey(keys)) {
    store.selectSchematicLinks(cable);
    return;
  }
  if (cable.length === 1) {
    store.toggleSchematicLinkSelect(linkId);
    return;
  }
  const selected = store.selectedSchematicLinkIds;
  const others = selected.filter((id) => !cable.includes(id));
  // The clicked wire decides for its cable. With a and c selected and a cable of a and b, a click
  // on b gives c, a, b, while a click on a leaves c.
  store.selectSchematicLinks(selected.includes(linkId) ? others : [...others, ...cable]);
}
