/**
 * Runs the program as `npm start` does, says "painted" once its first screen is, and ends. With
 * `BENCH_UNTIL=ready` it waits until the program behind that screen has loaded.
 */
await import("../start.mjs");
const { shell } = await import("../../build/host/main.js");
const [window] = shell.windows.all();
const isThere =
  process.env.BENCH_UNTIL === "ready"
    ? "window.__ondrelIsDirty"
    : 'document.querySelector("#homeEmpty")';
await window.page.evaluate(`new Promise((painted) => {
  const look = () => requestAnimationFrame(${isThere} ? painted : look);
  look();
})`);
process.stdout.write("painted\n");
