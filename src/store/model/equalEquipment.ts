import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type { Id, Scene, SceneComponent, SchematicDevice } from "../../foundations/model/scene";
import { currentProductId, findBuiltInProduct } from "../../library/model/products";
import { userElevationPart, userSchematicProduct } from "../../library/services/libraryState";
import { activePlanDocument } from "../../physical/model/plans/planDocuments";
import { twinsOf } from "../../physical/model/walls/linkedTwins";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { devicesOfEquipment, planIdOfComponent } from "./drawingPlaces";

/**
 * Six equal loudspeakers are exchangeable until a drawing tells them apart. What is new in one
 * drawing is therefore the first of its kind in the others that is not in this drawing yet; what
 * is linked stays linked.
 */

/** Links the component to its device, if there is one among these. */
export function linkToEqualDevice(
  scene: Scene,
  component: SceneComponent,
  devices: readonly SchematicDevice[] = allSchematicDevices(scene),
): SchematicDevice | undefined {
  const { id, kind, partId } = component;
  // A built-in part has the id of the product that it shows.
  const productId = userElevationPart(partId)?.schematicId ?? findBuiltInProduct(partId)?.id;
  if (!productId || kind === "rack") return undefined;
  const isOnPlan = planIdOfComponent(scene, id) !== null;
  const free = devices.filter((device) => {
    const elsewhere = device.elevationComponentId ?? device.planComponentId;
    return (
      currentProductId(device.productId) === productId &&
      !isDeviceCopy(device) &&
      !(isOnPlan ? device.planComponentId : device.elevationComponentId) &&
      (!elsewhere || ![elsewhere, id].some((other) => hasTwin(scene, other)))
    );
  });
  // The user may have said already which of them belongs into which rack.
  const fromRack = (rackId?: Id) => free.find((device) => device.assignedRackId === rackId);
  const device = fromRack(component.rackMount?.rackId) ?? fromRack() ?? free[0];
  if (!device) return undefined;
  Object.assign(device, isOnPlan ? { planComponentId: id } : linksToElevation(component));
  syncCopiesOfDevice(scene, device.id);
  return device;
}

type DeviceLinks = Pick<
  SchematicDevice,
  "elevationComponentId" | "planComponentId" | "assignedRackId"
>;

/** What a new device of the product is on the elevation and on the plan that are open. */
export function linksToEqualComponents(scene: Scene, productId: Id): DeviceLinks {
  const onWall = freeEqualComponent(scene, scene.components, productId);
  const onPlan = freeEqualComponent(scene, activePlanDocument(scene)?.components ?? [], productId);
  const isOther = onWall && onPlan && [onWall, onPlan].some(({ id }) => hasTwin(scene, id));
  return {
    ...(onWall && linksToElevation(onWall)),
    ...(onPlan && !isOther && { planComponentId: onPlan.id }),
  };
}

/** What a device knows of its component on an elevation. */
export function linksToElevation({ id, rackMount }: SceneComponent): DeviceLinks {
  return { elevationComponentId: id, ...(rackMount && { assignedRackId: rackMount.rackId }) };
}

/** The first component of the product among these that stands for no device yet. */
export function freeEqualComponent(
  scene: Scene,
  components: readonly SceneComponent[],
  productId: Id,
): SceneComponent | undefined {
  const builtInId = findBuiltInProduct(productId)?.id;
  const shownPartId = userSchematicProduct(productId)?.moduleId ?? builtInId;
  if (!shownPartId) return undefined;
  return components.find(
    ({ id, kind, moduleId, partId }) =>
      (moduleId === shownPartId || partId === shownPartId) &&
      kind !== "rack" &&
      // A panel that the user drew may stand for anything.
      (kind !== "rackItem" || shownPartId === builtInId) &&
      devicesOfEquipment(scene, id).length === 0,
  );
}

/** Whether a wall tag shows the component in another drawing too: it is in both of them then. */
function hasTwin(scene: Scene, componentId: Id): boolean {
  return twinsOf(scene, componentId).length > 0;
}
