/*
 * Builds the shared property panel for a mixed selection on one plate. Each selected id is turned
 * into an edit target, the targets are merged into common fields, and a change or a nudge in a
 * field is sent back to the same list of targets through the store commands.
 */
import { mergeSharedFields } from "../../foundations/model/editing/propertyFields";
import { annotationTarget } from "../../foundations/model/markup/markupFields";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { MultiSelectionFields } from "../../foundations/views/fields/MultiSelectionFields";
import { applySharedFieldEdit, nudgeSharedField } from "../../store/commands/sharedPropertyEdits";
import { useEditor } from "../../store/editorStore";
import { plateConnectionTarget } from "../model/plateFields";

/** What several selected inserts or markup items have in common. */
export function PlateSelectionFields({
  plate,
  selectedIds,
}: {
  plate: Wallplate;
  selectedIds: readonly Id[];
}) {
  const standards = useEditor(({ scene }) => scene.schematicStandards);
  // Inserts are looked up before markup. An id found in neither list yields an empty array, which
  // flatMap drops, so the count shown covers found items only: three ids with one of them gone
  // from the plate give two targets.
  const targets = selectedIds.flatMap((id) => {
    const connection = plate.connections.find((item) => item.id === id);
    if (connection) return plateConnectionTarget(connection, standards);
    const annotation = plate.annotations.find((item) => item.id === id);
    return annotation ? annotationTarget("plate-mark", annotation) : [];
  });
  const context = { plateId: plate.id };
  return (
    <MultiSelectionFields
      count={targets.length}
      fields={mergeSharedFields(targets)}
      onChange={(key, value) => applySharedFieldEdit(targets, { key, value }, context)}
      onDelta={(key, delta) => nudgeSharedField(targets, { key, delta }, context)}
    />
  );
}
