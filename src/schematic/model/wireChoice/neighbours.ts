/*
 * Turns stored links into pairs of jacks around two devices, and adds the wires that would fit
 * between them. Link ends are resolved to device and port objects first, because all later filters
 * compare by identity.
 */
import type { LinkEnd } from "../../../foundations/model/scene";
import { isSameDevice, stripPortPrefix } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import {
  type DevicePair,
  fittingWires,
  type Jack,
  type Neighbours,
  type PossibleWire,
} from "./possibleWires";

/** The wires that two devices have already, on whatever drawing of them. */
export function neighboursOf(devices: DevicePair, context: SchematicLayoutContext): Neighbours {
  const { allDevices, allLinks } = context;
  const deviceById = new Map(allDevices.map((device) => [device.id, device]));
  const jackAt = ({ deviceId, portId }: LinkEnd): Jack | undefined => {
    const drawing = deviceById.get(deviceId);
    // Another drawing of one of the two devices is replaced by that device itself, or its wires
    // would seem to belong to a stranger.
    const device = drawing && (devices.find((other) => isSameDevice(other, drawing)) ?? drawing);
    const suffix = stripPortPrefix(portId, deviceId);
    const port = device?.ports.find(({ id }) => stripPortPrefix(id, device.id) === suffix);
    return device && port && { device, port };
  };
  const isNear = ({ device }: Jack) => devices.includes(device);

  const wires = allLinks.flatMap((link): PossibleWire[] => {
    const [from, to] = [jackAt(link.from), link.to && jackAt(link.to)];
    // Wires to third devices stay in, since they occupy jacks too; a link with an end that can't
    // be found is dropped.
    return from && to && (isNear(from) || isNear(to)) ? [{ from, to }] : [];
  });
  return {
    fitting: fittingWires(devices, context),
    drawn: wires.filter(({ from, to }) => isNear(from) && isNear(to)),
    wiresAt: ({ port }) => wires.filter(({ from, to }) => from.port === port || to.port === port),
  };
}
