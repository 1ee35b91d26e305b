import type { DesktopShell, DesktopWindow } from "../desktop/desktopShell";
import { type HostState, hasChosenToLeave } from "../hostState";
import { type LeaveReason, leavePrompt, leavePromptChoice, readLeaveState } from "./leavePrompt";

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
  if (state.leaving !== "quitting") state.leaving = "no";
  window.onClose((attempt) => {
    if (hasChosenToLeave(state)) return;
    attempt.hold();
    if (!isAsking(state)) void guardClose(window, parts);
  });
}

async function guardClose(window: DesktopWindow, parts: LeavingParts): Promise<void> {
  const { shell, state } = parts;
  const reason = state.leaving === "quitRequested" ? "quit" : "close";
  const { leaves, keepRecovery } = await askOnce(window, reason, parts);
  // Read again: a quit that came while the question was open turns the close into a quit.
  const quits = state.leaving === "askingToQuit";
  state.leaving = "no";
  if (!leaves || (window.isGone() && !quits)) return;
  state.leaving = quits ? "quitting" : "closing";
  if (!keepRecovery) parts.removeRecoveryCopy().catch(() => {});
  if (quits) shell.life.quit();
  else window.close();
}

function isAsking({ leaving }: HostState): boolean {
  return leaving === "askingToClose" || leaving === "askingToQuit";
}

/**
 * A page that does not answer cannot be asked again, so leaving goes on; the recovery copy stays,
 * because whether work is unsaved cannot be known. The caller says what comes after the question.
 */
async function askOnce(
  window: DesktopWindow,
  reason: LeaveReason,
  parts: LeavingParts,
): Promise<{ leaves: boolean; keepRecovery: boolean }> {
  const { state } = parts;
  state.leaving = reason === "quit" ? "askingToQuit" : "askingToClose";
  try {
    const leaves = await askToLeave(window, reason, parts);
    return { leaves, keepRecovery: state.recoveryUnanswered };
  } catch {
    return { leaves: true, keepRecovery: true };
  }
}

/**
 * True when nothing would be lost, or the user wants to leave. Fails when the page does not answer,
 * or goes away before the user could.
 */
async function askToLeave(
  window: DesktopWindow,
  reason: LeaveReason,
  { shell, state }: Pick<LeavingParts, "shell" | "state">,
): Promise<boolean> {
  if (state.pageStopped) throw new Error("The drawing page has stopped.");
  const answer = await withinLimit(window.page.evaluate(ASK_LEAVE_STATE));
  // Never taken for clean: after a fault of its view, the page may still have held a project.
  if (answer === null) throw new Error("The page cannot tell what would be lost.");
  const leaveState = readLeaveState(answer);
  const prompt = leavePrompt(leaveState, reason);
  if (!prompt) return true;
  if (window.isGone()) throw new Error("The window went away with unsaved work.");

  let samePage = true;
  const stopWatching = window.page.onLoadStart(() => {
    samePage = false;
  });
  try {
    const choice = leavePromptChoice(prompt, await shell.dialogs.message(window, prompt));
    if (choice !== "save") return choice === "discard";
    // A page that died under the question has come back without the work. Saving that page would
    // pass for saving the work; staying lets it offer the recovery copy.
    return samePage && (await saveThroughPage(window));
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

/** The desktop is about to quit, and will try to close the windows next. */
export function noteQuitRequest(state: HostState): void {
  if (state.leaving === "no") state.leaving = "quitRequested";
  else if (state.leaving === "askingToClose") state.leaving = "askingToQuit";
}

/**
 * Asks before a downloaded version is installed: a setup program ends this one at once, and macOS
 * would install at the next quit even if the user then chose to stay. True when the program may quit.
 */
export async function leaveForUpdate(parts: LeavingParts): Promise<boolean> {
  const { state } = parts;
  if (isAsking(state)) return false;
  const window = state.mainWindow;
  const { leaves, keepRecovery } = window
    ? await askOnce(window, "quit", parts)
    : { leaves: true, keepRecovery: state.recoveryUnanswered };
  // Set before the removal: an autosave that comes meanwhile must not bring the copy back.
  state.leaving = leaves ? "quitting" : "no";
  if (!leaves) return false;
  if (window) setPageInert(window, true);
  if (!keepRecovery) await parts.removeRecoveryCopy().catch(() => {});
  return true;
}

/** An install that was handed over did not start: the next close asks again. */
export function resumeAfterFailedInstall({ state }: Pick<LeavingParts, "state">): void {
  state.leaving = "no";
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
