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
