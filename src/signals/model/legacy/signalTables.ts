import type { Id, SchematicStandards } from "../../../foundations/model/scene";
import { connectorKey, findConnectorByName } from "../standards/connectorLookups";
import { formatById, formatsOfSignal } from "../standards/signalLookups";

/**
 * Up to project format 10, a jack was described by a family of signals ("mic", "dante") and a free
 * connector key ("trs", "lan", "dsub-9"). These tables say what the old names mean in terms of
 * today's classes, formats and connectors. Names are compared by `connectorKey`, so "Network
 * Audio" finds "networkaudio"; connector keys by their lower-case text.
 */

interface LegacyConnector {
  format: Id;
  connector?: Id;
}

/** A D-sub jack says nothing of its format: it speaks what the jack at its wire speaks. */
export const dsubMarker = "#dsub";
const dsubPeerFormats: readonly Id[] = ["rs232", "rs485", "gpio", "relay"];

export const legacyConnectorMap: ReadonlyMap<string, LegacyConnector> = new Map([
  ["xlr", { format: "analog-audio", connector: "xlr" }],
  ["trs", { format: "analog-audio", connector: "quarter-inch" }],
  ["ts", { format: "analog-audio", connector: "quarter-inch" }],
  ["rca", { format: "analog-audio", connector: "rca" }],
  ["audio", { format: "analog-audio" }],
  ["lan", { format: "ethernet", connector: "rj45" }],
  ["network", { format: "ethernet" }],
  ["ethernet", { format: "ethernet", connector: "rj45" }],
  ["rj45", { format: "ethernet", connector: "rj45" }],
  ["usb-a", { format: "usb", connector: "usb-a" }],
  ["usb-c", { format: "usb", connector: "usb-c" }],
  ["aes", { format: "aes3" }],
  ["point-to-point-digital", { format: "aes3" }],
  ["network-audio", { format: "dante" }],
  ["speakon", { format: "speaker", connector: "nl4" }],
  ["speakon-2", { format: "speaker", connector: "nl2" }],
  ["nl2", { format: "speaker", connector: "nl2" }],
  ["nl4", { format: "speaker", connector: "nl4" }],
  ["nl8", { format: "speaker", connector: "nl8" }],
  ["bnc", { format: "sdi", connector: "bnc" }],
  ["coax", { format: "coax-rf", connector: "bnc" }],
  ["sync", { format: "sync", connector: "bnc" }],
  ["bnc-coax", { format: "coax-rf" }],
  ["bnc-sync", { format: "sync" }],
  ["dsub-9", { format: dsubMarker, connector: "dsub-9" }],
  ["dsub-15", { format: dsubMarker, connector: "dsub-15" }],
]);

/** Families that name a format. */
export const legacyFormatAliases: ReadonlyMap<string, Id> = new Map([
  ["speaker", "speaker"],
  ["70v", "speaker"],
  ["100v", "speaker"],
  ["dante", "dante"],
  ["networkaudio", "dante"],
  ["aes67", "aes67"],
  ["avb", "avb"],
  ["ndi", "ndi"],
  ["smpte2110", "smpte-2110"],
  ["st2110", "smpte-2110"],
  ["aes3", "aes3"],
  ["aes", "aes3"],
  ["spdif", "spdif"],
  ["adat", "adat"],
  ["madi", "madi"],
  ["rs485", "rs485"],
]);

/** Families that were no signal class of their own, by the class that they belong to. */
export const legacySignalAliases: ReadonlyMap<string, Id> = new Map([
  ["mic", "audio"],
  ["microphone", "audio"],
  ["line", "audio"],
  ["pointtopointdigital", "audio"],
  ["dante", "audio"],
  ["aes67", "audio"],
  ["avb", "audio"],
  ["ndi", "video"],
  ["smpte2110", "video"],
  ["rs485", "control"],
]);

/** Short names of formats that designers wrote into the captions of jacks. */
const legacyFormatIdAliases: ReadonlyMap<string, Id> = new Map([
  ["hdbt", "hdbaset"],
  ["nvx", "dm-nvx"],
  ["dmnvx", "dm-nvx"],
  ["st2110", "smpte-2110"],
  ["aes", "aes3"],
]);

export const legacyPlateFaceAliases: ReadonlyMap<string, Id> = new Map([
  ["xlr", "xlr-3-female"],
  ["usb", "usb-a"],
  ["speakon", "nl4"],
  ["speakon-2", "nl2"],
]);

export const legacyPlateFormatAliases: ReadonlyMap<string, Id> = new Map([
  ["audio", "analog-audio"],
  ["network", "ethernet"],
  ["point-to-point-digital", "aes3"],
]);

export const builtInSignalIds: readonly Id[] = [
  "video",
  "audio",
  "control",
  "network",
  "power",
  "usb",
  "speaker",
];
/** These were signal classes of their own. */
export const networkMediaFormats: readonly Id[] = ["dante", "aes67", "avb", "ndi", "smpte-2110"];
/** These shared the class "point-to-point-digital", or would have. */
export const digitalAudioFormats: readonly Id[] = [
  ...["aes3", "spdif", "adat", "madi"],
  ...["aes50", "ultranet", "blu-link", "ydif", "dsnake", "slink", "dmp-expansion"],
];

/** Connectors that every old project listed. Any other one was added by its designer. */
export const legacyKnownIds: ReadonlySet<Id> = new Set(
  `video hdmi hdbaset sdi hd-sdi 3g-sdi 12g-sdi bnc-coax bnc-sync displayport dvi vga
  audio analog-audio xlr trs rca dante aes67 avb ndi smpte-2110 aes3 spdif adat madi aes speaker
  point-to-point-digital control rs232 rs485 ir gpio relay dsub-9 dsub-15 cresnet other
  network lan usb usb-c usb-a power`.split(/\s+/),
);

/** "Cat 6A" is no connector but the cable that the designer had in mind. */
export const cableGradePattern = /^cat\s*(5e?|6a?|7)$/i;
/** "1 Gbps", "12/24 V DC": captions that describe the jack and belong into its name. */
export const legacyQualifierPattern =
  /^(\d+(\.\d+)?\s*(g|gb|gbe|gbps|m|mbps)|(\d+(\.\d+)?\s*\/\s*)*\d+(\.\d+)?\s*v(\s*(dc|ac))?|external\s+psu|control\s+subnet)$/i;

/** What a D-sub jack speaks: the format of its peer where that is a serial one. */
export function dsubFormat(peerFormat: unknown): Id {
  return dsubPeerFormats.find((format) => format === peerFormat) ?? "rs232";
}

export function legacyFormatOfConnector(key: string): Id {
  const format = legacyConnectorMap.get(key)?.format ?? key;
  return format === dsubMarker ? dsubFormat(undefined) : format;
}

export function legacySignalClassOf(id: Id): Id {
  if (builtInSignalIds.includes(id)) return id;
  return legacySignalAliases.get(connectorKey(id)) ?? id;
}

export function legacyFormatByName(caption: string, standards: SchematicStandards): Id | undefined {
  const key = connectorKey(caption);
  if (!key) return undefined;
  const named = standards.formats.find(
    ({ id, label }) => connectorKey(id) === key || connectorKey(label) === key,
  );
  return legacyFormatIdAliases.get(key) ?? named?.id;
}

export function legacyConnectorByName(
  caption: string,
  formatId: Id,
  standards: SchematicStandards,
): Id | undefined {
  if (connectorKey(caption) === "coax") return formatId === "spdif" ? "rca" : "bnc";
  return findConnectorByName(caption, standards)?.id;
}

/** Signal of the jack that an old wall plate shows, for plates that name none. */
export function legacySignalOfFace(face: string): Id {
  if (face.startsWith("xlr") || face === "rca") return "audio";
  if (face === "ethercon" || face.startsWith("opticalcon")) return "network";
  if (face === "hdmi" || face === "bnc") return "video";
  if (face.startsWith("usb")) return "usb";
  return face.startsWith("speakon") ? "speaker" : "control";
}

/** Filters named signal classes; they name formats now. Nothing for a filter that lets all pass. */
export function formatsOfLegacySignals(
  signals: unknown,
  standards: SchematicStandards,
): Id[] | undefined {
  if (!Array.isArray(signals)) return undefined;
  const texts = signals.filter((entry) => typeof entry === "string");
  return [...new Set(texts.flatMap((signal) => formatsOfLegacySignal(signal, standards)))];
}

export function formatsOfLegacySignal(signal: Id, standards: SchematicStandards): readonly Id[] {
  if (signal === "point-to-point-digital") return digitalAudioFormats;
  if (signal === "rs485" || networkMediaFormats.includes(signal)) return [signal];
  if (signal === "network") return ["ethernet", "sdvoe", "dm-nvx", "ipbaset"];
  if (builtInSignalIds.includes(signal)) {
    const classesOfTheirOwn = [...networkMediaFormats, ...digitalAudioFormats];
    const formats = formatsOfSignal(signal, standards).map((format) => format.id);
    return formats.filter((id) => !classesOfTheirOwn.includes(id));
  }
  return formatById(signal, standards) ? [signal] : [];
}
