/*
 * Subscribes to five parts of the scene separately and hands them to `tableSourceOf`, so a change
 * elsewhere in the scene makes no new source.
 */
import { useMemo } from "react";
import { useEditor } from "../../../store/editorStore";
import { type TableSource, tableSourceOf } from "../../model/tables/tableContent";

/** What tables read of the project: the same record until some of it has changed. */
export function useTableSource(): TableSource {
  const sheet = useEditor((state) => state.scene.sheet);
  const schematic = useEditor((state) => state.scene.schematic);
  const schematicDocuments = useEditor((state) => state.scene.schematicDocuments);
  const schematicStandards = useEditor((state) => state.scene.schematicStandards);
  const productOverrides = useEditor((state) => state.scene.productOverrides);
  // The parts are compared by identity; one missing from the list would leave tables showing old
  // content.
  return useMemo(
    () =>
      tableSourceOf({
        ...{ sheet, schematic, schematicDocuments },
        ...{ schematicStandards, productOverrides },
      }),
    [sheet, schematic, schematicDocuments, schematicStandards, productOverrides],
  );
}
