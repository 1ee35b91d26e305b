import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import {
  type Box,
  boxAround,
  boxCentre,
  isSpotTaken,
} from "../../foundations/model/geometry/boxes";
import type { Id, PhysicalView, Point, Scene, Vec3, ViewKind } from "../../foundations/model/scene";
import {
  type PasteWish,
  pasteOffsetAtPointer,
  shownPart,
} from "../../foundations/services/pasteTargets";
import { planUToSceneX, sceneProjection } from "../../physical/model/components/viewAxes";
import { appendPieces } from "../../physical/model/pdf/pieceEdits";
import {
  type BackgroundClip,
  backgroundPasteCentre,
  placeBackgroundClip,
} from "../../physical/model/pdf/pieceSets";
import { updateActiveUnderlay } from "../../physical/model/plans/planBackgrounds";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { planToUnderlay, underlayToPlan } from "../../physical/model/plans/underlayTransforms";
import { pasteWallTag } from "../../physical/model/walls/wallTagCopies";
import {
  isPlateClipPlaceTaken,
  pastePlateClip,
  plateClipMiddle,
} from "../../plates/model/plateClip";
import { activeWallplate } from "../../plates/model/plateVersions";
import { removeSchematicDeviceInstances } from "../../schematic/model/devices/pageDeviceEdits";
import { freeBlockPlace } from "../../schematic/model/geometry/freePlaces";
import { pageGeometry } from "../../schematic/model/geometry/pageGeometry";
import { gridSnap } from "../../schematic/model/geometry/schematicGrid";
import { insertSchematicClip, remapSchematicClip } from "../../schematic/model/pages/schematicClip";
import { newSchematicPage } from "../../schematic/model/pages/schematicPages";
import { remapSheetClip, removeSheetItems } from "../../sheets/model/itemEdits";
import { activeSheetPage, sheetVersions } from "../../sheets/model/sheetPages";
import { commitScene, type SetState } from "../commit";
import type { WorkspaceClipboard } from "../editorState";
import type { EditorStore } from "../editorStore";
import { copySelected, openBackground, uncopiedText } from "../model/copiedSelection";
import { deleteComponentCascade } from "../model/deleteCascade";
import { placedInRackText } from "../model/drawingPlaces";
import { insertModelClip, isModelClipPlaceTaken, remapModelClip } from "../model/modelClip";
import { activePageOf } from "../model/panePages";
import { editPlate } from "../model/plateEdits";

/**
 * Copies lie in the store, not in the system's clipboard. What is pasted lands under the pointer
 * when that is on a fitting drawing. Else devices take the nearest free place, and all others the
 * place of the original, or as many steps beside it as copies lie there already. All answer false when
 * there was nothing to do: the key then keeps its usual meaning.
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
        return pasteSheetMarkup(clip);
      case "plate":
        return pasteOnPlate(clip);
      case "model":
        return pasteComponents(clip, physicalViewOr(get().scene.view.active));
      case "planBackground":
        return pasteBackgroundPieces(clip.clip, pastes);
      case "planWallTag":
        return pasteTagClip(clip);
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

  function pasteSheetMarkup(clip: Clip<"sheet">): boolean {
    const { scene, editingViewportId } = get();
    if (!scene.sheet || editingViewportId) return false;
    const page = activeSheetPage(scene.sheet);
    const want: PasteWish = { plane: "sheet", pageId: page?.id };
    const offset = pasteOffset(want, middleOf(clip.annotations), {
      step: sheetStep,
      isTaken: (by) => isSpotTaken(page?.annotations ?? [], movedBy(by, clip.annotations[0])),
    });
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

  function pasteOnPlate(clip: Clip<"plate">): boolean {
    const plate = activeWallplate(get().scene);
    if (!plate) return false;
    const { id: plateId } = plate;
    const want: PasteWish = { plane: "plate", pageId: plateId };
    const offset = pasteOffset(want, plateClipMiddle(clip), {
      step: plateStep,
      isTaken: (by) => isPlateClipPlaceTaken(plate, clip, by),
    });
    let ids: Id[] = [];
    commitScene(set, get, (scene) =>
      editPlate(scene, plateId, (plate) => {
        ids = pastePlateClip(plate, clip, offset);
      }),
    );
    get().selectPlateItems(ids, ids[0]);
    return true;
  }

  function pasteComponents(clip: Clip<"model">, view: PhysicalView): boolean {
    const { scene } = get();
    const { u, v } = sceneProjection(scene, view).project(clip.anchor ?? { x: 0, y: 0, z: 0 });
    const want: PasteWish = { plane: "model", view, pageId: activePageOf(scene, view) };
    const toPointer = pasteOffsetAtPointer(want, { x: u, y: v });
    const offset = pasteOffset(
      want,
      { x: u, y: v },
      {
        step: modelStep,
        isTaken: (by) => isModelClipPlaceTaken(scene, clip, offsetInRoom(scene, view, by)),
      },
    );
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

  function pasteTagClip({ setup }: Clip<"planWallTag">): boolean {
    const plan = activePlanDocument(get().scene);
    if (!plan) return false;
    const { id: planDocumentId, wallTags } = plan;
    const centers = wallTags.map(({ center }) => center);
    const want: PasteWish = { plane: "model", view: "plan", pageId: planDocumentId };
    const { x: dx, y: dy } = pasteOffset(want, setup.tag.center, {
      step: modelStep,
      isTaken: (by) => isSpotTaken(centers, movedBy(by, setup.tag.center)),
    });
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

interface PlaceAside {
  step: number;
  /** Whether a copy that went so far would cover an earlier one, or the original */
  isTaken: (by: Point) => boolean;
}

/** At the edge of a drawing there may be no place left that isn't taken. */
const MOST_STEPS = 50;

/** From the middle of the copied items to the pointer, or to the first free place beside them. */
function pasteOffset(want: PasteWish, anchor: Point, { step, isTaken }: PlaceAside): Point {
  const toPointer = pasteOffsetAtPointer(want, anchor);
  if (toPointer) return { x: toPointer.dx, y: toPointer.dy };
  const aside = { x: 0, y: 0 };
  for (let steps = 1; steps <= MOST_STEPS && isTaken(aside); steps++) {
    aside.x = steps * step;
    aside.y = steps * step;
  }
  return aside;
}

function movedBy(by: Point, { x, y }: Point = { x: 0, y: 0 }): Point {
  return { x: x + by.x, y: y + by.y };
}

function offsetInRoom(scene: Scene, view: PhysicalView, { x: u, y: v }: Point): Vec3 {
  if (view === "plan") return { x: planUToSceneX(scene, u), y: v, z: 0 };
  return view === "elevation" ? { x: u, y: 0, z: v } : { x: 0, y: u, z: v };
}

function middleOf(boxes: readonly Box[]): Point {
  const { u, v } = boxCentre(boxAround(boxes));
  return { x: u, y: v };
}
