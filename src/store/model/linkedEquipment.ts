/*
 * Compares a scene with its state before an edit and hands the change on to the same equipment
 * elsewhere, changing the scene in place. Components edited in the room are followed first: what
 * changed goes to the same equipment in other drawings, then to the devices of the schematic.
 * Devices renamed on the schematic come second and pass names and model sizes back to the room.
 * For names and ordinary bodies the former value decides: what still equals it is replaced, what
 * differs was set apart and stays.
 */
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
} from "../../foundations/model/editing/schematicRecords";
import type { Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { type ModelSizes, modelSizes } from "../../library/model/knownModels";
import { rackUnitCount } from "../../library/model/parts/rackCatalogue";
import type { UserLibrary } from "../../library/model/userLibrary";
import { type DrawingEdit, roomEdits } from "../../physical/model/agreement/roomEdits";
import { isAnnotationModule } from "../../physical/model/components/drawingModules";
import { placeAtWall } from "../../physical/model/components/mounting";
import { applyComponentDepthChange } from "../../physical/model/components/moveComponents";
import { placePersonOnFloor } from "../../physical/model/components/personFigures";
import { panelText } from "../../physical/model/racks/rackItems";
import { takeRackModel } from "../../physical/model/racks/rackResizing";
import { hasBodyOfDevice, isSameSize, sizeOfBody } from "../../physical/model/solver/boxGeometry";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import {
  drawingKeys,
  fittingKeys,
  nameKeys,
  visibilityKeys,
} from "../../physical/model/walls/twinCopies";
import { syncPlateNameToRackItems } from "../../plates/model/plateRackItems";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { deviceNames, takeMakeAndModel } from "./namesInRoom";
import {
  type ComponentEdit,
  type EquipmentNames,
  newModel,
  takeModelName,
  takeModelSize,
  takeNewModel,
  tellModelSize,
  tellPanelRoom,
} from "./newModels";
import { fitPlateToPanel } from "./plateEdits";

/**
 * One piece of equipment has one name and one size. An edit in one drawing reaches the
 * others wherever they said the same before; what was changed there on purpose stays.
 */

/** After an edit, in whichever drawing. Changes the scene. */
export function followEquipment(scene: Scene, before: Scene, library: UserLibrary): void {
  // Collected before anything is changed: following the room renames devices too, and those would
  // otherwise look like renames made on the schematic.
  const renamed = renamedDevices(scene, before);
  const edits = roomEdits(scene, before);
  if (renamed.length + edits.length === 0) return;

  if (edits.some(isReopened)) {
    // The name of a plate is part of no version: a panel that comes back with an older one takes today's.
    for (const plate of scene.wallplates ?? []) syncPlateNameToRackItems(scene, plate);
  }

  const room = new RoomRecords(scene);
  const models = modelSizes(scene.productOverrides, library);
  // Components that already took over another's edit. Their own change is then skipped, so of two
  // edits to the same equipment the earlier in the list wins, and a rename from the schematic
  // leaves their names alone.
  const told = new Set<SceneComponent>();
  const changes = edits.flatMap(({ drawing, edited }) =>
    edited.map(({ item, before: former }) => {
      // Asked first: what hangs on others moves when these become deeper, which isn't the user's doing.
      const isMoved = !isSameTree(item.placement, former.placement);
      return { drawing, item, before: former, isMoved };
    }),
  );
  for (const change of changes) {
    if (told.has(change.item)) continue;
    const others = followComponent({ scene, room, models }, change);
    for (const other of others) told.add(other);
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
    // Has to come before the loop: the first item stands for the device as it was, and its size is
    // about to be replaced.
    tellModelSize(scene, device, { ...model, component: items[0] });
    for (const entry of equipment) {
      const { item } = entry;
      // The depth is kept from before the resize, since moving the item to suit its wall needs the
      // old one.
      const { d: depth } = item.size;
      const isResized = takeModelSize(entry, model);
      if (isResized && !isOnPlan(entry)) applyComponentDepthChange(scene, item, depth);
      tellPanelRoom(device, item);
    }
    syncCopiesOfDevice(scene, device.id);
  }
}

/**
 * A drawing whose current version differs from before shows another version's content.
 */
function isReopened({ drawing, before }: DrawingEdit): boolean {
  return drawing.currentVersionId !== before.currentVersionId;
}

// ── From the room ────────────────────────────────────────────────────────────

interface EditedRoom {
  scene: Scene;
  room: RoomRecords;
  models: ModelSizes;
}

/** Gives the equipment that was edited, as other drawings have it. */
function followComponent(
  { scene, room, models }: EditedRoom,
  { before, isMoved, ...edited }: ComponentEdit & { isMoved: boolean },
): SceneComponent[] {
  // The placement object is remembered because taking the new model may replace it; the comparison
  // below is by identity, so a replaced one counts as placed anew.
  const { item } = edited;
  const { placement } = item;
  takeNewModel(models, { ...edited, before });
  const isPlacedAnew = isMoved || item.placement !== placement;
  const changed = <K extends keyof SceneComponent>(keys: readonly K[]) =>
    keys.filter((key) => !isSameTree(item[key], before[key]));
  const drawn = isAnnotationModule(item) ? changed(drawingKeys) : [];
  const news = changed([...nameKeys, ...fittingKeys, ...visibilityKeys, "partId", "ruCount"]);
  // A mere move ends here: position belongs to one drawing and isn't handed on.
  if (news.length + drawn.length === 0 && isSameSize(item.size, before.size)) return [];

  // The first entry is the edited component itself.
  const others = room.everywhere(edited).slice(1);
  // Former depths, noted before the loop gives the others their new size.
  const depths = new Map(others.map((other) => [other, other.item.size.d]));
  for (const other of others) {
    // Fittings are handed on whatever the other had, while drawn parts go only to those that still
    // matched the former state.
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
  // The edited item is passed along for the first line of its front; its names already differ from
  // the former ones and stay.
  adoptNames([item, ...items], before, item);

  // Only an elevation knows on which side of an item its wall is. On a plan without a wall tag the
  // item stays where it is.
  const hung = [edited, ...others].find((entry) => !isOnPlan(entry));
  // An elevation item that the user has just moved or redrawn stays exactly there. Otherwise one
  // entry off the plan, the edited one if possible, is fitted to its wall.
  const isPlaced = hung === edited && (drawn.length > 0 || isPlacedAnew);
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
  // A rack of another model hands on its units and depth without asking whether the sizes agreed
  // before.
  if (edited.kind === "rack" && edited.partId !== before.partId) {
    takeRackModel(drawing, item, { ru: rackUnitCount(edited), depth: edited.size.d });
  } else if (isSameBody(item, edited) && isSameSize(item.size, before.size)) {
    // With a depth edited from 5 to 8, a twin still 5 deep becomes 8, while one set to 6 fails the
    // test above and stays. The size is copied so that two components never share one object.
    item.size = { ...edited.size };
    placePersonOnFloor(item);
  }
}

function isSameBody(
  { kind, modulePieces = [] }: SceneComponent,
  other: Pick<SceneComponent, "modulePieces">,
): boolean {
  // Panels and annotations don't take over a size this way. Missing pieces count as an empty list.
  const isBody = kind !== "rackItem" && kind !== "annotation";
  return isBody && isSameTree(modulePieces, other.modulePieces ?? []);
}

function adoptNames(
  components: readonly SceneComponent[],
  before: EquipmentNames,
  names: EquipmentNames,
): void {
  for (const component of components) {
    // A shallow copy will do, as label lines are replaced below and not changed in place. It
    // serves as the former state for the model name.
    const itself = { ...component };
    for (const key of nameKeys) {
      // Each key is judged alone, with missing and empty alike. If the make goes from A to B, a
      // component with make A takes B and one with C keeps it, whatever their labels.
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

const deviceNameKeys = ["label", "manufacturer", "partNumber", "productId"] as const;

function renamedDevices(scene: Scene, before: Scene): RenamedDevice[] {
  const known = new Map(allSchematicDevices(before).map((device) => [device.id, device]));
  return allSchematicDevices(scene).flatMap((device) => {
    const old = known.get(device.id);
    // A device that wasn't there before is new, not renamed.
    const isSame = !old || deviceNameKeys.every((key) => device[key] === old[key]);
    if (isSame) return [];
    // Both are looked up with today's product overrides, so a changed override alone is no rename.
    const [former, names] = [deviceNames(scene, old), deviceNames(scene, device)];
    return nameKeys.some((key) => former[key] !== names[key]) ? { device, former, names } : [];
  });
}

function tellDevices(
  { scene, models }: Pick<EditedRoom, "scene" | "models">,
  items: readonly SceneComponent[],
  { component, before }: Record<"component" | "before", SceneComponent>,
): void {
  const ids = new Set(items.map(({ id }) => id));
  // A panel's size says nothing about the size of its device; its rack units are told separately.
  const isResized = component.kind !== "rackItem" && !isSameSize(component.size, before.size);
  for (const device of allSchematicDevices(scene)) {
    const isSame = componentIdsOfDevice(device).some((id) => ids.has(id));
    // Copies are passed over here and brought into line from their device at the end.
    if (!isSame || isDeviceCopy(device)) continue;
    // Read before make and model are taken over, which may change the label. Below, make and model
    // are missing on both sides, so the label alone spreads.
    const { label } = device;
    takeMakeAndModel(scene, device, { component, before });
    // Where the room called it as the schematic did, it goes by its new name too.
    adoptNames(items, { label }, { label: device.label });
    const model = newModel(models, before, component);
    if (model) {
      // The former component is passed, since the device's old depth and size may have to be read
      // from it.
      tellModelSize(scene, device, { ...model, component: before });
      // Comes second, so that the room the panel really found in its rack overrides that of the
      // model.
      tellPanelRoom(device, component);
    }
    // Read after the model was told, which may have just set it. A device without a size of its
    // own gets none here.
    const { sizeIn } = device;
    const isItsSize = hasBodyOfDevice(component) || (sizeIn && isSameSize(sizeIn, before.size));
    if (isResized && sizeIn && isItsSize) device.sizeIn = sizeOfBody(component);
    if (component.ruCount !== before.ruCount) {
      device.ruCount = component.ruCount;
      // A panel without a unit count is taken as one unit high.
      if (device.wallplateId) fitPlateToPanel(scene, device.wallplateId, component.ruCount ?? 1);
    }
    // Last, when names, size and units of the device are settled.
    syncCopiesOfDevice(scene, device.id);
  }
}
