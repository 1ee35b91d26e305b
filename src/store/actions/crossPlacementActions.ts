/*
 * Carries equipment between the schematic, the wall elevations and the plans, and keeps the links
 * between a device and the components that stand for it. Placing on an elevation or a schematic
 * page takes one call: it looks for a place the item has already, opens that if it suits, and
 * otherwise commits a moved or new item. Placing on a plan takes two: a begin action leaves the
 * item pending in the store, and a later press brings the point. Scene edits run inside
 * `commitScene`, which looks devices up afresh by id; selections and messages are set outside it.
 */
import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import { componentIdsOfDevice } from "../../foundations/model/editing/schematicRecords";
import type {
  Id,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  SchematicDevice,
} from "../../foundations/model/scene";
import { libraryState } from "../../library/services/libraryState";
import { showAsBefore } from "../../physical/model/agreement/wallMembers";
import { isShownOnPlan } from "../../physical/model/components/componentVisibility";
import { lostConduitsMessage } from "../../physical/model/components/lostConduits";
import { standBesideOthers } from "../../physical/model/components/newComponents";
import { takeOutComponents } from "../../physical/model/components/takeOutComponents";
import { activePlanDocument, resolvePlanDocument } from "../../physical/model/plans/planDocuments";
import { projectRacks } from "../../physical/model/racks/projectRacks";
import { rackUnderDrop } from "../../physical/model/racks/rackInstalls";
import { middleInView } from "../../physical/model/render/renderScene";
import { heightInElevation } from "../../physical/model/walls/hangingPlaces";
import { twinsOf } from "../../physical/model/walls/linkedTwins";
import { isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import { resolveWallElevation } from "../../physical/model/walls/wallElevations";
import { isBeforeWall } from "../../physical/model/walls/wallOwners";
import { planToElevation } from "../../physical/model/wallTags/wallTagGeometry";
import { link } from "../../physical/model/wallTags/wallTags";
import { fitRefIds } from "../../schematic/model/devices/deviceEdits";
import {
  findSchematicDevice,
  resolveMasterDevice,
} from "../../schematic/model/devices/deviceLookups";
import { moveSchematicDeviceToPage } from "../../schematic/model/devices/pageDeviceEdits";
import { freeDevicePlace } from "../../schematic/model/geometry/freePlaces";
import {
  ensureSchematicPages,
  resolveSchematicPage,
  schematicPageById,
} from "../../schematic/model/pages/schematicPages";
import { commitScene, type GetState, refuseLostItem, type SetState } from "../commit";
import { clearedSelections } from "../editorState";
import type { EditorStore } from "../editorStore";
import { addActiveComponent } from "../model/activeDrawing";
import {
  applyProductModule,
  elevationComponentForDevice,
  planComponentForPlacement,
  schematicDeviceForComponent,
  takeOffElevation,
} from "../model/crossPlacement";
import {
  devicePlaces,
  devicesOfEquipment,
  type ElevationPlace,
  elevationPlaceOf,
  findLinkedSchematicDevice,
  rackNameInProject,
  rackOf,
} from "../model/drawingPlaces";
import {
  linkDevice,
  unclaimedComponent,
  unclaimedComponentAt,
  unclaimedDevice,
} from "../model/equalEquipment";
import { openPage } from "../model/panePages";
import { placeOnPlan } from "../model/placedOnPlan";
import { toolFields } from "../model/toolUnderWay";

/**
 * Puts an item of one drawing into another, or opens that drawing when the item is there already.
 * Without a target, the active page of its kind is meant.
 */
export interface CrossPlacementActions {
  placeSchematicOnElevation(deviceId: Id, elevationId?: Id | null): void;
  placeComponentOnElevation(componentId: Id, elevationId?: Id | null): void;
  placeComponentOnSchematic(componentId: Id, pageId?: Id | null): void;

  /** Shows the plan alone; the next press on it places the item. */
  beginPlaceSchematicOnPlan(deviceId: Id, planId?: Id | null): void;
  beginPlaceComponentOnPlan(componentId: Id, planId?: Id | null): void;
  /**
   * Does nothing unless an item is pending; `u` and `v` are taken as x and y on the plan.
   */
  placeSchematicAtPlanPoint(u: number, v: number): void;
}

export function createCrossPlacementActions(
  set: SetState,
  get: GetState<EditorStore>,
): CrossPlacementActions {
  // The cleared fields are spread first so that the new selection after them wins. The marker and
  // background selections are emptied too, since a deletion on the plan looks at those before the
  // selected ids.
  function selectComponent(id: Id): void {
    set({
      ...clearedSelections,
      selectedPlanWallTagId: null,
      planBackgroundSelection: null,
      selectedIds: [id],
      selectionReferenceId: id,
      groupSoloId: null,
    });
  }

  /** False when another elevation is asked for. */
  function openIfThere(place: ElevationPlace, elevationId: Id | null | undefined): boolean {
    // False sends the caller on to take the item off its present elevation and put it on the one
    // asked for. Without an id, wherever the item stands is good enough.
    if (elevationId && elevationId !== place.elevationId) return false;
    openElevation(place.elevationId, place.componentId);
    return true;
  }

  function openElevation(elevationId: Id, componentId: Id): void {
    get().openVersionWith(elevationId, componentId);
    get().setActiveWallElevationId(elevationId);
    get().setActiveView("elevation");
    selectComponent(componentId);
    const middle = middleInView(get().scene, "elevation", componentId);
    if (middle) get().requestViewFocus("elevation", middle);
  }

  /** Opens the elevation in the edit and puts there what `make` gives, and what is mounted in it. */
  function commitOnElevation(
    elevationId: Id | null | undefined,
    make: (scene: Scene) => readonly SceneComponent[],
  ): Id | null {
    // Kept to compare with the scene after the edit, which shows the conduits lost on the way.
    const { scene: before } = get("project");
    const placedId = commitScene(set, get, "project", (scene) => {
      // Without a target the component still goes into the active drawing, but takes no place from
      // the plan.
      const target = resolveWallElevation(scene, elevationId);
      if (target) {
        // This has to come before `addActiveComponent`, which adds to the drawing that is open.
        openPage(scene, { kind: "elevation", id: target.id });
      }
      // The first entry is the item itself and the rest are mounted in it; the first alone gets a
      // place here. With an empty list the edit returns false, so nothing is selected and the
      // result is null.
      const [component, ...mounted] = make(scene);
      if (!component) return false;
      standBesideOthers(component, scene.components, "elevation");
      for (const item of [component, ...mounted]) addActiveComponent(scene, item);
      // Comes last, since for an item out in the room it replaces the place just found beside the
      // others.
      if (target) standAsOnPlan(scene, component, target.id);
      return component.id;
    });
    const userMessage = lostConduitsMessage(before, get("project").scene);
    if (userMessage) set({ userMessage });
    if (placedId) selectComponent(placedId);
    return placedId || null;
  }

  /** A device that stands nowhere may be what hangs on the elevation without a device. */
  function openEqualComponent(
    device: SchematicDevice,
    elevationId: Id | null | undefined,
  ): boolean {
    const { scene } = get();
    // A link to a plan item rules the device out as much as one to an elevation, since such a
    // device has its equipment already and must not claim another.
    const { id, elevationComponentId, planComponentId } = device;
    const elevation = resolveWallElevation(scene, elevationId);
    if (!elevation || elevationComponentId || planComponentId) return false;
    const component = unclaimedComponent(scene, elevation.components, device);
    if (!component) return false;
    // The device is looked up again in `next`, because the edit has to change the scene being
    // committed and not the one read before it. No component is added; the one that hangs there
    // gets linked.
    commitScene(set, get, "project", (next) => {
      const master = resolveMasterDevice(next, id);
      if (master) linkDevice(next, master, component);
    });
    openElevation(elevation.id, component.id);
    return true;
  }

  /** Equipment in a rack is on the plan when its rack is. */
  function showRackOnPlan(rack: SceneComponent, plan: PlanDocument | null): boolean {
    const { scene } = get();
    const onPlan = devicePlaces(scene, "elevation", { componentId: rack.id }).find(
      ({ place, pageId }) => place === "plan" && pageId === plan?.id,
    );
    // This covers a rack without a place on that plan, and also narrows the type so that the
    // plan's fields can be read below.
    if (onPlan?.place !== "plan") return false;
    get().openVersionWith(onPlan.pageId, onPlan.componentId);
    get().setActiveView("plan");
    selectComponent(onPlan.componentId);
    set({ userMessage: `It stands in ${rackNameInProject(scene, rack)}.` });
    return true;
  }

  // Opens the plan, then decides what the next press will place. Equipment that stands in a rack
  // is not placed by itself: if the rack is on this plan it is shown and no placement begins,
  // otherwise the rack becomes the pending item.
  function beginPlaceOnPlan(
    equipment: { deviceId: Id } | { componentId: Id },
    planId: Id | null | undefined,
  ): void {
    const { scene } = get();
    const plan = resolvePlanDocument(scene, planId);
    if (plan) {
      // The user looks for a place among what stands there today.
      get().openVersionWith(plan.id);
      get().setActivePlanDocumentId(plan.id);
    }
    const componentId =
      "componentId" in equipment
        ? equipment.componentId
        : resolveMasterDevice(scene, equipment.deviceId)?.elevationComponentId;
    const rack = rackOf(scene, componentId);
    if (rack && showRackOnPlan(rack, plan)) return;
    const item = rack ? { componentId: rack.id } : equipment;
    set({
      tool: "select",
      ...toolFields({ kind: "placement", item }),
      userMessage: `Click on the Plan page to place the ${rack ? "rack of this device" : "device"}.`,
    });
    get().setActiveView("plan");
    get().setLayout("single");
  }

  /** A device that stands nowhere yet, and is put onto a rack of the plan, goes into that rack. */
  function placeInRackOnPlan(deviceId: Id, { x: u, y: v }: Point): boolean {
    const { scene } = get();
    const device = resolveMasterDevice(scene, deviceId);
    // False lets the caller try the next way, be it for a device that is placed already, a point
    // without a rack or a rack that does not take the device. True means that the press is dealt
    // with.
    if (!device || device.elevationComponentId || device.planComponentId) return false;
    const install = rackUnderDrop(scene, { view: "plan", u, v });
    const rack = projectRacks(scene).find(({ id }) => id === install?.rackId);
    if (!rack || !get().placeSchematicDeviceInRack(device.id, rack.id)) return false;
    const rackName = rackNameInProject(scene, rack);
    set({ ...toolFields(null), userMessage: `Placed "${device.label}" in ${rackName}.` });
    return true;
  }

  /** A device that stands nowhere may be what the user points at, if that is of no device yet. */
  function claimOnPlan(deviceId: Id, point: Point): boolean {
    const { scene } = get();
    const plan = activePlanDocument(scene);
    const device = resolveMasterDevice(scene, deviceId);
    // A component recorded for the device rules it out, since linking would tie it to a second
    // piece of equipment.
    if (!plan || !device || componentIdsOfDevice(device).length > 0) return false;
    const component = unclaimedComponentAt(scene, plan, { device, point });
    if (!component) return false;
    // What a wall tag has put onto the plan hangs on its elevation.
    const item = twinsOf(scene, component.id)[0]?.component ?? component;
    commitScene(set, get, "project", (next) => {
      const master = resolveMasterDevice(next, device.id);
      if (master) linkDevice(next, master, item);
    });
    // The link goes to `item`, which may hang on an elevation, but the selection to `component`,
    // the one drawn on the plan in front.
    selectComponent(component.id);
    set({ ...toolFields(null), userMessage: `"${device.label}" is already on the plan.` });
    return true;
  }

  return {
    placeSchematicOnElevation(deviceId, elevationId) {
      if (refuseLostItem(set, get, deviceId)) return;
      const { scene } = get();
      const device = resolveMasterDevice(scene, deviceId);
      if (!device) return;
      const { label } = device;
      const place = elevationPlaceOf(scene, componentIdsOfDevice(device), elevationId);
      // An equal item without a device is tried first, then the place the device has. If the
      // device stands on elevation A and none or A is asked for, A is opened; if B is asked for,
      // `openIfThere` gives false and the next branch moves it to B.
      if (openEqualComponent(device, elevationId) || (place && openIfThere(place, elevationId))) {
        set({ userMessage: `"${label}" is already on the elevation.` });
      } else if (place) {
        commitOnElevation(elevationId, (next) => takeOffElevation(next, place.componentId));
      } else if (commitOnElevation(elevationId, (next) => addForDevice(next, device.id))) {
        set({ userMessage: `Placed "${label}" on the elevation.` });
      }
    },

    placeComponentOnElevation(componentId, elevationId) {
      if (refuseLostItem(set, get, componentId)) return;
      const { scene } = get();
      if (!findComponentAnywhere(scene, componentId)) return;
      const device = findLinkedSchematicDevice(scene, componentId);
      // The component's own id is searched for as well, so that one without a device is found too.
      const ids = [...(device ? componentIdsOfDevice(device) : []), componentId];
      const place = elevationPlaceOf(scene, ids, elevationId);
      if (place && openIfThere(place, elevationId)) return;
      if (place) {
        commitOnElevation(elevationId, (next) => takeOffElevation(next, place.componentId));
        return;
      }
      commitOnElevation(elevationId, (next) => {
        const copy = copyForElevation(next, componentId);
        const linked = resolveMasterDevice(next, device?.id);
        if (copy && linked) linkDevice(next, linked, copy);
        return copy ? [copy] : [];
      });
    },

    placeComponentOnSchematic(componentId, pageId) {
      if (refuseLostItem(set, get, componentId)) return;
      const { scene } = get();
      const component = findComponentAnywhere(scene, componentId);
      const page = schematicPageById(scene, pageId) ?? resolveSchematicPage(scene, null);
      if (!component || !page) return;
      const linked = devicesOfEquipment(scene, componentId);
      const isThere = linked.find((entry) => entry.pageId === page.id);
      if (isThere) {
        get().revealSchematicDevice(isThere.device.id);
        return;
      }
      const known = linked[0]?.device;
      // One of three devices ends up on the page: the one linked already, moved over from its
      // other page; an equal one there without equipment, which gets linked; or a new one made
      // from the component. They are tried in that order, so that the same equipment does not get
      // a second device.
      const placed = commitScene(set, get, "project", (next) => {
        ensureSchematicPages(next);
        const renumbered = known && moveSchematicDeviceToPage(next, known.id, page.id);
        const { devices } = schematicPageById(next, page.id) ?? page;
        const equal = known ? undefined : unclaimedDevice(next, devices, component);
        if (equal) linkDevice(next, equal, component);
        const placed = known ?? equal ?? addForComponent(next, page.id, componentId);
        if (!placed) return false;
        openPage(next, { kind: "schematic", id: page.id });
        // A moved device counts as new, as it was not on this page before. With a known device
        // `equal` is undefined, so `isNew` is true and the user reads "Placed"; with an equal one
        // it is false and the user reads "already".
        return { deviceId: placed.id, isNew: !equal, renumbered };
      });
      if (!placed) return;
      const { deviceId, isNew, renumbered } = placed;
      const device = findSchematicDevice(get().scene, deviceId);
      // `||` and not `??`, so that an empty label also falls through to the next one.
      const label = component.label || device?.label || "Device";
      const note = renumbered ? ` ${renumbered}` : "";
      set({
        userMessage: isNew
          ? `Placed "${label}" on the schematic.${note}`
          : `"${label}" is already on the schematic.`,
      });
      get().revealSchematicDevice(deviceId);
    },

    beginPlaceSchematicOnPlan(deviceId, planId) {
      if (refuseLostItem(set, get, deviceId)) return;
      if (findSchematicDevice(get().scene, deviceId)) beginPlaceOnPlan({ deviceId }, planId);
    },

    beginPlaceComponentOnPlan(componentId, planId) {
      if (refuseLostItem(set, get, componentId)) return;
      beginPlaceOnPlan({ componentId }, planId);
    },

    placeSchematicAtPlanPoint(u, v) {
      const { pendingPlaceComponentId: componentId } = get();
      const deviceId = componentId ? null : get().pendingPlaceSchematicId;
      if (!componentId && !deviceId) return;
      const at = { x: u, y: v };
      // A device goes into a rack under the point if it can, else it claims an equal item there,
      // and a new item is placed when both fail. Each of the two ends the tool and sets its own
      // message. A pending component skips them.
      if (deviceId && (placeInRackOnPlan(deviceId, at) || claimOnPlan(deviceId, at))) return;
      const { scene: before } = get("project");
      const placed = commitScene(
        set,
        get,
        "project",
        (scene) => placeOnPlan(scene, { componentId, deviceId }, at) ?? false,
      );
      // The pending placement is left as it is, so the user can press somewhere else.
      if (!placed) return;
      get().openVersionWith(activePlanDocument(get().scene)?.id ?? "", placed.componentId);
      selectComponent(placed.componentId);
      const lost = lostConduitsMessage(before, get("project").scene);
      const texts = [`Placed "${placed.label}" on the plan.`, ...(lost ? [lost] : [])];
      set({ ...toolFields(null), userMessage: texts.join(" ") });
    },
  };
}

// ── Schematic pages ──────────────────────────────────────────────────────────

function addForComponent(scene: Scene, pageId: Id, componentId: Id): SchematicDevice | null {
  const page = schematicPageById(scene, pageId);
  const device = schematicDeviceForComponent(scene, componentId, libraryState());
  if (!page || !device) return null;
  // Ref ids are fitted and the free place is found before the push, while the page holds just its
  // other devices.
  fitRefIds(scene, page, [device]);
  device.position = freeDevicePlace(scene, page, device);
  page.devices.push(device);
  return device;
}

// ── Elevations ───────────────────────────────────────────────────────────────

function addForDevice(scene: Scene, deviceId: Id): SceneComponent[] {
  const device = findSchematicDevice(scene, deviceId);
  if (!device) return [];
  const component = elevationComponentForDevice(scene, device);
  applyProductModule(scene, { component, device }, libraryState());
  const { planComponentId } = device;
  if (planComponentId) {
    component.planComponentId = planComponentId;
    takePlanHeight(scene, component, planComponentId);
  }
  linkDevice(scene, device, component);
  return [component];
}

function takePlanHeight(scene: Scene, component: SceneComponent, planComponentId: Id): void {
  const room = new RoomRecords(scene);
  const onPlan = room.entriesOf(planComponentId).find(isOnPlan);
  // A component placed relative to another has no height of its own to set. Otherwise z alone
  // changes, worked out from the middle of the plan item.
  if (!onPlan || component.placement.type !== "absolute") return;
  component.placement.pos.z = heightInElevation(component, room.centerOf(onPlan).z);
}

function copyForElevation(scene: Scene, componentId: Id): SceneComponent | null {
  const component = findComponentAnywhere(scene, componentId);
  if (!component) return null;
  // y is half the depth, which puts the back of the item at the wall: with a depth of 4 the middle
  // is at 2 and the back at 0.
  const copy = planComponentForPlacement(scene, { component }, { x: 0, y: component.size.d / 2 });
  const showOnPlan = isShownOnPlan(component);
  // The copy shows on the plan just if the original does, and names it as its plan item, which is
  // how `standAsOnPlan` finds it.
  return { ...copy, showOnPlan, showOnElevation: true, planComponentId: componentId };
}

/**
 * What stands out in the room, such as a loudspeaker in the middle of the ceiling, stands there in
 * the elevation of a marked wall, too. What stands at the wall is hung onto it as after any edit.
 */
function standAsOnPlan(scene: Scene, component: SceneComponent, elevationId: Id): void {
  const room = new RoomRecords(scene);
  const onPlan = room.entriesOf(component.planComponentId ?? "").find(isOnPlan);
  const ties = room.ties.filter(({ wall }) => wall.id === elevationId);
  if (!onPlan || ties.length === 0) return;
  for (const tie of ties.filter(({ plan }) => plan === onPlan.drawing)) {
    if (isBeforeWall(tie, onPlan.item)) return;
    const { x, y, z } = room.centerOf(onPlan);
    const place = planToElevation(tie.tag, { x, y });
    // x counts from the middle of the marker, so for a width of 240 an item at x 130 is beyond its
    // end at 120. Such an item, or one with a negative y, is not seen by this marker, and the next
    // tie gets its turn.
    if (place.y < 0 || Math.abs(place.x) > tie.tag.width / 2) continue;
    component.placement = { type: "absolute", pos: { ...place, z } };
    showAsBefore(room, onPlan, component);
    link(tie.tag, component.id, onPlan.item.id);
    return;
  }
  // The wall is in another room.
  takeOutComponents(onPlan.drawing, new Set([onPlan.item.id]));
  // The item was taken off the plan, so the link to it must not stay behind; the component now
  // stands on the elevation alone.
  delete component.planComponentId;
}
