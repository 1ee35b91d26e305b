import fs from "node:fs";
import { readFile, rm } from "node:fs/promises";
import { extname, join } from "node:path";
import { failureSentence } from "../../bridge/requestRegistry";
import { atomicWriteFile } from "../../files/atomicWrites";
import type { DesktopDialogs, DesktopWindow } from "../desktopShell";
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
    const file = join(folder, guid);
    const done = state === "completed" ? saveDownload(file, download, parts) : Promise.resolve();
    done.catch(() => {}).finally(() => rm(file, { force: true }).catch(() => {}));
  });
}

async function saveDownload(
  file: string,
  { name, frameId }: Download,
  { dialogs, windowOf }: DownloadParts,
): Promise<void> {
  const window = windowOf(frameId);
  const extension = extname(name).slice(1);
  const path = await dialogs.saveFile(window, {
    title: "Save File",
    defaultPath: name,
    filter: { name: extension.toUpperCase() || "File", extensions: [extension || "*"] },
  });
  if (!path) return;
  try {
    await atomicWriteFile(fs, path, await readFile(file), { makeFolder: false });
  } catch (error) {
    await dialogs.message(window, {
      message: `“${name}” could not be saved.`,
      detail: failureSentence(error, "The reason is unknown."),
      buttons: ["OK"],
      defaultId: 0,
      cancelId: 0,
    });
  }
}
