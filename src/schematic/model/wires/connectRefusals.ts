/*
 * Turns a failed attempt to wire two devices into one sentence, and edits nothing. The set of
 * taken jacks is built once from the context and handed down to the helpers. A forced request
 * branches off early and is judged by taken jacks alone; others go by request kind, with
 * compatibility tested before occupancy. The checks only look for a reason, so where none applies
 * a general sentence is returned.
 */
import type { DevicePort, SchematicDevice } from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { formatLabel } from "../../../signals/model/standards/signalLookups";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";
import {
  type ConnectOptions,
  type ConnectRequest,
  connectCandidates,
  type ExplicitRequest,
} from "./autoConnect";
import {
  isPortUsed,
  portsCanConnect,
  type Side,
  signalsCompatible,
  usedPortKeys,
} from "./connectionRules";

/** The sentence that tells the user why no wire was made. */
export function connectRefusal(
  request: ConnectRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): string {
  const { standards } = context;
  const keys = usedPortKeys(context, options.excludeLinkId);
  if (options.force) return forcedRefusal(request, keys);
  // Without a named side, a wall plate's jack is asked about on its left, where wires that name no
  // side also count. Other devices have no sides.
  const isTaken = (device: SchematicDevice, port: DevicePort, side: Side = "left") =>
    isPortUsed(keys, device, port.id, isPlateDevice(device) ? side : undefined);

  switch (request.kind) {
    case "explicit": {
      const { fromDev, fromPort, toDev, toPort } = request;
      if (!portsCanConnect(fromPort, toPort, standards)) {
        // The pair failed on direction or on signal. If the signals agree, direction must be the
        // cause; otherwise the two format labels are shown, joined by "vs".
        const reason = signalsCompatible(fromPort, toPort, standards)
          ? "wrong signal direction"
          : [fromPort, toPort].map((port) => formatLabel(port.format, standards)).join(" vs ");
        return `Those pins are not compatible (${reason}).`;
      }
      // Speaker jacks may be chained, so between two of them an existing wire is no reason to
      // refuse.
      const isChain = isSpeakerPort(fromPort) && isSpeakerPort(toPort);
      return explicitRefusal(request, {
        from: !isChain && isTaken(fromDev, fromPort, options.fromSide),
        to: !isChain && isTaken(toDev, toPort, options.toSide),
      });
    }
    case "fromPort":
    case "toPort": {
      const { device, port, other, isSource } = chosenJack(request);
      const side = isSource ? options.fromSide : options.toSide;
      if (!isSpeakerPort(port) && isTaken(device, port, side)) return connected(port, device);

      const format = formatLabel(port.format, standards);
      const fitting = other.ports.filter((candidate) =>
        portsCanConnect(port, candidate, standards),
      );
      // This must come before the next test: `every` is true for an empty list, and would report
      // ports as connected that don't exist.
      if (fitting.length === 0) {
        const task = isSource ? "accept" : "make";
        return `No ${format} port on ${nameOf(other)} that can ${task} this connection.`;
      }
      // No side is given here, so a wall plate's jack counts as used only when both its sides are.
      if (fitting.every((candidate) => isPortUsed(keys, other, candidate.id))) {
        return allConnected(format, other);
      }
      return `No free compatible port on ${nameOf(other)}.`;
    }
    case "devices":
      return devicesRefusal(request, context, keys);
  }
}

/** The one jack that the user pointed at, and the device that it is to be wired to. */
function chosenJack(request: Extract<ConnectRequest, { kind: "fromPort" | "toPort" }>) {
  const { fromDev, toDev } = request;
  return request.kind === "fromPort"
    ? { device: fromDev, port: request.fromPort, other: toDev, isSource: true }
    : { device: toDev, port: request.toPort, other: fromDev, isSource: false };
}

function devicesRefusal(
  request: Extract<ConnectRequest, { kind: "devices" }>,
  context: SchematicLayoutContext,
  keys: ReadonlySet<string>,
): string {
  const { fromDev, toDev } = request;
  const both = `${nameOf(fromDev)} and ${nameOf(toDev)}`;
  const wires = connectCandidates(request, context);
  if (wires.length === 0) return `No compatible ports between ${both}.`;

  const jacks = wires.flatMap((wire) => [
    { device: wire.fromDev, format: wire.fromPort.format },
    { device: wire.toDev, format: wire.toPort.format },
  ]);
  // One jack of a candidate pair being taken proves little, as another of its format may be free.
  // Only formats with no free jack left on that device count.
  const taken = jacks.filter(({ device, format }) => isFormatTaken(keys, device, format));
  const full = [fromDev, toDev].filter((item) => taken.some(({ device }) => device === item));
  const [format, ...others] = new Set(taken.map((jack) => jack.format));
  // A single format name or a single device keeps the sentence true. With HDMI used up on one
  // device and SDI on the other, "All HDMI ports on both" would be wrong, so the general sentence
  // is given. If one device lacks both, it reads "All matching ports on" that device.
  if (!format || (full.length > 1 && others.length > 0)) {
    return `No free compatible ports left between ${both}.`;
  }
  const name = others.length > 0 ? "matching" : formatLabel(format, context.standards);
  return allConnected(name, ...full);
}

/** By force every jack would do, so only taken ones can be in the way. */
function forcedRefusal(request: ConnectRequest, keys: ReadonlySet<string>): string {
  const { fromDev, toDev } = request;
  const isFull = (device: SchematicDevice) =>
    device.ports.every((port) => isTakenWhole(keys, device, port));

  switch (request.kind) {
    case "explicit":
      return explicitRefusal(request, {
        from: isTakenWhole(keys, fromDev, request.fromPort),
        to: isTakenWhole(keys, toDev, request.toPort),
      });
    case "fromPort":
    case "toPort": {
      const { device, port, other } = chosenJack(request);
      if (isTakenWhole(keys, device, port)) return connected(port, device);
      // Tested before `isFull`, which is also true for a device without ports.
      if (other.ports.length === 0) return `No port on ${nameOf(other)}.`;
      return isFull(other) ? allConnected("", other) : `No free port on ${nameOf(other)}.`;
    }
    case "devices": {
      const full = [fromDev, toDev].filter(isFull);
      if (full.length > 0) return allConnected("", ...full);
      return `No free ports left between ${nameOf(fromDev)} and ${nameOf(toDev)}.`;
    }
  }
}

function isFormatTaken(
  keys: ReadonlySet<string>,
  device: SchematicDevice,
  format: string,
): boolean {
  const alike = device.ports.filter((port) => port.format === format);
  return alike.every((port) => isTakenWhole(keys, device, port));
}

/**
 * Leaves out the side, so a wall plate's jack with one free side is still free.
 */
function isTakenWhole(
  keys: ReadonlySet<string>,
  device: SchematicDevice,
  port: DevicePort,
): boolean {
  return isPortUsed(keys, device, port.id);
}

function explicitRefusal(
  { fromDev, fromPort, toDev, toPort }: ExplicitRequest,
  taken: { from: boolean; to: boolean },
): string {
  if (taken.from && taken.to) {
    const from = `${fromPort.name} on ${nameOf(fromDev)}`;
    return `${from} and ${toPort.name} on ${nameOf(toDev)} are already connected.`;
  }
  if (taken.from) return connected(fromPort, fromDev);
  if (taken.to) return connected(toPort, toDev);
  // Reached when neither end is reported as taken, as with two speaker jacks.
  return "Those pins could not be linked.";
}

function connected(port: DevicePort, device: SchematicDevice): string {
  return `${port.name} on ${nameOf(device)} is already connected.`;
}

/**
 * An empty format gives "All ports on A and B are already connected."
 */
function allConnected(format = "", ...devices: SchematicDevice[]): string {
  const ports = format ? `${format} ports` : "ports";
  return `All ${ports} on ${devices.map(nameOf).join(" and ")} are already connected.`;
}

function nameOf(device: SchematicDevice): string {
  // A label of blanks only falls back to the id, so the sentence never has a gap.
  return device.label.trim() || device.id;
}
