/**
 * Runs the program as `npm start` does, says when its first screen was painted, and ends. With
 * `BENCH_UNTIL=ready` it says when the program behind that screen had loaded.
 */
await import("../start.mjs");
const { shell } = await import("../../build/host/main.js");
const [window] = shell.windows.all();
// The browser's own note of the first paint: an answer would wait for the program that loads behind.
const moment =
  process.env.BENCH_UNTIL === "ready"
    ? "window.__ondrelIsDirty && performance.now()"
    : 'performance.getEntriesByName("first-contentful-paint")[0]?.startTime';
const painted = await window.page.evaluate(`new Promise((tell) => {
  const look = () => {
    const moment = ${moment};
    if (moment) tell(performance.timeOrigin + moment);
    else requestAnimationFrame(look);
  };
  look();
})`);
process.stdout.write(`painted ${painted}\n`);
