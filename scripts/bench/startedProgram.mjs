/** Runs the program as `npm start` does, says "painted" once its first screen is, and ends. */
await import("../start.mjs");
const { shell } = await import("../../build/host/main.js");
const [window] = shell.windows.all();
await window.page.evaluate(`new Promise((painted) => {
  const look = () => requestAnimationFrame(document.querySelector("#homeEmpty") ? painted : look);
  look();
})`);
process.stdout.write("painted\n");
