/** `npm start`: runs Lumora, after the set-up that is missing. A project path may follow. */
import { join } from "node:path";
import { pathToFileURL } from "node:url";
import { ensureBuild, ensureChromium, ensurePackages, ensureSchemaChecks, root } from "./setUp.mjs";

ensurePackages();
ensureSchemaChecks();
await ensureBuild();

const hasDisplay =
  process.platform !== "linux" ||
  Boolean(process.env.DISPLAY || process.env.WAYLAND_DISPLAY || process.env.LUMORA_HEADLESS);

if (hasDisplay) {
  process.env.LUMORA_CHROMIUM = ensureChromium();
  // npm changes to the project's folder; paths on the command line belong to the caller's.
  if (process.env.INIT_CWD) process.chdir(process.env.INIT_CWD);
  await import(pathToFileURL(join(root, "build/host/main.js")).href);
} else {
  const { serveClient } = await import("./serveClient.mjs");
  const address = await serveClient(join(root, "build/client"));
  process.stdout.write(`No display here. Lumora runs as a web page: ${address}\n`);
}
