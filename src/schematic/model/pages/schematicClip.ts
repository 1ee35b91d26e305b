import { findComponentAnywhere } from "../../../foundations/model/editing/componentDrawings";
import { makeId, newGroupId } from "../../../foundations/model/editing/ids";
import { renewGroupIds } from "../../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import {
  allSchematicDevices,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  LinkEnd,
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SheetAnnotation,
} from "../../../foundations/model/scene";
import { projectRacks } from "../../../physical/model/racks/projectRacks";
import { isDeviceCopy, masterDeviceId, stripPortPrefix } from "../devices/deviceCopies";
import { isRefIdTaken } from "../devices/deviceLabels";
import { syncCopiesOfDevice } from "../devices/deviceLookups";
import { refreshPlateDevices } from "../devices/plateDevices";
import { assignMissingCableIds, cableIdsOf, isPageScopedNumbering } from "../wires/cableNumbers";
import { remapCombineIds } from "../wires/combineGroups";
import { setLinksRenderMode } from "../wires/flagWires";
import { isPortableCable } from "../wires/portableCables";
import { normalizePortDirections } from "../wires/portUpdates";
import { editedSchematicPage } from "./schematicPages";

/** Devices and the wires among them, as they lie in the clipboard. */
interface SchematicClip {
  devices: SchematicDevice[];
  links: SchematicLink[];
  annotations?: SheetAnnotation[];
}

/** Items ready to be put on a page: with new ids, and moved to their place. */
interface PastedClip extends Required<SchematicClip> {
  /** From every copied device and mark to its copy. */
  newIds: ReadonlyMap<Id, Id>;
}

/** Null when none of the ids is a device of the page. Wires to other devices stay behind. */
export function copySchematicSelection(
  page: SchematicDocument,
  ids: readonly Id[],
): SchematicClip | null {
  const devices = page.devices.filter(({ id }) => ids.includes(id));
  if (devices.length === 0) return null;
  const copied = new Set(devices.map(({ id }) => id));
  const links = page.links.filter(
    (link) =>
      copied.has(link.from.deviceId) &&
      (isPortableCable(link) || (link.to && copied.has(link.to.deviceId))),
  );
  return copyRecords({ devices, links });
}

export function remapSchematicClip(clip: SchematicClip, offset: Point): PastedClip {
  const newIds = new Map<Id, Id>();
  for (const { id } of clip.devices) newIds.set(id, makeId("sch"));
  for (const { id } of clip.annotations ?? []) newIds.set(id, makeId("mann"));

  const newPortIds = new Map<Id, Id>();
  const devices = clip.devices.map((device) =>
    pastedDevice(device, offset, { newIds, newPortIds }),
  );
  const links = clip.links.flatMap(
    (link) => pastedLink(link, offset, { newIds, newPortIds }) ?? [],
  );
  remapCombineIds(links, makeId);
  const annotations = copyRecords(clip.annotations ?? []).map((annotation) => ({
    ...annotation,
    ...movedPoint(annotation, offset),
    id: newIds.get(annotation.id) ?? annotation.id,
  }));
  renewGroupIds([...devices, ...annotations], newGroupId);
  return { devices, links, annotations, newIds };
}

interface IdMaps {
  newIds: ReadonlyMap<Id, Id>;
  /** Filled device by device: wires are mapped after all devices. */
  newPortIds: Map<Id, Id>;
}

function pastedDevice(
  source: SchematicDevice,
  offset: Point,
  { newIds, newPortIds }: IdMaps,
): SchematicDevice {
  const device = copyRecords(source);
  device.id = newIds.get(source.id) ?? source.id;
  device.position = movedPoint(source.position, offset);
  for (const port of device.ports) {
    const suffix = stripPortPrefix(port.id, source.id);
    const newId = suffix === port.id ? makeId("port") : `${device.id}-${suffix}`;
    newPortIds.set(port.id, newId);
    port.id = newId;
  }
  const newPortId = (id: Id) => newPortIds.get(id) ?? id;
  device.bridgedSpeakerPairs = device.bridgedSpeakerPairs?.map(([plus, ret]) => [
    newPortId(plus),
    newPortId(ret),
  ]);
  if (!device.bridgedSpeakerPairs) delete device.bridgedSpeakerPairs;
  // Of a device and its copies pasted together, the copies follow the pasted device.
  if (isDeviceCopy(device)) {
    device.impersonatesId = newIds.get(masterDeviceId(source)) ?? device.impersonatesId;
  }
  return device;
}

/** Null when one of its devices was not copied with it. */
function pastedLink(source: SchematicLink, offset: Point, ids: IdMaps): SchematicLink | null {
  const from = pastedEnd(source.from, offset, ids);
  const to = source.to && pastedEnd(source.to, offset, ids);
  if (!from || (!to && !isPortableCable(source))) return null;
  const link: SchematicLink = { ...copyRecords(source), id: makeId("link"), from };
  if (to) link.to = to;
  else delete link.to;
  if (link.customMidX !== undefined) link.customMidX += offset.x;
  if (link.customPoints) link.customPoints = link.customPoints.map((p) => movedPoint(p, offset));
  if (link.freeAt) link.freeAt = movedPoint(link.freeAt, offset);
  return link;
}

function pastedEnd(source: LinkEnd, offset: Point, { newIds, newPortIds }: IdMaps) {
  const deviceId = newIds.get(source.deviceId);
  const portId = newPortIds.get(source.portId);
  if (!deviceId || !portId) return undefined;
  const end: LinkEnd = { ...source, deviceId, portId };
  const returnId = source.bridgeReturnPortId && newPortIds.get(source.bridgeReturnPortId);
  if (returnId) end.bridgeReturnPortId = returnId;
  if (source.flagAt) end.flagAt = movedPoint(source.flagAt, offset);
  if (source.flagTurnX !== undefined) end.flagTurnX = source.flagTurnX + offset.x;
  return end;
}

function movedPoint(point: Point, offset: Point): Point {
  return { x: point.x + offset.x, y: point.y + offset.y };
}

interface InsertOptions {
  /** The wires stay the cables that they are on the copied page. */
  keepCableNumbers?: boolean;
  /** No number of any page is given again, also of those with their own numbering. */
  reserveAllPages?: boolean;
}

/** Puts the items on the active page. */
export function insertSchematicClip(
  scene: Scene,
  pasted: PastedClip,
  options: InsertOptions = {},
): void {
  const page = editedSchematicPage(scene);
  const racks = new Set(projectRacks(scene).map(({ id }) => id));
  const present = allSchematicDevices(scene);
  for (const device of pasted.devices) {
    // What was cut out comes back with its id and its places. A copy never has those of the original.
    for (const key of ["elevationComponentId", "planComponentId"] as const) {
      const isTaken = present.some((other) => other[key] === device[key]);
      if (isTaken || !findComponentAnywhere(scene, device[key])) delete device[key];
    }
    const original = device.impersonatesId;
    const isThere = [...present, ...pasted.devices].some(({ id }) => id === original);
    if (original && !isThere) delete device.impersonatesId;
    const { refId = "" } = device;
    if (isRefIdTaken(currentSchematicPages(scene), device.id, refId)) delete device.refId;
    if (device.assignedRackId && !racks.has(device.assignedRackId)) delete device.assignedRackId;
  }
  // A plate may have other jacks by now than when its device was copied.
  const items = { devices: pasted.devices, links: copyRecords(pasted.links) };
  refreshPlateDevices([items], scene.wallplates ?? []);
  const { links } = items;
  numberPastedLinks(scene, page, { links, ...options });
  page.devices.push(...pasted.devices);
  page.links.push(...links);
  page.annotations.push(...pasted.annotations);

  for (const masterId of new Set(pasted.devices.map(masterDeviceId))) {
    syncCopiesOfDevice(scene, masterId);
  }
  normalizePortDirections(scene);
  renewFlagLetters(scene, links);
}

function numberPastedLinks(
  scene: Scene,
  page: SchematicDocument,
  { links, keepCableNumbers, reserveAllPages }: { links: SchematicLink[] } & InsertOptions,
): void {
  const isShared = (other: SchematicDocument) =>
    !isPageScopedNumbering(page) && !isPageScopedNumbering(other);
  const others = currentSchematicPages(scene).filter(
    (other) => other !== page && (reserveAllPages || isShared(other)),
  );
  const taken = cableIdsOf([...others, page].flatMap((other) => other.links));
  if (!keepCableNumbers) for (const link of links) delete link.cableId;
  assignMissingCableIds(links, taken, scene.schematicStandards);
}

/** A letter leads from one flag to the other: two cables must not have the same. */
function renewFlagLetters(scene: Scene, links: readonly SchematicLink[]): void {
  const flags = links.filter(({ renderMode }) => renderMode === "tag");
  for (const flag of flags) delete flag.tag;
  setLinksRenderMode(
    scene,
    flags.map(({ id }) => id),
    "tag",
  );
}
