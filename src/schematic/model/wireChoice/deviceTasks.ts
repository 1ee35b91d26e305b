import type { SchematicDevice } from "../../../foundations/model/scene";
import { isPlateDevice } from "../geometry/plateBlock";
import type { Jack, Neighbours, PossibleWire } from "./possibleWires";

/** What devices are for, as far as their wires follow from it. */

type Device = Pick<SchematicDevice, "role" | "ports">;

/** Where all networks meet. With so many jacks for it, a device is a switch whatever it is called. */
export function isNetworkHub({ role, ports }: Device): boolean {
  if (role === "network" || role === "router") return true;
  return ports.filter(({ format }) => format === "ethernet").length > 4;
}

export function isAccessPoint({ role }: Device): boolean {
  return role === "access-point";
}

/** Tells others what to do */
export function isController({ role }: Device): boolean {
  return role === "control" || role === "touchpanel" || role === "button-panel";
}

export function isScreen({ role }: Device): boolean {
  return role === "display" || role === "projector";
}

/**
 * A box that brings signals to another place, such as a stage box or an extender: its link goes to
 * its partner, and all its other jacks are there for others. That of a radio is in the air.
 */
export function isOutpost({ role, ports }: Device): boolean {
  const isCarrier = role === "transmitter" || role === "receiver" || role === "transceiver";
  return isCarrier && !ports.some(({ format }) => format === "coax-rf");
}

const stages: Readonly<Record<string, number>> = {
  source: 0,
  receiver: 0,
  transmitter: 3,
  amplifier: 4,
  speaker: 5,
  display: 6,
  projector: 6,
};
const MIDDLE = 2;

/** Signals lead from sources to screens and loudspeakers: this counts the steps of the way. */
function stageOf(jack: Jack, neighbours: Neighbours): number {
  const { device, port } = jack;
  if (!isPlateDevice(device)) return stages[device.role] ?? MIDDLE;
  // People plug in at a wall plate, unless what is behind it says otherwise.
  const isOutlet =
    port.connector === "xlr-3-male" ||
    neighbours.wiresAt(jack).some((wire) => wire.from.port.id === port.id);
  return isOutlet ? 3 : 1;
}

/** A wall plate only passes on what others plug into it. */
export function isSource(device: SchematicDevice): boolean {
  return device.role === "source" && !isPlateDevice(device);
}

/** Signals of many devices meet here, so it has jacks for whoever comes next. */
export function isJunction({ role }: Device): boolean {
  return role === "switcher" || role === "dsp";
}

export function isAmplifier({ role }: Device): boolean {
  return role === "amplifier";
}

export function isForSound({ role }: Device): boolean {
  return role === "dsp" || role === "amplifier" || role === "speaker";
}

/** Devices of one stage may feed each other, but none feeds the one that it is fed by. */
export function leadsOn({ from, to }: PossibleWire, neighbours: Neighbours): boolean {
  return stageOf(from, neighbours) <= stageOf(to, neighbours);
}

export function leadsBack({ from, to }: PossibleWire, { drawn }: Neighbours): boolean {
  return drawn.some((wire) => wire.from.device === to.device && wire.to.device === from.device);
}
