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
 *
 * And one outlet has its wire over those before it:
 *
 *      ┌───────┐
 *     ─┼──●    └──●
 */
const FIRST_LANE_GAP = 2.5;
/** Wires begin this far beside the rack. */
const RACK_SIDE_GAP = 0.5;
/** Last run towards an outlet */
const OUTLET_APPROACH = 1.5;
/** The lowest run over the tops of racks, above their names, and over outlets */
const OVER_RACKS_GAP = 8;
const OVER_OUTLETS_GAP = 1.5;
/** Each circuit has a line of its own there. */
const OVER_PITCH = 1.5;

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
  const endAt = (wire: PowerWire, item: Id) => {
    const level = `${rackOf(item, room)?.id} ${boxes.get(item)?.center.z.toFixed(2)}`;
    return { circuit: circuitOf(wire), level };
  };
  const rackItems = (wire: PowerWire) =>
    [wire.from.component, wire.to.component].filter((item) => rackOf(item, room));
  const ends = wires.flatMap((wire) => rackItems(wire).map((item) => endAt(wire, item)));
  const shiftOf = endShifts(
    ends.toSorted((a, b) => lanes.order(a.circuit) - lanes.order(b.circuit)),
  );

  return (wire, start, end) => {
    const route = routes.get(wire);
    if (!route) return [start, end];
    const { from, to, over } = route;
    const circuit = circuitOf(wire);
    const heights = [start.z, end.z];
    const laneX = (side: RackSide) =>
      sideX(side, FIRST_LANE_GAP + lanes.reach({ circuit, side: sideKey(side), heights }));
    const y = Math.max(start.y, end.y, frontOfRails(wire, room));
    const at = (x: number, z: number): Vec3 => ({ x, y, z });
    const startZ = start.z + shiftOf(endAt(wire, wire.from.component));
    const endZ = end.z + shiftOf(endAt(wire, wire.to.component));

    const exit = at(sideX(from, RACK_SIDE_GAP), startZ);
    const lastX = to ? sideX(to, RACK_SIDE_GAP) : end.x - OUTLET_APPROACH;
    const lane = laneX(from);
    const path = [exit, at(lane, startZ)];
    if (over === undefined) {
      path.push(at(lane, endZ));
    } else {
      const z = over + OVER_PITCH * lanes.order(circuit);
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
  racks: readonly PlacedItem[];
  outlets: readonly PlacedItem[];
}

interface PlacedItem {
  id: Id;
  box: SceneBox;
}

function powerRoom(
  components: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): PowerRoom {
  const placed = (wanted: "rack" | "outlet") =>
    components.flatMap(({ id, kind }) => {
      const box = kind === wanted ? boxes.get(id) : undefined;
      return box ? [{ id, box }] : [];
    });
  const byId = new Map(components.map((item) => [item.id, item]));
  return { components: byId, boxes, racks: placed("rack"), outlets: placed("outlet") };
}

function rackOf(itemId: Id, { components, racks }: PowerRoom): PlacedItem | undefined {
  const rackId = components.get(itemId)?.rackMount?.rackId;
  return racks.find(({ id }) => id === rackId);
}

/** The rack beside which a wire leaves its source: the source's own, else the nearest. */
function rackOfSource(sourceId: Id, room: PowerRoom): PlacedItem | undefined {
  const x = room.boxes.get(sourceId)?.center.x ?? 0;
  const distance = ({ box }: PlacedItem) => Math.abs(box.center.x - x);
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
  /** How high it must go to pass the racks or outlets in its way; missing when there are none. */
  over?: number;
}

function findRoute({ from, to }: PowerWire, room: PowerRoom): PowerRoute | null {
  const { racks, outlets } = room;
  const target = room.boxes.get(to.component);
  const sourceRack = rackOfSource(from.component, room);
  if (!target || !sourceRack) return null;
  const z = target.center.z;
  const rack = rackOf(to.component, room);
  if (!rack) {
    const side = openSide(sourceRack, racks, "right");
    const way = { from: sideX(side), to: target.min.x, z };
    const passed = itemsBetween(racks, way);
    const isHidden = itemsBetween(racks, { from: target.min.x, to: target.max.x, z }).length > 0;
    if (passed.length === 0) return { from: side, over: overOutlets(itemsBetween(outlets, way)) };
    return { from: side, over: isHidden ? undefined : overRacks(passed, sourceRack) };
  }
  if (rack === sourceRack) {
    const side = openSide(rack, racks, "right");
    return { from: side, to: side };
  }
  const isToTheRight = rack.box.center.x > sourceRack.box.center.x;
  const side = openSide(sourceRack, racks, isToTheRight ? "right" : "left");
  const end = openSide(rack, racks, isToTheRight ? "left" : "right");
  const passed = itemsBetween(racks, { from: sideX(side), to: sideX(end), z });
  return { from: side, to: end, over: overRacks(passed, sourceRack) };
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
  const { from, to, over } = route;
  const stretch = { side: sideKey(from), heights: [source.center.z, target.center.z] };
  if (over === undefined || !to) return [stretch];
  return [stretch, { side: sideKey(to), heights: [target.center.z, over] }];
}

// ── Sides of racks ───────────────────────────────────────────────────────────

/** Racks that stand between two others have room for wires only inside, on their right upright. */
interface RackSide {
  rack: PlacedItem;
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
  rack: PlacedItem,
  racks: readonly PlacedItem[],
  wanted: "right" | "left",
): RackSide {
  const z = rack.box.center.z;
  const isOpen = (side: RackSide) =>
    itemsBetween(racks, { from: sideX(side), to: sideX(side, FIRST_LANE_GAP), z }).length === 0;
  const sides = (["right", "left"] as const).map((side) => ({ rack, side }));
  if (wanted === "left") sides.reverse();
  return sides.find(isOpen) ?? { rack, side: "inside" };
}

/** Those that a level run would pass through, or behind */
function itemsBetween(
  items: readonly PlacedItem[],
  { from, to, z }: { from: number; to: number; z: number },
): PlacedItem[] {
  const [left, right] = [Math.min(from, to) + TOUCH, Math.max(from, to) - TOUCH];
  return items.filter(
    ({ box: { min, max } }) => min.x < right && max.x > left && min.z < z && max.z > z,
  );
}

const TOUCH = 0.01;

function overRacks(passed: readonly PlacedItem[], source: PlacedItem): number | undefined {
  return passed.length > 0 ? highestTop([source, ...passed]) + OVER_RACKS_GAP : undefined;
}

function overOutlets(passed: readonly PlacedItem[]): number | undefined {
  return passed.length > 0 ? highestTop(passed) + OVER_OUTLETS_GAP : undefined;
}

function highestTop(items: readonly PlacedItem[]): number {
  return Math.max(...items.map(({ box }) => box.max.z));
}
