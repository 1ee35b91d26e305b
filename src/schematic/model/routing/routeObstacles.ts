import type { Box } from "../../../foundations/model/geometry/boxResize";
import { schematicGrid } from "../geometry/jackPositions";
import type { DeviceLayoutBox } from "../geometry/pageGeometry";
import { type Area, isSameArea } from "./areas";

/** How far a wire runs straight out of its jack before it may turn. */
export const wireStub = 28;

const SIDE_MARGIN = wireStub;
const MARGIN = schematicGrid;

/**
 * What wires go round: each device with room for the stubs at its sides, and its label. Wires may
 * run along the border of these boxes. The list is the same as before when nothing has moved.
 */
export function routeObstacles(
  boxes: Iterable<DeviceLayoutBox>,
  sideMargin = SIDE_MARGIN,
): readonly Area[] {
  const obstacles: Area[] = [];
  for (const { x, y, w, h, label } of boxes) {
    const device = {
      x0: x - sideMargin,
      y0: y - MARGIN,
      x1: x + w + sideMargin,
      y1: y + h + MARGIN,
    };
    obstacles.push(device);
    if (label) obstacles.push(labelObstacle(label, device));
  }

  return listForDrawing(obstacles, sideMargin);
}

function labelObstacle(label: Box, device: Area): Area {
  return {
    x0: Math.min(device.x0, label.x - MARGIN),
    y0: label.y - MARGIN,
    x1: Math.max(device.x1, label.x + label.w + MARGIN),
    y1: label.y + label.h + MARGIN,
  };
}

// ── What has moved ───────────────────────────────────────────────────────────

/**
 * Names a list of obstacles, and tells what has moved since the one before. Routes remember the
 * name: the list itself would stay in memory with them.
 */
export interface ObstacleState {
  id: number;
  before: number | null;
  /** The old and the new place of each. */
  moved: readonly Area[];
}

const states = new WeakMap<readonly Area[], ObstacleState>();
let stateCount = 0;

export function obstacleState(obstacles: readonly Area[]): ObstacleState {
  return states.get(obstacles) ?? nameState(obstacles, { before: null, moved: [] });
}

function nameState(
  obstacles: readonly Area[],
  change: Pick<ObstacleState, "before" | "moved">,
): ObstacleState {
  const state = { id: ++stateCount, ...change };
  states.set(obstacles, state);
  return state;
}

/**
 * The obstacles of the latest drawing, by their margin. They only save time: without them every
 * route is compared with all that stands around it.
 */
const latestLists = new Map<number, readonly Area[]>();

function listForDrawing(obstacles: readonly Area[], margin: number): readonly Area[] {
  const latest = latestLists.get(margin);
  if (latest?.length === obstacles.length) {
    const moved = obstacles.flatMap((box, i) => {
      const old = latest[i] as Area;
      return isSameArea(box, old) ? [] : [old, box];
    });
    if (moved.length === 0) return latest;
    nameState(obstacles, { before: obstacleState(latest).id, moved });
  }
  latestLists.set(margin, obstacles);
  return obstacles;
}
