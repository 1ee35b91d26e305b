import type { SchematicDevice } from "../../../foundations/model/scene";
import { isPlateDevice } from "../geometry/plateBlock";
import { isSource } from "./deviceTasks";
import { isInputName, isStorageName, jackTask } from "./jackNames";
import { isPicturePort } from "./pictures";
import type { Jack, PossibleWire, WireKind } from "./possibleWires";

/**
 * USB runs from a host to a guest, and the plug says which end is which: hosts have USB-A, guests
 * USB-B, and USB-C may be either. Only computers, and what belongs to them, are wired so: at all other
 * devices these jacks are for memory sticks and service.
 */
export const usbWires: WireKind = {
  suits: ({ from, to }, { drawn }) => {
    if (!isHost(from) || !isGuest(to) || drawn.some(isUsbWire)) return false;
    if (isPlateDevice(from.device) || isPlateDevice(to.device)) return true;
    if (!isComputer(from.device) && !isPeripheral(to.device)) return false;
    // Devices for pictures have it beside the picture, or take the picture itself there.
    const isForPictures = !isSource(to.device) && to.device.ports.some(isPicturePort);
    return !isForPictures || drawn.length > 0 || isInputName(to.port.name);
  },
  doubts: ({ from, to }) => [isPeripheral(to.device) ? isUsbC(from) : isUsbC(to) && !isUsbC(from)],
};

function isUsbWire({ from }: PossibleWire): boolean {
  return from.port.format === "usb";
}

function isUsbC({ port }: Jack): boolean {
  return port.connector === "usb-c";
}

const hostPlugs: readonly unknown[] = ["usb-a", "usb3-a"];
const guestPlugs: readonly unknown[] = ["usb-b", "usb3-b"];

function isHost(jack: Jack): boolean {
  const { device, port } = jack;
  if (!isForWork(jack)) return false;
  if (isPlateDevice(device)) return true;
  if (device.role === "source") return isComputer(device) && !guestPlugs.includes(port.connector);
  // Those of audio processors are for sticks.
  return device.role !== "dsp" && hostPlugs.includes(port.connector);
}

function isGuest(jack: Jack): boolean {
  if (!isForWork(jack)) return false;
  return isPlateDevice(jack.device) || !hostPlugs.includes(jack.port.connector);
}

const workingRoles: readonly string[] = [
  ...["source", "switcher", "distribution", "dsp"],
  ...["transmitter", "receiver", "transceiver"],
];

/** The smallest plugs are for service. */
function isForWork({ device, port }: Jack): boolean {
  if (port.format !== "usb" || !workingRoles.includes(device.role)) return false;
  const isForService = jackTask(port.name) === "service" || /mini|micro/.test(port.connector ?? "");
  return !isForService && !isStorageName(port.name);
}

/** Cameras, players, keyboards and speakerphones have one USB jack. */
export function isComputer({ role, ports }: SchematicDevice): boolean {
  return role === "source" && ports.filter(({ format }) => format === "usb").length > 1;
}

export function isPeripheral(device: SchematicDevice): boolean {
  const hasUsb = device.ports.some(({ format }) => format === "usb");
  return device.role === "source" && hasUsb && !isComputer(device);
}
