import {
  clampStep,
  type FieldValue,
  mergeSharedFields,
} from "../../foundations/model/editing/propertyFields";
import { annotationTarget } from "../../foundations/model/markup/markupFields";
import { markupPatch } from "../../foundations/model/markup/markupPatches";
import type { Id, Wallplate } from "../../foundations/model/scene";
import { MultiSelectionFields } from "../../foundations/views/controls/MultiSelectionFields";
import { editorStore } from "../../store/editorStore";
import { plateConnectionPatchForField, plateConnectionTarget } from "../model/plateFields";

/** What several selected inserts or markup items have in common. */
export function PlateSelectionFields({
  plate,
  selectedIds,
}: {
  plate: Wallplate;
  selectedIds: readonly Id[];
}) {
  const targets = selectedIds.flatMap((id) => {
    const connection = plate.connections.find((item) => item.id === id);
    if (connection) return plateConnectionTarget(connection);
    const annotation = plate.annotations.find((item) => item.id === id);
    return annotation ? annotationTarget(id, "plate-mark", annotation) : [];
  });
  const fields = mergeSharedFields(targets);

  function editEach(key: string, valueFor: (id: Id) => FieldValue): void {
    editorStore.getState().editWallplateSelection(plate.id, {
      connections: selectedIds,
      connectionEdit: ({ id }) => plateConnectionPatchForField(key, valueFor(id)) ?? {},
      annotations: selectedIds,
      annotationPatch: ({ id }) => markupPatch(key, valueFor(id)) ?? {},
    });
  }

  function step(key: string, delta: number): void {
    const control = fields.find((field) => field.key === key)?.control;
    if (control?.kind === "turn") {
      editorStore.getState().editWallplateConnections(plate.id, selectedIds, { turn: delta });
    } else if (control?.kind === "number") {
      const { min, max } = control;
      editEach(key, (id) => {
        const value = targets.find((target) => target.id === id)?.read(key);
        return clampStep(typeof value === "number" ? value : min, delta, min, max);
      });
    }
  }

  return (
    <MultiSelectionFields
      count={targets.length}
      fields={fields}
      onChange={(key, value) => editEach(key, () => value)}
      onDelta={step}
    />
  );
}
