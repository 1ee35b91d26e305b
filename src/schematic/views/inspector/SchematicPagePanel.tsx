import type { SchematicDocument } from "../../../foundations/model/scene";
import {
  DrawingPanelHead,
  deleteVersionQuestion,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { useEditor } from "../../../store/editorStore";

/** What belongs to the active schematic page as a whole. */
export function SchematicNamePanel() {
  const page = useEditor((state) => state.scene.schematic);
  const rename = useEditor((state) => state.renameSchematicDocument);
  if (!page) return null;
  return (
    <DrawingPanelHead
      nameLabel="Schematic name"
      name={page.name}
      onRename={(name) => rename(page.id, name)}
    >
      <SchematicVersionMenu page={page} />
    </DrawingPanelHead>
  );
}

/** The versions of the active page: the store's version actions work on no other. */
function SchematicVersionMenu({ page }: { page: SchematicDocument }) {
  const setVersion = useEditor((state) => state.setSchematicVersion);
  const renameVersion = useEditor((state) => state.renameSchematicVersion);
  const removeVersion = useEditor((state) => state.removeSchematicVersion);
  const addVersion = useEditor((state) => state.addSchematicVersion);
  return (
    <VersionMenu
      {...versionMenuRows(page)}
      onSelect={setVersion}
      onRename={renameVersion}
      onDelete={removeVersion}
      onAdd={addVersion}
      blockedMessage="A schematic keeps one version and it is not deleted."
      confirmDelete={confirmDelete}
    />
  );
}

const confirmDelete = deleteVersionQuestion("Sheet viewports");
