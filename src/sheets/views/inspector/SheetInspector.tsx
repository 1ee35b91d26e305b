import type { SheetPage } from "../../../foundations/model/scene";
import {
  DrawingPanelHead,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { useEditor } from "../../../store/editorStore";
import { activeSheetPage } from "../../model/sheetPages";

/** The right panel of the active sheet page. */
export function SheetInspector() {
  const page = useEditor(({ scene }) => scene.sheet && activeSheetPage(scene.sheet));
  const updatePage = useEditor((state) => state.updateSheetPage);
  if (!page) return null;
  return (
    <DrawingPanelHead
      nameLabel="Sheet name"
      name={page.title?.trim() || page.sheetNumber}
      onRename={(title) => updatePage(page.id, { title })}
    >
      <SheetVersionMenu page={page} />
    </DrawingPanelHead>
  );
}

function SheetVersionMenu({ page }: { page: SheetPage }) {
  const setVersion = useEditor((state) => state.setSheetPageVersion);
  const renameVersion = useEditor((state) => state.renameSheetPageVersion);
  const removeVersion = useEditor((state) => state.removeSheetPageVersion);
  const addVersion = useEditor((state) => state.addSheetPageVersion);
  const { id } = page;
  return (
    <VersionMenu
      {...versionMenuRows(page)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="A sheet page keeps one version and it is not deleted."
    />
  );
}
