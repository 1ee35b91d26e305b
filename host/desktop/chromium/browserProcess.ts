import { type ChildProcess, spawn } from "node:child_process";
import { existsSync, mkdirSync, rmSync, statfsSync, writeFileSync } from "node:fs";
import { dirname, join } from "node:path";
import type { Readable, Writable } from "node:stream";
import { STARTER_PAGE } from "./appFiles";
import { DevtoolsPipe } from "./devtoolsPipe";

export interface BrowserSettings {
  /** The Chromium, Chrome or Edge to run */
  program: string;
  /** Cookies, local storage and the like; a subfolder of the program's own user data */
  profileFolder: string;
  headless: boolean;
}

export interface BrowserProcess {
  readonly pipe: DevtoolsPipe;
  /** Settles when the process has ended; `clean` unless it crashed or was killed. */
  readonly ended: Promise<{ clean: boolean }>;
  /** Opens a further window without the help of a page, for when every page is dead. */
  openWindow(): void;
  /** Ends the process at once. */
  kill(): void;
}

const DISABLED_FEATURES = [
  // With either, what a page says in its last moments is lost: a page kept for going back does not
  // say goodbye, and neither does one that was replaced within its own frame.
  "BackForwardCache",
  "RenderDocument",
  "Translate",
  "MediaRouter",
  "GlobalMediaControls",
  "HardwareMediaKeyHandling",
  // The lists of an address bar, which a browser without a screen builds in processes of their own.
  "WebUIOmniboxPopup",
  "WebUIOmniboxAimPopup",
];

const HAND_OVER_MS = 10_000;

/** Starts a Chromium of our own, with one window that shows the starter page. */
export function startBrowser(settings: BrowserSettings): BrowserProcess {
  writeFirstPreferences(settings.profileFolder);
  const child = spawn(
    settings.program,
    [...commonArguments(settings), "--remote-debugging-pipe", ...windowArguments(settings)],
    {
      // 3 and 4 are the two ends of the debugging pipe.
      stdio: ["ignore", "ignore", "ignore", "pipe", "pipe"],
      // In a group of its own, Ctrl+C in the terminal reaches the host only, which asks to save.
      detached: process.platform !== "win32",
      // Linux paints a new window in the desktop's colour first; a dark one does not flash.
      env: { GTK_THEME: "Adwaita:dark", ...process.env },
    },
  );
  const pipe = new DevtoolsPipe(child.stdio[3] as Writable, child.stdio[4] as Readable);
  return {
    pipe,
    ended: endOf(child, pipe),
    openWindow() {
      // A second start with the same profile hands its window to the running process and ends.
      const second = spawn(
        settings.program,
        [...commonArguments(settings), ...windowArguments(settings)],
        { stdio: "ignore" },
      );
      // One that stays found no running process, and nobody would ever close its window.
      const stays = setTimeout(() => second.kill("SIGKILL"), HAND_OVER_MS);
      second.on("error", () => {});
      second.on("exit", () => clearTimeout(stays));
    },
    kill: () => void child.kill("SIGKILL"),
  };
}

/**
 * Settings that have no switch; the browser keeps them and adds its own. Fails where the browser
 * could not keep anything.
 */
export function writeFirstPreferences(profileFolder: string): void {
  const file = join(profileFolder, "Default", "Preferences");
  if (existsSync(file)) return;
  const preferences = {
    // A saved file is announced by our own dialog, not by a bubble over the menu.
    download_bubble: { partial_view_enabled: false },
    credentials_enable_service: false,
  };
  mkdirSync(dirname(file), { recursive: true });
  try {
    writeFileSync(file, JSON.stringify(preferences));
  } catch (error) {
    // A part of them would count as all of them at the next start.
    rmSync(file, { force: true });
    throw error;
  }
}

function windowArguments({ headless }: BrowserSettings): string[] {
  // Without a screen there are no application windows, only pages.
  return headless ? ["--headless=new", STARTER_PAGE] : [`--app=${STARTER_PAGE}`];
}

function commonArguments({ profileFolder }: BrowserSettings): string[] {
  return [
    `--user-data-dir=${profileFolder}`,
    `--disable-features=${DISABLED_FEATURES.join(",")}`,
    "--no-first-run",
    "--no-default-browser-check",
    "--disable-default-apps",
    "--disable-component-update",
    "--disable-background-networking",
    // All the same, it would call its maker for accounts, updates and the time. Pages need no server
    // but that of the development, on this machine.
    "--host-resolver-rules=MAP * ~NOTFOUND, EXCLUDE 127.0.0.1",
    "--disable-sync",
    "--disable-search-engine-choice-screen",
    "--hide-crash-restore-bubble",
    "--noerrdialogs",
    // Nothing here needs the system's key ring, and its question would come before the first window.
    "--password-store=basic",
    "--use-mock-keychain",
    // A covered window must still draw: sheets are captured while a dialog stands over them.
    "--disable-background-timer-throttling",
    "--disable-renderer-backgrounding",
    "--disable-backgrounding-occluded-windows",
    "--class=Lumora",
    // Dark as the program's own windows are, or each would open with a white flash.
    "--force-dark-mode",
    // Lets the holder of the debugging pipe, and nobody else, lend the browser an extension.
    "--enable-unsafe-extension-debugging",
    ...sandboxArguments(),
    ...memoryArguments(),
  ];
}

const ENOUGH_SHARED_MEMORY = 4e9;

/** In a container, the memory that processes share can be too small for the browser. */
function memoryArguments(): string[] {
  if (process.platform !== "linux") return [];
  try {
    const { bavail, bsize } = statfsSync("/dev/shm");
    return bavail * bsize < ENOUGH_SHARED_MEMORY ? ["--disable-dev-shm-usage"] : [];
  } catch {
    return ["--disable-dev-shm-usage"];
  }
}

/** Chromium refuses to start as root with its sandbox; the second switch hides its warning bar. */
function sandboxArguments(): string[] {
  return process.getuid?.() === 0 ? ["--no-sandbox", "--test-type"] : [];
}

function endOf(child: ChildProcess, pipe: DevtoolsPipe): Promise<{ clean: boolean }> {
  return new Promise((resolve) => {
    const end = (clean: boolean) => {
      pipe.close();
      resolve({ clean });
    };
    child.on("exit", (code) => end(code === 0));
    child.on("error", () => end(false));
  });
}
