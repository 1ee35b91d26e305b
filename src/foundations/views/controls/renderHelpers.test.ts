/*
 * Checks deepEqual on a table of pairs, then runs createFrameThrottle through a whole drag with an
 * array of callbacks standing in for display frames.
 */
import { expect, test } from "vitest";
import { createFrameThrottle, deepEqual } from "./renderHelpers";

// Both { a: undefined } and { b: undefined } have one key and read as undefined under the other's
// key, so only an own-key check tells them apart.
test.each([
  [Number.NaN, Number.NaN, true],
  [[], {}, false],
  [{ a: 1, b: [2] }, { b: [2], a: 1 }, true],
  [{ a: undefined }, { b: undefined }, false],
  [[1, 2], [1], false],
  [null, {}, false],
  [new Set(["a", "b"]), new Set(["b", "a"]), true],
  [new Set(["a"]), new Set(["b"]), false],
  [new Set(), {}, false],
])("deepEqual of %j and %j", (a, b, equal) => {
  expect(deepEqual(a, b)).toBe(equal);
});

test("a drag previews once per frame and always commits its last value, once", () => {
  const frames: (() => void)[] = [];
  const seen: string[] = [];
  const drag = createFrameThrottle<number>({
    schedule: (run) => frames.push(run),
    cancelFrame: (frame) => frames.splice(frame - 1, 1, () => {}),
    onPreview: (value) => seen.push(`preview ${value}`),
    onCommit: (value) => seen.push(`commit ${value}`),
  });
  drag.move(1);
  drag.move(2);
  for (const run of frames) run();
  // The first frame has run, so this asks for a second, which release cancels before committing 3.
  drag.move(3);
  drag.release();
  drag.release();
  for (const run of frames.slice(1)) run();
  expect(seen).toEqual(["preview 2", "commit 3"]);
});
