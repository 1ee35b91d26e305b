/*
 * Turns the untyped standards of a stored project or library item into typed lists of classes,
 * formats, connectors and port templates. Both readers send each list through one shared helper,
 * which keeps the entries that have an id, hands them to a reader for their kind and falls back
 * when none is left. A damaged field costs only itself: it becomes a default, often derived from
 * the id, or stays undefined. The port template builder is exported, because old projects supply
 * format and connector by another route.
 */
import { type AllFields, newRecord } from "../../../foundations/model/files/storedRecords";
import {
  anyNumber,
  direction,
  filledText,
  hexColor,
  lineStyle,
  lineWeight,
  recordsWithId,
  type StoredRecord,
  text,
  textList,
} from "../../../foundations/model/files/storedValues";
import { isRecord, recordOf } from "../../../foundations/model/files/unknownValues";
import type {
  ConnectorDef,
  FormatCable,
  Id,
  PortTemplate,
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../../foundations/model/scene";
import { unknownSignalColor } from "./defaultStandards";

/** The standards of a loaded project; a list without one usable entry is that of the fallback. */
export function readStandards(value: unknown, fallback: SchematicStandards): SchematicStandards {
  if (!isRecord(value)) return fallback;

  // Classes are read before formats, because a format without a signal joins the first class. With
  // stored classes starting at "video", such a format gets "video"; "control" serves only when the
  // fallback has no classes either.
  const signalClasses = entriesOr(value.signalClasses, signalClassOf, fallback.signalClasses);
  const firstClassId = signalClasses[0]?.id ?? "control";
  // Each list falls back on its own, so stored formats can stand beside the fallback's connectors.
  return {
    signalClasses,
    formats: entriesOr(value.formats, (entry) => formatOf(entry, firstClassId), fallback.formats),
    connectors: entriesOr(value.connectors, connectorOf, fallback.connectors),
    portTemplates: entriesOr(value.portTemplates, portTemplateOf, fallback.portTemplates),
  };
}

/** The standards that a library item carries along: lists may be empty. */
export function readItemStandards(value: Readonly<Record<string, unknown>>): SchematicStandards {
  // A format without a signal gets the fixed id "control" here, even if the item's own classes
  // lack it.
  return {
    signalClasses: entriesOr(value.signalClasses, signalClassOf, []),
    formats: entriesOr(value.formats, (entry) => formatOf(entry, "control"), []),
    connectors: entriesOr(value.connectors, connectorOf, []),
    portTemplates: entriesOr(value.portTemplates, portTemplateOf, []),
  };
}

/**
 * The id is sure to be there, so the readers below can use it as the last resort for names and
 * labels.
 */
type StoredEntry = StoredRecord & { id: Id };

function entriesOr<T extends object>(
  value: unknown,
  read: (entry: StoredEntry) => AllFields<T>,
  fallback: T[],
): T[] {
  const entries = recordsWithId(value).map((entry) => newRecord<T>(read(entry)));
  // The fallback is handed back as the same array, not a copy, so changing the result would change
  // the fallback too.
  return entries.length > 0 ? entries : fallback;
}

function signalClassOf(entry: StoredEntry): AllFields<SignalClass> {
  return {
    id: entry.id,
    name: filledText(entry.name) ?? entry.id,
    group: text(entry.group),
    color: hexColor(entry.color) ?? unknownSignalColor,
    lineStyle: lineStyle(entry.lineStyle) ?? "solid",
    lineWeight: lineWeight(entry.lineWeight) ?? 1,
    labelPrefix: text(entry.labelPrefix),
    legendOrder: anyNumber(entry.legendOrder),
  };
}

function formatOf(entry: StoredEntry, firstClassId: Id): AllFields<SignalFormat> {
  // Colour, line style and weight get no default, unlike those of a class: an undefined one lets
  // lineStyleOf take the look of the format's class.
  return {
    id: entry.id,
    label: filledText(entry.label) ?? entry.id.toUpperCase(),
    signalId: filledText(entry.signalId) ?? firstClassId,
    compatibleWith: textList(entry.compatibleWith),
    defaultConnector: text(entry.defaultConnector) || undefined,
    connectors: textList(entry.connectors),
    cable: cableOf(entry.cable),
    color: hexColor(entry.color),
    lineStyle: lineStyle(entry.lineStyle),
    lineWeight: lineWeight(entry.lineWeight),
    labelPrefix: text(entry.labelPrefix),
  };
}

function cableOf(value: unknown): FormatCable | undefined {
  // No record means no cable at all, while a record without usable fields still gives a cable.
  if (!isRecord(value)) return undefined;
  return newRecord<FormatCable>({
    partNumber: text(value.partNumber),
    copperType: text(value.copperType),
    fiberType: text(value.fiberType),
    conductors: anyNumber(value.conductors),
    maxLengthFt: anyNumber(value.maxLengthFt),
  });
}

function connectorOf(entry: StoredEntry): AllFields<ConnectorDef> {
  return {
    id: entry.id,
    label: filledText(entry.label) ?? entry.id.toUpperCase(),
    group: filledText(entry.group) ?? "Other",
    aliases: textList(entry.aliases),
  };
}

function portTemplateOf(entry: StoredEntry): AllFields<PortTemplate> {
  // A template with id "hdmi" and no other fields belongs to format "hdmi", and its label and
  // three names all become "HDMI".
  const formatId = filledText(entry.formatId) ?? entry.id;
  return namedPortTemplate(entry, { formatId, connectorId: text(entry.connectorId) || undefined });
}

/** Old projects name another format and connector, but the rest of a template as today. */
export function namedPortTemplate(
  entry: StoredEntry,
  { formatId, connectorId }: Pick<PortTemplate, "formatId" | "connectorId">,
): AllFields<PortTemplate> {
  const plainName = formatId.toUpperCase();
  const names = recordOf(entry.names);
  // The input name stands in for the other two: with only "IN" stored, output and bidirectional
  // ports are called "IN" as well.
  const input = filledText(names.in) ?? plainName;
  return {
    id: entry.id,
    label: filledText(entry.label) ?? plainName,
    formatId,
    connectorId,
    defaultDirection: direction(entry.defaultDirection) ?? "in",
    names: {
      in: input,
      out: filledText(names.out) ?? input,
      bidirectional: filledText(names.bidirectional) ?? input,
    },
  };
}
