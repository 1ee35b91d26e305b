import { isNetworkPort } from "../../../signals/model/ports/portKinds";
import { isController, isOutpost, isScreen } from "./deviceTasks";
import { jackTask } from "./jackNames";
import { hasMediaNetwork } from "./mediaNetworks";
import { type Jack, type PossibleWire, type WireKind, worksBothWays } from "./possibleWires";

/**
 * Processors speak to what they switch on by serial or infrared, and to panels and each other by LAN.
 * One way to say it is enough.
 */
export const controlWires: WireKind = {
  suits: (wire) => isCommandWire(wire) || isLanWire(wire),
  doubts: (wire) => [isCommandWire(wire) === meetsOnLan(wire), wire.from.port.format === "ir"],
};

const commandFormats: readonly string[] = ["rs232", "rs485", "ir"];

function isCommandWire({ from, to }: PossibleWire): boolean {
  const isCommand = [from, to].every(({ port }) => commandFormats.includes(port.format));
  const isMaster =
    isController(from.device) || (hasMediaNetwork(from.device) && isScreen(to.device));
  return isCommand && isMaster && jackTask(to.port.name) !== "service";
}

function isProcessor({ device }: Jack): boolean {
  return isController(device) || device.role === "dsp";
}

/** Boxes on the network are told there what to do; their serial jacks are for what stands near them. */
function meetsOnLan({ from, to }: PossibleWire): boolean {
  return isProcessor(from) && (isProcessor(to) || isOutpost(to.device));
}

function isLanWire({ from, to }: PossibleWire): boolean {
  return [from, to].some(({ device }) => isController(device)) && isLan(from) && isLan(to);
}

/** Panels have no business in Dante, and none on the telephone. */
function isLan(jack: Jack): boolean {
  const { name, format } = jack.port;
  const isPlain =
    format === "ethernet" ? !/voip/i.test(name) : /\b(lan|network|ethernet)\b/i.test(name);
  return isNetworkPort(jack.port) && worksBothWays(jack) && isPlain;
}
