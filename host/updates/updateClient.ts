import type { DownloadProgress } from "./checkingPopup";
import type { UpdateFeed } from "./updateService";
import type { OfferedUpdate } from "./verifyDownload";

/**
 * What updating needs of an update client: it reads the description of the latest version in a
 * feed, downloads the version when asked, and starts its installer. The client of the packaged
 * program has this very shape; `feedClient.ts` holds a small one for copies without it.
 */
export interface UpdateClient {
  /** Switches of clients that do more than they are asked; others have no use for them. */
  autoDownload?: boolean;
  autoInstallOnAppQuit?: boolean;
  allowDowngrade?: boolean;
  allowPrerelease?: boolean;
  disableDifferentialDownload?: boolean;
  disableWebInstaller?: boolean;

  setFeedURL(feed: UpdateFeed): void;
  /** Fails when the check fails; what it finds arrives as an event. */
  checkForUpdates(): Promise<unknown>;
  /** A failure of the download also arrives as an error event. */
  downloadUpdate(): Promise<unknown>;
  /** Windows: whether to install without questions, and to start the new version afterwards */
  quitAndInstall(silent?: boolean, runAfter?: boolean): void;

  on(name: "error", listener: (error: Error) => void): unknown;
  on(name: "update-not-available", listener: () => void): unknown;
  on(name: "update-available", listener: (offer: OfferedUpdate) => void): unknown;
  on(name: "download-progress", listener: (progress: DownloadProgress) => void): unknown;
  /** The offer comes with its `downloadedFile`. */
  on(name: "update-downloaded", listener: (offer: OfferedUpdate) => void): unknown;
}

/** The code of a failure that means: the feed describes no version for this system. */
export const NO_FEED_DESCRIPTION = "ERR_UPDATER_CHANNEL_FILE_NOT_FOUND";

/** The update client, or null when it cannot be loaded: the program works without one. */
export async function loadAutoUpdater(
  load: () => Promise<UpdateClient | null>,
): Promise<UpdateClient | null> {
  try {
    return await load();
  } catch {
    return null;
  }
}
