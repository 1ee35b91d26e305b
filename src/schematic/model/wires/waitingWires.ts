import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import {
  allSchematicDevices,
  currentSchematicPages,
  linksWithWaiting,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  Id,
  Scene,
  SchematicDocument,
  SchematicLink,
  WaitingLink,
} from "../../../foundations/model/scene";
import { sharedPortKey, usedPortKey, usedPortKeysAcrossCopies } from "../devices/deviceCopies";
import { plateDevicePortId } from "../geometry/plateBlock";
import { flagLinksBetweenPages } from "./flagWires";
import { keepWaiting, placeLinkCopies } from "./pageWireEdits";
import { linkEnds } from "./wireEnds";

/**
 * The wires with company at one of their jacks, as those of loudspeakers in parallel have. To be
 * asked for before another version comes up: with a device goes what it has in common with others.
 */
export function findSharingWires(scene: Scene): ReadonlySet<Id> {
  const devices = new Map(allSchematicDevices(scene).map((device) => [device.id, device]));
  const wiresAtJack = new Map<string, Set<Id>>();
  for (const link of currentSchematicPages(scene).flatMap((page) => page.links)) {
    for (const { deviceId, portId, side } of linkEnds(link)) {
      const device = devices.get(deviceId);
      if (!device) continue;
      const jack = sharedPortKey(device, portId, side);
      wiresAtJack.set(jack, (wiresAtJack.get(jack) ?? new Set()).add(link.id));
    }
  }
  const shared = [...wiresAtJack.values()].filter(({ size }) => size > 1);
  return new Set(shared.flatMap((ids) => [...ids]));
}

/**
 * Old content of a page or of a wall plate comes into work, and may lack a jack to which a wire of the
 * other drawings leads. Such a wire waits on its page, out of sight, and is back with its jack. It goes
 * if no version has that jack any more.
 */
export function settleWaitingWires(scene: Scene, sharing: ReadonlySet<Id>): void {
  const pages = currentSchematicPages(scene);
  const devices = allSchematicDevices(scene);
  const jacks = new Set(
    devices.flatMap(({ id, ports }) => ports.map((port) => usedPortKey(id, port.id))),
  );
  const hasJacks = (link: SchematicLink) =>
    linkEnds(link).every(({ deviceId, portId }) => jacks.has(usedPortKey(deviceId, portId)));

  const canComeBack = jacksOfAllVersions(scene);
  const waiting = new Map(
    pages.flatMap(({ waitingLinks = [] }) => waitingLinks.map((each) => [each.link.id, each])),
  );
  const drawn = pages.flatMap((page) => page.links);
  const taken = usedPortKeysAcrossCopies(
    devices,
    drawn.filter((link) => !waiting.has(link.id) && hasJacks(link)),
  );
  const isBack = ({ link, sharesJack }: WaitingLink) => {
    if (!hasJacks(link)) return false;
    const keys = endKeys(link);
    // Somebody may have put another wire there since.
    if (!link.forced && !sharesJack && keys.some((key) => taken.has(key))) return false;
    for (const key of keys) taken.add(key);
    return true;
  };
  const back = new Set([...waiting.values()].filter(isBack).map(({ link }) => link.id));
  const sharesJack = ({ id }: SchematicLink) => waiting.get(id)?.sharesJack ?? sharing.has(id);
  for (const page of pages) {
    bringBack(page, back);
    const isAside = (link: SchematicLink) =>
      !hasJacks(link) || (waiting.has(link.id) && !back.has(link.id));
    setAside(page, { isAside, sharesJack });
    keepWaiting(page, canComeBack);
  }
  // Meanwhile one of its devices may have moved to another page.
  for (const id of back) placeLinkCopies(scene, id);
  flagLinksBetweenPages(scene, [...back]);
}

/** Whether some version has the jacks of a wire. Those of wall plates are in versions of the plate. */
function jacksOfAllVersions(scene: Scene): (link: SchematicLink) => boolean {
  const devices = currentSchematicPages(scene)
    .flatMap(({ versions }) => versions)
    .flatMap((version) => version.devices);
  const plates = new Map(scene.wallplates?.map((plate) => [plate.id, plate]));
  const jacks = new Set(
    [...allSchematicDevices(scene), ...devices].flatMap(({ id, ports, wallplateId }) => {
      const plate = plates.get(wallplateId ?? "");
      const connectors = plate?.versions.flatMap(({ connections }) => connections);
      return (
        connectors?.map((each) => plateDevicePortId(id, each.id)) ?? ports.map((port) => port.id)
      );
    }),
  );
  return (link) => linkEnds(link).every(({ portId }) => jacks.has(portId));
}

function endKeys(link: SchematicLink): string[] {
  return linkEnds(link).map((end) => usedPortKey(end.deviceId, end.portId, end.side));
}

/** At their old place in the list: the routes of all wires depend on their order. */
function bringBack(page: SchematicDocument, back: ReadonlySet<Id>): void {
  const returning = (page.waitingLinks ?? []).filter(({ link }) => back.has(link.id));
  if (returning.length === 0) return;
  const links = [...page.links];
  for (const { at, link } of returning) {
    if (!links.some(({ id }) => id === link.id)) links.splice(at, 0, link);
  }
  page.links = links;
  keepWaiting(page, ({ id }) => !back.has(id));
}

function setAside(
  page: SchematicDocument,
  wires: {
    isAside: (link: SchematicLink) => boolean;
    sharesJack: (link: SchematicLink) => boolean;
  },
): void {
  const leaving = page.links.flatMap((link, at) =>
    wires.isAside(link) ? { at, link, ...(wires.sharesJack(link) && { sharesJack: true }) } : [],
  );
  if (leaving.length === 0) return;
  const gone = new Set(leaving.map(({ link }) => link.id));
  keepWaiting(page, ({ id }) => !gone.has(id));
  page.links = page.links.filter(({ id }) => !gone.has(id));
  page.waitingLinks = [...(page.waitingLinks ?? []), ...leaving].sort((a, b) => a.at - b.at);
}

/**
 * A wire between two pages stands on both. Where one of them has come up at another version, the
 * other one tells which of these wires there are, and how they run.
 */
export function matchWiresBetweenPages(scene: Scene, page: SchematicDocument): void {
  const pages = currentSchematicPages(scene);
  const homes = new Map(pages.flatMap((home) => home.devices.map(({ id }) => [id, home] as const)));
  const others = new Map(
    pages.flatMap((other) =>
      other === page ? [] : linksWithWaiting(other).map((link) => [link.id, link]),
    ),
  );
  const homesOf = (link: SchematicLink) =>
    new Set(linkEnds(link).flatMap((end) => homes.get(end.deviceId) ?? []));

  const own = page.links.flatMap((link) => {
    const standsOn = homesOf(link);
    if (standsOn.size > 0 && !standsOn.has(page)) return [];
    if (standsOn.size < 2) return link;
    const other = others.get(link.id);
    // Meanwhile its end may have been moved to a device of another page.
    return other && homesOf(other).has(page) ? copyRecords(other) : [];
  });
  keepWaiting(page, (link) => homesOf(link).size < 2 || others.has(link.id));
  const known = new Set(linksWithWaiting({ ...page, links: own }).map(({ id }) => id));
  const missing = [...others.values()].filter(
    (link) => !known.has(link.id) && homesOf(link).has(page),
  );
  page.links = [...own, ...copyRecords(missing)];
}
