import { oncePerRecord } from "../../../foundations/model/editing/keptValues";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { DeviceLayoutBox } from "../geometry/pageGeometry";
import { schematicGrid } from "../geometry/schematicGrid";
import type { Area } from "./areas";
import { keepPerItem } from "./pageMemory";

/** How far a wire runs straight out of its jack before it may turn. */
export const wireStub = 28;

const MARGIN = schematicGrid;

/**
 * What wires go round: each device with room for the stubs at its sides, and its label. Wires may
 * run along the border of these boxes. The list is the same as before when nothing has moved.
 */
export const routeObstacles = () => obstacleLists(wireStub);

/** The same with less room beside the devices, for wires that find no other place. */
export const nearObstacles = () => obstacleLists(MARGIN);

/** For the stubs of flags, which always may pass close by a device. */
export const stubObstacles = () => obstacleLists(MARGIN);

function obstacleLists(sideMargin: number) {
  const obstaclesOf = keepPerItem((box: DeviceLayoutBox) => boxObstacles(box, sideMargin));
  let latest: readonly Area[] = [];
  return (boxes: readonly DeviceLayoutBox[], others: readonly Area[] = []): readonly Area[] => {
    const obstacles = [...obstaclesOf(boxes).flat(), ...others];
    const hasMoved = movedSince(bordersOf(latest), bordersOf(obstacles)).length > 0;
    if (hasMoved) latest = obstacles;
    return latest;
  };
}

function boxObstacles({ x, y, w, h, label }: DeviceLayoutBox, sideMargin: number): Area[] {
  const device = {
    x0: x - sideMargin,
    y0: y - MARGIN,
    x1: x + w + sideMargin,
    y1: y + h + MARGIN,
  };
  return label ? [device, labelObstacle(label, device)] : [device];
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
 * The borders of all obstacles, x0, y0, x1 and y1 in turn: a flat list is quick to look through.
 * What is found among obstacles remembers their borders, and holds until something moves there.
 */
export type Borders = Float64Array;

export const bordersOf = oncePerRecord((obstacles: readonly Area[]): Borders => {
  const borders = new Float64Array(4 * obstacles.length);
  let i = 0;
  for (const { x0, y0, x1, y1 } of obstacles) {
    borders[i++] = x0;
    borders[i++] = y0;
    borders[i++] = x1;
    borders[i++] = y1;
  }
  return borders;
});

/** The old and the new places of all obstacles that differ. */
export function movedSince(before: Borders, now: Borders): readonly Area[] {
  if (before === now) return nothing;
  // Most of what is asked for in turn was found among the same obstacles.
  if (before === latestMove.before && now === latestMove.now) return latestMove.moved;
  let moves = movesTo.get(now);
  if (!moves) {
    moves = new WeakMap();
    movesTo.set(now, moves);
  }
  let moved = moves.get(before);
  if (!moved) {
    moved = movedBoxes(before, now);
    moves.set(before, moved);
  }
  latestMove = { before, now, moved };
  return moved;
}

const nothing: readonly Area[] = [];
/** By the borders after a move, and then by those before it. */
const movesTo = new WeakMap<Borders, WeakMap<Borders, readonly Area[]>>();
let latestMove: { before?: Borders; now?: Borders; moved: readonly Area[] } = { moved: nothing };

function movedBoxes(before: Borders, now: Borders): Area[] {
  // Where obstacles have come or gone, those behind them have other places in the list.
  const shift = now.length - before.length;
  const shortest = Math.min(before.length, now.length);
  let start = 0;
  while (start < shortest && isSameBox(before, start, now, start)) start += 4;
  let end = before.length;
  const firstEnd = start + Math.max(0, -shift);
  while (end > firstEnd && isSameBox(before, end - 4, now, end - 4 + shift)) end -= 4;

  const moved: Area[] = [];
  for (let i = start; i < Math.max(end, end + shift); i += 4) {
    if (shift === 0 && isSameBox(before, i, now, i)) continue;
    if (i < end) moved.push(areaAt(before, i));
    if (i < end + shift) moved.push(areaAt(now, i));
  }
  return moved;
}

function isSameBox(a: Borders, i: number, b: Borders, j: number): boolean {
  return a[i] === b[j] && a[i + 1] === b[j + 1] && a[i + 2] === b[j + 2] && a[i + 3] === b[j + 3];
}

function areaAt(borders: Borders, i: number): Area {
  return {
    x0: borders[i] as number,
    y0: borders[i + 1] as number,
    x1: borders[i + 2] as number,
    y1: borders[i + 3] as number,
  };
}
