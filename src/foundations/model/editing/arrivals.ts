import type { Id } from "../scene";
import { firstFreeId } from "./ids";

/**
 * What travels from one project or library to another carries what its ids mean. Where it arrives,
 * the same thing is recognised, under whatever id; and where an equal id means something else, the
 * newcomer gets an id of its own. So nothing changes its meaning on the way, nor what is there.
 */
interface Place<T> {
  /** What has the very id there, if it is the same thing */
  sameUnderId(item: T): Id | undefined;
  /** The same thing, under any id */
  sameElsewhere(item: T): Id | undefined;
  isTaken(id: Id): boolean;
}

/** The id that an item has from now on, and whether it was there before. */
export function arrivalId<T extends { id: Id }>(
  item: T,
  { sameUnderId, sameElsewhere, isTaken }: Place<T>,
): { id: Id; isKnown: boolean } {
  const known = sameUnderId(item) ?? sameElsewhere(item);
  return known === undefined
    ? { id: firstFreeId(item.id, isTaken), isKnown: false }
    : { id: known, isKnown: true };
}

interface Arrival<T> {
  /** From the id that each item had to the one that it has here */
  ids: ReadonlyMap<Id, Id>;
  /** What was not there yet, with its new ids */
  added: T[];
}

/** Settles a whole list. `isSame` compares what arrives with what is there. */
export function settleArrivals<T extends { id: Id }>(
  arriving: readonly T[],
  present: readonly T[],
  isSame: (item: T, other: T) => boolean,
): Arrival<T> {
  const there = [...present];
  const ids = new Map<Id, Id>();
  const added: T[] = [];
  for (const item of arriving) {
    const { id, isKnown } = arrivalId(item, {
      sameUnderId: () => there.find((other) => other.id === item.id && isSame(item, other))?.id,
      sameElsewhere: () => there.find((other) => isSame(item, other))?.id,
      isTaken: (taken) => there.some((other) => other.id === taken),
    });
    ids.set(item.id, id);
    if (isKnown) continue;
    const newcomer = { ...item, id };
    there.push(newcomer);
    added.push(newcomer);
  }
  return { ids, added };
}
