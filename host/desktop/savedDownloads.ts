import fs from "node:fs";
import { readFile, rm } from "node:fs/promises";
import { extname } from "node:path";
import { failureSentence } from "../bridge/requestRegistry";
import { atomicWriteFile } from "../files/atomicWrites";
import type { DesktopDialogs, DesktopWindow } from "./desktopShell";

/** A file that a page has given out, such as a table. */
interface Download {
  name: string;
  /** Where the browser has put it for the moment */
  file: string;
  /** False: the browser could not write all of it. */
  isWhole: boolean;
  window: DesktopWindow | null;
}

/** Saves it where the user wants it, or says what went wrong. */
export async function saveDownload(dialogs: DesktopDialogs, download: Download): Promise<void> {
  const { name, file, window } = download;
  try {
    if (!download.isWhole) throw new Error("The disk may be full. Free some space, and try again.");
    const extension = extname(name).slice(1);
    const path = await dialogs.saveFile(window, {
      title: "Save File",
      defaultPath: name,
      filter: { name: extension.toUpperCase() || "File", extensions: [extension || "*"] },
    });
    if (path) await atomicWriteFile(fs, path, await readFile(file), { makeFolder: false });
  } catch (error) {
    await dialogs.message(window, {
      message: `“${name}” could not be saved.`,
      detail: failureSentence(error, "The reason is unknown."),
      buttons: ["OK"],
      defaultId: 0,
      cancelId: 0,
    });
  } finally {
    await rm(file, { force: true });
  }
}
