import type { DevicePort, Id, SchematicDevice } from "../../../foundations/model/scene";
import { isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { isBridgedPortWired } from "../devices/amplifierOutputs";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { isPlateDevice } from "../geometry/plateBlock";
import { onwardWires, sensibleWires } from "../wireChoice/engineersChoice";
import { neighboursOf } from "../wireChoice/neighbours";
import { allWires, fittingWires, type Jack, type PossibleWire } from "../wireChoice/possibleWires";
import {
  carriedSignal,
  freePlateSide,
  isPortUsed,
  orientPortPair,
  portsCanConnect,
  type Side,
  usedPortKeys,
} from "./connectionRules";

/**
 * The user names two devices, a jack and a device, or two jacks: this finds the wire that he
 * means. When there is none, `connectRefusal` of the same request says why.
 */
export interface DevicesRequest {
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
export interface ConnectCandidate {
  fromDev: SchematicDevice;
  fromPort: DevicePort;
  fromSide?: Side;
  toDev: SchematicDevice;
  toPort: DevicePort;
  toSide?: Side;
  signal: Id;
  format: Id;
  /** Stored on the wire: "HDMI Out → HDMI In 1 (HDMI, video)" */
  reason: string;
  /** The jacks don't fit. */
  forced?: true;
}

interface PlacedJack extends Jack {
  side?: Side;
}

/** The best wire that can be drawn now. */
export function connectCandidate(
  request: ConnectRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  if (request.kind === "explicit") return explicitConnectCandidate(request, context, options);
  const keys = usedPortKeys(context);
  const chosen = chosenJack(request, options);
  const placed = (jack: Jack, other: Jack): PlacedJack =>
    jack.port === chosen?.port
      ? chosen
      : { ...jack, side: freePlateSide(keys, jack, other) ?? plateSide(jack.device) };

  for (const { from, to } of wiresToTry(request, context, options)) {
    if (chosen && from.port !== chosen.port && to.port !== chosen.port) continue;
    const candidate = newCandidate(placed(from, to), placed(to, from), context);
    if (isCandidateFree(candidate, context, keys)) return candidate;
  }
  return undefined;
}

type DevicesOrJack = Exclude<ConnectRequest, { kind: "explicit" }>;

function chosenJack(request: DevicesOrJack, sides: ConnectOptions): PlacedJack | undefined {
  if (request.kind === "devices") return undefined;
  const [device, port, side] =
    request.kind === "fromPort"
      ? [request.fromDev, request.fromPort, sides.fromSide]
      : [request.toDev, request.toPort, sides.toSide];
  return { device, port, side: plateSide(device, side) };
}

/** Whoever points at a jack, or joins by force, may also mean a wire that makes little sense. */
function* wiresToTry(
  { kind, fromDev, toDev }: DevicesOrJack,
  context: SchematicLayoutContext,
  { force }: ConnectOptions,
): Iterable<PossibleWire> {
  const devices = [fromDev, toDev] as const;
  const wiresWanted = kind === "devices" ? onwardWires : sensibleWires;
  yield* wiresWanted(devices, neighboursOf(devices, context));
  if (kind !== "devices" || force) yield* fittingWires(devices, context).sort(sameFormatFirst);
  if (force) yield* allWires(devices);
}

function sameFormatFirst(...wires: [PossibleWire, PossibleWire]): number {
  const [a, b] = wires.map(({ from, to }) => Number(from.port.format !== to.port.format));
  return (a ?? 0) - (b ?? 0);
}

/** Whether the wire can be drawn at once. Speakers take several wires, bridged outputs one. */
export function isCandidateFree(
  {
    fromDev,
    fromPort,
    fromSide,
    toDev,
    toPort,
    toSide,
  }: ExplicitRequest & Pick<ConnectCandidate, "fromSide" | "toSide">,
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
  { force, excludeLinkId, ...sides }: ConnectOptions = {},
): ConnectCandidate | undefined {
  if (!(force || portsCanConnect(fromPort, toPort, context.standards))) return undefined;
  const first = { device: fromDev, port: fromPort, side: plateSide(fromDev, sides.fromSide) };
  const second = { device: toDev, port: toPort, side: plateSide(toDev, sides.toSide) };
  const isReversed = orientPortPair(fromPort, toPort).fromPort !== fromPort;
  const [from, to] = isReversed ? [second, first] : [first, second];
  const candidate = newCandidate(from, to, context);
  const keys = usedPortKeys(context, excludeLinkId);
  const allLinks = context.allLinks.filter(({ id }) => id !== excludeLinkId);
  return isCandidateFree(candidate, { allLinks }, keys) ? candidate : undefined;
}

function newCandidate(
  from: PlacedJack,
  to: PlacedJack,
  { standards }: SchematicLayoutContext,
): ConnectCandidate {
  return {
    fromDev: from.device,
    fromPort: from.port,
    ...(from.side && { fromSide: from.side }),
    toDev: to.device,
    toPort: to.port,
    ...(to.side && { toSide: to.side }),
    ...carriedSignal(from.port, to.port, standards),
    ...(!portsCanConnect(from.port, to.port, standards) && { forced: true }),
  };
}

function plateSide(device: SchematicDevice, side: Side = "left"): Side | undefined {
  return isPlateDevice(device) ? side : undefined;
}
