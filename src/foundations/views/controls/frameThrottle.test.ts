/*
 * Drives createFrameThrottle with a hand-run list of frames in place of a display, and records
 * previews and commits in order.
 */
import { expect, test } from "vitest";
import { createFrameThrottle } from "./frameThrottle";

test("a drag previews once per frame and always commits its last value, once", () => {
  const frames: (() => void)[] = [];
  const seen: string[] = [];
  const drag = createFrameThrottle<number>({
    schedule: (run) => frames.push(run),
    // push returns the new length, so frame 2 sits at index 1; a no-op replaces it there and later
    // positions stay valid.
    cancelFrame: (frame) => frames.splice(frame - 1, 1, () => {}),
    onPreview: (value) => seen.push(`preview ${value}`),
    onCommit: (value) => seen.push(`commit ${value}`),
  });
  drag.move(1);
  drag.move(2);
  for (const run of frames) run();
  drag.move(3);
  drag.release();
  drag.release();
  for (const run of frames.slice(1)) run();
  expect(seen).toEqual(["preview 2", "commit 3"]);
});
