import type { DevicePort, SchematicDevice } from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { portsCanConnect } from "../wires/connectionRules";

/**
 * What the rules of this folder speak of: two devices that the user has clicked, and the wires that
 * could run between them. Each rule judges one wire, from the jack that sends to the one that takes.
 */
export interface Jack {
  device: SchematicDevice;
  port: DevicePort;
}

export interface PossibleWire {
  from: Jack;
  to: Jack;
}

/** What is known of two devices before a wire is chosen. */
export interface Neighbours {
  /** All wires that their jacks would take */
  fitting: readonly PossibleWire[];
  /** The wires that run between them already */
  drawn: readonly PossibleWire[];
  /** All wires of a jack, also those to other devices */
  wiresAt(jack: Jack): readonly PossibleWire[];
}

/** One kind of wire, and when it makes sense. */
export interface WireKind {
  suits(wire: PossibleWire, neighbours: Neighbours): boolean;
  /** What speaks against one wire and for another of its kind; the first difference decides. */
  doubts?(wire: PossibleWire, neighbours: Neighbours): (boolean | number)[];
}

export function worksBothWays({ port }: Jack): boolean {
  return portGroupDirection(port) === "bidirectional";
}

export function isOneWay({ from, to }: PossibleWire): boolean {
  return !worksBothWays(from) || !worksBothWays(to);
}

/** The one that was clicked first stands first. */
export type DevicePair = readonly [SchematicDevice, SchematicDevice];

export function fittingWires(
  devices: DevicePair,
  { standards }: Pick<SchematicLayoutContext, "standards">,
): PossibleWire[] {
  return allWires(devices).filter(({ from, to }) => portsCanConnect(from.port, to.port, standards));
}

/** Every jack with every other, in both directions where the jacks allow it */
export function allWires([first, second]: DevicePair): PossibleWire[] {
  return first.ports.flatMap((port) =>
    second.ports.flatMap((other) => {
      const [a, b] = [
        { device: first, port },
        { device: second, port: other },
      ];
      const ways = [
        { from: a, to: b },
        { from: b, to: a },
      ];
      const possible = ways.filter(({ from, to }) => canSend(from) && canTake(to));
      // Two inputs meet in chains of loudspeakers, where either may be the first.
      return possible.length > 0 ? possible : ways;
    }),
  );
}

function canSend({ port }: Jack): boolean {
  return portGroupDirection(port) !== "in";
}

function canTake({ port }: Jack): boolean {
  return portGroupDirection(port) !== "out";
}
