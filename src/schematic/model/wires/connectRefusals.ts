import type { DevicePort, SchematicDevice } from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isNetworkPort, isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { formatLabel } from "../../../signals/model/standards/signalLookups";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";
import { onwardWires } from "../wireChoice/engineersChoice";
import { neighboursOf } from "../wireChoice/neighbours";
import { fittingWires, type Jack } from "../wireChoice/possibleWires";
import type {
  ConnectOptions,
  ConnectRequest,
  DevicesRequest,
  ExplicitRequest,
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
  const isTaken = (device: SchematicDevice, port: DevicePort, side: Side = "left") =>
    isPortUsed(keys, device, port.id, isPlateDevice(device) ? side : undefined);

  switch (request.kind) {
    case "explicit": {
      const { fromDev, fromPort, toDev, toPort } = request;
      if (!portsCanConnect(fromPort, toPort, standards)) {
        const reason = signalsCompatible(fromPort, toPort, standards)
          ? "wrong signal direction"
          : [fromPort, toPort].map((port) => formatLabel(port.format, standards)).join(" vs ");
        return `Those jacks are not compatible (${reason}).`;
      }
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
      if (fitting.length === 0) {
        const task = isSource ? "accept" : "make";
        return `No ${format} jack on ${nameOf(other)} that can ${task} this connection.`;
      }
      if (fitting.every((candidate) => isPortUsed(keys, other, candidate.id))) {
        return allConnected(format, other);
      }
      return `No free compatible jack on ${nameOf(other)}.`;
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

/** Two clicks draw only what makes sense: this says what is in the way of it. */
function devicesRefusal(
  { fromDev, toDev }: DevicesRequest,
  context: SchematicLayoutContext,
  keys: ReadonlySet<string>,
): string {
  const devices = [fromDev, toDev] as const;
  const both = `${nameOf(fromDev)} and ${nameOf(toDev)}`;
  const neighbours = neighboursOf(devices, context);
  const wires = onwardWires(devices, neighbours);
  if (wires.length > 0) {
    const isTaken = ({ device, port }: Jack) => isTakenWhole(keys, device, port);
    const wanted = wires.filter(({ from }) => from.port.format === wires[0]?.from.port.format);
    const [targets, sources] = [wanted.map(({ to }) => to), wanted.map(({ from }) => from)];
    const full = [targets, sources].find((jacks) => jacks.every(isTaken));
    return full?.[0]
      ? noneFree(full[0], keys, context)
      : `No free compatible jacks left between ${both}.`;
  }
  if (neighbours.drawn.length > 0) {
    return `${both} are already connected. Click two jacks to add another wire.`;
  }
  const fitting = fittingWires(devices, context);
  if (fitting.length === 0) return `No compatible jacks between ${both}.`;
  if (fitting.some(({ from, to }) => isNetworkPort(from.port) && isNetworkPort(to.port))) {
    return `${both} meet on the network: connect both to a switch.`;
  }
  return `${both} are not usually connected. Click two jacks to connect them anyway.`;
}

/** All jacks of this kind would do, or only some of them: not every output is meant for others. */
function noneFree(
  { device, port }: Jack,
  keys: ReadonlySet<string>,
  { standards }: SchematicLayoutContext,
): string {
  const format = formatLabel(port.format, standards);
  const alike = device.ports.filter((other) => other.format === port.format);
  const isFull = (jacks: readonly DevicePort[]) =>
    jacks.every((jack) => isTakenWhole(keys, device, jack));
  if (isFull(alike)) return allConnected(format, device);

  const direction = portGroupDirection(port);
  const word = { in: "input", out: "output", bidirectional: "jack" }[direction];
  const isRowFull = isFull(alike.filter((jack) => portGroupDirection(jack) === direction));
  return isRowFull
    ? `All ${format} ${word}s on ${nameOf(device)} are already connected.`
    : `No suitable ${format} ${word} is free on ${nameOf(device)}.`;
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
      if (other.ports.length === 0) return `No jack on ${nameOf(other)}.`;
      return isFull(other) ? allConnected("", other) : `No free jack on ${nameOf(other)}.`;
    }
    case "devices": {
      const full = [fromDev, toDev].filter(isFull);
      if (full.length > 0) return allConnected("", ...full);
      return `No free jacks left between ${nameOf(fromDev)} and ${nameOf(toDev)}.`;
    }
  }
}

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
  return "Those jacks could not be wired.";
}

function connected(port: DevicePort, device: SchematicDevice): string {
  return `${port.name} on ${nameOf(device)} is already connected.`;
}

function allConnected(format = "", ...devices: SchematicDevice[]): string {
  const jacks = format ? `${format} jacks` : "jacks";
  return `All ${jacks} on ${devices.map(nameOf).join(" and ")} are already connected.`;
}

function nameOf(device: SchematicDevice): string {
  return device.label.trim() || device.id;
}
