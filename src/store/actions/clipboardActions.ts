import { isPhysicalView, physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { type Box, boxAround, boxCentre } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  PdfVector,
  PhysicalView,
  PlanDocument,
  Point,
  Scene,
  UnderlayTransform,
  Vec3,
  ViewKind,
} from "../../foundations/model/scene";
import {
  type PasteWish,
  pasteOffsetAtPointer,
  shownPart,
} from "../../foundations/services/pasteTargets";
import { planUToSceneX, sceneProjection } from "../../physical/model/components/viewAxes";
import { appendPieces } from "../../physical/model/pdf/pieceEdits";
import {
  type BackgroundClip,
  backgroundClipOf,
  backgroundPasteCentre,
  placeBackgroundClip,
} from "../../physical/model/pdf/pieceSets";
import { updateActiveUnderlay } from "../../physical/model/plans/planBackgrounds";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { planToUnderlay, underlayToPlan } from "../../physical/model/plans/underlayTransforms";
import { copyWallTag, pasteWallTag } from "../../physical/model/walls/wallTagCopies";
import { findShownWallTag } from "../../physical/model/walls/wallTags";
import { copyPlateItems, pastePlateClip, plateClipMiddle } from "../../plates/model/plateClip";
import { activeWallplate } from "../../plates/model/plateVersions";
import { removeSchematicDeviceInstances } from "../../schematic/model/devices/pageDeviceEdits";
import { freeBlockPlace } from "../../schematic/model/geometry/freePlaces";
import { pageGeometry } from "../../schematic/model/geometry/pageGeometry";
import { gridSnap } from "../../schematic/model/geometry/schematicGrid";
import {
  copySchematicSelection,
  insertSchematicClip,
  remapSchematicClip,
} from "../../schematic/model/pages/schematicClip";
import { newSchematicPage } from "../../schematic/model/pages/schematicPages";
import {
  copySheetAnnotations,
  remapSheetClip,
  removeSheetItems,
} from "../../sheets/model/itemEdits";
import { activeSheetPage, sheetVersions } from "../../sheets/model/sheetPages";
import { commitScene, type SetState } from "../commit";
import type { EditorState, WorkspaceClipboard } from "../editorState";
import type { EditorStore } from "../editorStore";
import { deleteComponentCascade } from "../model/deleteCascade";
import { placedInRackText } from "../model/drawingPlaces";
import { copyModelSelection, insertModelClip, remapModelClip } from "../model/modelClip";
import { activePageOf } from "../model/panePages";
import { editPlate } from "../model/plateEdits";
import { surfaceSelection } from "../model/selection";

/**
 * Copies lie in the store, not in the system's clipboard. What is pasted lands under the pointer
 * when that is on a fitting drawing. Else devices take the nearest free place, and all others lie a
 * step beside the original, further with every paste. All answer false when there was nothing to do:
 * the key then keeps its usual meaning.
 */
export interface ClipboardActions {
  copySelection(): boolean;
  cutSelection(): boolean;
  pasteClipboard(): boolean;
}

type Clip<Surface extends WorkspaceClipboard["surface"]> = Extract<
  WorkspaceClipboard,
  { surface: Surface }
>;

/** The views that take a clip, and what a user calls them */
const pasteTargets: Readonly<
  Record<WorkspaceClipboard["surface"], { views: readonly ViewKind[]; name: string }>
> = {
  schematic: { views: ["schematic"], name: "schematics" },
  sheet: { views: ["sheet"], name: "sheets" },
  plate: { views: ["plate"], name: "wall plates" },
  model: { views: ["elevation", "section", "plan"], name: "elevations, sections and plans" },
  planBackground: { views: ["plan"], name: "plans" },
  planWallTag: { views: ["plan"], name: "plans" },
};

/** Steps from one paste to the next, in the units of each surface. */
const sheetStep = 0.25;
const plateStep = 0.2;
const modelStep = 6;

export function createClipboardActions(set: SetState, get: () => EditorStore): ClipboardActions {
  return {
    copySelection() {
      const clip = copySelected(get());
      const userMessage = uncopiedText(get(), clip);
      if (userMessage) set({ userMessage });
      // With nothing copied, the next paste must not bring back something older in its place.
      if (clip || userMessage) set({ workspaceClipboard: clip, workspaceClipboardPasteCount: 0 });
      return clip !== null;
    },

    cutSelection() {
      if (!get().copySelection()) return false;
      const clip = get().workspaceClipboard;
      return clip !== null && removeCopied(clip);
    },

    pasteClipboard() {
      const { scene, workspaceClipboard: clip, workspaceClipboardPasteCount: count } = get();
      if (!clip) {
        set({
          userMessage:
            "There is nothing to paste here. A new project begins without earlier copies.",
        });
        return false;
      }
      const { views, name } = pasteTargets[clip.surface];
      if (!views.includes(scene.view.active)) {
        set({ userMessage: `What you copied can be pasted on ${name} only.` });
        return false;
      }
      if (!paste(clip, count + 1)) return false;
      set({ workspaceClipboardPasteCount: count + 1 });
      return true;
    },
  };

  function removeCopied(clip: WorkspaceClipboard): boolean {
    switch (clip.surface) {
      case "schematic":
        commitScene(set, get, (scene) => {
          for (const { id } of clip.devices) removeSchematicDeviceInstances(scene, id);
        });
        get().selectSchematic(null);
        return true;
      case "sheet": {
        const ids = clip.annotations.map(({ id }) => id);
        commitScene(set, get, ({ sheet }) => sheet !== undefined && removeSheetItems(sheet, ids));
        set({ selectedIds: [] });
        return true;
      }
      case "plate": {
        const ids = [...clip.connections, ...clip.annotations].map(({ id }) => id);
        const plate = activeWallplate(get().scene);
        if (plate) get().deleteWallplateItems(plate.id, ids);
        return true;
      }
      case "model":
        commitScene(set, get, (scene) => {
          for (const { id } of clip.components) deleteComponentCascade(scene, id);
        });
        set({ selectedIds: [] });
        return true;
      case "planBackground":
        return get().deletePlanBackgroundPieces();
      case "planWallTag":
        get().removePlanWallTag(clip.setup.tag.id, { deleteElevation: true });
        set({ selectedPlanWallTagId: null, selectedIds: [] });
        return true;
    }
  }

  /** `pastes` counts this one. */
  function paste(clip: WorkspaceClipboard, pastes: number): boolean {
    switch (clip.surface) {
      case "schematic":
        return pasteDevices(clip);
      case "sheet":
        return pasteSheetMarkup(clip, pastes);
      case "plate":
        return pasteOnPlate(clip, pastes);
      case "model":
        return pasteComponents(clip, physicalViewOr(get().scene.view.active), pastes);
      case "planBackground":
        return pasteBackgroundPieces(clip.clip, pastes);
      case "planWallTag":
        return pasteTagClip(clip, pastes);
    }
  }

  /** As near to the pointer as there is room; in steps of the grid, as wires run on it. */
  function pasteDevices(clip: Clip<"schematic">): boolean {
    const { scene } = get();
    const page = scene.schematic ?? newSchematicPage();
    const want: PasteWish = { plane: "schematic", pageId: page.id };
    const block = { ...boxAround([...pageGeometry(clip).blocks.values()]), label: null };
    const toPointer = pasteOffsetAtPointer(want, middleOf([block]));
    const { dx, dy } = toPointer ?? { dx: 0, dy: 0 };
    const aimed = gridSnap({ x: dx, y: dy });
    const place = freeBlockPlace(scene, page, {
      block: { ...block, x: block.x + aimed.x, y: block.y + aimed.y },
      view: shownPart(want),
      isPointedAt: toPointer !== null,
    });
    const offset = gridSnap({ x: place.x - block.x, y: place.y - block.y });
    const pasted = remapSchematicClip(clip, offset);
    commitScene(set, get, (scene) => insertSchematicClip(scene, pasted));
    const ids = pasted.devices.map(({ id }) => id);
    if (!toPointer && ids[0]) get().followSchematicDevice(ids[0]);
    get().selectSchematicDevices(ids);
    return true;
  }

  function pasteSheetMarkup(clip: Clip<"sheet">, pastes: number): boolean {
    const { scene, editingViewportId } = get();
    if (!scene.sheet || editingViewportId) return false;
    const want: PasteWish = { plane: "sheet", pageId: activeSheetPage(scene.sheet)?.id };
    const offset = pasteOffset(want, middleOf(clip.annotations), sheetStep * pastes);
    const pasted = remapSheetClip(clip.annotations, offset);
    commitScene(set, get, ({ sheet }) => {
      const page = sheet && activeSheetPage(sheet);
      if (!page) return false;
      page.annotations.push(...pasted);
      sheetVersions.store(page);
    });
    get().selectSheetItems(pasted.map(({ id }) => id));
    return true;
  }

  function pasteOnPlate(clip: Clip<"plate">, pastes: number): boolean {
    const plateId = activeWallplate(get().scene)?.id;
    if (!plateId) return false;
    const want: PasteWish = { plane: "plate", pageId: plateId };
    const offset = pasteOffset(want, plateClipMiddle(clip), plateStep * pastes);
    let ids: Id[] = [];
    commitScene(set, get, (scene) =>
      editPlate(scene, plateId, (plate) => {
        ids = pastePlateClip(plate, clip, offset);
      }),
    );
    get().selectPlateItems(ids, ids[0]);
    return true;
  }

  function pasteComponents(clip: Clip<"model">, view: PhysicalView, pastes: number): boolean {
    const { scene } = get();
    const { u, v } = sceneProjection(scene, view).project(clip.anchor ?? { x: 0, y: 0, z: 0 });
    const want: PasteWish = { plane: "model", view, pageId: activePageOf(scene, view) };
    const toPointer = pasteOffsetAtPointer(want, { x: u, y: v });
    const offset = pasteOffset(want, { x: u, y: v }, modelStep * pastes);
    const pasted = remapModelClip(clip, view, offsetInRoom(scene, view, offset));
    if (pasted.components.length === 0) return false;
    let refusal: string | null = null;
    commitScene(set, get, (next) => {
      refusal = insertModelClip(next, pasted, {
        view,
        isAtPointer: toPointer !== null,
        selectedId: get().selectedIds[0],
      });
      return refusal === null;
    });
    if (refusal) {
      set({ userMessage: refusal });
      return false;
    }
    get().selectMany(pasted.components.map(({ id }) => id));
    set({ selectedPlanWallTagId: null });
    const [mounted] = [...pasted.ownRackIds.keys()].filter(({ rackMount }) => rackMount);
    if (view === "plan" && mounted) {
      set({ userMessage: placedInRackText(get().scene, mounted) });
    }
    return true;
  }

  function pasteBackgroundPieces(clip: BackgroundClip, pastes: number): boolean {
    const plan = activePlanDocument(get().scene);
    const background = openBackground(plan);
    if (!plan || !background) return false;
    const { pdfVector: page, transform } = background;
    const target = { transform, unitsPerPt: page.unitsPerPt };

    const { u, v } = underlayToPlan(clip.transform, clip.centerLocal.x, clip.centerLocal.y);
    const want: PasteWish = { plane: "model", view: "plan", pageId: plan.id };
    const toPointer = pasteOffsetAtPointer(want, { x: u, y: v });
    const center = toPointer && planToUnderlay(transform, u + toPointer.dx, v + toPointer.dy);
    const isOnPage =
      center && Math.min(center.x, page.width - center.x, center.y, page.height - center.y) >= 0;
    const place = isOnPage ? center : backgroundPasteCentre(clip, target, pastes);

    const { vector, ids } = appendPieces(page, placeBackgroundClip(clip, target, place));
    if (ids.length === 0) return false;
    commitScene(set, get, (scene) => updateActiveUnderlay(scene, { pdfVector: vector }));
    set({
      planBackgroundSelection: { vector, ids },
      selectedIds: [],
      selectionReferenceId: null,
      selectedPlanWallTagId: null,
    });
    return true;
  }

  function pasteTagClip({ setup }: Clip<"planWallTag">, pastes: number): boolean {
    const planDocumentId = activePlanDocument(get().scene)?.id;
    if (!planDocumentId) return false;
    const want: PasteWish = { plane: "model", view: "plan", pageId: planDocumentId };
    const { x: dx, y: dy } = pasteOffset(want, setup.tag.center, modelStep * pastes);
    let tagId: Id | null = null;
    commitScene(set, get, (scene) => {
      tagId = pasteWallTag(scene, setup, { dx, dy, planDocumentId })?.tag.id ?? null;
      return tagId !== null;
    });
    if (!tagId) return false;
    get().selectPlanWallTag(tagId);
    set({ selectedIds: [], selectedViewportId: null });
    return true;
  }
}

/** Names what is selected and can't be copied; null when all of it lies in the clip. */
function uncopiedText(state: EditorStore, clip: WorkspaceClipboard | null): string | null {
  const { active } = state.scene.view;
  const copied = new Set(copiedItems(clip).map(({ id }) => id));
  const isLeftOut = (ids: readonly Id[]) => ids.some((id) => !copied.has(id));
  if (active === "sheet") {
    const items = surfaceSelection(state, "sheet");
    return isLeftOut(items) ? "On sheets, only markup can be copied." : null;
  }
  if (active === "schematic") {
    const items = [...surfaceSelection(state, "schematic"), ...state.selectedSchematicLinkIds];
    return isLeftOut(items)
      ? "On schematics, only devices and the wires between them can be copied."
      : null;
  }
  if (!isPhysicalView(active) || (clip && clip.surface !== "model")) return null;
  return isLeftOut(state.selectedIds)
    ? "Conduits can only be copied together with the items that they join."
    : null;
}

function copiedItems(clip: WorkspaceClipboard | null): readonly { id: Id }[] {
  switch (clip?.surface) {
    case "schematic":
      return [...clip.devices, ...clip.links];
    case "sheet":
      return clip.annotations;
    case "model":
      return [...clip.components, ...clip.connections];
    default:
      return [];
  }
}

/** The selection of the view in front as a clip; null when there is nothing that can be copied. */
function copySelected(state: EditorStore): WorkspaceClipboard | null {
  const { scene, editingViewportId, selectedPlanWallTagId } = state;
  const { active } = scene.view;
  if (active === "schematic") {
    const ids = surfaceSelection(state, "schematic");
    const clip = scene.schematic && copySchematicSelection(scene.schematic, ids);
    return clip ? { surface: "schematic", ...clip } : null;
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
    return clip && { surface: "plate", ...clip };
  }
  if (!isPhysicalView(active)) return null;

  if (active === "plan") {
    const pieces = copyBackgroundPieces(state);
    if (pieces) return { surface: "planBackground", clip: pieces };
    const tag = findShownWallTag(scene, selectedPlanWallTagId);
    const setup = tag && copyWallTag(scene, tag.id);
    if (setup) return { surface: "planWallTag", setup };
  }
  const clip = copyModelSelection(scene, state.selectedIds);
  return clip && { surface: "model", view: active, ...clip };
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
function openBackground(
  plan: PlanDocument | null,
): { pdfVector: PdfVector; transform: UnderlayTransform } | null {
  const underlay = plan?.underlay;
  if (underlay?.kind !== "pdfVector" || !underlay.pdfVector || underlay.locked) return null;
  return { pdfVector: underlay.pdfVector, transform: underlay.transform };
}

/** From the middle of the copied items to the pointer, or a step to the side. */
function pasteOffset(want: PasteWish, anchor: Point, step: number): Point {
  const toPointer = pasteOffsetAtPointer(want, anchor);
  return toPointer ? { x: toPointer.dx, y: toPointer.dy } : { x: step, y: step };
}

function offsetInRoom(scene: Scene, view: PhysicalView, { x: u, y: v }: Point): Vec3 {
  if (view === "plan") return { x: planUToSceneX(scene, u), y: v, z: 0 };
  return view === "elevation" ? { x: u, y: 0, z: v } : { x: 0, y: u, z: v };
}

function middleOf(boxes: readonly Box[]): Point {
  const { u, v } = boxCentre(boxAround(boxes));
  return { x: u, y: v };
}
