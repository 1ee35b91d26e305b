import { findComponentAnywhere } from "../../foundations/model/editing/componentDrawings";
import { makeId } from "../../foundations/model/editing/ids";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import type {
  ComponentKind,
  Id,
  PlanDocument,
  Point,
  Product,
  Scene,
  SceneComponent,
  SchematicDevice,
  Size,
  Vec3,
} from "../../foundations/model/scene";
import { productInstancePorts } from "../../library/model/deviceProducts";
import { deviceRoles, normalizeRole } from "../../library/model/deviceRoles";
import { deviceProduct, userItemOfDevice } from "../../library/model/productLookup";
import {
  joinManufacturerAndPart,
  productManufacturer,
  productModel,
} from "../../library/model/productNames";
import { blankProductId } from "../../library/model/products";
import { takeProduct } from "../../library/model/projectProducts";
import { deviceRackFieldsFromProduct } from "../../library/model/rackSizes";
import { type UserLibrary, userElevationPart } from "../../library/model/userLibrary";
import { moveItems } from "../../physical/model/agreement/wallChanges";
import { isProductName } from "../../physical/model/components/componentLabel";
import { isAnnotationModule, moduleOfPart } from "../../physical/model/components/drawingModules";
import { heightAtCeiling } from "../../physical/model/components/mounting";
import { placePersonOnFloor } from "../../physical/model/components/personFigures";
import { endsOn, takeOutComponents } from "../../physical/model/components/takeOutComponents";
import { subtractVec3 } from "../../physical/model/solver/boxGeometry";
import { resolvePlacements } from "../../physical/model/solver/placements";
import { hangsOnWalls } from "../../physical/model/walls/hangingPlaces";
import {
  drawingsOf,
  type Entry,
  isOnPlan,
  RoomRecords,
  type Tie,
} from "../../physical/model/walls/roomRecords";
import { isPlanCopy } from "../../physical/model/walls/twinCopies";
import { createWallElevation } from "../../physical/model/walls/wallElevations";
import { isBeforeWall, nearestWall } from "../../physical/model/walls/wallOwners";
import { planToElevation } from "../../physical/model/wallTags/wallTagGeometry";
import { ceilingAbove } from "../../physical/model/wallTags/wallTags";
import { resolveDeviceSize } from "../../schematic/model/devices/deviceRackFacts";
import { gridSnap } from "../../schematic/model/geometry/schematicGrid";
import { componentProduct, elevationIdOfComponent, ownLibraryPart } from "./drawingPlaces";
import { linksToElevation } from "./equalEquipment";
import { deviceNames } from "./namesInRoom";

/** Makes, for an item of one drawing, what stands for it in another. */

// ── From the schematic to the room ───────────────────────────────────────────

const layers: Readonly<Record<string, string>> = { display: "DISPLAY", touchPanel: "TOUCH" };

/** A component for a device, on the wall or on the floor. */
export function elevationComponentForDevice(scene: Scene, device: SchematicDevice): SceneComponent {
  const product = deviceProduct(device, scene.productOverrides);
  const kind = deviceRoles.get(device.role)?.elevationKind ?? "generic";
  const size = resolveDeviceSize(device, product);
  const place = defaultPlace(kind, size);
  const { make, model, label } = deviceNames(scene, device);
  const plainId = `elev-${device.id}`;
  // An item may be out of sight, in another version that comes up again.
  const contents = drawingsOf(scene).flatMap((drawing) => [drawing, ...drawing.versions]);
  const isTaken = contents.some(({ components }) => components.some(({ id }) => id === plainId));
  const freeId = isTaken ? makeId(plainId) : plainId;
  return {
    id: device.elevationComponentId ?? freeId,
    kind,
    label,
    ...(make && { make, model }),
    layer: layers[kind] ?? "AV",
    size,
    placement: {
      type: "absolute",
      pos: { ...place, z: heightAtCeiling(scene, product, size) ?? place.z },
    },
  };
}

/** Screens hang at eye level, clear of the wall; all else stands on the floor against it. */
function defaultPlace(kind: SceneComponent["kind"], { d, h }: Size): Vec3 {
  const hangs = kind === "display" || kind === "touchPanel";
  return hangs ? { x: 0, y: d / 2 + 0.5, z: 60 + h / 2 } : { x: 0, y: d / 2, z: h / 2 + 2 };
}

/** The component takes the looks of the drawing module that its product names, if there is one. */
export function applyProductModule(
  { productOverrides }: Scene,
  { component, device }: { component: SceneComponent; device: SchematicDevice },
  library: UserLibrary,
): void {
  const item = userItemOfDevice(device, productOverrides, library);
  const drawing = moduleOfPart(userElevationPart(item?.moduleId, library));
  if (!drawing) return;
  const pos = defaultPlace(component.kind, drawing.size);
  Object.assign(component, drawing, { placement: { type: "absolute", pos } });
}

/** What stands on a plan for a component of an elevation, or else for a device. */
export function planComponentForPlacement(
  scene: Scene,
  { component, device }: { component?: SceneComponent; device?: SchematicDevice },
  { x, y }: Point,
): SceneComponent {
  if (component) {
    const copy = copyRecords(component);
    delete copy.planComponentId;
    delete copy.sideways;
    // The plan has neither the rack nor what the component hangs on.
    delete copy.rackMount;
    const { placement, size } = component;
    const z = placement.type === "absolute" ? placement.pos.z : size.h / 2;
    return {
      ...copy,
      id: makeId("cmp"),
      placement: { type: "absolute", pos: { x, y, z } },
      showOnPlan: true,
    };
  }
  if (device) {
    const room = { ...scene, ceiling: ceilingAbove(scene, { x, y }) };
    const made = elevationComponentForDevice(room, device);
    const z = made.placement.type === "absolute" ? made.placement.pos.z : made.size.h / 2;
    const id = device.elevationComponentId ? makeId("cmp") : made.id;
    return { ...made, id, placement: { type: "absolute", pos: { x, y, z } } };
  }
  return {
    id: makeId("cmp"),
    kind: "generic",
    size: { w: 12, h: 12, d: 4 },
    placement: { type: "absolute", pos: { x, y, z: 6 } },
  };
}

// ── From one page to another of its kind ─────────────────────────────────────

/**
 * Takes a component off its elevation, to be put onto the active one, with what is mounted in it.
 * What else hung on it there is freed, and its conduits and its copies on plans go: the next
 * elevation makes its own.
 */
export function takeOffElevation(scene: Scene, componentId: Id): SceneComponent[] {
  const room = new RoomRecords(scene);
  const home = room.entriesOf(componentId).find((entry) => !isOnPlan(entry));
  if (!home) return [];
  const records = room.thing(home);
  const place = placeOnActiveWall(scene, room, records);
  const mounted = home.item.kind === "rack" ? room.withHanging(home).slice(1) : [];
  const taken = [home.item, ...mounted.map(({ item }) => item)];
  const ids = new Set(taken.map(({ id }) => id));
  const runs = home.drawing.connections.filter((run) => endsOn(run).every((id) => ids.has(id)));

  const component = freeComponent(home.drawing.components, componentId) ?? home.item;
  const { placement } = component;
  for (const { item } of mounted) fixInRack(item, componentId, room.centerOf(home));
  if (place && placement.type === "absolute") {
    Object.assign(placement.pos, place);
    delete component.sideways;
  }
  // An item of the plan goes on to be the same equipment, unless a plan has the new wall elsewhere.
  const walls = room.ties.filter(({ wall }) => wall.id === scene.activeWallElevationId);
  const isSeen = (tie: Tie, entry: Entry) =>
    isBeforeWall(tie, entry.item) ||
    (!hangsOnWalls(entry.item) && placeBefore(tie, room.centerOf(entry)) !== null);
  const isThere = (entry: Entry) =>
    walls.length === 0 || walls.some((tie) => tie.plan === entry.drawing && isSeen(tie, entry));
  const original = records.find(
    (entry) => isOnPlan(entry) && !isPlanCopy(entry.item.id) && isThere(entry),
  )?.item;
  if (original) component.planComponentId ??= original.id;
  for (const { tag, wall } of room.ties) {
    const onWall = records.find(({ drawing }) => drawing === wall)?.item.id;
    tag.componentLinks = tag.componentLinks?.filter((link) => link.elevComponentId !== onWall);
  }
  takeOutComponents(home.drawing, ids);
  for (const { drawing, item } of records) {
    if (item !== original) takeOutComponents(drawing, new Set([item.id]));
  }
  scene.connections.push(...runs);
  return taken;
}

/** Equipment of old files stands free in its rack, and would stay behind. */
function fixInRack(item: SceneComponent, rackId: Id, rackCenter: Vec3): void {
  if (item.placement.type === "relative") return;
  const offset = subtractVec3(item.placement.pos, rackCenter);
  const anchors = { refAnchor: "center", selfAnchor: "center" } as const;
  item.placement = { type: "relative", ref: rackId, ...anchors, offset };
}

/**
 * Where a thing stands before the active wall, if it was brought there on a plan: nearer to this wall
 * than to its own.
 */
function placeOnActiveWall(scene: Scene, room: RoomRecords, records: readonly Entry[]) {
  const [home] = records;
  const toOwnWall = home ? room.centerOf(home).y : 0;
  for (const tie of room.ties) {
    const onPlan = records.find(({ drawing }) => drawing === tie.plan);
    if (!onPlan || tie.wall.id !== scene.activeWallElevationId) continue;
    const place = placeBefore(tie, room.centerOf(onPlan));
    if (place && place.y < toOwnWall) return place;
  }
  return null;
}

/** As the elevation has it, however far out in the room; null for what stands beside the wall or behind it */
function placeBefore({ tag }: Tie, spot: Point): Point | null {
  const place = planToElevation(tag, spot);
  return Math.abs(place.x) <= tag.width / 2 && place.y >= 0 ? place : null;
}

/**
 * Takes a thing off all plans and elevations of its room, to be put onto another plan. No plan shows what is mounted
 * in a rack: that comes along on the elevation of its new wall, or on one of its own.
 */
export function takeOutOfRoom(
  scene: Scene,
  onPlans: readonly Entry[],
  { plan, x, y }: Point & { plan: PlanDocument },
): SceneComponent | undefined {
  const room = new RoomRecords(scene);
  const home = onPlans.find(({ item }) => !isPlanCopy(item.id)) ?? onPlans[0];
  const component = home && freeComponent(home.drawing.components, home.item.id);
  if (component?.placement.type !== "absolute") return undefined;
  // In a corner, several walls show it.
  const records = new Map(
    onPlans.flatMap((entry) => room.thing(entry)).map((one) => [one.item, one]),
  );
  // The component itself stays where it is until what hangs on it has let go.
  const moved: SceneComponent = {
    ...component,
    id: isPlanCopy(component.id) ? makeId("cmp") : component.id,
    placement: { type: "absolute", pos: { ...component.placement.pos, x, y } },
  };
  for (const entry of records.values()) {
    const { drawing, item } = entry;
    const isRackOnWall = item.kind === "rack" && !isOnPlan(entry);
    const mounted = isRackOnWall ? room.withHanging(entry).slice(1) : [];
    if (mounted.length === 0) {
      takeOutComponents(drawing, new Set([item.id]));
      continue;
    }
    const ids = new Set([item, ...mounted.map((one) => one.item)].map((one) => one.id));
    const runs = drawing.connections.filter((run) => endsOn(run).every((end) => ids.has(end)));
    const tie = nearestWall(room, { drawing: plan, item: moved });
    const wall = tie?.wall ?? createWallElevation(scene, { components: [], connections: [] });
    moveItems(drawing, wall, ids);
    wall.connections.push(...runs);
    item.planComponentId = moved.id;
    if (tie && item.placement.type === "absolute") {
      Object.assign(item.placement.pos, planToElevation(tie.tag, { x, y }));
    }
  }
  return moved;
}

/** The component where it stands, no longer hanging on another. */
function freeComponent(
  components: readonly SceneComponent[],
  componentId: Id,
): SceneComponent | undefined {
  const component = components.find(({ id }) => id === componentId);
  if (!component || component.placement.type === "absolute") return component;
  const center = resolvePlacements({ components }).boxes.get(componentId)?.center;
  if (center) component.placement = { type: "absolute", pos: center };
  delete component.rackMount;
  placePersonOnFloor(component);
  return component;
}

// ── From the room to the schematic ───────────────────────────────────────────

/** Null when no drawing holds the component. */
export function schematicDeviceForComponent(
  scene: Scene,
  componentId: Id,
  library: UserLibrary,
): SchematicDevice | null {
  const component = findComponentAnywhere(scene, componentId);
  if (!component) return null;
  const shown = componentProduct(scene, component, library);
  const product = shown && takeProduct(scene, shown, library);
  const id = makeId("sch");
  const isOnWall = elevationIdOfComponent(scene, componentId) !== null;
  const { make = "", model = "" } = component;
  const isOfProduct =
    product && make === productManufacturer(product) && model === productModel(product);
  const isKnownByNames = make + model !== "";
  const refId = isKnownByNames ? typedName(component, { product, library }) : undefined;
  const label =
    component.label?.trim() ||
    product?.displayName ||
    joinManufacturerAndPart(make, model) ||
    "Device";
  // A device without a part number reads it off its label, which may be a typed one.
  const isNamedByProduct = isOfProduct && label === product.displayName;
  return {
    id,
    ...(isKnownByNames && !isNamedByProduct && { manufacturer: make, partNumber: model }),
    ...(refId && { refId }),
    productId: product?.id ?? blankProductId,
    role:
      product?.role ?? normalizeRole(component.role) ?? rolesOfKinds[component.kind] ?? "source",
    label,
    position: gridSnap({ x: 40, y: 40 }),
    ports: product ? productInstancePorts(product, id) : [],
    ...rackFieldsOf(product),
    // Nothing else knows how large a drawn component is.
    ...(component.modulePieces?.length && { sizeIn: { ...component.size } }),
    ...(isOnWall ? linksToElevation(component) : { planComponentId: componentId }),
  };
}

const rolesOfKinds: Partial<Record<ComponentKind, string>> = {
  display: "display",
  touchPanel: "touchpanel",
};

/** As somebody has called it on the wall: "DSP-101". The schematic shows that below its make and model. */
function typedName(
  component: SceneComponent,
  { product, library }: { product: Product | undefined; library: UserLibrary },
): string | undefined {
  const label = component.label?.trim();
  if (!label || label === product?.displayName) return undefined;
  // Without the part, as on a colleague's machine, make and model are all that is known of it. One that has
  // a model besides its name was called so on a wall, and saved from there.
  const { name = "", model = name } = ownLibraryPart(component, library) ?? {};
  return isProductName(component, label, model === name ? name : "") ? undefined : label;
}

/** The size stays that of the component, which the user may have changed. */
function rackFieldsOf(product?: Product): Partial<SchematicDevice> {
  if (!product) return { rackMountable: false };
  const { sizeIn: _size, ...fields } = deviceRackFieldsFromProduct(product);
  return fields;
}

// ── Drawing modules ──────────────────────────────────────────────────────────

interface RoledModules {
  ids: ReadonlySet<Id>;
  /** The parts of the user's library that they were made from */
  partIds: ReadonlySet<Id>;
  role: string;
}

/** Sets the role of components, and of all others that were made from the same parts. */
export function setModuleRoles(
  scene: Scene,
  { ids, partIds, role }: RoledModules,
  library: UserLibrary,
): void {
  const others = (scene.wallElevations ?? []).filter(
    ({ id }) => id !== scene.activeWallElevationId,
  );
  for (const { components } of [scene, ...(scene.planDocuments ?? []), ...others]) {
    for (const component of components) {
      const part = isAnnotationModule(component) && ownLibraryPart(component, library);
      if (ids.has(component.id) || (part && partIds.has(part.id))) component.role = role;
    }
  }
}
