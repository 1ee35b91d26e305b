/**
 * What is made of each item of a list, such as the runs of each route. While the item at a place
 * stays the same, so does what was made of it: a drag changes a few wires out of hundreds.
 *
 * Only the latest list is kept. Maps by item would grow with every step, and looking things up in
 * them takes longer than making most of them.
 */
export function keepByPlace<Item, Made>(
  make: (item: Item, place: number) => Made,
  isSame: (a: Item, b: Item) => boolean = Object.is,
): (items: readonly Item[]) => readonly Made[] {
  let latestItems: readonly Item[] = [];
  let latestMade: readonly Made[] = [];
  return (items) => {
    const made = items.map((item, place) => {
      const isKept = place < latestItems.length && isSame(latestItems[place] as Item, item);
      return isKept ? (latestMade[place] as Made) : make(item, place);
    });
    latestItems = items;
    latestMade = made;
    return made;
  };
}

/** The items in which two lists differ, place by place. */
export function differences<Item>(
  before: readonly Item[],
  after: readonly Item[],
): { gone: Item[]; come: Item[] } {
  return {
    gone: before.filter((item, place) => item !== after[place]),
    come: after.filter((item, place) => item !== before[place]),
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
