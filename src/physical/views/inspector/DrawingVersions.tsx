/*
 * Connects the shared version menu to the store, once for elevations and once for plans. Each menu
 * takes its rows from the drawing and sends selecting, renaming, adding and deleting back with the
 * drawing's id. Both also count what is linked to an older version and offer to update it all at
 * once. They differ in what can be linked: sheet viewports for both, and wall tags for elevations
 * too.
 */
import type { VersionedDrawing } from "../../../foundations/model/editing/versions";
import { versionLossText } from "../../../foundations/model/paper/sheetViewports";
import {
  deleteVersionQuestion,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { editorStore, useEditor, useSceneInWork } from "../../../store/editorStore";
import { useStaleViewportCount } from "../../../store/views/useStaleViewportCount";
import { isWallTagStale } from "../../model/wallTags/wallTagPins";
import { allWallTags } from "../../model/wallTags/wallTags";

export function ElevationVersionMenu({ elevation }: { elevation: VersionedDrawing }) {
  const { id } = elevation;
  const setVersion = useEditor((state) => state.setElevationVersion);
  const renameVersion = useEditor((state) => state.renameElevationVersion);
  const removeVersion = useEditor((state) => state.removeElevationVersion);
  const addVersion = useEditor((state) => state.addElevationVersion);
  const updatePins = useEditor((state) => state.acceptAllElevationVersionUpdates);
  // Counts tags from the whole scene, not from the open plan, because tags on any plan can point
  // at this elevation. The cheap comparison of ids comes first, so staleness is worked out only
  // for tags of this elevation.
  const staleTags = useSceneInWork(
    (scene) =>
      allWallTags(scene).filter((tag) => tag.wallElevationId === id && isWallTagStale(scene, tag))
        .length,
  );
  // Two stale tags and three stale viewports make "Update all linked (5)". At zero the label is
  // undefined instead of a text with 0 in it.
  const stale = staleTags + useStaleViewportCount("elevation", id);
  // The delete question reads the scene with `getState` inside its callback. It gets the scene as
  // it is at that call, and the menu needn't subscribe to the whole scene for the text.
  return (
    <VersionMenu
      {...versionMenuRows(elevation)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="An elevation keeps one version and it is not deleted."
      // Wall tags on plans can be pinned to a version of an elevation too.
      confirmDelete={deleteVersionQuestion("Linked items pinned to it", (row) =>
        versionLossText(editorStore.getState().scene, id, row),
      )}
      staleLabel={stale > 0 ? `Update all linked (${stale})` : undefined}
      onAcceptStale={() => updatePins(id)}
    />
  );
}

export function PlanVersionMenu({ plan }: { plan: VersionedDrawing }) {
  const { id } = plan;
  const setVersion = useEditor((state) => state.setPlanVersion);
  const renameVersion = useEditor((state) => state.renamePlanVersion);
  const removeVersion = useEditor((state) => state.removePlanVersion);
  const addVersion = useEditor((state) => state.addPlanVersion);
  const updatePins = useEditor((state) => state.acceptAllPlanVersionUpdates);
  // Viewports are the only links counted for a plan, which is why the label and the delete
  // question speak of sheets alone.
  const stale = useStaleViewportCount("plan", id);
  return (
    <VersionMenu
      {...versionMenuRows(plan)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="A plan keeps one version and it is not deleted."
      confirmDelete={deleteVersionQuestion("Sheet viewports pinned to it", (row) =>
        versionLossText(editorStore.getState().scene, id, row),
      )}
      staleLabel={stale > 0 ? `Update all sheet links (${stale})` : undefined}
      onAcceptStale={() => updatePins(id)}
    />
  );
}
