import { join } from "node:path";
import type { DesktopDialogs, DesktopWindow } from "../desktopShell";
import { saveDownload } from "../savedDownloads";
import type { ProtocolSession } from "./devtoolsPipe";

interface DownloadParts {
  /** Where the browser puts a file until the user has chosen its place. */
  folder: string;
  dialogs: DesktopDialogs;
  windowOf: (targetId: string) => DesktopWindow | null;
}

interface Download {
  name: string;
  frameId: string;
}

/** A file that a page gives out, such as a table, is saved where the user wants it. */
export function askWhereToSave(browser: ProtocolSession, parts: DownloadParts): void {
  const { folder } = parts;
  const running = new Map<string, Download>();
  browser
    .send("Browser.setDownloadBehavior", {
      behavior: "allowAndName",
      downloadPath: folder,
      eventsEnabled: true,
    })
    .catch(() => {});
  browser.on<{ guid: string; frameId: string; suggestedFilename: string }>(
    "Browser.downloadWillBegin",
    ({ guid, frameId, suggestedFilename }) => {
      running.set(guid, { name: suggestedFilename, frameId });
    },
  );
  browser.on<{ guid: string; state: string }>("Browser.downloadProgress", ({ guid, state }) => {
    const download = running.get(guid);
    if (!download || state === "inProgress") return;
    running.delete(guid);
    saveDownload(parts.dialogs, {
      name: download.name,
      file: join(folder, guid),
      isWhole: state === "completed",
      window: parts.windowOf(download.frameId),
    }).catch(() => {});
  });
}
