import { createHash } from "node:crypto";
import { readFileSync } from "node:fs";
import type { DesktopShell } from "../desktop/desktopShell";
import type { HostState } from "../hostState";

/**
 * Tells builds apart by the client's entry page, which names all scripts and styles by a hash of
 * their content. Null when the page cannot be read.
 */
export function buildStamp(entryPageFile: string): string | null {
  try {
    return createHash("sha256").update(readFileSync(entryPageFile)).digest("hex").slice(0, 16);
  } catch {
    return null;
  }
}

/**
 * Whether a second launch came from another build than this one. Stamps have no order: "newer" is
 * what the user means who starts the program again after an update.
 */
export function launchedNewerBuild(ownStamp: string | null, launchData: unknown): boolean {
  const build = (launchData as { build?: unknown } | null | undefined)?.build;
  return typeof build === "string" && build !== "" && ownStamp !== null && build !== ownStamp;
}

/** Only one copy can be open, so the newer one could not start. Offers to make room for it. */
export async function offerQuitForNewerBuild(shell: DesktopShell, state: HostState): Promise<void> {
  if (state.newerBuildPromptOpen) return;
  state.newerBuildPromptOpen = true;
  try {
    const pressed = await shell.dialogs.message(state.mainWindow, {
      message: "Lumora was updated, but this window is the older copy.",
      detail:
        "Only one Lumora can be open, so the update did not open. Quit Lumora, then open it again to use the update. You are asked to save first.",
      buttons: ["Quit Lumora", "Keep working"],
      defaultId: 0,
      cancelId: 1,
    });
    if (pressed === 0) shell.life.quit();
  } catch {
    // Without an answer the user keeps working; the next launch offers it again.
  } finally {
    state.newerBuildPromptOpen = false;
  }
}
