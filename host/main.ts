import { fileURLToPath } from "node:url";
import { createChromiumShell } from "./desktop/chromium/chromiumShell";
import { startHost } from "./lifecycle/startHost";

/** From package.json, put in by the build */
declare const __LUMORA_VERSION__: string;

const clientFolder = fileURLToPath(new URL("../client", import.meta.url));

const shell = createChromiumShell({
  clientFolder,
  pageScripts: fileURLToPath(new URL("./pages", import.meta.url)),
  version: __LUMORA_VERSION__,
  packaged: false,
  argv: process.argv.slice(2),
});

await startHost(shell, {
  clientFolder,
  developmentServer: process.env.LUMORA_MODE === "development" ? "http://127.0.0.1:5273" : null,
});
