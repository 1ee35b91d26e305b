import type {
  DevicePort,
  Id,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isNetworkPort, isSpeakerPort } from "../../../signals/model/ports/portKinds";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import {
  isPortUsed,
  portsCanConnect,
  type Side,
  sourceRank,
  usedPortKeys,
} from "./connectionRules";

/** A wire that could be drawn, from the jack that sends. */
export interface PossibleWire {
  fromDev: SchematicDevice;
  fromPort: DevicePort;
  fromSide?: Side;
  toDev: SchematicDevice;
  toPort: DevicePort;
  toSide?: Side;
}

/** What two devices are joined for, the likeliest first. A signal that somebody has added comes before. */
const purposes = [
  ...["link", "video", "speaker", "antenna", "audio", "control", "usb", "network"],
  // A picture brings its sound along.
  ...["audio beside video", "power"],
];

/**
 * Two devices can mostly be joined in many ways. What they are for comes first; of equal wires, the one
 * that stands first in the list: each end takes its first free jack.
 */
export function likeliestFirst(
  wires: readonly PossibleWire[],
  { clicked, drawn }: { clicked: SchematicDevice; drawn: readonly SchematicLink[] },
  context: SchematicLayoutContext,
): PossibleWire[] {
  const keys = usedPortKeys(context);
  const isBesidePicture = drawn.some(({ signal }) => signal === "video");
  const rankOf = (wire: PossibleWire) => {
    const { fromDev, fromPort, fromSide, toDev, toPort, toSide } = wire;
    const purpose = purposeOf(wire);
    const isBroughtAlong = isBesidePicture && purpose === "audio";
    return [
      Number(!portsCanConnect(fromPort, toPort, context.standards)),
      purposes.indexOf(isBroughtAlong ? "audio beside video" : purpose),
      // Speakers share their jacks, but a free one comes first.
      Number(isPortUsed(keys, fromDev, fromPort.id, fromSide)) +
        Number(isPortUsed(keys, toDev, toPort.id, toSide)),
      Number(fromPort.format !== toPort.format && !isNetworkPort(fromPort)),
      sourceRank[toPort.direction] - sourceRank[fromPort.direction],
      Number(fromDev !== clicked),
    ];
  };
  return wires
    .map((wire) => ({ wire, rank: rankOf(wire) }))
    .sort((a, b) => firstDifference(a.rank, b.rank))
    .map(({ wire }) => wire);
}

function firstDifference(a: readonly number[], b: readonly number[]): number {
  return a.map((value, i) => value - (b[i] ?? 0)).find(Boolean) ?? 0;
}

/**
 * What two clicks on devices may draw. As long as nothing joins two devices that could share a picture,
 * they wait for it.
 */
export function sensibleWires(
  wires: readonly PossibleWire[],
  drawn: readonly SchematicLink[],
): PossibleWire[] {
  const isPicture = (wire: PossibleWire) => purposeOf(wire) === "video";
  const waitsForPicture = drawn.length === 0 && wires.some(isPicture);
  return wires.filter((wire) => {
    if (waitsForPicture) return isPicture(wire) || purposeOf(wire) === "link";
    // The outputs for sound of amplifiers and loudspeakers only hand on what came in.
    const isHandedOn = purposeOf(wire) === "audio" && feedsLoudspeakers(wire.fromDev);
    return !isHandedOn || feedsLoudspeakers(wire.toDev);
  });
}

function feedsLoudspeakers({ role }: SchematicDevice): boolean {
  return role === "amplifier" || role === "speaker";
}

function purposeOf({ fromDev, fromPort, toDev, toPort }: PossibleWire): string {
  const { format, signal } = fromPort;
  const isNetwork = isNetworkPort(fromPort) && isNetworkPort(toPort);
  if (isNetwork && (isNetworkHub(fromDev) || isNetworkHub(toDev))) return "link";
  if (format === toPort.format && !everydayFormats.has(format)) return "link";
  if (isNetwork) return "network";
  if (isSpeakerPort(fromPort)) return "speaker";
  return format === "coax-rf" ? "antenna" : signal;
}

function isNetworkHub({ role }: SchematicDevice): boolean {
  return role === "network" || role === "router";
}

/** Devices that share any other one, such as Dante, AES50 or HDBaseT, were made for each other. */
const everydayFormats: ReadonlySet<Id> = new Set([
  ...["hdmi", "displayport", "dvi", "vga", "sdi", "hd-sdi", "3g-sdi", "12g-sdi"],
  ...["analog-audio", "aes3", "spdif", "adat", "coax-rf", "speaker", "usb", "ethernet", "power"],
  ...["rs232", "rs485", "ir", "gpio", "relay", "sync", "other"],
]);
