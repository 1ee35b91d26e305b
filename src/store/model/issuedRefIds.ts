import { oncePerRecord } from "../../foundations/model/editing/keptValues";
import { isSameTree } from "../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../foundations/model/editing/schematicRecords";
import { issuedVersionIds } from "../../foundations/model/paper/sheetViewports";
import type { Id, Scene, SchematicDevice, SchematicDocument } from "../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../../schematic/model/devices/deviceCopies";
import {
  isCountedRefId,
  RefIdSeries,
  refIdsOnPages,
} from "../../schematic/model/devices/deviceLabels";

/**
 * While a page is drawn, the ids of its devices are counted anew with every edit. Once it went out,
 * cables are labelled by them: its devices keep them from then on, as if they had been typed, and no
 * new device gets that of one which is gone.
 *
 *   went out           SPK-1   SPK-2   SPK-3
 *   counted            SPK-1           SPK-2   SPK-3 (new)
 *   what edits leave   SPK-1           SPK-3   SPK-4 (new)
 */

type RefIds = ReadonlyMap<Id, string>;

/** After an edit. Changes the scene. */
export function keepIssuedRefIds(scene: Scene, before: Scene): void {
  const [pages, formerPages] = [currentSchematicPages(scene), currentSchematicPages(before)];
  if (isSameTree(countedFields(pages), countedFields(formerPages))) return;
  const issuedPages = findIssuedPages(before, formerPages);
  if (issuedPages.length === 0) return;

  const [shown, shownBefore] = [refIdsOnPages(pages), refIdsOnPages(formerPages)];
  for (const former of issuedPages) {
    const page = pages.find(({ id }) => id === former.id);
    // Old content that has come into work shows what it went out with.
    if (!page || page.versions.at(-1)?.id !== former.versions.at(-1)?.id) continue;
    keepOnPage(pages, page, { shown, issued: issuedRefIds(former, shownBefore) });
  }
}

/** All that ids are counted from */
function countedFields(pages: readonly SchematicDocument[]) {
  return pages.map(({ devices }) =>
    devices.flatMap(({ id, role, refId, impersonatesId }) => [id, role, refId, impersonatesId]),
  );
}

function findIssuedPages(
  scene: Scene,
  pages: readonly SchematicDocument[],
): readonly SchematicDocument[] {
  return pages.filter(
    ({ id, versions }) => versions.length > 1 || issuedVersionIds(scene, id).size > 0,
  );
}

/** By version, the one in work last: there, an id that was typed is none to go back to. */
function issuedRefIds({ versions, devices }: SchematicDocument, shown: RefIds): RefIds[] {
  const untyped = devices.filter(({ refId }) => !refId?.trim());
  const inWork = new Map(untyped.map(({ id }) => [id, shown.get(id) ?? ""]));
  return [...versions.slice(0, -1).map(refIdsOfVersion), inWork];
}

const refIdsOfVersion = oncePerRecord(
  ({ devices, elsewhere }: SchematicDocument["versions"][number]): RefIds =>
    refIdsOnPages([{ devices }, ...(elsewhere ? [elsewhere] : [])]),
);

function isCounted(device: SchematicDevice): boolean {
  return !isDeviceCopy(device) && !device.refId?.trim();
}

function keepOnPage(
  pages: readonly SchematicDocument[],
  page: SchematicDocument,
  { shown, issued }: { shown: RefIds; issued: readonly RefIds[] },
): void {
  const refIds = refIdsToShow(pages, page, issued);
  // Wall plates are counted too, but go by their names.
  const named = [...refIds].filter(([{ wallplateId }]) => !wallplateId);
  const isChanged = ([{ id }, refId]: [SchematicDevice, string]) => refId !== shown.get(id);
  const changedRoles = new Set(named.filter(isChanged).map(([{ role }]) => role));
  for (const [device, refId] of named) {
    if (changedRoles.has(device.role)) device.refId = refId;
  }
}

/** Of all devices of the page but those with an id that was typed */
function refIdsToShow(
  pages: readonly SchematicDocument[],
  page: SchematicDocument,
  issued: readonly RefIds[],
): Map<SchematicDevice, string> {
  const series = new RefIdSeries();
  const drawn = new Set(page.devices.map(masterDeviceId));
  for (const { id, refId } of pages.flatMap(({ devices }) => devices)) {
    if (drawn.has(id) && refId?.trim()) series.take(refId.trim());
  }
  const former = new Map(issued.flatMap((refIds) => [...refIds]));
  const counted = page.devices.filter(isCounted);
  const refIds = new Map<SchematicDevice, string>();
  for (const device of counted) {
    const refId = former.get(device.id) ?? "";
    const isKept = isCountedRefId(refId, device.role) && !series.isTaken(refId);
    if (isKept) refIds.set(device, series.take(refId));
  }
  for (const refId of issued.flatMap((known) => [...known.values()])) series.take(refId);
  for (const device of counted) {
    if (!refIds.has(device)) refIds.set(device, series.next(device.role));
  }
  return refIds;
}
