import type {
  Id,
  LinkEnd,
  Point,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { snapEndToBridgedPair } from "../devices/amplifierOutputs";
import { isSameDevice } from "../devices/deviceCopies";
import {
  allSchematicLinks,
  findSchematicDevice,
  type SchematicLayoutContext,
} from "../devices/deviceLookups";
import { makingWay } from "../geometry/deviceStacking";
import { isPlateDevice } from "../geometry/plateBlock";
import { editedSchematicPage } from "../pages/schematicPages";
import { type ConnectRequest, explicitConnectCandidate } from "./autoConnect";
import { carriedSignal, orientPortPair, portsCanConnect } from "./connectionRules";
import { connectRefusal } from "./connectRefusals";
import { flagLinksBetweenPages, renumberLinkTags } from "./flagWires";
import { linkEndpointPoint, routeThroughPoints, setCustomPoints } from "./manualRoutes";
import { editLinkEverywhere, findSchematicLink, placeLinkCopies } from "./pageWireEdits";
import { normalizePortDirections, orientLinkPorts } from "./portUpdates";
import { newEnd, ownViewRefusal } from "./wireEdits";
import {
  type EndName,
  endMatchesPort,
  type JackPick,
  linkDevicePairKey,
  linkEndPorts,
  linkEnds,
  sameEndAndSide,
} from "./wireEnds";

/** The end of a wire that is to move, and the jack that it moves to. */
export interface Rewiring {
  end: EndName;
  target: JackPick;
}

type RewireCheck =
  { state: "allowed" } | { state: "unchanged" } | { state: "refused"; message: string };

export function checkRewireEnd(
  link: SchematicLink,
  { end, target, allowForce }: Rewiring & { allowForce?: boolean },
  context: SchematicLayoutContext,
): RewireCheck {
  if (link.portable || !link.to) return refuse("A portable cable stays on its one jack.");
  const moving = link[end] as JackPick;
  const other = end === "from" ? link.to : link.from;
  const from = findJack(other, context);
  const to = findJack(target, context);
  if (!from || !to) return refuse("Those pins could not be linked.");

  if (sameEndAndSide(moving, target, isPlateDevice(to.device))) return { state: "unchanged" };
  if (endMatchesPort(other, target)) return refuse("A wire cannot connect a jack to itself.");
  if (from.device !== to.device && isSameDevice(from.device, to.device)) {
    return refuse(ownViewRefusal);
  }

  const request = {
    kind: "explicit",
    fromDev: from.device,
    fromPort: from.port,
    toDev: to.device,
    toPort: to.port,
  } satisfies ConnectRequest;
  const sides = { fromSide: other.side, toSide: target.side, excludeLinkId: link.id };
  const isPossible = (force: boolean) =>
    explicitConnectCandidate(request, context, { ...sides, force }) !== undefined;
  if (isPossible(false) || (allowForce && isPossible(true))) return { state: "allowed" };
  return refuse(connectRefusal(request, context, { ...sides, force: allowForce }));
}

function refuse(message: string): RewireCheck {
  return { state: "refused", message };
}

function findJack({ deviceId, portId }: JackPick, { allDevices }: SchematicLayoutContext) {
  const device = allDevices.find(({ id }) => id === deviceId);
  const port = device?.ports.find(({ id }) => id === portId);
  return device && port && { device, port };
}

/**
 * Moves one end of a wire to another jack. `route` is a route that was drawn by hand: it stays,
 * and only its last runs follow the moved end.
 */
export function rewireLinkEnd(
  scene: Scene,
  linkId: Id,
  { end, target, route }: Rewiring & { route?: readonly Point[] },
): void {
  const device = findSchematicDevice(scene, target.deviceId);
  if (!device) return;
  const moveEnd = () => {
    const side = isPlateDevice(device) ? (target.side ?? "left") : undefined;
    editLinkEverywhere(scene, linkId, (link) => {
      link[end] = newEnd(device, target.portId, side);
    });
    dissolveBrokenCombines(scene, linkId);
    placeLinkCopies(scene, linkId);
    const link = findSchematicLink(scene, linkId);
    if (!link?.to) return undefined;
    orientLinkPorts(scene, link.from, link.to);
    normalizePortDirections(scene);
    takeSignalOfJacks(scene, link);
    flagLinksBetweenPages(scene, [linkId]);
    return link;
  };
  const link = makingWay(scene, [device.id], moveEnd);
  if (route && link?.renderMode === "line") keepRoute(scene, link, route);
}

/**
 * A moved wire carries what a new one between its jacks would. It keeps its number: the label is on
 * the cable, and the cable is pulled.
 */
function takeSignalOfJacks(scene: Scene, link: SchematicLink): void {
  const { from, to } = linkEndPorts(link, (id) => findSchematicDevice(scene, id));
  if (!from || (link.to && !to)) return;
  const pair = to && orientPortPair(from, to);
  const carried = pair
    ? carriedSignal(pair.fromPort, pair.toPort)
    : { signal: from.signal, format: from.format };
  const isForced = to !== undefined && !portsCanConnect(from, to);
  editLinkEverywhere(scene, link.id, (record) => {
    Object.assign(record, carried);
    if (isForced) record.forced = true;
    else delete record.forced;
  });
}

function keepRoute(scene: Scene, link: SchematicLink, route: readonly Point[]): void {
  const from = linkEndpointPoint(scene, link.from);
  const to = link.to && linkEndpointPoint(scene, link.to);
  if (!from || !to) return;
  const points = routeThroughPoints(route, from, to);
  editLinkEverywhere(scene, link.id, (record) => setCustomPoints(record, points));
}

/** A wire end that is dragged to another jack of its device. */
export interface PortMove {
  linkId: Id;
  end: EndName;
  newPortId: Id;
}

type PageWires = Pick<SchematicDocument, "devices" | "links">;

/**
 * Moves wire ends at devices of the active page. Wires that stood at the new jacks take the old
 * ones, also those that lead to another page.
 */
export function reassignLinkPorts(scene: Scene, moves: readonly PortMove[]): boolean {
  const changes = endChanges(editedSchematicPage(scene), moves);
  if (changes.length === 0) return false;
  for (const { end, device, newPortId } of changes) {
    delete end.bridgeReturnPortId;
    end.portId = newPortId;
    snapEndToBridgedPair(device, end);
  }
  const changed = [...new Set(changes.map(({ link }) => link))];
  for (const { id, from, to } of changed) {
    editLinkEverywhere(scene, id, (record) => {
      record.from = { ...from };
      if (to) record.to = { ...to };
    });
  }
  normalizePortDirections(scene);
  for (const { from, to } of changed) if (to) orientLinkPorts(scene, from, to);
  for (const link of changed) takeSignalOfJacks(scene, link);
  return true;
}

/** Whether the moved wires fit their new jacks, and those that have to make way for them too. */
export function portMovesFit(
  page: PageWires,
  moves: readonly PortMove[],
  context: SchematicLayoutContext,
): boolean {
  return endChanges(page, moves).every(({ link, end, device, newPortId }) => {
    const port = device.ports.find(({ id }) => id === newPortId);
    const otherEnd = end === link.from ? link.to : link.from;
    const other = otherEnd && findJack(otherEnd, context);
    return !port || !other || portsCanConnect(port, other.port);
  });
}

interface EndChange {
  link: SchematicLink;
  end: LinkEnd;
  device: SchematicDevice;
  newPortId: Id;
}

/** The moved ends, then those that stood at their new jacks. */
function endChanges({ links, devices }: PageWires, moves: readonly PortMove[]): EndChange[] {
  const moved = moves.flatMap(({ linkId, end: name, newPortId }) => {
    const link = links.find(({ id }) => id === linkId);
    const end = link?.[name];
    const device = devices.find(({ id }) => id === end?.deviceId);
    const isMove = device?.ports.some(({ id }) => id === newPortId) && newPortId !== end?.portId;
    if (!link || !end || !device || !isMove) return [];
    return [{ link, end, device, oldPortId: end.portId, newPortId }];
  });
  const movedEnds = new Set(moved.map(({ end }) => end));
  const displaced = links.flatMap((link) =>
    linkEnds(link).flatMap((end) => {
      const isTaken = ({ device, newPortId }: (typeof moved)[number]) =>
        device.id === end.deviceId && newPortId === end.portId;
      const taker = movedEnds.has(end) ? undefined : moved.find(isTaken);
      const newPortId = taker && vacatedPort(taker, moved);
      return taker && newPortId ? [{ link, end, device: taker.device, newPortId }] : [];
    }),
  );
  return [...moved, ...displaced];
}

/**
 * The jack that is left for the wire in the way. Several ends may move up one after the other:
 * then it is the first one's.
 */
function vacatedPort(
  taker: { oldPortId: Id },
  moved: readonly { oldPortId: Id; newPortId: Id }[],
): Id | undefined {
  let free = taker.oldPortId;
  for (let step = 0; step <= moved.length; step++) {
    const next = moved.find(({ newPortId }) => newPortId === free);
    if (!next) return free;
    free = next.oldPortId;
  }
  return undefined;
}

/** Wires whose cable no longer runs between the same devices as they do leave it. */
function dissolveBrokenCombines(scene: Scene, linkId: Id): void {
  const cableId = findSchematicLink(scene, linkId)?.combineId;
  if (!cableId) return;
  const wires = new Map(
    allSchematicLinks(scene)
      .filter(({ combineId }) => combineId === cableId)
      .map((link) => [link.id, link]),
  );
  const pairs = [...wires.values()].map(linkDevicePairKey);
  for (const link of wires.values()) {
    const pair = linkDevicePairKey(link);
    if (pairs.filter((other) => other === pair).length > 1) continue;
    editLinkEverywhere(scene, link.id, (record) => {
      delete record.combineId;
    });
  }
  renumberLinkTags(scene, new Set(wires.keys()));
}
