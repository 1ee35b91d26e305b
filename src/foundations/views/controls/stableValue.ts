import { useRef } from "react";
import { isSameTree } from "../../model/editing/recordCopies";

/**
 * The value that this call site kept last, as long as the new one holds the same: a value that is
 * computed anew on every drawing does not rebuild what is derived from it.
 */
export function useStableValue<T>(value: T): T {
  const kept = useRef(value);
  if (!isSameTree(kept.current, value)) kept.current = value;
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
    if (!kept.current || !isSameTree(kept.current.value, value)) kept.current = { value };
    return kept.current.value;
  };
}
