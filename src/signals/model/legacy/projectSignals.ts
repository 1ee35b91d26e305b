/*
 * Rewrites an old project record in place, so that its signals use the new formats and connectors.
 * The standards are settled first, because the later steps read or extend them. Jacks of devices
 * and products come next, then wall plates, whose connections overwrite the jacks drawn from them.
 * Wires follow, since they copy signal and format from jacks that must be final by then. Filters
 * are renamed last, and only then does the scene receive its new standards. Cable grades found on
 * jacks travel beside the pages, both for the standards and for the wires.
 */
import {
  filledText,
  listOf,
  type StoredRecord,
} from "../../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../../foundations/model/files/unknownValues";
import type {
  DevicePort,
  Id,
  PortSpec,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { portGroupDirection, portGroupKey } from "../ports/portGroups";
import { isSpeakerPort } from "../ports/portKinds";
import { defaultCableType } from "../standards/connectorLookups";
import { blankFormatId } from "../standards/defaultStandards";
import { type SignalItem, signalOfFormat } from "../standards/signalLookups";
import { migratePlateConnection, migratePort } from "./legacyPorts";
import {
  addLegacyFormat,
  adoptCableGrades,
  type CableGrade,
  convertLegacyStandards,
} from "./legacyStandards";
import {
  formatsOfLegacySignals,
  legacyFormatOfConnector,
  legacySignalClassOf,
} from "./signalTables";

/**
 * Converts all signals of a project of format 10 or older, in place: its standards, the jacks on
 * all pages and products, wall plates, wires and filters. The data can hold anything; what is no
 * record is passed over.
 */
export function migrateProjectSignals(scene: StoredRecord, newStandards: SchematicStandards): void {
  // The old record is kept under its own name, because addLegacyFormat still needs it long after
  // the converted standards exist.
  const legacy = recordOf(scene.schematicStandards);
  const standards = isRecord(scene.schematicStandards)
    ? convertLegacyStandards(legacy)
    : newStandards;
  // Every page has its jacks converted here before a plate or wire is touched. Each entry keeps
  // the page together with the grades its own jacks named, as migrateLinks needs both.
  const pages = schematicPagesAndVersions(scene).map((content) => ({
    content,
    ...migrateDevices(content, standards),
  }));
  const products = recordsIn(Object.values(recordOf(scene.productOverrides)));
  const productGrades = products.flatMap((product) => migrateProduct(product, standards));
  const devices = pages.flatMap(({ content }) => recordsIn(content.devices));
  migratePlates(recordsIn(scene.wallplates), devices, standards);
  adoptCableGrades(standards, [...pages.flatMap(({ grades }) => grades), ...productGrades]);

  // This has to wait for migratePlates, which can still change the format of a jack.
  for (const device of devices) addFormatsOfPorts(device, standards, legacy);
  for (const page of pages) migrateLinks(page, standards, legacy);
  for (const product of products) addFormatsOfPorts(product, standards, legacy);
  renameSignalClassFilters(scene, standards);
  scene.schematicStandards = standards;
}

function recordsIn(value: unknown): StoredRecord[] {
  return listOf(value).filter(isRecord);
}

/** The active page stands in the file twice: as a record of its own and in the list. */
export function schematicPagesAndVersions(scene: StoredRecord): StoredRecord[] {
  const pages = [scene.schematic, ...listOf(scene.schematicDocuments)].filter(isRecord);
  // The set compares by identity: a page object reached twice is converted once, while two
  // separate copies of the same page are both converted.
  return [...new Set(pages.flatMap((page) => [page, ...recordsIn(page.versions)]))];
}

// ── Jacks ────────────────────────────────────────────────────────────────────

interface PageSignals {
  /**
   * One entry for each jack that named a cable, with the jack's new format; the same pair can
   * occur repeatedly.
   */
  grades: CableGrade[];
  /** The cable that a jack named, by the jack's key. */
  gradeOfPort: Map<string, string>;
}

function migrateDevices(content: StoredRecord, standards: SchematicStandards): PageSignals {
  const devices = recordsIn(content.devices);
  // Holds the old port records. Giving a device its new list does not change this map, so the
  // order of the devices does not matter when a jack looks up its peer.
  const oldPorts = portsByKey<StoredRecord>(devices, ({ ports }) => recordsIn(ports));
  const peers = peersByWire(recordsIn(content.links));
  const grades: CableGrade[] = [];
  const gradeOfPort = new Map<string, string>();
  for (const device of devices) {
    // Without a list of ports the device stays as it is, its group order included.
    if (!Array.isArray(device.ports)) continue;
    // Entries that are no records drop out here, before the mapping, so that old and new jacks
    // match by position in legacyPortGroupOrder.
    const old = recordsIn(device.ports);
    const ports = old.map((port) => {
      const key = portKey(device.id, port.id);
      // An unwired jack looks up the empty text, which finds nothing because every port key
      // contains a colon.
      const peer = oldPorts.get(peers.get(key) ?? "");
      // The peer is converted without a peer of its own, so two jacks wired to each other cause no
      // endless loop. Just its format is used here; the peer gets its real conversion on its own
      // turn.
      const peerFormat = peer && migratePort(peer, standards).port.format;
      const migrated = migratePort(port, standards, peerFormat);
      if (migrated.cableGrade) {
        grades.push({ format: migrated.port.format, grade: migrated.cableGrade });
        gradeOfPort.set(key, migrated.cableGrade);
      }
      return migrated.port;
    });
    if (Array.isArray(device.portGroupOrder)) {
      const order = device.portGroupOrder.filter((entry) => typeof entry === "string");
      device.portGroupOrder = legacyPortGroupOrder(order, old, ports);
    }
    device.ports = ports;
  }
  return { grades, gradeOfPort };
}

function portKey(deviceId: unknown, portId: unknown): string {
  // Ids are turned into text, so 3 and "3" give the same key, and a missing id reads "undefined".
  return `${deviceId}:${portId}`;
}

function portsByKey<Port extends { id?: unknown }>(
  devices: readonly StoredRecord[],
  portsOfDevice: (device: StoredRecord) => Port[],
): Map<string, Port> {
  // When two jacks share a key, the later one wins.
  return new Map(
    devices.flatMap((device) =>
      portsOfDevice(device).map((port) => [portKey(device.id, port.id), port] as const),
    ),
  );
}

function endKey(end: unknown): string {
  return isRecord(end) ? portKey(end.deviceId, end.portId) : "";
}

function peersByWire(links: readonly StoredRecord[]): Map<string, string> {
  const peers = new Map<string, string>();
  for (const { from, to } of links) {
    if (!isRecord(from) || !isRecord(to)) continue;
    // Both directions are entered, so either jack finds the other. For a jack with several wires
    // the last wire in the list counts.
    peers.set(endKey(from), endKey(to));
    peers.set(endKey(to), endKey(from));
  }
  return peers;
}

/** Group keys were connector and direction. Both lists hold the same jacks at the same places. */
function legacyPortGroupOrder(
  order: readonly string[],
  oldPorts: readonly StoredRecord[],
  newPorts: readonly PortSpec[],
): string[] {
  // Despite the name this holds jacks; they become keys in the last step. An old entry "trs::in"
  // collects the jacks whose old connector was "trs" and whose direction is "in". If their new
  // formats or connectors differ, one old group becomes several.
  const keys = order.flatMap((entry) => {
    const [connector, direction] = entry.split("::");
    return newPorts.filter((port, position) => {
      const old = oldPorts[position];
      // A jack with facesPeer and direction "out" matches old entries for "out" as well as
      // "bidirectional".
      const directions = [port.direction, portGroupDirection(port)];
      return (old?.connector ?? "") === connector && directions.some((own) => own === direction);
    });
  });
  // A group reached through several old entries keeps its earliest place.
  return [...new Set(keys.map(portGroupKey))];
}

function migrateProduct(product: StoredRecord, standards: SchematicStandards): CableGrade[] {
  if (!Array.isArray(product.ports)) return [];
  // Products have no wires here, so no peer format is passed.
  const migrated = recordsIn(product.ports).map((port) => migratePort(port, standards));
  product.ports = migrated.map(({ port }) => port);
  return migrated.flatMap(({ port, cableGrade }) =>
    cableGrade ? [{ format: port.format, grade: cableGrade }] : [],
  );
}

function addFormatsOfPorts(
  owner: StoredRecord,
  standards: SchematicStandards,
  legacy: StoredRecord,
): void {
  for (const port of portsOf(owner)) addLegacyFormat(standards, port, legacy);
}

/** Only for devices and products whose jacks have been migrated. */
function portsOf(owner: StoredRecord): DevicePort[] {
  return recordsIn(owner.ports) as unknown as DevicePort[];
}

// ── Wall plates ──────────────────────────────────────────────────────────────

/** A plate on a schematic page has one jack for each connection; the connection's id ends its id. */
const platePortMark = "-wp-";

function migratePlates(
  plates: readonly StoredRecord[],
  devices: readonly StoredRecord[],
  standards: SchematicStandards,
): void {
  const connections = new Map<string, StoredRecord>();
  for (const plate of plates) {
    const ports = devices.filter(({ wallplateId }) => wallplateId === plate.id).flatMap(portsOf);
    // Connections in the plate's stored versions are converted too, in place.
    for (const connection of plateConnectionLists(plate).flat()) {
      // The mark is part of the comparison: "-wp-3" does not match a jack ending in "-wp-13",
      // which a bare "3" would.
      const drawn = ports.find((port) =>
        String(port.id).endsWith(`${platePortMark}${connection.id}`),
      );
      migratePlateConnection(connection, standards, drawn?.format);
    }
    // Versions are left out, so drawn jacks follow the plate's current connections, even on older
    // versions of a page.
    for (const connection of recordsIn(plate.connections)) {
      connections.set(portKey(plate.id, connection.id), connection);
    }
  }

  for (const device of devices) {
    if (!filledText(device.wallplateId)) continue;
    for (const port of portsOf(device)) {
      // "a-wp-3" gives "3". An id without the mark stays whole.
      const connectionId = String(port.id).split(platePortMark).at(-1);
      const connection = connections.get(portKey(device.wallplateId, connectionId));
      if (connection) followPlateConnection(port, connection);
    }
  }
}

function plateConnectionLists(plate: StoredRecord): StoredRecord[][] {
  return [plate, ...recordsIn(plate.versions)].map(({ connections }) => recordsIn(connections));
}

function followPlateConnection(port: DevicePort, connection: StoredRecord): void {
  const { face, signal, format } = connection as Record<string, string>;
  // Both faces carry no jack: the port gets the blank format and loses its connector, whatever
  // format the connection names.
  const isEmpty = face === "blank" || face === "decora";
  port.signal = signal ?? "";
  port.format = isEmpty ? blankFormatId : (format ?? "");
  delete port.connectorLabel;
  if (isEmpty) delete port.connector;
  else port.connector = face;
}

// ── Wires ────────────────────────────────────────────────────────────────────

function migrateLinks(
  { content, gradeOfPort }: PageSignals & { content: StoredRecord },
  standards: SchematicStandards,
  legacy: StoredRecord,
): void {
  // Built anew from the converted jacks. The wire's end keys serve this map and gradeOfPort, which
  // was filled under the old ids, so a jack's id has to survive its conversion.
  const ports = portsByKey(recordsIn(content.devices), portsOf);
  for (const link of recordsIn(content.links)) {
    const keys = [endKey(link.from), endKey(link.to)];
    const ends = keys.map((key) => ports.get(key));
    // Must run before the deletions below, as it may read the wire's family and connector.
    const item = legacyLinkSignal(link, ends, standards);
    delete link.family;
    delete link.connector;
    Object.assign(link, item);
    addLegacyFormat(standards, item, legacy);
    const grades = keys.map((key) => gradeOfPort.get(key));
    const cableType = legacyLinkCableType({ format: item.format, ends, grades }, standards);
    // A cable type already written on the wire wins.
    if (cableType && !filledText(link.cableType)) link.cableType = cableType;
  }
}

type LinkEnds = readonly (DevicePort | undefined)[];

/** A wire speaks what its first jack speaks; without one, its own old fields tell. */
function legacyLinkSignal(
  link: StoredRecord,
  [from, to]: LinkEnds,
  standards: SchematicStandards,
): SignalItem {
  if (from && to && isSpeakerPort(from) && isSpeakerPort(to)) {
    return { signal: "speaker", format: "speaker" };
  }
  // A wire with just its second jack falls through to its old fields.
  if (from) return { signal: from.signal, format: from.format };
  // Connector "lan" gives "ethernet", and "dsub-9" gives "rs232" because no peer is known here. An
  // unlisted key such as "other" is its own format.
  const format = legacyFormatOfConnector(filledText(link.connector) ?? "other");
  const signalOfFamily = legacySignalClassOf(filledText(link.family) ?? "control");
  return { signal: signalOfFormat(format, standards, signalOfFamily), format };
}

interface GradedLink {
  format: Id;
  ends: LinkEnds;
  grades: readonly (string | undefined)[];
}

/** The cable that the ends of a wire agree on, when its format does not imply it anyway. */
function legacyLinkCableType(
  { format, ends, grades }: GradedLink,
  standards: SchematicStandards,
): string | undefined {
  // One end is enough: "Cat 6A" and nothing yield "Cat 6A". "Cat 6" and "Cat 7" disagree and yield
  // nothing.
  const named = [...new Set(grades.map((grade) => grade?.trim()).filter(Boolean))];
  const [grade] = named;
  return named.length === 1 && grade !== defaultCableType(format, ends, standards)
    ? grade
    : undefined;
}

// ── Filters ──────────────────────────────────────────────────────────────────

/** These hold classes, not filters. */
const keysWithoutFilters = ["schematicStandards", "schematic", "schematicDocuments", "wallplates"];
/**
 * Bounds the recursion of renameSignalClassFilters; data at depth 40 is still handled, anything
 * deeper is left alone.
 */
const deepestFilter = 40;

/** Filters, such as those of cable schedules, named signal classes and name formats now. */
function renameSignalClassFilters(data: unknown, standards: SchematicStandards, depth = 0): void {
  if (depth > deepestFilter || typeof data !== "object" || data === null) return;
  if (isRecord(data) && (Array.isArray(data.signalClasses) || data.signalClasses === null)) {
    // Null lets everything pass and stays null, while an empty list stays an empty list. The list
    // ["network"] becomes ethernet, sdvoe, dm-nvx and ipbaset.
    data.formats = formatsOfLegacySignals(data.signalClasses, standards) ?? null;
    delete data.signalClasses;
  }
  for (const [key, value] of Object.entries(data)) {
    // The excluded names are skipped at every depth, not just at the top of the scene. Array
    // positions are no names and skip the check.
    if (Array.isArray(data) || !keysWithoutFilters.includes(key)) {
      renameSignalClassFilters(value, standards, depth + 1);
    }
  }
}
