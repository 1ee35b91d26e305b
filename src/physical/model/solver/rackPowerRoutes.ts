import type { Id, SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import { rackSeriesOf } from "../../../library/model/parts/rackCatalogue";
import { railFrontY } from "../racks/rackGeometry";
import { nearlyEqual, type SceneBox, simplifyPath } from "./boxGeometry";

/**
 * Power wires of racks run in vertical lanes beside the rack, one lane for each circuit:
 *
 *   ┌──────┐    lane 1  lane 2
 *   │ item ├──────┐       │      ● outlet
 *   │ item ├──────┼───────┤      │
 *   └──────┘      │       └──────┘
 */
const FIRST_LANE_GAP = 2.5;
const LANE_PITCH = 4;
/** Wires begin this far beside the rack. */
const RACK_SIDE_GAP = 0.5;
/** Last run towards an outlet */
const OUTLET_APPROACH = 1.5;

interface PowerScene {
  components: readonly SceneComponent[];
  connections: readonly SceneConnection[];
}

/** A wire with both of its ends */
type PowerWire = SceneConnection & Required<Pick<SceneConnection, "to">>;

interface PowerCircuit {
  rackId: Id;
  zMin: number;
  zMax: number;
  /** Its place among all circuits, in the order in which they were drawn */
  order: number;
}

interface PowerLane extends PowerCircuit {
  x: number;
}

export function isRackPowerWire(connection: SceneConnection): connection is PowerWire {
  const { kind, routeHint, to } = connection;
  return kind === "power" && routeHint === "rackPower" && to !== undefined;
}

/** Finds the routes of all rack power wires of a scene. */
export function rackPowerRouter(
  { components, connections }: PowerScene,
  boxes: ReadonlyMap<Id, SceneBox>,
): (wire: PowerWire, start: Vec3, end: Vec3) => Vec3[] {
  const wires = connections.filter(isRackPowerWire);
  if (wires.length === 0) return (_wire, start, end) => [start, end];

  const byId = new Map(components.map((component) => [component.id, component]));
  const circuitOf = circuitKeys(wires, byId);
  const circuits = findCircuits(wires);
  const lanes = placeLanes(circuits, boxes);

  /** The rack whose lanes a source uses: its own, else the nearest. */
  function rackOf(sourceId: Id): SceneComponent | undefined {
    const source = byId.get(sourceId);
    const own = source?.rackMount && byId.get(source.rackMount.rackId);
    if (own) return own;
    const x = boxes.get(sourceId)?.center.x ?? 0;
    const distance = ({ placement }: SceneComponent) =>
      Math.abs((placement.type === "absolute" ? placement.pos.x : 0) - x);
    return components
      .filter(({ kind }) => kind === "rack")
      .reduce<SceneComponent | undefined>(
        (nearest, rack) => (nearest && distance(nearest) <= distance(rack) ? nearest : rack),
        undefined,
      );
  }

  function findCircuits(all: readonly PowerWire[]): Map<string, PowerCircuit> {
    const found = new Map<string, PowerCircuit>();
    const orders = new Map<string, number>();
    for (const wire of all) {
      const key = circuitOf(wire);
      const order = orders.get(key) ?? orders.size;
      orders.set(key, order);
      const source = boxes.get(wire.from.component);
      const target = boxes.get(wire.to.component);
      const rackId = rackOf(wire.from.component)?.id;
      if (!source || !target || rackId === undefined) continue;
      const { zMin, zMax, ...rest } = found.get(key) ?? {
        rackId,
        order,
        zMin: Number.POSITIVE_INFINITY,
        zMax: Number.NEGATIVE_INFINITY,
      };
      found.set(key, {
        ...rest,
        zMin: Math.min(zMin, source.center.z, target.center.z),
        zMax: Math.max(zMax, source.center.z, target.center.z),
      });
    }
    return found;
  }

  /** The plane in front of everything that the wire passes */
  function runDepth(wire: PowerWire, start: Vec3, end: Vec3): number {
    const depth = Math.max(start.y, end.y, 1);
    const mount = byId.get(wire.from.component)?.rackMount;
    const rack = mount && byId.get(mount.rackId);
    const box = rack && boxes.get(rack.id);
    const series = rack && rackSeriesOf(rack);
    return box && series ? Math.max(depth, railFrontY(box, series, mount.srZone)) : depth;
  }

  return (wire, start, end) => {
    const source = byId.get(wire.from.component);
    const target = byId.get(wire.to.component);
    const key = circuitOf(wire);
    const circuit = circuits.get(key);
    const rackId = source?.rackMount?.rackId ?? circuit?.rackId;
    const rackBox = rackId === undefined ? undefined : boxes.get(rackId);
    const sideOf = (id: Id) => (rackBox ?? boxes.get(id))?.max.x ?? 0;
    const rackRight = sideOf(wire.from.component);

    const earlier = [...lanes.values()].filter(
      (lane) => circuit && lane.rackId === rackId && lane.order < circuit.order,
    );
    const laneX = passLanes(lanes.get(key)?.x ?? rackRight + FIRST_LANE_GAP, {
      rackRight,
      heights: [start.z, end.z],
      earlier,
    });
    const y = runDepth(wire, start, end);
    const at = (x: number, z: number): Vec3 => ({ x, y, z });

    const exit = at(rackRight + RACK_SIDE_GAP, start.z);
    if (target?.kind === "rackItem" && target.id !== source?.id) {
      const path = [at(sideOf(target.id) + RACK_SIDE_GAP, end.z), at(laneX, end.z)];
      if (!nearlyEqual(start.z, end.z)) path.push(at(laneX, start.z));
      return [...path, exit];
    }
    const path = simplifyPath([
      exit,
      at(laneX, start.z),
      at(laneX, end.z),
      at(end.x - OUTLET_APPROACH, end.z),
      end,
    ]);
    return path.length < 2 ? [exit, end] : path;
  };
}

/**
 * Wires of one circuit share a lane: all that lead to one outlet, or that come from a source that
 * one of its wires joins to an outlet.
 */
function circuitKeys(
  wires: readonly PowerWire[],
  components: ReadonlyMap<Id, SceneComponent>,
): (wire: PowerWire) => string {
  const sourceOf = (wire: PowerWire) => wire.powerSourceId ?? wire.from.component;
  const isOutlet = (id: Id) => components.get(id)?.kind === "outlet";
  const outletOfSource = new Map<Id, Id>();
  for (const wire of wires) {
    const source = sourceOf(wire);
    if (isOutlet(wire.to.component) && !outletOfSource.has(source)) {
      outletOfSource.set(source, wire.to.component);
    }
  }
  return (wire) => {
    const outlet = isOutlet(wire.to.component)
      ? wire.to.component
      : outletOfSource.get(sourceOf(wire));
    return outlet === undefined ? `source:${sourceOf(wire)}` : `outlet:${outlet}`;
  };
}

/** Gives the circuits of each rack their lanes, in the order in which they were drawn. */
function placeLanes(
  circuits: ReadonlyMap<string, PowerCircuit>,
  boxes: ReadonlyMap<Id, SceneBox>,
): Map<string, PowerLane> {
  const lanes = new Map<string, PowerLane>();
  const lanesOfRack = new Map<Id, number>();
  for (const [key, circuit] of [...circuits].sort(([, a], [, b]) => a.order - b.order)) {
    const rack = boxes.get(circuit.rackId);
    if (!rack) continue;
    const position = lanesOfRack.get(circuit.rackId) ?? 0;
    lanesOfRack.set(circuit.rackId, position + 1);
    lanes.set(key, { ...circuit, x: rack.max.x + FIRST_LANE_GAP + LANE_PITCH * position });
  }
  return lanes;
}

/** Moves a lane outwards until its two level runs cross no lane that was there before. */
function passLanes(
  laneX: number,
  {
    rackRight,
    heights,
    earlier,
  }: { rackRight: number; heights: number[]; earlier: readonly PowerLane[] },
): number {
  let x = laneX;
  for (const height of heights) {
    for (const lane of earlier) {
      const isCrossed = height >= lane.zMin && height <= lane.zMax;
      if (isCrossed && lane.x > rackRight && lane.x <= x) x = Math.max(x, lane.x + LANE_PITCH);
    }
  }
  return x;
}
