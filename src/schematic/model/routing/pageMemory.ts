/**
 * What is made of each item of a list, such as the runs of each route. While an item stays the same,
 * so does what was made of it: a drag changes a few wires out of hundreds, and a deletion only moves
 * the others up in the list. `idOf` tells which item is which; without it each is its own id.
 *
 * Only the latest list is kept. Maps by item would grow with every step, and looking things up in
 * them takes longer than making most of them.
 */
export function keepPerItem<Item, Made>(
  make: (item: Item) => Made,
  idOf: (item: Item) => unknown = (item) => item,
  isSame: (a: Item, b: Item) => boolean = Object.is,
): (items: readonly Item[]) => readonly Made[] {
  let latest: readonly { id: unknown; item: Item; made: Made }[] = [];
  return (items) => {
    const before = latest;
    /** From the first place on at which the lists differ. */
    let rest: Map<unknown, (typeof before)[number]> | undefined;
    latest = items.map((item, place) => {
      const id = idOf(item);
      if (!rest && before[place]?.id !== id) {
        const others = before.slice(place).reverse();
        rest = new Map(others.map((each) => [each.id, each]));
      }
      const known = rest ? rest.get(id) : before[place];
      // In a damaged file several wires may have one id: only the first of them is found again.
      rest?.delete(id);
      return known && isSame(known.item, item) ? known : { id, item, made: make(item) };
    });
    return latest.map(({ made }) => made);
  };
}

/** The items that only one of two lists holds. */
export function differences<Item>(
  before: readonly Item[],
  after: readonly Item[],
): { gone: Item[]; come: Item[] } {
  // Most stand at the same place in both: only the others need a closer look.
  const left = new Set(before.filter((item, place) => item !== after[place]));
  const entered = new Set(after.filter((item, place) => item !== before[place]));
  return {
    gone: [...left].filter((item) => !entered.has(item)),
    come: [...entered].filter((item) => !left.has(item)),
  };
}

// ── Several pages ────────────────────────────────────────────────────────────

/**
 * What was last made of one page. Panes and sheets show several pages in turn: with one memory for
 * all, each would be drawn from the start after every edit.
 */
export class PageMemory {
  private readonly parts = new Map<() => unknown, unknown>();

  /** The part that `begin` has begun, with what it holds by now */
  part<Part>(begin: () => Part): Part {
    if (!this.parts.has(begin)) this.parts.set(begin, begin());
    return this.parts.get(begin) as Part;
  }
}

const MOST_PAGES = 12;
const memories = new Map<string, PageMemory>();

/** Those of the pages that were shown last are kept. */
export function memoryOfPage(shownAs: string): PageMemory {
  const memory = memories.get(shownAs) ?? new PageMemory();
  memories.delete(shownAs);
  memories.set(shownAs, memory);
  const [oldest] = memories.keys();
  if (oldest !== undefined && memories.size > MOST_PAGES) memories.delete(oldest);
  return memory;
}
