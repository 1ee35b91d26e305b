/*
 * Builds today's signal standards by laying the classes, connectors and port templates of an old
 * project over the built-in ones. Classes are handled before connectors, because a class may
 * already have made the format that a connector of the same id would add. Old connector ids are
 * translated to format ids on the way, so compatibility lists speak of formats. Two further
 * exported steps write into a standards object that already exists: one adds a format that a jack
 * or wire names, the other gives a format the cable grade its jacks agree on.
 */
import {
  definedFields,
  filledText,
  hexColor,
  lineStyle,
  lineWeight,
  recordsWithId,
  type StoredRecord,
  text,
  textList,
} from "../../../foundations/model/files/storedValues";
import { isRecord } from "../../../foundations/model/files/unknownValues";
import type {
  FormatCable,
  Id,
  PortTemplate,
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../../foundations/model/scene";
import { blankFormatId, defaultStandards, unknownSignalColor } from "../standards/defaultStandards";
import { namedPortTemplate } from "../standards/loadedStandards";
import { formatById } from "../standards/signalLookups";
import {
  builtInSignalIds,
  digitalAudioFormats,
  legacyConnectorMap,
  legacyFormatOfConnector,
  legacyKnownIds,
  legacySignalClassOf,
  networkMediaFormats,
} from "./signalTables";

/** Turns the signal standards of old projects, classes with connection entries, into today's. */

type LegacyEntry = StoredRecord & { id: Id };

/** The built-in standards with what the designer had changed and added. */
export function convertLegacyStandards(legacy: StoredRecord): SchematicStandards {
  const standards = defaultStandards();
  const connectors = recordsWithId(legacy.connectors).filter(({ id }) => id);
  // "rs485" is a format under control today, so an old class of that id neither restyles anything
  // nor becomes a class of its own.
  const classes = recordsWithId(legacy.signalClasses).filter(({ id }) => id && id !== "rs485");
  for (const entry of classes) {
    if (builtInSignalIds.includes(entry.id)) restyleClass(entry, standards);
    else if (entry.id === "point-to-point-digital") {
      restyleFormats(entry, digitalAudioFormats, standards);
    } else if (networkMediaFormats.includes(entry.id)) {
      restyleFormats(entry, [entry.id], standards);
    } else addOwnClass(entry, connectors, standards);
  }
  // Needs the classes done first: the id check in addOwnConnector then sees their formats and adds
  // no second one under the same id.
  for (const entry of connectors) addOwnConnector(entry, standards);

  const templates = recordsWithId(legacy.portTemplates).filter(({ id }) => id);
  // Old templates replace the whole built-in list; without a usable one the built-in list stays.
  if (templates.length > 0) standards.portTemplates = templates.map(convertTemplate);
  return standards;
}

function restyleClass(entry: LegacyEntry, standards: SchematicStandards): void {
  const signalClass = standards.signalClasses.find(({ id }) => id === entry.id);
  // Fields the old entry lacks are left out, not set to undefined, so the built-in values survive:
  // audio with only a new name and colour keeps its label prefix "A".
  if (signalClass) Object.assign(signalClass, namesOf(entry), lineStyleFields(entry));
  if (!isRecord(entry.cable)) return;
  for (const format of standards.formats) {
    // Fills only formats without a cable, and each gets its own copy of the record.
    if (format.signalId === entry.id) format.cable ??= cableOf(entry);
  }
}

/** What was a class of its own is a format now; it keeps its look. */
function restyleFormats(
  entry: LegacyEntry,
  formatIds: readonly Id[],
  standards: SchematicStandards,
): void {
  const restyled = standards.formats.filter(({ id }) => formatIds.includes(id));
  for (const format of restyled) {
    // Here the old cable replaces the format's, unlike in restyleClass, because the entry spoke of
    // just these formats. Without a cable the present one stays.
    Object.assign(format, lineStyleFields(entry), definedFields({ cable: cableOf(entry) }));
  }
}

function addOwnClass(
  entry: LegacyEntry,
  connectors: readonly LegacyEntry[],
  standards: SchematicStandards,
): void {
  const { id } = entry;
  const name = filledText(entry.name) ?? id;
  // The prefix is taken out so that an empty one is not stored: a new class has no built-in
  // letters to take away.
  const { labelPrefix, ...look } = lineStyleFields(entry);
  // The defaults come first and the old values overwrite them, so a class without a colour ends
  // with unknownSignalColor.
  standards.signalClasses.push({
    id,
    name,
    color: unknownSignalColor,
    lineStyle: "solid",
    lineWeight: 1,
    ...namesOf(entry),
    ...look,
    ...(labelPrefix ? { labelPrefix } : {}),
  });
  // Two records of one id would leave the second out of reach.
  if (formatById(id, standards)) return;

  const connectionId = filledText(entry.connectionId);
  const base = connectionId && legacyFormatOfConnector(connectionId);
  const connection = connectors.find((connector) => connector.id === connectionId);
  // Connectors of the project are not formats yet at this point. A base that cannot be looked up
  // gives no connector fields, but still counts as a peer below.
  const baseFormat = base ? formatById(base, standards) : undefined;
  // A class with connectionId "xlr" becomes compatible with "analog-audio" and takes over a copy
  // of that format's connector list.
  standards.formats.push(
    definedFields<SignalFormat>({
      id,
      label: name,
      signalId: id,
      defaultConnector: baseFormat?.defaultConnector,
      connectors: baseFormat?.connectors && [...baseFormat.connectors],
      compatibleWith: base ? peersOf(id, [base, ...formatsMetBy(connection)]) : undefined,
      cable: cableOf(entry),
    }),
  );
}

function addOwnConnector(entry: LegacyEntry, standards: SchematicStandards): void {
  const { id } = entry;
  // Ids that the tables or the standards already know need no format of their own.
  if (legacyKnownIds.has(id) || legacyConnectorMap.has(id) || formatById(id, standards)) return;
  standards.formats.push(
    definedFields<SignalFormat>({
      id,
      label: filledText(entry.label) ?? id.toUpperCase(),
      signalId: legacySignalClassOf(filledText(entry.signalClassId) ?? "control"),
      compatibleWith: peersOf(id, formatsMetBy(entry)),
    }),
  );
}

function formatsMetBy(connector: LegacyEntry | undefined): Id[] {
  return (textList(connector?.compatibleWith) ?? []).map(legacyFormatOfConnector);
}

/**
 * Different old connectors can lead to one format, hence the set. A format is not listed as its
 * own peer, and an empty result is undefined so that definedFields drops the field.
 */
function peersOf(id: Id, formats: readonly Id[]): Id[] | undefined {
  const peers = [...new Set(formats)].filter((format) => format !== id);
  return peers.length > 0 ? peers : undefined;
}

function convertTemplate(entry: LegacyEntry): PortTemplate {
  const legacyConnector = filledText(entry.connectorId);
  // Without a connectorId the template's own id decides the format, but it is not used to find the
  // connector.
  const formatId = legacyFormatOfConnector(legacyConnector ?? entry.id);
  const connectorId = legacyConnectorMap.get(legacyConnector ?? "")?.connector;
  return definedFields(namedPortTemplate(entry, { formatId, connectorId }));
}

function namesOf(entry: LegacyEntry): Partial<SignalClass> {
  const { legendOrder } = entry;
  // The type check, rather than a test for truth, keeps a legend order of 0.
  return definedFields({
    name: filledText(entry.name),
    group: filledText(entry.group),
    legendOrder: typeof legendOrder === "number" ? legendOrder : undefined,
  });
}

/** An empty label prefix counts: the designer had taken the letters away. */
function lineStyleFields(entry: LegacyEntry): Partial<SignalClass> {
  return definedFields({
    color: hexColor(entry.color),
    lineStyle: lineStyle(entry.lineStyle),
    lineWeight: lineWeight(entry.lineWeight),
    labelPrefix: text(entry.labelPrefix),
  });
}

function cableOf(entry: LegacyEntry): FormatCable | undefined {
  return isRecord(entry.cable) ? { ...entry.cable } : undefined;
}

/**
 * Gives the standards a format that a jack or wire names, so that none is left with a format that
 * nobody can look up.
 */
export function addLegacyFormat(
  standards: SchematicStandards,
  item: { format: Id; signal: Id },
  legacy: StoredRecord,
): void {
  const { format: id, signal } = item;
  // This also makes a second call for the same id harmless: the format is found and nothing is
  // pushed.
  if (!id || id === blankFormatId || formatById(id, standards)) return;
  const entry = recordsWithId(legacy.connectors).find((connector) => connector.id === id);
  const ownClass = filledText(entry?.signalClassId);
  // The class of the old connector entry wins over the signal of the jack or wire that asked.
  standards.formats.push({
    id,
    label: filledText(entry?.label) ?? labelsOfPlainSignals.get(id) ?? id.toUpperCase(),
    signalId: ownClass ? legacySignalClassOf(ownClass) : signal,
  });
}

/**
 * Without these the fallback would label them in capitals, as "VIDEO".
 */
const labelsOfPlainSignals = new Map([
  ["video", "Video"],
  ["control", "Control"],
]);

/**
 * The cable text that one jack gave, with the format of that jack.
 */
export interface CableGrade {
  format: Id;
  grade: string;
}

/** When all jacks of a format that name a cable name the same one, it becomes the format's own. */
export function adoptCableGrades(
  standards: SchematicStandards,
  grades: readonly CableGrade[],
): void {
  for (const format of standards.formats) {
    const named = new Set(
      grades.filter((entry) => entry.format === format.id).map(({ grade }) => grade.trim()),
    );
    // A blank grade is no vote, so it does not count as disagreement.
    named.delete("");
    const [grade] = named;
    // Grades are compared as written: "Cat6" and "Cat6A" on two jacks make two entries, and the
    // format stays as it is.
    if (!grade || named.size > 1) continue;
    if (text(format.cable?.copperType)?.trim()) continue;
    // The part number already says the same, so the grade would only repeat it.
    if (text(format.cable?.partNumber)?.trim() === grade) continue;
    format.cable = { ...format.cable, copperType: grade };
  }
}
