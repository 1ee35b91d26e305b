/*
 * Reduces a page and the content it came up with to what counts as the user's own work, then
 * compares the two results. One test, built from the open version, sorts the devices of both
 * sides: some keep nearly all fields, others just their place. Wires are filtered, stripped and
 * sorted before the comparison.
 */
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { linksWithWaiting } from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import type {
  Id,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../devices/deviceCopies";
import { linkEnds } from "../wires/wireEnds";

/**
 * Whether the user has edited a page since it came up as `shown`. What follows other pages, wall
 * plates or the rooms is no edit of this page.
 */
export function isPageEdited(page: SchematicDocument, shown: Partial<SchematicContent>): boolean {
  // Without a version or its record of other pages, the set below is empty and no device counts as
  // drawn elsewhere.
  const { elsewhere } = findVersion(page, page.currentVersionId) ?? {};
  const drawnElsewhere = new Set(elsewhere?.devices.map(masterDeviceId));
  const isOwn = (device: SchematicDevice) =>
    !device.wallplateId && !isDeviceCopy(device) && !drawnElsewhere.has(device.id);
  return !isSameTree(ownItems(page, isOwn), ownItems(shown, isOwn));
}

function ownItems(page: Partial<SchematicContent>, isOwn: (device: SchematicDevice) => boolean) {
  const { devices = [], annotations } = page;
  const ids = new Set(devices.map(({ id }) => id));
  return {
    annotations,
    devices: devices.map((device) => (isOwn(device) ? ownFields(device) : placeOf(device))),
    links: linksWithWaiting(page)
      .filter((link) => isBetween(link, ids))
      .map(courseOf)
      .sort(byId),
  };
}

/**
 * Moving or regrouping a copy or wall plate device still counts as an edit, while a changed name
 * on it does not.
 */
function placeOf({ id, position, groupId }: SchematicDevice) {
  return { id, position, groupId };
}

function ownFields(device: SchematicDevice) {
  const { elevationComponentId, planComponentId, assignedRackId, ...fields } = device;
  const ports = device.ports.map(({ direction, facesPeer, ...port }) => port);
  return { ...fields, ports };
}

/** A wire to another page is drawn there as well. */
function isBetween(link: SchematicLink, deviceIds: ReadonlySet<Id>): boolean {
  return linkEnds(link).every(({ deviceId }) => deviceIds.has(deviceId));
}

/**
 * A wire that differs in signal or format alone leaves the page unedited.
 */
function courseOf({ signal, format, ...course }: SchematicLink) {
  return course;
}

/**
 * Sorting by id keeps a mere change in wire order from looking like an edit.
 */
function byId(a: { id: Id }, b: { id: Id }): number {
  return a.id < b.id ? -1 : 1;
}
