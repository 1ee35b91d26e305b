/*
 * Turns the editor's commands about wall plates into changes of the store. Edits of the scene run
 * through the commit helpers: a callback alters the scene it is given, and its result tells
 * whether and how the plate changed. Changes of type or version can push a panel out of its rack,
 * so they go through commitIfRacksHaveRoom and may end in a message to the user. The selection
 * lives outside the scene, in plateSelectedIds, plateSelection, groupSoloId and
 * selectionReferenceId, which have to agree with each other. Ids of new plates and devices are
 * made before the commit, so that the action can use them afterwards.
 */
import { makeId, nextDrawingName } from "../../foundations/model/editing/ids";
import {
  growToGroups,
  reorderItems,
  type StackMove,
  toggleInGroups,
} from "../../foundations/model/editing/itemGroups";
import { relabelVersion } from "../../foundations/model/editing/versions";
import { type AlignCommand, alignKeyId } from "../../foundations/model/geometry/alignment";
import type { Box } from "../../foundations/model/geometry/boxes";
import { repinViewports } from "../../foundations/model/paper/sheetViewports";
import type { Id, Point } from "../../foundations/model/scene";
import { shownPart } from "../../foundations/services/pasteTargets";
import {
  commitIfRacksHaveRoom,
  commitOpenVersion,
  commitScene,
  commitVersions,
  type GetState,
  type SetState,
  updateSceneWithoutHistory,
} from "../../store/commit";
import type { EditorState } from "../../store/editorState";
import type { EditorStore } from "../../store/editorStore";
import { type EditScope, olderDrawingInFront, scopeOf } from "../../store/model/editScope";
import { showPage } from "../../store/model/panePages";
import {
  addPlateDevice,
  deletePlate,
  editPlate,
  fitPanelsToPlate,
  type PlateEdit,
  removePlateFromList,
  renamePlate,
  switchPlateVersion,
  syncWallplateDevices,
} from "../../store/model/plateEdits";
import { plateVersionTexts } from "../../store/model/versionTexts";
import { alignPlateItems, changePlateType } from "../model/plateItemPlaces";
import { selectedPlateIds } from "../model/plateSelection";
import { isPlateType } from "../model/plateTypes";
import {
  activeWallplate,
  newWallplate,
  plateOfViewport,
  plateVersions,
  wallplateById,
} from "../model/plateVersions";

export interface PlateActions {
  setActiveWallplateId(id: Id): void;
  /** Gives the id of the plate, which is then open. Its device goes onto the active schematic page. */
  createWallplate(withDevice: boolean, name?: string): Id;
  /** Gives the id of the new device, or an empty text when there is no such plate. */
  placeWallplate(plateId: Id, position?: Point): Id;
  renameWallplate(plateId: Id, name: string): void;
  /**
   * An unknown type, or the one the plate already has, changes nothing.
   */
  setWallplateType(plateId: Id, plateType: string): void;
  /** Also removes its devices and their wires from the schematic. */
  deleteWallplate(plateId: Id): void;
  /** Leaves the plate's devices on the schematic. */
  removeWallplateFromLibrary(plateId: Id): void;

  addWallplateVersion(plateId: Id): Id | null;
  setWallplateVersion(plateId: Id, versionId: Id): void;
  renameWallplateVersion(plateId: Id, versionId: Id, label: string): void;
  /** The last version stays. Viewports pinned to the removed one show the current one. */
  removeWallplateVersion(plateId: Id, versionId: Id): void;

  /** Shows the properties of an item; the other selected ones stay selected when it is one of them. */
  setPlateSelection(item: EditorState["plateSelection"]): void;
  /** Selects items of the active plate with their groups. */
  selectPlateItems(ids: readonly Id[], primaryId?: Id): void;
  togglePlateItem(id: Id): void;
  alignWallplateConnections(plateId: Id, ids: readonly Id[], command: AlignCommand): void;
  /** Moves the selected markup up or down; inserts always lie above it. */
  reorderPlateSelection(plateId: Id, move: StackMove): void;
}

export function createPlateActions(set: SetState, get: GetState<EditorStore>): PlateActions {
  function commitPlate<Made>(
    plateId: Id,
    edit: PlateEdit<Made>,
    scope: EditScope = "front",
  ): Made | false {
    return commitScene(set, get, scope, (scene) => editPlate(scene, plateId, edit));
  }

  /** False when there is nothing to change, or no room for its panel. */
  function commitPlateVersions(plateId: Id, open: PlateEdit<boolean>): boolean {
    const switched = commitVersions(set, get, {
      drawingId: plateId,
      commit: () =>
        commitIfRacksHaveRoom(set, get, "project", (scene) =>
          switchPlateVersion(scene, plateId, open),
        ),
      tell: (before, after, made) => [
        made !== false && made.hasLeftRack && leftRackText(wallplateById(after, plateId)?.name),
        ...plateVersionTexts(before, after),
      ],
    });
    // A successful switch gives a record, not true, so the result is compared with false to get
    // the boolean.
    return switched !== false;
  }

  function shownSchematicPart(): Box | null {
    return shownPart({ plane: "schematic", pageId: get().scene.schematic?.id });
  }

  // Runs after the commit, since the device has to be in the scene before the view can follow it.
  // The item shown in plateSelection is dropped, while plateSelectedIds stays as it is.
  function showNewDevice(id: Id): void {
    get().followSchematicDevice(id);
    set({ plateSelection: null });
  }

  return {
    setActiveWallplateId(id) {
      if (!wallplateById(get().scene, id)) return;
      updateSceneWithoutHistory(set, get, (scene) => showPage(scene, "plate", id));
    },

    createWallplate(withDevice, name) {
      const id = makeId("wp");
      const deviceId = withDevice ? makeId("sch") : null;
      commitScene(set, get, "project", (scene) => {
        scene.wallplates ??= [];
        // Chosen before the push, so that the list of names in use does not yet hold the new
        // plate.
        const freeName = nextDrawingName("Wall plate", scene.wallplates);
        // A name of blanks counts as none: it is trimmed to an empty text, and the free name takes
        // its place.
        const plate = newWallplate(id, name?.trim() || freeName);
        scene.wallplates.push(plate);
        showPage(scene, "plate", id);
        if (!deviceId) return;
        addPlateDevice(scene, plate, { id: deviceId, view: shownSchematicPart() });
        syncWallplateDevices(scene);
      });
      if (deviceId) showNewDevice(deviceId);
      return id;
    },

    placeWallplate(plateId, position) {
      if (!wallplateById(get().scene, plateId)) return "";
      const id = makeId("sch");
      const { scene: shown } = get("shown");
      commitScene(set, get, scopeOf(shown, shown.schematic?.id), (scene) => {
        const plate = wallplateById(scene, plateId);
        if (!plate) return false;
        addPlateDevice(scene, plate, { id, position, view: shownSchematicPart() });
        showPage(scene, "plate", plateId);
      });
      showNewDevice(id);
      return id;
    },

    renameWallplate(plateId, name) {
      // A name belongs to no version.
      commitScene(set, get, "project", (scene) => renamePlate(scene, plateId, name));
    },

    setWallplateType(plateId, plateType) {
      // Read before the commit, as the old places of the inserts are needed below to count those
      // that moved.
      const former = wallplateById(get().scene, plateId);
      const resized = commitIfRacksHaveRoom(set, get, "front", (scene) =>
        editPlate(scene, plateId, (plate) => {
          if (!isPlateType(plateType) || plate.plateType === plateType) return false;
          // The type changes first, so that fitPanelsToPlate gets the plate in its new type. The
          // result is a record even when nothing is crowded and no rack is left, so it still
          // passes the check for a refused change below.
          const crowded = changePlateType(plate, plateType).length;
          return { crowded, hasLeftRack: fitPanelsToPlate(scene, plate) };
        }),
      );
      if (!resized) return;
      const { crowded, hasLeftRack } = resized;
      const plate = wallplateById(get().scene, plateId);
      if (!former || !plate) return;
      const { name } = plate;
      const moved = plate.connections.filter(({ x, y }, i) => {
        // Old and new inserts are paired by index, so the count is right only as long as a change
        // of type keeps their order.
        const before = former.connections[i];
        return x !== before?.x || y !== before?.y;
      });
      const count = moved.length === 1 ? "1 connector" : `${moved.length} connectors`;
      // Sentences that do not apply are false and drop out, so "0 connectors" is never shown. When
      // two inserts move and both end up over others, the user reads one sentence about the move
      // and one about the lack of room.
      const messages = [
        hasLeftRack && !olderDrawingInFront(get().scene) && leftRackText(name),
        moved.length > 0 && `On “${name}”, ${count} had to move.`,
        crowded > 0 &&
          `“${name}” is too small for its connectors: ${crowded} of them lie over others.`,
      ].filter(Boolean);
      if (messages.length > 0) set({ userMessage: messages.join(" ") });
    },

    deleteWallplate(plateId) {
      commitScene(set, get, "project", (scene) => deletePlate(scene, plateId));
    },

    removeWallplateFromLibrary(plateId) {
      commitScene(set, get, "project", (scene) => removePlateFromList(scene, plateId));
    },

    addWallplateVersion(plateId) {
      const openId = wallplateById(get("shown").scene, plateId)?.currentVersionId;
      let added: Id | null = null;
      const isAdded = commitPlateVersions(plateId, (plate) => {
        added = plateVersions.append(plate, openId).id;
        return true;
      });
      // The callback sets the id before it is known whether the racks have room. If the commit is
      // refused, that id belongs to no version of the plate, so null is given instead.
      return isAdded ? added : null;
    },

    setWallplateVersion(plateId, versionId) {
      commitOpenVersion(set, get, plateVersions, { id: plateId, versionId });
    },

    renameWallplateVersion(plateId, versionId, label) {
      commitPlate(plateId, (plate) => relabelVersion(plate, versionId, label), "project");
    },

    removeWallplateVersion(plateId, versionId) {
      commitPlateVersions(plateId, (plate, scene) => {
        if (!plateVersions.drop(plate, versionId)) return false;
        // The drop has to come first, so that currentVersionId names a version that stays. The
        // test on the plate keeps viewports of other plates out of this.
        repinViewports(scene, { from: versionId, to: plate.currentVersionId }, (viewport) => {
          return viewport.view === "plate" && plateOfViewport(scene, viewport) === plate;
        });
        return true;
      });
    },

    setPlateSelection(item) {
      const { plateSelectedIds, groupSoloId } = get();
      // With a and b selected, item b leaves both selected, item c leaves just c, and null clears
      // the selection.
      const staysSelected = item && plateSelectedIds.includes(item.id);
      set({
        plateSelection: item,
        groupSoloId: item && groupSoloId === item.id ? groupSoloId : null,
        ...(!staysSelected && { plateSelectedIds: item ? [item.id] : [] }),
      });
    },

    selectPlateItems(ids, primaryId) {
      const { scene, groupSoloId } = get();
      const plate = activeWallplate(scene);
      if (!plate) return;
      const items = [...plate.connections, ...plate.annotations];
      // Duplicates and ids that are not on the active plate drop out. What is left grows to whole
      // groups, unless it is the single item that groupSoloId names.
      const known = [...new Set(ids)].filter((id) => items.some((item) => item.id === id));
      const isSolo = known.length === 1 && known[0] === groupSoloId;
      const selected = isSolo ? known : growToGroups(items, known);
      // Searched in the grown selection: a primaryId that is not in it has no effect, and the
      // first selected item is shown instead.
      const primary = selected.find((id) => id === primaryId);
      const shown = primary ?? selected[0];
      const isConnection = plate.connections.some(({ id }) => id === shown);
      // With nothing selected, plateSelection and selectionReferenceId both become null. Without a
      // primary item, the reference is the last known id that was asked for, not one that its
      // group brought in.
      set({
        plateSelectedIds: selected,
        plateSelection: shown
          ? { kind: isConnection ? "connection" : "annotation", id: shown }
          : null,
        groupSoloId: isSolo ? groupSoloId : null,
        selectionReferenceId: primary ?? known.at(-1) ?? null,
      });
    },

    togglePlateItem(id) {
      const plate = activeWallplate(get().scene);
      if (!plate) return;
      const items = [...plate.connections, ...plate.annotations];
      const selected = toggleInGroups(items, selectedPlateIds(get()), id);
      // Cleared before selectPlateItems reads it. Otherwise a lone item left over could match the
      // solo id and would not bring in its group.
      set({ groupSoloId: null });
      get().selectPlateItems(selected, selected.includes(id) ? id : selected.at(-1));
    },

    alignWallplateConnections(plateId, ids, command) {
      const keyId = alignKeyId(ids, get().selectionReferenceId);
      commitPlate(plateId, (plate) => alignPlateItems(plate, ids, { command, keyId }));
    },

    reorderPlateSelection(plateId, move) {
      const selected = selectedPlateIds(get());
      // Only the annotations are handed over, so selected inserts keep their places in the list of
      // connections.
      commitPlate(plateId, (plate) => reorderItems(plate.annotations, selected, move));
    },
  };
}

function leftRackText(name = ""): string {
  return `“${name}” has left its rack: it is no rack panel now.`;
}
