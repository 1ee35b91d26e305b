import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "electron";
import type { UpdateClient } from "../../updates/updateClient";

/**
 * The update client of the packaged programs. It expects the build to have named a feed, which this
 * program learns anew for every check: what such a build would have set up is made up for here.
 */
export async function loadElectronUpdater(): Promise<UpdateClient> {
  const { autoUpdater } = (await import("electron-updater")).default;
  const setFeedURL = autoUpdater.setFeedURL.bind(autoUpdater);
  autoUpdater.setFeedURL = (feed) => {
    // Without such a file the client finds no place for its downloads.
    const settings = join(app.getPath("userData"), "update-client.json");
    writeFileSync(settings, JSON.stringify({ updaterCacheDirName: "lumora-updater" }));
    autoUpdater.updateConfigPath = settings;
    // It does not take the headers from the feed, and the service answers nobody without them.
    autoUpdater.requestHeaders = typeof feed === "string" ? null : (feed.requestHeaders ?? null);
    setFeedURL(feed);
  };
  return autoUpdater;
}
