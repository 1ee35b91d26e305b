/**
 * In the order of their positions; those at the same one stay in their order. Jacks and devices
 * stand in line, so few positions differ: to sort only these is several times as fast.
 */
export function sortedByPosition<Item>(
  items: readonly Item[],
  positionOf: (item: Item) => number,
): Item[] {
  const byPosition = new Map<number, Item[]>();
  for (const item of items) {
    const position = positionOf(item);
    const inLine = byPosition.get(position);
    if (inLine) inLine.push(item);
    else byPosition.set(position, [item]);
  }
  const sorted: Item[] = [];
  for (const position of Float64Array.from([...byPosition.keys()]).sort()) {
    for (const item of byPosition.get(position) ?? []) sorted.push(item);
  }
  return sorted;
}

/** Items that no longer belong to a list, and those that are new in it. */
export interface ListChange<Item> {
  gone: ReadonlySet<Item>;
  come: readonly Item[];
}

/** A sorted list after a change of some of its items. */
export function sortedAnew<Item>(
  sorted: readonly Item[],
  { gone, come }: ListChange<Item>,
  compare: (a: Item, b: Item) => number,
): readonly Item[] {
  if (gone.size === 0 && come.length === 0) return sorted;
  const added = come.toSorted(compare);
  const items: Item[] = [];
  let next = 0;
  for (const item of sorted) {
    if (gone.has(item)) continue;
    while (next < added.length && compare(added[next] as Item, item) < 0) {
      items.push(added[next++] as Item);
    }
    items.push(item);
  }
  while (next < added.length) items.push(added[next++] as Item);
  return items;
}

export function compareAcross(a: { x: number }, b: { x: number }): number {
  return a.x - b.x;
}

/** The place of the first item of a sorted list that does not stand before `x`. */
export function firstFrom(sorted: readonly { x: number }[], x: number): number {
  let low = 0;
  let high = sorted.length;
  while (low < high) {
    const middle = (low + high) >> 1;
    if ((sorted[middle] as { x: number }).x < x) low = middle + 1;
    else high = middle;
  }
  return low;
}
