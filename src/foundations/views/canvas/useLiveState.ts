import { type RefObject, useState, useSyncExternalStore } from "react";

/**
 * State whose latest value event handlers can read at once. Several events can arrive between
 * two drawings, and each one must go on from where the last one left off.
 *
 * React draws the states of pointer moves and wheel steps only after the next display frame, but
 * what comes from outside of it before that frame. So the value is kept outside.
 */
export function useLiveState<T>(
  initial: T,
): [value: T, set: (next: T | ((now: T) => T)) => void, latest: RefObject<T>] {
  const [live] = useState(() => liveValue(initial));
  const value = useSyncExternalStore(live.subscribe, live.read);
  return [value, live.set, live.latest];
}

function liveValue<T>(initial: T) {
  const latest: RefObject<T> = { current: initial };
  let draw = () => {};
  return {
    latest,
    read: () => latest.current,
    set(next: T | ((now: T) => T)) {
      latest.current = next instanceof Function ? next(latest.current) : next;
      draw();
    },
    subscribe(onChange: () => void) {
      draw = onChange;
      return () => {
        draw = () => {};
      };
    },
  };
}
