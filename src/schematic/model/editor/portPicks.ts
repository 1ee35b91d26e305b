import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, SchematicDevice } from "../../../foundations/model/scene";
import { portAnchor, portSides, portsOnSide } from "../geometry/jackSides";
import type { PageGeometry } from "../geometry/pageGeometry";
import type { Side } from "../wires/connectionRules";
import type { JackPick } from "../wires/wireEnds";

/** Jacks that the user points at to wire them: one, several of a device, or a run of them. */

/** What the pointer does with devices and jacks. */
export type SchematicTool = "select" | "wire" | "portable";

/** One end of a jack: two-way jacks and those of wall plates have one on each side. */
export interface PortPick extends JackPick {
  side: Side;
}

/** Where a wire under way begins. */
export interface WireStart {
  deviceId: Id;
  /** Missing where the user pointed at a device as a whole. */
  portId?: Id;
  side?: Side;
  /** All jacks where there are several; the fields above are those of the first. */
  picks?: readonly PortPick[];
  /** Set for a wire that will be drawn as flags. */
  flag?: boolean;
}

export function isWiringTool(tool: string): tool is "wire" | "portable" {
  return tool === "wire" || tool === "portable";
}

/** How far from its middle a jack takes the pointer. */
export function portHitRadius(tool: SchematicTool): number {
  return isWiringTool(tool) ? 8 : 6;
}

/** Names an end of a jack within its device. */
function pickKey({ portId, side }: Pick<PortPick, "portId" | "side">): string {
  return `${portId}:${side}`;
}

export function samePick(a: PortPick, b: PortPick): boolean {
  return a.deviceId === b.deviceId && pickKey(a) === pickKey(b);
}

/** A two-way jack loses the dot on its other side to its first wire. */
export function isPickDrawn({ deviceId, portId, side }: PortPick, page: PageGeometry): boolean {
  const device = page.blocks.get(deviceId)?.device;
  const port = device?.ports.find(({ id }) => id === portId);
  return Boolean(device && port && portSides(device, port.id, page).includes(side));
}

// ── Picking several jacks of a device ────────────────────────────────────────

/** The jacks on one side, from top to bottom. */
export function sidePortOrder(device: SchematicDevice, side: Side, page: PageGeometry): Id[] {
  const rowYs = page.blocks.get(device.id)?.rowYs;
  return portsOnSide(device, side, page)
    .map(({ id }) => ({ id, y: rowYs?.get(id) ?? 0 }))
    .toSorted((a, b) => a.y - b.y)
    .map(({ id }) => id);
}

/** All jacks from one to another on the same side, in that direction. */
function pickRange(
  device: SchematicDevice,
  [first, last]: readonly [PortPick, PortPick],
  page: PageGeometry,
): PortPick[] | null {
  const { side } = last;
  if (first.deviceId !== device.id || last.deviceId !== device.id || first.side !== side) {
    return null;
  }
  const order = sidePortOrder(device, side, page);
  const [start, end] = [order.indexOf(first.portId), order.indexOf(last.portId)];
  if (start < 0 || end < 0) return null;
  const ids = order.slice(Math.min(start, end), Math.max(start, end) + 1);
  if (start > end) ids.reverse();
  return ids.map((portId) => ({ deviceId: device.id, portId, side }));
}

/** Null where the jack can't join the others: then it is a pick of its own. */
export function extendPicks(
  picks: readonly PortPick[],
  { pick, mode }: { pick: PortPick; mode: "toggle" | "range" },
  page: PageGeometry,
): PortPick[] | null {
  const [anchor] = picks;
  if (!anchor || anchor.deviceId !== pick.deviceId) return null;
  if (mode === "toggle") {
    const others = picks.filter((other) => !samePick(other, pick));
    return others.length < picks.length ? others : [...picks, pick];
  }
  const device = page.blocks.get(pick.deviceId)?.device;
  return (device && pickRange(device, [anchor, pick], page)) ?? [pick];
}

/** Wires the picks to the target and the jacks below it; picks that find none stay free. */
export function pairPicksToRun(
  picks: readonly PortPick[],
  target: PortPick,
  targetOrder: readonly Id[],
): { from: PortPick; to: PortPick }[] {
  const start = targetOrder.indexOf(target.portId);
  if (start < 0) return [];
  return picks.flatMap((from, i) => {
    const portId = targetOrder[start + i];
    return portId ? { from, to: { ...target, portId } } : [];
  });
}

/** `taken` are the jacks of a device that can't be picked. */
export function pickPortsInBox(
  { box, distance }: { box: Box; distance: number },
  page: PageGeometry,
  taken?: ReadonlyMap<Id, ReadonlySet<Id>>,
): PortPick[] {
  const sides = ["left", "right"] as const;
  return page.devices.flatMap((device) =>
    sides.flatMap((side) =>
      portsOnSide(device, side, page).flatMap(({ id: portId }) => {
        if (taken?.get(device.id)?.has(portId)) return [];
        const { x, y } = portAnchor(device, { portId, side }, page);
        const away = Math.hypot(outside(x, box.x, box.w), outside(y, box.y, box.h));
        return away <= distance ? { deviceId: device.id, portId, side } : [];
      }),
    ),
  );
}

function outside(value: number, start: number, length: number): number {
  return Math.max(start - value, 0, value - start - length);
}

/** From top to bottom, as wires are drawn from them; each jack once, on the side picked first. */
export function orderPortPicks(picks: readonly PortPick[], page: PageGeometry): PortPick[] {
  const seen = new Set<string>();
  const placed = picks.flatMap((pick) => {
    const device = page.blocks.get(pick.deviceId)?.device;
    const key = `${pick.deviceId}:${pick.portId}`;
    if (!device?.ports.some(({ id }) => id === pick.portId) || seen.has(key)) return [];
    seen.add(key);
    return { pick, at: portAnchor(device, pick, page) };
  });
  return placed.toSorted((a, b) => a.at.y - b.at.y || a.at.x - b.at.x).map(({ pick }) => pick);
}

// ── The start of a wire ──────────────────────────────────────────────────────

export function wireStartPicks(start: WireStart | null): readonly PortPick[] {
  if (!start) return [];
  const { deviceId, portId, side = "left", picks } = start;
  return picks ?? (portId ? [{ deviceId, portId, side }] : []);
}

export function wireStartFromPicks(picks: readonly PortPick[]): WireStart | null {
  const [first] = picks;
  if (!first) return null;
  return picks.length > 1 ? { ...first, picks } : { ...first };
}
