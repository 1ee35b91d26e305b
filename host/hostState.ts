import type { DesktopWindow } from "./desktop/desktopShell";

/**
 * How far leaving has come. A quit that arrives while a close is asked about turns it into a quit.
 *
 *   no ─► askingToClose ─► closing
 *   │           └─────────────┐
 *   └► quitRequested ─► askingToQuit ─► quitting
 */
type Leaving =
  | "no"
  | "askingToClose"
  /** The main window closes without another question, and the program may go on without it. */
  | "closing"
  /** Nobody has been asked yet. */
  | "quitRequested"
  | "askingToQuit"
  /** The quit is confirmed, and every window closes. */
  | "quitting";

/** What the life cycle, the windows, leaving and updating know of each other: one record per run. */
export interface HostState {
  mainWindow: DesktopWindow | null;

  leaving: Leaving;

  /**
   * The recovery copy on the disk may hold work that the running page has not offered back yet, or
   * whose offer the user has not answered. Leaving must then not remove it.
   */
  recoveryUnanswered: boolean;
  /** The main window shows the stopped page, which knows nothing of unsaved work. */
  pageStopped: boolean;
  newerBuildPromptOpen: boolean;
}

export function createHostState(): HostState {
  return {
    mainWindow: null,
    leaving: "no",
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
  return state.leaving === "closing" || state.leaving === "quitting";
}
