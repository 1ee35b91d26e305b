import type { DevicePort, Id, SchematicDevice } from "../../../foundations/model/scene";
import { portGroupDirection } from "../../../signals/model/ports/portGroups";
import { isPowerPort, isSpeakerPort } from "../../../signals/model/ports/portKinds";
import { isBridgedPortWired } from "../devices/amplifierOutputs";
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
  /** How well the jacks suit each other. What the devices are for may count more in the choice. */
  score: number;
  /** The jacks don't fit. */
  forced?: true;
}

interface Jack {
  device: SchematicDevice;
  port: DevicePort;
  side?: Side;
}

/** The best wire that can be drawn now. */
export function connectCandidate(
  request: ConnectRequest,
  context: SchematicLayoutContext,
  options?: ConnectOptions,
): ConnectCandidate | undefined {
  switch (request.kind) {
    case "devices":
      return bestDeviceCandidate(request, context, options);
    case "fromPort":
      return fromPortCandidate(request, context, options);
    case "toPort":
      return toPortCandidate(request, context, options);
    case "explicit":
      return explicitConnectCandidate(request, context, options);
  }
}

// ── Two devices ──────────────────────────────────────────────────────────────

function bestDeviceCandidate(
  request: DevicesRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  const keys = usedPortKeys(context);
  return connectCandidates(request, context, options).find((candidate) =>
    isCandidateFree(candidate, context, keys),
  );
}

/** Every possible wire between two devices, the best first; their jacks may be taken. */
export function connectCandidates(
  { fromDev, toDev }: DevicesRequest,
  context: SchematicLayoutContext,
  { force }: ConnectOptions = {},
): ConnectCandidate[] {
  const keys = usedPortKeys(context);
  const jacksOf = (device: SchematicDevice) =>
    device.ports.map((port) => ({
      device,
      port,
      side: freePlateSide(keys, device, port.id),
      used: isPortUsed(keys, device, port.id),
    }));
  const targets = jacksOf(toDev);
  const leadsThere = fromDev.ports.some((a) => toDev.ports.some((b) => leadsFrom(a, b)));

  const ranked: RankedCandidate[] = [];
  for (const a of jacksOf(fromDev)) {
    for (const b of targets) {
      if (!(force || portsCanConnect(a.port, b.port))) continue;
      // Free pairs come far before those with one taken jack, and these before all others.
      const taken = Number(a.used) + Number(b.used);
      const useScore = ([200, 20, -120][taken] ?? 0) + fitBonus(a.port, b.port, force);
      const pairScore = scoreOfPair(a.port, b.port);
      const score = useScore + pairScore + scoreOfNumbers(a.port, b.port);
      const candidate = makeCandidate(a, b, { score, force });
      const leadsBack = leadsThere && candidate.fromDev !== fromDev;
      const rank = [useScore, leadsBack ? 0 : 1, rankOfSignal(candidate), pairScore];
      ranked.push({ candidate, rank: [...rank, rankOfNumbers(a.port, b.port)] });
    }
  }
  return ranked.sort(byRank).map(({ candidate }) => candidate);
}

/** The first number that differs decides, and the higher one wins. */
interface RankedCandidate {
  candidate: ConnectCandidate;
  rank: readonly number[];
}

function byRank(a: RankedCandidate, b: RankedCandidate): number {
  const place = a.rank.findIndex((value, i) => value !== b.rank[i]);
  return (b.rank[place] ?? 0) - (a.rank[place] ?? 0);
}

/** An output into an input. Where there is one, nobody means a wire back to the first device. */
function leadsFrom(a: DevicePort, b: DevicePort): boolean {
  const isOneWay = portGroupDirection(a) === "out" && portGroupDirection(b) === "in";
  return isOneWay && portsCanConnect(a, b);
}

/** What such devices are wired for in the first place; all others for the picture. */
const mainSignals: ReadonlyMap<string, readonly Id[]> = new Map([
  ["amplifier", ["audio"]],
  ["speaker", ["speaker", "audio"]],
  ["dsp", ["audio"]],
  ["network", ["network"]],
  ["router", ["network"]],
  ["access-point", ["network"]],
]);

/** The main signal of the target comes first, its power last. */
function rankOfSignal({ toDev, toPort }: ConnectCandidate): number {
  const main = mainSignals.get(toDev.role) ?? ["video"];
  if (main.includes(toPort.signal)) return 1;
  return isPowerPort(toPort) ? -1 : 0;
}

function scoreOfPair(a: DevicePort, b: DevicePort): number {
  const bothSpeakers = isSpeakerPort(a) && isSpeakerPort(b);
  const directions = [a.direction, b.direction];
  const score = 100 + (a.format === b.format ? 40 : 0);
  if (directions.includes("bidirectional")) return score + (a.direction === b.direction ? 10 : 25);
  // Two inputs only meet as speakers of one chain.
  const meets = a.direction !== b.direction || (bothSpeakers && a.direction === "in");
  return score + (meets ? 30 : 0);
}

/** "Out 2" goes to "In 2"; else the jacks are filled from the first on. */
function scoreOfNumbers(a: DevicePort, b: DevicePort): number {
  const [x, y] = [trailingPortNumber(a.name), trailingPortNumber(b.name)];
  if (x !== undefined && x === y) return 25;
  return y !== undefined ? -y : (x ?? 0) * -0.1;
}

function rankOfNumbers(a: DevicePort, b: DevicePort): number {
  return scoreOfNumbers(a, b) > 0 ? 0 : -(placeInRow(b) + placeInRow(a) / 10);
}

/** A jack without a number stands behind the first of a row: "Port 1" is used before "Console". */
function placeInRow({ name }: DevicePort): number {
  return trailingPortNumber(name) ?? 1.5;
}

/** Even by force, jacks that fit come first. */
function fitBonus(a: DevicePort, b: DevicePort, force = false): number {
  return force && portsCanConnect(a, b) ? 1000 : 0;
}

/**
 * The number that a jack's name ends in, before any remark: 3 for "HDMI In 3 (4K)". That of
 * "RS-232" belongs to the standard.
 */
export function trailingPortNumber(name: string): number | undefined {
  const digits = /(?<![-.\d])(\d+)$/.exec(name.replace(/\s*\([^()]*\)\s*$/, "").trimEnd())?.[1];
  return digits === undefined ? undefined : Number(digits);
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
  { allLinks }: SchematicLayoutContext,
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

// ── One jack and a device ────────────────────────────────────────────────────

function fromPortCandidate(
  { fromDev, fromPort, toDev }: FromPortRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  const chosen = { device: fromDev, port: fromPort, side: plateSide(fromDev, options.fromSide) };
  return bestPartner({ chosen, other: toDev, chosenIsSource: true }, context, options.force);
}

function toPortCandidate(
  { fromDev, toDev, toPort }: ToPortRequest,
  context: SchematicLayoutContext,
  options: ConnectOptions = {},
): ConnectCandidate | undefined {
  const chosen = { device: toDev, port: toPort, side: plateSide(toDev, options.toSide) };
  return bestPartner({ chosen, other: fromDev, chosenIsSource: false }, context, options.force);
}

interface JackAndDevice {
  chosen: Jack;
  other: SchematicDevice;
  /** The user began at the jack, and not at the device. */
  chosenIsSource: boolean;
}

/** The wire from the chosen jack to the best free jack of the other device. */
function bestPartner(
  { chosen, other, chosenIsSource }: JackAndDevice,
  context: SchematicLayoutContext,
  force?: boolean,
): ConnectCandidate | undefined {
  const keys = usedPortKeys(context);
  const isChain = isSpeakerPort(chosen.port);
  const chosenUsed = isPortUsed(keys, chosen.device, chosen.port.id, chosen.side);
  if (chosenUsed && !isChain) return undefined;
  if (isBridgedPortWired(chosen.device, chosen.port.id, context.allLinks)) return undefined;

  const candidates = other.ports.flatMap((port) => {
    const bothSpeakers = isChain && isSpeakerPort(port);
    const used = isPortUsed(keys, other, port.id);
    if (!(force || portsCanConnect(chosen.port, port)) || (used && !bothSpeakers)) return [];
    if (isBridgedPortWired(other, port.id, context.allLinks)) return [];

    const side = freePlateSide(keys, other, port.id) ?? plateSide(other);
    const partner = { device: other, port, side };
    const [first, second] = chosenIsSource ? [chosen, partner] : [partner, chosen];
    const { fromPort, toPort } = orientPortPair(first.port, second.port);

    let score = 100 + fitBonus(fromPort, toPort, force);
    if (chosen.port.format === port.format || bothSpeakers) score += 40;
    if (toPort.direction === "in" && (fromPort.direction !== "in" || bothSpeakers)) score += 30;
    if (chosenUsed) score -= 40;
    if (used) score -= 300;
    const rank = [score, -placeInRow(port)];
    // The jacks of a target are filled in order; where a wire comes from matters less.
    score -= (trailingPortNumber(port.name) ?? 0) * (chosenIsSource ? 1 : 0.1);
    return { candidate: makeCandidate(first, second, { score, force }), rank };
  });
  return candidates.sort(byRank)[0]?.candidate;
}

// ── Two jacks ────────────────────────────────────────────────────────────────

export function explicitConnectCandidate(
  { fromDev, fromPort, toDev, toPort }: ExplicitRequest,
  { allDevices, allLinks }: SchematicLayoutContext,
  { force, excludeLinkId, ...sides }: ConnectOptions = {},
): ConnectCandidate | undefined {
  if (!(force || portsCanConnect(fromPort, toPort))) return undefined;
  const from = { device: fromDev, port: fromPort, side: plateSide(fromDev, sides.fromSide) };
  const to = { device: toDev, port: toPort, side: plateSide(toDev, sides.toSide) };
  const links = allLinks.filter(({ id }) => id !== excludeLinkId);
  const context = { allDevices, allLinks: links };
  const candidate = makeCandidate(from, to, { score: 300, force });
  return isCandidateFree(candidate, context, usedPortKeys(context)) ? candidate : undefined;
}

function makeCandidate(
  first: Jack,
  second: Jack,
  { score, force }: { score: number; force?: boolean },
): ConnectCandidate {
  const { fromPort, toPort } = orientPortPair(first.port, second.port);
  const [from, to] = fromPort === first.port ? [first, second] : [second, first];
  return {
    fromDev: from.device,
    fromPort,
    ...(from.side && { fromSide: from.side }),
    toDev: to.device,
    toPort,
    ...(to.side && { toSide: to.side }),
    ...carriedSignal(fromPort, toPort),
    score,
    ...(force && !portsCanConnect(fromPort, toPort) && { forced: true }),
  };
}

function plateSide(device: SchematicDevice, side: Side = "left"): Side | undefined {
  return isPlateDevice(device) ? side : undefined;
}
