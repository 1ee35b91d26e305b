import type { DevicePort } from "../../../foundations/model/scene";
import { isForSound, isScreen, isSource, leadsBack, leadsOn } from "./deviceTasks";
import { isLinkPort } from "./links";
import type { PossibleWire, WireKind } from "./possibleWires";

/**
 * Pictures lead from sources over switchers to screens. A screen shows one picture of a device at a
 * time, and takes it at its first free input.
 */
export const pictureWires: WireKind = {
  suits: (wire, neighbours) => {
    const { from, to } = wire;
    if (!isPicturePort(from.port) || !isPicturePort(to.port) || !canShow(wire)) return false;
    if (leadsBack(wire, neighbours)) return false;
    // All outputs of a camera, a player or a distribution amplifier show the same.
    const showsOne = isSource(from.device) || from.device.role === "distribution";
    const isOneEnough = isScreen(to.device) || showsOne;
    if (isOneEnough && neighbours.drawn.some(isPictureWire)) return false;
    // A conference system or a player may take the picture of a switcher in again.
    return leadsOn(wire, neighbours) || isSource(to.device);
  },
  doubts: (wire, neighbours) => [!leadsOn(wire, neighbours)],
};

export function isPicturePort(port: DevicePort): boolean {
  return port.signal === "video" && !isLinkPort(port);
}

export function isPictureWire({ from }: PossibleWire): boolean {
  return isPicturePort(from.port);
}

/** Audio devices show their own menu on a screen, and take from a television only its sound. */
function canShow({ from, to }: PossibleWire): boolean {
  return !isForSound(to.device) && (!isForSound(from.device) || isScreen(to.device));
}
