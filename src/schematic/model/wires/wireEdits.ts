import { makeId } from "../../../foundations/model/editing/ids";
import type {
  Id,
  LinkEnd,
  Scene,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";
import { snapEndToBridgedPair } from "../devices/amplifierOutputs";
import { isSameDevice } from "../devices/deviceCopies";
import { findSchematicDevice, schematicLayoutContext } from "../devices/deviceLookups";
import { makingWay } from "../geometry/deviceStacking";
import { isPlateDevice } from "../geometry/plateBlock";
import { editedSchematicPage } from "../pages/schematicPages";
import {
  type ConnectCandidate,
  type ConnectOptions,
  type ConnectRequest,
  connectCandidate,
} from "./autoConnect";
import { numberAnew } from "./cableNumbers";
import type { Side } from "./connectionRules";
import { connectRefusal } from "./connectRefusals";
import { flagLinksBetweenPages } from "./flagWires";
import { placeLinkCopies } from "./pageWireEdits";
import { orientLinkPorts } from "./portUpdates";
import type { JackPick } from "./wireEnds";

/** What a wire is asked between; a jack is named where the user pointed at one. */
export interface LinkRequest {
  from: Pick<JackPick, "deviceId" | "side"> & { portId?: Id };
  to: Pick<JackPick, "deviceId" | "side"> & { portId?: Id };
  /** Joins jacks that don't fit too. */
  force?: boolean;
}

type LinkProposal = { candidate: ConnectCandidate } | { refusal: string };

/** The wire that the user means, or why there is none. Null for one device, or one that is gone. */
export function proposeLink(scene: Scene, { from, to, force }: LinkRequest): LinkProposal | null {
  const request = from.deviceId === to.deviceId ? null : connectRequest(scene, from, to);
  if (!request) return null;
  if (isSameDevice(request.fromDev, request.toDev)) return { refusal: ownViewRefusal };
  const context = schematicLayoutContext(scene);
  const options: ConnectOptions = { force, fromSide: from.side, toSide: to.side };
  const candidate = connectCandidate(request, context, options);
  return candidate ? { candidate } : { refusal: connectRefusal(request, context, options) };
}

export const ownViewRefusal = "Cannot wire a device to another view of itself.";

function connectRequest(
  scene: Scene,
  from: LinkRequest["from"],
  to: LinkRequest["to"],
): ConnectRequest | null {
  const fromDev = findSchematicDevice(scene, from.deviceId);
  const toDev = findSchematicDevice(scene, to.deviceId);
  if (!fromDev || !toDev) return null;
  const fromPort = fromDev.ports.find(({ id }) => id === from.portId);
  const toPort = toDev.ports.find(({ id }) => id === to.portId);
  if ((from.portId && !fromPort) || (to.portId && !toPort)) return null;

  if (fromPort && toPort) return { kind: "explicit", fromDev, fromPort, toDev, toPort };
  if (fromPort) return { kind: "fromPort", fromDev, fromPort, toDev };
  if (toPort) return { kind: "toPort", fromDev, toDev, toPort };
  return { kind: "devices", fromDev, toDev };
}

/** Joins two chosen jacks in a scene that is being edited. */
export function linkPortsById(
  scene: Scene,
  request: { from: JackPick; to: JackPick; force?: boolean },
): { id: Id } | { refusal: string } | null {
  const proposal = proposeLink(scene, request);
  return proposal && "candidate" in proposal
    ? { id: createLink(scene, proposal.candidate) }
    : proposal;
}

/** Draws the proposed wire on the active page, with the next free cable number. */
export function createLink(scene: Scene, candidate: ConnectCandidate): Id {
  const page = editedSchematicPage(scene);
  const { signal, format, reason, forced } = candidate;
  const from = newEnd(candidate.fromDev, candidate.fromPort.id, candidate.fromSide);
  const to = newEnd(candidate.toDev, candidate.toPort.id, candidate.toSide);
  const link: SchematicLink = {
    id: makeId("link"),
    from,
    to,
    signal,
    format,
    reason,
    ...(forced && { forced }),
    renderMode: "line",
  };
  makingWay(scene, [from.deviceId, to.deviceId], () => {
    page.links.push(link);
    orientLinkPorts(scene, from, to);
    placeLinkCopies(scene, link.id);
    numberAnew(scene, link.id);
    flagLinksBetweenPages(scene, [link.id]);
  });
  return link.id;
}

/**
 * Only the jacks of wall plates have two sides: on any other device, a wire with a side would leave its
 * jack free. A wire to one half of a bridged pair takes both.
 */
export function newEnd(device: SchematicDevice, portId: Id, side: Side = "left"): LinkEnd {
  const end: LinkEnd = { deviceId: device.id, portId, ...(isPlateDevice(device) && { side }) };
  snapEndToBridgedPair(device, end);
  return end;
}
