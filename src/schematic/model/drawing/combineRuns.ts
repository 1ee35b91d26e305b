import { clamp } from "../../../foundations/model/geometry/clamp";
import type { Id, Point, SchematicLink } from "../../../foundations/model/scene";
import { isNear, simplifyRoutePoints } from "../geometry/routePoints";
import { wireStub } from "../routing/routeObstacles";
import { combineGroups } from "../wires/combineGroups";
import type { Side } from "../wires/connectionRules";
import type { PlacedWire } from "./placedWires";

/**
 * Wires of one cable run together: one of them leads, and the others join it from their own jacks
 * and leave it to their own jacks.
 *
 *   ●──╮       ╭──●
 *   ●──┴───────┴──●  the lead
 *   ●──╯       ╰──●
 */

export interface CombineRun {
  id: Id;
  lead: PlacedWire;
  /** From top to bottom, with the lead. */
  members: readonly PlacedWire[];
}

/** The run of each wire that belongs to one. */
export function combineRuns(wires: readonly PlacedWire[]): Map<PlacedWire, CombineRun> {
  const runs = new Map<PlacedWire, CombineRun>();
  const combined = wires.filter(({ link }) => link.combineId);
  const wireOfLink = new Map(combined.map((wire) => [wire.link as SchematicLink, wire]));
  for (const [id, links] of combineGroups(combined.map(({ link }) => link))) {
    const run = combineRun(
      id,
      links.flatMap((link) => wireOfLink.get(link) ?? []),
    );
    for (const member of run?.members ?? []) runs.set(member, run as CombineRun);
  }
  return runs;
}

function combineRun(id: Id, wires: readonly PlacedWire[]): CombineRun | null {
  const deviceId = wires[0]?.link.from.deviceId;
  const ends = wires
    .map((wire) => ({ wire, ...endsSeenFrom(wire, deviceId) }))
    .toSorted((p, q) => p.a.y - q.a.y);
  const lead = ends[Math.floor((ends.length - 1) / 2)];
  const members = ends.filter(({ sideA, sideB }) => sideA === lead?.sideA && sideB === lead.sideB);
  if (!lead || members.length < 2) return null;
  return { id, lead: lead.wire, members: members.map(({ wire }) => wire) };
}

interface OrientedEnds {
  /** At the device from which the wire is seen. */
  a: Point;
  b: Point;
  sideA: Side;
  sideB: Side;
}

function endsSeenFrom(wire: PlacedWire, deviceId: Id | undefined): OrientedEnds {
  const { link, fromA, toA, fromSide, toSide } = wire;
  return link.from.deviceId === deviceId
    ? { a: fromA, b: toA, sideA: fromSide, sideB: toSide }
    : { a: toA, b: fromA, sideA: toSide, sideB: fromSide };
}

/** The route of a member along its lead; null where the lead is too short to join it. */
export function followLead(
  leadPath: readonly Point[],
  lead: PlacedWire,
  member: PlacedWire,
): Point[] | null {
  const shape = leadShape(leadPath);
  const count = shape.length;
  const [first, second, third] = shape;
  const [beforeLeave, beforeLast, last] = shape.slice(-3);
  if (count < 4 || !first || !second || !third || !beforeLeave || !beforeLast || !last) return null;
  if (!isNear(first.y, second.y) || !isNear(beforeLast.y, last.y)) return null;

  const deviceId = lead.link.from.deviceId;
  const { a, b } = endsSeenFrom(member, deviceId);
  const join = spansUpright(second, third, a.y) ? 2 : 1;
  const leave = spansUpright(beforeLeave, beforeLast, b.y) ? count - 3 : count - 2;
  const path = simplifyRoutePoints([
    a,
    { x: second.x, y: a.y },
    ...shape.slice(join, leave + 1),
    { x: beforeLast.x, y: b.y },
    b,
  ]);
  return member.link.from.deviceId === deviceId ? path : path.reverse();
}

/** A straight lead gets two points at which the others can join it. */
function leadShape(path: readonly Point[]): readonly Point[] {
  const [from, to] = path;
  return path.length === 2 && from && to && isNear(from.y, to.y)
    ? withJoints(path, wireStub)
    : path;
}

/** With a point so far beside each jack, at which the others can join it. */
export function withJoints(path: readonly Point[], reach: number): readonly Point[] {
  const [from, second] = path;
  const [beforeLast, to] = path.slice(-2);
  if (!from || !second || !beforeLast || !to) return path;
  const beside = ({ x, y }: Point, next: Point) => {
    return { x: x + clamp(next.x - x, -reach, reach), y };
  };
  return [from, beside(from, second), ...path.slice(1, -1), beside(to, beforeLast), to];
}

function spansUpright(p: Point, q: Point, y: number): boolean {
  if (!isNear(p.x, q.x)) return false;
  return y >= Math.min(p.y, q.y) - 0.5 && y <= Math.max(p.y, q.y) + 0.5;
}
