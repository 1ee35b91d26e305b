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
  WallElevation,
} from "../../foundations/model/scene";
import { deviceProduct, getProduct } from "../../library/model/productLookup";
import { productManufacturer, productModel } from "../../library/model/productNames";
import { isBuiltInProductId } from "../../library/model/products";
import type { UserLibrary } from "../../library/model/userLibrary";
import { boxInView, sceneProjection } from "../../physical/model/components/viewAxes";
import { elevationOfRack } from "../../physical/model/racks/projectRacks";
import { panelText, setRackUnits } from "../../physical/model/racks/rackItems";
import { emptyBounds, extendByBox } from "../../physical/model/render/viewExtents";
import { resolvePlacements } from "../../physical/model/solver/placements";
import { twinsOf } from "../../physical/model/walls/linkedTwins";
import { isDeviceCopy } from "../../schematic/model/devices/deviceCopies";
import { documentOfDevice, syncCopiesOfDevice } from "../../schematic/model/devices/deviceLookups";
import { deviceDepth, deviceRackSize } from "../../schematic/model/devices/deviceRackFacts";
import {
  devicesOfEquipment,
  isSameModel,
  ownLibraryPart,
  planIdOfComponent,
} from "./drawingPlaces";

/**
 * What is new in one drawing may be there already in another. It is only where no doubt is left: just
 * one such thing is free, and it belongs to no other room.
 */

interface EqualDeviceWishes {
  library: UserLibrary;
  /** A page that the user has named: there, any equal one will do. */
  onPage?: readonly SchematicDevice[];
}

/** Links the component to its device. */
export function linkToEqualDevice(
  scene: Scene,
  component: SceneComponent,
  wishes: EqualDeviceWishes,
): SchematicDevice | undefined {
  const { id, rackMount } = component;
  const device = equalDevice(scene, component, { ...wishes, rackId: rackMount?.rackId });
  if (!device) return undefined;
  const isOnPlan = planIdOfComponent(scene, id) !== null;
  Object.assign(device, isOnPlan ? { planComponentId: id } : linksToElevation(component));
  syncCopiesOfDevice(scene, device.id);
  return device;
}

/** A panel that is new to the rack is as large as its device, if that stands on a schematic already. */
export function sizeAsEqualDevice(
  scene: Scene,
  panel: SceneComponent,
  wishes: { library: UserLibrary; rackId: Id },
): void {
  const device = equalDevice(scene, panel, wishes);
  const product = device && deviceProduct(device, scene.productOverrides);
  const room = device && deviceRackSize(device, product);
  if (!room) return;
  panel.size = { ...panel.size, d: deviceDepth(device, product) ?? panel.size.d };
  setRackUnits(panel, room.ru, room.railSpan);
}

function equalDevice(
  scene: Scene,
  component: SceneComponent,
  { library, onPage, rackId }: EqualDeviceWishes & { rackId: Id | undefined },
): SchematicDevice | undefined {
  const { id, kind } = component;
  const drawing = drawingOf(scene, rackId ?? id);
  if (kind === "rack" || !drawing) return undefined;
  const isOnPlan = planIdOfComponent(scene, id) !== null;
  const free = (onPage ?? allSchematicDevices(scene)).filter((device) => {
    const elsewhere = device.elevationComponentId ?? device.planComponentId;
    return (
      isOfModel(scene, device, { component, library }) &&
      !isDeviceCopy(device) &&
      !(isOnPlan ? device.planComponentId : device.elevationComponentId) &&
      (!elsewhere || ![elsewhere, id].some((other) => hasTwin(scene, other))) &&
      (onPage !== undefined || isSameRoom(scene, drawing, documentOfDevice(scene, device.id)?.id))
    );
  });
  // The user may have said already which of them belongs into which rack.
  const inRack = (assigned?: Id) => free.filter((device) => device.assignedRackId === assigned);
  const wanted = [inRack(rackId), inRack()].find((some) => some.length > 0);
  const [device, ...others] = wanted ?? free;
  return others.length === 0 || onPage ? device : undefined;
}

/** By what both are called now, whatever they were made from */
function isOfModel(
  scene: Scene,
  device: SchematicDevice,
  { component, library }: { component: SceneComponent; library: UserLibrary },
): boolean {
  if (isSameModel(scene, device, component)) return true;
  // The product of a part may have other names than the part.
  const part = ownLibraryPart(component, library);
  const isPart = part?.make === component.make && (part?.model || part?.name) === component.model;
  const product = getProduct(part?.schematicId ?? "", scene.productOverrides, library);
  if (!isPart || !product) return false;
  const names = { make: productManufacturer(product), model: productModel(product) };
  return isSameModel(scene, device, names);
}

type DeviceLinks = Pick<
  SchematicDevice,
  "elevationComponentId" | "planComponentId" | "assignedRackId" | "ruCount"
>;

/** What a new device is on walls and plans already, on the page that is open. */
export function linksToEqualComponents(
  scene: Scene,
  device: SchematicDevice,
  library: UserLibrary,
): DeviceLinks {
  const isBuiltIn = isBuiltInProductId(device.productId);
  const isFree = (component: SceneComponent) =>
    component.kind !== "rack" &&
    // A panel that the user drew may stand for anything.
    (component.kind !== "rackItem" || isBuiltIn) &&
    isOfModel(scene, device, { component, library }) &&
    devicesOfEquipment(scene, component.id).length === 0;
  const free = (drawings: readonly Drawing[]) =>
    drawings
      .filter((drawing) => isSameRoom(scene, drawing, scene.schematic?.id))
      .flatMap(({ components }) => components.filter(isFree));
  const onWalls = free(scene.wallElevations ?? []);
  const onPlans = free(scene.planDocuments ?? []);
  const [onWall] = onWalls;
  const [onPlan] = onPlans;
  const isOther = onWall && onPlan && [onWall, onPlan].some(({ id }) => hasTwin(scene, id));
  return {
    ...(onWall && onWalls.length === 1 && linksToElevation(onWall)),
    ...(onPlan && onPlans.length === 1 && !isOther && { planComponentId: onPlan.id }),
  };
}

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

/** Devices whose panels have come into a rack belong there from now on. */
export function assignToRacksOfPanels(scene: Scene, panelIds: readonly Id[]): void {
  for (const id of panelIds) {
    const panel = findComponentAnywhere(scene, id);
    if (!panel?.rackMount) continue;
    for (const { device } of devicesOfEquipment(scene, id)) {
      device.assignedRackId = panel.rackMount.rackId;
    }
  }
}

/**
 * What the device is already on a wall or in a rack that the user has named: of its make and model,
 * and of no other device yet. One of its name comes first, then the order, which copies of a room keep.
 */
export function unclaimedComponent(
  scene: Scene,
  components: readonly SceneComponent[],
  device: SchematicDevice,
): SceneComponent | undefined {
  const free = components.filter(
    (component) =>
      component.kind !== "rack" &&
      isSameModel(scene, device, component) &&
      devicesOfEquipment(scene, component.id).length === 0,
  );
  return free.find((component) => isCalledAlike(scene, device, component)) ?? free[0];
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

/** The panel that stands for the device, or will do so in this rack: one that nobody has claimed yet. */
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

function isCalledAlike(scene: Scene, device: SchematicDevice, component: SceneComponent): boolean {
  const { kind, label = "", labelLines = [] } = component;
  // The front of a panel shows its name on the first line.
  const isLabelled =
    kind === "rackItem" ? labelLines[0] === panelText(device.label) : label === device.label;
  return isLabelled && isSameModel(scene, device, component);
}

/** Whether a wall tag shows the component in another drawing too: it is in both of them then. */
function hasTwin(scene: Scene, componentId: Id): boolean {
  return twinsOf(scene, componentId).length > 0;
}

// ── Rooms ────────────────────────────────────────────────────────────────────

type Drawing = WallElevation | PlanDocument;

function drawingOf({ wallElevations = [], planDocuments = [] }: Scene, componentId: Id) {
  const drawings: readonly Drawing[] = [...wallElevations, ...planDocuments];
  return drawings.find(({ components }) => components.some(({ id }) => id === componentId));
}

/**
 * Whether equipment of the page may stand in the drawing. Nobody says which room a drawing shows: it is
 * that of the pages whose equipment stands there, else on the other walls and plans that are marked
 * together with it.
 */
function isSameRoom(scene: Scene, drawing: Drawing, pageId: Id | undefined): boolean {
  const here = pagesStandingIn(scene, [drawing]);
  if (here.size > 0) return here.has(pageId);
  const { wallElevations = [], planDocuments = [] } = scene;
  const marks = (plan: PlanDocument) => [
    plan.id,
    ...plan.wallTags.map((tag) => tag.wallElevationId),
  ];
  const marked = new Set(
    planDocuments.map(marks).flatMap((ids) => (ids.includes(drawing.id) ? ids : [])),
  );
  const room = pagesStandingIn(
    scene,
    [...wallElevations, ...planDocuments].filter(({ id }) => marked.has(id)),
  );
  const all = pagesStandingIn(scene, [...wallElevations, ...planDocuments]);
  return all.has(pageId) ? room.size === 1 && room.has(pageId) : room.size === 0;
}

function pagesStandingIn(scene: Scene, drawings: readonly Drawing[]): ReadonlySet<Id | undefined> {
  const ids = new Set(drawings.flatMap(({ components }) => components.map(({ id }) => id)));
  const isThere = (device: SchematicDevice) =>
    componentIdsOfDevice(device).some((id) => ids.has(id));
  const pages = currentSchematicPages(scene).filter(({ devices }) => devices.some(isThere));
  return new Set(pages.map(({ id }) => id));
}
