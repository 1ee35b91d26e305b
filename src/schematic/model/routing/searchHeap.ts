/**
 * The open ends of a search, cheapest first. Of equal ones the older leaves first: that decides
 * which of several equally good routes a wire takes.
 */
export class SearchHeap {
  /** Entries in the order of their arrival. */
  private priorities = new Float64Array(256);
  private costs = new Float64Array(256);
  private states = new Int32Array(256);
  private entryCount = 0;
  /** Numbers of entries; each stands before those at twice its place and one further. */
  private heap = new Int32Array(256);
  private size = 0;

  clear(): void {
    this.entryCount = 0;
    this.size = 0;
  }

  push(state: number, cost: number, priority: number): void {
    if (this.entryCount === this.states.length) this.grow();
    const entry = this.entryCount++;
    this.priorities[entry] = priority;
    this.costs[entry] = cost;
    this.states[entry] = state;

    const { heap, priorities } = this;
    let place = this.size++;
    while (place > 0) {
      const parent = (place - 1) >> 1;
      const above = heap[parent] as number;
      // The new entry is the youngest, so it passes only dearer ones.
      if ((priorities[above] as number) <= priority) break;
      heap[place] = above;
      place = parent;
    }
    heap[place] = entry;
  }

  /** The number of the cheapest entry, for the look-ups below; -1 when none is left. */
  pop(): number {
    if (this.size === 0) return -1;
    const { heap } = this;
    const top = heap[0] as number;
    const last = heap[--this.size] as number;
    if (this.size > 0) this.sink(last);
    return top;
  }

  priorityOf(entry: number): number {
    return this.priorities[entry] as number;
  }

  costOf(entry: number): number {
    return this.costs[entry] as number;
  }

  stateOf(entry: number): number {
    return this.states[entry] as number;
  }

  private sink(entry: number): void {
    const { heap, size } = this;
    let place = 0;
    for (let child = 1; child < size; child = 2 * place + 1) {
      if (child + 1 < size && this.isBefore(heap[child + 1] as number, heap[child] as number)) {
        child++;
      }
      const below = heap[child] as number;
      if (this.isBefore(entry, below)) break;
      heap[place] = below;
      place = child;
    }
    heap[place] = entry;
  }

  private isBefore(a: number, b: number): boolean {
    const difference = (this.priorities[a] as number) - (this.priorities[b] as number);
    return difference === 0 ? a < b : difference < 0;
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
