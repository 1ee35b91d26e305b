import type {
  DevicePort,
  Id,
  LinkEnd,
  SchematicDevice,
  SchematicLink,
  SchematicStandards,
} from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import {
  formatLabel,
  formatsCompatible,
  type SignalItem,
} from "../../../signals/model/standards/signalLookups";
import { usedPortKey, usedPortKeysAcrossCopies } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";

export type Side = NonNullable<LinkEnd["side"]>;

// ── May these two jacks meet? ────────────────────────────────────────────────

export function signalsCompatible(
  a: SignalItem,
  b: SignalItem,
  standards: SchematicStandards,
): boolean {
  return formatsCompatible(a.format, b.format, standards) || (isSpeakerPort(a) && isSpeakerPort(b));
}

/**
 * Only speakers are chained from input to input. A jack that works both ways does so too while it
 * shows the direction of its present wire.
 */
function directionsCompatible(a: DevicePort, b: DevicePort): boolean {
  const [x, y] = [portGroupDirection(a), portGroupDirection(b)];
  if (x === "bidirectional" || y === "bidirectional" || x !== y) return true;
  return x === "in" && isSpeakerPort(a) && isSpeakerPort(b);
}

export function portsCanConnect(
  a: DevicePort,
  b: DevicePort,
  standards: SchematicStandards,
): boolean {
  return directionsCompatible(a, b) && signalsCompatible(a, b, standards);
}

/** A wire from speaker to speaker: it ends in an input on both sides. */
export function isSpeakerChainLink(a: DevicePort, b: DevicePort): boolean {
  return isSpeakerPort(a) && isSpeakerPort(b) && a.direction !== "out" && b.direction !== "out";
}

// ── What is the wire between them? ───────────────────────────────────────────

export const sourceRank = { out: 2, bidirectional: 1, in: 0 } as const;

/** The jack that sends is the source; of two alike it is the first. */
export function orientPortPair(
  first: DevicePort,
  second: DevicePort,
): { fromPort: DevicePort; toPort: DevicePort } {
  const reversed = sourceRank[second.direction] > sourceRank[first.direction];
  return reversed ? { fromPort: second, toPort: first } : { fromPort: first, toPort: second };
}

/** What a wire from one jack to another carries, as it is stored on the wire. */
export function carriedSignal(
  from: DevicePort,
  to: DevicePort,
  standards: SchematicStandards,
): Required<Pick<SchematicLink, "signal" | "format" | "reason">> {
  const isSpeakerWire = isSpeakerPort(from) && isSpeakerPort(to);
  const { signal, format } = isSpeakerWire ? { signal: "speaker", format: "speaker" } : from;
  const reason = `${from.name} → ${to.name} (${formatLabel(format, standards)}, ${signal})`;
  return { signal, format, reason };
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

/**
 * The side of a wall plate's jack that a new wire takes: the one that faces the other device, or the
 * other one where that is taken.
 */
export function freePlateSide(
  keys: ReadonlySet<string>,
  { device, port }: { device: SchematicDevice; port: DevicePort },
  other: { device: SchematicDevice },
): Side | undefined {
  if (!isPlateDevice(device)) return undefined;
  const facesRight = other.device.position.x > device.position.x;
  const sides: Side[] = facesRight ? ["right", "left"] : ["left", "right"];
  return sides.find((side) => !isPortUsed(keys, device, port.id, side));
}
