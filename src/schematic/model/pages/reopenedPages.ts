import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import type {
  Id,
  OtherDrawings,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import {
  carryDeviceEdits,
  devicesOfMaster,
  isDeviceCopy,
  keepJacksWiredElsewhere,
  masterDeviceId,
  newDeviceCopy,
  promoteCopyToMaster,
  syncCopiesFromMaster,
  takeOverFromMaster,
} from "../devices/deviceCopies";
import { syncCopiesOfPage } from "../devices/deviceLookups";
import { followPlates } from "../devices/plateDevices";
import { normalizePortDirections } from "../wires/portUpdates";
import {
  findSharingWires,
  matchWiresBetweenPages,
  settleWaitingWires,
} from "../wires/waitingWires";
import { leaveVersion, otherDrawings } from "./otherDrawings";
import { schematicVersions } from "./schematicPages";

/**
 * A version of a page comes up again in a project that has moved on. Its devices stand on other pages
 * too, or did once: it is fitted to what they are now.
 */

/** False when the page has no such version, or shows it already. */
export function openSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  versionId: Id,
): boolean {
  const { currentVersionId } = page;
  if (versionId === currentVersionId || !findVersion(page, versionId)) return false;
  const left = leavePage(scene, page);
  return leaveVersion(page, left.elsewhere, () =>
    schematicVersions.switchTo(page, versionId, () => fitPage(scene, page, left)),
  );
}

/** The last version stays. */
export function removeSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  versionId: Id,
): boolean {
  const left = leavePage(scene, page);
  return schematicVersions.drop(page, versionId, () => fitPage(scene, page, left));
}

function leavePage(scene: Scene, page: SchematicDocument): LeftPage {
  const version = schematicVersions.current(page);
  return {
    devices: copyRecords(page.devices),
    elsewhere: otherDrawings(scene, page),
    place: page.versions.indexOf(version),
    opened: version.reopened?.shown.devices ?? [],
    sharingWires: findSharingWires(scene),
  };
}

/** The page under the version that is left */
interface LeftPage {
  devices: readonly SchematicDevice[];
  elsewhere: OtherDrawings;
  /** Of the version in the list */
  place: number;
  /** The devices as they came up, where the user was looking at an older version. */
  opened: readonly SchematicDevice[];
  /** On all pages */
  sharingWires: ReadonlySet<Id>;
}

function fitPage(scene: Scene, page: SchematicDocument, left: LeftPage): void {
  leaveOutMovedDevices(scene, page);
  handOver(scene, page, left.devices);
  rejoinOtherDrawings(scene, page, left);
  keepPlacesInRoom(scene, page, left.devices);
  keepEditsAndWiredJacks(page, left);
  syncCopiesOfPage(scene, page);
  followPlates(allSchematicDevices(scene), scene.wallplates ?? []);
  matchWiresBetweenPages(scene, page);
  settleWaitingWires(scene, left.sharingWires);
  normalizePortDirections(scene);
}

function devicesOfOtherPages(scene: Scene, page: SchematicDocument): SchematicDevice[] {
  return currentSchematicPages(scene).flatMap((other) => (other === page ? [] : other.devices));
}

/** A device that was moved to another page stands there. */
function leaveOutMovedDevices(scene: Scene, page: SchematicDocument): void {
  const elsewhere = new Set(devicesOfOtherPages(scene, page).map(({ id }) => id));
  page.devices = page.devices.filter(({ id }) => !elsewhere.has(id));
}

/** On which walls and plans a device stands is no matter of the page's version. */
function keepPlacesInRoom(
  scene: Scene,
  page: SchematicDocument,
  left: readonly SchematicDevice[],
): void {
  const known = new Map(left.map((device) => [device.id, device]));
  const present = allComponentIds(scene);
  const claims = [...devicesOfOtherPages(scene, page), ...page.devices].flatMap((device) =>
    componentIdsOfDevice(known.get(device.id) ?? device).map((id) => [id, masterDeviceId(device)]),
  );
  for (const device of page.devices) {
    const owner = masterDeviceId(device);
    const isClaimed = (id: Id) => claims.some(([claimed, by]) => claimed === id && by !== owner);
    const keptPlace = (id: Id | undefined) =>
      id && present.has(id) && !isClaimed(id) ? id : undefined;
    const drawings = [device, ...devicesOfMaster(device.id, page.devices)];
    const now = drawings.flatMap(({ id }) => known.get(id) ?? [])[0];
    // Its place on a plan stands on the first drawing of a device alone.
    const { planComponentId } = (now && known.get(masterDeviceId(now))) ?? device;
    const { elevationComponentId, assignedRackId } = now ?? device;
    patchRecord(device, {
      assignedRackId,
      elevationComponentId: keptPlace(elevationComponentId),
      planComponentId: isDeviceCopy(device) ? undefined : keptPlace(planComponentId),
    });
  }
}

/** Also of versions that may come up again. */
function allComponentIds(scene: Scene): Set<Id> {
  const drawings = [...(scene.wallElevations ?? []), ...(scene.planDocuments ?? [])];
  const contents = [scene, ...drawings, ...drawings.flatMap(({ versions }) => versions)];
  return new Set(contents.flatMap(({ components }) => components.map(({ id }) => id)));
}

/** Devices that went with the version before live on in their other drawings. */
function handOver(scene: Scene, page: SchematicDocument, left: readonly SchematicDevice[]): void {
  const devices = [...devicesOfOtherPages(scene, page), ...page.devices];
  const present = new Map(devices.map((device) => [device.id, device]));
  for (const master of left.filter((device) => !isDeviceCopy(device))) {
    const now = present.get(master.id);
    if (!now) {
      syncCopiesFromMaster(master, devices);
      promoteCopyToMaster([master, ...devices], master.id);
    } else if (isDeviceCopy(now)) {
      const other = present.get(masterDeviceId(now));
      const copies = devicesOfMaster(master.id, devices);
      // Either of two drawings may be the first one, by the version.
      if (other && copies.includes(other)) takeOverFromMaster(other, master, devices);
      else for (const copy of copies) copy.impersonatesId = masterDeviceId(other ?? now);
    }
  }
}

/**
 * The drawings of one device find each other again, although another one of them may be the master
 * by now, or the only one that is left.
 */
function rejoinOtherDrawings(scene: Scene, page: SchematicDocument, left: LeftPage): void {
  const { elsewhere } = schematicVersions.current(page);
  const others = devicesOfOtherPages(scene, page);
  const devices = [...others, ...page.devices];
  for (const masterId of new Set(page.devices.map(masterDeviceId))) {
    const known = devicesOfMaster(masterId, elsewhere?.devices ?? []);
    const ids = new Set([masterId, ...known.map(({ id }) => id)]);
    const relative = others.find((device) => ids.has(device.id) || ids.has(masterDeviceId(device)));
    const standIn = relative && devices.find(({ id }) => id === masterDeviceId(relative));
    const master = page.devices.find(({ id }) => id === masterId);
    if (standIn?.id === masterId) continue;
    if (standIn && master) {
      const held = copyRecords(master);
      takeOverFromMaster(master, standIn, devices);
      restoreHeldDevice(page, { master, held, standIn }, left);
    } else if (standIn) {
      for (const copy of devicesOfMaster(masterId, page.devices)) copy.impersonatesId = standIn.id;
    } else if (!master) {
      const gone = known.filter(({ id }) => id === masterId);
      promoteCopyToMaster([...gone, ...page.devices, ...others], masterId);
    }
  }
}

/**
 * Where the version that was left had the device too, under another first drawing, the newer version
 * says what the device is, but for what was changed meanwhile.
 */
function restoreHeldDevice(
  page: SchematicDocument,
  { master, held, standIn }: Record<"master" | "held" | "standIn", SchematicDevice>,
  left: LeftPage,
): void {
  const drawing = left.elsewhere.devices.find(({ id }) => id === standIn.id);
  const firstId = drawing && masterDeviceId(drawing);
  const [before, after] = [left.opened, left.devices].map((devices) => {
    const first = devices.find(({ id }) => id === firstId);
    return first && { ...newDeviceCopy(first, master.id, first.position), refId: first.refId };
  });
  if (!before || !after || !isNewerThan(page, left)) return;
  const cleared = Object.keys(master).map((key) => [key, undefined]);
  patchRecord(master, { ...Object.fromEntries(cleared), ...held });
  carryDeviceEdits(master, { before, after });
}

function isNewerThan(page: SchematicDocument, left: LeftPage): boolean {
  return page.versions.indexOf(schematicVersions.current(page)) > left.place;
}

/** What other pages draw of a device, and what was changed there, a look at the past leaves alone. */
function keepEditsAndWiredJacks(page: SchematicDocument, left: LeftPage): void {
  const { elsewhere, opened } = left;
  const isNewer = isNewerThan(page, left);
  const drawnElsewhere = new Set(elsewhere.devices.map(masterDeviceId));
  for (const device of page.devices) {
    const after = left.devices.find(({ id }) => id === device.id);
    if (!after || isDeviceCopy(device) || isDeviceCopy(after)) continue;
    if (!drawnElsewhere.has(device.id) || device.wallplateId) continue;
    const before = opened.find(({ id }) => id === device.id);
    if (isNewer && before) carryDeviceEdits(device, { before, after });
    keepJacksWiredElsewhere(device, after, elsewhere);
  }
}
