import { isSameTree } from "../../foundations/model/editing/recordCopies";
import {
  allSchematicDevices,
  linksWithWaiting,
} from "../../foundations/model/editing/schematicRecords";
import {
  keepBeforeLast,
  type VersionedDrawing,
  versionLabel,
} from "../../foundations/model/editing/versions";
import type {
  Id,
  Scene,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../foundations/model/scene";
import {
  carryDeviceEdits,
  isDeviceCopy,
  masterDeviceId,
} from "../../schematic/model/devices/deviceCopies";
import { followPlates } from "../../schematic/model/devices/plateDevices";
import { fitPage, type LeftPage, leavePage } from "../../schematic/model/pages/pageVersions";
import { schematicVersions } from "../../schematic/model/pages/schematicPages";
import { remarksOnAllWires, settleWaitingWires } from "../../schematic/model/wires/waitingWires";
import { linkEnds } from "../../schematic/model/wires/wireEnds";
import { forEachDrawing } from "./storedDrawings";

/**
 * Projects that were saved until January 2027 with an older version open. It had been fitted to the
 * project, and kept aside what it held; the last version of a schematic caught up when it came back.
 */

type Content = Record<string, unknown>;
type Reopened = Record<"held" | "shown", Content>;
type StoredVersion = VersionedDrawing["versions"][number] & { reopened?: Reopened };

/** Older versions hold again what they held, unless they were edited. Gives the schematics among them. */
export function settleReopenedVersions(scene: Scene): LeftVersion[] {
  const left: LeftVersion[] = [];
  forEachDrawing(scene, (versions, drawing) => {
    const version: StoredVersion = versions.current(drawing);
    const { reopened } = version;
    delete version.reopened;
    if (!reopened) return;
    const page = scene.schematicDocuments?.find((each) => (each as object) === drawing);
    const isInWork = versions.isLatest(drawing);
    if (page && isInWork) keepWhatWentOut(scene, page, reopened.held);
    if (isInWork) return;
    if (page) {
      const opened = (reopened.shown.devices as SchematicDevice[] | undefined) ?? [];
      left.push({ pageId: page.id, opened, ...leavePage(scene, page) });
    }
    const isEdited = page ? isPageEdited(page, reopened.shown) : !holds(version, reopened.shown);
    if (isEdited) return;
    for (const field of Object.keys(reopened.shown)) delete (version as Content)[field];
    Object.assign(version, reopened.held);
    versions.load(drawing);
  });
  return left;
}

function holds(version: object, content: Content): boolean {
  return Object.entries(content).every(([key, value]) =>
    isSameTree((version as Content)[key], value),
  );
}

interface LeftVersion extends LeftPage {
  pageId: Id;
  /** The devices as they came up */
  opened: readonly SchematicDevice[];
}

/** The last version, which sheets that went out show as it was before it became work. */
function keepWhatWentOut(scene: Scene, page: SchematicDocument, held: Content): void {
  const last = page.versions.at(-1);
  const issued = (scene.sheet?.pages ?? [])
    .flatMap(({ versions }) => versions.slice(0, -1))
    .flatMap(({ viewports }) => viewports)
    .filter(
      ({ schematicDocumentId, pinnedVersionId }) =>
        schematicDocumentId === page.id && pinnedVersionId === last?.id,
    );
  if (!last || issued.length === 0) return;
  const pinnedVersionId = keepBeforeLast(page, { ...last, ...held });
  for (const viewport of issued) viewport.pinnedVersionId = pinnedVersionId;
}

/** The pages in work as they came back from an older version, and with the jacks of plates in work. */
export function catchUpPages(scene: Scene, left: readonly LeftVersion[]): void {
  const wires = remarksOnAllWires(scene);
  followPlates(allSchematicDevices(scene), scene.wallplates ?? []);
  settleWaitingWires(scene, wires);
  for (const { pageId, opened, devices, ...others } of left) {
    const page = scene.schematicDocuments?.find(({ id }) => id === pageId);
    if (!page) continue;
    for (const device of page.devices) {
      const [before, after] = [opened, devices].map((list) =>
        list.find(({ id }) => id === device.id),
      );
      if (before && after && !isDeviceCopy(device)) carryDeviceEdits(device, { before, after });
    }
    const known = page.versions.at(-1)?.elsewhere;
    fitPage(scene, page, { ...others, devices, known });
  }
}

/** "Version 2 of Schematic 1" */
export function namesOfPagesInWork(scene: Scene, left: readonly LeftVersion[]): string[] {
  return left.flatMap(({ pageId }) => {
    const page = scene.schematicDocuments?.find(({ id }) => id === pageId);
    const last = page?.versions.at(-1);
    return page && last ? `${versionLabel(last, page.versions.length - 1)} of ${page.name}` : [];
  });
}

// ── Whether the user had edited it ───────────────────────────────────────────

/**
 * What followed other pages, wall plates or the rooms was no edit of this page. A device may have become a
 * copy since the version came up, with an older version of another page that was opened after it.
 */
function isPageEdited(page: SchematicDocument, shown: Partial<SchematicContent>): boolean {
  const { elsewhere } = schematicVersions.current(page);
  const drawnElsewhere = new Set(elsewhere?.devices.map(masterDeviceId));
  const followers = [...page.devices, ...(shown.devices ?? [])].filter(
    (device) => device.wallplateId || isDeviceCopy(device) || drawnElsewhere.has(device.id),
  );
  const followerIds = new Set(followers.map(({ id }) => id));
  return !isSameTree(ownItems(page, followerIds), ownItems(shown, followerIds));
}

function ownItems(page: Partial<SchematicContent>, followerIds: ReadonlySet<Id>) {
  const { devices = [], annotations } = page;
  const ids = new Set(devices.map(({ id }) => id));
  return {
    annotations,
    devices: devices.map((device) =>
      followerIds.has(device.id) ? placeOf(device) : ownFields(device),
    ),
    links: linksWithWaiting(page)
      .filter((link) => isBetween(link, ids))
      .map(({ signal, format, ...course }) => course)
      .sort((a, b) => (a.id < b.id ? -1 : 1)),
  };
}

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
