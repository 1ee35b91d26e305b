/*
 * Builds the menu entries for a set of wires on a page. The ids are resolved to links first, then
 * the links are sorted by the combined group they belong to. That grouping decides which entries
 * appear, while rewirableLinkIds and combineCheck decide which of them are disabled. The entries
 * act through onRewire or the editor store.
 */
import type { Id, SchematicLink } from "../../../foundations/model/scene";
import type { ContextMenuItem } from "../../../foundations/views/controls/PopupMenu";
import { editorStore } from "../../../store/editorStore";
import { rewirableLinkIds } from "../../model/editor/rewireState";
import { combineCheck, combineGroups } from "../../model/wires/combineGroups";

/** The menu of one or several wires of a page. */
export function wireMenuItems({
  linkIds,
  pageLinks,
  onRewire,
}: {
  linkIds: readonly Id[];
  pageLinks: readonly SchematicLink[];
  onRewire: (linkIds: readonly Id[]) => void;
}): ContextMenuItem[] {
  const links = pageLinks.filter(({ id }) => linkIds.includes(id));
  const cables = combineGroups(pageLinks);
  // A combineId counts only when combineGroups has a group for it; otherwise the wire is treated
  // as a loose one.
  const cableOf = ({ combineId }: SchematicLink) =>
    combineId && cables.has(combineId) ? combineId : undefined;
  const cableIds = new Set(links.map(cableOf));
  // Two wires of group "a" give {"a"}, so Combine is left out. One wire of "a" and a loose one
  // give {"a", undefined}, so Combine and Un-combine both appear.
  const isOneCable = cableIds.size === 1 && !cableIds.has(undefined);
  const isCombined = [...cableIds].some((id) => id !== undefined);

  const rewirable = rewirableLinkIds(links);
  const check = combineCheck(links);
  const store = editorStore.getState();
  const rewire: ContextMenuItem = {
    label: "Re-wire",
    title: "Pick up one end and drop it on another jack",
    disabled: rewirable.length === 0,
    onClick: () => onRewire(rewirable),
  };
  const combine: ContextMenuItem = {
    label: "Combine",
    title: check.ok ? "Draw the selected wires as one wire" : check.reason,
    disabled: !check.ok,
    onClick: () => store.combineSchematicLinks(linkIds),
  };
  const uncombine: ContextMenuItem = {
    label: "Un-combine",
    title: "Draw each wire on its own again",
    onClick: () => store.uncombineSchematicLinks(linkIds),
  };
  return [rewire, ...(isOneCable ? [] : [combine]), ...(isCombined ? [uncombine] : [])];
}
