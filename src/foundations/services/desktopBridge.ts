import type { DrawingBridge, LibraryBridge, PageHooks } from "../model/files/bridgeContract";

declare global {
  /** The host installs the two bridges before the page's own code runs. */
  interface Window extends Partial<PageHooks> {
    ondrel?: DrawingBridge;
    ondrelLibraries?: LibraryBridge;
  }
}

/** The host's bridge, or null in a plain browser, where files open and save as downloads. */
export function desktopBridge(): DrawingBridge | null {
  const bridge = globalThis.window?.ondrel;
  return bridge?.isDesktop ? bridge : null;
}

/** The host's store of the user's device libraries, or null in a plain browser. */
export function libraryBridge(): LibraryBridge | null {
  return globalThis.window?.ondrelLibraries ?? null;
}

export function isDesktopApp(): boolean {
  return desktopBridge() !== null;
}
