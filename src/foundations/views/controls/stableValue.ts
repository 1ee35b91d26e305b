import { useRef } from "react";

/**
 * The value that this call site kept last, as long as the new one holds the same: a value that is
 * computed anew on every drawing does not rebuild what is derived from it.
 */
export function useStableValue<T>(value: T): T {
  const kept = useRef(value);
  if (!deepEqual(kept.current, value)) kept.current = value;
  return kept.current;
}

/**
 * For selectors of a store that make a new record or list on every call: as long as it holds the
 * same, it stays the same one, and the component is not drawn again.
 */
export function useStableSelector<State, T>(select: (state: State) => T): (state: State) => T {
  const kept = useRef<{ value: T } | null>(null);
  return (state) => {
    const value = select(state);
    if (!kept.current || !deepEqual(kept.current.value, value)) kept.current = { value };
    return kept.current.value;
  };
}

/** Whether two plain values or sets hold the same; the order of keys and members does not matter. */
export function deepEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true;
  if (!isObject(a) || !isObject(b)) return Number.isNaN(a) && Number.isNaN(b);
  if (Array.isArray(a) || Array.isArray(b)) {
    if (!Array.isArray(a) || !Array.isArray(b) || a.length !== b.length) return false;
    return a.every((item, index) => deepEqual(item, b[index]));
  }
  if (a instanceof Set || b instanceof Set) return isSameSet(a, b);
  const keys = Object.keys(a);
  if (keys.length !== Object.keys(b).length) return false;
  return keys.every((key) => Object.hasOwn(b, key) && deepEqual(a[key], b[key]));
}

/** Sets have no keys: without a look at their members all would be equal. */
function isSameSet(a: unknown, b: unknown): boolean {
  if (!(a instanceof Set && b instanceof Set) || a.size !== b.size) return false;
  return [...a].every((member) => b.has(member));
}

function isObject(value: unknown): value is Record<string, unknown> {
  return typeof value === "object" && value !== null;
}
