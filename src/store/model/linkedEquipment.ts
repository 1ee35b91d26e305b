import {
  allComponents,
  elevationDrawings,
} from "../../foundations/model/editing/componentDrawings";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { componentIdsOfDevice } from "../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { deviceProduct } from "../../library/model/productLookup";
import { deviceNameParts } from "../../library/model/productNames";
import { placeAtWall } from "../../physical/model/components/mounting";
import { applyComponentDepthChange } from "../../physical/model/components/moveComponents";
import { isSameSize } from "../../physical/model/solver/boxGeometry";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { editDevices, manufacturerAndPartPatch } from "../../schematic/model/devices/deviceEdits";
import {
  resolveMasterDevice,
  syncCopiesOfDevice,
} from "../../schematic/model/devices/deviceLookups";
import { linkedComponentSet } from "./deleteCascade";
import { allPageDevices } from "./drawingPlaces";

/**
 * One piece of equipment has one name and one size. An edit in one drawing reaches the
 * others wherever they said the same before; what was changed there on purpose stays.
 */

type EquipmentNames = Pick<SceneComponent, "make" | "model" | "label">;

const nameKeys = ["make", "model", "label"] as const;
/** How it is put up */
const fittingKeys = ["mounting", "portrait", "hasPower"] as const;

/** After an edit of devices: `before` is the scene without it. */
export function nameComponentsOfDevices(
  scene: Scene,
  before: Scene,
  deviceIds: readonly Id[],
): void {
  for (const deviceId of deviceIds) {
    const device = resolveMasterDevice(scene, deviceId);
    const old = resolveMasterDevice(before, deviceId);
    if (!device || !old) continue;
    const components = componentsOf(scene, componentIdsOfDevice(device));
    adoptNames(components, deviceNames(scene, old), deviceNames(scene, device));
  }
}

interface ComponentEdit {
  component: SceneComponent;
  /** The component without the edit */
  before: SceneComponent;
  /** The edit itself has brought it, and its twins, to where they belong. */
  isPlaced?: boolean;
}

/**
 * What stands for an edited component elsewhere has the same name, size and fitting. Gives the items
 * of elevations that moved, since they still touch their walls; plans take their places from them.
 */
export function followComponentEdit(
  scene: Scene,
  { component, before, isPlaced = false }: ComponentEdit,
): Id[] {
  const isRenamed = nameKeys.some((key) => component[key] !== before[key]);
  const isResized = hasBodyOfDevice(component) && !isSameSize(component.size, before.size);
  const isRefitted = fittingKeys.some((key) => component[key] !== before[key]);
  const hasOtherUnits = component.kind === "rackItem" && component.ruCount !== before.ruCount;
  const isDeeper = component.size.d !== before.size.d;
  if (![isRenamed, isResized, isRefitted, hasOtherUnits, isDeeper].includes(true)) return [];

  const components = componentsOf(scene, [component.id]);
  const depths = new Map(components.map((item) => [item, item.size.d]));
  depths.set(component, before.size.d);
  if (isRenamed) adoptNames(components, before, component);
  if (isResized) adoptSize(components, before, component);
  if (isRefitted) adoptFitting(components, before, component);
  const isRemounted = component.mounting !== before.mounting;
  const moved = isPlaced ? [] : keepAtWalls(scene, depths, isRemounted);

  const ids = new Set(components.map(({ id }) => id));
  for (const { device } of allPageDevices(scene)) {
    const isSame = componentIdsOfDevice(device).some((id) => ids.has(id));
    if (!isSame || isDeviceCopy(device)) continue;
    if (isRenamed) nameDevice(scene, device, { before, component });
    if (isResized && device.sizeIn) device.sizeIn = { ...component.size };
    if (hasOtherUnits) device.ruCount = component.ruCount;
    syncCopiesOfDevice(scene, device.id);
  }
  return moved;
}

/** A panel is as large as its rack units, and a drawn module as its pieces: not as the device. */
export function hasBodyOfDevice({ kind, modulePieces }: SceneComponent): boolean {
  return kind !== "rackItem" && kind !== "annotation" && !modulePieces?.length;
}

function adoptSize(
  components: readonly SceneComponent[],
  before: SceneComponent,
  { size }: SceneComponent,
): void {
  for (const component of components) {
    if (isSameSize(component.size, before.size)) component.size = { ...size };
  }
}

function adoptFitting(
  components: readonly SceneComponent[],
  before: SceneComponent,
  edited: SceneComponent,
): void {
  const changed = fittingKeys.filter((key) => edited[key] !== before[key]);
  const fitting = Object.fromEntries(changed.map((key) => [key, edited[key]]));
  for (const component of components) patchRecord(component, fitting);
}

/**
 * Only an elevation knows on which side of an item its wall is. On a plan without a wall tag the
 * item therefore stays where it is.
 */
function keepAtWalls(
  scene: Scene,
  formerDepths: ReadonlyMap<SceneComponent, number>,
  isRemounted: boolean,
): Id[] {
  const elevations = elevationDrawings(scene);
  return [...formerDepths].flatMap(([item, formerDepth]) => {
    if (!elevations.some(({ components }) => components.includes(item))) return [];
    if (isRemounted) {
      placeAtWall(item);
      return [item.id];
    }
    return applyComponentDepthChange(scene, item, formerDepth)?.id ?? [];
  });
}

function nameDevice(
  scene: Scene,
  device: SchematicDevice,
  { before, component }: Record<"before" | "component", EquipmentNames>,
): void {
  const { make, model } = deviceNames(scene, device);
  if (component.make === before.make && component.model === before.model) return;
  const change = {
    ...(make === (before.make ?? "") && { manufacturer: component.make ?? "" }),
    ...(model === (before.model ?? "") && { partNumber: component.model ?? "" }),
  };
  const product = deviceProduct(device, scene.productOverrides);
  editDevices(scene, [device.id], () => manufacturerAndPartPatch(device, product, change));
}

export function deviceNames(scene: Scene, device: SchematicDevice): Required<EquipmentNames> {
  const product = deviceProduct(device, scene.productOverrides);
  const { manufacturer: make, model } = deviceNameParts(device, product);
  return { make, model, label: device.label };
}

/** The components of these ids with their twins in other drawings. */
function componentsOf(scene: Scene, componentIds: readonly Id[]): SceneComponent[] {
  const ids = new Set(componentIds.flatMap((id) => [...linkedComponentSet(scene, id)]));
  return allComponents(scene).filter(({ id }) => ids.has(id));
}

function adoptNames(
  components: readonly SceneComponent[],
  before: EquipmentNames,
  names: EquipmentNames,
): void {
  for (const component of components) {
    for (const key of nameKeys) {
      const former = before[key] ?? "";
      // One that had no name yet agrees with the others that have none.
      if ((names[key] ?? "") === former || (component[key] ?? "") !== former) continue;
      component[key] = names[key];
    }
    const [firstLine, ...lines] = component.labelLines ?? [];
    // The front of a panel shows its name on the first line.
    if (before.label && names.label && firstLine === before.label) {
      component.labelLines = [names.label, ...lines];
    }
  }
}
