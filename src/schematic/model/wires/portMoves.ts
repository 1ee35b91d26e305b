import type {
  Id,
  LinkEnd,
  Scene,
  SchematicDevice,
  SchematicDocument,
  SchematicLink,
} from "../../../foundations/model/scene";
import { snapEndToBridgedPair } from "../devices/amplifierOutputs";
import type { SchematicLayoutContext } from "../devices/deviceLookups";
import { editedSchematicPage } from "../pages/schematicPages";
import { portsCanConnect } from "./connectionRules";
import { editLinkEverywhere } from "./pageWireEdits";
import { normalizePortDirections, orientLinkPorts } from "./portUpdates";
import { findJack, takeSignalOfJacks } from "./rewiring";
import { type EndName, linkEnds } from "./wireEnds";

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
    return !port || !other || portsCanConnect(port, other.port, context.standards);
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
