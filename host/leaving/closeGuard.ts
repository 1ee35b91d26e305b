import type { DesktopShell, DesktopWindow } from "../desktop/desktopShell";
import type { HostState } from "../hostState";
import {
  type LeaveAction,
  type LeaveOutcome,
  type LeaveReason,
  leaveAppAction,
  leavePrompt,
  leavePromptChoice,
  readLeaveState,
} from "./leavePrompt";

/** What leaving needs of the rest of the host. */
export interface LeavingParts {
  shell: DesktopShell;
  state: HostState;
  /** Removes the recovery copy, after every write of it that was asked for before. */
  removeRecoveryCopy: () => Promise<void>;
}

/**
 * The page itself waits three seconds at most for its library. One that says nothing for this long
 * hangs, and its window must not stay open for good because of that.
 */
const ANSWER_LIMIT_MS = 20_000;

const ASK_LEAVE_STATE = `
  typeof globalThis.__ondrelLeaveState === "function" ? globalThis.__ondrelLeaveState()
  : typeof globalThis.__ondrelIsDirty === "function"
    ? Promise.resolve(globalThis.__ondrelIsDirty()).then((dirty) => ({ dirty: dirty === true }))
  : null`;
const SAVE_FOR_QUIT = `
  typeof globalThis.__ondrelSaveForQuit === "function" ? globalThis.__ondrelSaveForQuit() : false`;

/**
 * Holds every close of the main window, by its button or by a quit, until the page has told what
 * would be lost and the user has decided.
 */
export function attachCloseGuard(window: DesktopWindow, parts: LeavingParts): void {
  const { state } = parts;
  state.allowClose = false;
  state.closePromptOpen = false;
  window.onClose((attempt) => {
    if (state.allowClose || state.quitConfirmed) return;
    attempt.hold();
    if (!state.closePromptOpen) void guardClose(window, parts);
  });
}

async function guardClose(window: DesktopWindow, parts: LeavingParts): Promise<void> {
  const { state } = parts;
  const reason = (): LeaveReason => (state.quitRequested ? "quit" : "close");
  const { outcome, keepRecovery } = await askOnce(window, reason(), parts);
  // Read again: a quit that came while the question was open turns the close into a quit.
  const action = leaveAppAction(reason(), outcome);
  if (window.isGone() && action !== "quit") return;
  finishLeave(window, parts, { action, keepRecovery });
}

/**
 * Asks with `closePromptOpen` set. A page that does not answer cannot be asked again, so leaving
 * goes on; the recovery copy stays, because whether work is unsaved cannot be known.
 */
async function askOnce(
  window: DesktopWindow,
  reason: LeaveReason,
  parts: LeavingParts,
): Promise<{ outcome: LeaveOutcome; keepRecovery: boolean }> {
  const { state } = parts;
  state.closePromptOpen = true;
  try {
    const outcome = await askToLeave(window, reason, parts);
    return { outcome, keepRecovery: state.recoveryUnanswered };
  } catch {
    return { outcome: "clean", keepRecovery: true };
  } finally {
    state.closePromptOpen = false;
  }
}

/** Fails when the page does not answer, or goes away before the user could. */
async function askToLeave(
  window: DesktopWindow,
  reason: LeaveReason,
  { shell, state }: Pick<LeavingParts, "shell" | "state">,
): Promise<LeaveOutcome> {
  if (state.pageStopped) throw new Error("The drawing page has stopped.");
  const answer = await withinLimit(window.page.evaluate(ASK_LEAVE_STATE));
  // Never taken for clean: after a fault of its view, the page may still have held a project.
  if (answer === null) throw new Error("The page cannot tell what would be lost.");
  const leaveState = readLeaveState(answer);
  // Whoever has changes works on a project, and so has answered the offer of older work.
  if (leaveState.dirty) state.recoveryUnanswered = false;
  const prompt = leavePrompt(leaveState, reason);
  if (!prompt) return "clean";
  if (window.isGone()) throw new Error("The window went away with unsaved work.");

  let samePage = true;
  const stopWatching = window.page.onLoadStart(() => {
    samePage = false;
  });
  try {
    const choice = leavePromptChoice(prompt, await shell.dialogs.message(window, prompt));
    if (choice !== "save") return choice;
    // A page that died under the question has come back without the work. Saving that page would
    // pass for saving the work; staying lets it offer the recovery copy.
    return samePage && (await saveThroughPage(window)) ? "saved" : "save-failed";
  } finally {
    stopWatching();
  }
}

/** A page that dies while saving has not saved: the user asked for more than a way out. */
async function saveThroughPage(window: DesktopWindow): Promise<boolean> {
  try {
    return (await window.page.evaluate(SAVE_FOR_QUIT)) === true;
  } catch {
    return false;
  }
}

function finishLeave(
  window: DesktopWindow,
  parts: LeavingParts,
  { action, keepRecovery }: { action: LeaveAction; keepRecovery: boolean },
): void {
  const { shell, state } = parts;
  if (action === "stay") {
    state.quitRequested = false;
    return;
  }
  state.allowClose = true;
  if (!keepRecovery) parts.removeRecoveryCopy().catch(() => {});
  if (action === "quit") {
    state.quitConfirmed = true;
    shell.life.quit();
  } else {
    window.close();
  }
}

/** The desktop is about to quit, and will try to close the windows next. */
export function noteQuitRequest(state: HostState): void {
  if (!state.quitConfirmed) state.quitRequested = true;
}

/**
 * Asks before a downloaded version is installed: a setup program ends this one at once, and macOS
 * would install at the next quit even if the user then chose to stay. True when the program may quit.
 */
export async function leaveForUpdate(parts: LeavingParts): Promise<boolean> {
  const { state } = parts;
  if (state.closePromptOpen) return false;
  const window = state.mainWindow;
  const { outcome, keepRecovery } = window
    ? await askOnce(window, "quit", parts)
    : { outcome: "clean" as const, keepRecovery: state.recoveryUnanswered };
  if (leaveAppAction("quit", outcome) === "stay") {
    state.quitRequested = false;
    return false;
  }
  // Set before the removal: an autosave that comes meanwhile must not bring the copy back.
  state.allowClose = true;
  state.quitConfirmed = true;
  if (window) setPageInert(window, true);
  if (!keepRecovery) await parts.removeRecoveryCopy().catch(() => {});
  return true;
}

/** An install that was handed over did not start: the next close asks again. */
export function resumeAfterFailedInstall({ state }: Pick<LeavingParts, "state">): void {
  state.quitConfirmed = false;
  state.allowClose = false;
  if (state.mainWindow) setPageInert(state.mainWindow, false);
}

/**
 * Between the user's answer and the start of the setup program, up to half a minute can pass in
 * which nobody would ask about new changes. So the page takes none.
 */
function setPageInert(window: DesktopWindow, inert: boolean): void {
  window.page.evaluate(`(${inertScript})(${inert})`).catch(() => {});
}

const inertScript = `(inert) => {
  document.documentElement.inert = inert;
  globalThis.__lumoraKeysOff?.abort();
  if (!inert) return;
  const keysOff = new AbortController();
  globalThis.__lumoraKeysOff = keysOff;
  for (const kind of ["keydown", "paste", "cut", "drop"]) {
    addEventListener(kind, (event) => {
      event.preventDefault();
      event.stopImmediatePropagation();
    }, { capture: true, signal: keysOff.signal });
  }
}`;

function withinLimit<Value>(answer: Promise<Value>): Promise<Value> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => reject(new Error("The page is silent.")), ANSWER_LIMIT_MS);
    answer.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}
