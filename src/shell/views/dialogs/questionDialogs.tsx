/*
 * Shows questions as dialogs and gives the answers back as promises, so that code outside React
 * can await them. Two holders, one for free choices and one for yes, no or cancel, each keep a
 * single open question in a small store. Asking fills the store, the mounted host renders the
 * dialog, and a button or cancelling settles the promise and empties the store. A host must be
 * mounted for its questions to be seen. The plain notice at the end takes no part in this; its
 * caller controls it.
 */
import { useEffect } from "react";
import { create } from "zustand";
import {
  type ChoiceSpec,
  setYesNoCancelHandler,
  type YesNoCancel,
} from "../../../foundations/services/questions";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/dialogs/DialogCard";

function ChoiceDialog({
  spec,
  onChoose,
}: {
  spec: ChoiceSpec | null;
  onChoose: (id: string) => void;
}) {
  if (!spec) return null;
  const buttons = spec.choices.map(({ id, label, primary }) => (
    <TextButton
      key={id}
      size="dialog"
      tone={primary ? "primary" : "neutral"}
      autoFocus={id === spec.defaultChoice}
      onClick={() => onChoose(id)}
    >
      {label}
    </TextButton>
  ));
  return (
    <DialogCard
      alert
      title={spec.title}
      message={spec.message}
      actions={buttons}
      onCancel={() => onChoose(spec.cancelChoice)}
    />
  );
}

/**
 * Holds the one open question of a kind. A newer question answers the older one with its cancel
 * answer, so that nobody waits for a dialog that is gone.
 */
function questionHolder<Spec, Answer>(cancelAnswer: (spec: Spec) => Answer) {
  /** `count` tells one question from the next, which may ask the same. */
  const useQuestion = create<{ spec: Spec | null; count: number }>(() => ({
    spec: null,
    count: 0,
  }));
  // Kept outside the store, since no rendering depends on it. It is null whenever no question is
  // open.
  let answerOpen: ((answer: Answer) => void) | null = null;

  function answer(value: Answer): void {
    // Taken out before settling, so a second answer to the same question, such as a double click,
    // finds null and does nothing.
    const settle = answerOpen;
    answerOpen = null;
    // The store merges this, so the count survives.
    useQuestion.setState({ spec: null });
    settle?.(value);
  }

  function ask(spec: Spec): Promise<Answer> {
    const { spec: older, count } = useQuestion.getState();
    // Has to come before the new resolver is stored; afterwards, the cancel answer would go to the
    // new question and leave the older promise pending.
    if (older !== null) answer(cancelAnswer(older));
    return new Promise((resolve) => {
      answerOpen = resolve;
      // If a second question replaces the first, the count goes from 1 to 2 even if both texts are
      // equal.
      useQuestion.setState({ spec, count: count + 1 });
    });
  }
  return { ask, answer, useQuestion };
}

const choiceQuestion = questionHolder<ChoiceSpec, string>((spec) => spec.cancelChoice);

function OpenChoiceDialog() {
  const { spec, count } = choiceQuestion.useQuestion();
  // The count as key mounts a new dialog for each question, so autoFocus works again when one
  // question directly replaces another.
  return <ChoiceDialog key={count} spec={spec} onChoose={choiceQuestion.answer} />;
}

/** Serves every question of the client. */
export const choiceDialogHost = { ask: choiceQuestion.ask, dialog: <OpenChoiceDialog /> };

const yesNoCancelQuestion = questionHolder<string, YesNoCancel>(() => "cancel");

/** Serves every question that takes a yes or a no. */
export function YesNoCancelHost() {
  const { spec: message, count } = yesNoCancelQuestion.useQuestion();
  // The question service reaches this dialog only while the host is mounted; unmounting takes the
  // handler away again.
  useEffect(() => {
    setYesNoCancelHandler(yesNoCancelQuestion.ask);
    return () => setYesNoCancelHandler(null);
  }, []);
  // Stands after the hooks, which must run at every render.
  if (message === null) return null;
  const { answer } = yesNoCancelQuestion;
  const buttons = (
    <>
      <TextButton size="dialog" tone="quiet" onClick={() => answer("cancel")}>
        Cancel
      </TextButton>
      <TextButton size="dialog" autoFocus onClick={() => answer("no")}>
        No
      </TextButton>
      <TextButton size="dialog" tone="primary" onClick={() => answer("yes")}>
        Yes
      </TextButton>
    </>
  );
  return (
    <DialogCard
      key={count}
      alert
      title={message}
      actions={buttons}
      onCancel={() => answer("cancel")}
    />
  );
}

export function NoticeDialog({
  title = "Notice",
  message,
  onDismiss,
}: {
  title?: string;
  message: string;
  onDismiss: () => void;
}) {
  const button = (
    <TextButton size="dialog" wide autoFocus onClick={onDismiss}>
      OK
    </TextButton>
  );
  return (
    <DialogCard
      alert
      title={title}
      message={message}
      actions={button}
      onCancel={onDismiss}
      escapeCancels={false}
    />
  );
}
