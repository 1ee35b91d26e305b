/*
 * Puts the editor for a pane's kind of drawing below the shared row of tools. The kind picks the
 * component from a table, and the props go on to it unchanged. The tool, snapping and calibration
 * live in the editor store and not in the pane, so the rows of different panes show and change the
 * same values.
 */
import type { ComponentType } from "react";
import type { ViewKind } from "../../../foundations/model/scene";
import { DrawToolbar } from "../../../foundations/views/markup/DrawToolbar";
import { PhysicalViewCanvas } from "../../../physical/views/canvas/PhysicalViewCanvas";
import { PlateEditorCanvas } from "../../../plates/views/PlateEditorCanvas";
import { SchematicPane } from "../../../schematic/views/editor/SchematicPane";
import { SheetCanvas } from "../../../sheets/views/canvas/SheetCanvas";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { PaneEditorProps } from "../../../store/views/paneEditorProps";
import styles from "./WorkspacePane.module.css";

/** The editor of each kind of drawing. */
const editors: Readonly<Record<ViewKind, ComponentType<PaneEditorProps>>> = {
  elevation: PhysicalViewCanvas,
  section: PhysicalViewCanvas,
  plan: PhysicalViewCanvas,
  plate: PlateEditorCanvas,
  schematic: SchematicPane,
  sheet: SheetCanvas,
};

/** Schematics and plates have a tool row of their own. */
const kindsWithSharedTools = ["plan", "elevation", "section", "sheet"] as const;

export function PaneEditor(props: PaneEditorProps) {
  const Editor = editors[props.view];
  // Unlike includes, find also narrows the type to the kinds that SharedTools takes; a plate gives
  // undefined and so no row.
  const kind = kindsWithSharedTools.find((name) => name === props.view);
  return (
    <>
      {kind && <SharedTools kind={kind} helpIds={props.paneIndex === 0} />}
      <div className={styles.surface}>
        <Editor {...props} />
      </div>
    </>
  );
}

function SharedTools({
  kind,
  helpIds,
}: {
  kind: (typeof kindsWithSharedTools)[number];
  /**
   * True for the first pane alone, as an element id may stand only once in a document.
   */
  helpIds: boolean;
}) {
  const tool = useEditor((state) => state.tool);
  const setTool = useEditor((state) => state.setTool);
  const snapEnabled = useEditor((state) => state.snapEnabled);
  const setSnap = useEditor((state) => state.setSnap);
  // It waits while another view is in front, where the tool in hand works as ever.
  const calibrating = useEditor((state) => state.planCalibrateMode) && kind === "plan";
  // A scene may lack the list, which counts as having no plan; onCalibrate then stays undefined.
  const hasPlan = useEditor(({ scene }) => (scene.planDocuments ?? []).length > 0);
  return (
    <DrawToolbar
      {...{ kind, helpIds, tool, snapEnabled, calibrating }}
      onTool={setTool}
      onSnap={setSnap}
      onCalibrate={kind === "plan" && hasPlan ? toggleCalibration : undefined}
    />
  );
}

function toggleCalibration(): void {
  // Read at the moment of the press, so the choice rests on the current mode and not on that of an
  // earlier render.
  const { planCalibrateMode, startPlanCalibrate, cancelPlanCalibrate } = editorStore.getState();
  if (planCalibrateMode) cancelPlanCalibrate();
  else startPlanCalibrate();
}
