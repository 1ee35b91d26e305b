import type { Id } from "../scene";

export interface GroupableItem {
  id: Id;
  groupId?: Id;
}

// ── Order of items ───────────────────────────────────────────────────────────
// The end of a list is drawn last, on top.

/** One step up or down, or all the way. */
export type StackMove = "forward" | "backward" | "front" | "back";

/** Lists of ids and lists of records can both be an order. */
type Stacked = Id | { id: Id };

function idOf(item: Stacked): Id {
  return typeof item === "string" ? item : item.id;
}

/** Moves the items in the list itself; they keep their order among themselves. */
export function reorderItems<T extends Stacked>(
  list: T[],
  ids: Iterable<Id>,
  direction: StackMove,
): boolean {
  const moved = new Set(ids);
  const isMoved = (item: T) => moved.has(idOf(item));
  const order = reordered(list, isMoved, direction);
  if (order.every((item, i) => item === list[i])) return false;
  order.forEach((item, i) => {
    list[i] = item;
  });
  return true;
}

function reordered<T>(
  list: readonly T[],
  isMoved: (item: T) => boolean,
  direction: StackMove,
): T[] {
  const others = list.filter((item) => !isMoved(item));
  const moved = list.filter(isMoved);
  if (direction === "front") return [...others, ...moved];
  if (direction === "back") return [...moved, ...others];
  // "forward" is "backward" seen from the other end.
  const order = direction === "forward" ? list.toReversed() : [...list];
  for (let i = 1; i < order.length; i++) {
    const [before, item] = [order[i - 1] as T, order[i] as T];
    if (isMoved(item) && !isMoved(before)) order.splice(i - 1, 2, item, before);
  }
  return direction === "forward" ? order.reverse() : order;
}

/** Each id once, by the highest rank it was given: a marquee selection in drawing order. */
export function orderIdsByRank(ids: Iterable<Id>, rankOf: (id: Id) => number): Id[] {
  const ranks = new Map<Id, number>();
  for (const id of ids) {
    if (id !== "") ranks.set(id, Math.max(rankOf(id), ranks.get(id) ?? Number.NEGATIVE_INFINITY));
  }
  return [...ranks].sort(([idA, a], [idB, b]) => a - b || idA.localeCompare(idB)).map(([id]) => id);
}

// ── Groups ───────────────────────────────────────────────────────────────────
// All functions take the items of one drawing surface.

/** The ids of the item's group, or the id alone. */
function groupMembers(items: readonly GroupableItem[], id: Id): Id[] {
  const groupId = items.find((item) => item.id === id)?.groupId;
  if (!groupId) return [id];
  return items.filter((item) => item.groupId === groupId).map((item) => item.id);
}

export function isGrouped(items: readonly GroupableItem[], id: Id): boolean {
  return groupMembers(items, id).length > 1;
}

export function hasGroup(items: readonly GroupableItem[], ids: readonly Id[]): boolean {
  return ids.some((id) => isGrouped(items, id));
}

/** The ids, followed by what else belongs to their groups. */
export function growToGroups(items: readonly GroupableItem[], ids: readonly Id[]): Id[] {
  const groupOf = new Map(items.map((item) => [item.id, item.groupId]));
  const members = new Map<Id, Id[]>();
  for (const { id, groupId } of items) {
    if (groupId) members.set(groupId, [...(members.get(groupId) ?? []), id]);
  }
  const alongside = ids.flatMap((id) => members.get(groupOf.get(id) ?? "") ?? []);
  return [...new Set([...ids, ...alongside])];
}

/** The selection after a toggling click on an item: its group comes and goes as a whole. */
export function toggleInGroups(
  items: readonly GroupableItem[],
  selection: readonly Id[],
  id: Id,
): Id[] {
  const members = groupMembers(items, id);
  if (selection.includes(id)) return selection.filter((selected) => !members.includes(selected));
  return growToGroups(items, [...selection, ...members]);
}

/** At least two items that are not one group already. */
export function canGroup(items: readonly GroupableItem[], ids: readonly Id[]): boolean {
  const grown = new Set(growToGroups(items, ids));
  const members = items.filter(({ id }) => grown.has(id));
  const groupId = members[0]?.groupId;
  const isOneGroup = Boolean(groupId) && members.every((item) => item.groupId === groupId);
  return members.length > 1 && !isOneGroup;
}

/** Joins the items and all their groups into one new group; gives its ids, or null. */
export function groupItems(
  items: readonly GroupableItem[],
  ids: readonly Id[],
  groupId: Id,
): Id[] | null {
  if (!canGroup(items, ids)) return null;
  const grown = new Set(growToGroups(items, ids));
  const members = items.filter(({ id }) => grown.has(id));
  for (const item of members) item.groupId = groupId;
  return members.map(({ id }) => id);
}

/** Dissolves every group that one of the ids belongs to; gives the ids of their members. */
export function ungroupItems(items: readonly GroupableItem[], ids: readonly Id[]): Id[] {
  const grown = new Set(growToGroups(items, ids));
  const members = items.filter(({ id, groupId }) => groupId && grown.has(id));
  for (const item of members) delete item.groupId;
  return members.map(({ id }) => id);
}

/** Gives pasted copies groups of their own; a single member of a group comes out ungrouped. */
export function renewGroupIds(items: readonly GroupableItem[], newId: () => Id): void {
  for (const groupId of new Set(items.map((item) => item.groupId))) {
    if (!groupId) continue;
    const members = items.filter((item) => item.groupId === groupId);
    if (members.length === 1) delete members[0]?.groupId;
    else {
      const renewed = newId();
      for (const item of members) item.groupId = renewed;
    }
  }
}
