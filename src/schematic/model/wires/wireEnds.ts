import type {
  DevicePort,
  Id,
  LinkEnd,
  Point,
  SchematicDevice,
  SchematicLink,
} from "../../../foundations/model/scene";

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

/** Names two devices, in either order. */
export function pairKey(a: Id, b: Id): string {
  return a < b ? `${a}|${b}` : `${b}|${a}`;
}

/** Wires with the same key join the same two devices, in either direction. */
export function linkDevicePairKey({ from, to }: Pick<SchematicLink, "from" | "to">): string {
  return pairKey(from.deviceId, to?.deviceId ?? "");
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

export interface LinkEndPorts {
  from?: DevicePort;
  to?: DevicePort;
}

/** The jacks at the ends of a wire; one is missing where its device, its jack or the end is. */
export function linkEndPorts(
  link: SchematicLink,
  findDevice: (id: Id) => SchematicDevice | undefined,
): LinkEndPorts {
  const portAt = (end: SchematicLink["to"]) =>
    end && findDevice(end.deviceId)?.ports.find((port) => port.id === end.portId);
  return { from: portAt(link.from), to: link.portable ? undefined : portAt(link.to) };
}
