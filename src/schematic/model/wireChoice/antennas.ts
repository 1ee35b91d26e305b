import { leadsBack } from "./deviceTasks";
import type { Jack, PossibleWire, WireKind } from "./possibleWires";

/** Antenna A of a receiver hears what antenna A hears. What sends has an antenna of its own. */
export const antennaWires: WireKind = {
  suits: (wire, neighbours) => {
    if (!isAntennaWire(wire) || leadsBack(wire, neighbours)) return false;
    return wire.from.device.role !== "transmitter" || wire.to.device.role !== "distribution";
  },
  doubts: ({ from, to }) => [isOtherBranch(from, to)],
};

export function isAntennaWire({ from, to }: PossibleWire): boolean {
  return from.port.format === "coax-rf" && to.port.format === "coax-rf";
}

function isOtherBranch(from: Jack, to: Jack): boolean {
  const [a, b] = [from, to].map(({ port }) => /\b[AB]\b/.exec(port.name)?.[0]);
  return a !== undefined && b !== undefined && a !== b;
}
