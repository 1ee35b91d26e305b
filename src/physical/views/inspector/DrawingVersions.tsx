import type { PlanDocument, WallElevation } from "../../../foundations/model/scene";
import {
  deleteVersionQuestion,
  versionMenuRows,
} from "../../../foundations/views/controls/DrawingPanelHead";
import { VersionMenu } from "../../../foundations/views/controls/VersionMenu";
import { useEditor } from "../../../store/editorStore";

export function ElevationVersionMenu({ elevation }: { elevation: WallElevation }) {
  const setVersion = useEditor((state) => state.setElevationVersion);
  const renameVersion = useEditor((state) => state.renameElevationVersion);
  const removeVersion = useEditor((state) => state.removeElevationVersion);
  const addVersion = useEditor((state) => state.addElevationVersion);
  const { id } = elevation;
  return (
    <VersionMenu
      {...versionMenuRows(elevation)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="An elevation keeps one version and it is not deleted."
      confirmDelete={confirmElevationDelete}
    />
  );
}

export function PlanVersionMenu({ plan }: { plan: PlanDocument }) {
  const setVersion = useEditor((state) => state.setPlanVersion);
  const renameVersion = useEditor((state) => state.renamePlanVersion);
  const removeVersion = useEditor((state) => state.removePlanVersion);
  const addVersion = useEditor((state) => state.addPlanVersion);
  const { id } = plan;
  return (
    <VersionMenu
      {...versionMenuRows(plan)}
      onSelect={(versionId) => setVersion(id, versionId)}
      onRename={(versionId, label) => renameVersion(id, versionId, label)}
      onDelete={(versionId) => removeVersion(id, versionId)}
      onAdd={() => addVersion(id)}
      blockedMessage="A plan keeps one version and it is not deleted."
      confirmDelete={confirmPlanDelete}
    />
  );
}

/** Wall tags on plans can be pinned to a version of an elevation too. */
const confirmElevationDelete = deleteVersionQuestion("Linked items");
const confirmPlanDelete = deleteVersionQuestion("Sheet viewports");
