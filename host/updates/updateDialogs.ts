import type {
  DesktopPlatform,
  DesktopShell,
  MenuItem,
  MessageBoxOptions,
} from "../desktop/desktopShell";
import type { HostState } from "../hostState";

/** How a check for a new version ended. */
export type UpdateOutcome =
  "ready" | "current" | "unpackaged" | "rejected" | "unavailable" | "unreachable";

export type UpdateChoice = "restart" | "dismiss";

export interface UpdateDialogSpec extends MessageBoxOptions {
  /** The button that means Restart; only the dialog of a ready version has one. */
  restartIndex?: number;
}

const CHECK_FOR_UPDATES_LABEL = "Check for Updates…";

/** The macOS application menu, under the program's own name. */
export function macApplicationSubmenu(checkForUpdates: () => void): MenuItem[] {
  return [
    { kind: "role", role: "about" },
    { kind: "command", label: CHECK_FOR_UPDATES_LABEL, click: checkForUpdates },
    { kind: "separator" },
    { kind: "role", role: "services" },
    { kind: "separator" },
    { kind: "role", role: "hide" },
    { kind: "role", role: "hideOthers" },
    { kind: "role", role: "unhide" },
    { kind: "separator" },
    { kind: "role", role: "quit" },
  ];
}

/** What the Help menu ends with where there is no application menu. */
export function helpMenuUpdateItems(
  checkForUpdates: () => void,
  platform: DesktopPlatform,
): MenuItem[] {
  if (platform === "darwin") return [];
  return [
    { kind: "separator" },
    { kind: "command", label: CHECK_FOR_UPDATES_LABEL, click: checkForUpdates },
  ];
}

/** A version as the user may see it, or null for what isn't one: it comes from the update's feed. */
export function displayVersion(version: unknown): string | null {
  if (typeof version !== "string") return null;
  const text = version.trim();
  return /^\d+\.\d+\.\d+([-+][A-Za-z0-9.-]+)?$/.test(text) ? text : null;
}

/**
 * The dialog that ends a check, or null for none: a check that the user did not ask for speaks up
 * only when there is a version to install.
 */
export function updateDialog(check: {
  interactive: boolean;
  outcome: UpdateOutcome;
  version?: unknown;
  platform?: DesktopPlatform;
}): UpdateDialogSpec | null {
  if (check.outcome === "ready") return readyDialog(displayVersion(check.version));
  if (!check.interactive) return null;
  const [message, detail] = RESULTS[check.outcome] ?? RESULTS.unreachable;
  return {
    message,
    detail: check.outcome === "rejected" && check.platform === "win32" ? CHECKSUM_ONLY : detail,
    buttons: ["OK"],
    defaultId: 0,
    cancelId: 0,
  };
}

/** Shows a result over the main window. A box that fails counts as dismissed. */
export async function showUpdateDialog(
  { shell, state }: { shell: DesktopShell; state: HostState },
  dialog: UpdateDialogSpec,
): Promise<UpdateChoice> {
  try {
    return dialogChoice(dialog, await shell.dialogs.message(state.mainWindow, dialog));
  } catch {
    return "dismiss";
  }
}

export function dialogChoice(dialog: UpdateDialogSpec, response: number): UpdateChoice {
  return dialog.restartIndex === response ? "restart" : "dismiss";
}

function readyDialog(version: string | null): UpdateDialogSpec {
  const finish = "Restart to finish installing it.";
  return {
    message: "A new version of Lumora is ready.",
    detail: version ? `Version ${version} has been downloaded. ${finish}` : finish,
    buttons: ["Restart", "Later"],
    defaultId: 0,
    cancelId: 1,
    restartIndex: 0,
  };
}

/** On Windows the setup program's checksum is the whole check. */
const CHECKSUM_ONLY = "The download didn't match its checksum.";

/** Message and detail */
const RESULTS: Record<Exclude<UpdateOutcome, "ready">, [string, string]> = {
  current: ["Lumora is up to date.", "You're using the current version."],
  unpackaged: [
    "Check for updates from the installed app.",
    "This copy is the project folder, so there is nothing to install.",
  ],
  rejected: [
    "Lumora didn't install the update.",
    "The download didn't match its checksum or Developer ID signature.",
  ],
  unavailable: ["Updates are not available.", "There is no update to install."],
  unreachable: [
    "Lumora couldn't check for updates.",
    "The update check couldn't be reached. You can keep using this version.",
  ],
};
