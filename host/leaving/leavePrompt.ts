import type { LeaveState } from "../../src/foundations/model/files/bridgeContract";
import type { MessageBoxOptions } from "../desktop/desktopShell";

export type LeaveReason = "quit" | "close";
type LeaveChoice = "save" | "discard" | "cancel";

interface LeaveDialogSpec extends MessageBoxOptions {
  /** What each button means, in the order of the buttons */
  choices: LeaveChoice[];
}

const LIBRARY_NOTES = {
  failing: "Your User Library changes could not be saved. They will be lost if you leave now.",
  pending:
    "Your User Library is still being saved. Changes not yet written will be lost if you leave now.",
};
const LIBRARY_MESSAGES = {
  failing: "Your User Library changes have not been saved.",
  pending: "Your User Library is still being saved.",
};

/** The question before leaving, or null when leaving loses nothing. */
export function leavePrompt(state: LeaveState, reason: LeaveReason): LeaveDialogSpec | null {
  const libraryNote = state.library === "saved" ? null : LIBRARY_NOTES[state.library];
  if (state.dirty) {
    const lost = "Your changes will be lost if you don't save them.";
    return {
      message: "Do you want to save the changes to this project?",
      detail: libraryNote ? `${lost}\n\n${libraryNote}` : lost,
      buttons: ["Save", "Don't Save", "Cancel"],
      defaultId: 0,
      cancelId: 2,
      choices: ["save", "discard", "cancel"],
    };
  }
  if (state.library === "saved") return null;
  return {
    message: LIBRARY_MESSAGES[state.library],
    detail: LIBRARY_NOTES[state.library],
    buttons: ["Cancel", reason === "quit" ? "Quit Anyway" : "Close Anyway"],
    defaultId: 0,
    cancelId: 0,
    choices: ["cancel", "discard"],
  };
}

/** The meaning of the pressed button; an index outside the buttons means that nothing was chosen. */
export function leavePromptChoice(prompt: LeaveDialogSpec, response: number): LeaveChoice {
  return prompt.choices[response] ?? "cancel";
}

/** Reads the page's answer, which may be missing or come from an older page. */
export function readLeaveState(answer: unknown): LeaveState {
  const { dirty, library } = (answer ?? {}) as Partial<Record<keyof LeaveState, unknown>>;
  return {
    dirty: Boolean(dirty),
    library: library === "pending" || library === "failing" ? library : "saved",
  };
}
