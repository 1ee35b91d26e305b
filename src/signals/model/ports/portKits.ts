import type {
  ConnectorDef,
  Id,
  PortSpec,
  SchematicStandards,
  SignalFormat,
} from "../../../foundations/model/scene";
import {
  connectorMatchesSearch,
  connectorsOfFormat,
  defaultConnectorOf,
} from "../standards/connectorLookups";
import { completeStandards } from "../standards/defaultStandards";
import { formatLabel, formatsOfSignal, signalOfFormat } from "../standards/signalLookups";

/** Signal, format and connector of jacks that the user is about to add, and the choices for them. */
export type PortKit = Omit<PortSpec, "name" | "direction">;

/** What choosing a format gives. The fallback is the signal of a format that the project lacks. */
export function portKitOfFormat(
  formatId: Id,
  standards: SchematicStandards,
  fallbackSignal: Id = "",
): PortKit {
  const connector = defaultConnectorOf(formatId, standards);
  return {
    signal: signalOfFormat(formatId, standards, fallbackSignal),
    format: formatId,
    ...(connector ? { connector } : {}),
  };
}

/** What choosing a signal gives: its first format, or none when it has no formats. */
export function defaultPortKitOfSignal(signalId: Id, standards: SchematicStandards): PortKit {
  return portKitOfFormat(formatsOfSignal(signalId, standards)[0]?.id ?? "", standards, signalId);
}

interface ConnectorChoiceGroup {
  label: string;
  options: ConnectorDef[];
}

/** Choices of a connector select: the format's own jacks first, then the whole list by group. */
export function connectorChoiceGroups(
  formatId: Id,
  standards: SchematicStandards,
): ConnectorChoiceGroup[] {
  const own = connectorsOfFormat(formatId, standards);
  const all = connectorsByGroup(completeStandards(standards).connectors);
  return own.length > 0
    ? [{ label: `For ${formatLabel(formatId, standards)}`, options: own }, ...all]
    : all;
}

/** The connectors that a format does not list yet, as far as they match the search text. */
export function addableConnectorGroups(
  format: SignalFormat,
  standards: SchematicStandards,
  search = "",
): ConnectorChoiceGroup[] {
  const addable = completeStandards(standards).connectors.filter(
    (connector) =>
      !format.connectors?.includes(connector.id) && connectorMatchesSearch(connector, search),
  );
  return connectorsByGroup(addable);
}

function connectorsByGroup(connectors: readonly ConnectorDef[]): ConnectorChoiceGroup[] {
  const groups = new Map<string, ConnectorDef[]>();
  for (const connector of connectors) {
    const group = groups.get(connector.group);
    if (group) group.push(connector);
    else groups.set(connector.group, [connector]);
  }
  return [...groups].map(([label, members]) => ({ label, options: members }));
}
