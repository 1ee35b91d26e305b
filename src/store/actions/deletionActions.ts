/*
 * Deletes the selection of whichever view is in front: schematic, plate, sheet, plan, elevation or
 * section. The routes share a pattern: gather the selected items that belong to the drawing, give
 * false if there are none, ask where linked equipment or drawings may be touched, and then edit.
 * Questions come before the edit, so a cancel leaves the scene as it was. Deleting from the model
 * can take schematic devices along, and deleting from the schematic can take components along;
 * both use the same cascade for components.
 */
import {
  allComponents,
  findComponentAnywhere,
} from "../../foundations/model/editing/componentDrawings";
import { componentIdsOfDevice } from "../../foundations/model/editing/schematicRecords";
import { drawingLossText } from "../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SchematicDevice, WallTag } from "../../foundations/model/scene";
import { askChoice, askYesNoCancel } from "../../foundations/services/questions";
import { deleteWallTag } from "../../physical/model/wallTags/wallTagEdits";
import {
  allWallTags,
  findShownWallTag,
  isLinkedByTag,
} from "../../physical/model/wallTags/wallTags";
import { activeWallplate } from "../../plates/model/plateVersions";
import { deviceCopies } from "../../schematic/model/devices/deviceLookups";
import { removeSchematicDeviceInstances } from "../../schematic/model/devices/pageDeviceEdits";
import { editedSchematicPage } from "../../schematic/model/pages/schematicPages";
import { removeLinks } from "../../schematic/model/wires/pageWireEdits";
import { removeSheetItems } from "../../sheets/model/itemEdits";
import { commitScene, type SetState } from "../commit";
import { noSheetItem } from "../editorState";
import type { EditorStore } from "../editorStore";
import {
  activeComponents,
  activeConnections,
  removeActiveConnections,
} from "../model/activeDrawing";
import { deleteComponentCascade } from "../model/deleteCascade";
import { devicesOfEquipment, equipmentRecords, outlivesComponent } from "../model/drawingPlaces";
import { olderDrawingInFront, sceneInWork } from "../model/editScope";
import { emptiedRoomsText, markersOfOneRoom } from "../model/equalRooms";
import { selectedSheetItemIds, surfaceSelection } from "../model/selection";

export interface DeletionActions {
  /**
   * Deletes what is selected in the view in front, in one undo step. Where the same equipment stands
   * in other drawings, the user is asked first, and the answer is a promise. False: nothing changed.
   */
  deleteSelection(): boolean | Promise<boolean>;
}

export function createDeletionActions(set: SetState, get: () => EditorStore): DeletionActions {
  function deleteSelection(): boolean | Promise<boolean> {
    switch (get().scene.view.active) {
      case "schematic":
        return deleteFromSchematic();
      case "plate":
        return deleteFromPlate();
      case "sheet":
        return deleteFromSheet();
      case "plan": {
        const { scene, planBackgroundSelection, selectedPlanWallTagId } = get();
        // Background pieces go first; if none was deleted, the marker and then the components get
        // their turn.
        if (planBackgroundSelection && get().deletePlanBackgroundPieces()) return true;
        // A marker that is selected but not shown on the present plan gives no tag here, and what
        // is selected in the model is deleted instead.
        const tag = findShownWallTag(scene, selectedPlanWallTagId);
        return tag ? deleteMarker(tag) : deleteFromModel();
      }
      case "elevation":
      case "section":
        return deleteFromModel();
    }
  }

  // ── Physical views ─────────────────────────────────────────────────────────

  function deleteFromModel(): boolean | Promise<boolean> {
    const { scene, selectedIds } = get();
    const isSelected = ({ id }: { id: Id }) => selectedIds.includes(id);
    // What the active drawing does not hold is passed over, so an id selected elsewhere has no
    // effect.
    const components = activeComponents(scene).filter(isSelected);
    // Power runs belong to their rack items, and are removed there.
    const conduits = activeConnections(scene).filter(
      (connection) => isSelected(connection) && connection.kind !== "power",
    );
    if (components.length + conduits.length === 0) return false;

    const markers = markersOfOneRoom(scene, selectedIds);
    // Its device goes on to stand for that, and nobody is asked about it.
    const staysElsewhere = ({ id }: { id: Id }) =>
      markers.some((tag) => isLinkedByTag(tag, id)) || outlivesComponent(scene, id);
    const linked = components
      .filter((component) => !staysElsewhere(component))
      .flatMap(({ id }) => devicesOfEquipment(scene, id));
    // A set, since several selected components may lead to the same device. Its size also decides
    // whether the user is asked.
    const deviceIds = new Set(linked.map(({ device }) => device.id));
    // Runs at once or after the answer. `scene` is still the one read before the edit, which is
    // what the messages compare with `get().scene` afterwards.
    const remove = (withDevices: boolean) => {
      commitScene(set, get, "front", (next) => {
        if (withDevices) {
          for (const id of deviceIds) removeSchematicDeviceInstances(next, id, "all");
        }
        // The cascade also takes what stands for the component elsewhere, such as its copy on the
        // plan.
        for (const { id } of components) deleteComponentCascade(next, id);
        const conduitIds = conduits.map(({ id }) => id);
        removeActiveConnections(next, conduitIds);
        for (const { id } of markers) deleteWallTag(next, id);
      });
      // A test with nothing to tell is filtered out, and without a text the user's message is left
      // alone. A rack deleted on the plan with a panel in it gives "What stood in the rack was
      // deleted too. Undo brings it back."
      const texts = [
        tookPanelsAlong(scene, get().scene) && "What stood in the rack was deleted too.",
        emptiedRoomsText(scene, get().scene, selectedIds),
      ].filter(Boolean);
      const userMessage = [...texts, "Undo brings it back."].join(" ");
      set({ selectedIds: [], ...(texts.length > 0 && { userMessage }) });
      return true;
    };
    // An older version is edited alone.
    if (deviceIds.size === 0 || olderDrawingInFront(scene)) return remove(false);
    // No still deletes the components and leaves the devices; cancel alone gives false and changes
    // nothing.
    return askYesNoCancel("Delete schematic item as well?").then(
      (answer) => answer !== "cancel" && remove(answer === "yes"),
    );
  }

  async function deleteMarker({ id: tagId, wallElevationId }: WallTag): Promise<boolean> {
    const scene = sceneInWork(get().scene);
    // The marker to be deleted is among those counted, so a count of 1 means that it is the last
    // one of its drawing.
    const markers = allWallTags(scene).filter((tag) => tag.wallElevationId === wallElevationId);
    // A drawing that has another marker stays.
    const loss = markers.length > 1 ? "" : drawingLossText(scene, wallElevationId);
    const message = "You can keep the linked elevation or section drawing, or delete it too.";
    const answer = await askChoice({
      title: "Remove this elevation marker from the plan?",
      message: `${message} ${loss}`.trimEnd(),
      choices: [
        { id: "cancel", label: "Cancel" },
        { id: "both", label: "Delete Drawing Too" },
        { id: "marker", label: "Remove Marker", primary: true },
      ],
      defaultChoice: "marker",
      cancelChoice: "cancel",
    });
    if (answer === "cancel") return false;
    get().removePlanWallTag(tagId, { deleteElevation: answer === "both" });
    return true;
  }

  // ── Plates and sheets ──────────────────────────────────────────────────────

  function deleteFromPlate(): boolean {
    const plate = activeWallplate(get().scene);
    const ids = surfaceSelection(get(), "plate");
    if (!plate || ids.length === 0) return false;
    get().deleteWallplateItems(plate.id, ids);
    return true;
  }

  function deleteFromSheet(): boolean {
    const { selectedIds, editingViewportId } = get();
    // Items inside an open viewport belong to its drawing.
    if (editingViewportId && selectedIds.length > 0) return false;
    const ids = selectedSheetItemIds(get());
    if (ids.length === 0) return false;
    commitScene(
      set,
      get,
      "front",
      ({ sheet }) => sheet !== undefined && removeSheetItems(sheet, ids),
    );
    // An open viewport that was itself deleted has to be closed, or `editingViewportId` would name
    // an item that is gone.
    set({
      selectedIds: [],
      ...noSheetItem,
      ...(editingViewportId && ids.includes(editingViewportId) && { editingViewportId: null }),
    });
    return true;
  }

  // ── Schematic ──────────────────────────────────────────────────────────────

  function deleteFromSchematic(): boolean | Promise<boolean> {
    const { scene, selectedSchematicId, selectedSchematicLinkIds: linkIds } = get();
    const page = scene.schematic;
    if (!page) return false;
    const selected = new Set(surfaceSelection(get(), "schematic"));
    const devices = page.devices.filter(({ id }) => selected.has(id));
    const marks = page.annotations.flatMap(({ id }) => (selected.has(id) ? id : []));

    // An older version is edited alone.
    if (devices.length > 0 && olderDrawingInFront(scene)) {
      return removeFromSchematic({ deviceIds: devices.map(({ id }) => id), marks });
    }
    const [device] = devices;
    // A device selected by itself may be removed from all its drawings. With one mark besides, the
    // count is 2 and it goes the way of several, which removes it from this page alone.
    if (device && devices.length + marks.length === 1) return deleteDevice(device);
    if (device) return deleteDevices(devices, marks);
    if (marks.length > 0) return removeFromSchematic({ marks });

    // Wires come last, when neither devices nor marks are selected. The list of selected links
    // goes before the single selected id, and the result is false unless at least one of the ids
    // is a link of this page.
    const wires = linkIds.length > 0 ? linkIds : [selectedSchematicId].flatMap((id) => id ?? []);
    const isWire = page.links.some(({ id }) => wires.includes(id));
    return isWire && removeFromSchematic({ wires });
  }

  // What stands for devices on walls, plans and in racks goes with them if the user says so.

  function deleteDevices(devices: SchematicDevice[], marks: Id[]): boolean | Promise<boolean> {
    const deviceIds = devices.map(({ id }) => id);
    const rackItems = devices.flatMap((device) => rackItemOf(device) ?? []);
    // Equipment that another page still draws stays where it is.
    const isGone = ({ id }: SchematicDevice) =>
      deviceCopies(get().scene, id).every(({ device }) => deviceIds.includes(device.id));
    // A device drawn on two pages of which one is selected is not gone, so its components outside
    // racks are not asked about. Rack items are left out here because they have a question of
    // their own.
    const placed = devices
      .filter((device) => isGone(device) && !rackItemOf(device))
      .flatMap(componentsOf);
    if (placed.length + rackItems.length === 0) return removeFromSchematic({ deviceIds, marks });
    // Null is a cancel and stops the deletion, while an empty list means that the devices go
    // alone.
    return askWhatGoesToo(placed, rackItems).then(
      (components) => components !== null && removeFromSchematic({ deviceIds, marks, components }),
    );
  }

  /** Null when the user cancels. */
  async function askWhatGoesToo(placed: Id[], rackItems: Id[]): Promise<Id[] | null> {
    // A question without items is skipped and counts as No. Cancel at the second question drops
    // the first answer as well.
    const withPlaced = placed.length > 0 ? await askYesNoCancel("Delete all instances?") : "no";
    if (withPlaced === "cancel") return null;
    const withRackItems =
      rackItems.length > 0 ? await askYesNoCancel("Also delete in assigned rack?") : "no";
    if (withRackItems === "cancel") return null;
    return [...(withPlaced === "yes" ? placed : []), ...(withRackItems === "yes" ? rackItems : [])];
  }

  function deleteDevice(device: SchematicDevice): boolean | Promise<boolean> {
    // A device drawn in one place and without components leaves nothing behind, so nobody is
    // asked.
    const isDrawnOnce = deviceCopies(get().scene, device.id).length < 2;
    if (isDrawnOnce && componentsOf(device).length === 0) {
      return removeFromSchematic({ deviceIds: [device.id] });
    }
    return deleteWithQuestions(device, isDrawnOnce);
  }

  async function deleteWithQuestions(
    device: SchematicDevice,
    isDrawnOnce: boolean,
  ): Promise<boolean> {
    const deviceIds = [device.id];
    const rackItemId = rackItemOf(device);
    // One question covers all drawings of the device; a rack item has a question of its own.
    const asksForAll = !isDrawnOnce || !rackItemId;
    const all = asksForAll ? await askYesNoCancel("Delete all instances?") : "yes";
    if (all === "cancel") return false;
    // No removes this one drawing of the device, as `mode` defaults to "one", and leaves its
    // components.
    if (all === "no") return removeFromSchematic({ deviceIds });

    const components = componentsOf(device);
    const withComponents = rackItemId
      ? await askYesNoCancel("Also delete in assigned rack?")
      : "yes";
    if (withComponents === "cancel") return false;
    // With No to the rack question the device still goes wherever it is drawn, but its components
    // stay.
    return removeFromSchematic({
      deviceIds,
      mode: "all",
      ...(withComponents === "yes" && { components }),
    });
  }

  /** Each drawing of a device may have an item of its own on a plan. */
  function componentsOf(device: SchematicDevice): Id[] {
    const { scene } = get();
    // The ids from the drawings of the device are gathered first and then led to the records that
    // hold them. The set drops doubles, since two drawings may name the same item.
    const ids = deviceCopies(scene, device.id).flatMap((drawing) =>
      componentIdsOfDevice(drawing.device),
    );
    return [...new Set(equipmentRecords(scene, ids).map(({ item }) => item.id))];
  }

  // The kind of the elevation component tells whether a device is in a rack; a link that finds
  // nothing or something else gives undefined.
  function rackItemOf({ elevationComponentId }: SchematicDevice): Id | undefined {
    const component = findComponentAnywhere(get().scene, elevationComponentId);
    return component?.kind === "rackItem" ? component.id : undefined;
  }

  interface SchematicRemoval {
    deviceIds?: readonly Id[];
    /** Whether the device goes from this page only, or wherever it is drawn. */
    mode?: "one" | "all";
    marks?: readonly Id[];
    wires?: readonly Id[];
    components?: readonly Id[];
  }

  function removeFromSchematic({
    deviceIds = [],
    mode = "one",
    marks = [],
    wires = [],
    components = [],
  }: SchematicRemoval): true {
    // One commit covers marks, devices, wires and components, so that one undo brings them back
    // together.
    commitScene(set, get, "front", (scene) => {
      const { annotations } = editedSchematicPage(scene);
      const kept = annotations.filter(({ id }) => !marks.includes(id));
      // In place, since the current version of the page holds the same list.
      annotations.splice(0, annotations.length, ...kept);
      for (const id of deviceIds) removeSchematicDeviceInstances(scene, id, mode);
      if (wires.length > 0) removeLinks(scene, ({ id }) => wires.includes(id));
      for (const id of components) deleteComponentCascade(scene, id);
    });
    get().selectSchematic(null);
    return true;
  }

  return { deleteSelection };
}

/** A plan shows racks closed: nobody saw there what was in them. */
function tookPanelsAlong(before: Scene, after: Scene): boolean {
  // Rack items are counted in the scene before and after: with 3 before and 1 after, the two
  // differ and the user is told. With another view in front the result is false whatever the
  // counts.
  const [had, has] = [before, after].map(
    (scene) => allComponents(scene).filter(({ kind }) => kind === "rackItem").length,
  );
  return before.view.active === "plan" && had !== has;
}
