import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  componentIdsOfDevice,
  currentSchematicPages,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicVersion,
} from "../../../foundations/model/scene";
import { drawingsOf } from "../../../physical/model/walls/roomRecords";
import {
  devicesOfMaster,
  isDeviceCopy,
  isSameDevice,
  masterDeviceId,
  promoteCopyToMaster,
  syncCopiesFromMaster,
} from "../devices/deviceCopies";
import { keepShownRefIds } from "../devices/deviceLabels";
import { allSchematicLinks } from "../devices/deviceLookups";
import { followPlates } from "../devices/plateDevices";
import { cablesNumberedAlike, numberAnew } from "../wires/cableNumbers";
import { flagLinksBetweenPages } from "../wires/flagWires";
import { placeLinkCopies, removeLinks } from "../wires/pageWireEdits";
import { normalizePortDirections, wireRefitter } from "../wires/portUpdates";
import { linkEnds } from "../wires/wireEnds";
import { jackStates, renewFlagLetters } from "./schematicClip";
import { schematicVersions } from "./schematicPages";

/**
 * Adds and deletes versions of a page. Old content may come into work so, in a project that has moved on:
 * what other drawings have today holds.
 */

/** Work goes on in a copy of a version, the one in work if none is named. */
export function addSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  sourceId: Id = page.currentVersionId,
): SchematicVersion {
  keepShownRefIds(scene);
  const left = { devices: page.devices, links: page.links };
  const isOld = sourceId !== page.currentVersionId;
  const version = schematicVersions.append(page, sourceId);
  if (isOld) fitPage(scene, page, left);
  return version;
}

/** After the one in work, the one before it is in work. The last version stays. */
export function removeSchematicVersion(
  scene: Scene,
  page: SchematicDocument,
  versionId: Id,
): boolean {
  const left = { devices: page.devices, links: page.links };
  const isInWork = versionId === page.currentVersionId;
  if (!schematicVersions.drop(page, versionId)) return false;
  if (isInWork) fitPage(scene, page, left);
  return true;
}

/** Old content of a page is in work, in a project that has gone on from `left`. */
interface Return {
  scene: Scene;
  page: SchematicDocument;
  /** What the page had in work until now */
  left: Pick<SchematicDocument, "devices" | "links">;
  others: readonly SchematicDocument[];
}

function fitPage(scene: Scene, page: SchematicDocument, left: Return["left"]): void {
  const others = currentSchematicPages(scene).filter((other) => other !== page);
  const back: Return = { scene, page, left, others };
  // A device that was moved to another page stands there.
  const movedIds = new Set(others.flatMap(({ devices }) => devices).map(({ id }) => id));
  page.devices = page.devices.filter(({ id }) => !movedIds.has(id));
  joinDrawings(back);
  followPlates(allSchematicDevices(scene), scene.wallplates ?? []);
  fitWires(back);
}

// ── Devices ──────────────────────────────────────────────────────────────────

/** Drawings of one device find each other again, and it stands on walls, plans and in racks as it does today. */
function joinDrawings(back: Return): void {
  const { scene, page, left, others } = back;
  const elsewhere = others.flatMap(({ devices }) => devices);
  const returned: SchematicDevice[] = [];
  for (const masterId of new Set(page.devices.map(masterDeviceId))) {
    const drawings = devicesOfMaster(masterId, page.devices);
    const leader = leaderToday(back, drawings);
    const first = drawings.find((drawing) => !isDeviceCopy(drawing)) ?? drawings[0];
    const master = elsewhere.find((device) => device === leader) ?? first;
    if (!master) continue;
    const names = new Set([masterId, leader?.id, ...drawings.map(({ id }) => id)]);
    for (const drawing of [...drawings, ...elsewhere]) {
      if (drawing === master || !names.has(masterDeviceId(drawing))) continue;
      patchRecord(drawing, { impersonatesId: master.id, planComponentId: undefined });
    }
    delete master.impersonatesId;
    if (leader) patchRecord(master, placesOf(leader));
    else returned.push(master);
  }
  for (const device of returned) leaveLostPlaces(scene, device);

  const devices = allSchematicDevices(scene);
  for (const master of left.devices.filter((device) => !isDeviceCopy(device))) {
    const isGone = !devices.some(({ id }) => id === master.id);
    if (isGone) promoteCopyToMaster([master, ...devices], master.id);
  }
  for (const device of devices) if (!isDeviceCopy(device)) syncCopiesFromMaster(device, devices);
}

/**
 * The drawing that all others of the device follow today. If the first one was deleted, that is a copy of it:
 * older versions of other pages tell which.
 */
function leaderToday(
  { left, others }: Return,
  drawings: readonly SchematicDevice[],
): SchematicDevice | undefined {
  const ids = new Set(drawings.flatMap((drawing) => [drawing.id, masterDeviceId(drawing)]));
  const today = [...others, left].flatMap(({ devices }) => devices);
  const versions = others.flatMap((other) => other.versions);
  const copies = versions.flatMap(({ devices }) =>
    devices.flatMap((device) => (ids.has(masterDeviceId(device)) ? device.id : [])),
  );
  const known = today.find(({ id }) => ids.has(id)) ?? today.find(({ id }) => copies.includes(id));
  return known && (today.find(({ id }) => id === masterDeviceId(known)) ?? known);
}

function placesOf({
  elevationComponentId,
  planComponentId,
  assignedRackId,
  formerComponentIds,
  formerRackId,
}: SchematicDevice): Partial<SchematicDevice> {
  return {
    elevationComponentId,
    planComponentId,
    assignedRackId,
    formerComponentIds,
    formerRackId,
  };
}

/** What stood for a device that is back may be gone for good, or stand for another one by now. */
function leaveLostPlaces(scene: Scene, device: SchematicDevice): void {
  const versions = drawingsOf(scene).flatMap((drawing) => drawing.versions);
  const present = new Set(versions.flatMap(({ components }) => components.map(({ id }) => id)));
  const others = allSchematicDevices(scene).filter((other) => !isSameDevice(other, device));
  const taken = new Set(others.flatMap(componentIdsOfDevice));
  for (const key of ["elevationComponentId", "planComponentId"] as const) {
    const id = device[key] ?? "";
    if (!present.has(id) || taken.has(id)) delete device[key];
  }
}

// ── Wires ────────────────────────────────────────────────────────────────────

/** Wires that have lost a jack, find it taken or no longer fit it go. Those to other pages are drawn there, too. */
function fitWires(back: Return): void {
  const { scene, page, left } = back;
  const returned = takeBackWires(back);
  const masters = new Set([...left.devices, ...page.devices].map(masterDeviceId));
  const drawings = [...left.devices, ...allSchematicDevices(scene)].filter((device) =>
    masters.has(masterDeviceId(device)),
  );
  const deviceIds = new Set(drawings.map(({ id }) => id));
  const endsHere = (link: SchematicLink) =>
    linkEnds(link).some(({ deviceId }) => deviceIds.has(deviceId));
  const refit = wireRefitter(scene);
  removeLinks(scene, (link) => endsHere(link) && !refit(link));

  renumberTaken(back, returned);
  const links = allSchematicLinks(scene).filter(endsHere);
  const ids = [...new Set(links.map(({ id }) => id))];
  for (const id of ids) placeLinkCopies(scene, id);
  flagLinksBetweenPages(scene, ids);
  renewFlagLetters(scene, returned);
  normalizePortDirections(scene);
}

/** Wires that other pages have as well run as they do there. Gives all others. */
function takeBackWires({ scene, page, left, others }: Return): SchematicLink[] {
  const today = new Map(others.flatMap(({ links }) => links).map((link) => [link.id, link]));
  const old = page.links;
  // Only wires of other pages can have taken a jack.
  page.links = [];
  const jacks = jackStates(scene);
  const isKnown = ({ id }: SchematicLink) => left.links.some((link) => link.id === id);
  const own = old.filter(({ id }) => !today.has(id));
  const returned = own.filter((link) => isKnown(link) || jacks(link) !== "taken");
  page.links = old.flatMap((link) => {
    const there = today.get(link.id);
    return there ? copyRecords(there) : returned.filter((one) => one === link);
  });
  return returned;
}

/** Another cable may have got the number of a wire since: then it has that which it had last, or a new one. */
function renumberTaken({ scene, page, left }: Return, returned: readonly SchematicLink[]): void {
  const ownIds = page.links.map(({ id }) => id);
  const isTaken = ({ id }: SchematicLink) =>
    cablesNumberedAlike(scene, id).some((other) => !ownIds.includes(other));
  for (const link of returned) {
    const last = left.links.find(({ id }) => id === link.id)?.cableId;
    if (link.cableId === last || !isTaken(link)) continue;
    if (last) link.cableId = last;
    if (!last || isTaken(link)) numberAnew(scene, link.id);
  }
}
