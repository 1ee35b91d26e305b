import { readFile } from "node:fs/promises";
import { extname, resolve, sep } from "node:path";
import { fileTypes } from "../../../scripts/fileTypes.mjs";

/**
 * The made-up address under which pages find the program's own files. Nothing listens there: the
 * host answers every request itself. It must never change, because the page's local storage belongs
 * to it.
 */
export const APP_ORIGIN = "https://app.lumora.invalid";
/** The same for windows that the desktop draws itself, such as dialogs. */
export const DESKTOP_ORIGIN = "https://desktop.lumora.invalid";

export interface FileAnswer {
  status: number;
  type: string;
  body: Buffer;
}

const MISSING: FileAnswer = { status: 404, type: "text/plain", body: Buffer.alloc(0) };

export function addressOfAppFile(relativePath: string): string {
  return new URL(relativePath, `${APP_ORIGIN}/`).href;
}

/** Answers a request below `APP_ORIGIN` from the client's folder, and from nowhere else. */
export async function readAppFile(clientFolder: string, address: string): Promise<FileAnswer> {
  const path = pathBelow(clientFolder, address);
  if (!path) return MISSING;
  try {
    const type = fileTypes[extname(path).toLowerCase()] ?? "application/octet-stream";
    return { status: 200, type, body: await readFile(path) };
  } catch {
    return MISSING;
  }
}

/** The empty page in which the desktop's own scripts draw; it paints its ground at once. */
export function desktopPage(background: string): FileAnswer {
  const html = `<!doctype html><html lang="en"><meta charset="utf-8"><title></title>
<style>html { background: ${background} }</style><body></body></html>`;
  return { status: 200, type: "text/html; charset=utf-8", body: Buffer.from(html) };
}

/**
 * What a window of the browser's own shows until the host has loaded its page: nothing, on the
 * program's ground. It must work before anybody answers requests, and the title bar shows the
 * address for a moment, so the name comes first.
 */
export const STARTER_PAGE =
  "data:text/html,<title>Lumora</title><style>html{background:rgb(15,20,32)}</style>";
/** The same in a window that a page opens */
export const POPUP_STARTER = "about:blank";

export function isStarterPage(address: string): boolean {
  return address === STARTER_PAGE || address === POPUP_STARTER;
}

/** Null for an address that leads out of the folder, which only a crafted one does. */
function pathBelow(folder: string, address: string): string | null {
  const root = resolve(folder);
  try {
    const path = resolve(root, `.${decodeURIComponent(new URL(address).pathname)}`);
    return path.startsWith(root + sep) && !path.includes("\0") ? path : null;
  } catch {
    return null;
  }
}
