import { type ReactNode, type ReactPortal, useRef } from "react";
import { createPortal } from "react-dom";

/** Draws content above all panels, so that a dialog opened inside a scrolling panel is not cut. */
export function renderInPageBody(content: ReactNode): ReactNode | ReactPortal {
  if (typeof document === "undefined" || !document.body) return content;
  return createPortal(content, document.body);
}

/**
 * The value that this call site kept last, as long as the new one holds the same: an equal copy
 * from the store does not rebuild what is derived from it.
 */
export function useStableValue<T>(value: T): T {
  const kept = useRef(value);
  if (!deepEqual(kept.current, value)) kept.current = value;
  return kept.current;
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

export interface FrameThrottle<T> {
  move: (value: T) => void;
  /** Ends the drag: its last value is committed, even when its preview never ran. */
  release: () => void;
  cancel: () => void;
}

/** Keeps a drag smooth: previews at most once per display frame, commits once at its end. */
export function createFrameThrottle<T, Frame = number>({
  schedule,
  cancelFrame,
  onPreview,
  onCommit,
}: {
  schedule: (run: () => void) => Frame;
  cancelFrame: (frame: Frame) => void;
  onPreview: (value: T) => void;
  onCommit: (value: T) => void;
}): FrameThrottle<T> {
  let latest: { value: T } | null = null;
  let pending: { frame: Frame | null } | null = null;

  function drop(): void {
    latest = null;
    if (pending && pending.frame !== null) cancelFrame(pending.frame);
    pending = null;
  }

  return {
    move(value) {
      latest = { value };
      if (pending) return;
      const request: { frame: Frame | null } = { frame: null };
      pending = request;
      const frame = schedule(() => {
        pending = null;
        if (latest) onPreview(latest.value);
      });
      // A scheduler may run the callback at once; then nothing is left to cancel.
      request.frame = frame;
    },
    release() {
      if (!latest) return;
      const { value } = latest;
      drop();
      onCommit(value);
    },
    cancel: drop,
  };
}
