/*
 * Turns the selection of the active view into a clip for the clipboard, and words the message
 * about what such a clip leaves out. The view decides which selection is read and which copier
 * runs; schematic and plate clips also get the baggage that their items refer to. The message is
 * found by comparing the selected ids with those in the finished clip, so the clip has to be made
 * first, from the same state. Nothing here changes the state.
 */
import { isPhysicalView } from "../../../foundations/model/canvas/viewKinds";
import type {
  Id,
  PdfVector,
  PlanDocument,
  UnderlayTransform,
} from "../../../foundations/model/scene";
import { type BackgroundClip, backgroundClipOf } from "../../../physical/model/pdf/pieceSets";
import { activePlanDocument } from "../../../physical/model/plans/planDocuments";
import { copyWallTag } from "../../../physical/model/wallTags/wallTagCopies";
import { findShownWallTag } from "../../../physical/model/wallTags/wallTags";
import { copyPlateItems } from "../../../plates/model/plateClip";
import { activeWallplate } from "../../../plates/model/plateVersions";
import { copySchematicSelection } from "../../../schematic/model/pages/schematicClip";
import { copySheetAnnotations } from "../../../sheets/model/itemEdits";
import { activeSheetPage } from "../../../sheets/model/sheetPages";
import type { EditorState, WorkspaceClipboard } from "../../editorState";
import { activeConnections } from "../activeDrawing";
import { surfaceSelection } from "../selection";
import { packBaggage } from "./clipBaggage";
import { copyModelSelection, leavesEquipmentBehind } from "./modelClip";

/** What the user has selected in the view in front, as it goes into the clipboard. */

/** Names what is selected and can't be copied; null when all of it lies in the clip. */
export function uncopiedText(state: EditorState, clip: WorkspaceClipboard | null): string | null {
  const { active } = state.scene.view;
  // Without a clip this set is empty, so everything selected counts as left out.
  const copied = new Set(copiedItems(clip).map(({ id }) => id));
  const isLeftOut = (ids: readonly Id[]) => ids.some((id) => !copied.has(id));
  if (active === "sheet") {
    // While a viewport is being edited, copySelected makes no clip of a sheet, so any selection
    // there leads to the advice to open the drawing.
    const items = surfaceSelection(state, "sheet");
    if (!isLeftOut(items)) return null;
    return state.editingViewportId
      ? "Open the drawing itself to copy from it: a sheet only shows it."
      : "On sheets, only markup can be copied.";
  }
  if (active === "schematic") {
    // Selected wires are kept in a list of their own; without it, a wire whose devices stay behind
    // would go unmentioned.
    const items = [...surfaceSelection(state, "schematic"), ...state.selectedSchematicLinkIds];
    return isLeftOut(items)
      ? "On schematics, only devices and the wires between them can be copied."
      : null;
  }
  // Clips of background pieces or of a marker have no ids to compare. If they got past this line,
  // a marker that was copied alone could still bring up the message about markers.
  if (!isPhysicalView(active) || (clip && clip.surface !== "model")) return null;
  const markers = active === "plan" ? activePlanDocument(state.scene)?.wallTags : undefined;
  if (markers?.some(({ id }) => state.selectedIds.includes(id))) {
    return "Markers are copied one at a time: each brings its elevation, with all that is on it. Copy the rest without that.";
  }
  if (clip && leavesEquipmentBehind(state.scene, clip)) {
    return "A plan shows racks without what is in them: copy them on their elevation to take it along.";
  }
  // With boxes a and b selected and c not, the conduit from b to c is selected but missing from
  // the clip, so it is found here. The first such connection decides the wording, even if both
  // kinds are left out.
  const leftOut = activeConnections(state.scene).find(
    ({ id }) => state.selectedIds.includes(id) && !copied.has(id),
  );
  const kind = leftOut?.kind === "power" ? "Power wires" : "Conduits";
  return leftOut ? `${kind} can only be copied together with the items that they join.` : null;
}

/**
 * Gives the ids that uncopiedText compares. The kinds of clip that it doesn't compare give an
 * empty list, as does no clip; naming each one lets the type checker notice a new surface.
 */
function copiedItems(clip: WorkspaceClipboard | null): readonly { id: Id }[] {
  switch (clip?.surface) {
    case "schematic":
      return [...clip.devices, ...clip.links];
    case "sheet":
      return clip.annotations;
    case "model":
      return [...clip.components, ...clip.connections];
    case "plate":
    case "planBackground":
    case "planWallTag":
    case undefined:
      return [];
  }
}

/** The selection of the view in front as a clip; null when there is nothing that can be copied. */
export function copySelected(state: EditorState): WorkspaceClipboard | null {
  const { scene, editingViewportId, selectedPlanWallTagId, projectsOpened } = state;
  const { active } = scene.view;
  if (active === "schematic") {
    const ids = surfaceSelection(state, "schematic");
    const clip = scene.schematic && copySchematicSelection(scene.schematic, ids);
    // Baggage is packed only if there is a clip, so testing the baggage below also covers the clip
    // that is spread beside it.
    const baggage = clip && packBaggage(scene, projectsOpened, clip);
    return baggage ? { surface: "schematic", baggage, ...clip } : null;
  }
  if (active === "sheet") {
    const page = scene.sheet && activeSheetPage(scene.sheet);
    if (!page || editingViewportId) return null;
    const annotations = copySheetAnnotations(page, state.selectedIds);
    return annotations.length > 0 ? { surface: "sheet", annotations } : null;
  }
  if (active === "plate") {
    const plate = activeWallplate(scene);
    const clip = plate && copyPlateItems(plate, surfaceSelection(state, "plate"));
    const baggage = clip && packBaggage(scene, projectsOpened, clip);
    return baggage ? { surface: "plate", baggage, ...clip } : null;
  }
  if (!isPhysicalView(active)) return null;

  // A plan has three kinds of selection, tried in this order: background pieces, the selected
  // marker, then items. Null from one passes control to the next, so a marker that can't be copied
  // still leaves the items a chance.
  if (active === "plan") {
    const pieces = copyBackgroundPieces(state);
    if (pieces) return { surface: "planBackground", clip: pieces };
    const tag = findShownWallTag(scene, selectedPlanWallTagId);
    const setup = tag && copyWallTag(scene, tag.id);
    if (setup) return { surface: "planWallTag", setup };
  }
  const clip = copyModelSelection(scene, active, state.selectedIds);
  return clip && { surface: "model", ...clip };
}

function copyBackgroundPieces({
  scene,
  planBackgroundSelection: selection,
}: EditorState): BackgroundClip | null {
  const background = openBackground(activePlanDocument(scene));
  // The selection names pieces of one very page record, and nothing in any other.
  if (!background || selection?.vector !== background.pdfVector) return null;
  return backgroundClipOf(background.pdfVector, selection.ids, background.transform);
}

/** The vector background of a plan, if it can be edited. */
export function openBackground(
  plan: PlanDocument | null,
): { pdfVector: PdfVector; transform: UnderlayTransform } | null {
  // A locked background gives null like a missing one, so its pieces can't be copied either and
  // copySelected goes on to markers and items.
  const underlay = plan?.underlay;
  if (underlay?.kind !== "pdfVector" || !underlay.pdfVector || underlay.locked) return null;
  return { pdfVector: underlay.pdfVector, transform: underlay.transform };
}
