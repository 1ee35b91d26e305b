/*
 * Turns an id or the current selection into a page, opens that page beside the view the user came
 * from, and asks the canvas to frame the target. The actions share one path: bring up a version
 * that has the item, show its page through `showDocument`, set the selection, then leave a focus
 * request. That order matters, since turning a page resets state and the focus helpers read the
 * scene as it is after opening. Scene changes go through an update without history, and a target
 * that isn't found ends the action early.
 */
import { boundsBox } from "../../foundations/model/geometry/boxes";
import { boundsCenter } from "../../foundations/model/geometry/planeGeometry";
import { boundaryPageExtent, boundaryPageSizeOf } from "../../foundations/model/paper/paperSizes";
import type { Id, Scene, SheetViewport, ViewKind, WallTag } from "../../foundations/model/scene";
import { planDocumentById } from "../../physical/model/plans/planDocuments";
import { middleInView } from "../../physical/model/render/renderScene";
import type { DocumentRef } from "../../physical/model/walls/drawingScales";
import { tagBounds } from "../../physical/model/wallTags/wallTagGeometry";
import { findWallTag, wallTagForElevationView } from "../../physical/model/wallTags/wallTags";
import { documentOfDevice } from "../../schematic/model/devices/deviceLookups";
import { schematicPageById } from "../../schematic/model/pages/schematicPages";
import { findSheetViewport } from "../../sheets/model/sheetPages";
import { viewportDocumentRef } from "../../sheets/model/viewports/documentRefs";
import { viewportFrame } from "../../sheets/model/viewports/viewportViewModel";
import { type SetState, updateSceneWithoutHistory } from "../commit";
import {
  clearedPage,
  clearedSelections,
  nextFocusToken,
  type SchematicFocusRequest,
} from "../editorState";
import type { EditorStore } from "../editorStore";
import { devicePlaces, isPlaceKind, type PlaceKind } from "../model/drawingPlaces";
import { olderDrawingInFront, sceneAround, sceneInWork, withItemInSight } from "../model/editScope";
import {
  activatePage,
  activePageOf,
  isPageOfView,
  openPage,
  type PageRef,
  rememberPanePage,
} from "../model/panePages";
import { surfaceSelection } from "../model/selection";

/**
 * Leads from a thing to where else it is drawn: opens that page beside the one that the user comes
 * from, and has the canvas bring it into view. Looking around is no edit: none of these leaves an
 * undo step. What can't be found opens nothing.
 */
export interface OpenDrawingActions {
  /**
   * Keeps a sheet in sight and drops pending focus requests, so the page comes up without being
   * framed on anything.
   */
  openDrawing(kind: ViewKind, pageId: Id): void;
  /** The drawing of a sheet viewport, framed as the viewport shows it. */
  openViewportDrawing(viewportId: Id): void;
  /** The sheet that a viewport stands on. */
  openSheetViewport(viewportId: Id): void;
  /** The whole page with its frame. */
  openSchematicPage(pageId: Id): void;
  /**
   * Looks for the device around the older drawing in front, if there is one, then opens its page,
   * selects it and frames it.
   */
  revealSchematicDevice(deviceId: Id): void;
  /**
   * The version in work comes up, unless the user looks at an older one: then only where the open version lacks
   * the item, or none is given.
   */
  openVersionWith(drawingId: Id, itemId?: Id): void;

  /** From a wall tag to the elevation or section that it marks. */
  openPlanWallTag(tagId: Id): void;
  /** From an elevation, or the active one, to its tag on a plan. */
  openElevationOnPlan(elevationId?: Id | null, view?: WallTag["viewKind"]): void;
  /**
   * With a plan id the search is limited to the tags of that plan; without one it covers the plans
   * of the scene.
   */
  openPlanCallout(tagId: Id, planId?: Id | null): void;

  /** The selected item as another kind of drawing shows it. */
  openLinkedPlace(place: PlaceKind): void;
}

export function createOpenDrawingActions(
  set: SetState,
  get: () => EditorStore,
): OpenDrawingActions {
  /** `beside` is the kind of view that should stay in sight. */
  function showDocument(
    page: PageRef,
    { beside, prepare }: { beside: ViewKind; prepare?: (scene: Scene) => void },
  ): boolean {
    // An id that is no page of this kind changes nothing, and the false tells the caller to skip
    // its selection and focus.
    if (!isPageOfView(get().scene, page.kind, page.id)) return false;
    let turnedPage = false;
    updateSceneWithoutHistory(set, get, (scene) => {
      // Runs inside the same scene update and before the page opens, so that `openPage` already
      // finds the panes as `prepare` left them.
      prepare?.(scene);
      turnedPage = openPage(scene, page, beside);
    });
    // Reset just when another page came up; staying on the page keeps its state. Callers select
    // after this function returns, so the reset can't undo their choice.
    if (turnedPage) set(clearedPage);
    return true;
  }

  // Replaces a pending focus of the other views, so the two kinds don't compete. The pane is read
  // here, so call this after the page was opened. The new token tells a repeated request for the
  // same target from the last one.
  function focusSchematic(request: Omit<SchematicFocusRequest, "paneIndex" | "token">): void {
    const { scene, schematicFocusRequest } = get();
    const paneIndex = scene.view.activePaneIndex ?? 0;
    const token = nextFocusToken(schematicFocusRequest);
    set({ viewFocusRequest: null, schematicFocusRequest: { ...request, paneIndex, token } });
  }

  function openPlanAtTag(tag: WallTag | undefined | null): void {
    if (!tag) return;
    const plan = { kind: "plan", id: tag.planDocumentId } as const;
    // Has to come before the page is shown, as the open version of the plan may lack this tag.
    get().openVersionWith(plan.id, tag.id);
    if (!showDocument(plan, { beside: tag.viewKind })) return;
    const bounds = tagBounds(tag);
    get().selectPlanWallTag(tag.id);
    set({ selectedIds: [] });
    get().requestViewFocus("plan", boundsCenter(bounds), bounds);
  }

  /** Frames what a viewport shows, in the drawing that was just opened. */
  function focusViewportRegion(viewport: SheetViewport, { kind, id }: DocumentRef): void {
    const { scene } = get();
    // If the drawing didn't become the active view, nothing is framed, so the request can't move a
    // different drawing.
    if (kind === "plate" || scene.view.active !== kind) return;
    const region = viewportFrame(scene, viewport).printedBounds;
    // The upper edge `maxV` becomes the smallest y: a region from v -100 to v -20 starts at y 20.
    if (kind === "schematic") {
      // Schematic pages count y downwards.
      const bounds = { ...boundsBox(region), y: -region.maxV };
      focusSchematic({ documentId: id, bounds, pad: 0, maxZoom: 64 });
    } else {
      get().requestViewFocus(kind, boundsCenter(region), { ...region, pad: 1 });
    }
  }

  return {
    openDrawing(kind, pageId) {
      if (!showDocument({ kind, id: pageId }, { beside: "sheet" })) return;
      set({ viewFocusRequest: null, schematicFocusRequest: null });
    },

    openViewportDrawing(viewportId) {
      const { scene } = get();
      const viewport = scene.sheet && findSheetViewport(scene.sheet, viewportId)?.viewport;
      const document = viewport && viewportDocumentRef(scene, viewport);
      if (!document) return;
      // Clears both focus requests, so the region has to be framed after it and not before.
      get().openDrawing(document.kind, document.id);
      focusViewportRegion(viewport, document);
    },

    openSheetViewport(viewportId) {
      const { scene } = get();
      // Searches the version in work, which can differ from the one that is open;
      // `openVersionWith` below then brings the viewport into sight.
      const { sheet } = sceneInWork(scene, "front");
      const page = sheet && findSheetViewport(sheet, viewportId)?.page;
      if (!page) return;
      get().openVersionWith(page.id, viewportId);
      // `scene` was read before anything opened, so its active view is still the one that the user
      // comes from.
      showDocument({ kind: "sheet", id: page.id }, { beside: scene.view.active });
      get().selectViewport(viewportId);
      const token = nextFocusToken(get().sheetFocusRequest);
      set({ sheetFocusRequest: { pageId: page.id, viewportId, token } });
    },

    openSchematicPage(pageId) {
      if (!showDocument({ kind: "schematic", id: pageId }, { beside: "sheet" })) return;
      const page = schematicPageById(get().scene, pageId);
      if (!page) return;
      const { width, height } = boundaryPageExtent(boundaryPageSizeOf(page));
      // The page frame starts at the origin, so its extent alone gives the bounds; the padding
      // leaves a margin around it.
      const bounds = { x: 0, y: 0, w: width, h: height };
      focusSchematic({ documentId: pageId, bounds, pad: 48 });
    },

    revealSchematicDevice(deviceId) {
      const { scene } = get();
      const page = documentOfDevice(sceneAround(scene, olderDrawingInFront(scene)?.id), deviceId);
      if (!page) return;
      get().openVersionWith(page.id, deviceId);
      showDocument({ kind: "schematic", id: page.id }, { beside: scene.view.active });
      get().selectSchematic(deviceId);
      focusSchematic({ documentId: page.id, deviceId });
    },

    openVersionWith(drawingId, itemId) {
      const { scene: shown } = get();
      // `withItemInSight` hands back the same object when nothing has to change, so this identity
      // check avoids a needless scene update.
      if (withItemInSight(shown, drawingId, itemId) === shown) return;
      // Worked out again from the scene that the update hands in, and copied into it, because the
      // update works on that object and not on `shown`.
      updateSceneWithoutHistory(set, get, (scene) =>
        Object.assign(scene, withItemInSight(scene, drawingId, itemId)),
      );
    },

    openPlanWallTag(tagId) {
      const found = findWallTag(get().scene, tagId);
      // The selection is cleared even if the tag isn't found.
      set({ selectedPlanWallTagId: null, selectedIds: [] });
      if (!found) return;
      const { wallElevationId, viewKind } = found.tag;
      // Turns the plan to the page that has the tag, and notes it for the plan's pane if there is
      // one. Otherwise the plan left beside the elevation could be another page than the one the
      // user came from.
      const prepare = (scene: Scene) => {
        activatePage(scene, "plan", found.doc.id);
        const planPane = scene.view.panes.indexOf("plan");
        if (planPane >= 0) rememberPanePage(scene, planPane, { kind: "plan", id: found.doc.id });
      };
      showDocument({ kind: viewKind, id: wallElevationId }, { beside: "plan", prepare });
    },

    openElevationOnPlan(elevationId, view) {
      const { scene } = get();
      // Without an id the active elevation page counts. The kind falls back to the section if that
      // is the active view, as an elevation and a section of the same wall can have separate tags.
      const id = elevationId ?? activePageOf(scene, "elevation");
      const kind = view ?? (scene.view.active === "section" ? "section" : "elevation");
      if (id) openPlanAtTag(wallTagForElevationView(sceneInWork(scene, "front"), id, kind));
    },

    openPlanCallout(tagId, planId) {
      const scene = sceneInWork(get().scene, "front");
      const tag = planId
        ? planDocumentById(scene, planId)?.wallTags.find(({ id }) => id === tagId)
        : findWallTag(scene, tagId)?.tag;
      openPlanAtTag(tag);
    },

    openLinkedPlace(place) {
      const { scene, selectedIds } = get();
      const { active } = scene.view;
      // Does nothing from a view that is no place of an item, or when the place asked for is
      // already active.
      if (!isPlaceKind(active) || active === place) return;
      const [deviceId] = surfaceSelection(get(), "schematic");
      const [componentId] = selectedIds;
      // The schematic identifies the item by device, the other drawings by component. Just the
      // first selected one counts, and an empty selection ends in no target.
      const item =
        active === "schematic" ? deviceId && { deviceId } : componentId && { componentId };
      const target =
        item &&
        devicePlaces(sceneInWork(scene, "front"), active, item).find(
          (entry) => entry.place === place,
        );
      if (!target) return;
      if (target.place === "schematic") {
        get().revealSchematicDevice(target.deviceId);
        return;
      }
      // Version, page, selection, focus: the component has to be in the open version before its
      // page is shown and its middle is looked up.
      get().openVersionWith(target.pageId, target.componentId);
      showDocument({ kind: target.place, id: target.pageId }, { beside: active });
      // The spread comes first, so the new selection isn't wiped by the empty one.
      set({ ...clearedSelections, selectedIds: [target.componentId] });
      // Read from the scene after opening. Without a middle the item is still selected, but the
      // view isn't moved.
      const middle = middleInView(get().scene, target.place, target.componentId);
      if (middle) get().requestViewFocus(target.place, middle);
    },
  };
}
