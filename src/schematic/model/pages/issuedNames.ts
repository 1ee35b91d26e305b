import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import {
  componentIdsOfDevice,
  currentSchematicPages,
  linksWithWaiting,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicVersion,
  SheetPage,
} from "../../../foundations/model/scene";
import { refIdsOnPages } from "../devices/deviceLabels";

/**
 * Devices and cables are labelled by the names with which they went out. Most of these stand in the versions
 * of their schematic; its page remembers the others.
 */

/** By device and wire */
export type Names = ReadonlyMap<Id, string>;

export const namesOfVersion = oncePerRecord(
  ({ devices, links, elsewhere }: SchematicVersion): Names =>
    new Map([
      ...refIdsOnPages([{ devices }, ...(elsewhere ? [elsewhere] : [])]),
      ...numbersOf(links),
    ]),
);

/** What no other device of the page is called again */
export function issuedNamesOf({ versions, issuedNames = {} }: SchematicDocument): Set<string> {
  const left = versions.slice(0, -1).flatMap((version) => [...namesOfVersion(version).values()]);
  return new Set([...left, ...Object.values(issuedNames)]);
}

/** When a sheet goes out: its tables, walls and plans name devices and cables too. */
export function rememberIssuedNames(scene: Scene, { tables, viewports }: SheetPage): void {
  const isListed = tables.some(({ type = "sheetIndex" }) => type !== "sheetIndex");
  const showsRooms = viewports.some(({ view }) => view !== "schematic" && view !== "plate");
  const isNamed = (device: SchematicDevice) =>
    isListed || (showsRooms && componentIdsOfDevice(device).length > 0);
  const pages = currentSchematicPages(scene);
  const refIds = refIdsOnPages(pages);
  for (const page of pages) {
    const names = [
      ...page.devices.filter(isNamed).map(({ id }) => [id, refIds.get(id) ?? ""] as const),
      ...(isListed ? numbersOf(linksWithWaiting(page)) : []),
    ];
    if (names.length > 0) page.issuedNames = { ...page.issuedNames, ...Object.fromEntries(names) };
  }
}

/**
 * After an edit: a device has come from a page that went out. No other gets its name later, nor that of
 * those with which it went out.
 */
export function takeIssuedNamesAlong(
  pages: readonly SchematicDocument[],
  formerPages: readonly SchematicDocument[],
  issuedPages: readonly SchematicDocument[],
): void {
  for (const page of pages) {
    const former = formerPages.find(({ id }) => id === page.id);
    const known = new Set(former?.devices.map(({ id }) => id));
    const come = new Set(page.devices.flatMap(({ id }) => (known.has(id) ? [] : id)));
    if (come.size === 0) continue;
    const sources = issuedPages.filter(
      ({ id, versions }) =>
        id !== page.id && versions.some(({ devices }) => devices.some((one) => come.has(one.id))),
    );
    for (const { versions, issuedNames } of sources) {
      const names = versions.flatMap((version) => [...namesOfVersion(version)]);
      page.issuedNames = { ...issuedNames, ...Object.fromEntries(names), ...page.issuedNames };
    }
  }
}

function numbersOf(links: readonly SchematicLink[]): [Id, string][] {
  return links.flatMap(({ id, cableId }) => (cableId ? [[id, cableId]] : []));
}
