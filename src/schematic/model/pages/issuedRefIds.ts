import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import { sheetsShowing } from "../../../foundations/model/paper/sheetViewports";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicVersion,
} from "../../../foundations/model/scene";
import { isDeviceCopy, masterDeviceId } from "../devices/deviceCopies";
import {
  isCountedRefId,
  keepRefIdOfCopied,
  RefIdSeries,
  refIdsOnPages,
} from "../devices/deviceLabels";
import { type Names, namesOfVersion, takeIssuedNamesAlong } from "./issuedNames";

/**
 * While a page is drawn, the ids of its devices are counted anew with every edit. Once it went out,
 * cables are labelled by them: its devices keep them from then on, as if they had been typed, and no
 * new device gets that of one which is gone.
 *
 *   went out           SPK-1   SPK-2   SPK-3
 *   counted            SPK-1           SPK-2   SPK-3 (new)
 *   what edits leave   SPK-1           SPK-3   SPK-4 (new)
 */

/** After an edit. It found the project as it was `before`, where the user may have seen an older version. */
export function keepRefIdsAfterEdit(scene: Scene, before: Scene, shown: Scene): void {
  const [pages, formerPages] = [currentSchematicPages(scene), currentSchematicPages(before)];
  if (isSameTree(countedFields(pages), countedFields(formerPages))) return;
  keepIssuedRefIds(scene, before, shown);
  // An id that was typed has gone: where the device is drawn on other pages too, it needs the next one.
  const typedBefore = new Set(
    formerPages.flatMap(({ devices }) => devices.flatMap(({ id, refId }) => (refId ? id : []))),
  );
  for (const device of pages.flatMap(({ devices }) => devices)) {
    if (isCounted(device) && typedBefore.has(device.id)) keepRefIdOfCopied(scene, device.id);
  }
}

function keepIssuedRefIds(scene: Scene, before: Scene, shown: Scene): void {
  const [pages, formerPages] = [currentSchematicPages(scene), currentSchematicPages(before)];
  const issuedPages = formerPages.filter(
    ({ id, versions, issuedNames }) =>
      versions.length > 1 || issuedNames || sheetsShowing(before, id).issued.length > 0,
  );
  if (issuedPages.length === 0) return;
  takeIssuedNamesAlong(pages, formerPages, issuedPages);

  const [refIds, formerRefIds] = [refIdsOnPages(pages), refIdsOnPages(formerPages)];
  for (const former of issuedPages) {
    const page = pages.find(({ id }) => id === former.id);
    if (!page) continue;
    // A version that was added is a copy of the one that was open.
    const source =
      findVersion(former, page.currentVersionId) ??
      findVersion(former, shown.schematic?.currentVersionId);
    keepOnPage(pages, page, { refIds, issued: issuedRefIds(former, formerRefIds, source) });
  }
}

/** All that ids are counted from */
function countedFields(pages: readonly SchematicDocument[]) {
  return pages.map(({ devices }) =>
    devices.flatMap(({ id, role, refId, impersonatesId }) => [id, role, refId, impersonatesId]),
  );
}

/**
 * By version, from the one that the page goes on from to the first. In the one that was edited, an id that
 * was typed is none to go back to.
 */
function issuedRefIds(
  { versions, currentVersionId, devices, issuedNames = {} }: SchematicDocument,
  refIds: Names,
  source: SchematicVersion | undefined,
): Names[] {
  const untyped = devices.filter(({ refId }) => !refId?.trim());
  const edited = new Map(untyped.map(({ id }) => [id, refIds.get(id) ?? ""]));
  const others = versions.filter(({ id }) => id !== currentVersionId).toReversed();
  const continued = others.filter((version) => version === source);
  return [
    ...continued.map(namesOfVersion),
    edited,
    ...others.map(namesOfVersion),
    new Map(Object.entries(issuedNames)),
  ];
}

function isCounted(device: SchematicDevice): boolean {
  return !isDeviceCopy(device) && !device.refId?.trim();
}

function keepOnPage(
  pages: readonly SchematicDocument[],
  page: SchematicDocument,
  { refIds, issued }: { refIds: Names; issued: readonly Names[] },
): void {
  const kept = refIdsToShow(pages, page, issued);
  // Wall plates are counted too, but go by their names.
  const drawings = pages.flatMap(({ devices }) => devices).filter((device) => !device.wallplateId);
  const changedRoles = new Set<string>();
  for (const drawing of drawings) {
    const refId = kept.get(masterDeviceId(drawing));
    if (refId && refId !== refIds.get(drawing.id)) changedRoles.add(drawing.role);
  }
  for (const device of drawings) {
    const refId = kept.get(device.id);
    if (refId && changedRoles.has(device.role)) device.refId = refId;
  }
}

/**
 * Of all devices of the page but those with an id that was typed. Two pages may have sent out one id each:
 * where a device of the other one is drawn too, both keep it.
 */
function refIdsToShow(
  pages: readonly SchematicDocument[],
  page: SchematicDocument,
  issued: readonly Names[],
): Map<Id, string> {
  const series = new RefIdSeries();
  for (const refId of typedRefIds(page.devices)) series.take(refId);
  const counted = page.devices.filter(isCounted);
  const refIds = new Map<Id, string>();
  for (const known of issued) {
    for (const device of counted) {
      const refId = known.get(device.id) ?? "";
      const isFree = isCountedRefId(refId, device.role) && !series.isTaken(refId);
      if (isFree && !refIds.has(device.id)) refIds.set(device.id, series.take(refId));
    }
  }

  const drawn = new Set(page.devices.map(masterDeviceId));
  const masters = pages.flatMap(({ devices }) => devices).filter(({ id }) => drawn.has(id));
  const usedIds = [...typedRefIds(masters), ...issued.flatMap((known) => [...known.values()])];
  for (const refId of usedIds) series.take(refId);
  for (const device of counted) {
    if (!refIds.has(device.id)) refIds.set(device.id, series.next(device.role));
  }
  return refIds;
}

function typedRefIds(devices: readonly SchematicDevice[]): string[] {
  return devices.flatMap(({ refId }) => refId?.trim() || []);
}
