import { mkdirSync, writeFileSync } from "node:fs";
import { join } from "node:path";
import type { DevtoolsPipe } from "./devtoolsPipe";

/** The steps that the browser's own keys take. */
const STEPS = [0.5, 0.67, 0.75, 0.8, 0.9, 1, 1.1, 1.25, 1.5, 1.75, 2, 2.5, 3];

/**
 * Scales a window's whole page, as the browser's own keys do. Only an extension may do that, so an
 * empty one is lent to the browser for the moment; it leaves no trace in the profile.
 */
export async function changePageZoom(
  pipe: DevtoolsPipe,
  place: { windowId: number; folder: string },
  step: -1 | 0 | 1,
): Promise<void> {
  const path = writeExtension(place.folder);
  const { browser } = pipe;
  const { id } = await browser.send<{ id: string }>("Extensions.loadUnpacked", { path });
  try {
    const { targetId } = await browser.send<{ targetId: string }>("Target.createTarget", {
      url: `chrome-extension://${id}/page.html`,
      hidden: true,
    });
    const { sessionId } = await browser.send<{ sessionId: string }>("Target.attachToTarget", {
      targetId,
      flatten: true,
    });
    const session = pipe.session(sessionId);
    session.send("Runtime.runIfWaitingForDebugger").catch(() => {});
    await session.send("Runtime.evaluate", {
      expression: `(${zoomWindow})(${place.windowId}, ${step}, ${JSON.stringify(STEPS)})`,
      awaitPromise: true,
    });
    await browser.send("Target.closeTarget", { targetId });
  } finally {
    await browser.send("Extensions.uninstall", { id });
  }
}

/** Runs in the extension's page. */
const zoomWindow = `async (windowId, step, steps) => {
  while (!globalThis.chrome?.tabs) await new Promise((resolve) => setTimeout(resolve, 5));
  const [tab] = await chrome.tabs.query({ windowId });
  const now = await chrome.tabs.getZoom(tab.id);
  const next =
    step > 0 ? steps.find((zoom) => zoom > now + 0.01)
    : step < 0 ? steps.findLast((zoom) => zoom < now - 0.01)
    : 1;
  if (next) await chrome.tabs.setZoom(tab.id, next);
}`;

function writeExtension(folder: string): string {
  const path = join(folder, "Zoom");
  mkdirSync(path, { recursive: true });
  const manifest = { manifest_version: 3, name: "Lumora page size", version: "1" };
  writeFileSync(join(path, "manifest.json"), JSON.stringify(manifest));
  writeFileSync(join(path, "page.html"), "<!doctype html>");
  return path;
}
