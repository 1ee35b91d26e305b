/*
 * Picks the desktop by the runtime it finds itself in, starts the host on it and exports the
 * resulting shell. The options are shared, and Electron adds its update client to them. The
 * constants stand above the top-level await because startOnDesktop reads them during that call.
 */
import { fileURLToPath } from "node:url";
import { createChromiumShell } from "./desktop/chromium/chromiumShell";
import type { DesktopShell } from "./desktop/desktopShell";
import { type HostOptions, startHost } from "./lifecycle/startHost";

/** From package.json, put in by the build */
declare const __LUMORA_VERSION__: string;

const version = __LUMORA_VERSION__;
const clientFolder = fileURLToPath(new URL("../client", import.meta.url));
const options: HostOptions = {
  updateService: import.meta.env.VITE_UPDATE_SERVICE,
  clientFolder,
  developmentServer: process.env.LUMORA_MODE === "development" ? "http://127.0.0.1:5273" : null,
};

/** The desktop that this process runs on. */
export const shell: DesktopShell = await startOnDesktop();

async function startOnDesktop(): Promise<DesktopShell> {
  if (!process.versions.electron) {
    const chromium = createChromiumShell({
      clientFolder,
      pageScripts: fileURLToPath(new URL("./pages", import.meta.url)),
      version,
      packaged: false,
      argv: process.argv.slice(2),
    });
    // Here the start can be awaited, so importers get the shell after startHost has returned.
    await startHost(chromium, options);
    return chromium;
  }
  // Loaded on demand, so that a run outside Electron never touches these modules.
  const { createElectronShell } = await import("./desktop/electron/electronShell");
  const { loadElectronUpdater } = await import("./desktop/electron/electronUpdater");
  const pageScripts = fileURLToPath(new URL("./preload", import.meta.url));
  const electron = createElectronShell({ clientFolder, pageScripts, version });
  // Not awaited: Electron becomes ready only when this module has run to its end.
  void startHost(electron, { ...options, loadUpdateClient: loadElectronUpdater });
  return electron;
}
