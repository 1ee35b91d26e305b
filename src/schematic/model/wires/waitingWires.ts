import { copyRecords } from "../../../foundations/model/editing/recordCopies";
import { patchRecord } from "../../../foundations/model/editing/recordPatches";
import {
  allSchematicDevices,
  currentSchematicPages,
  linksWithWaiting,
} from "../../../foundations/model/editing/schematicRecords";
import type {
  DevicePort,
  Id,
  LinkEnd,
  Scene,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
  WaitingLink,
} from "../../../foundations/model/scene";
import { plateConnectionPortSpec } from "../../../plates/model/jackOrder";
import type { SignalItem } from "../../../signals/model/standards/signalLookups";
import { sharedPortKey, usedPortKey, usedPortKeysAcrossCopies } from "../devices/deviceCopies";
import { plateDevicePortId } from "../geometry/plateBlock";
import { signalsCompatible } from "./connectionRules";
import { flagLinksBetweenPages } from "./flagWires";
import { keepWaiting, placeLinkCopies } from "./pageWireEdits";
import { linkEnds } from "./wireEnds";

/** What can't be told of a wire any more once another version is up */
type WireRemark = Pick<WaitingLink, "sharesJack" | "misfits">;
export type WireRemarks = ReadonlyMap<Id, WireRemark>;

type DevicesAndLinks = Pick<SchematicContent, "devices" | "links">;

/** To be asked for before that: with a device goes what it has in common with others. */
export function remarksOnAllWires(scene: Scene): WireRemarks {
  const devices = allSchematicDevices(scene);
  const links = currentSchematicPages(scene).flatMap((page) => page.links);
  return remarksOnWires({ devices, links }, scene.schematicStandards);
}

export function remarksOnWires(
  { devices, links }: DevicesAndLinks,
  standards: SchematicStandards,
): WireRemarks {
  const sharing = findSharingWires(devices, links);
  const misfits = findMisfits({ devices, links }, standards);
  const remarkOn = ({ id }: SchematicLink): WireRemark => ({
    ...(sharing.has(id) && { sharesJack: true }),
    ...(misfits.has(id) && { misfits: true }),
  });
  return new Map(links.map((link) => [link.id, remarkOn(link)]));
}

/** The wires with company at one of their jacks, as those of loudspeakers in parallel have */
function findSharingWires(
  allDevices: readonly SchematicDevice[],
  links: readonly SchematicLink[],
): ReadonlySet<Id> {
  const devices = new Map(allDevices.map((device) => [device.id, device]));
  const wiresAtJack = new Map<string, Set<Id>>();
  for (const link of links) {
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

/** The wires whose jacks don't meet. Those that somebody has forced are none of them. */
function findMisfits(
  { devices, links }: DevicesAndLinks,
  standards: SchematicStandards,
): ReadonlySet<Id> {
  const jacks = jacksOf(devices);
  const misfits = links.filter((link) => {
    const [from, to] = linkEnds(link).map((end) => jacks.get(jackKey(end)));
    return !link.forced && from && to && !signalsCompatible(from, to, standards);
  });
  return new Set(misfits.map(({ id }) => id));
}

function jacksOf(devices: readonly SchematicDevice[]): ReadonlyMap<string, DevicePort> {
  return new Map(
    devices.flatMap(({ id, ports }) => ports.map((port) => [usedPortKey(id, port.id), port])),
  );
}

function jackKey({ deviceId, portId }: LinkEnd): string {
  return usedPortKey(deviceId, portId);
}

/**
 * Old content of a page or of a wall plate comes into work, and may lack a jack to which a wire of the
 * other drawings leads, or have one there that the wire doesn't fit. Such a wire waits on its page, out
 * of sight, and is back with its jack. It goes if no version has that jack any more.
 */
export function settleWaitingWires(scene: Scene, former: WireRemarks): void {
  const pages = currentSchematicPages(scene);
  const devices = allSchematicDevices(scene);
  const jacks = jacksOf(devices);
  const waiting = new Map(
    pages.flatMap(({ waitingLinks = [] }) => waitingLinks.map((each) => [each.link.id, each])),
  );
  const remarkOn = ({ id }: SchematicLink): WireRemark => {
    const { sharesJack, misfits } = waiting.get(id) ?? former.get(id) ?? {};
    return { ...(sharesJack && { sharesJack }), ...(misfits && { misfits }) };
  };
  const links = pages.flatMap(linksWithWaiting);
  const misfitting = findMisfits({ devices, links }, scene.schematicStandards);
  const hasJacks = (link: SchematicLink) =>
    linkEnds(link).every((end) => jacks.has(jackKey(end))) &&
    (!misfitting.has(link.id) || remarkOn(link).misfits === true);

  const canComeBack = jacksOfAllVersions(scene);
  const drawn = pages.flatMap((page) => page.links);
  const taken = usedPortKeysAcrossCopies(
    devices,
    drawn.filter((link) => !waiting.has(link.id) && hasJacks(link)),
  );
  const drawnIds = new Set(drawn.map(({ id }) => id));
  const isBack = ({ link, sharesJack, awaitsPage }: WaitingLink) => {
    if (!hasJacks(link) || (awaitsPage && !drawnIds.has(link.id))) return false;
    const keys = endKeys(link);
    // Somebody may have put another wire there since.
    if (!link.forced && !sharesJack && keys.some((key) => taken.has(key))) return false;
    for (const key of keys) taken.add(key);
    return true;
  };
  const back = new Set([...waiting.values()].filter(isBack).map(({ link }) => link.id));
  for (const page of pages) {
    bringBack(page, back);
    const isAside = (link: SchematicLink) =>
      !hasJacks(link) || (waiting.has(link.id) && !back.has(link.id));
    setAside(page, { isAside, remarkOn });
    keepWaiting(page, (link) => canComeBack(link, remarkOn(link)));
  }
  // Meanwhile one of its devices may have moved to another page.
  for (const id of back) placeLinkCopies(scene, id);
  flagLinksBetweenPages(scene, [...back]);
}

/** Whether some version has jacks that a wire fits. Those of wall plates are in versions of the plate. */
function jacksOfAllVersions(scene: Scene): (link: SchematicLink, remark: WireRemark) => boolean {
  const devices = currentSchematicPages(scene)
    .flatMap(({ versions }) => versions)
    .flatMap((version) => version.devices);
  const plates = new Map(scene.wallplates?.map((plate) => [plate.id, plate]));
  const jacks = new Map<Id, SignalItem[]>();
  const add = (id: Id, jack: SignalItem) => {
    const known = jacks.get(id);
    if (known) known.push(jack);
    else jacks.set(id, [jack]);
  };
  for (const { id, ports, wallplateId } of [...allSchematicDevices(scene), ...devices]) {
    const plate = plates.get(wallplateId ?? "");
    for (const connection of plate?.versions.flatMap(({ connections }) => connections) ?? []) {
      add(plateDevicePortId(id, connection.id), plateConnectionPortSpec(connection));
    }
    if (!plate) for (const port of ports) add(port.id, port);
  }
  return (link, { misfits }) => {
    const ends = linkEnds(link).map(({ portId }) => jacks.get(portId) ?? []);
    if (ends.some((known) => known.length === 0)) return false;
    const [from = [], to] = ends;
    if (!to || link.forced || misfits) return true;
    return from.some((a) => to.some((b) => signalsCompatible(a, b, scene.schematicStandards)));
  };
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
    remarkOn: (link: SchematicLink) => WireRemark;
  },
): void {
  const leaving = page.links.flatMap((link, at) =>
    wires.isAside(link) ? { at, link, ...wires.remarkOn(link) } : [],
  );
  if (leaving.length === 0) return;
  const gone = new Set(leaving.map(({ link }) => link.id));
  keepWaiting(page, ({ id }) => !gone.has(id));
  page.links = page.links.filter(({ id }) => !gone.has(id));
  page.waitingLinks = [...(page.waitingLinks ?? []), ...leaving].sort((a, b) => a.at - b.at);
}

/**
 * A wire between two pages stands on both. Where one of them has come up at another version, the
 * other one tells which of these wires there are, and how they run. One that it lacks waits: it may come up
 * at a version with it, too.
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

  /** Meanwhile an end may have been moved to another device, here or elsewhere. */
  const asOfToday = (link: SchematicLink): SchematicLink[] => {
    const other = others.get(link.id);
    if (other) return homesOf(other).has(page) ? [copyRecords(other)] : [];
    const standsOn = homesOf(link);
    return standsOn.size === 0 || (standsOn.size === 1 && standsOn.has(page)) ? [link] : [];
  };
  const isLacking = (link: SchematicLink) => !others.has(link.id) && homesOf(link).size > 1;

  const own = page.links.flatMap(asOfToday);
  const lacking = page.links.flatMap((link, at) =>
    isLacking(link) ? { at, link, awaitsPage: true } : [],
  );
  const waiting = (page.waitingLinks ?? []).flatMap(({ awaitsPage, ...each }) =>
    isLacking(each.link)
      ? { ...each, awaitsPage: true }
      : asOfToday(each.link).map((link) => ({ ...each, link })),
  );
  const aside = [...waiting, ...lacking].sort((a, b) => a.at - b.at);
  patchRecord(page, { waitingLinks: aside.length > 0 ? aside : undefined });
  const known = new Set(linksWithWaiting({ ...page, links: own }).map(({ id }) => id));
  const awaiting = new Set(pages.flatMap(linksAwaitingPage).map(({ id }) => id));
  const missing = [...others.values()].filter(
    (link) => !known.has(link.id) && !awaiting.has(link.id) && homesOf(link).has(page),
  );
  page.links = [...own, ...copyRecords(missing)];
}

/** The wires that the page at their other end lacks */
export function linksAwaitingPage({ waitingLinks = [] }: SchematicContent): SchematicLink[] {
  return waitingLinks.flatMap(({ link, awaitsPage }) => (awaitsPage ? link : []));
}
