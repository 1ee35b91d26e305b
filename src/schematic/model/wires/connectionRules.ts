import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { formatsCompatible } from "../../../signals/model/standards/signalLookups";
import { usedPortKey, usedPortKeysAcrossCopies } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";

export type Side = NonNullable<LinkEnd["side"]>;

// ── May these two jacks meet? ────────────────────────────────────────────────

export function signalsCompatible(
  a: DevicePort,
  b: DevicePort,
  standards?: SchematicStandards,
): boolean {
  return formatsCompatible(a.format, b.format, standards) || (isSpeakerPort(a) && isSpeakerPort(b));
}

/** Only speakers are chained from input to input. */
function directionsCompatible(a: DevicePort, b: DevicePort): boolean {
  if (a.direction === "bidirectional" || b.direction === "bidirectional") return true;
  if (a.direction !== b.direction) return true;
  return a.direction === "in" && isSpeakerPort(a) && isSpeakerPort(b);
}

export function portsCanConnect(a: DevicePort, b: DevicePort): boolean {
  return directionsCompatible(a, b) && signalsCompatible(a, b);
}

export function canConnectPorts(a: DevicePort, b: DevicePort, force = false): boolean {
  return force || portsCanConnect(a, b);
}

/** A wire from speaker to speaker: it ends in an input on both sides. */
export function isSpeakerChainLink(a: DevicePort, b: DevicePort): boolean {
  return isSpeakerPort(a) && isSpeakerPort(b) && a.direction !== "out" && b.direction !== "out";
}

// ── What is the wire between them? ───────────────────────────────────────────

const sourceRank = { out: 2, bidirectional: 1, in: 0 } as const;

/** The jack that sends is the source; of two alike it is the first. */
export function orientPortPair(
  first: DevicePort,
  second: DevicePort,
): { fromPort: DevicePort; toPort: DevicePort } {
  const reversed = sourceRank[second.direction] > sourceRank[first.direction];
  return reversed ? { fromPort: second, toPort: first } : { fromPort: first, toPort: second };
}

export function linkSignalOf(from: DevicePort, to: DevicePort): Id {
  return isSpeakerPort(from) && isSpeakerPort(to) ? "speaker" : from.signal;
}

export function linkFormatOf(from: DevicePort, to: DevicePort): Id {
  return isSpeakerPort(from) && isSpeakerPort(to) ? "speaker" : from.format;
}

const peerFacingFormats: readonly Id[] = ["dante", "aes67", "avb", "ndi", "smpte-2110", "ethernet"];

/** Whether the jack is drawn on the side of its device that looks towards the other device. */
export function drawsTowardPeer(port: DevicePort): boolean {
  if (isSpeakerPort(port)) return false;
  return (
    port.facesPeer === true ||
    port.direction === "bidirectional" ||
    peerFacingFormats.includes(port.format)
  );
}

// ── Which jacks are taken? ───────────────────────────────────────────────────

/** Keys of all taken jacks. A wire that is being moved does not stand in its own way. */
export function usedPortKeys(
  { allDevices, allLinks }: SchematicLayoutContext,
  excludeLinkId?: Id,
): Set<string> {
  const links = excludeLinkId ? allLinks.filter(({ id }) => id !== excludeLinkId) : allLinks;
  return usedPortKeysAcrossCopies(allDevices, links);
}

/** A jack of a wall plate takes a wire on either side: without a side, both must be taken. */
export function isPortUsed(
  keys: ReadonlySet<string>,
  device: SchematicDevice,
  portId: Id,
  side?: Side,
): boolean {
  const isTaken = (taken?: Side) => keys.has(usedPortKey(device.id, portId, taken));
  if (!isPlateDevice(device)) return isTaken();
  // Wires of old projects name no side: they stand on the left.
  const isTakenAt = (at: Side) => isTaken(at) || (at === "left" && isTaken());
  return side ? isTakenAt(side) : isTakenAt("left") && isTakenAt("right");
}

/** The side of a wall plate's jack that a new wire takes. */
export function freePlateSide(
  keys: ReadonlySet<string>,
  device: SchematicDevice,
  portId: Id,
): Side | undefined {
  if (!isPlateDevice(device)) return undefined;
  const sides: Side[] = ["left", "right"];
  return sides.find((side) => !isPortUsed(keys, device, portId, side));
}
