import { writeFileSync } from "node:fs";
import { join } from "node:path";
import { app } from "electron";
import type { UpdateClient } from "../../updates/updateClient";
import { isSafeDownloadAddress, type UpdateFeed } from "../../updates/updateService";

/**
 * The update client of the packaged programs. It expects the build to have named a feed, which this
 * program learns anew for every check: what such a build would have set up is made up for here.
 */
export async function loadElectronUpdater(): Promise<UpdateClient> {
  const { autoUpdater } = (await import("electron-updater")).default;
  const setFeedURL = autoUpdater.setFeedURL.bind(autoUpdater);
  const requester = (autoUpdater as unknown as { httpExecutor: Requester }).httpExecutor;
  const createRequest = requester.createRequest.bind(requester);
  autoUpdater.setFeedURL = (feed) => {
    // Without such a file the client finds no place for its downloads.
    const settings = join(app.getPath("userData"), "update-client.json");
    writeFileSync(settings, JSON.stringify({ updaterCacheDirName: "lumora-updater" }));
    autoUpdater.updateConfigPath = settings;
    // It does not take the headers from the feed, and the service answers nobody without them.
    autoUpdater.requestHeaders = typeof feed === "string" ? null : (feed.requestHeaders ?? null);
    requester.createRequest = (request, answer) =>
      createRequest(safeRequest(request, feed as UpdateFeed), answer);
    setFeedURL(feed);
  };
  return autoUpdater;
}

interface DownloadRequest {
  protocol: string;
  hostname: string;
  port?: string;
  headers?: Record<string, string>;
}

/** Inside the client: each step of a redirect is a request of its own. */
interface Requester {
  createRequest(request: DownloadRequest, answer: unknown): unknown;
}

/** By itself, the client would follow a feed to plain http, and take the credential anywhere. */
function safeRequest(request: DownloadRequest, feed: UpdateFeed): DownloadRequest {
  const { protocol, hostname, port, headers = {} } = request;
  const server = `${protocol}//${hostname}${port ? `:${port}` : ""}`;
  if (!isSafeDownloadAddress(server)) throw new Error("The feed led away from https.");
  if (new URL(server).origin === new URL(feed.url).origin) return request;
  const ofFeed = new Set(Object.keys(feed.requestHeaders ?? {}).map((name) => name.toLowerCase()));
  const others = Object.entries(headers).filter(([name]) => !ofFeed.has(name.toLowerCase()));
  return { ...request, headers: Object.fromEntries(others) };
}
