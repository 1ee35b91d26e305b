import { clamp } from "../../../foundations/model/geometry/clamp";
import type { DevicePort, Direction, Id, SchematicDevice } from "../../../foundations/model/scene";

/**
 * Jacks of one format, connector and direction form a group. The user counts, edits and orders
 * jacks by group; within a group they keep the order of the device's list.
 */

/** "<format>::<connector>::<direction>", with an empty middle part for a jack without connector. */
export type PortGroupKey = string;

interface PortGroupParts {
  format: Id;
  connector?: Id;
  direction: Direction;
}

/** What a jack is grouped by. Jacks of products and roles have no `facesPeer`. */
type GroupedPort = Pick<DevicePort, "format" | "connector" | "direction" | "facesPeer">;

export function makePortGroupKey(
  format: Id,
  connector: Id | undefined,
  direction: Direction,
): PortGroupKey {
  return `${format}::${connector ?? ""}::${direction}`;
}

export function parsePortGroupKey(key: PortGroupKey): PortGroupParts {
  const [format = "", connector, direction] = key.split("::");
  return {
    format,
    ...(connector ? { connector } : {}),
    direction: direction === "out" || direction === "bidirectional" ? direction : "in",
  };
}

/** A jack that only shows a direction because of its wire stays with the two-way jacks. */
export function portGroupDirection(port: Pick<DevicePort, "direction" | "facesPeer">): Direction {
  return port.facesPeer ? "bidirectional" : port.direction;
}

export function portGroupKey(port: GroupedPort): PortGroupKey {
  return makePortGroupKey(port.format, port.connector, portGroupDirection(port));
}

function portGroupKeysOf(ports: readonly GroupedPort[]): PortGroupKey[] {
  return [...new Set(ports.map(portGroupKey))];
}

/** The groups in the order in which they show. Groups that the stored order lacks come last. */
export function effectivePortGroupOrder(
  ports: readonly GroupedPort[],
  stored: readonly PortGroupKey[] = [],
): PortGroupKey[] {
  const present = new Set(portGroupKeysOf(ports));
  return [...new Set([...stored.filter((key) => present.has(key)), ...present])];
}

export function orderPortsByGroups<T extends GroupedPort>(
  ports: readonly T[],
  order: readonly PortGroupKey[] = [],
): T[] {
  const groups = new Map<PortGroupKey, T[]>(order.map((key) => [key, []]));
  for (const port of ports) {
    const key = portGroupKey(port);
    const group = groups.get(key);
    if (group) group.push(port);
    else groups.set(key, [port]);
  }
  return [...groups.values()].flat();
}

export function portsInGroupOrder(
  device: Pick<SchematicDevice, "ports" | "portGroupOrder">,
): DevicePort[] {
  const { ports, portGroupOrder } = device;
  return portGroupOrder?.length ? orderPortsByGroups(ports, portGroupOrder) : ports;
}

export function moveInOrder(
  order: readonly PortGroupKey[],
  key: PortGroupKey,
  targetIndex: number,
): PortGroupKey[] {
  const index = order.indexOf(key);
  if (index < 0) return [...order];
  const target = clamp(targetIndex, 0, order.length - 1);
  return order.toSpliced(index, 1).toSpliced(target, 0, key);
}

interface GroupKeyChange {
  /** The jacks after the change. */
  ports: readonly GroupedPort[];
  from: PortGroupKey;
  to: PortGroupKey;
}

/** The stored order after a group became another one, or joined it. */
export function replaceGroupInOrder(
  order: readonly PortGroupKey[] | undefined,
  { ports, from, to }: GroupKeyChange,
): PortGroupKey[] | undefined {
  if (!order || from === to) return order && [...order];

  // Some jacks may have stayed behind: then the old group keeps its place.
  const remains = ports.some((port) => portGroupKey(port) === from);
  const index = order.indexOf(from);
  const next = [...order];
  if (order.includes(to)) {
    if (index >= 0 && !remains) next.splice(index, 1);
  } else if (index < 0) {
    next.push(to);
  } else {
    next.splice(remains ? index + 1 : index, remains ? 0 : 1, to);
  }
  return [...new Set(next)];
}

/** The order without groups that have lost their last jack; nothing when no group is left. */
export function prunePortGroupOrder(
  order: readonly PortGroupKey[] | undefined,
  ports: readonly GroupedPort[],
): PortGroupKey[] | undefined {
  const present = new Set(portGroupKeysOf(ports));
  const kept = order?.filter((key) => present.has(key));
  return kept?.length ? kept : undefined;
}

export function appendToGroupOrder(
  order: readonly PortGroupKey[] | undefined,
  key: PortGroupKey,
): PortGroupKey[] | undefined {
  return order && [...new Set([...order, key])];
}

/** Devices without an order of their own show their groups as the jacks come. */
export function setPortGroupOrder(
  device: Pick<SchematicDevice, "portGroupOrder">,
  order: PortGroupKey[] | undefined,
): void {
  if (order?.length) device.portGroupOrder = order;
  else delete device.portGroupOrder;
}
