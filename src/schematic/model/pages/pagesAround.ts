import { isOlderVersion } from "../../../foundations/model/editing/versions";
import type { Id, Scene, SchematicDocument } from "../../../foundations/model/scene";
import { type DrawingContext, schematicLayoutContext } from "../devices/deviceLookups";
import { linkEnds } from "../wires/wireEnds";
import { patchSchematicPage, schematicPagesInWork, schematicVersions } from "./schematicPages";

/** All that tells how the page looks in one of its versions, in the open one if none is named. */
export function layoutContextAt(
  scene: Scene,
  page: SchematicDocument | null,
  versionId: Id | undefined = page?.currentVersionId,
): DrawingContext {
  const schematic = page ? schematicVersions.at(page, versionId) : undefined;
  const schematicDocuments = pagesAround(scene, schematic);
  return schematicLayoutContext({ ...scene, schematic, schematicDocuments });
}

/**
 * The page as it is, among all others in work. Devices of an older version may stand on other pages by now:
 * then they are on this one alone.
 */
export function pagesAround(scene: Scene, page: SchematicDocument | undefined) {
  const pages = schematicPagesInWork(scene);
  if (!page) return pages;
  if (!isOlderVersion(page, page.currentVersionId)) {
    return pages.map((one) => (one.id === page.id ? page : one));
  }
  const ids = new Set(page.devices.map(({ id }) => id));
  return pages.map((other) => {
    if (other.id === page.id) return page;
    const devices = other.devices.filter(({ id }) => !ids.has(id));
    const links = other.links.filter(
      (link) => !linkEnds(link).some((end) => ids.has(end.deviceId)),
    );
    return patchSchematicPage(other, { devices, links });
  });
}
