/** Short enough that a frame with its own work is still in time */
const SLICE_MS = 12;

/**
 * For work that would hold up the window: awaited after each small step, it lets the window draw and
 * answer whenever a slice is over.
 */
export function slices(): () => Promise<void> {
  let end = performance.now() + SLICE_MS;
  return async () => {
    if (performance.now() < end) return;
    await nextTask();
    end = performance.now() + SLICE_MS;
  };
}

/** Of the text that leaves in one part */
const PART_LETTERS = 500_000;

/** Makes a long text of its pieces, in slices. It comes in some larger parts. */
export async function textInSlices(pieces: Iterable<string>): Promise<string[]> {
  const parts: string[] = [];
  const sliceEnd = slices();
  let part: string[] = [];
  let letters = 0;
  for (const piece of pieces) {
    part.push(piece);
    letters += piece.length;
    if (letters >= PART_LETTERS) {
      parts.push(part.join(""));
      part = [];
      letters = 0;
    }
    await sliceEnd();
  }
  return [...parts, part.join("")];
}

/** Not by a timer: those wait at least four milliseconds, and much longer in a hidden window. */
function nextTask(): Promise<void> {
  return new Promise((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
}
