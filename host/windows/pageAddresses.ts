import { fileURLToPath } from "node:url";
import type { DesktopPage, DesktopPlatform } from "../desktop/desktopShell";

/** Where the drawing client comes from. */
type ClientSource =
  /** The address of the packaged entry page */
  | { entryPage: string }
  /** The development server's address; every path on it belongs to the client */
  | { developmentServer: string };

/**
 * Tells whether an address is the program's own drawing page. The same test keeps the main window
 * on that page and decides whose requests the host serves. Other files beside the entry page fail
 * it: the guide and a dropped drawing may have the same origin.
 */
export function appUrlMatcher(
  source: ClientSource,
  platform: DesktopPlatform,
): (address: unknown) => boolean {
  if ("developmentServer" in source) {
    const origin = parseAddress(source.developmentServer)?.origin;
    return (address) => origin !== undefined && parseAddress(address)?.origin === origin;
  }
  const entryPage = pageAt(source.entryPage, platform);
  return (address) => entryPage !== "" && pageAt(address, platform) === entryPage;
}

/**
 * What tells the page of an address from all others, or empty text for what is no address. A file is
 * told by its path: browsers write the same path in more than one way, and the letter of a Windows
 * drive always large.
 */
export function pageAt(address: unknown, platform: DesktopPlatform): string {
  const url = parseAddress(address);
  if (!url) return "";
  url.hash = "";
  url.search = "";
  if (url.protocol !== "file:") return url.href;
  try {
    const path = fileURLToPath(url);
    return platform === "win32" ? path.toLowerCase() : path;
  } catch {
    return "";
  }
}

/**
 * Keeps a page on the program: a link, a script or a file dropped onto the window would otherwise
 * replace the drawing with its unsaved work. Secure links open in the system's browser.
 */
export function attachNavigationGuard(
  page: DesktopPage,
  isAppPage: (address: unknown) => boolean,
  openExternal: (address: string) => Promise<void>,
): void {
  page.setNavigationRule(isAppPage);
  page.onNewWindowRequest((address) => {
    if (/^https:\/\//i.test(address)) openExternal(address).catch(() => {});
  });
}

function parseAddress(address: unknown): URL | null {
  if (typeof address !== "string" || !URL.canParse(address)) return null;
  return new URL(address);
}
