/*
 * Moves one end of an existing wire to another jack. checkRewireEnd answers from a layout context
 * whether the move is possible and changes nothing; rewireLinkEnd carries it out on the scene
 * without asking again, so a refused target must not reach it. After the move, the combined cable,
 * the copies on pages, the jack directions and the carried signal are settled in turn, since each
 * step reads the new end. Records are edited by wire id through editLinkEverywhere, which keeps
 * the drawings of one wire alike.
 */
import type { Id, Point, Scene, SchematicLink } from "../../../foundations/model/scene";
import { isSameDevice } from "../devices/deviceCopies";
import {
  allSchematicLinks,
  findSchematicDevice,
  type SchematicLayoutContext,
} from "../devices/deviceLookups";
import { makingWay } from "../geometry/deviceStacking";
import { isPlateDevice } from "../geometry/plateBlock";
import { type ConnectRequest, explicitConnectCandidate } from "./autoConnect";
import { renumberingTaken } from "./cableNumbers";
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
  sameEndAndSide,
} from "./wireEnds";

/** The end of a wire that is to move, and the jack that it moves to. */
export interface Rewiring {
  end: EndName;
  target: JackPick;
}

type RewireCheck =
  { state: "allowed" } | { state: "unchanged" } | { state: "refused"; message: string };

/**
 * Tests run from the cheap to the costly, and the first that applies decides. With `allowForce`, a
 * pair that only connects by force is allowed as well, and the result doesn't tell the two cases
 * apart.
 */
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
  // Two drawings of one device can't be wired to each other; two jacks on the same drawing get
  // past this test.
  if (from.device !== to.device && isSameDevice(from.device, to.device)) {
    return refuse(ownViewRefusal);
  }

  // The end that stays is always the start of the request, even when the wire's `from` is the one
  // that moves.
  const request = {
    kind: "explicit",
    fromDev: from.device,
    fromPort: from.port,
    toDev: to.device,
    toPort: to.port,
  } satisfies ConnectRequest;
  // The wire is excluded by its id because it still occupies its present jacks while the check
  // runs.
  const sides = { fromSide: other.side, toSide: target.side, excludeLinkId: link.id };
  const isPossible = (force: boolean) =>
    explicitConnectCandidate(request, context, { ...sides, force }) !== undefined;
  if (isPossible(false) || (allowForce && isPossible(true))) return { state: "allowed" };
  return refuse(connectRefusal(request, context, { ...sides, force: allowForce }));
}

function refuse(message: string): RewireCheck {
  return { state: "refused", message };
}

export function findJack({ deviceId, portId }: JackPick, { allDevices }: SchematicLayoutContext) {
  const device = allDevices.find(({ id }) => id === deviceId);
  const port = device?.ports.find(({ id }) => id === portId);
  return device && port && { device, port };
}

/**
 * Moves one end of a wire to another jack. `route` is a route that was drawn by hand: it stays,
 * and only its last runs follow the moved end. Gives a sentence if the number is taken there.
 */
export function rewireLinkEnd(
  scene: Scene,
  linkId: Id,
  { end, target, route }: Rewiring & { route?: readonly Point[] },
): string | null {
  // An unknown target device also gives null, and then nothing is changed.
  const device = findSchematicDevice(scene, target.deviceId);
  if (!device) return null;
  const moveEnd = () => {
    editLinkEverywhere(scene, linkId, (link) => {
      link[end] = newEnd(device, target.portId, target.side);
    });
    // Has to follow the edit above: it compares the device pairs as they are with the moved end.
    dissolveBrokenCombines(scene, linkId);
    placeLinkCopies(scene, linkId);
    const link = findSchematicLink(scene, linkId);
    if (!link?.to) return undefined;
    orientLinkPorts(scene, link.from, link.to);
    // Also sets the jack that was left back to both ways, if it had only followed this wire.
    normalizePortDirections(scene);
    takeSignalOfJacks(scene, link);
    flagLinksBetweenPages(scene, [linkId]);
    return link;
  };
  return renumberingTaken(scene, [linkId], () => {
    const link = makingWay(scene, [device.id], moveEnd);
    // The route is fitted after makingWay is done, so its end points are read from the final
    // layout.
    if (route && link?.renderMode === "line") keepRoute(scene, link, route);
  });
}

/**
 * A moved wire carries what a new one between its jacks would. It keeps its number: the label is on
 * the cable, and the cable is pulled.
 */
export function takeSignalOfJacks(scene: Scene, link: SchematicLink): void {
  // If a jack can't be found, the wire keeps the signal it has.
  const { from, to } = linkEndPorts(link, (id) => findSchematicDevice(scene, id));
  if (!from || (link.to && !to)) return;
  const standards = scene.schematicStandards;
  const pair = to && orientPortPair(from, to);
  const carried = pair
    ? carriedSignal(pair.fromPort, pair.toPort, standards)
    : { signal: from.signal, format: from.format };
  // The flag is only ever added here: a forced wire that moves to a fitting jack stays forced.
  const isForced = to !== undefined && !portsCanConnect(from, to, standards);
  editLinkEverywhere(scene, link.id, (record) => {
    Object.assign(record, carried);
    if (isForced) record.forced = true;
  });
}

function keepRoute(scene: Scene, link: SchematicLink, route: readonly Point[]): void {
  const from = linkEndpointPoint(scene, link.from);
  const to = link.to && linkEndpointPoint(scene, link.to);
  if (!from || !to) return;
  const points = routeThroughPoints(route, from, to);
  editLinkEverywhere(scene, link.id, (record) => setCustomPoints(record, points));
}

/** Wires whose cable no longer runs between the same devices as they do leave it. */
function dissolveBrokenCombines(scene: Scene, linkId: Id): void {
  const cableId = findSchematicLink(scene, linkId)?.combineId;
  if (!cableId) return;
  // Keyed by id, so that a wire recorded on two pages counts once and is not taken for its own
  // partner.
  const wires = new Map(
    allSchematicLinks(scene)
      .filter(({ combineId }) => combineId === cableId)
      .map((link) => [link.id, link]),
  );
  const pairs = [...wires.values()].map(linkDevicePairKey);
  for (const link of wires.values()) {
    const pair = linkDevicePairKey(link);
    // Of three wires in a cable, with pairs A-B, A-B and A-C after the move, only the third
    // leaves. Of two wires, where one was moved away, both leave, as neither has company.
    if (pairs.filter((other) => other === pair).length > 1) continue;
    editLinkEverywhere(scene, link.id, (record) => {
      delete record.combineId;
    });
  }
  // Covers the wires that left as well as those that stayed together.
  renumberLinkTags(scene, new Set(wires.keys()));
}
