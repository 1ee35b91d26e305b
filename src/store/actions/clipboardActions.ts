/*
 * Copies, cuts and pastes the selection of the drawing surfaces through one clip in the store. A
 * copy fills the clip; a cut copies first and then removes what the clip lists; a paste goes to
 * the function for the clip's surface. That function finds an offset, commits the items to the
 * scene and selects them. The number of pastes since the last copy and the place of the last paste
 * at the pointer are shared between calls, so that repeated pastes don't cover each other.
 */
import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { type Box, boxAround, boxCentre } from "../../foundations/model/geometry/boxes";
import type {
  PhysicalView,
  Point,
  Scene,
  SceneComponent,
  Vec3,
  ViewKind,
} from "../../foundations/model/scene";
import { type PasteWish, pasteOffsetAtPointer } from "../../foundations/services/pasteTargets";
import {
  lostConduitsMessage,
  lostConduitsText,
} from "../../physical/model/components/lostConduits";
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
import { origin } from "../../physical/model/solver/boxGeometry";
import {
  copyWallTag,
  isWallTagAway,
  pasteWallTag,
  putBackWallTag,
} from "../../physical/model/wallTags/wallTagCopies";
import { takeTagOffPlan } from "../../physical/model/wallTags/wallTagEdits";
import { findWallTag } from "../../physical/model/wallTags/wallTags";
import { noFreePlaceText } from "../../plates/model/freePlaces";
import { pastePlateClip, plateClipMiddle } from "../../plates/model/plateClip";
import { activeWallplate } from "../../plates/model/plateVersions";
import { removeSchematicDeviceInstances } from "../../schematic/model/devices/pageDeviceEdits";
import { pageGeometry } from "../../schematic/model/geometry/pageGeometry";
import { gridSnap } from "../../schematic/model/geometry/schematicGrid";
import { originOfCut } from "../../schematic/model/pages/cutDevices";
import {
  insertSchematicClip,
  remapSchematicClip,
  usedIds,
} from "../../schematic/model/pages/schematicClip";
import { newSchematicPage } from "../../schematic/model/pages/schematicPages";
import { remapSheetClip, removeSheetItems } from "../../sheets/model/itemEdits";
import { activeSheetPage } from "../../sheets/model/sheetPages";
import { commitScene, type SetState } from "../commit";
import type { WorkspaceClipboard } from "../editorState";
import type { EditorStore } from "../editorStore";
import { activeConnections } from "../model/activeDrawing";
import { unpackBaggage } from "../model/clipboard/clipBaggage";
import { copySelected, openBackground, uncopiedText } from "../model/clipboard/copiedSelection";
import {
  insertModelClip,
  leavesEquipmentBehind,
  modelClipInView,
  remapModelClip,
} from "../model/clipboard/modelClip";
import { deleteComponentCascade } from "../model/deleteCascade";
import { placedInRackText } from "../model/drawingPlaces";
import { olderDrawingInFront, sceneInWork } from "../model/editScope";
import { emptiedRoomsText } from "../model/equalRooms";
import { activePageOf } from "../model/panePages";
import { editPlate } from "../model/plateEdits";

/**
 * Copies lie in the store, not in the system's clipboard. What is pasted lands under the pointer
 * when that is on a fitting drawing, else beside the original: with each paste a step farther. All
 * answer false when there was nothing to do: the key then keeps its usual meaning.
 */
export interface ClipboardActions {
  /** Whether there is something to copy, or to paste in the view in front. */
  canCopySelection(): boolean;
  canPasteClipboard(): boolean;
  copySelection(): boolean;
  cutSelection(): boolean;
  pasteClipboard(): boolean;
}

/**
 * Picks the member of the clip union for one surface, so that a paste function can rely on the
 * fields of its own kind.
 */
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
const schematicStep = 24;
const sheetStep = 0.25;
const plateStep = 0.2;
const modelStep = 6;

export function createClipboardActions(set: SetState, get: () => EditorStore): ClipboardActions {
  /**
   * Where the pointer was at the last paste: whoever pastes there again would else hide that copy. In any
   * other scene, as after an undo, there is none to hide.
   */
  let lastPaste: Point & { pastes: number; scene?: Scene } = { x: 0, y: 0, pastes: 0 };

  return {
    canCopySelection: () => copySelected(get()) !== null,

    // Looks at the kind of view alone. A paste can still answer false after this, for example when
    // no plate is open or a rack has no room.
    canPasteClipboard() {
      const { scene, workspaceClipboard: clip } = get();
      return clip !== null && pasteTargets[clip.surface].views.includes(scene.view.active);
    },

    copySelection() {
      const clip = copySelected(get());
      // Message and clip are independent: a selection that can be copied in part gives both.
      // Without a clip, the earlier one stays in the store.
      const userMessage = uncopiedText(get(), clip);
      if (userMessage) set({ userMessage });
      if (clip) keepClip(clip);
      return clip !== null;
    },

    cutSelection() {
      // The clip is stored before anything is removed, so a cut that is refused further down still
      // leaves a copy to paste.
      if (!get().copySelection()) return false;
      const { scene, workspaceClipboard: clip } = get();
      // Cut out of a plan, the rack would be gone from under its equipment.
      if (clip?.surface === "model" && leavesEquipmentBehind(scene, clip)) return false;
      if (!clip || !removeCopied(clip)) return false;
      // Read again, because removeCopied may have put a fuller clip into the store. Spreading the
      // one from above would lose what it added, such as cutFrom.
      const { workspaceClipboard: cut } = get();
      // The scene is the one from before the removal, so this tells whether the items were cut
      // from the work itself or from an older version that was open.
      if (cut && !olderDrawingInFront(scene)) {
        set({ workspaceClipboard: { ...cut, isCutFromWork: true } });
      }
      return true;
    },

    pasteClipboard() {
      const { workspaceClipboard: clip } = get();
      if (!clip) {
        // Right after a copy that was refused, the reason would else be gone before it is read.
        const refusal = get().canCopySelection() ? null : uncopiedText(get(), null);
        set({
          userMessage:
            refusal ??
            "Nothing is copied. Select something and copy it first: a new project begins without earlier copies.",
        });
        return false;
      }
      if (!get().canPasteClipboard()) {
        const { name } = pasteTargets[clip.surface];
        set({ userMessage: `What you copied can be pasted on ${name} only.` });
        return false;
      }
      const older = olderDrawingInFront(get().scene);
      // What was cut from the work has to return to it, so an older version in front is left
      // before the paste looks at the scene.
      if (clip.isCutFromWork && older) get().openVersionWith(older.id);
      if (!paste(clip)) return false;
      // Set after the paste has succeeded, as the commit makes the scene that the next paste is
      // compared with. A refused paste leaves the field empty.
      lastPaste.scene = get().scene;
      // Refused pastes don't count, so they don't widen the next step. This must come before
      // keepClip below, which sets the count back to 0 for the new clip.
      set({ workspaceClipboardPasteCount: get().workspaceClipboardPasteCount + 1 });
      // What came from another project is at home now: the next copies are made of what was pasted.
      if (isForeign(clip)) keepClip(copySelected(get()));
      return true;
    },
  };

  function keepClip(clip: WorkspaceClipboard | null): void {
    // Clip and count are set together: a new clip with an old count would land too far from its
    // original.
    set({ workspaceClipboard: clip, workspaceClipboardPasteCount: 0 });
  }

  /** From the middle of the copied items to the pointer, else as many steps aside as pastes were made. */
  function pasteOffset(
    want: PasteWish,
    anchor: Point,
    step: number,
  ): Point & { isAtPointer: boolean } {
    const toPointer = pasteOffsetAtPointer(want, anchor);
    if (toPointer) {
      const [x, y] = [anchor.x + toPointer.dx, anchor.y + toPointer.dy];
      // The place is anchor plus offset, so it is the pointer's own position and doesn't depend on
      // where the copied items stood.
      const isSameSpot = lastPaste.scene === get().scene && lastPaste.x === x && lastPaste.y === y;
      // The new record has no scene yet; pasteClipboard adds it. With a step of 24, pastes at one
      // spot go 0, 24 and 48 aside, and any change of the scene in between starts again at 0.
      lastPaste = { x, y, pastes: isSameSpot ? lastPaste.pastes + 1 : 0 };
      const aside = step * lastPaste.pastes;
      return { x: toPointer.dx + aside, y: toPointer.dy + aside, isAtPointer: true };
    }
    // The count is still that of the earlier pastes, hence the 1: with a step of 6, the first
    // paste goes 6 aside and the second 12.
    const aside = step * (get().workspaceClipboardPasteCount + 1);
    return { x: aside, y: aside, isAtPointer: false };
  }

  // Compares the project number noted in the clip with the present count of opened projects. A
  // clip without baggage is never foreign.
  function isForeign(clip: WorkspaceClipboard): boolean {
    return "baggage" in clip && clip.baggage.project !== get().projectsOpened;
  }

  // Removes from the scene what the clip lists and answers whether the cut took place. Some
  // surfaces also add to the clip here what a later paste needs to put things back.
  function removeCopied(clip: WorkspaceClipboard): boolean {
    // Both are kept from before the removal: the old scene is compared with the new one below, and
    // the selection is cleared on the way.
    const { scene: before, selectedIds } = get();
    switch (clip.surface) {
      case "schematic": {
        commitScene(set, get, "front", (scene) => {
          for (const { id } of clip.devices) removeSchematicDeviceInstances(scene, id);
        });
        // Needs the scene on both sides of the removal, so it runs after the commit. The outer
        // links are included because wires to devices outside the clip are cut too and should come
        // back with it.
        const cutFrom = originOfCut(before, get().scene, [...clip.links, ...clip.outerLinks]);
        set({ workspaceClipboard: { ...clip, cutFrom } });
        get().selectSchematic(null);
        return true;
      }
      case "sheet": {
        const ids = clip.annotations.map(({ id }) => id);
        commitScene(
          set,
          get,
          "front",
          ({ sheet }) => sheet !== undefined && removeSheetItems(sheet, ids),
        );
        set({ selectedIds: [] });
        return true;
      }
      case "plate": {
        const ids = [...clip.connections, ...clip.annotations].map(({ id }) => id);
        const plate = activeWallplate(get().scene);
        // The plate's own action makes the commit, so there is none here.
        if (plate) get().deleteWallplateItems(plate.id, ids);
        return true;
      }
      case "model": {
        commitScene(set, get, "front", (scene) => {
          for (const { id } of clip.components) deleteComponentCascade(scene, id);
        });
        set({ selectedIds: [] });
        // In other drawings nobody sees them go, and what was cut comes back without them.
        const [was, is] = [sceneInWork(before), sceneInWork(get().scene)];
        // Uses the ids read at the start, since the selection in the store is empty by now. This
        // message goes before the one on lost conduits when both would apply.
        const emptiedRooms = emptiedRoomsText(before, get().scene, selectedIds);
        const userMessage = emptiedRooms
          ? `${emptiedRooms} Undo brings it back.`
          : lostConduitsMessage(was, is, activeConnections(before));
        if (userMessage) set({ userMessage });
        return true;
      }
      case "planBackground":
        // The answer of the deletion is passed on, so the cut counts as done only if pieces really
        // went.
        return get().deletePlanBackgroundPieces();
      case "planWallTag": {
        const { id } = clip.setup.tag;
        // The open version of its plan may have it elsewhere.
        const setup = copyWallTag(sceneInWork(before), id);
        if (setup) {
          // Notes in which opened project the marker was cut. The paste gives the setup and the
          // present count to isWallTagAway to tell a return from a copy.
          const cutFrom = get().projectsOpened;
          set({ workspaceClipboard: { ...clip, setup: { ...setup, cutFrom } } });
        }
        // The marker is looked up in the whole project and may belong to a drawing other than the
        // one in front, hence the wider scope.
        commitScene(set, get, "project", (scene) => {
          const found = findWallTag(scene, id);
          if (!found) return false;
          takeTagOffPlan(found.doc, found.tag);
        });
        set({ selectedPlanWallTagId: null, selectedIds: [] });
        return true;
      }
    }
  }

  // Sends the clip to the function for its surface. A new kind of clip needs a case here and in
  // removeCopied, and an entry in pasteTargets.
  function paste(clip: WorkspaceClipboard): boolean {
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
        return pasteBackgroundPieces(clip.clip);
      case "planWallTag":
        return pasteTagClip(clip);
    }
  }

  function pasteDevices(clip: Clip<"schematic">): boolean {
    const { scene, projectsOpened } = get();
    // Without a schematic, this page is used for its id alone; it is not put into the scene here.
    const page = scene.schematic ?? newSchematicPage();
    const want: PasteWish = { plane: "schematic", pageId: page.id };
    // The clip is measured as if it were a page, with the product overrides of the open project,
    // because the middle depends on how large the blocks are drawn.
    const { blocks } = pageGeometry({ ...clip, productOverrides: scene.productOverrides });
    const place = pasteOffset(want, middleOf([...blocks.values()]), schematicStep);
    // Between the lines of the grid, their wires would have kinks.
    const offset = gridSnap(place);
    // Taken before the commit, so the pasted items are not among them. With this list, a cut
    // device can keep its id while a copy gets a new one. Ids from another project say nothing
    // about this one, so no list is passed for those.
    const inUse = isForeign(clip) ? undefined : usedIds(scene);
    const { ids, userMessage } = commitScene(set, get, "front", (scene) => {
      // The baggage is unpacked into the scene being edited first, because the devices that are
      // then remapped and inserted may depend on it.
      const pasted = remapSchematicClip(unpackBaggage(scene, projectsOpened, clip), offset, inUse);
      return {
        ids: pasted.devices.map(({ id }) => id),
        userMessage: insertSchematicClip(scene, pasted),
      };
    });
    // At the pointer the new device is in sight. Beside the original it may lie outside of the
    // view, so the view follows it.
    if (!place.isAtPointer && ids[0]) get().followSchematicDevice(ids[0]);
    get().selectSchematicDevices(ids);
    if (userMessage) set({ userMessage });
    return true;
  }

  function pasteSheetMarkup(clip: Clip<"sheet">): boolean {
    const { scene, editingViewportId } = get();
    // While the inside of a viewport is being edited, markup for the sheet has no place to go.
    if (!scene.sheet || editingViewportId) return false;
    const page = activeSheetPage(scene.sheet);
    const want: PasteWish = { plane: "sheet", pageId: page?.id };
    const offset = pasteOffset(want, middleOf(clip.annotations), sheetStep);
    // Made outside of the commit, so that the new ids are at hand for the selection afterwards.
    const pasted = remapSheetClip(clip.annotations, offset);
    commitScene(set, get, "front", ({ sheet }) => {
      // Looked up again, since the change has to be made on the scene of the commit and not on the
      // one read above.
      const page = sheet && activeSheetPage(sheet);
      if (!page) return false;
      page.annotations.push(...pasted);
    });
    get().selectSheetItems(pasted.map(({ id }) => id));
    return true;
  }

  function pasteOnPlate(clip: Clip<"plate">): boolean {
    const plate = activeWallplate(get().scene);
    if (!plate) return false;
    const { id: plateId } = plate;
    const want: PasteWish = { plane: "plate", pageId: plateId };
    const offset = pasteOffset(want, plateClipMiddle(clip), plateStep);
    // commitScene hands back what the recipe returns: the pasted ids and the crowded items, or
    // something falsy when the plate could not be edited.
    const pasted = commitScene(set, get, "front", (scene) => {
      const items = unpackBaggage(scene, get().projectsOpened, clip);
      return editPlate(scene, plateId, (plate) => pastePlateClip(plate, items, offset));
    });
    if (!pasted) return false;
    const { ids, crowded } = pasted;
    // The first pasted item becomes the reference of the selection.
    get().selectPlateItems(ids, ids[0]);
    if (crowded.length > 0) set({ userMessage: noFreePlaceText(crowded) });
    return true;
  }

  function pasteComponents(copied: Clip<"model">, view: PhysicalView): boolean {
    const { scene } = get();
    // The clip is fitted to the view first, as the middle and the offset below are measured in
    // that view's own axes.
    const clip = modelClipInView(scene, copied, view);
    const { u, v } = sceneProjection(scene, view).project(clip.anchor ?? origin);
    const want: PasteWish = { plane: "model", view, pageId: activePageOf(scene, view) };
    const offset = pasteOffset(want, { x: u, y: v }, modelStep);
    // The offset is in the two axes of the view, while components have three. It is converted
    // before the copies are made.
    const pasted = remapModelClip(scene, clip, offsetInRoom(scene, view, offset));
    if (pasted.components.length === 0) return false;
    // What goes into a rack goes to its elevation, also from a plan.
    const scope = view === "plan" && pasted.ownRackIds.size > 0 ? "project" : "front";
    // The recipe can answer just false to call the commit off, so the reason is carried out of it
    // in this variable.
    let refusal: string | null = null;
    commitScene(set, get, scope, (next) => {
      refusal = insertModelClip(next, pasted, {
        view,
        isAtPointer: offset.isAtPointer,
        selectedId: get().selectedIds[0],
      });
      return refusal === null;
    });
    if (refusal) {
      set({ userMessage: refusal });
      return false;
    }
    // What is in a rack goes with it.
    const racks = new Set(pasted.components.map(({ id }) => id));
    // Finds equipment whose rack was pasted too. It is left out of the selection below, so that
    // moving the rack does not move it twice.
    const isInRack = ({ rackMount }: SceneComponent) => rackMount && racks.has(rackMount.rackId);
    get().selectMany(pasted.components.flatMap((item) => (isInRack(item) ? [] : item.id)));
    set({ selectedPlanWallTagId: null });
    // On a plan, equipment that went into a rack is not to be seen where it was dropped, so the
    // message tells where the first such item is.
    const [mounted] = [...pasted.ownRackIds.keys()].filter(({ rackMount }) => rackMount);
    if (view === "plan" && mounted) {
      set({ userMessage: placedInRackText(get().scene, mounted) });
    }
    return true;
  }

  function pasteBackgroundPieces(clip: BackgroundClip): boolean {
    const plan = activePlanDocument(get().scene);
    // Both are needed: an active plan, and a background on it that is open for editing.
    const background = openBackground(plan);
    if (!plan || !background) return false;
    const { pdfVector: page, transform } = background;
    const target = { transform, unitsPerPt: page.unitsPerPt };

    // The clip has its centre in the units of the page it came from. It goes through plan
    // coordinates, as the page pasted on may have another scale or position.
    const { u, v } = underlayToPlan(clip.transform, clip.centerLocal.x, clip.centerLocal.y);
    const want: PasteWish = { plane: "model", view: "plan", pageId: plan.id };
    const toPointer = pasteOffsetAtPointer(want, { x: u, y: v });
    const center = toPointer && planToUnderlay(transform, u + toPointer.dx, v + toPointer.dy);
    // The smallest of the distances to the four edges, negative outside of the page. On a page of
    // 1000 by 1000, a centre at 450 and 150 gives 150 and counts; one at 30150 and 150 gives
    // −29150 and doesn't.
    const isOnPage =
      center && Math.min(center.x, page.width - center.x, center.y, page.height - center.y) >= 0;
    const place = isOnPage
      ? center
      : backgroundPasteCentre(clip, target, get().workspaceClipboardPasteCount + 1);
    const { vector, ids } = appendPieces(page, placeBackgroundClip(clip, target, place));
    // Checked before the commit, so a clip that adds no piece leaves neither an undo step nor a
    // changed selection.
    if (ids.length === 0) return false;
    commitScene(set, get, "front", (scene) => updateActiveUnderlay(scene, { pdfVector: vector }));
    // The ids are positions in this very vector, so the selection holds both. The other selections
    // are cleared, as the pasted pieces are now what commands apply to.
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
    const { id: planDocumentId } = plan;
    // A marker that was cut out comes back to its own place.
    const isAway = isWallTagAway(sceneInWork(get().scene), setup, get().projectsOpened);
    const want: PasteWish = { plane: "model", view: "plan", pageId: planDocumentId };
    // With a step of 0, a marker that is put back without the pointer lands exactly where it was.
    // Once it is back it is no longer away, and the next paste makes a copy beside it.
    const offset = pasteOffset(want, setup.tag.center, isAway ? 0 : modelStep);
    const place = { dx: offset.x, dy: offset.y, planDocumentId };
    // Both functions take the same arguments and change the scene in place. A missing result
    // becomes false, which calls the commit off.
    const pasted = commitScene(
      set,
      get,
      "project",
      (scene) => (isAway ? putBackWallTag : pasteWallTag)(scene, setup, place) ?? false,
    );
    if (!pasted) return false;
    // Runs before the selection is set, so that the drawing with the pasted marker is open by the
    // time it is selected.
    get().openVersionWith(planDocumentId, pasted.tag.id);
    get().selectPlanWallTag(pasted.tag.id);
    set({ selectedIds: [], selectedViewportId: null });
    // Only one of the two results can have this field, so it is tested for first.
    const userMessage = "lostConduits" in pasted && lostConduitsText(pasted.lostConduits);
    if (userMessage) set({ userMessage });
    return true;
  }
}

/**
 * Turns an offset in a view into one in the room; the axis that looks into the view stays 0. An
 * offset of 6 and 6 becomes x 6, z 6 on an elevation and y 6, z 6 on a section. On a plan, u has
 * to be converted to the x of the scene.
 */
function offsetInRoom(scene: Scene, view: PhysicalView, { x: u, y: v }: Point): Vec3 {
  if (view === "plan") return { x: planUToSceneX(scene, u), y: v, z: 0 };
  return view === "elevation" ? { x: u, y: 0, z: v } : { x: 0, y: u, z: v };
}

/**
 * The centre of the box around all items, not the mean of their centres: many small items at one
 * end don't pull it towards them.
 */
function middleOf(boxes: readonly Box[]): Point {
  const { u, v } = boxCentre(boxAround(boxes));
  return { x: u, y: v };
}
