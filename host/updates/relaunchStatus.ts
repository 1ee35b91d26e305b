import type { spawn as nodeSpawn, SpawnOptions } from "node:child_process";
import { randomUUID } from "node:crypto";
import path from "node:path";
import { isRecord } from "../../src/foundations/model/files/unknownValues";
import type { FileSystem } from "../files/atomicWrites";
import { displayVersion } from "./updateDialogs";

/**
 * While an update replaces the program, a small status window stays on screen. It runs outside of
 * the program, as a script for a host that the system brings, from a folder of its own:
 *
 *   old copy ── writes ──►  config.json        ── read by ──►  status window
 *   old copy ── writes ──►  hand-over record   ── read by ──►  status window
 *   new copy ── marks  ──►  hand-over record
 *
 * The window only watches: an update never depends on it.
 */
export const HELPER_FILE = "relaunchStatusHelper.js";
export const WINDOWS_HELPER_FILE = "relaunchStatusHelper.ps1";
const HANDOVER_FILE = "update-relaunch.json";
const LOG_FILE = "update-relaunch.log";
/** The Windows window writes it into its folder once it is on screen. */
const SHOWN_FILE = "shown";

/** An older record is left over from an update that never finished. */
const HANDOVER_MAX_AGE_MS = 30 * 60_000;
const SHOWN_WAIT_MS = 20_000;
const SHOWN_POLL_MS = 100;
/** How long after the old copy has gone the Windows window says that nothing has reopened */
const WINDOWS_LATE_MS = 60_000;
/** The same when no setup program can be watched at its work */
const WINDOWS_LATE_WITHOUT_SETUP_MS = 300_000;

const WINDOWS_BUTTON_LABELS = { open: "Open Lumora", close: "Close", ok: "Close" };

type StatusPlatform = "darwin" | "win32";

export interface RelaunchStatusOptions {
  platform: StatusPlatform;
  /** The update's version, as its feed gives it */
  version: unknown;
  fromVersion: string;
  /** The bundle on macOS, the executable on Windows */
  appPath: string;
  appPid: number;
  bundleId: string;
  userData: string;
  iconPath: string | null;
  /** The window's script, as it ships with the program */
  helperPath: string;
  /** Windows: the downloaded setup program */
  setupPath?: string;
  /** Windows: the system's own folder */
  systemRoot?: string;
  fs: FileSystem;
  spawn: typeof nodeSpawn;
  tmpdir: string;
  now?: () => number;
  token?: string;
}

export interface RelaunchStatusHandle {
  readonly token: string;
  readonly tempDir: string;
  /** Whether the Windows window came on screen in time. macOS does not tell. */
  shown(timeoutMs?: number): Promise<boolean>;
  /** Closes the window and removes its files: the update does not take place now. */
  stop(): void;
}

/** Starts the window, or gives null where it cannot start. */
export function startRelaunchStatus(options: RelaunchStatusOptions): RelaunchStatusHandle | null {
  const { fs } = options;
  const version = displayVersion(options.version);
  if (!version || !options.appPath || !options.userData) return null;
  const tempDir = fs.mkdtempSync(path.join(options.tmpdir, "lmr-update-status-"));
  try {
    return launch(options, version, tempDir);
  } catch {
    fs.rmSync(tempDir, { recursive: true, force: true });
    return null;
  }
}

function launch(
  options: RelaunchStatusOptions,
  version: string,
  tempDir: string,
): RelaunchStatusHandle {
  const { fs, fromVersion } = options;
  // Read and written anew: a copy made by the system could not reach into a packed program.
  const script = path.join(tempDir, `status${path.extname(options.helperPath)}`);
  fs.writeFileSync(script, fs.readFileSync(options.helperPath, "utf8"));

  const token = options.token ?? randomUUID();
  const startedAt = (options.now ?? Date.now)();
  const handover = handoverPath(options.userData);
  fs.writeFileSync(handover, JSON.stringify({ token, version, fromVersion, startedAt }));
  const configPath = path.join(tempDir, "config.json");
  const config = helperConfig(options, { token, version, startedAt, tempDir });
  fs.writeFileSync(configPath, JSON.stringify(config));

  const { command, args, options: how } = helperLaunch({ ...options, script, configPath });
  const helper = options.spawn(command, args, how);
  let failed = false;
  const fail = () => {
    failed = true;
  };
  helper.on("error", fail);
  helper.on("exit", (status) => {
    if (status !== 0) fail();
  });
  helper.unref();

  return {
    token,
    tempDir,
    shown: (timeoutMs = SHOWN_WAIT_MS) =>
      answerWithin(timeoutMs, () => {
        if (fs.existsSync(path.join(tempDir, SHOWN_FILE))) return true;
        return failed ? false : null;
      }),
    stop() {
      helper.kill();
      try {
        if (readHandover(fs, handover)?.token === token) fs.rmSync(handover, { force: true });
      } catch {
        // A record that stays behind goes with a later launch.
      }
      // The Windows window is no child of this process. It closes when its folder has gone.
      fs.rmSync(tempDir, { recursive: true, force: true });
    },
  };
}

/** Looks until there is an answer, which null is not; false when the time is up. */
function answerWithin(timeoutMs: number, look: () => boolean | null): Promise<boolean> {
  return new Promise((resolve) => {
    const settle = (answer: boolean) => {
      clearInterval(poll);
      clearTimeout(timeout);
      resolve(answer);
    };
    const lookAgain = () => {
      const answer = look();
      if (answer !== null) settle(answer);
    };
    const poll = setInterval(lookAgain, SHOWN_POLL_MS);
    const timeout = setTimeout(() => settle(false), timeoutMs);
    lookAgain();
  });
}

interface Launch {
  token: string;
  version: string;
  startedAt: number;
  tempDir: string;
}

/** What the window's script reads when it starts */
function helperConfig(options: RelaunchStatusOptions, launch: Launch) {
  const { platform, userData, appPath, appPid, bundleId } = options;
  const isWindows = platform === "win32";
  const fromVersion = displayVersion(options.fromVersion) ?? options.fromVersion;
  return {
    ...launch,
    ...{ fromVersion, appPath, appPid, bundleId },
    iconPath: isWindows ? options.iconPath : copyIcon(options, launch.tempDir),
    handoverPath: handoverPath(userData),
    logPath: path.join(userData, LOG_FILE),
    ...(isWindows && windowsConfig(options, { version: launch.version, fromVersion })),
  };
}

/** The update replaces the program's own icon while the window shows it. */
function copyIcon({ fs, iconPath }: RelaunchStatusOptions, tempDir: string): string | null {
  if (!iconPath) return null;
  const copy = path.join(tempDir, "icon.icns");
  try {
    fs.copyFileSync(iconPath, copy);
    return copy;
  } catch {
    return null;
  }
}

/** The Windows script holds only plain ASCII, so its words come from here. */
function windowsConfig(
  { setupPath }: RelaunchStatusOptions,
  { version, fromVersion }: { version: string; fromVersion: string },
) {
  return {
    setupPath: setupPath || null,
    lateMs: setupPath ? WINDOWS_LATE_MS : WINDOWS_LATE_WITHOUT_SETUP_MS,
    text: windowsStatusText(version, fromVersion),
    buttons: WINDOWS_BUTTON_LABELS,
  };
}

/** The words of the Windows window in each of its phases. The macOS script holds its own. */
function windowsStatusText(version: string, fromVersion: string) {
  return {
    updating: {
      title: `Updating Lumora to ${version}.`,
      detail: "The new version will open in a moment.",
    },
    late: {
      title: "Lumora hasn't reopened.",
      detail: `The update to ${version} may not have finished. You can open Lumora now.`,
    },
    opening: { title: "Opening Lumora…", detail: "It will appear in a moment." },
    mismatch: {
      title: "Lumora opened without the update.",
      detail: `It is still version ${fromVersion}. To try again, choose Check for Updates in the Help menu.`,
    },
  };
}

/** The process that runs the window's script. */
function helperLaunch(launch: {
  platform: StatusPlatform;
  script: string;
  configPath: string;
  systemRoot?: string;
}): { command: string; args: string[]; options: SpawnOptions } {
  const { script, configPath } = launch;
  if (launch.platform === "darwin") {
    return {
      command: "/usr/bin/osascript",
      args: ["-l", "JavaScript", script, configPath],
      options: { detached: true, stdio: "ignore" },
    };
  }
  const systemRoot = launch.systemRoot || "C:\\Windows";
  return {
    command: path.win32.join(systemRoot, "System32\\WindowsPowerShell\\v1.0\\powershell.exe"),
    args: [
      ...["-NoProfile", "-NonInteractive", "-Sta", "-ExecutionPolicy", "Bypass"],
      ...["-File", script, configPath],
    ],
    // Started detached, without a console, it would end without running the script. So it starts a
    // second process, which outlives this program.
    options: { windowsHide: true, stdio: "ignore" },
  };
}

export function handoverPath(userData: string): string {
  return path.join(userData, HANDOVER_FILE);
}

/**
 * Tells the status window that this copy has opened. Versions are not compared: a copy that opened
 * without the update says so with its own, and the window reports it.
 */
export function markRelaunchOpened(parts: {
  fs: FileSystem;
  userData: string;
  version: string;
  now: number;
}): "none" | "removed" | "already" | "marked" {
  const { fs, now } = parts;
  const file = handoverPath(parts.userData);
  if (!fs.existsSync(file)) return "none";
  const record = readHandover(fs, file);
  const startedAt = record?.startedAt;
  if (!record || typeof startedAt !== "number" || now - startedAt > HANDOVER_MAX_AGE_MS) {
    fs.rmSync(file, { force: true });
    return "removed";
  }
  if (record.opened) return "already";
  fs.writeFileSync(file, JSON.stringify({ ...record, opened: parts.version, openedAt: now }));
  return "marked";
}

function readHandover(fs: FileSystem, file: string): Record<string, unknown> | null {
  try {
    const record: unknown = JSON.parse(fs.readFileSync(file, "utf8"));
    return isRecord(record) ? record : null;
  } catch {
    return null;
  }
}
