import type { PhysicalView } from "../../../foundations/model/scene";
import { DrawingPanelHead } from "../../../foundations/views/controls/DrawingPanelHead";
import { useEditor } from "../../../store/editorStore";
import { activePlanDocument } from "../../model/plans/planDocuments";
import { activeWallElevation } from "../../model/walls/wallElevations";
import { PlanBackgroundPanel } from "../background/PlanBackgroundPanel";
import { ElevationVersionMenu, PlanVersionMenu } from "./DrawingVersions";

/** The right panel of an elevation, a section or a plan. */
export function PhysicalViewAside({ view }: { view: PhysicalView }) {
  return view === "plan" ? (
    <>
      <PlanHead />
      <PlanBackgroundPanel />
    </>
  ) : (
    <ElevationHead nameLabel={view === "section" ? "Section name" : "Elevation name"} />
  );
}

function ElevationHead({ nameLabel }: { nameLabel: string }) {
  const elevation = useEditor((state) => activeWallElevation(state.scene));
  const rename = useEditor((state) => state.renameWallElevation);
  if (!elevation) return null;
  return (
    <DrawingPanelHead
      nameLabel={nameLabel}
      name={elevation.name}
      onRename={(name) => rename(elevation.id, name)}
    >
      <ElevationVersionMenu elevation={elevation} />
    </DrawingPanelHead>
  );
}

function PlanHead() {
  const plan = useEditor((state) => activePlanDocument(state.scene));
  const rename = useEditor((state) => state.renamePlanDocument);
  if (!plan) return null;
  return (
    <DrawingPanelHead
      nameLabel="Plan name"
      name={plan.name}
      onRename={(name) => rename(plan.id, name)}
    >
      <PlanVersionMenu plan={plan} />
    </DrawingPanelHead>
  );
}
