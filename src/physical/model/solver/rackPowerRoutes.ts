import type { Id, SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import { rackOpeningInches, rackSeriesOf } from "../../../library/model/parts/rackCatalogue";
import { railFrontY } from "../racks/rackGeometry";
import { type SceneBox, simplifyPath } from "./boxGeometry";
import {
  circuitKeys,
  endShifts,
  isRackPowerWire,
  type LaneStretch,
  type PowerWire,
  placeLanes,
} from "./rackPowerLanes";

/**
 * Power wires of racks run in vertical lanes beside the rack, one lane for each circuit:
 *
 *   ┌──────┐    lane 1  lane 2
 *   │ item ├──────┐       │      ● outlet
 *   │ item ├──────┼───────┤      │
 *   └──────┘      │       └──────┘
 *
 * Nobody sees what runs behind a rack. Where one is in the way, a wire goes over its top:
 *
 *     ┌─────────────────────┐
 *     │  ┌──────┐┌──────┐   │
 *     └──┤ item ││ item ├───┘
 *        └──────┘└──────┘
 */
const FIRST_LANE_GAP = 2.5;
/** Wires begin this far beside the rack. */
const RACK_SIDE_GAP = 0.5;
/** Last run towards an outlet */
const OUTLET_APPROACH = 1.5;
/** The lowest run over the tops of racks, above their names, and the next ones above it */
const OVER_TOP_GAP = 8;
const OVER_TOP_PITCH = 1.5;

interface PowerScene {
  components: readonly SceneComponent[];
  connections: readonly SceneConnection[];
}

/** Finds the routes of all rack power wires of a scene. */
export function rackPowerRouter(
  { components, connections }: PowerScene,
  boxes: ReadonlyMap<Id, SceneBox>,
): (wire: PowerWire, start: Vec3, end: Vec3) => Vec3[] {
  const wires = connections.filter(isRackPowerWire);
  if (wires.length === 0) return (_wire, start, end) => [start, end];

  const room = powerRoom(components, boxes);
  const circuitOf = circuitKeys(wires, room.components);
  const routes = new Map(wires.map((wire) => [wire, findRoute(wire, room)]));
  const lanes = placeLanes(
    wires.flatMap((wire) => {
      const stretches = laneStretches(wire, routes.get(wire), room);
      return stretches.map((stretch) => ({ ...stretch, circuit: circuitOf(wire) }));
    }),
  );
  const endShift = endShifts(wires, { circuitOf, rackOf: (id) => rackOf(id, room)?.id, boxes });

  return (wire, start, end) => {
    const route = routes.get(wire);
    if (!route) return [start, end];
    const { from, to, overTop } = route;
    const circuit = circuitOf(wire);
    const startZ = start.z + endShift(wire, "from");
    const endZ = end.z + endShift(wire, "to");
    const laneX = (side: RackSide) =>
      sideX(
        side,
        FIRST_LANE_GAP + lanes.reach({ circuit, side: sideKey(side), heights: [startZ, endZ] }),
      );
    const y = Math.max(start.y, end.y, frontOfRails(wire, room));
    const at = (x: number, z: number): Vec3 => ({ x, y, z });

    const exit = at(sideX(from, RACK_SIDE_GAP), startZ);
    const lastX = to ? sideX(to, RACK_SIDE_GAP) : end.x - OUTLET_APPROACH;
    const lane = laneX(from);
    const path = [exit, at(lane, startZ)];
    if (overTop === undefined) {
      path.push(at(lane, endZ));
    } else {
      const z = overTop + OVER_TOP_GAP + OVER_TOP_PITCH * lanes.order(circuit);
      const down = to ? laneX(to) : lastX;
      path.push(at(lane, z), at(down, z), at(down, endZ));
    }
    path.push(at(lastX, endZ));
    // Branches are drawn from the equipment that they feed.
    return to ? simplifyPath(path).reverse() : simplifyPath([...path, end]);
  };
}

// ── Racks and what is in them ────────────────────────────────────────────────

interface PowerRoom {
  components: ReadonlyMap<Id, SceneComponent>;
  boxes: ReadonlyMap<Id, SceneBox>;
  racks: readonly PlacedRack[];
}

interface PlacedRack {
  id: Id;
  box: SceneBox;
}

function powerRoom(
  components: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): PowerRoom {
  const racks = components.flatMap(({ id, kind }) => {
    const box = kind === "rack" ? boxes.get(id) : undefined;
    return box ? [{ id, box }] : [];
  });
  return { components: new Map(components.map((item) => [item.id, item])), boxes, racks };
}

function rackOf(itemId: Id, { components, racks }: PowerRoom): PlacedRack | undefined {
  const rackId = components.get(itemId)?.rackMount?.rackId;
  return racks.find(({ id }) => id === rackId);
}

/** The rack beside which a wire leaves its source: the source's own, else the nearest. */
function rackOfSource(sourceId: Id, room: PowerRoom): PlacedRack | undefined {
  const x = room.boxes.get(sourceId)?.center.x ?? 0;
  const distance = ({ box }: PlacedRack) => Math.abs(box.center.x - x);
  const byDistance = room.racks.toSorted((a, b) => distance(a) - distance(b));
  return rackOf(sourceId, room) ?? byDistance[0];
}

/** The front of the rails on which the source is mounted; wires run before them. */
function frontOfRails({ from }: PowerWire, { components, boxes }: PowerRoom): number {
  const mount = components.get(from.component)?.rackMount;
  const rack = mount && components.get(mount.rackId);
  const box = rack && boxes.get(rack.id);
  const series = rack && rackSeriesOf(rack);
  return box && series ? Math.max(1, railFrontY(box, series, mount.srZone)) : 1;
}

// ── Which way a wire takes ───────────────────────────────────────────────────

interface PowerRoute {
  /** Where the wire leaves its source */
  from: RackSide;
  /** Where it reaches equipment; an outlet has a place of its own. */
  to?: RackSide;
  /** How high it must go to pass the racks in its way; missing when there are none. */
  overTop?: number;
}

function findRoute({ from, to }: PowerWire, room: PowerRoom): PowerRoute | null {
  const { racks } = room;
  const target = room.boxes.get(to.component);
  const sourceRack = rackOfSource(from.component, room);
  if (!target || !sourceRack) return null;
  const z = target.center.z;
  const rack = rackOf(to.component, room);
  if (!rack) {
    const side = openSide(sourceRack, racks, "right");
    const passed = racksBetween(racks, { from: sideX(side), to: target.min.x, z });
    const isHidden = racksBetween(racks, { from: target.min.x, to: target.max.x, z }).length > 0;
    return { from: side, ...(!isHidden && overTopOf(passed, sourceRack)) };
  }
  if (rack === sourceRack) {
    const side = openSide(rack, racks, "right");
    return { from: side, to: side };
  }
  const isToTheRight = rack.box.center.x > sourceRack.box.center.x;
  const side = openSide(sourceRack, racks, isToTheRight ? "right" : "left");
  const end = openSide(rack, racks, isToTheRight ? "left" : "right");
  const passed = racksBetween(racks, { from: sideX(side), to: sideX(end), z });
  return { from: side, to: end, ...overTopOf(passed, sourceRack) };
}

/** The heights through which a wire runs in the lanes of racks */
function laneStretches(
  wire: PowerWire,
  route: PowerRoute | null | undefined,
  { boxes }: PowerRoom,
): Omit<LaneStretch, "circuit">[] {
  const source = boxes.get(wire.from.component);
  const target = boxes.get(wire.to.component);
  if (!route || !source || !target) return [];
  const { from, to, overTop } = route;
  const stretch = { side: sideKey(from), heights: [source.center.z, target.center.z] };
  if (overTop === undefined || !to) return [stretch];
  return [stretch, { side: sideKey(to), heights: [target.center.z, overTop] }];
}

// ── Sides of racks ───────────────────────────────────────────────────────────

/** Racks that stand between two others have room for wires only inside, on their right upright. */
interface RackSide {
  rack: PlacedRack;
  side: "right" | "left" | "inside";
}

/** Lanes inside a rack are close, but one wire can still hop over the other. */
const INSIDE_SCALE = 0.2125;

function sideKey({ rack, side }: RackSide): string {
  return `${rack.id} ${side}`;
}

function sideX({ rack: { box }, side }: RackSide, reach = 0): number {
  if (side === "left") return box.min.x - reach;
  if (side === "right") return box.max.x + reach;
  const equipmentEdge = box.center.x + rackOpeningInches / 2;
  return equipmentEdge + (reach - RACK_SIDE_GAP) * INSIDE_SCALE;
}

/** The side that is wanted, unless another rack stands against it. */
function openSide(
  rack: PlacedRack,
  racks: readonly PlacedRack[],
  wanted: "right" | "left",
): RackSide {
  const z = rack.box.center.z;
  const isOpen = (side: RackSide) =>
    racksBetween(racks, { from: sideX(side), to: sideX(side, FIRST_LANE_GAP), z }).length === 0;
  const sides = (["right", "left"] as const).map((side) => ({ rack, side }));
  if (wanted === "left") sides.reverse();
  return sides.find(isOpen) ?? { rack, side: "inside" };
}

/** The racks that a level run would pass behind */
function racksBetween(
  racks: readonly PlacedRack[],
  { from, to, z }: { from: number; to: number; z: number },
): PlacedRack[] {
  const [left, right] = [Math.min(from, to) + TOUCH, Math.max(from, to) - TOUCH];
  return racks.filter(
    ({ box: { min, max } }) => min.x < right && max.x > left && min.z < z && max.z > z,
  );
}

const TOUCH = 0.01;

function overTopOf(passed: readonly PlacedRack[], source: PlacedRack): Pick<PowerRoute, "overTop"> {
  if (passed.length === 0) return {};
  return { overTop: Math.max(...[source, ...passed].map(({ box }) => box.max.z)) };
}
