import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import { makeId } from "../../foundations/model/editing/ids";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { componentIdsOfDevice } from "../../foundations/model/editing/schematicRecords";
import { nearestRailStart, railSpanSlots } from "../../foundations/model/geometry/railSlots";
import type {
  Id,
  Product,
  Scene,
  SceneComponent,
  SchematicDevice,
  Size,
} from "../../foundations/model/scene";
import { blankRackParts } from "../../library/model/parts/elevationPartTable";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { rackSizeOptionById } from "../../library/model/rackSizes";
import { propagateProductDepth } from "../../library/services/userLibraryEditing";
import { drawnSides } from "../../physical/model/components/drawingModules";
import { lostConduitsMessage } from "../../physical/model/components/lostConduits";
import { defaultMounting } from "../../physical/model/components/mounting";
import { takeOutComponents } from "../../physical/model/components/takeOutComponents";
import { elevationOfRack, projectRacks } from "../../physical/model/racks/projectRacks";
import {
  installRackItem,
  noRackSpaceText,
  rackUnderDrop,
} from "../../physical/model/racks/rackInstalls";
import {
  defaultLabelLines,
  rackItemRailSpan,
  setRackUnits,
} from "../../physical/model/racks/rackItems";
import {
  canPlaceInRack,
  firstFreeRackPlacement,
  type RackPosition,
} from "../../physical/model/racks/rackOccupancy";
import { placeRackItem } from "../../physical/model/racks/rackPlacement";
import { makeRackMount } from "../../physical/model/racks/rackPositions";
import { resizeRackItem } from "../../physical/model/racks/rackResizing";
import { middleInView } from "../../physical/model/render/renderScene";
import { turnedSize } from "../../physical/model/solver/boxGeometry";
import { plateRackProduct } from "../../plates/model/plateRackItems";
import { wallplateById } from "../../plates/model/plateVersions";
import {
  cancelPendingChange,
  commitIfRacksHaveRoom,
  commitScene,
  type GetState,
  refuseLostItem,
  type SetState,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { deleteComponentCascade } from "../../store/model/deleteCascade";
import {
  devicesOfEquipment,
  findLinkedSchematicDevice,
  rackNameInProject,
} from "../../store/model/drawingPlaces";
import { type EditScope, olderDrawingInFront } from "../../store/model/editScope";
import { linksToElevation, panelForDevice } from "../../store/model/equalEquipment";
import {
  editMasterDevice,
  type MasterEdit,
  resolveMasterDevice,
  syncCopiesOfDevice,
} from "../model/devices/deviceLookups";
import {
  deviceDepth,
  deviceRackSize,
  isRackDevice,
  resolveDeviceSize,
} from "../model/devices/deviceRackFacts";
import { isPlateDevice } from "../model/geometry/plateBlock";

/** Devices may be named by any of their drawings: the size and the rack are those of them all. */
export interface DeviceRackActions {
  /** Null takes the device out of its rack, as far as the schematic says; its panel stays. */
  assignSchematicDeviceRack(deviceId: Id, rackId: Id | null): void;
  /**
   * Puts the device into a rack of any elevation, without a position at the first free one. False
   * when it doesn't fit there.
   */
  placeSchematicDeviceInRack(deviceId: Id, rackId: Id, position?: RackPosition): boolean;
  /**
   * Ends the drag of equipment that stands loose on an elevation: before a rack, it is mounted there if all
   * of it fits into racks. Into a full one it doesn't go, and the drag is taken back.
   */
  mountDroppedEquipment(componentIds: readonly Id[]): void;
  /** One of `rackSizeOptions`; with "none" the device leaves its rack. */
  setSchematicDeviceRu(deviceId: Id, optionId: string): void;
  setSchematicDeviceSize(deviceId: Id, size: Partial<Size>): void;
}

export function createDeviceRackActions(
  set: SetState,
  get: GetState<EditorStore>,
): DeviceRackActions {
  const editMaster = <Made>(deviceId: Id, edit: MasterEdit<Made>, scope: EditScope = "front") =>
    commitIfRacksHaveRoom(set, get, scope, (scene) => editMasterDevice(scene, deviceId, edit));

  return {
    assignSchematicDeviceRack(deviceId, rackId) {
      const assign: MasterEdit<unknown> = (master, scene) => {
        if ((master.assignedRackId ?? null) === rackId) return false;
        if (rackId === null) delete master.assignedRackId;
        else if (elevationOfRack(scene, rackId)) master.assignedRackId = rackId;
        else return false;
      };
      if (!refuseLostItem(set, get, deviceId)) editMaster(deviceId, assign, "project");
    },

    placeSchematicDeviceInRack(deviceId, rackId, wanted) {
      if (refuseLostItem(set, get, deviceId)) return false;
      const { scene } = get("project");
      const device = resolveMasterDevice(scene, deviceId);
      const elevation = elevationOfRack(scene, rackId);
      const rack = elevation?.components.find(({ id }) => id === rackId);
      const product = device && rackProductOf(scene, device);
      const room = device && deviceRackSize(device, product);
      if (!device || !elevation || !rack || !room || isRackDevice(scene, device)) return false;

      const panel = panelForDevice(scene, device, rackId);
      const isOwn = panel?.id === device.elevationComponentId;
      const candidate = { ...room, ...(panel && { itemId: panel.id }) };
      const position =
        wanted ??
        (isOwn ? undefined : panel?.rackMount) ??
        firstFreeRackPlacement(elevation, rack, candidate);
      if (!position) return false;
      const railSlot = nearestRailStart(position.railSlot, room.railSpan);
      const place = { ...position, railSlot, ...room };
      if (!canPlaceInRack(elevation, rack, { ...candidate, ...place })) return false;

      const wires = countPowerWires(scene);
      const install: MasterEdit<void> = (master, next) => {
        // It no longer stands where it was drawn on its own.
        for (const id of componentIdsOfDevice(master)) {
          const isPanel = findComponentAnywhere(next, id)?.kind === "rackItem";
          if (!isPanel) deleteComponentCascade(next, id);
        }
        const target = elevationOfRack(next, rackId) ?? next;
        if (panel) master.elevationComponentId = panel.id;
        const item = rackItemFor(next, master, target);
        const { manufacturer: make, model } = deviceNameParts(master, product);
        patchRecord(item, { make: make || undefined, model: model || undefined });
        item.labelLines ??= defaultLabelLines(master.label, product?.displayName, room.ru);
        item.size = { ...item.size, d: deviceDepth(master, product) ?? item.size.d };
        setRackUnits(item, room.ru, room.railSpan);
        item.rackMount = makeRackMount(rackId, place);
        placeRackItem(target, item.id, { targetRackId: rackId });
        master.assignedRackId = rackId;
      };
      editMaster(deviceId, install, "project");
      if (countPowerWires(get("project").scene) < wires) {
        const userMessage =
          "Power wires that led back to the other wall were deleted. Undo brings them back.";
        set({ userMessage });
      }
      return true;
    },

    mountDroppedEquipment(componentIds) {
      const { scene } = get();
      const dropped = componentIds.flatMap((id) => droppedOnRack(scene, id) ?? []);
      const isForRacks = dropped.length > 0 && dropped.length === componentIds.length;
      if (!isForRacks || olderDrawingInFront(scene)) return;
      cancelPendingChange(set, get);
      const isMounted = commitScene(set, get, "front", (next) =>
        dropped.every((equipment) => mountInRack(next, equipment)),
      );
      if (isMounted) get().selectMany(dropped.map(({ item }) => item.id));
      const userMessage = isMounted ? lostConduitsMessage(scene, get().scene) : noRackSpaceText;
      if (userMessage) set({ userMessage });
    },

    setSchematicDeviceRu(deviceId, optionId) {
      const option = rackSizeOptionById(optionId);
      if (!option) return;
      const resize: MasterEdit<string | false | undefined> = (master, scene) => {
        if (isPlateDevice(master) || isRackDevice(scene, master)) return false;
        const elevation = elevationWithRackItem(scene, master);
        const item = elevation?.components.find(isRackItemOf(master));
        const { ruCount, rackWidth } = option;
        if (ruCount === undefined) return takeOutOfRack(scene, master, item);
        Object.assign(master, { ruCount, rackWidth, rackMountable: true });
        if (item && elevation) resizeRackItem(elevation, item, ruCount, railSpanSlots(rackWidth));
      };
      const userMessage = editMaster(deviceId, resize);
      // With an older version of the page, its racks stay as they are.
      if (userMessage && !olderDrawingInFront(get().scene)) set({ userMessage });
    },

    setSchematicDeviceSize(deviceId, size) {
      const { scene } = get();
      const device = resolveMasterDevice(scene, deviceId);
      if (!device || isPlateDevice(device) || isRackDevice(scene, device)) return;
      const product = deviceProduct(device, scene.productOverrides);
      const { w, d, h } = resolveDeviceSize(
        device,
        product,
        findComponentAnywhere(scene, device.elevationComponentId),
      );
      const next = {
        w: isPositive(size.w) ? size.w : w,
        d: size.d === 0 || isPositive(size.d) ? size.d : d,
        h: isPositive(size.h) ? size.h : h,
      };
      if (next.w === w && next.d === d && next.h === h) return;

      editMaster(deviceId, (master, edited) => resizeDevice(edited, master, next));
      if (next.d !== d) propagateProductDepth(device, next.d, scene.productOverrides);
    },
  };
}

/** It no longer goes into racks at all. Gives the sentence that tells the user which one it has left. */
function takeOutOfRack(
  scene: Scene,
  device: SchematicDevice,
  item: SceneComponent | undefined,
): string | undefined {
  const rackId = item?.rackMount?.rackId ?? device.assignedRackId;
  const rack = projectRacks(scene).find(({ id }) => id === rackId);
  const rackName = rack && rackNameInProject(scene, rack);
  delete device.ruCount;
  delete device.rackWidth;
  device.rackMountable = false;
  if (item) deleteComponentCascade(scene, item.id);
  delete device.assignedRackId;
  return rackName && `“${device.label}” is no longer in ${rackName}.`;
}

/** What stands for the device in the room is as large as it. */
function resizeDevice(scene: Scene, device: SchematicDevice, size: Size): void {
  device.sizeIn = size;
  const component =
    findComponentAnywhere(scene, device.elevationComponentId) ??
    findComponentAnywhere(scene, device.planComponentId);
  if (component) resizeComponent(component, size);
}

function isPositive(length: number | undefined): length is number {
  return length !== undefined && Number.isFinite(length) && length > 0;
}

/** A rack panel counts as the product of the plate that it is. */
function rackProductOf(scene: Scene, device: SchematicDevice): Product | undefined {
  if (!isPlateDevice(device)) return deviceProduct(device, scene.productOverrides);
  const plate = wallplateById(scene, device.wallplateId);
  return plate && plateRackProduct(plate);
}

// ── Equipment that stands loose on an elevation ──────────────────────────────

type RackRoom = NonNullable<ReturnType<typeof deviceRackSize>>;

interface DroppedEquipment {
  looseId: Id;
  /** Its front in the rack */
  item: SceneComponent;
  install: NonNullable<ReturnType<typeof rackUnderDrop>>;
}

/** Null where it isn't before a rack, or goes into none. */
function droppedOnRack(scene: Scene, looseId: Id): DroppedEquipment | null {
  const loose = scene.components.find(({ id }) => id === looseId);
  const middle = middleInView(scene, "elevation", looseId);
  const install = middle && rackUnderDrop(scene, { view: "elevation", ...middle });
  const room = loose && rackRoomOfEquipment(scene, loose);
  return install && room ? { looseId, item: panelOfEquipment(loose, room), install } : null;
}

/** False when the rack is full. */
function mountInRack(scene: Scene, { looseId, item, install }: DroppedEquipment): boolean {
  const devices = devicesOfEquipment(scene, looseId).map(({ device }) => device);
  deleteComponentCascade(scene, looseId);
  if (!installRackItem(scene, item, install)) return false;
  for (const device of devices) {
    Object.assign(device, linksToElevation(item));
    syncCopiesOfDevice(scene, device.id);
  }
  return true;
}

/** Null for what goes into no rack. The device knows better than what stands for it. */
function rackRoomOfEquipment(scene: Scene, component: SceneComponent): RackRoom | null {
  const { id, kind, ruCount } = component;
  if (kind !== "generic") return null;
  const device = findLinkedSchematicDevice(scene, id);
  if (device) return deviceRackSize(device, rackProductOf(scene, device));
  return ruCount ? { ru: ruCount, railSpan: rackItemRailSpan(component) } : null;
}

/** Its front in a rack, which shows its name in place of its looks */
function panelOfEquipment(
  { moduleId: _, moduleView: _view, modulePieces: _pieces, ...component }: SceneComponent,
  { ru, railSpan }: RackRoom,
): SceneComponent {
  const item: SceneComponent = {
    ...component,
    id: makeId("rackItem"),
    kind: "rackItem",
    layer: "RACK",
    labelLines: defaultLabelLines(component.label, component.model, ru),
    mounting: defaultMounting("rackItem"),
  };
  setRackUnits(item, ru, railSpan);
  return item;
}

// ── What stands for the device on elevations ─────────────────────────────────

type Elevation = Pick<Scene, "components" | "connections">;

function isRackItemOf({ elevationComponentId }: SchematicDevice) {
  return ({ id, kind }: SceneComponent) => kind === "rackItem" && id === elevationComponentId;
}

/** The root holds the active elevation; the racks of other walls stand on theirs. */
function elevationWithRackItem(scene: Scene, device: SchematicDevice): Elevation | undefined {
  const elevations: Elevation[] = [scene, ...(scene.wallElevations ?? [])];
  return elevations.find(({ components }) => components.some(isRackItemOf(device)));
}

/** The panel of a device, on the elevation of its new rack by now. */
function rackItemFor(
  scene: Scene,
  device: SchematicDevice,
  { components }: Pick<Elevation, "components">,
): SceneComponent {
  const former = elevationWithRackItem(scene, device);
  const item = former?.components.find(isRackItemOf(device)) ?? newRackItem();
  if (former?.components === components) return item;
  if (former) takeOutComponents(former, new Set([item.id]));
  components.push(item);
  device.elevationComponentId = item.id;
  return item;
}

function countPowerWires({ wallElevations = [] }: Scene): number {
  const wires = wallElevations.flatMap(({ connections }) => connections);
  return wires.filter(({ kind }) => kind === "power").length;
}

function newRackItem(): SceneComponent {
  const part = blankRackParts.find(
    ({ id }) => id === "blank-ru",
  ) as (typeof blankRackParts)[number];
  const { id: partId, model, size, defaultLayer } = part;
  return {
    id: makeId("rackItem"),
    kind: "rackItem",
    model,
    partId,
    size: { ...size },
    placement: { type: "absolute", pos: { x: 0, y: size.d / 2, z: size.h / 2 } },
    ...(defaultLayer && { layer: defaultLayer }),
    mounting: defaultMounting("rackItem"),
  };
}

/** Gives the component the size of the device, as far as it can take it. */
function resizeComponent(component: SceneComponent, { w, d, h }: Size): void {
  const { size, placement } = component;
  const isPanel = component.kind === "rackItem";
  const own: readonly (keyof Size)[] = isPanel ? ["w", "h"] : drawnSides(component);
  component.size = component.portrait ? turnedSize({ w, d, h }) : { w, d, h };
  for (const side of own) component.size[side] = size[side];
  if (!isPanel) return;
  // The front of a panel stays level with the rails: it grows backwards.
  const back = (d - size.d) / 2;
  if (placement.type === "absolute") placement.pos.y -= back;
  else placement.offset.y -= back;
}
