interface FrameThrottle<T> {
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
