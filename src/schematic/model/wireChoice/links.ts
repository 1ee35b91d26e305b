import type { DevicePort } from "../../../foundations/model/scene";
import { isOutpost, isScreen, leadsBack } from "./deviceTasks";
import { isSpareName } from "./jackNames";
import {
  isOneWay,
  type Jack,
  type PossibleWire,
  type WireKind,
  worksBothWays,
} from "./possibleWires";

/**
 * Devices that were made for each other share a link that carries all they exchange: Dante, AES50,
 * HDBaseT or a video stream. One cable is enough; some have a second one for the day when it breaks.
 */
export const linkWires: WireKind = {
  suits: (wire, neighbours) => {
    const { from, to } = wire;
    if (!isLinkPort(from.port) || !isLinkPort(to.port) || !hasSenderAndTaker(wire)) return false;
    if (neighbours.drawn.length === 0) return true;
    return isSpareCable(wire) || (isRingWire(wire) && leadsBack(wire, neighbours));
  },
  doubts: ({ from, to }) => [isSpare(from) !== isSpare(to)],
};

/** Every format that is no common one is a link: also those that somebody has added. */
const commonFormats: ReadonlySet<string> = new Set([
  ...["hdmi", "displayport", "dvi", "vga", "sdi", "hd-sdi", "3g-sdi", "12g-sdi"],
  ...["analog-audio", "aes3", "spdif", "adat", "coax-rf", "speaker", "usb", "ethernet", "power"],
  ...["rs232", "rs485", "ir", "gpio", "relay", "sync", "other", "blank"],
]);

export function isLinkPort({ format }: DevicePort): boolean {
  return !commonFormats.has(format);
}

/** Also over the plain network of a processor that has its signals there */
export function isLinkWire({ from, to }: PossibleWire): boolean {
  return isLinkPort(from.port) || isLinkPort(to.port) || from.port.format === "ethernet";
}

/** Two cameras on one stream have nothing to say to each other. */
function hasSenderAndTaker(wire: PossibleWire): boolean {
  const { from, to } = wire;
  return isOneWay(wire) ? !isScreen(from.device) || isScreen(to.device) : sends(from) && takes(to);
}

function sends({ device }: Jack): boolean {
  if (device.role === "receiver") return !isOutpost(device);
  return device.role !== "amplifier" && device.role !== "speaker" && !isScreen(device);
}

function takes({ device }: Jack): boolean {
  if (device.role === "receiver") return isOutpost(device);
  return device.role !== "source" && device.role !== "transmitter";
}

function isSpare({ port }: Jack): boolean {
  return isSpareName(port.name);
}

function isSpareCable({ from, to }: PossibleWire): boolean {
  return isSpare(from) && isSpare(to);
}

/** Audio processors hand their channels round in a ring. */
export function isRingWire({ from, to }: PossibleWire): boolean {
  return (
    isLinkPort(from.port) &&
    from.port.signal === "audio" &&
    !worksBothWays(from) &&
    !worksBothWays(to)
  );
}
