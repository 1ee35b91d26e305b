import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import type { Id, OtherDrawings, Scene, SchematicDocument } from "../../../foundations/model/scene";
import { keepRefIdsOfOldVersions } from "../devices/componentRefIds";
import { masterDeviceId } from "../devices/deviceCopies";
import { type DrawingContext, schematicLayoutContext } from "../devices/deviceLookups";
import { linkEnds } from "../wires/wireEnds";
import { schematicPagesInWork, schematicVersions } from "./schematicPages";

/**
 * How a page looks depends on what other pages draw of the same devices. A version therefore keeps
 * what it took from them when it was left: sheets that show it go on to look the same.
 */

/** Versions of projects that were saved without it keep what they take from other pages today. */
export function keepOtherDrawings(scene: Scene): void {
  keepRefIdsOfOldVersions(scene);
  for (const page of currentSchematicPages(scene)) {
    for (const version of page.versions) {
      if (version === page.versions.at(-1)) continue;
      version.elsewhere ??= otherDrawings(scene, page, version.devices);
    }
  }
}

/** All that tells how the page looks in one of its versions, in the open one if none is named. */
export function layoutContextAt(
  scene: Scene,
  page: SchematicDocument | null,
  versionId: Id | undefined = page?.currentVersionId,
): DrawingContext {
  const version = page && findVersion(page, versionId);
  if (!version?.elsewhere || version === page?.versions.at(-1)) {
    const schematicDocuments = schematicPagesInWork(scene);
    const schematic = schematicDocuments.find(({ id }) => id === scene.schematic?.id);
    return schematicLayoutContext({ ...scene, schematic, schematicDocuments });
  }
  const { devices, links } = schematicVersions.at(page as SchematicDocument, versionId);
  return {
    allDevices: [...devices, ...version.elsewhere.devices],
    allLinks: [...links, ...version.elsewhere.links],
    standards: scene.schematicStandards,
    productOverrides: scene.productOverrides,
  };
}

/** The devices of the page as other pages draw them, with the wires there. */
export function otherDrawings(
  scene: Scene,
  page: SchematicDocument,
  ownDevices = page.devices,
): OtherDrawings {
  const shown = new Set(ownDevices.map(masterDeviceId));
  const others = currentSchematicPages(scene).filter((other) => other !== page);
  const devices = others
    .flatMap((other) => other.devices)
    .filter((device) => shown.has(masterDeviceId(device)));
  const ids = new Set(devices.map(({ id }) => id));
  const links = others
    .flatMap((other) => other.links)
    .filter((link) => linkEnds(link).some(({ deviceId }) => ids.has(deviceId)));
  return copyRecords({
    devices: devices.map((device) => ({ ...device, ports: [] })),
    links: links.map(({ id, from, to, signal, format, renderMode }) => {
      return { id, from, ...(to && { to }), signal, format, renderMode };
    }),
  });
}
