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
  SchematicVersion,
} from "../../../foundations/model/scene";
import {
  devicesOfMaster,
  isDeviceCopy,
  keepJacksWiredElsewhere,
  masterDeviceId,
  promoteCopyToMaster,
  syncCopiesFromMaster,
  takeOverFromMaster,
} from "../devices/deviceCopies";
import { syncCopiesOfPage } from "../devices/deviceLookups";
import { followPlates } from "../devices/plateDevices";
import { normalizePortDirections } from "../wires/portUpdates";
import { currentWireNames, renameReturnedWires, type WireNames } from "../wires/returnedWires";
import {
  matchWiresBetweenPages,
  remarksOnAllWires,
  remarksOnWires,
  settleWaitingWires,
  type WireRemarks,
} from "../wires/waitingWires";
import { otherDrawings } from "./otherDrawings";
import { schematicVersions } from "./schematicPages";

/**
 * Adds and deletes versions of a page. Old content may become work so, in a project that has moved on.
 * Its devices stand on other pages too, or did once: it is fitted to what they are now.
 */

/** Work goes on in a copy of a version, the one in work if none is named. */
export function addSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  sourceId: Id = page.currentVersionId,
): SchematicVersion {
  const left = leavePage(scene, page);
  schematicVersions.current(page).elsewhere = left.elsewhere;
  const isOld = sourceId !== page.currentVersionId;
  const version = schematicVersions.append(page, sourceId);
  if (isOld) fitPage(scene, page, { ...left, known: findVersion(page, sourceId)?.elsewhere });
  return version;
}

/** After the one in work, the one before it is in work. The last version stays. */
export function removeSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  versionId: Id,
): boolean {
  const isInWork = versionId === page.currentVersionId;
  const left = leavePage(scene, page);
  if (!schematicVersions.drop(page, versionId)) return false;
  if (!isInWork) return true;
  const version = schematicVersions.current(page);
  fitPage(scene, page, { ...left, known: version.elsewhere });
  delete version.elsewhere;
  return true;
}

export function leavePage(scene: Scene, page: SchematicDocument): LeftPage {
  return {
    devices: copyRecords(page.devices),
    elsewhere: otherDrawings(scene, page),
    wires: remarksOnAllWires(scene),
    wireNames: currentWireNames(scene),
  };
}

/** The page under the version that was in work */
export interface LeftPage {
  devices: readonly SchematicDevice[];
  elsewhere: OtherDrawings;
  wires: WireRemarks;
  wireNames: WireNames;
  /** What the version that comes into work knew of other pages. */
  known?: OtherDrawings;
}

export function fitPage(scene: Scene, page: SchematicDocument, left: LeftPage): void {
  const ownWires = remarksOnWires(page, scene.schematicStandards);
  leaveOutMovedDevices(scene, page);
  handOver(scene, page, left.devices);
  rejoinOtherDrawings(scene, page, left);
  keepPlacesInRoom(scene, page, left.devices);
  keepWiredJacks(page, left);
  syncCopiesOfPage(scene, page);
  followPlates(allSchematicDevices(scene), scene.wallplates ?? []);
  matchWiresBetweenPages(scene, page);
  settleWaitingWires(scene, new Map([...ownWires, ...left.wires]));
  renameReturnedWires(scene, page, left.wireNames);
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
    const { elevationComponentId, ...places } = now ?? device;
    const { assignedRackId, formerComponentIds, formerRackId } = places;
    patchRecord(device, {
      ...{ assignedRackId, formerComponentIds, formerRackId },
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
function rejoinOtherDrawings(scene: Scene, page: SchematicDocument, { known }: LeftPage): void {
  const others = devicesOfOtherPages(scene, page);
  const devices = [...others, ...page.devices];
  for (const masterId of new Set(page.devices.map(masterDeviceId))) {
    const relatives = devicesOfMaster(masterId, known?.devices ?? []);
    const ids = new Set([masterId, ...relatives.map(({ id }) => id)]);
    const relative = others.find((device) => ids.has(device.id) || ids.has(masterDeviceId(device)));
    const standIn = relative && devices.find(({ id }) => id === masterDeviceId(relative));
    const master = page.devices.find(({ id }) => id === masterId);
    if (standIn?.id === masterId) continue;
    if (standIn && master) {
      takeOverFromMaster(master, standIn, devices);
    } else if (standIn) {
      for (const copy of devicesOfMaster(masterId, page.devices)) copy.impersonatesId = standIn.id;
    } else if (!master) {
      const gone = relatives.filter(({ id }) => id === masterId);
      promoteCopyToMaster([...gone, ...page.devices, ...others], masterId);
    }
  }
}

/** Jacks that are wired on other pages stay, although the old content may lack them. */
function keepWiredJacks(page: SchematicDocument, { devices, elsewhere }: LeftPage): void {
  const drawnElsewhere = new Set(elsewhere.devices.map(masterDeviceId));
  for (const device of page.devices) {
    const left = devices.find(({ id }) => id === device.id);
    if (!left || isDeviceCopy(device) || isDeviceCopy(left)) continue;
    if (!drawnElsewhere.has(device.id) || device.wallplateId) continue;
    keepJacksWiredElsewhere(device, left, elsewhere);
  }
}
