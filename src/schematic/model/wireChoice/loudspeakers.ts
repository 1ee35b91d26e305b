import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import type { Jack, Neighbours, WireKind } from "./possibleWires";

/**
 * Each loudspeaker takes one wire: from an amplifier, or from the loudspeaker before it, which hands
 * on what it has got. Amplifiers fill their channels one after the other, and then begin again.
 */
export const loudspeakerWires: WireKind = {
  suits: (wire, neighbours) => {
    const { from, to } = wire;
    if (!isSpeakerPort(from.port) || !isSpeakerPort(to.port)) return false;
    if (!isLoudspeaker(to)) return true;
    return !isFed(to, neighbours) && (!isLoudspeaker(from) || handsOn(from));
  },
  doubts: (wire, neighbours) => [
    isLoudspeaker(wire.from) && !isFed(wire.from, neighbours),
    neighbours.wiresAt(wire.from).length,
  ],
};

function isLoudspeaker({ device }: Jack): boolean {
  return device.role === "speaker";
}

function isFed({ device }: Jack, { wiresAt }: Neighbours): boolean {
  return device.ports.some(
    (port) => port.direction !== "out" && wiresAt({ device, port }).length > 0,
  );
}

/** Where there is no jack for it, the next wire stands on the same terminals. */
function handsOn({ device, port }: Jack): boolean {
  const hasOutput = device.ports.some((other) => isSpeakerPort(other) && other.direction === "out");
  return hasOutput === (port.direction === "out");
}
