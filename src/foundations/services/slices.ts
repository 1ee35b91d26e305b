/** Short enough that a frame with its own work is still in time */
const SLICE_MS = 12;

/**
 * Makes a long text piece by piece, and lets the window draw and answer in between. The pieces come
 * back in some larger parts.
 */
export async function textInSlices(pieces: Iterable<string>): Promise<string[]> {
  const parts: string[] = [];
  let part = "";
  let end = performance.now() + SLICE_MS;
  for (const piece of pieces) {
    part += piece;
    if (performance.now() < end) continue;
    parts.push(part);
    part = "";
    await nextTask();
    end = performance.now() + SLICE_MS;
  }
  return [...parts, part];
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
