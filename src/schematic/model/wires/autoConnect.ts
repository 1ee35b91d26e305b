import type {
  DevicePort,
  Id,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { isBridgedPortWired } from "../devices/amplifierOutputs";
import { devicesOfMaster, masterDeviceId } from "../devices/deviceCopies";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";
import {
  carriedSignal,
  freePlateSide,
  isPortUsed,
  orientPortPair,
  portsCanConnect,
  type Side,
  usedPortKeys,
} from "./connectionRules";
import { likeliestFirst, type PossibleWire, sensibleWires } from "./likelyWires";
import { linkEnds } from "./wireEnds";

/**
 * The user names two devices, a jack and a device, or two jacks: this finds the wire that he
 * means. When there is none, `connectRefusal` of the same request says why.
 */
interface DevicesRequest {
  fromDev: SchematicDevice;
  toDev: SchematicDevice;
}
interface FromPortRequest extends DevicesRequest {
  fromPort: DevicePort;
}
interface ToPortRequest extends DevicesRequest {
  toPort: DevicePort;
}
export type ExplicitRequest = FromPortRequest & ToPortRequest;

/** The kind says what the user pointed at. */
export type ConnectRequest =
  | ({ kind: "devices" } & DevicesRequest)
  | ({ kind: "fromPort" } & FromPortRequest)
  | ({ kind: "toPort" } & ToPortRequest)
  | ({ kind: "explicit" } & ExplicitRequest);

export interface ConnectOptions {
  /** Joins jacks that don't fit too; the wire is marked. */
  force?: boolean;
  /** The wire that is being moved: its own ends don't count as taken. */
  excludeLinkId?: Id;
  /** The chosen side of a wall plate's jack; "left" when not given. */
  fromSide?: Side;
  toSide?: Side;
}

/** A proposed wire. */
export interface ConnectCandidate extends PossibleWire {
  signal: Id;
  format: Id;
  /** Stored on the wire: "HDMI Out → HDMI In 1 (HDMI, video)" */
  reason: string;
  /** Made by force */
  forced?: true;
}

/** The best wire that can be drawn now. */
export function connectCandidate(
  request: ConnectRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  if (request.kind === "explicit") return explicitConnectCandidate(request, context, options);
  const keys = usedPortKeys(context);
  // Two clicks on devices never use a jack for two wires between them, not even its other side.
  const allLinks = request.kind === "devices" ? linksBetween(request, context) : [];
  const sharedKeys = usedPortKeys({ ...context, allLinks });
  const isShared = (device: SchematicDevice, { id }: DevicePort) =>
    isPortUsed(sharedKeys, device, id, "left") || isPortUsed(sharedKeys, device, id, "right");

  const best = connectCandidates(request, context, options).find(
    (wire) =>
      isCandidateFree(wire, context, keys) &&
      !isShared(wire.fromDev, wire.fromPort) &&
      !isShared(wire.toDev, wire.toPort),
  );
  return best && newCandidate(best, context, options);
}

type DevicesOrJack = Exclude<ConnectRequest, { kind: "explicit" }>;

/** All wires that the user may mean, the best first. Taken jacks are among them: refusals name them. */
export function connectCandidates(
  request: DevicesOrJack,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): PossibleWire[] {
  const { kind, fromDev, toDev } = request;
  const keys = usedPortKeys(context);
  const fromPorts = kind === "fromPort" ? [request.fromPort] : fromDev.ports;
  const toPorts = kind === "toPort" ? [request.toPort] : toDev.ports;
  const wires = fromPorts.flatMap((fromPort) => {
    const fitting = toPorts.filter(
      (toPort) => options.force || portsCanConnect(fromPort, toPort, context.standards),
    );
    return fitting.map((toPort) => {
      const [from, to] = [
        { device: fromDev, port: fromPort },
        { device: toDev, port: toPort },
      ];
      const fromSide = kind === "fromPort" ? options.fromSide : freePlateSide(keys, from, to);
      const toSide = kind === "toPort" ? options.toSide : freePlateSide(keys, to, from);
      return orientedWire({ fromDev, fromPort, fromSide, toDev, toPort, toSide });
    });
  });
  const drawn = linksBetween(request, context);
  const ranked = likeliestFirst(wires, { clicked: fromDev, drawn }, context);
  return kind === "devices" && !options.force ? sensibleWires(ranked, drawn) : ranked;
}

/** The wires that two devices have already, on whatever drawing of them. */
function linksBetween(
  { fromDev, toDev }: DevicesRequest,
  { allDevices, allLinks }: SchematicLayoutContext,
): SchematicLink[] {
  const idsOf = (device: SchematicDevice) =>
    devicesOfMaster(masterDeviceId(device), allDevices).map(({ id }) => id);
  const [first, second] = [idsOf(fromDev), idsOf(toDev)];
  return allLinks.filter((link) => {
    const ids = linkEnds(link).map(({ deviceId }) => deviceId);
    return ids.some((id) => first.includes(id)) && ids.some((id) => second.includes(id));
  });
}

/** Whether the wire can be drawn at once. Speakers take several wires, bridged outputs one. */
export function isCandidateFree(
  { fromDev, fromPort, fromSide, toDev, toPort, toSide }: PossibleWire,
  { allLinks }: Pick<SchematicLayoutContext, "allLinks">,
  keys: ReadonlySet<string>,
): boolean {
  if (isBridgedPortWired(fromDev, fromPort.id, allLinks)) return false;
  if (isBridgedPortWired(toDev, toPort.id, allLinks)) return false;
  if (isSpeakerPort(fromPort) && isSpeakerPort(toPort)) return true;
  return (
    !isPortUsed(keys, fromDev, fromPort.id, plateSide(fromDev, fromSide)) &&
    !isPortUsed(keys, toDev, toPort.id, plateSide(toDev, toSide))
  );
}

export function explicitConnectCandidate(
  { fromDev, fromPort, toDev, toPort }: ExplicitRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  const { force, excludeLinkId, fromSide, toSide } = options;
  if (!(force || portsCanConnect(fromPort, toPort, context.standards))) return undefined;
  const wire = orientedWire({ fromDev, fromPort, fromSide, toDev, toPort, toSide });
  const keys = usedPortKeys(context, excludeLinkId);
  const allLinks = context.allLinks.filter(({ id }) => id !== excludeLinkId);
  if (!isCandidateFree(wire, { allLinks }, keys)) return undefined;
  return newCandidate(wire, context, options);
}

/** The wire from the jack that sends; on a wall plate, it takes the left side if nobody says otherwise. */
function orientedWire({ fromDev, fromPort, toDev, toPort, ...sides }: PossibleWire): PossibleWire {
  const [fromSide, toSide] = [plateSide(fromDev, sides.fromSide), plateSide(toDev, sides.toSide)];
  if (orientPortPair(fromPort, toPort).fromPort === fromPort) {
    return { fromDev, fromPort, fromSide, toDev, toPort, toSide };
  }
  return {
    ...{ fromDev: toDev, fromPort: toPort, fromSide: toSide },
    ...{ toDev: fromDev, toPort: fromPort, toSide: fromSide },
  };
}

function newCandidate(
  wire: PossibleWire,
  { standards }: SchematicLayoutContext,
  { force }: ConnectOptions,
): ConnectCandidate {
  const carried = carriedSignal(wire.fromPort, wire.toPort, standards);
  return { ...wire, ...carried, ...(force && { forced: true }) };
}

function plateSide(device: SchematicDevice, side: Side = "left"): Side | undefined {
  return isPlateDevice(device) ? side : undefined;
}
