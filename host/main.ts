import { fileURLToPath } from "node:url";
import { createChromiumShell } from "./desktop/chromium/chromiumShell";
import { type HostOptions, startHost } from "./lifecycle/startHost";

/** From package.json, put in by the build */
declare const __LUMORA_VERSION__: string;

const version = __LUMORA_VERSION__;
const clientFolder = fileURLToPath(new URL("../client", import.meta.url));
const options: HostOptions = {
  clientFolder,
  developmentServer: process.env.LUMORA_MODE === "development" ? "http://127.0.0.1:5273" : null,
};

if (process.versions.electron) {
  const { createElectronShell } = await import("./desktop/electron/electronShell");
  const { loadElectronUpdater } = await import("./desktop/electron/electronUpdater");
  const pageScripts = fileURLToPath(new URL("./preload", import.meta.url));
  const shell = createElectronShell({ clientFolder, pageScripts, version });
  // Not awaited: Electron becomes ready only when this module has run to its end.
  void startHost(shell, { ...options, loadUpdateClient: loadElectronUpdater });
} else {
  const shell = createChromiumShell({
    clientFolder,
    pageScripts: fileURLToPath(new URL("./pages", import.meta.url)),
    version,
    packaged: false,
    argv: process.argv.slice(2),
  });
  await startHost(shell, options);
}
