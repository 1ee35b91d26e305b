import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  LinkEnd,
  Scene,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { documentOfDevice } from "../devices/deviceLookups";
import { ensureSchematicPages } from "../pages/schematicPages";
import { normalizePortDirections } from "./portUpdates";
import { type EndName, linkEnds } from "./wireEnds";

/**
 * A wire between devices of two pages stands on both, as one record on each, with the same id.
 * Everything here keeps these records equal.
 */
export function editLinkEverywhere(
  scene: Scene,
  linkId: Id,
  edit: (link: SchematicLink) => void,
): void {
  for (const page of ensureSchematicPages(scene)) {
    const link = page.links.find(({ id }) => id === linkId);
    if (link) edit(link);
  }
}

/**
 * Changes one end of a wire on every page. The other flags of its cable stand at the same place,
 * so their ends at this device change with it.
 */
export function editLinkEndpoints(
  scene: Scene,
  { linkId, end }: { linkId: Id; end: EndName },
  change: (end: LinkEnd) => void,
): void {
  for (const { links } of ensureSchematicPages(scene)) {
    const link = links.find(({ id }) => id === linkId);
    const deviceId = link?.[end]?.deviceId;
    if (!link || !deviceId) continue;
    const flags = links.filter(
      (other) =>
        other !== link &&
        link.combineId &&
        other.combineId === link.combineId &&
        other.renderMode === "tag",
    );
    for (const atDevice of [link, ...flags].flatMap(linkEnds)) {
      if (atDevice.deviceId === deviceId) change(atDevice);
    }
  }
}

/** Takes wires off all pages. */
export function removeLinks(scene: Scene, isRemoved: (link: SchematicLink) => boolean): void {
  for (const page of ensureSchematicPages(scene)) {
    if (!page.links.some(isRemoved)) continue;
    page.links = page.links.filter((link) => !isRemoved(link));
  }
  normalizePortDirections(scene);
}

/** The wire as the first page that holds it has it. */
export function findSchematicLink(scene: Scene, linkId: Id): SchematicLink | undefined {
  for (const page of currentSchematicPages(scene)) {
    const link = page.links.find(({ id }) => id === linkId);
    if (link) return link;
  }
  return undefined;
}

/** Puts the wire on the pages of its devices, and takes it off all others. */
export function placeLinkCopies(scene: Scene, linkId: Id): void {
  const link = findSchematicLink(scene, linkId);
  if (!link) return;
  const targets = pagesOfLink(scene, link);
  if (targets.size === 0) return;
  for (const page of ensureSchematicPages(scene)) {
    const isHeld = page.links.some(({ id }) => id === linkId);
    if (isHeld === targets.has(page)) continue;
    if (isHeld) page.links = page.links.filter(({ id }) => id !== linkId);
    else page.links.push(copyRecords(link));
  }
}

/** The pages that hold the devices of a wire: two when it runs from page to page. */
export function pagesOfLink(scene: Scene, link: SchematicLink): Set<SchematicDocument> {
  return new Set(linkEnds(link).flatMap((end) => documentOfDevice(scene, end.deviceId) ?? []));
}
