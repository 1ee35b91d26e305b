import { isWallView } from "../../foundations/model/canvas/viewKinds";
import { makeViewportId } from "../../foundations/model/editing/ids";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { hasCropInsets } from "../../foundations/model/paper/viewports";
import type {
  CropInsets,
  Id,
  Scene,
  SheetViewport,
  ViewportDisplayOverride,
} from "../../foundations/model/scene";
import { wallElevationById } from "../../physical/model/walls/wallElevations";
import { findWallTag } from "../../physical/model/wallTags/wallTags";
import { changeSceneLive, commitScene, type GetState, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { removeSheetItems, sceneWithSheetEdit, setDisplayOverride } from "../model/itemEdits";
import { type NewViewport, newSheetViewport } from "../model/newViewport";
import { ensureSheetBook } from "../model/sheetBook";
import { activeSheetPage, findSheetViewport } from "../model/sheetPages";
import {
  placeOnPaper,
  scaleForPaper,
  smallerScaleText,
  wholeFrame,
} from "../model/viewports/paperRooms";
import { verticalCropInsets } from "../model/viewports/viewportContent";
import {
  frameWithoutCrop,
  viewportFrame,
  withFrameAtScale,
} from "../model/viewports/viewportViewModel";

export type ViewportPatch = Partial<Omit<SheetViewport, "id">>;

/** What an elevation or section viewport shows: a wall, or the part of it that a wall tag marks. */
type ViewportSource = { planWallTagId: Id } | { wallElevationId: Id };

/** Live changes are steps of a drag, which as a whole is one undo step. */
export interface ViewportActions {
  /** Puts a drawing onto the active sheet page and selects it. */
  addSheetViewport(view: NewViewport["view"], options?: Omit<NewViewport, "view">): Id;
  /** A patched field without a value is removed. */
  updateSheetViewport(id: Id, patch: ViewportPatch): void;
  updateSheetViewportLive(id: Id, patch: ViewportPatch): void;
  moveSheetViewport(id: Id, x: number, y: number): void;
  /** A scale makes the viewport one that nobody may measure in. */
  resizeSheetViewport(
    id: Id,
    size: { frameWidth: number; frameHeight: number; scale?: number },
  ): void;
  cropSheetViewport(id: Id, cropInsets: CropInsets): void;
  /** One of the usual scales; any other goes with `scaleCustom` through `updateSheetViewport`. */
  setSheetViewportScale(id: Id, scale: number): void;
  /** False for other views, and for a wall or tag that doesn't exist. */
  setSheetViewportSource(id: Id, source: ViewportSource): boolean;
  /** The frame shrinks to what its crop leaves; nothing moves on the paper. */
  fitSheetViewportToCrop(id: Id): void;
  /** The whole drawing at its own scale. */
  resetSheetViewportLayout(id: Id): void;
  removeSheetViewport(id: Id): void;

  /** Shows or hides an item in this viewport only. A field without a value follows the drawing. */
  setViewportDisplayOverride(id: Id, itemId: Id, patch: ViewportDisplayOverride): void;
  setViewportDisplayOverrides(id: Id, itemIds: readonly Id[], patch: ViewportDisplayOverride): void;
  resetViewportDisplayOverride(id: Id, itemId: Id): void;
}

const MIN_SIDE = 0.5;

export function createViewportActions(set: SetState, get: GetState<EditorStore>): ViewportActions {
  function editViewport(id: Id, edit: (viewport: SheetViewport, scene: Scene) => boolean): boolean {
    return commitScene(set, get, "front", (scene) => {
      const viewport = findSheetViewport(ensureSheetBook(scene), id)?.viewport;
      return viewport !== undefined && edit(viewport, scene);
    });
  }

  function changeLive(id: Id, patchFor: (viewport: SheetViewport) => ViewportPatch): void {
    const next = sceneWithSheetEdit(get().scene, (book) => {
      const viewport = findSheetViewport(book, id)?.viewport;
      return viewport !== undefined && patchRecord(viewport, patchFor(viewport));
    });
    if (next) changeSceneLive(set, get, next);
  }

  /** What a viewport shows now; found before an edit, since drawings are kept by their records. */
  function viewportOf(id: Id): SheetViewport | undefined {
    const { sheet } = get().scene;
    return sheet && findSheetViewport(sheet, id)?.viewport;
  }

  function tellSmallerScale(viewport: SheetViewport): void {
    const userMessage = smallerScaleText(get().scene, viewport);
    if (userMessage) set({ userMessage });
  }

  return {
    addSheetViewport(view, options = {}) {
      const id = makeViewportId();
      // The drawing comes in the version that the user sees.
      const viewport = newSheetViewport(get("shown").scene, id, { view, ...options });
      commitScene(set, get, "front", (scene) => {
        const page = activeSheetPage(ensureSheetBook(scene));
        page?.viewports.push(viewport);
      });
      tellSmallerScale(viewport);
      get().selectViewport(id);
      return id;
    },

    updateSheetViewport(id, patch) {
      editViewport(id, (viewport) => patchRecord(viewport, patch));
    },

    updateSheetViewportLive: (id, patch) => changeLive(id, () => patch),

    moveSheetViewport: (id, x, y) => changeLive(id, () => ({ x, y })),

    resizeSheetViewport(id, { frameWidth, frameHeight, scale = 0 }) {
      changeLive(id, (viewport) => ({
        frameWidth: Math.max(MIN_SIDE, frameWidth),
        frameHeight: Math.max(MIN_SIDE, frameHeight),
        ...(scale > 0 &&
          Number.isFinite(scale) &&
          Math.abs(scale - viewport.scale) > 1e-9 && { scale, scaleCustom: true }),
      }));
    },

    cropSheetViewport: (id, cropInsets) => changeLive(id, () => ({ cropInsets })),

    setSheetViewportScale(id, scale) {
      editViewport(id, (viewport) =>
        patchRecord(viewport, withFrameAtScale(viewport, { scale, scaleCustom: false })),
      );
    },

    setSheetViewportSource(id, source) {
      const { scene } = get("shown");
      return editViewport(id, (viewport) => {
        const patch = sourcePatch(scene, viewport, source);
        return patch !== null && patchRecord(viewport, patch);
      });
    },

    fitSheetViewportToCrop(id) {
      const shown = viewportOf(id);
      if (!shown || !hasCropInsets(shown.cropInsets)) return;
      const placement = frameWithoutCrop(shown, viewportFrame(get().scene, shown));
      editViewport(id, (viewport) => patchRecord(viewport, placement));
    },

    resetSheetViewportLayout(id) {
      const shown = viewportOf(id);
      if (!shown) return;
      const { scene } = get();
      const framed = {
        ...shown,
        ...wholeFrame,
        ...(isWallView(shown.view) && { wholeWall: true }),
      };
      const whole = { ...framed, ...scaleForPaper(scene, framed) };
      const place = placeOnPaper(scene, viewportFrame(scene, whole).frame);
      editViewport(id, (viewport) => patchRecord(viewport, { ...whole, ...place }));
      tellSmallerScale(whole);
    },

    removeSheetViewport(id) {
      commitScene(set, get, "front", (scene) => removeSheetItems(ensureSheetBook(scene), [id]));
      const { selectedViewportId, editingViewportId } = get();
      set({
        ...(selectedViewportId === id && { selectedViewportId: null }),
        ...(editingViewportId === id && { editingViewportId: null, selectedIds: [] }),
      });
    },

    setViewportDisplayOverride(id, itemId, patch) {
      get().setViewportDisplayOverrides(id, [itemId], patch);
    },

    setViewportDisplayOverrides(id, itemIds, patch) {
      editViewport(id, (viewport) => {
        const changed = itemIds.filter((itemId) => setDisplayOverride(viewport, itemId, patch));
        return changed.length > 0;
      });
    },

    resetViewportDisplayOverride(id, itemId) {
      editViewport(id, (viewport) => setDisplayOverride(viewport, itemId));
    },
  };
}

function sourcePatch(
  scene: Scene,
  { view, cropInsets }: SheetViewport,
  source: ViewportSource,
): ViewportPatch | null {
  if (!isWallView(view)) return null;
  const tag = "planWallTagId" in source ? findWallTag(scene, source.planWallTagId)?.tag : undefined;
  const elevationId = "planWallTagId" in source ? tag?.wallElevationId : source.wallElevationId;
  const elevation = wallElevationById(scene, elevationId);
  if (!elevation) return null;
  return {
    planWallTagId: tag?.id,
    wallElevationId: elevation.id,
    pinnedVersionId: elevation.currentVersionId,
    ...(!tag && { wholeWall: true }),
    // From now on the tag says how wide the frame is, and what is in its middle.
    ...(tag &&
      view === "elevation" && {
        cropInsets: verticalCropInsets(cropInsets),
        contentCenter: undefined,
      }),
  };
}
