import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type {
  ConnectorDef,
  Id,
  PortSpec,
  SchematicLink,
  SchematicStandards,
  SignalFormat,
} from "../../../foundations/model/scene";
import {
  completeStandards,
  copperConnectors,
  fiberConnectors,
  otherConnectorId,
} from "./defaultStandards";
import { formatById } from "./signalLookups";

/**
 * The connectors of the signal standards: which ones a format offers, in which order, how the
 * user finds them by name, and which cable a wire between two of them needs.
 */

export function connectorById(id: Id, standards: SchematicStandards): ConnectorDef | undefined {
  return completeStandards(standards).connectors.find((connector) => connector.id === id);
}

/** The caption of a jack; empty when it names no connector. */
export function connectorLabelOf(
  port: Pick<PortSpec, "connector" | "connectorLabel">,
  standards: SchematicStandards,
): string {
  if (!port.connector) return "";
  if (port.connector === otherConnectorId) return port.connectorLabel?.trim() || "Other";
  return connectorById(port.connector, standards)?.label ?? port.connector.toUpperCase();
}

/** The connector that new jacks of a format get. */
export function defaultConnectorOf(formatId: Id, standards: SchematicStandards): Id | undefined {
  const current = completeStandards(standards);
  const id = formatById(formatId, current)?.defaultConnector;
  return id && connectorById(id, current) ? id : undefined;
}

/** The connectors that a format offers, its default one first. */
export function connectorsOfFormat(formatId: Id, standards: SchematicStandards): ConnectorDef[] {
  const current = completeStandards(standards);
  const format = formatById(formatId, current);
  if (!format) return [];
  const ids = new Set([format.defaultConnector ?? "", ...(format.connectors ?? [])]);
  return [...ids].flatMap((id) => connectorById(id, current) ?? []);
}

/**
 * The format's connectors as the connector list has them: the default one first, the others by
 * group, in the order in which the groups first occur. Ids without a record come last.
 */
export function canonicalFormatConnectors(
  format: SignalFormat,
  standards: SchematicStandards,
): Id[] {
  const ids = format.connectors ?? [];
  const { defaultConnector } = format;
  const rank = connectorRanks(completeStandards(standards).connectors);
  const others = ids
    .filter((id) => id !== defaultConnector)
    .sort((a, b) => (rank.get(a) ?? rank.size ** 2) - (rank.get(b) ?? rank.size ** 2));
  return defaultConnector && ids.includes(defaultConnector)
    ? [defaultConnector, ...others]
    : others;
}

function connectorRanks(connectors: readonly ConnectorDef[]): Map<Id, number> {
  const groups = [...new Set(connectors.map((connector) => connector.group))];
  return new Map(
    connectors.map(({ id, group }, position) => [
      id,
      groups.indexOf(group) * connectors.length + position,
    ]),
  );
}

export function hasCanonicalConnectorOrder(
  format: SignalFormat,
  standards: SchematicStandards,
): boolean {
  return hasSameFields(format.connectors ?? [], canonicalFormatConnectors(format, standards));
}

/** The format's connectors with one more, which joins an order that the user has arranged last. */
export function withFormatConnector(
  format: SignalFormat,
  connectorId: Id,
  standards: SchematicStandards,
): Id[] {
  const ids = format.connectors ?? [];
  if (ids.includes(connectorId)) return ids;
  const connectors = [...ids, connectorId];
  return hasCanonicalConnectorOrder(format, standards)
    ? canonicalFormatConnectors({ ...format, connectors }, standards)
    : connectors;
}

/** The format's connectors after one was dropped on another. The default one stays where it is. */
export function moveFormatConnector(format: SignalFormat, connectorId: Id, beforeId: Id): Id[] {
  const ids = format.connectors ?? [];
  const { defaultConnector } = format;
  const movable = ids.includes(connectorId) && connectorId !== defaultConnector;
  if (!movable || connectorId === beforeId) return ids;

  const others = ids.filter((id) => id !== connectorId);
  if (beforeId === defaultConnector) {
    return others.toSpliced(others[0] === defaultConnector ? 1 : 0, 0, connectorId);
  }
  // The place that the target had before the move: dragged down, a connector lands behind it.
  const place = ids.indexOf(beforeId);
  return place < 0 ? ids : others.toSpliced(place, 0, connectorId);
}

/** What two spellings of a connector have in common: "RJ-45" and "rj45". "SFP+" keeps its "+". */
export function connectorKey(text: string): string {
  return text.toLowerCase().replace(/[^a-z0-9+]+/g, "");
}

export function findConnectorByName(
  name: string,
  standards: SchematicStandards,
): ConnectorDef | undefined {
  const key = connectorKey(name);
  if (!key) return undefined;
  const { connectors } = completeStandards(standards);
  const isCalled = (text: string) => connectorKey(text) === key;
  return (
    connectors.find(({ id, label }) => isCalled(id) || isCalled(label)) ??
    connectors.find(({ aliases }) => aliases?.some(isCalled))
  );
}

export function connectorMatchesSearch(connector: ConnectorDef, query: string): boolean {
  const key = connectorKey(query);
  const names = [connector.id, connector.label, ...(connector.aliases ?? [])];
  return names.some((name) => connectorKey(name).includes(key));
}

type CableMedia = "fiber" | "copper" | "either";

/** Cable type of a fibre run whose format names none. */
export const fiberCableName = "Fiber";
/** Fibre runs are drawn in this style, whatever their signal. */
export const fiberLineStyle = "dashDot";

/** What a port adds to the choice of a cable; a wire's end may point at no port. */
type CableEnd = Pick<PortSpec, "connector"> | undefined;

export function cableMediaOf(ports: readonly CableEnd[]): CableMedia {
  const anyOf = (connectors: readonly Id[]) =>
    ports.some((port) => port?.connector !== undefined && connectors.includes(port.connector));
  const fiber = anyOf(fiberConnectors);
  const copper = anyOf(copperConnectors);
  if (fiber === copper) return "either";
  return fiber ? "fiber" : "copper";
}

/** The cable type that a wire of a format gets between two jacks; empty when none is set. */
export function defaultCableType(
  formatId: Id,
  ports: readonly CableEnd[],
  standards: SchematicStandards,
): string {
  const cable = formatById(formatId, standards)?.cable;
  const partNumber = cable?.partNumber?.trim() ?? "";
  const media = cableMediaOf(ports);
  if (media === "fiber") return cable?.fiberType?.trim() || fiberCableName;
  if (media === "copper") return cable?.copperType?.trim() || partNumber;
  return partNumber;
}

export function linkCableType(
  link: Pick<SchematicLink, "format" | "cableType">,
  ports: readonly CableEnd[],
  standards: SchematicStandards,
): string {
  return link.cableType?.trim() || defaultCableType(link.format, ports, standards);
}
