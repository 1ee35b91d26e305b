import type { Id } from "../../foundations/model/scene";

/** What is selected on the plate. Another editor ends a selection and leaves its list behind. */
export function selectedPlateIds({
  plateSelection,
  plateSelectedIds,
}: {
  plateSelection: { id: Id } | null;
  plateSelectedIds: readonly Id[];
}): readonly Id[] {
  if (!plateSelection) return [];
  return plateSelectedIds.length > 0 ? plateSelectedIds : [plateSelection.id];
}
