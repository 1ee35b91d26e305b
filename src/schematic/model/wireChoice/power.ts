import type { SchematicDevice } from "../../../foundations/model/scene";
import { isPowerPort } from "../../../signals/model/ports/portKinds";
import { isAntennaWire } from "./antennas";
import { rowName } from "./jackNames";
import type { Jack, PossibleWire, WireKind } from "./possibleWires";

/** Power comes from what is there to hand it out. Each supply of a device takes one wire. */
export const powerWires: WireKind = {
  suits: ({ from, to }, { drawn }) => {
    if (!isPowerPort(from.port) || !isPowerPort(to.port)) return false;
    if (!isPowerStrip(from.device) && !isHandedOn(from, to, drawn)) return false;
    const fed = drawn.filter((wire) => isPowerPort(wire.to.port));
    return fed.every((wire) => isNextSupply(wire, to));
  },
};

/** What most of its jacks hand out is what it is there for. */
export function isPowerStrip({ role, ports }: SchematicDevice): boolean {
  const outputs = ports.filter(({ direction }) => direction === "out");
  return role === "distribution" && outputs.length > 0 && outputs.every(isPowerPort);
}

/** Radio receivers take their power where they take their antennas. */
function isHandedOn(from: Jack, to: Jack, drawn: readonly PossibleWire[]): boolean {
  const isDirect = ({ port }: Jack) => /\bv?dc\b/i.test(port.name);
  const isFromHere = (wire: PossibleWire) =>
    isAntennaWire(wire) && wire.from.device === from.device;
  return isDirect(from) === isDirect(to) && drawn.some(isFromHere);
}

/** "AC Power In 2" beside "AC Power In 1" */
function isNextSupply(wire: PossibleWire, { device, port }: Jack): boolean {
  return wire.to.device === device && rowName(wire.to.port.name) === rowName(port.name);
}
