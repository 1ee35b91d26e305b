import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import { findVersion, isHeldApart } from "../../../foundations/model/editing/versions";
import type {
  Id,
  OtherDrawings,
  Scene,
  SchematicDocument,
  SchematicVersion,
} from "../../../foundations/model/scene";
import { keepRefIdsOfOldVersions } from "../devices/componentRefIds";
import { masterDeviceId } from "../devices/deviceCopies";
import { type SchematicLayoutContext, schematicLayoutContext } from "../devices/deviceLookups";
import { linkEnds } from "../wires/wireEnds";
import { schematicVersions } from "./schematicPages";

/**
 * How a page looks depends on what other pages draw of the same devices. A version therefore keeps
 * what it took from them when it was left: sheets that show it go on to look the same.
 */

export function addSchematicVersion(scene: Scene, page: SchematicDocument): SchematicVersion {
  return leaveVersion(page, otherDrawings(scene, page), () => schematicVersions.append(page));
}

/** One that was only looked at keeps what it has kept already. */
export function leaveVersion<T>(
  page: SchematicDocument,
  elsewhere: OtherDrawings,
  leave: () => T,
): T {
  const version = schematicVersions.current(page);
  const kept = version.elsewhere;
  version.elsewhere = elsewhere;
  const isLookedAt = schematicVersions.isOnlyLookedAt(page);
  const result = leave();
  if (kept && isLookedAt) version.elsewhere = kept;
  return result;
}

/** Versions of projects that were saved without it keep what they take from other pages today. */
export function keepOtherDrawings(scene: Scene): void {
  keepRefIdsOfOldVersions(scene);
  for (const page of currentSchematicPages(scene)) {
    for (const version of page.versions) {
      if (version.id === page.currentVersionId) continue;
      version.elsewhere ??= otherDrawings(scene, page, version.devices);
    }
  }
}

/** All that tells how a version of the page looks; without a version, how the page does now. */
export function layoutContextAt(
  scene: Scene,
  page: SchematicDocument | null,
  versionId: Id | undefined,
): SchematicLayoutContext {
  const elsewhere = page && findVersion(page, versionId)?.elsewhere;
  if (!elsewhere || !isHeldApart(page, versionId)) return schematicLayoutContext(scene);
  const { devices, links } = schematicVersions.at(page, versionId);
  return {
    allDevices: [...devices, ...elsewhere.devices],
    allLinks: [...links, ...elsewhere.links],
    standards: scene.schematicStandards,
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
