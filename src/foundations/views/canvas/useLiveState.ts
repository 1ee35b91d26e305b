import { type RefObject, useCallback, useRef, useState } from "react";

/**
 * State whose latest value event handlers can read at once. Several events can arrive between
 * two drawings, and each one must go on from where the last one left off.
 */
export function useLiveState<T>(
  initial: T,
): [value: T, set: (next: T | ((now: T) => T)) => void, latest: RefObject<T>] {
  const [value, draw] = useState(initial);
  const latest = useRef(value);
  const set = useCallback((next: T | ((now: T) => T)) => {
    latest.current = next instanceof Function ? next(latest.current) : next;
    draw(latest.current);
  }, []);
  return [value, set, latest];
}
