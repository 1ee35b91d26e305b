// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from "vitest";
import { createPageViewCache, pageViewCache } from "./pageViewCache";

/**
 * The key is one page's name in the cache. The tests compare cameras by value, since `remember`
 * and the storage hand back copies.
 */
const camera = { zoom: 2, pan: { x: 10, y: 20 } };
const cameras = { "0:plan:plandoc-1": camera };

beforeEach(() => localStorage.clear());

test("a project that follows within the delay takes the place of the last one", async () => {
  vi.useFakeTimers();
  const write = vi.fn(async () => {});
  const cache = createPageViewCache({ read: async () => ({}), write, writeNow: () => {} });
  cache.remember("A.lumo", cameras);
  // 200 ms is short of the 250 ms delay, so the second `remember` replaces the pending entry and
  // restarts the timer.
  vi.advanceTimersByTime(200);
  cache.remember("B.lumo", cameras);
  await vi.advanceTimersByTimeAsync(1000);
  vi.useRealTimers();
  expect(write.mock.calls).toEqual([["B.lumo", cameras]]);
});

test("a browser remembers the 80 projects written last", async () => {
  // Counts from 0 to 80, which makes 81 projects: one over the limit, so the oldest, `0.lumo`,
  // drops out.
  for (let i = 0; i <= 80; i++) {
    pageViewCache.remember(`${i}.lumo`, cameras);
    // Without a flush in each round, the next `remember` would replace the pending project and
    // only the last would be stored.
    await pageViewCache.flush();
  }
  expect(await pageViewCache.read("0.lumo")).toEqual({});
  expect(await pageViewCache.read("1.lumo")).toEqual(cameras);
});

test("damaged storage opens the project without cameras, and heals at the next write", async () => {
  localStorage.setItem("lumora.page-views.v1", "{");
  expect(await pageViewCache.read("Hall.lumo")).toEqual({});
  pageViewCache.remember("Hall.lumo", cameras);
  pageViewCache.flushNow();
  expect(await pageViewCache.read("Hall.lumo")).toEqual(cameras);
});
