import type { Id, SceneComponent, SceneConnection } from "../../../foundations/model/scene";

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

const END_PITCH = 0.6;
/** All ends at one level stay within its rack unit. */
const ENDS_ROOM = 1.2;

interface PowerEnd {
  circuit: string;
  /** One height of one rack */
  level: string;
}

/**
 * How far above the middle of its item a wire ends. Where circuits meet, such as those of a device
 * with two power supplies, each ends above the one before: on one line, only the last would be seen.
 */
export function endShifts(ends: readonly PowerEnd[]): (end: PowerEnd) => number {
  const levels = new Map<string, Set<string>>();
  for (const { level, circuit } of ends) {
    levels.set(level, (levels.get(level) ?? new Set()).add(circuit));
  }
  return ({ level, circuit }) => {
    const circuits = [...(levels.get(level) ?? [circuit])];
    const pitch = Math.min(END_PITCH, ENDS_ROOM / (circuits.length - 1));
    return (circuits.indexOf(circuit) - (circuits.length - 1) / 2) * pitch;
  };
}
