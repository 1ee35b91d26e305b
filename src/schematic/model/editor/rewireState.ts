import type { Id, SchematicDocument, SchematicLink } from "../../../foundations/model/scene";
import type { DrawnWires } from "../drawing/drawnWires";
import type { FlagGroup, FlagMember } from "../drawing/flags/flagGroups";
import { isPlateDevice } from "../geometry/plateBlock";
import { isCombinableLink } from "../wires/combineGroups";
import { type EndName, nearestLinkEnd, type PlacedEnd, sameEndAndSide } from "../wires/wireEnds";
import { type PortPick, portHitRadius } from "./portPicks";

/** Moving wire ends by hand: the user lifts an end off its jack and drops it on another one. */

export interface LinkEndRef {
  linkId: Id;
  end: EndName;
}

export interface RewireState {
  /** The wires whose ends can be lifted; never empty. */
  linkIds: readonly Id[];
  /** The end that hangs on the pointer. */
  lift: LinkEndRef | null;
}

export type RewireEvent =
  | { type: "start"; linkIds: readonly Id[] }
  /** A press on a wire end, or on the jack where one sits. */
  | { type: "port"; picked: LinkEndRef | null }
  /** The lifted end has moved to its new jack. */
  | { type: "dropped" }
  | { type: "escape" }
  /** A press on the page beside everything. */
  | { type: "empty" }
  | { type: "contextmenu" };

/** Null while no wire is being rewired. */
export function rewireReducer(state: RewireState | null, event: RewireEvent): RewireState | null {
  if (event.type === "start") {
    const linkIds = [...new Set(event.linkIds)];
    return linkIds.length > 0 ? { linkIds, lift: null } : state;
  }
  if (!state || event.type === "contextmenu") return null;
  const { lift } = state;
  if (!lift) {
    if (event.type === "escape") return null;
    return event.type === "port" && event.picked ? { ...state, lift: event.picked } : state;
  }
  const staysLifted = event.type === "port" && !isSameEnd(lift, event.picked);
  return staysLifted ? state : { ...state, lift: null };
}

function isSameEnd(a: LinkEndRef, b: LinkEndRef | null): boolean {
  return a.linkId === b?.linkId && a.end === b.end;
}

export function rewireHint({ lift }: RewireState): string {
  return lift
    ? "Click the jack this end should move to. Click empty space or Esc to put it back."
    : "Re-wire: click a wire end, then the jack it should move to. Esc or right-click leaves this.";
}

/** Portable cables stay on their one jack. */
export function rewirableLinkIds(links: readonly SchematicLink[]): Id[] {
  return links.filter(isCombinableLink).map(({ id }) => id);
}

// ── Which end a press takes ──────────────────────────────────────────────────

/** A little more than a jack takes, as the end of a wire lies beside it. */
const END_REACH = portHitRadius("wire") + 6;

/** The end of the wire that is nearest to the press. */
export function liftableEndOfWire(
  state: RewireState,
  { linkId, point }: { linkId: Id; point: { x: number; y: number } },
  { routed }: Pick<DrawnWires, "routed">,
): LinkEndRef | null {
  const layout = routed.find(({ link }) => link.id === linkId);
  if (!layout || !state.linkIds.includes(linkId)) return null;
  const ends: PlacedEnd[] = [
    { linkId, end: "from", ...layout.fromTagAnchor },
    { linkId, end: "to", ...layout.toTagAnchor },
  ];
  return nearestLinkEnd(point, ends, END_REACH);
}

/** A flag stands for all its ends: away from their jacks, a press takes the first. */
export function liftableEndOfFlag(
  { linkIds }: RewireState,
  flag: FlagGroup,
  point: { x: number; y: number },
): LinkEndRef | null {
  const members = flag.members.filter(({ link }) => linkIds.includes(link.id));
  const nearest = nearestLinkEnd(point, members.map(placedMember), END_REACH);
  const [first] = members;
  return nearest ?? (first ? { linkId: first.link.id, end: first.end } : null);
}

function placedMember({ link, end, pin }: FlagMember): PlacedEnd {
  return { linkId: link.id, end, ...pin };
}

type PageItems = Pick<SchematicDocument, "devices" | "links">;

/** The end that sits on a jack, of the first wire that has one there. */
export function liftableEndAtJack(
  { linkIds }: RewireState,
  jack: PortPick,
  page: PageItems,
): LinkEndRef | null {
  const ends = page.links
    .filter((link) => linkIds.includes(link.id) && isCombinableLink(link))
    .flatMap(({ id: linkId }): LinkEndRef[] => [
      { linkId, end: "from" },
      { linkId, end: "to" },
    ]);
  return ends.find((end) => sitsAtJack(end, jack, page)) ?? null;
}

export function sitsAtJack(
  { linkId, end }: LinkEndRef,
  jack: PortPick,
  { devices, links }: PageItems,
): boolean {
  const linkEnd = links.find(({ id }) => id === linkId)?.[end];
  const device = devices.find(({ id }) => id === jack.deviceId);
  return Boolean(linkEnd && device && sameEndAndSide(linkEnd, jack, isPlateDevice(device)));
}
