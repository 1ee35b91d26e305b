import {
  definedFields,
  direction,
  type StoredRecord,
} from "../../../foundations/model/files/storedValues";
import type { Id, PortSpec, SchematicStandards } from "../../../foundations/model/scene";
import {
  connectorKey,
  connectorsOfFormat,
  defaultConnectorOf,
  findConnectorByName,
} from "../standards/connectorLookups";
import { blankFormatId, otherConnectorId } from "../standards/defaultStandards";
import {
  formatById,
  formatsCompatible,
  formatsOfSignal,
  signalOfFormat,
} from "../standards/signalLookups";
import {
  cableGradePattern,
  dsubFormat,
  dsubMarker,
  legacyConnectorByName,
  legacyConnectorMap,
  legacyFormatAliases,
  legacyFormatByName,
  legacyPlateFaceAliases,
  legacyPlateFormatAliases,
  legacyQualifierPattern,
  legacySignalAliases,
  legacySignalOfFace,
} from "./signalTables";

/** Turns jacks of old projects, role defaults and library files into jacks of today. */

interface MigratedPort {
  /** With every other field that the old jack had. */
  port: StoredRecord & PortSpec;
  /** A cable such as "Cat6" that stood in the place of the connector. */
  cableGrade?: string;
}

/** The peer is the jack at the other end of the wire, where that is known. */
export function migratePort(
  legacy: StoredRecord,
  standards: SchematicStandards,
  peerFormat?: Id,
): MigratedPort {
  const { family: _family, connectorLabel: _label, ...kept } = legacy;
  const family = trimmed(legacy.family) || trimmed(legacy.signal);
  const jack = readConnectorKey(trimmed(legacy.connector), standards, peerFormat);
  jack.format = formatOfFamily(family, jack, standards);
  const name = typeof legacy.name === "string" ? legacy.name : "Port";
  const captioned = readCaption(trimmed(legacy.connectorLabel), { ...jack, name }, standards);

  const { format, connector, connectorLabel, cableGrade } = captioned;
  const signal = formatById(format, standards)?.signalId ?? (classOfFamily(family) || "control");
  const port = definedFields({
    ...kept,
    name: captioned.name,
    direction: direction(legacy.direction) ?? "bidirectional",
    signal,
    format,
    connector: connector ?? onlyConnectorOf(format, standards),
    connectorLabel,
  });
  return cableGrade ? { port, cableGrade } : { port };
}

/** An old HDMI jack named no connector, and needs none to be told apart from others. */
function onlyConnectorOf(format: Id, standards: SchematicStandards): Id | undefined {
  const [only, ...others] = connectorsOfFormat(format, standards);
  return others.length === 0 ? only?.id : undefined;
}

function trimmed(value: unknown): string {
  return typeof value === "string" ? value.trim() : "";
}

interface JackFacts {
  /** Empty while it is open. */
  format: Id;
  /** The format was only concluded from the connector, so the family knows better. */
  formatIsGuess: boolean;
  connector?: Id;
  cableGrade?: string;
}

function readConnectorKey(
  text: string,
  standards: SchematicStandards,
  peerFormat: Id | undefined,
): JackFacts {
  const key = text.toLowerCase();
  const known = legacyConnectorMap.get(key);
  if (known) {
    const format = known.format === dsubMarker ? dsubFormat(peerFormat) : known.format;
    return { format, connector: known.connector, formatIsGuess: true };
  }
  if (cableGradePattern.test(text)) {
    return { format: "ethernet", connector: "rj45", cableGrade: text, formatIsGuess: true };
  }
  if (formatById(key, standards)) return { format: key, formatIsGuess: false };
  const connector = findConnectorByName(text, standards)?.id;
  return { format: connector ? "" : text, connector, formatIsGuess: connector !== undefined };
}

function formatOfFamily(family: string, jack: JackFacts, standards: SchematicStandards): Id {
  const { format, formatIsGuess } = jack;
  const named =
    legacyFormatAliases.get(connectorKey(family)) ?? formatById(family, standards)?.id ?? "";
  const replaces =
    !format ||
    formatIsGuess ||
    !formatById(format, standards) ||
    formatsCompatible(format, named, standards);
  if (named && replaces) return named;
  return format || (formatsOfSignal(classOfFamily(family), standards)[0]?.id ?? "other");
}

function classOfFamily(family: string): Id {
  return legacySignalAliases.get(connectorKey(family)) ?? family;
}

type NamedJack = JackFacts & Pick<PortSpec, "name" | "connectorLabel">;

/** The caption was free text: a cable, a connector, a format, or a remark on the jack. */
function readCaption(caption: string, jack: NamedJack, standards: SchematicStandards): NamedJack {
  if (!caption) return jack;
  if (cableGradePattern.test(caption)) {
    return { ...jack, cableGrade: caption, connector: jack.connector ?? "rj45" };
  }
  const connector = legacyConnectorByName(caption, jack.format, standards);
  if (connector) return { ...jack, connector };

  const named = legacyFormatByName(caption, standards);
  const withRemark = { ...jack, name: appendNameQualifier(jack.name, caption) };
  if (named) {
    const fits = jack.format === "ethernet" || formatsCompatible(named, jack.format, standards);
    if (!fits) return withRemark;
    const ownConnector = jack.connector ?? defaultConnectorOf(named, standards);
    return { ...jack, format: named, connector: ownConnector };
  }
  if (legacyQualifierPattern.test(caption)) return withRemark;
  return { ...jack, connector: otherConnectorId, connectorLabel: caption };
}

/** "LAN (PoE)" with "1G" gives "LAN (1G, PoE)". A name that says it already stays. */
export function appendNameQualifier(name: string, qualifier: string): string {
  if (nameHasQualifier(name, qualifier)) return name;
  const text = name.trimEnd();
  const inBrackets = /\([^()]*\)$/.exec(text);
  if (!inBrackets) return `${text} (${qualifier})`;
  return `${text.slice(0, inBrackets.index)}(${qualifier}, ${inBrackets[0].slice(1)}`;
}

function nameHasQualifier(name: string, qualifier: string): boolean {
  if (connectorKey(name).includes(connectorKey(qualifier))) return true;
  if (!/v(\s*(dc|ac))?$/i.test(qualifier)) return false;
  // "12 V input" says enough of a jack for "12V DC", but "112 V input" does not.
  const volts = [...name.matchAll(/(?<![\d.])(\d+(?:\.\d+)?)\s*v/gi)].map((match) => match[1]);
  return (qualifier.match(/\d+(\.\d+)?/g) ?? []).some((number) => volts.includes(number));
}

/** Brings one connector of an old wall plate up to date, in place. */
export function migratePlateConnection(
  connection: StoredRecord,
  standards: SchematicStandards,
  peerFormat?: unknown,
): void {
  const oldFace = typeof connection.face === "string" ? connection.face : "blank";
  const face = legacyPlateFaceAliases.get(oldFace) ?? oldFace;
  const oldSignal = trimmed(connection.signal);
  const oldRole = connection.bncRole;
  connection.face = face;
  delete connection.bncRole;
  if (face === "decora") {
    connection.signal = "";
    connection.format = "";
    return;
  }

  let format = formatOfFace(face, oldRole, peerFormat);
  // Only a signal that the face does not imply was chosen by the designer.
  if (oldSignal && oldSignal !== legacySignalOfFace(oldFace)) {
    const chosen = legacyPlateFormatAliases.get(oldSignal) ?? oldSignal;
    if (formatById(chosen, standards)) format = chosen;
  }
  connection.format = format;
  connection.signal = signalOfFormat(format, standards);
}

function formatOfFace(face: string, bncRole: unknown, peerFormat: unknown): Id {
  if (face === "bnc") {
    if (bncRole === "coax") return "coax-rf";
    return bncRole === "sync" ? "sync" : "sdi";
  }
  if (face.startsWith("dsub")) return dsubFormat(peerFormat);
  if (face.startsWith("xlr") || face === "rca") return "analog-audio";
  if (face === "ethercon" || face.startsWith("opticalcon")) return "ethernet";
  if (face.startsWith("usb")) return "usb";
  if (face === "nl4" || face === "nl2") return "speaker";
  return face === "hdmi" ? "hdmi" : blankFormatId;
}
