import { app } from "electron";
import type { DesktopLife } from "../desktopShell";

/** What the process still has to write gets this long before it ends. */
const EXIT_LIMIT_MS = 2000;

/** The program's life. Electron keeps the order of a quit by itself. */
export function electronLife(): DesktopLife {
  const exitWork: (() => Promise<void>)[] = [];
  let ending = false;
  // Every window has closed by now, so the process can end without asking again.
  app.on("will-quit", (event) => {
    event.preventDefault();
    if (ending) return;
    ending = true;
    const limit = new Promise((resolve) => setTimeout(resolve, EXIT_LIMIT_MS));
    const work = Promise.allSettled(exitWork.map((finish) => finish()));
    void Promise.race([work, limit]).then(() => app.exit());
  });
  return {
    argv: process.argv.slice(1),
    async takeSingleInstanceLock(data) {
      return app.requestSingleInstanceLock((data ?? {}) as Record<string, unknown>);
    },
    onSecondLaunch(handler) {
      app.on("second-instance", (_event, argv, workingFolder, data) => {
        // Too late for this copy, and the other one has given way to it: another must start.
        if (ending) app.relaunch({ args: argv.slice(1) });
        else handler({ argv, workingFolder, data });
      });
    },
    onOpenFile(handler) {
      app.on("open-file", (event, path) => {
        event.preventDefault();
        handler(path);
      });
    },
    onReopen: (handler) => void app.on("activate", () => handler()),

    whenReady: () => app.whenReady(),
    isReady: () => app.isReady(),

    quit: () => app.quit(),
    onBeforeQuit: (handler) => void app.on("before-quit", () => handler()),
    onLastWindowClosed: (handler) => void app.on("window-all-closed", () => handler()),
    onExit: (finish) => void exitWork.push(finish),
  };
}
