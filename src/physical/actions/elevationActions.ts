/*
 * Carries out the edits of wall elevations: choosing, adding, naming and removing them, their
 * versions, and the wall, ceiling and section cut of the one in front. The drawing in front lives
 * at the root of the scene, apart from the list of elevations. Edits of an entry in that list
 * therefore first store the root drawing into it and load it back afterwards, while edits of the
 * front drawing change the root directly. Drags change the scene live, and turning to another
 * elevation leaves no step in the history.
 */
import { isWallView } from "../../foundations/model/canvas/viewKinds";
import { relabelVersion } from "../../foundations/model/editing/versions";
import { repinViewports } from "../../foundations/model/paper/sheetViewports";
import type {
  Ceiling,
  Id,
  Scene,
  SectionCut,
  Wall,
  WallElevation,
} from "../../foundations/model/scene";
import { libraryState } from "../../library/services/libraryState";
import {
  changeSceneLive,
  commitOpenVersion,
  commitScene,
  commitVersions,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import { moveWithCeiling } from "../../store/model/ceilingMoves";
import type { EditScope } from "../../store/model/editScope";
import { isPageOfView, showPage } from "../../store/model/panePages";
import { cloneSceneParts } from "../../store/model/sceneClone";
import {
  activeWallElevation,
  createWallElevation,
  deleteWallElevation,
  elevationVersions,
  loadActiveElevation,
  storeActiveElevation,
  wallElevationById,
} from "../model/walls/wallElevations";
import { allWallTags } from "../model/wallTags/wallTags";

export interface ElevationActions {
  setActiveWallElevationId(id: Id): void;
  /** The new elevation is empty unless it starts as a copy of the active one, in the version that is open. */
  addWallElevation(options?: { name?: string; seedFromActive?: boolean }): Id;
  /**
   * A name that is blank after trimming is ignored.
   */
  renameWallElevation(id: Id, name: string): void;
  /** `scale` is model inches for one inch of paper. */
  setWallElevationDrawingScale(id: Id, scale: number): void;
  /** The last elevation stays. */
  removeWallElevation(id: Id): void;
  /** Null when there is no such elevation. */
  addElevationVersion(elevationId?: Id): Id | null;
  setElevationVersion(elevationId: Id, versionId: Id): void;
  renameElevationVersion(elevationId: Id, versionId: Id, label: string): void;
  removeElevationVersion(elevationId: Id, versionId: Id): void;

  setWallType(type: Wall["type"]): void;
  /** Null takes the wall, or the ceiling, out of the drawing. */
  setWall(wall: Wall | null): void;
  /**
   * Another height takes along what hangs or ends at the ceiling; switching the ceiling on or off
   * does not.
   */
  setCeiling(ceiling: Ceiling | null): void;
  /**
   * Changes the given fields and keeps the others. A cut that didn't exist yet starts switched
   * off.
   */
  setCut(patch: Partial<SectionCut>): void;
  /** Live: the middle of the section cut */
  dragCutTo(x: number): void;
  /** Live */
  dragCutBand(x: number, width: number): void;
}

export function createElevationActions(set: SetState, get: GetState): ElevationActions {
  /** Edits one elevation whose drawing is up to date, also when it is the one at the root. */
  function editElevation<Made>(
    id: Id | undefined,
    edit: (elevation: WallElevation, scene: Scene) => Made,
    scope: EditScope = "project",
  ): Made | false {
    return commitScene(set, get, scope, (scene) => {
      // The root may hold newer work than the list, so it is written back first. Otherwise the
      // edit would see an outdated drawing, and loading at the end would overwrite that work.
      storeActiveElevation(scene);
      const elevation = scene.wallElevations?.find((entry) => entry.id === id);
      // False reports that nothing was changed.
      if (!elevation) return false;
      const made = edit(elevation, scene);
      elevationVersions.store(elevation);
      // The edit may have exchanged the drawing of the active elevation, as adding or dropping a
      // version can, so the root is filled again.
      loadActiveElevation(scene);
      return made;
    });
  }

  function setWall(wall: Wall | null) {
    commitScene(set, get, "front", (scene) => {
      if (wall) scene.wall = wall;
      else delete scene.wall;
    });
  }

  function dragCut(patch: Partial<SectionCut>) {
    // Copies the cut alone, so that the scene held until now isn't changed by the drag.
    const next = cloneSceneParts(get().scene, { cut: true });
    // Dragging switches on a cut that doesn't exist yet, but an existing one keeps its own state,
    // because its fields come after the default.
    next.cut = { enabled: true, ...next.cut, ...patch };
    storeActiveElevation(next);
    changeSceneLive(set, get, next);
  }

  return {
    setActiveWallElevationId(id) {
      if (!isPageOfView(get().scene, "elevation", id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "elevation", id));
    },

    addWallElevation(options = {}) {
      // Read from the shown scene before the commit, since the version on screen need not be the
      // one that a plain `get()` returns.
      const seedVersionId = activeWallElevation(get("shown").scene)?.currentVersionId;
      return commitScene(set, get, "project", (scene) => {
        const { id } = createWallElevation(scene, { ...options, seedVersionId });
        showPage(scene, "elevation", id);
        return id;
      });
    },

    renameWallElevation(id, name) {
      const trimmed = name.trim();
      if (!trimmed) return;
      editElevation(id, (elevation) => {
        elevation.name = trimmed;
      });
    },

    setWallElevationDrawingScale(id, scale) {
      // Written as a negated condition so that NaN is turned away too, along with zero, negative
      // numbers and infinity.
      if (!(scale > 0 && Number.isFinite(scale))) return;
      const setScale = (elevation: WallElevation) => {
        elevation.drawingScale = scale;
      };
      editElevation(id, setScale, "front");
    },

    removeWallElevation(id) {
      commitScene(set, get, "project", (scene) => {
        const count = scene.wallElevations?.length;
        deleteWallElevation(scene, id);
        // The deletion may refuse, as it does for the last elevation. Comparing the counts then
        // gives false, so no change is reported.
        return scene.wallElevations?.length !== count;
      });
    },

    addElevationVersion(elevationId = get().scene.activeWallElevationId ?? undefined) {
      const openId = wallElevationById(get("shown").scene, elevationId)?.currentVersionId;
      const add = (elevation: WallElevation) => elevationVersions.append(elevation, openId).id;
      // A missing elevation makes the edit answer false, which callers get as null.
      const commit = () => editElevation(elevationId, add) || null;
      return commitVersions(set, get, { drawingId: elevationId ?? "", commit });
    },

    setElevationVersion(elevationId, versionId) {
      commitOpenVersion(set, get, elevationVersions, { id: elevationId, versionId });
    },

    renameElevationVersion(elevationId, versionId, label) {
      editElevation(elevationId, (elevation) => relabelVersion(elevation, versionId, label));
    },

    removeElevationVersion(elevationId, versionId) {
      const remove = (elevation: WallElevation, scene: Scene) => {
        // When the version can't be dropped, the pins must stay as they are.
        if (!elevationVersions.drop(elevation, versionId)) return false;
        // Has to follow the drop, because the pins move to whichever version is current after it.
        repin(scene, elevation, versionId);
      };
      const commit = () => editElevation(elevationId, remove);
      commitVersions(set, get, { drawingId: elevationId, commit });
    },

    // Replaces the whole wall by one that holds just its type.
    setWallType: (type) => setWall({ type }),
    setWall,

    setCeiling(ceiling) {
      commitScene(set, get, "front", (scene) => {
        // Read before the new ceiling is written, since the move needs both heights.
        const before = scene.ceiling?.height;
        if (ceiling) scene.ceiling = ceiling;
        else delete scene.ceiling;
        // One that is only switched on or off moves nothing.
        const isMoved = before !== undefined && ceiling && ceiling.height !== before;
        // Runs in the same commit as the new height, so one undo takes back both.
        if (isMoved) moveWithCeiling(scene, { from: before, to: ceiling.height }, libraryState());
      });
    },

    setCut(patch) {
      commitScene(set, get, "front", (scene) => {
        scene.cut = { enabled: false, ...scene.cut, ...patch };
      });
    },
    dragCutTo: (x) => dragCut({ x }),
    // The band keeps a width of at least 1, also when its edges are dragged together or past each
    // other.
    dragCutBand: (x, width) => dragCut({ x, width: Math.max(1, width) }),
  };
}

/** Whatever showed the removed version now shows the current one. */
function repin(scene: Scene, elevation: WallElevation, removedVersionId: Id): void {
  const { id, currentVersionId } = elevation;
  for (const tag of allWallTags(scene)) {
    if (tag.wallElevationId === id && tag.pinnedVersionId === removedVersionId) {
      tag.pinnedVersionId = currentVersionId;
    }
  }
  repinViewports(
    scene,
    { from: removedVersionId, to: currentVersionId },
    ({ view, wallElevationId }) => {
      // A viewport without an elevation of its own shows the active one, so it counts for that.
      const shown = wallElevationId ?? scene.activeWallElevationId;
      return isWallView(view) && shown === id;
    },
  );
}
