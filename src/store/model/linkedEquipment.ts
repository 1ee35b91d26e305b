import { isSameTree } from "../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import type { Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { type ModelSizes, modelSizes } from "../../library/model/knownModels";
import { rackUnitCount } from "../../library/model/parts/rackCatalogue";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import type { UserLibrary } from "../../library/model/userLibrary";
import { type DrawingEdit, roomEdits } from "../../physical/model/agreement/roomEdits";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/agreement/roomRecords";
import { isProductName } from "../../physical/model/components/componentLabel";
import { isAnnotationModule } from "../../physical/model/components/drawingModules";
import { placeAtWall } from "../../physical/model/components/mounting";
import { applyComponentDepthChange } from "../../physical/model/components/moveComponents";
import { placePersonOnFloor } from "../../physical/model/components/personFigures";
import { panelText } from "../../physical/model/racks/rackItems";
import { takeRackModel } from "../../physical/model/racks/rackResizing";
import { hasBodyOfDevice, isSameSize, sizeOfBody } from "../../physical/model/solver/boxGeometry";
import {
  drawingKeys,
  fittingKeys,
  nameKeys,
  visibilityKeys,
} from "../../physical/model/walls/twinCopies";
import { syncPlateNameToRackItems } from "../../plates/model/plateRackItems";
import { isDeviceCopy, isSameDevice } from "../../schematic/model/devices/deviceCopies";
import {
  editDevices,
  manufacturerAndPartPatch,
  sharedName,
} from "../../schematic/model/devices/deviceEdits";
import { refIdsOnPages, showsRefId } from "../../schematic/model/devices/deviceLabels";
import { documentOfDevice, syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import {
  type ComponentEdit,
  type EquipmentNames,
  newModel,
  takeModelName,
  takeModelSize,
  takeNewModel,
  tellModelSize,
} from "./newModels";
import { fitPlateToPanel, renamePlate } from "./plateEdits";

/**
 * One piece of equipment has one name and one size. An edit in one drawing reaches the
 * others wherever they said the same before; what was changed there on purpose stays.
 */

/** After an edit, in whichever drawing. Changes the scene. */
export function followEquipment(scene: Scene, before: Scene, library: UserLibrary): void {
  const renamed = renamedDevices(scene, before);
  const edits = roomEdits(scene, before);
  if (renamed.length + edits.length === 0) return;

  if (edits.some(isReopened)) {
    // The name of a plate is part of no version: a panel that comes back with an older one takes today's.
    for (const plate of scene.wallplates ?? []) syncPlateNameToRackItems(scene, plate);
  }

  const room = new RoomRecords(scene);
  const models = modelSizes(scene.productOverrides, library);
  const told = new Set<SceneComponent>();
  // What hangs on others is placed anew when these become deeper: that isn't the user's doing.
  const placed = new Set(
    edits.flatMap(({ edited }) =>
      edited.flatMap(({ item, before: { placement } }) =>
        isSameTree(item.placement, placement) ? [] : item,
      ),
    ),
  );
  for (const { drawing, edited } of edits) {
    for (const { item, before: former } of edited) {
      if (told.has(item)) continue;
      const edit = { drawing, item, before: former };
      const others = followComponent({ scene, room, models, placed }, edit);
      for (const other of others) told.add(other);
    }
  }
  for (const { device, former, names } of renamed) {
    const entries = componentIdsOfDevice(device).flatMap((id) => room.entriesOf(id));
    const equipment = entries.flatMap((entry) => room.everywhere(entry));
    const items = equipment.map(({ item }) => item);
    adoptNames(
      items.filter((item) => !told.has(item)),
      former,
      names,
    );
    const model = newModel(models, former, names);
    if (!model) continue;
    tellModelSize(scene, device, { ...model, component: items[0] });
    for (const entry of equipment) {
      const { item } = entry;
      const { d: depth } = item.size;
      const isResized = takeModelSize(entry, model);
      if (isResized && !isOnPlan(entry)) applyComponentDepthChange(scene, item, depth);
    }
    syncCopiesOfDevice(scene, device.id);
  }
}

function isReopened({ drawing, before }: DrawingEdit): boolean {
  return drawing.currentVersionId !== before.currentVersionId;
}

// ── From the room ────────────────────────────────────────────────────────────

interface EditedRoom {
  scene: Scene;
  room: RoomRecords;
  models: ModelSizes;
  /** What the edit has put to another place */
  placed: ReadonlySet<SceneComponent>;
}

/** Gives the equipment that was edited, as other drawings have it. */
function followComponent(
  { scene, room, models, placed }: EditedRoom,
  { before, ...edited }: ComponentEdit,
): SceneComponent[] {
  const { item } = edited;
  const { placement } = item;
  takeNewModel(models, { ...edited, before });
  const isMoved = placed.has(item) || item.placement !== placement;
  const changed = <K extends keyof SceneComponent>(keys: readonly K[]) =>
    keys.filter((key) => !isSameTree(item[key], before[key]));
  const drawn = isAnnotationModule(item) ? changed(drawingKeys) : [];
  const news = changed([...nameKeys, ...fittingKeys, ...visibilityKeys, "partId", "ruCount"]);
  if (news.length + drawn.length === 0 && isSameSize(item.size, before.size)) return [];

  const others = room.everywhere(edited).slice(1);
  const depths = new Map(others.map((other) => [other, other.item.size.d]));
  for (const other of others) {
    adoptFields(other.item, item, changed(fittingKeys));
    adoptFields(
      other.item,
      item,
      drawn.filter((key) => isSameTree(other.item[key], before[key])),
    );
    adoptBody(other, { item, before });
  }
  for (const twin of room.thing(edited)) adoptFields(twin.item, item, changed(visibilityKeys));
  const items = others.map((other) => other.item);
  adoptNames([item, ...items], before, item);

  // Only an elevation knows on which side of an item its wall is. On a plan without a wall tag the
  // item stays where it is.
  const hung = [edited, ...others].find((entry) => !isOnPlan(entry));
  const isPlaced = hung === edited && (drawn.length > 0 || isMoved);
  if (hung && !isPlaced && item.kind !== "rack") {
    if (item.mounting !== before.mounting) placeAtWall(hung.item);
    else applyComponentDepthChange(scene, hung.item, depths.get(hung) ?? before.size.d);
  }
  tellDevices({ scene, models }, [item, ...items], { component: item, before });
  return items;
}

function adoptFields(
  component: SceneComponent,
  edited: SceneComponent,
  keys: readonly (keyof SceneComponent)[],
): void {
  patchRecord(component, Object.fromEntries(keys.map((key) => [key, edited[key]])));
}

function adoptBody(
  { drawing, item }: Entry,
  { item: edited, before }: Pick<ComponentEdit, "item" | "before">,
): void {
  if (edited.kind === "rack" && edited.partId !== before.partId) {
    takeRackModel(drawing, item, { ru: rackUnitCount(edited), depth: edited.size.d });
  } else if (isSameBody(item, edited) && isSameSize(item.size, before.size)) {
    item.size = { ...edited.size };
    placePersonOnFloor(item);
  }
}

function isSameBody(
  { kind, modulePieces = [] }: SceneComponent,
  other: Pick<SceneComponent, "modulePieces">,
): boolean {
  const isBody = kind !== "rackItem" && kind !== "annotation";
  return isBody && isSameTree(modulePieces, other.modulePieces ?? []);
}

function adoptNames(
  components: readonly SceneComponent[],
  before: EquipmentNames,
  names: EquipmentNames,
): void {
  for (const component of components) {
    const itself = { ...component };
    for (const key of nameKeys) {
      const former = before[key] ?? "";
      // One that had no name yet agrees with the others that have none.
      if ((names[key] ?? "") === former || (component[key] ?? "") !== former) continue;
      component[key] = names[key];
    }
    const [firstLine, ...lines] = component.labelLines ?? [];
    // The front of a panel shows its name on the first line.
    if (names.label && firstLine === panelText(before.label)) {
      component.labelLines = [panelText(names.label), ...lines];
    }
    takeModelName(component, itself);
  }
}

// ── The schematic ────────────────────────────────────────────────────────────

interface RenamedDevice {
  device: SchematicDevice;
  former: Required<EquipmentNames>;
  names: Required<EquipmentNames>;
}

const deviceNameKeys = ["label", "nameInRoom", "manufacturer", "partNumber", "productId"] as const;

function renamedDevices(scene: Scene, before: Scene): RenamedDevice[] {
  const known = new Map(allSchematicDevices(before).map((device) => [device.id, device]));
  return allSchematicDevices(scene).flatMap((device) => {
    const old = known.get(device.id);
    const isSame = !old || deviceNameKeys.every((key) => device[key] === old[key]);
    if (isSame) return [];
    const [former, names] = [deviceNames(scene, old), deviceNames(scene, device)];
    return nameKeys.some((key) => former[key] !== names[key]) ? { device, former, names } : [];
  });
}

export function deviceNames(scene: Scene, device: SchematicDevice): Required<EquipmentNames> {
  const product = deviceProduct(device, scene.productOverrides);
  const { manufacturer: make, model } = deviceNameParts(device, product);
  return { make, model, label: device.nameInRoom ?? device.label };
}

function tellDevices(
  { scene, models }: Pick<EditedRoom, "scene" | "models">,
  items: readonly SceneComponent[],
  { component, before }: Record<"component" | "before", SceneComponent>,
): void {
  const ids = new Set(items.map(({ id }) => id));
  const isResized = component.kind !== "rackItem" && !isSameSize(component.size, before.size);
  for (const device of allSchematicDevices(scene)) {
    const isSame = componentIdsOfDevice(device).some((id) => ids.has(id));
    if (!isSame || isDeviceCopy(device)) continue;
    const { label } = device;
    nameDevice(scene, device, { component, before });
    takeTypedName(scene, device, { component, before });
    // Where the room called it as the schematic did, it goes by its new name too.
    adoptNames(items, { label }, { label: device.label });
    const model = newModel(models, before, component);
    if (model) tellModelSize(scene, device, { ...model, component: before });
    const { sizeIn } = device;
    const isItsSize = hasBodyOfDevice(component) || (sizeIn && isSameSize(sizeIn, before.size));
    if (isResized && sizeIn && isItsSize) device.sizeIn = sizeOfBody(component);
    if (component.ruCount !== before.ruCount) {
      device.ruCount = component.ruCount;
      if (device.wallplateId) fitPlateToPanel(scene, device.wallplateId, component.ruCount ?? 1);
    }
    syncCopiesOfDevice(scene, device.id);
  }
}

function nameDevice(
  scene: Scene,
  device: SchematicDevice,
  { component, before }: Record<"component" | "before", EquipmentNames>,
): void {
  if (component.make === before.make && component.model === before.model) return;
  if (device.wallplateId) {
    if (component.model) renamePlate(scene, device.wallplateId, component.model);
    return;
  }
  const { make, model } = deviceNames(scene, device);
  const change = {
    ...(make === (before.make ?? "") && { manufacturer: component.make ?? "" }),
    ...(model === (before.model ?? "") && { partNumber: component.model ?? "" }),
  };
  const product = deviceProduct(device, scene.productOverrides);
  editDevices(scene, [device.id], () => manufacturerAndPartPatch(device, product, change));
}

/**
 * What somebody calls equipment in the room is its ID on the schematic, unless another device there has
 * that. It is its label too: from then on both drawings share the name.
 */
function takeTypedName(
  scene: Scene,
  device: SchematicDevice,
  { component, before }: Record<"component" | "before", SceneComponent>,
): void {
  const { make = "", model = "", label } = component;
  const refId = label?.trim();
  // A plate is called as its drawing is.
  if (!refId || label === before.label || device.wallplateId) return;
  const former = deviceNames(scene, device);
  // What was called otherwise before stays so; it may have gone by its model since the name was emptied.
  if (before.label !== former.label && !isProductName(before, before.label ?? "", "")) return;
  const isKnownByLabel = device.partNumber === undefined && make + model === "";
  if (isKnownByLabel) {
    editDevices(scene, [device.id], () => ({ label }));
    return;
  }
  if (sharedName(device) === undefined && isProductName(component, refId, "")) return;
  const page = documentOfDevice(scene, device.id);
  const others = page?.devices.filter((other) => !isSameDevice(other, device)) ?? [];
  const isTaken = showsRefId(currentSchematicPages(scene), { devices: others })(refId);
  // Without a part number of its own, the device would read it off the label.
  const names = { manufacturer: former.make, partNumber: former.model };
  editDevices(scene, [device.id], () => (isTaken ? names : { ...names, refId, label: refId }));
  if (isTaken) device.nameInRoom = label;
}

/** What the user hears when he has typed a name in the room that another device on the schematic has */
export function takenNameText(before: Scene, after: Scene): string | null {
  const former = new Map(allSchematicDevices(before).map((device) => [device.id, device]));
  const device = allSchematicDevices(after).find(({ id, nameInRoom }) => {
    const known = former.get(id);
    return known && nameInRoom !== undefined && nameInRoom !== known.nameInRoom;
  });
  if (!device) return null;
  const refId = refIdsOnPages(currentSchematicPages(after)).get(device.id);
  return `Another device on the schematic is called “${device.nameInRoom}”. There this one is ${refId}.`;
}
