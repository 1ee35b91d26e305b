import type { SchematicDevice } from "../../../foundations/model/scene";
import { isPlateDevice } from "../geometry/plateBlock";
import { antennaWires, isAntennaWire } from "./antennas";
import { controlWires } from "./control";
import {
  isAccessPoint,
  isAmplifier,
  isController,
  isJunction,
  isNetworkHub,
  isOutpost,
  isScreen,
} from "./deviceTasks";
import { isChannelInUse, jackOrder } from "./jackOrder";
import { isLinkWire, isRingWire, linkWires } from "./links";
import { loudspeakerWires } from "./loudspeakers";
import { hasMediaNetwork, isMediaNetworkWire, mediaNetworkWires } from "./mediaNetworks";
import { hubWires } from "./networkHubs";
import { isPictureWire, pictureWires } from "./pictures";
import {
  type DevicePair,
  isOneWay,
  type Neighbours,
  type PossibleWire,
  type WireKind,
} from "./possibleWires";
import { isPowerStrip, powerWires } from "./power";
import { headphoneWires, isSoundWire, soundWires } from "./sound";
import { isComputer, isPeripheral, usbWires } from "./usb";

/**
 * What runs between two devices follows from what both are: this is read from top to bottom. Which way
 * each kind of wire leads, and to which jacks, stands in a file of its own.
 */
function kindsBetween(devices: DevicePair, neighbours: Neighbours): readonly WireKind[] {
  const either = (is: (device: SchematicDevice) => boolean) => devices.some(is);
  const { drawn, fitting } = neighbours;

  if (either(isPowerStrip)) return [powerWires, hubWires];
  if (either(isNetworkHub)) return [hubWires];
  if (either(isAccessPoint)) return [];
  // What people plug in at a wall plate comes out behind it, whatever it is.
  if (either(isPlateDevice)) return [loudspeakerWires, pictureWires, soundWires, usbWires];

  // Beside a wire there is only room for what it doesn't carry itself.
  if (drawn.some(isAntennaWire)) return [antennaWires, powerWires];
  if (drawn.some(isPictureWire)) return [usbWires, pictureWires];
  if (drawn.some(isSoundWire)) return [soundWires];
  if (drawn.some(isLinkWire)) {
    // Amplifiers have analog lines as well, for the day when the network is down.
    const lines = either(isAmplifier) ? [soundWires] : [];
    return [linkWires, mediaNetworkWires, ...lines];
  }
  if (drawn.length > 0) return [];

  if (either(isController)) return [linkWires, controlWires];
  // Devices that were made for each other meet on their own link.
  const links = [antennaWires, linkWires, ...(either(isOutpost) ? [mediaNetworkWires] : [])];
  if (either(isPeripheral) && either(isComputer)) return [...links, usbWires, pictureWires];
  // A picture brings its sound along: where all inputs are taken, sound alone is no help.
  const showsPictures = fitting.some((wire) => pictureWires.suits(wire, neighbours));
  if (showsPictures) return [...links, pictureWires];
  if (hasMediaNetwork(devices[0]) && isScreen(devices[1])) return [controlWires];
  return [...links, loudspeakerWires, soundWires, usbWires, headphoneWires, mediaNetworkWires];
}

/** The wires that an engineer would draw between two devices, the best first. */
export function sensibleWires(devices: DevicePair, neighbours: Neighbours): PossibleWire[] {
  return wiresByKind(devices, neighbours).flat();
}

/**
 * What two clicks on devices may draw. A receiver that finds all outputs of a matrix taken waits for
 * one, and doesn't feed the matrix instead; one that is fed already may well do that.
 */
export function onwardWires(devices: DevicePair, neighbours: Neighbours): PossibleWire[] {
  const kinds = wiresByKind(devices, neighbours);
  const bestKind = kinds.find((wires) => wires.some(leadsOneWay)) ?? [];
  const best = bestKind.find(leadsOneWay);
  if (!best) return kinds.flat();

  const leadsAsBest = ({ from }: PossibleWire) => from.device === best.from.device;
  const equal = bestKind.filter(
    (wire) => leadsAsBest(wire) && wire.from.port.format === best.from.port.format,
  );
  const isServed = (device: SchematicDevice) =>
    equal.every(({ from, to }) => {
      const jack = from.device === device ? from : to;
      return neighbours.wiresAt(jack).length > 0;
    });
  const mayLeadBack = devices.some((device) => !isJunction(device) && isServed(device));
  return kinds.flat().filter((wire) => mayLeadBack || leadsAsBest(wire) || !leadsOneWay(wire));
}

function leadsOneWay(wire: PossibleWire): boolean {
  return isOneWay(wire) && !isRingWire(wire);
}

function wiresByKind(devices: DevicePair, neighbours: Neighbours): PossibleWire[][] {
  const wires = neighbours.fitting.filter(
    (wire) => !isDrawn(wire, neighbours) && !isChannelInUse(wire, neighbours),
  );
  // Beside control and plain networks, picture and sound are still to come. Switches count networks.
  const drawn = devices.some(isNetworkHub)
    ? neighbours.drawn
    : neighbours.drawn.filter(carriesPictureOrSound);
  const known = { ...neighbours, drawn };
  // One way to control is enough.
  const isControlled = neighbours.drawn.length > 0;
  const kinds = kindsBetween(devices, known).filter(
    (kind) => kind !== controlWires || !isControlled,
  );
  return kinds.map((kind) => {
    const suited = wires.filter((wire) => kind.suits(wire, known));
    const ranked = suited.map((wire) => {
      const doubts = kind.doubts?.(wire, known) ?? [];
      const isBackwards = wire.from.device !== devices[0];
      return { wire, rank: [...doubts, isBackwards, ...jackOrder(wire)].map(Number) };
    });
    return ranked.sort(byRank).map(({ wire }) => wire);
  });
}

function carriesPictureOrSound(wire: PossibleWire): boolean {
  const ports = [wire.from.port, wire.to.port];
  if (ports.every(({ signal }) => signal === "control")) return false;
  return !ports.every(({ format }) => format === "ethernet") || isMediaNetworkWire(wire);
}

/** Two devices share a jack once, also where it has two sides. */
function isDrawn({ from, to }: PossibleWire, { drawn }: Neighbours): boolean {
  const ports = drawn.flatMap((wire) => [wire.from.port, wire.to.port]);
  return ports.includes(from.port) || ports.includes(to.port);
}

interface Ranked {
  wire: PossibleWire;
  rank: readonly number[];
}

/** The first difference decides, and the lower number wins. */
function byRank(a: Ranked, b: Ranked): number {
  const place = a.rank.findIndex((value, i) => value !== b.rank[i]);
  return (a.rank[place] ?? 0) - (b.rank[place] ?? 0);
}
