/*
 * Writes drawings as DXF and tables as CSV, and opens the dialogs for sheet output and the cable
 * schedule. The three DXF entries share one path: store typed text, take the scene, render, name
 * the file, write it, then report. Apart from the cable schedule export, the entries do nothing
 * unless a project is shown. Messages go three ways: drawings set a notice in the shell state, the
 * cable schedule returns its reason to the caller, and the address list sets `userMessage` in the
 * editor store.
 */
import { isOlderVersion } from "../../foundations/model/editing/versions";
import { exportFileName } from "../../foundations/model/files/projectFileNames";
import type { PhysicalView, Scene } from "../../foundations/model/scene";
import { errorText } from "../../foundations/model/text/errorText";
import { displayUnits } from "../../foundations/model/text/lengths";
import { isDesktopApp } from "../../foundations/services/desktopBridge";
import { storeTypedText } from "../../foundations/services/typedText";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { exportDrawingDxf } from "../../physical/model/render/dxfExport";
import { renderPlanDocument, renderSceneView } from "../../physical/model/render/renderScene";
import type { ViewRender } from "../../physical/model/render/renderView";
import { documentDrawingScale } from "../../physical/model/walls/drawingScales";
import { activeWallElevation } from "../../physical/model/walls/wallElevations";
import { wallTagShapes } from "../../physical/model/wallTags/wallTagShapes";
import { downloadDxf, saveDxfFile } from "../../project/commands/projectFiles";
import { componentRefIds } from "../../schematic/model/devices/componentRefIds";
import { exportTableCsv } from "../../sheets/commands/tableExport";
import { hasRepeatedCables } from "../../sheets/model/repeatedCables";
import { linksOfDocuments } from "../../sheets/model/schedule/buildSchedule";
import type { ScheduleOptions } from "../../sheets/model/schedule/scheduleColumns";
import { ipListColumns } from "../../sheets/model/tables/ipList";
import { tableSourceOf } from "../../sheets/model/tables/tableContent";
import { editorStore } from "../../store/editorStore";
import { sceneInWork } from "../../store/model/editScope";
import { clearNotice, setShellState, shellState } from "../services/shellState";

/** The entries of the Export menu. All of them write what the project holds right now. */

// ── Drawings ─────────────────────────────────────────────────────────────────

export const exportElevationDxf = () => exportViewDxf("elevation");
export const exportSectionDxf = () => exportViewDxf("section");
export const exportPlanDxf = () => exportViewDxf("plan");

/**
 * Used for the save dialog of the desktop app only; a browser download has no title.
 */
const dialogTitles: Readonly<Record<PhysicalView, string>> = {
  elevation: "Export DXF Elevation",
  section: "Export DXF Section",
  plan: "Export DXF Plan",
};

/**
 * Errors from rendering or writing are caught and end as a notice, so menu code can call this
 * without handling a rejection.
 */
async function exportViewDxf(view: PhysicalView): Promise<void> {
  if (!shellState().projectShown) return;
  // Must come before the scene is read, or text still being typed would be missing from the file.
  storeTypedText();
  // A notice left from an earlier export would otherwise look like the result of this one.
  clearNotice();
  try {
    // Rendering, file name and version check all use this one scene, so they speak of the same
    // version of the drawing.
    const scene = sceneInWork(editorStore.getState().scene, "front");
    const dxf = exportDrawingDxf(renderActiveDrawing(scene, view));
    const drawing = view === "plan" ? activePlanDocument(scene) : activeWallElevation(scene);
    // The first elevation has the name of its project.
    const names = new Set([scene.projectName?.trim(), drawing?.name.trim()]);
    // The set drops a name that occurs twice, and the filter drops missing and blank ones. Project
    // "Hall / West 2" with "Plan 1" gives "Hall / West 2-Plan 1", which becomes
    // "Hall_West_2-Plan_1-plan.dxf". A project and an elevation both named "Hall" give "Hall"
    // once.
    const fileName = exportFileName([...names].filter(Boolean).join("-"), view);
    // The desktop save is awaited, and a false result ends the export here, so that the message
    // about an older version is not given for it.
    if (!isDesktopApp()) downloadDxf(fileName, dxf);
    else if (!(await saveDxfFile(dxf, fileName, dialogTitles[view]))) return;
    // One was opened to look at it, and may have been forgotten.
    if (drawing && isOlderVersion(drawing, drawing.currentVersionId)) {
      const message = `What went out is an older version of ${drawing.name}.`;
      setShellState({ notice: { message } });
    }
  } catch (error) {
    setShellState({ notice: { message: errorText(error, "Could not export DXF.") } });
  }
}

/**
 * A plan is rendered from its own document, with its own text scale and wall markers. Elevations
 * and sections are rendered from the scene.
 */
function renderActiveDrawing(scene: Scene, view: PhysicalView): ViewRender {
  const units = displayUnits(scene);
  const plan = view === "plan" ? activePlanDocument(scene) : null;
  const refIds = componentRefIds(scene);
  // Also taken for the plan view when there is no active plan document. Section markers are asked
  // for in the elevation alone.
  if (!plan)
    return renderSceneView(scene, view, { units, refIds, sectionMarkers: view === "elevation" });
  const textScale = documentDrawingScale(scene, { kind: "plan", id: plan.id });
  const render = renderPlanDocument(plan, null, { units, textScale, refIds });
  // The markers come after the shapes of the plan, in a new object; the render result itself is
  // not changed.
  return { ...render, shapes: [...render.shapes, ...wallTagShapes(scene, plan)] };
}

// ── Sheets ───────────────────────────────────────────────────────────────────

export const openSheetPdfDialog = () => openSheetDialog("sheetPdf");
export const openPrintDialog = () => openSheetDialog("print");

/** Each takes the place of the other: both choose the sheets of an output. */
function openSheetDialog(dialog: "sheetPdf" | "print"): void {
  // While `sheetOutput` is set, neither dialog opens.
  const { projectShown, sheetOutput } = shellState();
  if (projectShown && !sheetOutput) setShellState({ dialog });
}

// ── Tables ───────────────────────────────────────────────────────────────────

export function openCableScheduleDialog(): void {
  if (shellState().projectShown) setShellState({ dialog: "cableSchedule" });
}

/** Gives the reason when there is nothing to write. */
export function exportCableScheduleCsv(options: ScheduleOptions): string | null {
  const { scene } = editorStore.getState();
  const { schematicPages } = tableSourceOf(scene);
  // Checked before the export because a false from `exportTableCsv` can't tell the two empty cases
  // apart. With one portable wire and portable cables excluded, this check passes and the message
  // further down applies.
  if (linksOfDocuments(schematicPages, options.schematicDocumentIds).length === 0) {
    return "No schematic wires to export yet.";
  }
  const isWritten = exportTableCsv({ type: "cableSchedule", cableSchedule: options });
  if (!isWritten) return "No cables match this cable schedule.";
  // Cables are labelled from this list.
  if (hasRepeatedCables(scene, options.schematicDocumentIds)) {
    const message = "Two cables have the same number: “Checks” on the schematic names them.";
    setShellState({ notice: { message } });
  }
  // Repeated numbers are no failure: the file is written by then, and the notice merely
  // accompanies the null.
  return null;
}

/** All devices with a network jack, with all that a list can tell of them. */
export function exportIpListCsv(): void {
  if (!shellState().projectShown) return;
  // Takes the ids from the full column list, so the file does not depend on the columns chosen for
  // a table on a sheet.
  const columns = ipListColumns.map(({ id }) => id);
  if (exportTableCsv({ type: "ipList", ipList: { columns } })) return;
  editorStore.setState({ userMessage: "No devices with a network jack to export yet." });
}
