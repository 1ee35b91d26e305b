import type { SchematicDevice } from "../../../foundations/model/scene";
import { isNetworkPort, poeLevel } from "../../../signals/model/ports/portKinds";
import { isAmplifier, isOutpost } from "./deviceTasks";
import { jackTask } from "./jackNames";
import { isLinkPort } from "./links";
import { type Jack, type PossibleWire, type WireKind, worksBothWays } from "./possibleWires";

/**
 * Some processors have sound and pictures on their plain network jacks, and know them by having two:
 * LAN A and LAN B. What else lives on such a network may be plugged in there directly.
 */
export const mediaNetworkWires: WireKind = {
  suits: (wire, { drawn }) => {
    const { from, to } = wire;
    if (drawn.length === 0) return isMediaNetworkWire(wire);
    const areJacks = isNetworkJack(from) && isNetworkJack(to);
    return areJacks && isTwinJack(from) && letterOf(from) === letterOf(to);
  },
  doubts: ({ from, to }) => {
    const [a, b] = [letterOf(from), letterOf(to)];
    return [a !== undefined && b !== undefined && a !== b];
  },
};

export function isMediaNetworkWire({ from, to }: PossibleWire): boolean {
  if (!isNetworkJack(from) || !isNetworkJack(to)) return false;
  if (isOutpostOnNetwork(from) && isOutpostOnNetwork(to)) return true;
  const isHost = (jack: Jack) =>
    isTwinJack(jack) && !isOutpost(jack.device) && !isAmplifier(jack.device);
  return (isHost(from) && livesOnNetwork(to)) || (isHost(to) && livesOnNetwork(from));
}

function isNetworkJack(jack: Jack): boolean {
  return isNetworkPort(jack.port) && worksBothWays(jack);
}

function letterOf({ port }: Jack): string | undefined {
  return / ([AB])\b/.exec(port.name)?.[1];
}

function isTwinJack(jack: Jack): boolean {
  const isPlain = jack.port.format === "ethernet" && jackTask(jack.port.name) === "plain";
  return isPlain && letterOf(jack) !== undefined;
}

/** Such a processor does all that there is to do in a room, control included. */
export function hasMediaNetwork(device: SchematicDevice): boolean {
  return device.role === "dsp" && device.ports.some((port) => isTwinJack({ device, port }));
}

function livesOnNetwork(jack: Jack): boolean {
  const { port, device } = jack;
  if (port.format === "dante" || port.format === "aes67") return true;
  if (isTwinJack(jack) || isOutpostOnNetwork(jack)) return true;
  return poeLevel(port) > 0 && (device.role === "source" || device.role === "speaker");
}

/** It has no link of its own, so its signals travel by network. */
function isOutpostOnNetwork({ device, port }: Jack): boolean {
  const hasLink = device.ports.some(isLinkPort);
  return device.role === "transceiver" && port.format === "ethernet" && !hasLink;
}
