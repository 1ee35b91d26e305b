import type { DevicePort, Direction, Id, SchematicDevice } from "../../../foundations/model/scene";
import {
  effectivePortGroupOrder,
  type PortGroupKey,
  portGroupDirection,
  portGroupKey,
} from "../../../signals/model/ports/portGroups";
import { amplifierSpeakerPairs, type SpeakerPair } from "./amplifierOutputs";

/** Jacks of one kind, as the inspector shows and edits them. */
export interface PortGroupCard {
  key: PortGroupKey;
  title: string;
  signal: Id;
  format: Id;
  connector?: Id;
  connectorLabel?: string;
  direction: Direction;
  ports: DevicePort[];
  /** Speaker outputs of an amplifier that can be bridged. */
  bridgePairs: (SpeakerPair & { label: string; isBridged: boolean })[];
}

/** In the order of the drawing, which moving a card changes. */
export function devicePortGroups(device: SchematicDevice): PortGroupCard[] {
  const { ports, portGroupOrder } = device;
  return effectivePortGroupOrder(ports, portGroupOrder).flatMap((key) => {
    const group = ports.filter((port) => portGroupKey(port) === key);
    const first = group[0];
    if (!first) return [];
    const { signal, format, connector, connectorLabel } = first;
    return {
      key,
      title: portGroupTitle(group),
      signal,
      format,
      ...(connector && { connector }),
      ...(connectorLabel && { connectorLabel }),
      direction: portGroupDirection(first),
      ports: group,
      bridgePairs: bridgePairsWithin(device, group),
    };
  });
}

/** "Mic" for "Mic 1" and "Mic 2"; the first name when they have no such stem. */
export function portGroupTitle(ports: readonly { name: string }[]): string {
  const stems = ports.map(({ name }) => name.replace(/\s(\d+|[a-z])$/i, "").trim());
  const stem = stems[0];
  if (stem && stems.every((other) => other === stem)) return stem;
  return ports[0]?.name || "Connections";
}

export function directionShortLabel(direction: Direction): string {
  if (direction === "bidirectional") return "BiDIR";
  return direction === "in" ? "IN" : "OUT";
}

export const directionOptions = (["in", "out", "bidirectional"] as const).map((value) => ({
  value,
  label: directionShortLabel(value),
}));

/** Outputs pair up over the whole device: a pair shows where both of its jacks do. */
function bridgePairsWithin(
  device: SchematicDevice,
  group: readonly DevicePort[],
): PortGroupCard["bridgePairs"] {
  if (device.role !== "amplifier") return [];
  const bridged = device.bridgedSpeakerPairs ?? [];
  return amplifierSpeakerPairs(device.ports).flatMap((pair) => {
    const plus = group.find(({ id }) => id === pair.plus);
    const ret = group.find(({ id }) => id === pair.return);
    if (!plus || !ret) return [];
    const isBridged = bridged.some(([a, b]) => a === pair.plus && b === pair.return);
    return { ...pair, label: `Bridge ${plus.name} + ${ret.name}`, isBridged };
  });
}
