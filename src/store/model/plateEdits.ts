import { elevationDrawings } from "../../foundations/model/editing/componentDrawings";
import { patchRecord } from "../../foundations/model/editing/recordPatches";
import { allSchematicDevices } from "../../foundations/model/editing/schematicRecords";
import type { Box } from "../../foundations/model/geometry/boxes";
import type {
  Id,
  Point,
  Scene,
  SchematicDevice,
  SheetAnnotation,
  Wallplate,
  WallplateConnection,
} from "../../foundations/model/scene";
import { resizeRackItem } from "../../physical/model/racks/rackResizing";
import { refreshConnectorOrder } from "../../plates/model/jackOrder";
import {
  applyPlateConnectionEdit,
  type PlateConnectionEdit,
} from "../../plates/model/plateConnectionEdits";
import { changePlateType } from "../../plates/model/plateItemPlaces";
import { syncPlateNameToRackItems } from "../../plates/model/plateRackItems";
import { isPlateType, plateTypeRackUnits } from "../../plates/model/plateTypes";
import { plateVersions, wallplateById } from "../../plates/model/plateVersions";
import { masterDeviceId } from "../../schematic/model/devices/deviceCopies";
import { numberPlaces } from "../../schematic/model/devices/deviceLabels";
import { plateDevicePorts, refreshPlateDevices } from "../../schematic/model/devices/plateDevices";
import { makingWay } from "../../schematic/model/geometry/deviceStacking";
import { freeDevicePlace } from "../../schematic/model/geometry/freePlaces";
import { gridSnap } from "../../schematic/model/geometry/schematicGrid";
import {
  editedSchematicPage,
  ensureSchematicPages,
} from "../../schematic/model/pages/schematicPages";
import {
  normalizePortDirections,
  revalidateDeviceLinks,
} from "../../schematic/model/wires/portUpdates";
import { linkEnds } from "../../schematic/model/wires/wireEnds";
import { deleteComponentCascade } from "./deleteCascade";

/** Edits of wall plates. All change the scene or plate they are given: they run inside a commit. */

// ── What follows from an edit ────────────────────────────────────────────────

/**
 * Brings all that stands for a plate in step with it: its order of jacks, and its
 * devices on the schematic with their wires. Every edit of names, jacks or their places ends
 * with it.
 */
export function syncWallplateDevices(scene: Scene): void {
  const plates = scene.wallplates ?? [];
  for (const plate of plates) refreshConnectorOrder(plate);
  refreshPlateDevices(ensureSchematicPages(scene), plates);
  normalizePortDirections(scene);
}

/** `false` says that nothing changed. */
export type PlateEdit<Made> = (plate: Wallplate, scene: Scene) => Made;

/**
 * Any edit of one plate, with all that follows. Gives back what it made; `false` when nothing changed
 * or the plate is gone.
 */
export function editPlate<Made>(scene: Scene, plateId: Id, edit: PlateEdit<Made>): Made | false {
  const plate = wallplateById(scene, plateId);
  if (!plate) return false;
  const devices = allSchematicDevices(scene).filter((device) => device.wallplateId === plateId);
  const deviceIds = devices.map(({ id }) => id);
  return makingWay(scene, deviceIds, () => {
    const made = edit(plate, scene);
    if (made !== false) syncWallplateDevices(scene);
    return made;
  });
}

/** Another version of the plate comes into work: its devices have its jacks, and its panels its size. */
export function switchPlateVersion(
  scene: Scene,
  plateId: Id,
  open: PlateEdit<boolean>,
): { hasLeftRack: boolean } | false {
  return editPlate(scene, plateId, (plate) => {
    const former = new Map(plate.connections.map((connection) => [connection.id, connection]));
    if (!open(plate, scene)) return false;
    syncWallplateDevices(scene);
    for (const connection of plate.connections) {
      if (connection.format === former.get(connection.id)?.format) continue;
      revalidatePlateConnectionLinks(scene, plateId, connection.id);
    }
    return { hasLeftRack: fitPanelsToPlate(scene, plate) };
  });
}

/** A jack carries another signal: wires that no longer fit go, all others take it over. */
function revalidatePlateConnectionLinks(scene: Scene, plateId: Id, connectionId: Id): void {
  const devices = allSchematicDevices(scene).filter((device) => device.wallplateId === plateId);
  const portKeys = new Set([`wp-${connectionId}`]);
  for (const masterId of new Set(devices.map(masterDeviceId))) {
    revalidateDeviceLinks(scene, masterId, portKeys);
  }
}

// ── Several items at once ────────────────────────────────────────────────────

export interface PlateItemsEdit {
  connections?: readonly Id[];
  connectionEdit?: PlateConnectionEdit | ((connection: WallplateConnection) => PlateConnectionEdit);
  annotations?: readonly Id[];
  annotationPatch?:
    | Partial<SheetAnnotation>
    | ((annotation: SheetAnnotation) => Partial<SheetAnnotation>);
}

/** False when there is no such plate, or when nothing is different afterwards. */
export function editPlateItems(scene: Scene, plateId: Id, edit: PlateItemsEdit): boolean {
  const plate = wallplateById(scene, plateId);
  if (!plate) return false;

  const project = { plate, standards: scene.schematicStandards };
  const changes = listedItems(plate.connections, edit.connections).map((connection) => ({
    id: connection.id,
    ...applyPlateConnectionEdit(connection, resolve(edit.connectionEdit, connection), project),
  }));
  const patched = listedItems(plate.annotations, edit.annotations).filter((annotation) =>
    patchRecord(annotation, resolve(edit.annotationPatch, annotation)),
  );
  if (patched.length === 0 && !changes.some(({ changed }) => changed)) return false;

  const jacks = changes.filter(({ jack }) => jack);
  if (jacks.length > 0) {
    // The wires are tested against the new jacks, so these come first.
    syncWallplateDevices(scene);
    for (const { id } of jacks) revalidatePlateConnectionLinks(scene, plateId, id);
    normalizePortDirections(scene);
  }
  return true;
}

function listedItems<T extends { id: Id }>(items: readonly T[], ids: readonly Id[] = []): T[] {
  return items.filter(({ id }) => ids.includes(id));
}

function resolve<E extends object, T>(edit: E | ((item: T) => E) | undefined, item: T): E {
  return (typeof edit === "function" ? edit(item) : edit) ?? ({} as E);
}

// ── The plate on the schematic ───────────────────────────────────────────────

export function addPlateDevice(
  scene: Scene,
  plate: Wallplate,
  { id, position, view }: { id: Id; position?: Point; view?: Box | null },
): void {
  const page = editedSchematicPage(scene);
  const device: SchematicDevice = {
    id,
    productId: "",
    wallplateId: plate.id,
    role: "source",
    label: plate.name,
    position: gridSnap(position ?? nextDevicePlace(page.devices.length)),
    ports: plateDevicePorts(id, plate),
  };
  if (!position) device.position = freeDevicePlace(scene, page, device, view);
  page.devices.push(device);
  numberPlaces(scene);
}

/** Three in a row, rows going down. */
function nextDevicePlace(count: number): Point {
  return { x: 48 + (count % 3) * 200, y: 48 + Math.floor(count / 3) * 140 };
}

/** On the schematic and in racks, too */
export function renamePlate(scene: Scene, plateId: Id, name: string): boolean {
  return editPlate(scene, plateId, (plate) => {
    if (plate.name === name) return false;
    plate.name = name;
    syncPlateNameToRackItems(scene, plate);
    return true;
  });
}

// ── Removing ─────────────────────────────────────────────────────────────────

/** False when the plate has none of the items. */
export function removePlateItems(scene: Scene, plateId: Id, ids: readonly Id[]): boolean {
  const plate = wallplateById(scene, plateId);
  if (!plate) return false;
  const stays = ({ id }: { id: Id }) => !ids.includes(id);
  const connections = plate.connections.filter(stays);
  const annotations = plate.annotations.filter(stays);
  const removed = plate.connections.length - connections.length;
  if (removed === 0 && annotations.length === plate.annotations.length) return false;
  Object.assign(plate, { connections, annotations });
  if (removed > 0) syncWallplateDevices(scene);
  return true;
}

/**
 * After another size was chosen: panels in racks are as large as their plate. One that is no rack
 * panel any more leaves its rack; then the answer is true.
 */
export function fitPanelsToPlate(scene: Scene, plate: Wallplate): boolean {
  const ru = plateTypeRackUnits(plate.plateType);
  const panelIds = allSchematicDevices(scene)
    .filter((device) => device.wallplateId === plate.id)
    .map((device) => device.elevationComponentId);
  let hasLeft = false;
  for (const elevation of elevationDrawings(scene)) {
    for (const item of [...elevation.components]) {
      if (item.kind !== "rackItem" || !panelIds.includes(item.id)) continue;
      if (ru && ru !== item.ruCount) resizeRackItem(elevation, item, ru);
      if (ru) continue;
      deleteComponentCascade(scene, item.id);
      hasLeft = true;
    }
  }
  return hasLeft;
}

/**
 * Its panel was resized in a rack: the plate follows, with its other panels. Older versions
 * stay as they are.
 */
export function fitPlateToPanel(scene: Scene, plateId: Id, ru: number): void {
  const known = wallplateById(scene, plateId);
  const plate = known && plateVersions.inWork(known);
  const plateType = `${ru}-ru`;
  if (!plate || plate.plateType === plateType || !isPlateType(plateType)) return;
  changePlateType(plate, plateType);
  Object.assign(plate.versions.at(-1) ?? {}, { plateType });
  fitPanelsToPlate(scene, plate);
}

/** The plate leaves the project's list; its devices stay on the schematic. */
export function removePlateFromList(scene: Scene, plateId: Id): boolean {
  const plates = scene.wallplates ?? [];
  if (!wallplateById(scene, plateId)) return false;
  scene.wallplates = plates.filter((plate) => plate.id !== plateId);
  if (scene.activeWallplateId === plateId) {
    scene.activeWallplateId = scene.wallplates[0]?.id ?? null;
  }
  return true;
}

/** The plate goes with its devices and all wires that end on them. */
export function deletePlate(scene: Scene, plateId: Id): boolean {
  if (!removePlateFromList(scene, plateId)) return false;
  const pages = ensureSchematicPages(scene);
  const devices = pages.flatMap((page) => page.devices);
  const masters = new Set(
    devices.filter((device) => device.wallplateId === plateId).map(masterDeviceId),
  );
  const goneIds = new Set(
    devices.filter((device) => masters.has(masterDeviceId(device))).map(({ id }) => id),
  );
  for (const page of pages) {
    page.devices = page.devices.filter(({ id }) => !goneIds.has(id));
    page.links = page.links.filter((link) =>
      linkEnds(link).every(({ deviceId }) => !goneIds.has(deviceId)),
    );
  }
  normalizePortDirections(scene);
  return true;
}
