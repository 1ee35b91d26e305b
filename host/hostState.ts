import type { DesktopWindow } from "./desktop/desktopShell";

/** What the life cycle, the windows, leaving and updating know of each other: one record per run. */
export interface HostState {
  mainWindow: DesktopWindow | null;

  /** The main window may close without asking. */
  allowClose: boolean;
  /** The page or the user is being asked whether leaving loses anything. */
  closePromptOpen: boolean;
  /** A quit was asked for and is neither confirmed nor given up. */
  quitRequested: boolean;
  /** The quit is confirmed, and every window closes. */
  quitConfirmed: boolean;

  /**
   * The recovery copy on the disk may hold work that the running page has not offered back yet, or
   * whose offer the user has not answered. Leaving with a clean page must then not remove it.
   */
  recoveryUnanswered: boolean;
  /** The main window shows the stopped page, which knows nothing of unsaved work. */
  pageStopped: boolean;
  newerBuildPromptOpen: boolean;
}

export function createHostState(): HostState {
  return {
    mainWindow: null,
    allowClose: false,
    closePromptOpen: false,
    quitRequested: false,
    quitConfirmed: false,
    recoveryUnanswered: true,
    pageStopped: false,
    newerBuildPromptOpen: false,
  };
}

/**
 * The user has chosen to leave. From here on nothing writes a recovery copy: a last autosave of the
 * closing page would bring back what the user's choice has just removed.
 */
export function hasChosenToLeave(state: HostState): boolean {
  return state.allowClose || state.quitConfirmed;
}
