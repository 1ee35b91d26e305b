import { settleArrivals } from "../../../foundations/model/editing/arrivals";
import type {
  ConnectorDef,
  Id,
  SchematicStandards,
  SignalClass,
  SignalFormat,
} from "../../../foundations/model/scene";
import { isNetworkPort, isPowerPort, isSpeakerPort } from "../ports/portKinds";
import { connectorKey } from "./connectorLookups";
import { defaultConnectors, defaultFormats, defaultSignalClasses } from "./defaultStandards";
import { isIdOfOne } from "./standardsIds";

/**
 * Signals, formats and connectors are tables of each project. A jack or wire that goes to another
 * one takes along what it names of them.
 */

/** What a jack, a wire or the insert of a plate names of the standards. */
export interface StandardsUse {
  signal: Id;
  format: Id;
  connector?: Id;
  /** The connector of an insert */
  face?: Id;
}

/** The part of some standards that these items use, with all that belongs to it. */
export function usedStandards(
  standards: SchematicStandards,
  items: readonly StandardsUse[],
): SchematicStandards {
  const formatIds = new Set(items.map(({ format }) => format));
  const formats = standards.formats.filter(({ id }) => formatIds.has(id));
  const signals = new Set([...items.map(({ signal }) => signal), ...formats.map(signalIdOf)]);
  const connectors = connectorsNamedBy(items, formats);
  return {
    signalClasses: standards.signalClasses.filter(({ id }) => signals.has(id)),
    formats,
    connectors: standards.connectors.filter(({ id }) => connectors.has(id)),
    portTemplates: standards.portTemplates.filter(({ formatId }) => formatIds.has(formatId)),
  };
}

function signalIdOf({ signalId }: SignalFormat): Id {
  return signalId;
}

function connectorsNamedBy(
  items: readonly StandardsUse[],
  formats: readonly SignalFormat[],
): ReadonlySet<Id | undefined> {
  return new Set([
    ...items.flatMap(({ connector, face }) => [connector, face]),
    ...formats.flatMap(({ defaultConnector, connectors = [] }) => [
      defaultConnector,
      ...connectors,
    ]),
  ]);
}

/** Adds what the standards have under no id yet. */
export function addMissingStandards(
  standards: SchematicStandards,
  { signalClasses, formats, connectors, portTemplates }: SchematicStandards,
): void {
  const add = <T extends { id: Id }>(records: T[], others: readonly T[]) =>
    records.push(...others.filter(({ id }) => !records.some((record) => record.id === id)));
  add(standards.signalClasses, signalClasses);
  add(standards.formats, formats);
  add(standards.connectors, connectors);
  add(standards.portTemplates, portTemplates);
}

// ── Arriving in another project ──────────────────────────────────────────────

/** From the ids that something had where it comes from to those that it has here */
interface ArrivedIds {
  signals: ReadonlyMap<Id, Id>;
  formats: ReadonlyMap<Id, Id>;
  connectors: ReadonlyMap<Id, Id>;
}

/**
 * Items from another project mean here what they meant there: `carried` says what that was. The
 * standards get what they lack, and the items the ids that count here.
 */
export function adoptStandards(
  standards: SchematicStandards,
  carried: SchematicStandards,
  items: readonly StandardsUse[],
): void {
  const formats = settleArrivals(carried.formats, standards.formats, (format, other) =>
    isSameFormat([format, classOf(format, carried)], [other, classOf(other, standards)]),
  );
  const signals = new Set(formats.added.map(signalIdOf));
  const classes = settleArrivals(
    carried.signalClasses.filter(({ id }) => signals.has(id)),
    standards.signalClasses,
    isSameClass,
  );
  const named = connectorsNamedBy(items, formats.added);
  const connectors = settleArrivals(
    carried.connectors.filter(({ id }) => named.has(id)),
    standards.connectors,
    isSameConnector,
  );
  const ids = { signals: classes.ids, formats: formats.ids, connectors: connectors.ids };

  const templates = carried.portTemplates.flatMap((template) => {
    const formatId = formats.ids.get(template.formatId);
    const isNew = formats.added.some(({ id }) => id === formatId);
    if (!formatId || !isNew) return [];
    const connectorId = template.connectorId && newId(ids.connectors, template.connectorId);
    return { ...template, formatId, ...(connectorId && { connectorId }) };
  });
  standards.signalClasses.push(...classes.added);
  standards.connectors.push(...connectors.added);
  standards.formats.push(...formats.added.map((format) => arrivedFormat(format, ids)));
  standards.portTemplates.push(
    ...settleArrivals(templates, standards.portTemplates, () => false).added,
  );
  for (const item of items) translate(item, standards, ids);
}

function newId(ids: ReadonlyMap<Id, Id>, id: Id): Id {
  return ids.get(id) ?? id;
}

function translate(
  item: StandardsUse,
  standards: SchematicStandards,
  { signals, formats, connectors }: ArrivedIds,
): void {
  item.format = newId(formats, item.format);
  const format = standards.formats.find(({ id }) => id === item.format);
  item.signal = format?.signalId ?? newId(signals, item.signal);
  if (item.connector) item.connector = newId(connectors, item.connector);
  if (item.face) item.face = newId(connectors, item.face);
}

/** A format that is new here, under the id that it has got, with the neighbours that it had. */
function arrivedFormat(
  format: SignalFormat,
  { signals, formats, connectors }: ArrivedIds,
): SignalFormat {
  const { signalId, defaultConnector, compatibleWith = [] } = format;
  const former = [...formats].find(([, id]) => id === format.id)?.[0];
  const meets = compatibleWith.map((id) => newId(formats, id));
  // It goes on meeting the jacks of the catalogue, which know it by its built-in name.
  const isRenamed = former !== format.id && defaultFormats.some(({ id }) => id === former);
  if (former && isRenamed) meets.push(former);
  return {
    ...format,
    signalId: newId(signals, signalId),
    ...(defaultConnector && { defaultConnector: newId(connectors, defaultConnector) }),
    ...(format.connectors && { connectors: format.connectors.map((id) => newId(connectors, id)) }),
    ...(meets.length > 0 && { compatibleWith: meets }),
  };
}

// ── What is the same? ────────────────────────────────────────────────────────

/**
 * A name says what a record means. Those that the program itself has rules for are always themselves, and
 * nothing else is.
 */
function isSameFormat(
  [format, signal]: readonly [SignalFormat, SignalClass],
  [other, otherSignal]: readonly [SignalFormat, SignalClass],
): boolean {
  if (hasRules("format", format.id) || hasRules("format", other.id)) return format.id === other.id;
  const original = defaultFormats.find(({ id }) => id === format.id);
  const areBuiltIn = original && defaultFormats.some(({ id }) => id === other.id);
  const labels = [format.label, other.label] as const;
  const isAlike =
    format.id === other.id
      ? meanSameUnderId(format.id, labels, original?.label)
      : !areBuiltIn && isSameName(...labels);
  return isAlike && isSameClass(signal, otherSignal);
}

function isSameClass(item: SignalClass, other: SignalClass): boolean {
  if (hasRules("signal", item.id) || hasRules("signal", other.id)) return item.id === other.id;
  if (item.id !== other.id) return isSameName(item.name, other.name);
  const original = defaultSignalClasses.find(({ id }) => id === item.id);
  return meanSameUnderId(item.id, [item.name, other.name], original?.name);
}

/**
 * An own record may have been renamed since: one of its names made the id. Those that every project has from
 * the start mean the same as long as nobody has called them otherwise where they come from.
 */
function meanSameUnderId(
  id: Id,
  [name, otherName]: readonly [string, string],
  originalName: string | undefined,
): boolean {
  const isKept = originalName ? isSameName(name, originalName) : isIdOfOne([name, otherName], id);
  return isKept || isSameName(name, otherName);
}

/** The built-in ones are drawn on plates, and tell copper from fibre. */
function isSameConnector(item: ConnectorDef, other: ConnectorDef): boolean {
  const isKept = isBuiltInConnector(item.id) || isIdOfOne([item.label, other.label], item.id);
  if (item.id === other.id && isKept) return true;
  const key = connectorKey(item.label);
  return isSameName(item.label, other.label) || (key !== "" && key === connectorKey(other.label));
}

function hasRules(kind: "signal" | "format", id: Id): boolean {
  const use = { signal: "", format: "", [kind]: id };
  return isNetworkPort(use) || isSpeakerPort(use) || isPowerPort(use);
}

function isSameName(name: string, other: string): boolean {
  return name.trim().toLowerCase() === other.trim().toLowerCase();
}

function classOf({ signalId }: SignalFormat, standards: SchematicStandards): SignalClass {
  const known = standards.signalClasses.find(({ id }) => id === signalId);
  return known ?? { id: signalId, name: signalId, color: "", lineStyle: "solid", lineWeight: 1 };
}

function isBuiltInConnector(id: Id): boolean {
  return defaultConnectors.some((connector) => connector.id === id);
}
