/**
 * Questions to the user, for code that draws no dialogs itself. The shell registers the functions
 * that show them. Without those, every question is answered as if it were cancelled, so that
 * nothing is ever changed on an unanswered question.
 */

interface Choice {
  id: string;
  label: string;
  /** The highlighted button. */
  primary?: boolean;
}

export interface ChoiceSpec {
  title: string;
  message?: string;
  /** Buttons, from left to right. */
  choices: readonly Choice[];
  /** The button that has the focus at first. */
  defaultChoice: string;
  /** The answer when the dialog is dismissed. */
  cancelChoice: string;
}

type ChoiceHandler = (spec: ChoiceSpec) => Promise<string>;
export type YesNoCancel = "yes" | "no" | "cancel";
type YesNoCancelHandler = (message: string) => Promise<YesNoCancel>;

let choiceHandler: ChoiceHandler | null = null;
let yesNoCancelHandler: YesNoCancelHandler | null = null;

export function setChoiceHandler(handler: ChoiceHandler | null): void {
  choiceHandler = handler;
}

export function setYesNoCancelHandler(handler: YesNoCancelHandler | null): void {
  yesNoCancelHandler = handler;
}

/** The id of the chosen button. */
export async function askChoice(spec: ChoiceSpec): Promise<string> {
  return choiceHandler ? choiceHandler(spec) : spec.cancelChoice;
}

export interface ConfirmSpec {
  title: string;
  message?: string;
  confirmLabel?: string;
}

/** True only when the user pressed the confirm button. */
export async function askConfirm({
  title,
  message,
  confirmLabel = "OK",
}: ConfirmSpec): Promise<boolean> {
  const answer = await askChoice({
    title,
    message,
    choices: [
      { id: "cancel", label: "Cancel" },
      { id: "ok", label: confirmLabel, primary: true },
    ],
    defaultChoice: "ok",
    cancelChoice: "cancel",
  });
  return answer === "ok";
}

/** Settles when the user has closed the notice. */
export async function showNotice({
  title,
  message,
}: Omit<ConfirmSpec, "confirmLabel">): Promise<void> {
  const choices = [{ id: "ok", label: "OK", primary: true }];
  await askChoice({ title, message, choices, defaultChoice: "ok", cancelChoice: "ok" });
}

export async function askYesNoCancel(message: string): Promise<YesNoCancel> {
  return yesNoCancelHandler ? yesNoCancelHandler(message) : "cancel";
}
