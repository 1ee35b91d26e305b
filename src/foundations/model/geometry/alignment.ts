import type { Id } from "../scene";
import { type Box, boxAround } from "./boxes";

/** The box of an item, in the units of its drawing surface. */
export interface AlignItem extends Box {
  id: Id;
  groupId?: Id;
  locked?: boolean;
}

export interface AlignMove {
  id: Id;
  dx: number;
  dy: number;
  /** It moves as part of a group. */
  inGroup?: true;
}

type EdgeCommand = "left" | "centerX" | "right" | "top" | "centerY" | "bottom";
export type AlignCommand =
  | EdgeCommand
  | "spaceX"
  | "spaceY"
  | "distGapX"
  | "distGapY"
  | "distCenterX"
  | "distCenterY"
  | "packLeft"
  | "packRight"
  | "packTop"
  | "packBottom";

export interface AlignRequest {
  command: AlignCommand;
  /** Where y grows: "down" on schematics and wall plates, "up" on sheets and physical views. */
  yDirection: "up" | "down";
  /** The item that the others are aligned to; the last one when missing. */
  keyId?: Id | null;
}

/**
 * How the items move for one arrange command. Selected members of one group move as one box, and
 * a box with a locked item stays where it is.
 */
export function alignSelection(
  items: readonly AlignItem[],
  selectedIds: readonly Id[],
  request: AlignRequest,
): AlignMove[] {
  const units = alignUnits(items, selectedIds);
  if (units.length < alignCommandMinCount(request.command)) return [];

  const itemsById = new Map(items.map((item) => [item.id, item]));
  const boxes = units.map((ids) => alignUnitBox(ids.flatMap((id) => itemsById.get(id) ?? [])));
  const keyUnit = units.find((ids) => ids.some((id) => id === request.keyId));
  const moves = alignMovesForCommand(boxes, { ...request, keyId: keyUnit?.[0] });

  // The box of a unit has the id of its first item.
  const unitsById = new Map(units.map((ids) => [ids[0], ids]));
  return moves.filter(isVisibleMove).flatMap((move) => {
    const ids = unitsById.get(move.id) ?? [];
    return ids.map((id) => ({ ...move, id, ...(ids.length > 1 && { inGroup: true as const }) }));
  });
}

// ── What moves together ──────────────────────────────────────────────────────

type GroupedItem = Pick<AlignItem, "id" | "groupId">;

/** The selected ids as units: single items, and groups of which at least two are selected. */
function alignUnits(items: readonly GroupedItem[], selectedIds: readonly Id[]): Id[][] {
  const groupOf = new Map(items.map((item) => [item.id, item.groupId]));
  const units = new Map<string, Id[]>();
  for (const id of new Set(selectedIds)) {
    if (!groupOf.has(id)) continue;
    const groupId = groupOf.get(id);
    const key = groupId ? `group ${groupId}` : `item ${id}`;
    units.set(key, [...(units.get(key) ?? []), id]);
  }
  return [...units.values()];
}

export function alignUnitCount(items: readonly GroupedItem[], selectedIds: readonly Id[]): number {
  return alignUnits(items, selectedIds).length;
}

function alignUnitBox(items: readonly AlignItem[]): AlignItem {
  return {
    id: items[0]?.id ?? "",
    ...boxAround(items),
    groupId: items[0]?.groupId,
    locked: items.some((item) => item.locked),
  };
}

/** The reference item when it is selected, else the one selected last. */
export function alignKeyId(selectedIds: readonly Id[], referenceId?: Id | null): Id | undefined {
  return selectedIds.find((id) => id === referenceId) ?? selectedIds.at(-1);
}

function alignKeyItem(items: readonly AlignItem[], keyId?: Id | null): AlignItem | undefined {
  return items.find((item) => item.id === keyId) ?? items.at(-1);
}

// ── Commands ─────────────────────────────────────────────────────────────────

const edgeCommands: readonly string[] = ["left", "centerX", "right", "top", "centerY", "bottom"];

function isAlignEdgeCommand(command: AlignCommand): command is EdgeCommand {
  return edgeCommands.includes(command);
}

/** Spacing needs something between the two ends. */
export function alignCommandMinCount(command: AlignCommand): 2 | 3 {
  return command.startsWith("space") || command.startsWith("dist") ? 3 : 2;
}

function alignMovesForCommand(boxes: readonly AlignItem[], request: AlignRequest): AlignMove[] {
  const { command } = request;
  if (isAlignEdgeCommand(command)) return alignToKey(boxes, { ...request, command });
  switch (command) {
    case "spaceX":
    case "distGapX":
      return distributeGaps(boxes, "x");
    case "spaceY":
    case "distGapY":
      return distributeGaps(boxes, "y");
    case "distCenterX":
      return distributeCenters(boxes, "x");
    case "distCenterY":
      return distributeCenters(boxes, "y");
    case "packLeft":
    case "packRight":
    case "packTop":
    case "packBottom":
      return packAgainstKey(boxes, request);
  }
}

type Axis = "x" | "y";
const sizeAlong = { x: "w", y: "h" } as const;

/** Where a box is touched along an axis: 0 its low edge, 0.5 its centre, 1 its high edge. */
function pointOf(box: AlignItem, axis: Axis, fraction: number): number {
  return box[axis] + fraction * box[sizeAlong[axis]];
}

function alignToKey(
  boxes: readonly AlignItem[],
  request: AlignRequest & { command: EdgeCommand },
): AlignMove[] {
  const key = alignKeyItem(boxes, request.keyId);
  if (!key || boxes.length < 2) return [];
  const [axis, fraction] = touchedLine(request);
  const line = pointOf(key, axis, fraction);
  return boxes
    .filter((box) => box !== key && !box.locked)
    .map((box) => moveAlong(axis, box, line - pointOf(box, axis, fraction)));
}

function touchedLine({
  command,
  yDirection,
}: AlignRequest & { command: EdgeCommand }): [Axis, number] {
  const topFraction = yDirection === "down" ? 0 : 1;
  const lines: Record<EdgeCommand, [Axis, number]> = {
    left: ["x", 0],
    centerX: ["x", 0.5],
    right: ["x", 1],
    top: ["y", topFraction],
    centerY: ["y", 0.5],
    bottom: ["y", 1 - topFraction],
  };
  return lines[command];
}

/** The first and last box stay, and the others get equal gaps. A locked one restarts the row. */
function distributeGaps(boxes: readonly AlignItem[], axis: Axis): AlignMove[] {
  const row = sortedAlong(boxes, axis, 0);
  const [first, last] = [row[0], row.at(-1)];
  if (!first || !last || row.length < 3) return [];
  const filled = row.reduce((sum, box) => sum + box[sizeAlong[axis]], 0);
  const gap = (pointOf(last, axis, 1) - first[axis] - filled) / (row.length - 1);

  const moves: AlignMove[] = [];
  let next = pointOf(first, axis, 1) + gap;
  for (const box of row.slice(1, -1)) {
    const start = box.locked ? box[axis] : next;
    moves.push(moveAlong(axis, box, start - box[axis]));
    next = start + box[sizeAlong[axis]] + gap;
  }
  return moves;
}

/** The first and last box stay, and the centres between them get equal distances. */
function distributeCenters(boxes: readonly AlignItem[], axis: Axis): AlignMove[] {
  const row = sortedAlong(boxes, axis, 0.5);
  const [first, last] = [row[0], row.at(-1)];
  if (!first || !last || row.length < 3) return [];
  const start = pointOf(first, axis, 0.5);
  const step = (pointOf(last, axis, 0.5) - start) / (row.length - 1);

  return row.flatMap((box, i) => {
    if (box === first || box === last || box.locked) return [];
    return moveAlong(axis, box, start + i * step - pointOf(box, axis, 0.5));
  });
}

/**
 * Stacks the boxes edge to edge away from the key, in their present order:
 *
 *   packLeft   ┌─────┐┌───┐┌──┐      "Pack left" pushes them to the left, against the key:
 *              │ key ││ a ││ b│      they end up on its right. Likewise for the other sides.
 *              └─────┘└───┘└──┘
 */
function packAgainstKey(
  boxes: readonly AlignItem[],
  { command, yDirection, keyId }: AlignRequest,
): AlignMove[] {
  const key = alignKeyItem(boxes, keyId);
  if (!key || boxes.length < 2) return [];
  const axis: Axis = command === "packLeft" || command === "packRight" ? "x" : "y";
  const across: Axis = axis === "x" ? "y" : "x";
  const towardsHigher =
    axis === "x" ? command === "packLeft" : (command === "packTop") === (yDirection === "down");

  const others = sortedAlong(
    boxes.filter((box) => box !== key),
    axis,
    0,
  );
  if (!towardsHigher) others.reverse();
  const moves: AlignMove[] = [];
  let edge = pointOf(key, axis, towardsHigher ? 1 : 0);
  for (const box of others) {
    const size = box[sizeAlong[axis]];
    if (box.locked) {
      edge = towardsHigher ? Math.max(edge, box[axis] + size) : Math.min(edge, box[axis]);
      continue;
    }
    const travel = (towardsHigher ? edge : edge - size) - box[axis];
    const centring = pointOf(key, across, 0.5) - pointOf(box, across, 0.5);
    const [dx, dy] = axis === "x" ? [travel, centring] : [centring, travel];
    moves.push({ id: box.id, dx, dy });
    edge += towardsHigher ? size : -size;
  }
  return moves;
}

function sortedAlong(boxes: readonly AlignItem[], axis: Axis, fraction: number): AlignItem[] {
  return boxes.toSorted(
    (a, b) => pointOf(a, axis, fraction) - pointOf(b, axis, fraction) || (a.id < b.id ? -1 : 1),
  );
}

function moveAlong(axis: Axis, { id }: AlignItem, travel: number): AlignMove {
  return axis === "x" ? { id, dx: travel, dy: 0 } : { id, dx: 0, dy: travel };
}

/** Moves that only come from rounding must make no undo step. */
function isVisibleMove({ dx, dy }: AlignMove): boolean {
  return Math.abs(dx) >= 1e-6 || Math.abs(dy) >= 1e-6;
}
