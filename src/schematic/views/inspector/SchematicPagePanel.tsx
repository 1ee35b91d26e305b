/*
 * Shows the settings of the active schematic page: its name, its versions, the outline of its
 * paper and the sheets that show it. The outer panel reads the page from the store and hands it to
 * its parts, and each part sends its edits back through store actions. Renaming passes the page's
 * id along, while the actions for versions and boundary take none, so these parts must be given
 * the active page.
 */
import {
  boundaryPageSizeOf,
  paperSizeIds,
  paperSizeLabels,
} from "../../../foundations/model/paper/paperSizes";
import { versionLossText } from "../../../foundations/model/paper/sheetViewports";
import type { SchematicDocument } from "../../../foundations/model/scene";
import {
  DrawingPanelHead,
  deleteVersionQuestion,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { PropertySection, Select } from "../../../foundations/views/fields/propertyRows";
import { editorStore, useEditor } from "../../../store/editorStore";
import { ShownOnSheetsList } from "../../../store/views/ShownOnSheetsList";
import { useStaleViewportCount } from "../../../store/views/useStaleViewportCount";
import styles from "./inspector.module.css";

/** What belongs to the active schematic page as a whole. */
export function SchematicNamePanel() {
  const page = useEditor((state) => state.scene.schematic);
  const rename = useEditor((state) => state.renameSchematicDocument);
  // Without a schematic in the scene there is nothing to name, and the whole panel stays away.
  if (!page) return null;
  return (
    <DrawingPanelHead
      nameLabel="Schematic name"
      name={page.name}
      onRename={(name) => rename(page.id, name)}
    >
      <SchematicVersionMenu page={page} />
      <SchematicBoundarySelect page={page} />
      <ShownOnSheetsList target={{ kind: "schematic", id: page.id }} noun="schematic" />
    </DrawingPanelHead>
  );
}

/** The versions of the active page: the store's version actions work on no other. */
function SchematicVersionMenu({ page }: { page: SchematicDocument }) {
  // The version actions go to the menu as they are, so the arguments of its callbacks must match
  // those of the actions in order and meaning.
  const setVersion = useEditor((state) => state.setSchematicVersion);
  const renameVersion = useEditor((state) => state.renameSchematicVersion);
  const removeVersion = useEditor((state) => state.removeSchematicVersion);
  const addVersion = useEditor((state) => state.addSchematicVersion);
  const updatePins = useEditor((state) => state.acceptAllSchematicVersionUpdates);
  // Counts the viewports that lag behind this page. At 0 the menu gets no label for updating them;
  // at 3 it reads "Update all sheet links (3)". The loss text in the delete question reads the
  // scene from the store when it is asked for, so it does not depend on the last render.
  const stale = useStaleViewportCount("schematic", page.id);
  return (
    <VersionMenu
      {...versionMenuRows(page)}
      onSelect={setVersion}
      onRename={renameVersion}
      onDelete={removeVersion}
      onAdd={addVersion}
      blockedMessage="A schematic keeps one version and it is not deleted."
      confirmDelete={deleteVersionQuestion("Sheet viewports pinned to it", (row) =>
        versionLossText(editorStore.getState().scene, page.id, row),
      )}
      staleLabel={stale > 0 ? `Update all sheet links (${stale})` : undefined}
      onAcceptStale={updatePins}
    />
  );
}

/** The paper whose outline is drawn on the page. */
function SchematicBoundarySelect({ page }: { page: SchematicDocument }) {
  // Receives the id of the chosen paper size. The value shown comes from boundaryPageSizeOf and
  // not from a field of the page read here.
  const setBoundary = useEditor((state) => state.setSchematicBoundary);
  return (
    <div className={styles.boundary}>
      <PropertySection>Boundary</PropertySection>
      <Select
        label="Boundary"
        value={boundaryPageSizeOf(page)}
        options={paperSizeIds.map((id) => ({ value: id, label: paperSizeLabels[id] }))}
        onChange={setBoundary}
      />
    </div>
  );
}
