import { readCameras } from "../../foundations/model/canvas/camera";
import type { PageCameras } from "../../foundations/model/files/bridgeContract";
import { recordOf } from "../../foundations/model/files/unknownValues";
import { desktopBridge } from "../../foundations/services/desktopBridge";
import { readStoredJson, writeStored } from "../../foundations/services/pageStorage";

interface PageViewBackend {
  read(projectPath: string): Promise<unknown>;
  write(projectPath: string, cameras: PageCameras): Promise<unknown>;
  /** For the page's last moments, which see no answer any more. */
  writeNow(projectPath: string, cameras: PageCameras): void;
}

const WRITE_DELAY_MS = 250;

/**
 * Remembers zoom and place of every page per project file. It never disturbs the work: whatever
 * fails here, pages open fitted to their panes.
 */
export function createPageViewCache(backend: PageViewBackend) {
  let pending: { path: string; cameras: PageCameras } | null = null;
  let timer: ReturnType<typeof setTimeout> | undefined;

  function remember(path: string | null, cameras: PageCameras): void {
    if (!path) return;
    pending = { path, cameras: { ...cameras } };
    clearTimeout(timer);
    timer = setTimeout(flush, WRITE_DELAY_MS);
  }

  function takePending() {
    clearTimeout(timer);
    const taken = pending;
    pending = null;
    return taken;
  }

  /** Ends when the last cameras are written, or could not be. */
  async function flush(): Promise<void> {
    const last = takePending();
    if (!last) return;
    try {
      await backend.write(last.path, readCameras(last.cameras));
    } catch {
      // See above.
    }
  }

  function flushNow(): void {
    const last = takePending();
    if (!last) return;
    try {
      backend.writeNow(last.path, readCameras(last.cameras));
    } catch {
      // See above.
    }
  }

  async function read(path: string | null): Promise<PageCameras> {
    if (!path) return {};
    try {
      return readCameras(await backend.read(path));
    } catch {
      return {};
    }
  }

  return { remember, flush, flushNow, read };
}

export const pageViewCache = createPageViewCache({
  async read(path) {
    const bridge = desktopBridge();
    return bridge ? bridge.readPageViews(path) : browserPageViews()[path];
  },
  async write(path, cameras) {
    const bridge = desktopBridge();
    if (bridge) await bridge.writePageViews(path, cameras);
    else writeBrowserPageViews(path, cameras);
  },
  writeNow(path, cameras) {
    const bridge = desktopBridge();
    if (bridge) bridge.writePageViewsNow(path, cameras);
    else writeBrowserPageViews(path, cameras);
  },
});

const STORAGE_KEY = "lumora.page-views.v1";
const MAX_STORED_PROJECTS = 80;

/** Oldest first; empty when nothing is stored or it is damaged. */
function browserPageViews(): Record<string, unknown> {
  return recordOf(recordOf(readStoredJson(STORAGE_KEY)).projects);
}

function writeBrowserPageViews(path: string, cameras: PageCameras): void {
  const others = Object.entries(browserPageViews()).filter(([project]) => project !== path);
  const projects = Object.fromEntries(
    [...others, [path, cameras] as const].slice(-MAX_STORED_PROJECTS),
  );
  writeStored(STORAGE_KEY, JSON.stringify({ version: 1, projects }));
}
