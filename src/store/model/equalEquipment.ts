import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import {
  allSchematicDevices,
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import { boundsBox, growBox, isPointInBox } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  SchematicDevice,
} from "../../foundations/model/scene";
import { userItemOfDevice } from "../../library/model/productLookup";
import type { UserLibrary } from "../../library/model/userLibrary";
import { boxInView, sceneProjection } from "../../physical/model/components/viewAxes";
import { elevationOfRack } from "../../physical/model/racks/projectRacks";
import { panelText } from "../../physical/model/racks/rackItems";
import { emptyBounds, extendByBox } from "../../physical/model/render/viewExtents";
import { resolvePlacements } from "../../physical/model/solver/placements";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import { isDeviceCopy, masterDeviceId } from "../../schematic/model/devices/deviceCopies";
import { refIdsOnPages } from "../../schematic/model/devices/deviceLabels";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import {
  devicesOfEquipment,
  isSameModel,
  ownLibraryPart,
  planIdOfComponent,
} from "./drawingPlaces";

/**
 * What is new in one drawing may be there already in another. The two are tied only where no other can be
 * meant.
 */

type DeviceLinks = Pick<
  SchematicDevice,
  "elevationComponentId" | "planComponentId" | "assignedRackId" | "ruCount"
>;

/**
 * What a device knows of its component on an elevation. A panel may have been given more rack units than
 * its product has.
 */
export function linksToElevation({ id, kind, rackMount, ruCount }: SceneComponent): DeviceLinks {
  return {
    elevationComponentId: id,
    ...(rackMount && { assignedRackId: rackMount.rackId }),
    ...(kind === "rackItem" && ruCount && { ruCount }),
  };
}

/** Changes the scene. */
export function linkDevice(scene: Scene, device: SchematicDevice, component: SceneComponent): void {
  const isOnPlan = planIdOfComponent(scene, component.id) !== null;
  const links = isOnPlan ? { planComponentId: component.id } : linksToElevation(component);
  Object.assign(device, links);
  syncCopiesOfDevice(scene, device.id);
}

// ── Parts of the user's library that are linked to a product ─────────────────

/** A new component is the device of its part's product, if just one of these stands nowhere yet. */
export function linkToDeviceOfPart(
  scene: Scene,
  component: SceneComponent,
  library: UserLibrary,
): void {
  const productId = ownLibraryPart(component, library)?.schematicId;
  if (!productId || isInRacks(component)) return;
  const device = theOnly(
    allSchematicDevices(scene).filter(
      (one) =>
        userItemOfDevice(one, scene.productOverrides, library)?.id === productId &&
        componentIdsOfDevice(one).length === 0 &&
        !isDeviceCopy(one),
    ),
  );
  if (device) linkDevice(scene, device, component);
}

/** The other way round: what a new device is already on the wall that was last in front. */
export function linksToPart(
  scene: Scene,
  device: SchematicDevice,
  library: UserLibrary,
): DeviceLinks {
  const partId = userItemOfDevice(device, scene.productOverrides, library)?.moduleId;
  if (!partId) return {};
  const component = theOnly(
    scene.components.filter(
      (one) =>
        ownLibraryPart(one, library)?.id === partId &&
        !isInRacks(one) &&
        devicesOfEquipment(scene, one.id).length === 0,
    ),
  );
  return component ? linksToElevation(component) : {};
}

function theOnly<T>([one, ...others]: readonly T[]): T | undefined {
  return others.length === 0 ? one : undefined;
}

function isInRacks({ kind }: SceneComponent): boolean {
  return kind === "rack" || kind === "rackItem";
}

// ── In a drawing that the user has named ─────────────────────────────────────

/**
 * What the device is there already: what has its ID as a label, else the only one of its make and model. What has the
 * ID of another device is that one.
 */
export function unclaimedComponent(
  scene: Scene,
  components: readonly SceneComponent[],
  device: SchematicDevice,
): SceneComponent | undefined {
  const refIds = refIdsOnPages(currentSchematicPages(scene));
  const equal = components.filter((component) => canBe(scene, device, component));
  const called = equal.filter((component) => isCalled(component, refIds.get(device.id)));
  return theOnly(called.length > 0 ? called : equal.filter((one) => !hasIdOfDevice(one, refIds)));
}

/** What the component is there already, in the same way */
export function unclaimedDevice(
  scene: Scene,
  devices: readonly SchematicDevice[],
  component: SceneComponent,
): SchematicDevice | undefined {
  const refIds = refIdsOnPages(currentSchematicPages(scene));
  const equal = devices.filter((device) => canBe(scene, device, component));
  return theOnly(
    hasIdOfDevice(component, refIds)
      ? equal.filter(({ id }) => isCalled(component, refIds.get(id)))
      : equal,
  );
}

/** A small symbol on a large plan is missed by as much. Inches */
const REACH = 12;

/** What the device is already on a plan, at the place that the user points at. */
export function unclaimedComponentAt(
  scene: Scene,
  plan: PlanDocument,
  { device, point }: { device: SchematicDevice; point: Point },
): SceneComponent | undefined {
  const { boxes } = resolvePlacements(plan);
  const isPointedAt = ({ id, rotationDeg }: SceneComponent) => {
    const box = boxes.get(id);
    if (!box) return false;
    const outline = emptyBounds();
    extendByBox(outline, boxInView(box, sceneProjection(scene, "plan")), rotationDeg);
    return isPointInBox({ u: point.x, v: point.y }, growBox(boundsBox(outline), REACH));
  };
  return unclaimedComponent(scene, plan.components.filter(isPointedAt), device);
}

/** The panel that stands for the device, or will do so in this rack. */
export function panelForDevice(
  scene: Scene,
  device: SchematicDevice,
  rackId: Id,
): SceneComponent | undefined {
  const own = findComponentAnywhere(scene, device.elevationComponentId);
  if (own) return own.kind === "rackItem" ? own : undefined;
  const panels = elevationOfRack(scene, rackId)?.components.filter(
    ({ rackMount }) => rackMount?.rackId === rackId,
  );
  return unclaimedComponent(scene, panels ?? [], device);
}

function canBe(scene: Scene, device: SchematicDevice, component: SceneComponent): boolean {
  return (
    component.kind !== "rack" &&
    !isDeviceCopy(device) &&
    isSameModel(scene, device, component) &&
    isFreeFor(scene, device, component.id)
  );
}

function hasIdOfDevice(component: SceneComponent, refIds: ReadonlyMap<Id, string>): boolean {
  return [...refIds.values()].some((refId) => isCalled(component, refId));
}

/** The front of a panel shows its name on the first line. */
function isCalled({ kind, label, labelLines }: SceneComponent, refId: string | undefined): boolean {
  return kind === "rackItem" ? labelLines?.[0] === panelText(refId) : label === refId;
}

/** Whether the item is that of no other device, and the device has no other one in such a drawing. */
export function isFreeFor(scene: Scene, device: SchematicDevice, itemId: Id): boolean {
  const isOther = devicesOfEquipment(scene, itemId).some(
    (owner) => masterDeviceId(owner.device) !== device.id,
  );
  if (isOther) return false;
  const room = new RoomRecords(scene);
  const recordsOf = (id: Id) => room.entriesOf(id).flatMap((entry) => room.everywhere(entry));
  const [own, returned] = [componentIdsOfDevice(device).flatMap(recordsOf), recordsOf(itemId)];
  const isSame = (a: Entry) => returned.some((b) => a.item === b.item);
  const isSameKind = (a: Entry) => returned.some((b) => isOnPlan(a) === isOnPlan(b));
  return own.some(isSame) || !own.some(isSameKind);
}
