import { isNetworkPort, poeLevel } from "../../../signals/model/ports/portKinds";
import { isPlateDevice } from "../geometry/plateBlock";
import { isController, isNetworkHub } from "./deviceTasks";
import { isSpareName, isWanName, jackTask, rowName } from "./jackNames";
import { type Jack, type PossibleWire, type WireKind, worksBothWays } from "./possibleWires";

/**
 * At a switch or router everything takes the next free port. What is fed through its cable gets a port
 * with PoE, and all else leaves these ports free; switches meet on their fibre slots. One cable is
 * enough for each network that a device is on.
 */
export const hubWires: WireKind = {
  suits: (wire, { drawn }) => {
    const { from, to } = wire;
    if (!isNetworkJack(from) || !isNetworkJack(to) || !plugsFit(from, to)) return false;
    if (!isNetworkHub(from.device) && !isNetworkHub(to.device)) return false;
    if (drawn.length === 0) return true;
    const isOneEnough = (jack: Jack) => isController(jack.device) || isSpareName(jack.port.name);
    if (areBothHubs(wire) || isOneEnough(from) || isOneEnough(to)) return false;
    const guest = guestOf(wire);
    if (isPlateDevice(guest.device)) return true;
    return drawn.every((other) => isOtherNetwork(guestOf(other), guest));
  },
  doubts: (wire) => {
    const { from, to } = wire;
    const areHubs = areBothHubs(wire);
    const guest = guestOf(wire);
    return [
      isWanName(from.port.name) || isWanName(to.port.name),
      // A module makes a copper port of a slot.
      isSlot(from) !== isSlot(to),
      hasFourLanes(from) !== hasFourLanes(to),
      areHubs ? !isSlot(from) : isUplink(from) || isUplink(to),
      areHubs ? 0 : guest.device.ports.indexOf(guest.port),
      powerFaults(from, to) + powerFaults(to, from),
    ];
  },
};

function isNetworkJack(jack: Jack): boolean {
  const { name } = jack.port;
  if (!isNetworkPort(jack.port) || !worksBothWays(jack)) return false;
  const task = jackTask(name);
  return task !== "passedOn" && (task !== "service" || !isNetworkHub(jack.device));
}

function areBothHubs({ from, to }: PossibleWire): boolean {
  return isNetworkHub(from.device) && isNetworkHub(to.device);
}

function guestOf({ from, to }: PossibleWire): Jack {
  return isNetworkHub(to.device) ? from : to;
}

/** Control beside Dante, or LAN B beside LAN A; not a second port of one network. */
function isOtherNetwork(jack: Jack, other: Jack): boolean {
  if (jack.port.format !== other.port.format) return true;
  return isSlot(jack) === isSlot(other) && rowName(jack.port.name) !== rowName(other.port.name);
}

function isSlot({ port }: Jack): boolean {
  return /sfp/.test(port.connector ?? "");
}

function isUplink(jack: Jack): boolean {
  return isSlot(jack) || /\buplink\b/i.test(jack.port.name);
}

/** Four lanes in one plug: a cable can fan them out to smaller slots, but not to copper. */
function hasFourLanes({ port }: Jack): boolean {
  return port.connector?.startsWith("qsfp") ?? false;
}

function plugsFit(from: Jack, to: Jack): boolean {
  return isSlot(from) === isSlot(to) || !(hasFourLanes(from) || hasFourLanes(to));
}

/** Too little power is worse than a port with PoE for what doesn't need it. */
function powerFaults(guest: Jack, port: Jack): number {
  const wanted = takesPower(guest) ? poeLevel(guest.port) : 0;
  const given = takesPower(port) ? 0 : poeLevel(port.port);
  if (given < wanted) return 2;
  return given > 0 && wanted === 0 ? 1 : 0;
}

/** A small switch is fed itself: through the one port that has a remark of its own. */
function takesPower({ device, port }: Jack): boolean {
  const alike = device.ports.filter((other) => poeLevel(other) === poeLevel(port));
  return !isNetworkHub(device) || alike.length === 1;
}
