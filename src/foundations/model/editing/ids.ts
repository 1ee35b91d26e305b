import type { Id } from "../scene";

/**
 * Ids are opaque: nothing reads them apart. The time keeps ids of different sessions apart, the
 * running number those made within one millisecond.
 */
const lastNumbers = { shared: 0, viewport: 0, group: 0 };

function stampedId(prefix: string, counter: keyof typeof lastNumbers): Id {
  lastNumbers[counter] += 1;
  return `${prefix}-${Date.now().toString(36)}-${lastNumbers[counter]}`;
}

/** A new id such as "link-mf2x8k1a-42". All prefixes share one running number. */
export function makeId(prefix: string): Id {
  return stampedId(prefix, "shared");
}

export function makeViewportId(): Id {
  return stampedId("viewport", "viewport");
}

export function newGroupId(): Id {
  return stampedId("group", "group");
}

let lastListTime = 0;

/**
 * Id of a record that is numbered by its list: versions, schematic pages, plans, wall elevations and
 * wall tags. `count` is the number of records that stand in the list before the new one. It comes
 * again after a deletion, so no two of these ids have the same time.
 */
export function makeListId(prefix: string, count: number): Id {
  lastListTime = Math.max(Date.now(), lastListTime + 1);
  return `${prefix}-${lastListTime.toString(36)}-${count}`;
}

/** An id that tells what it is for: "hall", or the first free one of "hall-2", "hall-3" and so on. */
export function firstFreeId(name: string, isTaken: (id: Id) => boolean): Id {
  let id = name;
  for (let number = 2; isTaken(id); number++) id = `${name}-${number}`;
  return id;
}

/** A library file has room for 80 letters. */
const longestRepeatedId = 70;

/**
 * The records under ids that no two of them share: those that repeat one get a number. The same list
 * when there were none.
 */
export function withUniqueIds<T extends { id: Id }>(records: T[]): T[] {
  const taken = new Set(records.map(({ id }) => id));
  if (taken.size === records.length) return records;
  const seen = new Set<Id>();
  return records.map((record) => {
    const isFirst = !seen.has(record.id);
    seen.add(record.id);
    if (isFirst) return record;
    const id = firstFreeId(record.id.slice(0, longestRepeatedId), (other) => taken.has(other));
    taken.add(id);
    return { ...record, id };
  });
}

/** As `firstFreeId`, for a name that users read: "Lectern", or "Lectern 2". */
export function firstFreeName(name: string, isTaken: (name: string) => boolean): string {
  let free = name;
  for (let number = 2; isTaken(free); number++) free = `${name} ${number}`;
  return free;
}

/** The name of a new drawing: "Plan 3" after two others. */
export function nextDrawingName(noun: string, drawings: readonly { name?: string }[] = []): string {
  return nextNumberedName(
    `${noun} `,
    drawings.map(({ name }) => name),
  );
}

/** One more than there are, past those that are taken: one in between may have been deleted. */
export function nextNumberedName(start: string, names: readonly (string | undefined)[]): string {
  const taken = new Set(names.map((name) => name?.trim()));
  let number = names.length + 1;
  while (taken.has(`${start}${number}`)) number += 1;
  return `${start}${number}`;
}
