import type { Id, SceneComponent, SceneConnection, Vec3 } from "../../../foundations/model/scene";
import type { SceneBox } from "./boxGeometry";

/** A power wire of a rack, with both of its ends */
export type PowerWire = SceneConnection & Required<Pick<SceneConnection, "to">>;

export function isRackPowerWire(connection: SceneConnection): connection is PowerWire {
  const { kind, routeHint, to } = connection;
  return kind === "power" && routeHint === "rackPower" && to !== undefined;
}

/**
 * Wires of one circuit share a lane: all that lead to one outlet, or that come from a source that
 * one of its wires joins to an outlet.
 */
export function circuitKeys(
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

// ── Lanes ────────────────────────────────────────────────────────────────────

const LANE_PITCH = 4;

/** The heights between which a wire runs up or down beside a rack */
export interface LaneStretch {
  circuit: string;
  /** One side of one rack */
  side: string;
  heights: readonly number[];
}

interface PowerLane {
  zMin: number;
  zMax: number;
  /** How far it stands from the first lane of its side */
  reach: number;
}

interface PowerLanes {
  /** The place of a circuit among all, in the order in which they were drawn */
  order: (circuit: string) => number;
  /** How far from the first lane a wire runs. Its level runs cross no earlier lane. */
  reach: (stretch: LaneStretch) => number;
}

/** Gives the circuits at each side of a rack their lanes, in the order in which they were drawn. */
export function placeLanes(stretches: readonly LaneStretch[]): PowerLanes {
  const circuits = [...new Set(stretches.map(({ circuit }) => circuit))];
  const sides = new Map<string, Map<string, PowerLane>>();
  for (const circuit of circuits) {
    for (const { side, heights } of stretches.filter((stretch) => stretch.circuit === circuit)) {
      const lanes = sides.get(side) ?? new Map<string, PowerLane>();
      sides.set(side, lanes);
      const lane = lanes.get(circuit) ?? {
        zMin: Number.POSITIVE_INFINITY,
        zMax: Number.NEGATIVE_INFINITY,
        reach: LANE_PITCH * lanes.size,
      };
      lanes.set(circuit, {
        ...lane,
        zMin: Math.min(lane.zMin, ...heights),
        zMax: Math.max(lane.zMax, ...heights),
      });
    }
  }
  return {
    order: (circuit) => circuits.indexOf(circuit),
    reach({ circuit, side, heights }) {
      const lanes = [...(sides.get(side) ?? [])];
      const position = lanes.findIndex(([key]) => key === circuit);
      let reach = lanes[position]?.[1].reach ?? 0;
      for (const height of heights) {
        for (const [, lane] of lanes.slice(0, Math.max(0, position))) {
          const isCrossed = height >= lane.zMin && height <= lane.zMax;
          if (isCrossed && lane.reach <= reach) reach = Math.max(reach, lane.reach + LANE_PITCH);
        }
      }
      return reach;
    },
  };
}

// ── Ends ─────────────────────────────────────────────────────────────────────

/** Ends of different wires at one height of a rack, one above the other within one unit */
const END_PITCH = 0.6;
const END_ROOM = 1.2;

interface PowerEnd {
  at: Vec3;
  /** The middle of what the wire leads to */
  other: Vec3;
}

/** The left item's end stands on top. Those of one item stand as their other ends do: none crosses. */
function compareEnds(a: PowerEnd, b: PowerEnd): number {
  return a.at.x - b.at.x || b.other.z - a.other.z || a.other.x - b.other.x;
}

/**
 * How far above or below the middle of its item each end stands. At one height there may be two
 * items side by side, or an item on two circuits: on one line they would read as one wire.
 */
export function endShifts(
  wires: readonly PowerWire[],
  {
    circuitOf,
    rackOf,
    boxes,
  }: {
    circuitOf: (wire: PowerWire) => string;
    rackOf: (itemId: Id) => Id | undefined;
    boxes: ReadonlyMap<Id, SceneBox>;
  },
): (wire: PowerWire, end: "from" | "to") => number {
  const endKey = (wire: PowerWire, end: "from" | "to") =>
    `${wire[end].component} ${circuitOf(wire)}`;
  const heights = new Map<string, Map<string, PowerEnd>>();
  for (const wire of wires) {
    for (const end of ["from", "to"] as const) {
      const rackId = rackOf(wire[end].component);
      const at = boxes.get(wire[end].component)?.center;
      const other = boxes.get(wire[end === "from" ? "to" : "from"].component)?.center ?? at;
      if (!rackId || !at || !other) continue;
      const height = `${rackId} ${at.z.toFixed(2)}`;
      const ends = heights.get(height) ?? new Map<string, PowerEnd>();
      heights.set(height, ends.set(endKey(wire, end), { at, other }));
    }
  }
  const shifts = new Map<string, number>();
  for (const ends of heights.values()) {
    const pitch = Math.min(END_PITCH, END_ROOM / Math.max(1, ends.size - 1));
    const fromTop = [...ends].sort(([, a], [, b]) => compareEnds(a, b));
    for (const [i, [key]] of fromTop.entries()) {
      shifts.set(key, ((ends.size - 1) / 2 - i) * pitch);
    }
  }
  return (wire, end) => shifts.get(endKey(wire, end)) ?? 0;
}
