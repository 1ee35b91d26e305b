import type { SchematicDevice } from "../../../foundations/model/scene";
import { isForSound, isScreen, isSource, leadsBack, leadsOn } from "./deviceTasks";
import { jackTask, stereoSide } from "./jackNames";
import { isPicturePort } from "./pictures";
import type { Jack, Neighbours, PossibleWire, WireKind } from "./possibleWires";

/**
 * Sound leads towards loudspeakers, channel by channel: left to left, and what is balanced to what is
 * balanced. Screens and loudspeakers take one wire, and screens only with the picture.
 */
export const soundWires: WireKind = {
  suits: (wire, neighbours) => {
    const { from, to } = wire;
    if (!isSoundJack(from) || !isSoundJack(to) || isForStaff(from) || isForStaff(to)) return false;
    if (isScreen(to.device) || leadsBack(wire, neighbours)) return false;
    if (neighbours.drawn.length > 0 && isComplete(wire, neighbours)) return false;
    // The sound of a television is there for those who have no use for its picture.
    if (isScreen(from.device)) return isForSound(to.device) || !to.device.ports.some(isPicturePort);
    // A recorder takes what it is fed, and plays it to whom it is fed by.
    return leadsOn(wire, neighbours) || (isSource(to.device) && isMixer(from.device));
  },
  doubts: ({ from, to }) => [
    isDigital(from),
    isBalanced(from) !== isBalanced(to),
    jackTask(to.port.name) === "side",
    isOtherSide(from, to),
  ],
};

const digitalFormats: readonly string[] = ["aes3", "spdif", "adat"];

export function isSoundWire({ from }: PossibleWire): boolean {
  return isSoundJack(from);
}

function isSoundJack({ port }: Jack): boolean {
  return port.format === "analog-audio" || digitalFormats.includes(port.format);
}

/**
 * Loudspeakers play one channel, and a digital line carries all. A player sends its left and right
 * channel, and no copies of them.
 */
function isComplete({ from, to }: PossibleWire, { drawn }: Neighbours): boolean {
  if (to.device.role === "speaker" || isDigital(from)) return true;
  if (!isSource(from.device)) return false;
  const side = stereoSide(from.port.name);
  return !side || drawn.some((wire) => stereoSide(wire.from.port.name) === side);
}

/** Computers without a better output have at least this one. */
export const headphoneWires: WireKind = {
  suits: ({ from, to }) =>
    isForEars(from) && isSoundJack(to) && isSource(from.device) && !isSource(to.device),
  doubts: soundWires.doubts,
};

function isForEars({ port }: Jack): boolean {
  return jackTask(port.name) === "listening";
}

/** Whoever runs the room listens, talks and measures there. */
function isForStaff({ port }: Jack): boolean {
  return ["listening", "service"].includes(jackTask(port.name));
}

function isDigital({ port }: Jack): boolean {
  return digitalFormats.includes(port.format);
}

/** Players of the living room have other plugs than those of the stage. */
function isBalanced({ port }: Jack): boolean {
  return port.connector !== "rca" && port.connector !== "3-5mm";
}

function isOtherSide(from: Jack, to: Jack): boolean {
  const [a, b] = [stereoSide(from.port.name), stereoSide(to.port.name)];
  return a !== undefined && b !== undefined && a !== b;
}

function isMixer({ role }: SchematicDevice): boolean {
  return role === "dsp" || role === "switcher" || role === "transceiver";
}
