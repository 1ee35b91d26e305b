/** Frames stop while the window is covered or minimised; what waits for them goes on. */
const LONGEST_FRAME_MS = 250;

/** What changed before is painted after the second one. */
export async function nextFrames(count: number): Promise<void> {
  for (let frame = 0; frame < count; frame += 1) {
    await new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, LONGEST_FRAME_MS);
      requestAnimationFrame(() => {
        clearTimeout(timer);
        resolve();
      });
    });
  }
}
