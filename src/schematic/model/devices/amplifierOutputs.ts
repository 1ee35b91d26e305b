import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { naturalCompare } from "../../../foundations/model/text/textRules";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { endPortIds, linkEnds } from "../wires/wireEnds";

/**
 * Two neighbouring speaker outputs of an amplifier can be bridged: one wire then takes both, the
 * first as plus and the second as return.
 */
export interface SpeakerPair {
  plus: Id;
  return: Id;
}

/** The outputs that can be bridged, in the order of their names; an odd last one stays alone. */
export function amplifierSpeakerPairs(ports: readonly DevicePort[]): SpeakerPair[] {
  const outputs = ports
    .filter((port) => port.direction === "out" && isSpeakerPort(port))
    .sort((a, b) => naturalCompare(a.name, b.name));
  return outputs.flatMap((plus, index) => {
    const ret = outputs[index + 1];
    return index % 2 === 0 && ret ? [{ plus: plus.id, return: ret.id }] : [];
  });
}

/** The pairs that the user bridged and that still are pairs of this amplifier. */
export function bridgedPairsOf(device: SchematicDevice): SpeakerPair[] {
  if (device.role !== "amplifier" || !device.bridgedSpeakerPairs) return [];
  const pairs = amplifierSpeakerPairs(device.ports);
  return device.bridgedSpeakerPairs.flatMap(
    ([plus, ret]) => pairs.find((pair) => pair.plus === plus && pair.return === ret) ?? [],
  );
}

function bridgedPairOfPort(device: SchematicDevice, portId: Id): SpeakerPair | undefined {
  return bridgedPairsOf(device).find((pair) => pair.plus === portId || pair.return === portId);
}

/** Forgets pairs that a change of ports has torn apart. */
export function pruneBridgedPairs(device: SchematicDevice): void {
  const pairs = bridgedPairsOf(device);
  if (pairs.length > 0) device.bridgedSpeakerPairs = pairs.map((pair) => [pair.plus, pair.return]);
  else delete device.bridgedSpeakerPairs;
}

/** Whether the jack belongs to a bridged pair that has its one wire. */
export function isBridgedPortWired(
  device: SchematicDevice,
  portId: Id,
  links: readonly SchematicLink[],
): boolean {
  const pair = bridgedPairOfPort(device, portId);
  if (!pair) return false;
  return links
    .flatMap(linkEnds)
    .filter((end) => end.deviceId === device.id)
    .some((end) => endPortIds(end).some((id) => id === pair.plus || id === pair.return));
}

/** A wire to either half of a bridged pair lands on the pair as a whole. */
export function snapEndToBridgedPair(device: SchematicDevice, end: LinkEnd): void {
  const pair = end.deviceId === device.id && bridgedPairOfPort(device, end.portId);
  if (!pair) return;
  end.portId = pair.plus;
  end.bridgeReturnPortId = pair.return;
}
