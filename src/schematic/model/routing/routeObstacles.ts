import type { Box } from "../../../foundations/model/geometry/boxResize";
import { schematicGrid } from "../geometry/jackPositions";
import type { DeviceLayoutBox } from "../geometry/pageGeometry";
import { type Area, extentOf, isSameArea } from "./areas";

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
  /** Holds all that moved. */
  movedExtent: Area;
  /** Of all obstacles x0, y0, x1 and y1, in turn: a flat list is quick to look through. */
  borders: Float64Array;
}

/** Whether what was found in an area among the obstacles named `since` is still the same. */
export function isUntouched(area: Area, since: number, state: ObstacleState): boolean {
  if (since === state.id) return true;
  if (since !== state.before) return false;
  return !meets(state.movedExtent, area) || !state.moved.some((box) => meets(box, area));
}

/** Obstacles at the border of an area count too: they may be what bounds it. */
function meets(a: Area, b: Area): boolean {
  return a.x0 <= b.x1 && a.x1 >= b.x0 && a.y0 <= b.y1 && a.y1 >= b.y0;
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
  const state = {
    id: ++stateCount,
    ...change,
    movedExtent: extentOf(change.moved),
    borders: bordersOf(obstacles),
  };
  states.set(obstacles, state);
  return state;
}

export function bordersOf(obstacles: readonly Area[]): Float64Array {
  const borders = new Float64Array(4 * obstacles.length);
  let i = 0;
  for (const { x0, y0, x1, y1 } of obstacles) {
    borders[i++] = x0;
    borders[i++] = y0;
    borders[i++] = x1;
    borders[i++] = y1;
  }
  return borders;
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
