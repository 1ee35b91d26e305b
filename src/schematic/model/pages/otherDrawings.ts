import { copyRecords, isSameTree } from "../../../foundations/model/editing/recordCopies";
import { currentSchematicPages } from "../../../foundations/model/editing/schematicRecords";
import { findVersion } from "../../../foundations/model/editing/versions";
import type {
  Id,
  LinkEnd,
  OtherDrawings,
  Scene,
  SchematicDevice,
  SchematicDocument,
} from "../../../foundations/model/scene";
import { keepRefIdsOfOldVersions } from "../devices/componentRefIds";
import { followDrawing, isSameDevice, masterDeviceId } from "../devices/deviceCopies";
import { type DrawingContext, schematicLayoutContext } from "../devices/deviceLookups";
import { linkEnds } from "../wires/wireEnds";
import {
  newSchematicPage,
  patchSchematicPage,
  schematicPagesInWork,
  schematicVersions,
} from "./schematicPages";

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

/**
 * The devices of the page as other pages draw them, with the wires there. Those that it has lost since it
 * knew them may come back, and so keep their jacks.
 */
export function otherDrawings(
  scene: Scene,
  page: SchematicDocument,
  ownDevices = page.devices,
  known: readonly SchematicDevice[] = [],
): OtherDrawings {
  const others = currentSchematicPages(scene).filter((other) => other !== page);
  const [isShown, isKnown] = [isOneOf(ownDevices), isOneOf([...ownDevices, ...known])];
  const devices = others.flatMap((other) => other.devices).filter(isKnown);
  const ids = new Set(devices.map(({ id }) => id));
  const links = others
    .flatMap((other) => other.links)
    .filter((link) => linkEnds(link).some(({ deviceId }) => ids.has(deviceId)));
  return copyRecords({
    devices: devices.map((device) => (isShown(device) ? { ...device, ports: [] } : device)),
    links: links.map(({ id, from, to, signal, format, renderMode }) => {
      return { id, from, ...(to && { to }), signal, format, renderMode };
    }),
  });
}

/** Tells whether a device is one of these, whichever of its drawings is the first by now. */
function isOneOf(devices: readonly SchematicDevice[]): (device: SchematicDevice) => boolean {
  const ids = new Set(devices.flatMap((device) => [device.id, masterDeviceId(device)]));
  return (device) => ids.has(device.id) || ids.has(masterDeviceId(device));
}

// ── Edits of a version that was left ─────────────────────────────────────────

/**
 * The project as the open version of a page knows it: other pages draw its devices as they did when it was
 * left. So an edit of it finds these whole, and nothing of today comes into it.
 *
 *   version 1 ── device, other drawings of then ──► edit ──► version 1, what it knows of other pages
 */
export function withDrawingsOfThen(scene: Scene, page: SchematicDocument): Scene {
  const known = findVersion(page, page.currentVersionId)?.elsewhere;
  if (!known) return scene;
  const present = currentSchematicPages(scene);
  // The pages that drew them may be gone.
  const pages =
    present.length > 1 ? present : [page, { ...newSchematicPage(), id: `${page.id}-2` }];
  const others = pages.filter((other) => other !== page);

  const isOfPage = isOneOf([...page.devices, ...known.devices]);
  const strangers = others.flatMap(({ devices }) => devices).filter((device) => !isOfPage(device));
  const strangerIds = new Set(strangers.map(({ id }) => id));
  const devicesThen = known.devices.map((device) => wholeDrawing(device, page.devices));
  // Their numbers are taken, although no version keeps them.
  const cableIds = new Map(
    others.flatMap(({ links }) => links.map((one) => [one.id, one.cableId])),
  );
  const linksThen = known.links.map((link) => ({ ...link, cableId: cableIds.get(link.id) }));

  const pageOf = ({ id }: SchematicDevice) =>
    others.find(({ devices }) => devices.some((device) => device.id === id)) ?? others[0];
  const asThen = (other: SchematicDocument) => {
    const drawn = devicesThen.filter((device) => pageOf(device) === other);
    const drawnIds = new Set(drawn.map(({ id }) => id));
    const isAmong = (ids: ReadonlySet<Id>) => (end: LinkEnd) => ids.has(end.deviceId);
    return patchSchematicPage(other, {
      devices: [...other.devices.filter(({ id }) => strangerIds.has(id)), ...drawn],
      links: [
        ...other.links.filter((link) => linkEnds(link).every(isAmong(strangerIds))),
        ...linksThen.filter((link) => linkEnds(link).some(isAmong(drawnIds))),
      ],
    });
  };
  const schematicDocuments = pages.map((each) => (each === page ? page : asThen(each)));
  return { ...scene, schematicDocuments };
}

/** Its jacks are those of the page's own drawing. */
function wholeDrawing(
  device: SchematicDevice,
  drawings: readonly SchematicDevice[],
): SchematicDevice {
  const whole = copyRecords(device);
  const own = drawings.find((drawing) => isSameDevice(drawing, device));
  if (own) followDrawing(whole, own);
  return whole;
}

/** After such an edit: the page, whose version knows what has become of its devices on other pages. */
export function withKnownDrawings(
  page: SchematicDocument,
  { scene, before }: Record<"scene" | "before", Scene>,
): SchematicDocument {
  const version = findVersion(page, page.currentVersionId);
  const known = version?.elsewhere;
  if (!known) return page;
  const [was, elsewhere] = [before, scene].map(
    (each) => each.schematic && otherDrawings(each, each.schematic, undefined, known.devices),
  );
  if (!elsewhere || isSameTree(was, elsewhere)) return page;
  const versions = page.versions.map((each) => (each === version ? { ...each, elsewhere } : each));
  return { ...page, versions };
}
