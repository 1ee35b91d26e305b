/*
 * Turns the schematic parts of a stored project (signal standards, pages with their versions,
 * products) from unknown values into typed records. Damage is met at the smallest level that
 * allows it: a field gets a default or is left out, an entry lacking something essential is
 * dropped, and a standards list without usable entries gives way to the built-in one. Standards
 * have to be read before products, because a product port can take its signal class from their
 * formats. Devices, links and versions are partly repaired by writing into the stored records, so
 * a caller can't count on its input staying as it was.
 */
import { isRecord, recordOf } from "../../foundations/model/files/unknownValues";
import { isPaperSizeId } from "../../foundations/model/paper/paperAndScales";
import type {
  ConnectorDef,
  DevicePort,
  FormatCable,
  Id,
  LinkEnd,
  Point,
  PortTemplate,
  Product,
  ProductPort,
  SchematicContent,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
  SchematicStandards,
  SchematicVersion,
  SignalClass,
  SignalFormat,
  Size,
} from "../../foundations/model/scene";
import { normalizeDeviceProductRef } from "../../library/model/deviceProducts";
import { normalizeRole } from "../../library/model/deviceRoles";
import {
  newSchematicDocument,
  syncSchematicVersion,
} from "../../schematic/model/pages/schematicPages";
import {
  defaultStandards,
  otherConnectorId,
  unknownSignalColor,
} from "../../schematic/model/standards/defaultStandards";
import { applyStoredSignalColors } from "../../schematic/services/currentStandards";
import { flatAnnotations } from "./loadedMarkup";
import { readVersions, type StoredDrawing } from "./storedDrawings";
import {
  boxSize,
  flag,
  id,
  list,
  number,
  numberBetween,
  oneOf,
  or,
  point,
  record,
  size,
  text,
} from "./storedRecords";
import {
  colorOf,
  definedFields,
  directionOf,
  filledText,
  labelPlacementOf,
  lineStyleOf,
  lineWeightOf,
  listOf,
  numberOf,
  positiveNumber,
  rackWidthOf,
  recordsWithId,
  type StoredRecord,
  textListOf,
  textOf,
} from "./storedValues";

// ── Signal standards ─────────────────────────────────────────────────────────

/** The standards of a loaded project; a list without one usable entry is the built-in one. */
export function sanitizeSchematicStandards(value: unknown): SchematicStandards {
  // The fallback works list by list: a project with usable formats but no connectors keeps its
  // formats and gets the built-in connectors.
  const fallback = applyStoredSignalColors(defaultStandards());
  if (!isRecord(value)) return fallback;

  // The classes are read first because a format stored without a signal id is put into the first
  // of them.
  const signalClasses = entriesOr(value.signalClasses, signalClassOf, fallback.signalClasses);
  // The literal is reached only if the class list is empty, which takes an empty built-in list
  // too, since entriesOr falls back on that one.
  const firstClassId = signalClasses[0]?.id ?? "control";
  return {
    signalClasses,
    formats: entriesOr(value.formats, (entry) => formatOf(entry, firstClassId), fallback.formats),
    connectors: entriesOr(value.connectors, connectorOf, fallback.connectors),
    portTemplates: entriesOr(value.portTemplates, portTemplateOf, fallback.portTemplates),
  };
}

/**
 * The readers below use the id as the last resort for names and labels, so they accept only
 * entries whose id has been checked.
 */
type StoredEntry = StoredRecord & { id: Id };

/**
 * One usable entry is enough to replace the whole built-in list. The two are not merged: a project
 * that stores three formats has those three and no others.
 */
function entriesOr<T extends object>(
  value: unknown,
  read: (entry: StoredEntry) => T,
  fallback: T[],
): T[] {
  const entries = recordsWithId(value).map((entry) => definedFields(read(entry)));
  return entries.length > 0 ? entries : fallback;
}

function signalClassOf(entry: StoredEntry): SignalClass {
  return {
    id: entry.id,
    name: filledText(entry.name) ?? entry.id,
    group: textOf(entry.group),
    color: colorOf(entry.color) ?? unknownSignalColor,
    lineStyle: lineStyleOf(entry.lineStyle) ?? "solid",
    lineWeight: lineWeightOf(entry.lineWeight) ?? 1,
    labelPrefix: textOf(entry.labelPrefix),
    legendOrder: numberOf(entry.legendOrder),
  };
}

/**
 * An entry that holds nothing but the id "hdmi" gets the label "HDMI" and the first signal class.
 * Colour and line style get no default here, unlike those of a signal class, so a format without
 * its own stays without.
 */
function formatOf(entry: StoredEntry, firstClassId: Id): SignalFormat {
  return {
    id: entry.id,
    label: filledText(entry.label) ?? entry.id.toUpperCase(),
    signalId: filledText(entry.signalId) ?? firstClassId,
    compatibleWith: textListOf(entry.compatibleWith),
    defaultConnector: textOf(entry.defaultConnector) || undefined,
    connectors: textListOf(entry.connectors),
    cable: cableOf(entry.cable),
    color: colorOf(entry.color),
    lineStyle: lineStyleOf(entry.lineStyle),
    lineWeight: lineWeightOf(entry.lineWeight),
    labelPrefix: textOf(entry.labelPrefix),
  };
}

/**
 * Something other than a record means no cable at all, while a record with unreadable fields still
 * gives a cable with whatever could be read.
 */
function cableOf(value: unknown): FormatCable | undefined {
  if (!isRecord(value)) return undefined;
  return definedFields({
    partNumber: textOf(value.partNumber),
    copperType: textOf(value.copperType),
    fiberType: textOf(value.fiberType),
    conductors: numberOf(value.conductors),
    maxLengthFt: numberOf(value.maxLengthFt),
  });
}

function connectorOf(entry: StoredEntry): ConnectorDef {
  return {
    id: entry.id,
    label: filledText(entry.label) ?? entry.id.toUpperCase(),
    group: filledText(entry.group) ?? "Other",
    aliases: textListOf(entry.aliases),
  };
}

/**
 * Names fall back in a chain: "out" and "bidirectional" take the input name, and that takes the
 * format id in capitals. With formatId "hdmi" and only names.in "Video In", all three are "Video
 * In" and the label is "HDMI"; without names all three are "HDMI".
 */
function portTemplateOf(entry: StoredEntry): PortTemplate {
  const formatId = filledText(entry.formatId) ?? entry.id;
  const plainName = formatId.toUpperCase();
  const names = recordOf(entry.names);
  const input = filledText(names.in) ?? plainName;
  return {
    id: entry.id,
    label: filledText(entry.label) ?? plainName,
    formatId,
    connectorId: textOf(entry.connectorId) || undefined,
    defaultDirection: directionOf(entry.defaultDirection) ?? "in",
    names: {
      in: input,
      out: filledText(names.out) ?? input,
      bidirectional: filledText(names.bidirectional) ?? input,
    },
  };
}

// ── Schematic pages ──────────────────────────────────────────────────────────

/**
 * A schematic page as the editor needs it. `position` numbers a page that was stored without an id
 * or a name, so that two such pages can still be told apart.
 */
export function sanitizeSchematicDocument(value: unknown, position = 0): SchematicDocument {
  const stored = recordOf(value);
  // The page starts as a complete new one, so whatever the file lacks keeps the value of a new
  // page. At position 1 a page without a name becomes "Schematic 2", and without an id "schem-2".
  const page = newSchematicDocument(filledText(stored.name)?.trim() ?? `Schematic ${position + 1}`);
  page.id = filledText(stored.id)?.trim() ?? `schem-${position + 1}`;
  if (isPaperSizeId(stored.boundaryPageSize)) page.boundaryPageSize = stored.boundaryPageSize;
  if (stored.cableNumberScope === "page") page.cableNumberScope = "page";

  // This has to run before stored.versions is read: the cast, the index and the loop below count
  // on a list being there, whatever the file held.
  const lastCurrent = readVersions(stored, ["devices", "links", "annotations"]);
  const versions = stored.versions as StoredDrawing[];
  const current = lastCurrent ?? versions[0];
  // The current version is left out because its content is read further down, together with the
  // fields of the page itself. The others are completed in place, so the list assigned to the page
  // holds the cleaned records.
  for (const version of versions) {
    if (version !== current) Object.assign(version, schematicContentOf(version));
  }
  // Without a stored version the page keeps the versions and the current id that
  // newSchematicDocument gave it.
  if (current) {
    page.versions = versions as unknown as SchematicVersion[];
    page.currentVersionId = current.id;
  }
  // The current version wins over the page field by field, and the page fills in what that version
  // lacks. If the version has devices but no drawOrder, the devices come from the version and the
  // order from the page.
  Object.assign(page, schematicContentOf({ ...stored, ...definedFields(current ?? {}) }));
  // The loop skipped the current version, so the syncing has to wait until the page holds the
  // cleaned content.
  syncSchematicVersion(page);
  return page;
}

/**
 * Serves both a whole page and a single version, so that both pass through the same readers.
 * Devices, links and annotations come out as lists even if nothing was stored.
 */
function schematicContentOf(stored: StoredRecord): SchematicContent {
  return definedFields({
    devices: sanitizeDevices(stored.devices),
    links: sanitizeLinks(stored.links),
    annotations: flatAnnotations(stored.annotations) ?? [],
    cableLabelPlacement: labelPlacementOf(stored.cableLabelPlacement),
    // Without its order a page would come back with all markup on top of the devices.
    drawOrder: list(id)(stored.drawOrder),
  });
}

/**
 * Shared by device ports and links, so that a wire and the jack it starts from get the same
 * defaults when their signal is unreadable.
 */
const anySignal = { signal: or(text, () => "control"), format: or(text, () => "other") };

/**
 * Among the needed fields only the id has no fallback, here as in the ports: it can't be made up,
 * since links refer to devices and ports by id. Optional fields are left out when unreadable. A
 * facesPeer of false counts as absent, because true is the one value accepted.
 */
const device = record<SchematicDevice>({
  needed: {
    id,
    productId: or(id, () => ""),
    role: or(text, () => ""),
    label: or(text, () => ""),
    // The wire router measures its way by positions: without a number it would never arrive.
    position: or(point, () => ({ x: 0, y: 0 })),
    ports: or(
      list(
        record<DevicePort>({
          needed: {
            id,
            name: or(text, () => ""),
            direction: or(directionOf, () => "bidirectional"),
            ...anySignal,
          },
          optional: { connector: id, connectorLabel: text, facesPeer: oneOf(true) },
        }),
      ),
      () => [],
    ),
  },
  optional: {
    refId: text,
    deviceType: text,
    manufacturer: text,
    partNumber: text,
    ipAddress: text,
    showIpAddress: flag,
    hideUnusedPorts: flag,
    portGroupOrder: textListOf,
    bridgedSpeakerPairs: list((value) =>
      Array.isArray(value) && value.length === 2 && value.every(text)
        ? (value as [Id, Id])
        : undefined,
    ),
    assignedRackId: id,
    elevationComponentId: id,
    planComponentId: id,
    rackMountable: flag,
    ruCount: numberBetween(0, 100),
    rackWidth: rackWidthOf,
    sizeIn: boxSize,
    wallplateId: id,
    impersonatesId: id,
    groupId: id,
  },
});

/** The devices that can be drawn. */
export function sanitizeDevices(value: unknown): SchematicDevice[] {
  const devices = recordsWithId(value);
  // Runs before the device reader, which would turn an unreadable port name into an empty one.
  for (const { ports } of devices) {
    // The number is the place in the stored list, unreadable entries included: in a list of port,
    // rubbish, port, the last one without a name becomes "Port 3".
    for (const [position, port] of listOf(ports).entries()) {
      if (isRecord(port)) port.name = textOf(port.name) ?? `Port ${position + 1}`;
    }
  }
  return (list(device)(devices) ?? []).map((read) =>
    // The block of a wall plate has no product.
    read.wallplateId ? read : normalizeDeviceProductRef(read),
  );
}

/**
 * Both ids are needed, since half an address finds no jack. A wire whose "from" end is unreadable
 * goes with it; an unreadable "to" end, being optional, is just left out.
 */
const linkEnd = record<LinkEnd>({
  needed: { deviceId: id, portId: id },
  optional: {
    side: oneOf("left", "right"),
    flagAt: point,
    flagTurnX: number,
    bridgeReturnPortId: id,
  },
});

/**
 * The far end may be missing, as a wire can also end at a free point (freeAt). A render mode other
 * than "line" or "tag" becomes "line".
 */
const link = record<SchematicLink>({
  needed: { id, from: linkEnd, ...anySignal, renderMode: or(oneOf("line", "tag"), () => "line") },
  optional: {
    to: linkEnd,
    reason: text,
    forced: flag,
    cableId: text,
    cableType: text,
    lengthFt: size,
    tag: text,
    combineId: id,
    portable: flag,
    freeAt: point,
    labelT: number,
    manualLineRoute: flag,
    // A route that lost a corner leads elsewhere: the wire finds its way anew.
    customPoints: (value) =>
      Array.isArray(value) && value.every(point) ? (value as Point[]) : undefined,
    customMidX: number,
  },
});

export function sanitizeLinks(value: unknown): SchematicLink[] {
  const links = recordsWithId(value);
  // Has to come before the link reader: that one would turn "custom" into a plain "line", and the
  // mark that the route was drawn by hand would be lost.
  links.forEach(upgradeCustomLinkRoute);
  return list(link)(links) ?? [];
}

/** Older files call a wire with a route of its own "custom". */
function upgradeCustomLinkRoute(link: StoredRecord): void {
  if (link.renderMode !== "custom") return;
  link.renderMode = "line";
  link.manualLineRoute = true;
}

// ── Products of the project ──────────────────────────────────────────────────

/** The products kept inside a project, by id; nothing when none of them is usable. */
export function sanitizeProductOverrides(
  value: unknown,
  standards: SchematicStandards,
): Record<Id, Product> | undefined {
  // The result keeps the stored keys, even where a product carries a different id of its own.
  const products = Object.entries(recordOf(value)).flatMap(([key, entry]) => {
    const product = sanitizeProductOverride(key, entry, standards);
    return product ? [[key, product] as const] : [];
  });
  return products.length > 0 ? Object.fromEntries(products) : undefined;
}

/**
 * A product without a list of ports is refused, while an empty list is accepted. The stored fields
 * are spread first and the checked ones written over them, so fields unknown here survive, and an
 * unreadable known one is overwritten instead of slipping through.
 */
function sanitizeProductOverride(
  key: string,
  value: unknown,
  standards: SchematicStandards,
): Product | null {
  if (!isRecord(value) || !Array.isArray(value.ports)) return null;
  // Rack units are rounded to whole ones, so 2.6 becomes 3; without a positive number the field
  // stays undefined.
  const ruCount = positiveNumber(value.ruCount);
  return definedFields({
    ...value,
    id: filledText(value.id) ?? key,
    displayName: filledText(value.displayName) ?? key,
    category: Array.isArray(value.category)
      ? value.category.filter((name) => typeof name === "string")
      : ["Custom", "Project"],
    role: normalizeRole(value.role) ?? "source",
    manufacturer: textOf(value.manufacturer),
    model: textOf(value.model),
    description: textOf(value.description),
    ruCount: ruCount && Math.round(ruCount),
    rackMountable: typeof value.rackMountable === "boolean" ? value.rackMountable : undefined,
    rackWidth: rackWidthOf(value.rackWidth),
    sizeIn: bodySizeOf(value.sizeIn),
    ports: value.ports
      .filter(isRecord)
      .map((port, position) => sanitizeOverridePort(port, position, standards)),
  });
}

/**
 * A size counts only with all three measures; a body of 10 by 4 without a height has no size.
 */
function bodySizeOf(value: unknown): Size | undefined {
  const size = recordOf(value);
  const [w, d, h] = [positiveNumber(size.w), positiveNumber(size.d), positiveNumber(size.h)];
  return w && d && h ? { w, d, h } : undefined;
}

/**
 * Position counts the readable ports only, since the caller filters before it numbers: after one
 * unreadable entry the next port without an id is still "p1".
 */
function sanitizeOverridePort(
  port: StoredRecord,
  position: number,
  standards: SchematicStandards,
): ProductPort {
  const format = filledText(port.format) ?? "other";
  // The signal is the stored one, else the class that the project's own standards give the format,
  // else "control".
  const classOfFormat = standards.formats.find((entry) => entry.id === format)?.signalId;
  // A label of its own belongs to the "other" connector alone; on a named connector it is dropped.
  const connector = filledText(port.connector);
  return definedFields({
    ...port,
    format,
    signal: filledText(port.signal) ?? classOfFormat ?? "control",
    id: filledText(port.id) ?? `p${position + 1}`,
    name: textOf(port.name) ?? `Port ${position + 1}`,
    direction: directionOf(port.direction) ?? "bidirectional",
    connector,
    connectorLabel: connector === otherConnectorId ? filledText(port.connectorLabel) : undefined,
  });
}
