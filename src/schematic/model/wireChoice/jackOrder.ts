import type { DevicePort } from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { channelName, jackStanding } from "./jackNames";
import type { Neighbours, PossibleWire } from "./possibleWires";

/** Each end takes its first free jack: the main ones before those beside them, then row by row. */
export function jackOrder({ from, to }: PossibleWire): number[] {
  const places = [from, to].map(({ device, port }) => device.ports.indexOf(port));
  return [jackStanding(from.port.name) + jackStanding(to.port.name), ...places];
}

/** Whether a channel has a wire on another of its plugs */
export function isChannelInUse({ from, to }: PossibleWire, { wiresAt }: Neighbours): boolean {
  return [from, to].some(({ device, port }) => {
    const others = device.ports.filter((other) => other !== port && isSameChannel(other, port));
    return others.some((other) => wiresAt({ device, port: other }).length > 0);
  });
}

/** "Input 1 (XLR)" and "Input 1 (RCA)" lead to the same place. */
function isSameChannel(a: DevicePort, b: DevicePort): boolean {
  const hasManyPlugs = isSpeakerPort(a) || a.format === "analog-audio";
  if (!hasManyPlugs || a.format !== b.format || a.direction !== b.direction) return false;
  return channelName(a.name) === channelName(b.name);
}
