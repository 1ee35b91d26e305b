import fs from "node:fs";
import { isDeepStrictEqual } from "node:util";
import type { DesktopPlatform, DesktopWindow, WindowOptions } from "../desktop/desktopShell";
import type { HostState } from "../hostState";
import { attachCloseGuard, type LeavingParts } from "../leaving/closeGuard";
import type { OpenFileQueue } from "../lifecycle/openRequests";
import { attachNavigationGuard } from "./pageAddresses";
import { attachPageDeathGuard, type PageDeathParts } from "./pageDeath";
import {
  initialWindowOptions,
  readWindowBounds,
  rememberWindowPlacement,
  windowBoundsPath,
} from "./windowPlacement";

interface MainWindowParts extends LeavingParts, PageDeathParts {
  isAppPage: (address: unknown) => boolean;
  openFiles: OpenFileQueue;
  closeHelp: () => void;
  /** The first window can be seen: a status window of the copy that installed this one may close. */
  markUpdateOpened: () => void;
}

/** Opens the main window where the user left it, with everything that watches over its page. */
export function createWindow(parts: MainWindowParts): DesktopWindow {
  const { shell, state, openFiles } = parts;
  const saved = readWindowBounds(fs, windowBoundsPath(shell.folders.userData()));
  const displays = shell.displays();
  // Before the displays are known, the saved place is the best guess.
  const place = displays.length === 0 && saved ? saved : initialWindowOptions(saved, displays);
  const window = shell.openWindow({
    ...place,
    ...macMainWindowChrome(shell.platform),
    minWidth: 1100,
    minHeight: 700,
    title: "Lumora",
    background: "#0f1420",
    menuBar: "shown",
    bridge: "drawing",
  });
  state.mainWindow = window;
  state.pageStopped = false;
  const forgetDisplays = shell.onDisplaysKnown(() => {
    const { x, y, width, height } = initialWindowOptions(saved, shell.displays());
    if (x === undefined || y === undefined || window.isMaximized() || window.isFullScreen()) return;
    const known = { x, y, width, height };
    // A right guess is left alone: the user may have moved the window since.
    if (!isDeepStrictEqual(known, place)) window.setBounds(known);
  });
  rememberWindowPlacement(window, shell, fs);
  attachNavigationGuard(window.page, parts.isAppPage, (address) => shell.openExternal(address));
  window.onReadyToShow(parts.markUpdateOpened);
  window.page.onLoadStart(() => {
    openFiles.detach();
    state.recoveryUnanswered = true;
  });
  window.onClosed(() => {
    forgetDisplays();
    openFiles.detach();
    if (state.mainWindow === window) state.mainWindow = null;
    parts.closeHelp();
  });
  attachCloseGuard(window, parts);
  attachPageDeathGuard(window, parts);
  // A first load that fails has nothing to show either.
  window.page.load(parts.clientAddress).catch(() => {});
  return window;
}

/** Brings the main window forward, if there is one. */
export function showMainWindow(state: HostState): void {
  const window = state.mainWindow;
  if (!window || window.isGone()) return;
  if (window.isMinimized()) window.restore();
  window.show();
  window.focus();
}

/** macOS: the window's buttons stand in the page's own top strip. Other systems keep their frame. */
export function macMainWindowChrome(
  platform: DesktopPlatform,
): Pick<WindowOptions, "macInsetTitleBar"> {
  return platform === "darwin" ? { macInsetTitleBar: true } : {};
}
