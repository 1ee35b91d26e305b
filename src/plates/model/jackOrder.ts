import { clamp } from "../../foundations/model/geometry/clamp";
import type { Id, PortSpec, Wallplate, WallplateConnection } from "../../foundations/model/scene";
import { naturalCompare } from "../../foundations/model/text/textRules";
import { makePortGroupKey } from "../../signals/model/ports/portGroups";
import { portOrderRank } from "../../signals/model/ports/portKinds";
import { blankFormatId } from "../../signals/model/standards/defaultStandards";
import { blankFaceId, isDecoraInsert } from "./plateFaces";

/** The jack that an insert gives the plate's device on the schematic. */
export function plateConnectionPortSpec(connection: WallplateConnection): PortSpec {
  const { name, signal, format, face } = connection;
  const direction = "bidirectional";
  if (face === blankFaceId || isDecoraInsert(face)) {
    return { name, direction, signal: signal || "control", format: blankFormatId };
  }
  return { name, direction, signal, format, connector: face };
}

/** Inserts of one kind stay together in the order of jacks. */
function plateConnectionKindKey(connection: WallplateConnection): string {
  const { format, connector, direction } = plateConnectionPortSpec(connection);
  return makePortGroupKey(format, connector, direction);
}

/** Row by row, each from the left. */
function sortPlateConnectionsByPosition(
  connections: readonly WallplateConnection[],
): WallplateConnection[] {
  return connections.toSorted((a, b) => a.y - b.y || a.x - b.x || a.name.localeCompare(b.name));
}

/** Whether the user has put the jacks in an order of their own. */
export function hasConnectorOrder(plate: Pick<Wallplate, "connectorOrder">): boolean {
  return Array.isArray(plate.connectorOrder);
}

/**
 * The inserts as the schematic lists their jacks: in the user's order, else in the automatic one.
 * Decora openings are no jacks.
 */
export function plateConnectorOrder(
  plate: Pick<Wallplate, "connections" | "connectorOrder">,
): WallplateConnection[] {
  if (!plate.connectorOrder) return defaultPlateConnectorOrder(plate.connections);

  const unlisted = new Map(jacksByPosition(plate.connections).map((jack) => [jack.id, jack]));
  const order: WallplateConnection[] = [];
  for (const id of plate.connectorOrder) {
    const jack = unlisted.get(id);
    if (!jack) continue;
    order.push(jack);
    unlisted.delete(id);
  }
  // New inserts go behind the last one of their kind.
  for (const jack of unlisted.values()) {
    const kind = plateConnectionKindKey(jack);
    const last = order.findLastIndex((other) => plateConnectionKindKey(other) === kind);
    order.splice(last < 0 ? order.length : last + 1, 0, jack);
  }
  return order;
}

/** Audio before video before control and so on; within a kind by name. */
function defaultPlateConnectorOrder(
  connections: readonly WallplateConnection[],
): WallplateConnection[] {
  const kinds = new Map<string, WallplateConnection[]>();
  for (const jack of jacksByPosition(connections)) {
    const kind = plateConnectionKindKey(jack);
    kinds.set(kind, [...(kinds.get(kind) ?? []), jack]);
  }
  return [...kinds.values()]
    .map((jacks) => ({ jacks, rank: rankOf(jacks[0]) }))
    .sort((a, b) => a.rank - b.rank)
    .flatMap(({ jacks }) => jacks.sort(compareNames));
}

function jacksByPosition(connections: readonly WallplateConnection[]): WallplateConnection[] {
  return sortPlateConnectionsByPosition(connections).filter(({ face }) => !isDecoraInsert(face));
}

function rankOf(connection: WallplateConnection | undefined): number {
  return connection ? portOrderRank(plateConnectionPortSpec(connection)) : 0;
}

/** Inserts without a name come last. */
function compareNames(a: WallplateConnection, b: WallplateConnection): number {
  const [nameA, nameB] = [a.name.trim(), b.name.trim()];
  if (!nameA || !nameB) return Number(!nameA) - Number(!nameB);
  return naturalCompare(nameA, nameB);
}

/** Brings an order that the user made up to date with the inserts. Run after every edit. */
export function refreshConnectorOrder(plate: Wallplate): void {
  if (hasConnectorOrder(plate)) plate.connectorOrder = jackIds(plate);
}

function jackIds(plate: Wallplate): Id[] {
  return plateConnectorOrder(plate).map(({ id }) => id);
}

/** Gives a jack another place; from now on the plate has an order of its own. */
export function moveConnectorInOrder(plate: Wallplate, connectionId: Id, index: number): boolean {
  const order = jackIds(plate);
  const from = order.indexOf(connectionId);
  const to = clamp(index, 0, order.length - 1);
  if (from < 0 || from === to) return false;
  order.splice(from, 1);
  order.splice(to, 0, connectionId);
  plate.connectorOrder = order;
  return true;
}
