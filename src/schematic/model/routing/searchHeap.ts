/**
 * The open ends of a search, cheapest first. Of equal ones the older leaves first: that decides
 * which of several equally good routes a wire takes.
 */
export class SearchHeap {
  /** Entries in the order of their arrival. */
  private costs = new Float64Array(256);
  private states = new Int32Array(256);
  private entryCount = 0;
  /**
   * Numbers of entries with their priorities beside them, which is quicker than to look these up.
   * Each stands before the four that begin at four times its place and one further.
   */
  private heap = new Int32Array(256);
  private priorities = new Float64Array(256);
  private size = 0;

  clear(): void {
    this.entryCount = 0;
    this.size = 0;
  }

  push(state: number, cost: number, priority: number): void {
    if (this.entryCount === this.states.length) this.grow();
    const entry = this.entryCount++;
    this.costs[entry] = cost;
    this.states[entry] = state;

    const { heap, priorities } = this;
    let place = this.size++;
    while (place > 0) {
      const parent = (place - 1) >> 2;
      const above = priorities[parent] as number;
      // The new entry is the youngest, so it passes only dearer ones.
      if (above <= priority) break;
      heap[place] = heap[parent] as number;
      priorities[place] = above;
      place = parent;
    }
    heap[place] = entry;
    priorities[place] = priority;
  }

  /** What the cheapest entry would cost at least. */
  get leastPriority(): number {
    return this.priorities[0] as number;
  }

  /** The number of the cheapest entry, for the look-ups below; -1 when none is left. */
  pop(): number {
    if (this.size === 0) return -1;
    const top = this.heap[0] as number;
    this.size--;
    if (this.size > 0) this.sinkLast();
    return top;
  }

  costOf(entry: number): number {
    return this.costs[entry] as number;
  }

  stateOf(entry: number): number {
    return this.states[entry] as number;
  }

  /** Puts the last entry in the place of the first. */
  private sinkLast(): void {
    const { heap, priorities, size } = this;
    const entry = heap[size] as number;
    const priority = priorities[size] as number;
    let place = 0;
    for (let child = 1; child < size; child = 4 * place + 1) {
      const end = Math.min(child + 4, size);
      let first = child;
      let least = priorities[child] as number;
      for (let other = child + 1; other < end; other++) {
        const its = priorities[other] as number;
        if (its < least || (its === least && (heap[other] as number) < (heap[first] as number))) {
          first = other;
          least = its;
        }
      }
      if (priority < least || (priority === least && entry < (heap[first] as number))) break;
      heap[place] = heap[first] as number;
      priorities[place] = least;
      place = first;
    }
    heap[place] = entry;
    priorities[place] = priority;
  }

  private grow(): void {
    this.priorities = extended(this.priorities, new Float64Array(2 * this.entryCount));
    this.costs = extended(this.costs, new Float64Array(2 * this.entryCount));
    this.states = extended(this.states, new Int32Array(2 * this.entryCount));
    this.heap = extended(this.heap, new Int32Array(2 * this.entryCount));
  }
}

function extended<List extends Float64Array | Int32Array>(list: List, longer: List): List {
  longer.set(list);
  return longer;
}
