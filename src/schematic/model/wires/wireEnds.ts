import type { Id, LinkEnd, Point, SchematicLink } from "../../../foundations/model/scene";

export type EndName = "from" | "to";
/** A jack as the editor points at it. Only jacks of wall plates can be wired from both sides. */
export type JackPick = Pick<LinkEnd, "deviceId" | "portId" | "side">;

export function linkEnds(link: Pick<SchematicLink, "from" | "to">): LinkEnd[] {
  return link.to ? [link.from, link.to] : [link.from];
}

/** The jacks that an end takes: two on a bridged pair of amplifier outputs. */
export function endPortIds(end: LinkEnd): Id[] {
  return end.bridgeReturnPortId ? [end.portId, end.bridgeReturnPortId] : [end.portId];
}

export function endMatchesPort(end: LinkEnd, jack: JackPick): boolean {
  return end.deviceId === jack.deviceId && endPortIds(end).includes(jack.portId);
}

export function sameEndAndSide(end: LinkEnd, jack: JackPick, isPlate: boolean): boolean {
  if (!endMatchesPort(end, jack)) return false;
  return !isPlate || (end.side ?? "left") === (jack.side ?? "left");
}

/** Wires with the same key join the same two devices, in either direction. */
export function linkDevicePairKey(link: Pick<SchematicLink, "from" | "to">): string {
  return [link.from.deviceId, link.to?.deviceId ?? ""].sort().join("|");
}

export interface PlacedEnd extends Point {
  linkId: Id;
  end: EndName;
}

/** Of ends at the same distance the last one wins: it is drawn on top. */
export function nearestLinkEnd(
  point: Point,
  ends: readonly PlacedEnd[],
  maxDistance: number,
): { linkId: Id; end: EndName } | null {
  let nearest: PlacedEnd | null = null;
  let shortest = maxDistance;
  for (const end of ends) {
    const distance = Math.hypot(end.x - point.x, end.y - point.y);
    if (distance > shortest) continue;
    nearest = end;
    shortest = distance;
  }
  return nearest && { linkId: nearest.linkId, end: nearest.end };
}
