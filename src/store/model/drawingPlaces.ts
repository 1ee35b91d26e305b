import { isPhysicalView } from "../../foundations/model/canvas/viewKinds";
import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import {
  allSchematicDevices,
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../foundations/model/editing/schematicRecords";
import type {
  Id,
  PhysicalView,
  Product,
  Scene,
  SceneComponent,
  SchematicDevice,
  ViewKind,
} from "../../foundations/model/scene";
import { deviceRoles } from "../../library/model/deviceRoles";
import { productOfModel } from "../../library/model/knownModels";
import type { LibraryPartItem } from "../../library/model/libraryFile";
import { isSameItem } from "../../library/model/libraryItems";
import { blankRackParts } from "../../library/model/parts/elevationPartTable";
import { deviceProduct, getProduct, userItemOfDevice } from "../../library/model/productLookup";
import { isProductCalled } from "../../library/model/productNames";
import { findBuiltInProduct } from "../../library/model/products";
import {
  type UserLibrary,
  userElevationPart,
  userSchematicProduct,
} from "../../library/model/userLibrary";
import { showsInView } from "../../physical/model/components/componentVisibility";
import { centredModule, moduleOfPart } from "../../physical/model/components/drawingModules";
import { isSameDrawing } from "../../physical/model/components/redrawnModules";
import { elevationOfRack, projectRacks, rackLabel } from "../../physical/model/racks/projectRacks";
import { isSameSize } from "../../physical/model/solver/boxGeometry";
import { resolvePlacements } from "../../physical/model/solver/placements";
import { type Entry, isOnPlan, RoomRecords } from "../../physical/model/walls/roomRecords";
import { componentRefIds } from "../../schematic/model/devices/componentRefIds";
import {
  locateSchematicDevice,
  resolveMasterDevice,
} from "../../schematic/model/devices/deviceLookups";
import { deviceNames } from "./namesInRoom";

/**
 * One piece of equipment stands in several drawings: as a device on schematic pages, as a component
 * on an elevation, which its section shows too, and as another component on a plan.
 */

// ── Finding components in all drawings ───────────────────────────────────────

export function elevationIdOfComponent(scene: Scene, id: Id | undefined | null): Id | null {
  const holdsIt = ({ components }: { components: readonly SceneComponent[] }) =>
    components.some((component) => component.id === id);
  const holders = scene.wallElevations?.filter(holdsIt) ?? [];
  // The active elevation is the one on screen, should two hold the same id.
  const active = holders.find((elevation) => elevation.id === scene.activeWallElevationId);
  return (active ?? holders[0])?.id ?? null;
}

export function planIdOfComponent(scene: Scene, id: Id | undefined | null): Id | null {
  const holdsIt = (component: SceneComponent) => component.id === id;
  return scene.planDocuments?.find((plan) => plan.components.some(holdsIt))?.id ?? null;
}

/** The part of the user's library that a component was made from, or that its device leads to. */
export function componentLibraryPart(
  scene: Scene,
  component: SceneComponent,
  library: UserLibrary,
): LibraryPartItem | undefined {
  const own = ownLibraryPart(component, library);
  if (own) return own;
  const device = findLinkedSchematicDevice(scene, component.id);
  const item = device && userItemOfDevice(device, scene.productOverrides, library);
  const part = userElevationPart(item?.moduleId, library);
  return part && isPartOf(component, part, library) ? part : undefined;
}

/** The part of the user's library that a component was made from */
export function ownLibraryPart(
  component: SceneComponent,
  library: UserLibrary,
): LibraryPartItem | undefined {
  const { moduleId, partId } = component;
  const parts = [moduleId, partId].map((id) => userElevationPart(id, library));
  return parts.find((part) => part && isPartOf(component, part, library));
}

/**
 * A colleague's component may have the id of something else here. The user may have renamed his own, but
 * then it looks as it did.
 */
function isPartOf(component: SceneComponent, part: LibraryPartItem, library: UserLibrary): boolean {
  const { make, model = "", size } = component;
  const names = { name: model, model, ...(make && { make }) };
  const product = userSchematicProduct(part.schematicId, library);
  if ([part, product].some((item) => item && isSameItem(item, names))) return true;
  const { widthIn: w, depthIn: d, heightIn: h } = part;
  return isSameSize(size, { w, d, h }) && hasDrawingOf(component, part);
}

function hasDrawingOf({ modulePieces = [] }: SceneComponent, part: LibraryPartItem): boolean {
  const drawn = centredModule(modulePieces)?.pieces ?? [];
  return isSameDrawing(drawn, moduleOfPart(part)?.modulePieces ?? []);
}

/**
 * Whether the component has come with another drawing than the part of its names has here. It may be
 * another thing of a colleague's, and must not change that part.
 */
export function isDrawnOtherwise(component: SceneComponent, part: LibraryPartItem): boolean {
  return Boolean(component.modulePieces?.length) && !hasDrawingOf(component, part);
}

/**
 * The product that a component shows now. It may have become another model than the part that it was made
 * from, and what a device has put up names no part: then make and model tell.
 */
export function componentProduct(
  scene: Scene,
  component: SceneComponent,
  library: UserLibrary,
): Product | undefined {
  const { productOverrides } = scene;
  const shownId = ownLibraryPart(component, library)?.schematicId;
  // A built-in part has the id of the product that it shows.
  const former =
    (shownId && getProduct(shownId, productOverrides, library)) ||
    findBuiltInProduct(component.partId);
  if (former && isProductCalled(former, component)) return former;
  const called = productOfModel(component, productOverrides, library) ?? former;
  if (called) return called;
  const equal = allSchematicDevices(scene).find((device) => isSameModel(scene, device, component));
  return equal && deviceProduct(equal, productOverrides);
}

export function isSameModel(
  scene: Scene,
  device: SchematicDevice,
  { make = "", model = "" }: Pick<SceneComponent, "make" | "model">,
): boolean {
  const names = deviceNames(scene, device);
  return model !== "" && make === names.make && model === names.model;
}

/** What kind of equipment hangs in a rack; a blank panel is one that stands for none. */
export function rackItemKindLabel(
  scene: Scene,
  item: SceneComponent,
  library: UserLibrary,
): string {
  const device = findLinkedSchematicDevice(scene, item.id);
  if (device?.wallplateId) return "Wall plate";
  const role = device?.role ?? componentProduct(scene, item, library)?.role;
  const isBlank = !device && (!item.partId || blankRackParts.some(({ id }) => id === item.partId));
  return deviceRoles.get(role ?? "")?.label ?? (isBlank ? "Blank panel" : "Equipment");
}

// ── Devices and their components ─────────────────────────────────────────────

/** The schematic's ids by component: views of walls and plans take them from here, and know none of its rules. */
export function shownRefIds(scene: Scene): ReadonlyMap<Id, string> {
  return componentRefIds(scene);
}

interface PageDevice {
  pageId: Id;
  device: SchematicDevice;
}

function allPageDevices(scene: Scene): PageDevice[] {
  return currentSchematicPages(scene).flatMap(({ id, devices }) =>
    devices.map((device) => ({ pageId: id, device })),
  );
}

/** The first device that names the component, or what stands for it elsewhere, as its own. */
export function findLinkedSchematicDevice(
  scene: Scene,
  componentId: Id,
): SchematicDevice | undefined {
  return devicesOfEquipment(scene, componentId)[0]?.device;
}

export function devicesOfEquipment(scene: Scene, componentId: Id): PageDevice[] {
  const records = equipmentRecords(scene, [componentId]);
  const ids = new Set([componentId, ...records.map(({ item }) => item.id)]);
  return allPageDevices(scene).filter(({ device }) =>
    componentIdsOfDevice(device).some((id) => ids.has(id)),
  );
}

/** All that stands for the same equipment as these components, in any drawing, with them */
export function equipmentRecords(scene: Scene, componentIds: readonly Id[]): Entry[] {
  const room = new RoomRecords(scene);
  return componentIds
    .flatMap((id) => room.entriesOf(id))
    .flatMap((entry) => room.everywhere(entry));
}

/** Whether another drawing keeps the equipment when a component is deleted, since nothing ties the two any more */
export function outlivesComponent(scene: Scene, componentId: Id): boolean {
  const room = new RoomRecords(scene);
  const going = room.entriesOf(componentId).flatMap((entry) => room.equipment(entry));
  const goes = new Set(going.map(({ item }) => item));
  return equipmentRecords(scene, [componentId]).some(({ item }) => !goes.has(item));
}

export interface ElevationPlace {
  elevationId: Id;
  componentId: Id;
}

/**
 * What stands on an elevation for these components, put there by the user or by a wall tag. In a
 * corner there may be several: that of the elevation asked for comes first.
 */
export function elevationPlaceOf(
  scene: Scene,
  componentIds: readonly Id[],
  elevationId?: Id | null,
): ElevationPlace | null {
  const records = equipmentRecords(scene, componentIds).filter((entry) => !isOnPlan(entry));
  const found = records.find(({ drawing }) => drawing.id === elevationId) ?? records[0];
  return found ? { elevationId: found.drawing.id, componentId: found.item.id } : null;
}

// ── Places to jump to ────────────────────────────────────────────────────────

export type PlaceKind = "schematic" | PhysicalView;

type DrawingPlace =
  | { place: "schematic"; pageId: Id; deviceId: Id }
  | { place: PhysicalView; pageId: Id; componentId: Id };

export function isPlaceKind(view: ViewKind): view is PlaceKind {
  return view === "schematic" || isPhysicalView(view);
}

/** Where else the item of one drawing is shown, in the order of the buttons that lead there. */
export function devicePlaces(
  scene: Scene,
  current: ViewKind,
  item: { deviceId: Id } | { componentId: Id },
): DrawingPlace[] {
  const found =
    "deviceId" in item
      ? placesOfDevice(scene, item.deviceId)
      : placesOfComponent(scene, item.componentId);
  const { device } = found;
  const onElevation = found.onElevation ?? shownTwin(scene, found.onPlan, "elevation");
  const onPlan =
    found.onPlan ??
    shownTwin(scene, found.onElevation, "plan") ??
    shownTwin(scene, rackOf(scene, onElevation)?.id, "plan") ??
    rackOf(scene, onElevation)?.planComponentId;
  const places: DrawingPlace[] = [];
  if (device) places.push({ place: "schematic", pageId: device.pageId, deviceId: device.id });

  const elevationId = elevationIdOfComponent(scene, onElevation);
  const component = findComponentAnywhere(scene, onElevation);
  if (elevationId && component) {
    const seen = [component, rackOf(scene, component.id) ?? component];
    for (const place of ["elevation", "section"] as const) {
      if (!seen.every((item) => showsInView(item, place))) continue;
      places.push({ place, pageId: elevationId, componentId: component.id });
    }
  }
  const planId = planIdOfComponent(scene, onPlan);
  if (planId && onPlan) places.push({ place: "plan", pageId: planId, componentId: onPlan });
  return places.filter(({ place }) => place !== current);
}

/** Plans show racks without what is in them: there, equipment is where its rack is. */
export function rackOf(scene: Scene, componentId: Id | undefined): SceneComponent | undefined {
  const mount = findComponentAnywhere(scene, componentId)?.rackMount;
  return mount && findComponentAnywhere(scene, mount.rackId);
}

/** What stands for a component in the other drawing: first what a wall tag has put there for it */
function shownTwin(
  scene: Scene,
  componentId: Id | undefined,
  view: "elevation" | "plan",
): Id | undefined {
  const twin = equipmentRecords(scene, componentId ? [componentId] : []).find(
    (entry) => isOnPlan(entry) === (view === "plan") && showsInView(entry.item, view),
  );
  return twin?.item.id;
}

interface FoundPlaces {
  device?: { id: Id; pageId: Id };
  onElevation?: Id;
  onPlan?: Id;
}

function placesOfDevice(scene: Scene, deviceId: Id): FoundPlaces {
  const found = locateSchematicDevice(scene, deviceId);
  if (!found) return {};
  return {
    device: { id: deviceId, pageId: found.docId },
    onElevation: found.device.elevationComponentId,
    // Its place on a plan stands on the first drawing of a device alone.
    onPlan: found.device.planComponentId ?? resolveMasterDevice(scene, deviceId)?.planComponentId,
  };
}

function placesOfComponent(scene: Scene, componentId: Id): FoundPlaces {
  const isOnWall = elevationIdOfComponent(scene, componentId) !== null;
  const component = findComponentAnywhere(scene, componentId);
  const device = findLinkedSchematicDevice(scene, componentId);
  const places = device ? placesOfDevice(scene, device.id) : {};
  return {
    ...places,
    onElevation:
      places.onElevation ??
      (isOnWall ? componentId : elevationPlaceOf(scene, [componentId])?.componentId),
    onPlan: places.onPlan ?? (isOnWall ? component?.planComponentId : componentId),
  };
}

export interface DocumentChoice {
  id: Id;
  label: string;
}

/** The drawings of one kind, to choose from. */
export function documentChoices(scene: Scene, kind: PlaceKind): DocumentChoice[] {
  if (kind === "schematic") {
    return currentSchematicPages(scene).map(({ id, name }) => choice(id, name, "Schematic"));
  }
  if (kind === "plan") {
    return (scene.planDocuments ?? []).map(({ id, name }) => choice(id, name, "Plan"));
  }
  return (scene.wallElevations ?? []).map(({ id, tag, name }) => {
    const parts = [tag, name].flatMap((part) => part?.trim() || []);
    return choice(id, parts.join(" · "), "Elevation");
  });
}

/**
 * What a rack is called among all racks of the project. Those that would read alike also tell their
 * elevation, and their number there from the left: "BGR-2527 (25RU) #2, B · Stage".
 */
export function rackNameInProject(scene: Scene, rack: SceneComponent): string {
  const label = rackLabel(rack);
  const twins = projectRacks(scene).filter((other) => rackLabel(other) === label);
  if (twins.length < 2) return label;
  const elevationId = elevationIdOfComponent(scene, rack.id);
  const beside = twins.filter(({ id }) => elevationIdOfComponent(scene, id) === elevationId);
  const { boxes } = resolvePlacements(elevationOfRack(scene, rack.id) ?? scene);
  const x = ({ id }: SceneComponent) => boxes.get(id)?.center.x ?? 0;
  const order = beside.toSorted((a, b) => x(a) - x(b)).findIndex(({ id }) => id === rack.id);
  const number = beside.length > 1 ? ` #${order + 1}` : "";
  const elevation = documentChoices(scene, "elevation").find(({ id }) => id === elevationId);
  const isElsewhereToo = beside.length < twins.length && elevation;
  return `${label}${number}${isElsewhereToo ? `, ${elevation.label}` : ""}`;
}

/** On a plan, nobody sees what has gone into a rack of an elevation. */
export function placedInRackText(scene: Scene, { labelLines, rackMount }: SceneComponent): string {
  const rack = projectRacks(scene).find(({ id }) => id === rackMount?.rackId);
  return `Placed "${labelLines?.[0] ?? ""}" in ${rack ? rackNameInProject(scene, rack) : "the rack"}.`;
}

function choice(id: Id, name: string | undefined, unnamed: string): DocumentChoice {
  return { id, label: name?.trim() || unnamed };
}
