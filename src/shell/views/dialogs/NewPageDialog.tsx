/*
 * Asks for the name of a new page and, when the caller passes source options, whether the page
 * starts fresh or as a duplicate. A further question, how the cable numbers go on, appears only if
 * those options ask for it. The mounted dialog keeps the answers in its own state and hands them
 * over as one choice on confirming; the caller does the rest. The tables at the end hold the
 * wording, and the contents picked decide which cable number options are offered.
 */
import { useState } from "react";
import {
  CancelAndConfirm,
  DialogCard,
  DialogOptions,
} from "../../../foundations/views/dialogs/DialogCard";
import { DialogTextField } from "./projectDialogs";

/** Lets the user start a new page from the one that is shown. */
export interface NewPageSourceOptions {
  defaultSeedFromActive?: boolean;
  freshLabel?: string;
  duplicateLabel?: string;
  duplicateDetail?: string;
  /** Also asks how the cable numbers go on. */
  cableNumbers?: boolean;
}

/**
 * A fresh page offers "continue" and "restart", a duplicate "continue" and "keep". Only "continue"
 * fits both, which is why it is the starting value.
 */
type CableNumbersChoice = "continue" | "restart" | "keep";

export interface NewPageChoice {
  name: string;
  seedFromActive: boolean;
  /**
   * Left out altogether when the dialog did not ask about cable numbers.
   */
  cableNumbers?: CableNumbersChoice;
}

interface NewPageDialogProps {
  title: string;
  label?: string;
  description?: string;
  defaultValue: string;
  confirmLabel?: string;
  sourceOptions?: NewPageSourceOptions | null;
  onCancel: () => void;
  onConfirm: (choice: NewPageChoice) => void;
}

export function NewPageDialog({ open, ...props }: NewPageDialogProps & { open: boolean }) {
  // Built anew each time, so that a cancelled edit never comes back.
  return open ? <OpenNewPageDialog {...props} /> : null;
}

function OpenNewPageDialog({
  title,
  label = "Name",
  description,
  defaultValue,
  confirmLabel = "Create",
  sourceOptions,
  onCancel,
  onConfirm,
}: NewPageDialogProps) {
  const [name, setName] = useState(defaultValue);
  const [contents, setContents] = useState<Contents>(
    sourceOptions?.defaultSeedFromActive ? "duplicate" : "fresh",
  );
  const [cableNumbers, setCableNumbers] = useState<CableNumbersChoice>("continue");

  function confirm(): void {
    // A blank name falls back on the default: with "Plan 2" as default, " Hall " gives "Hall" and
    // "  " gives "Plan 2". Without source options the page is not seeded, whatever the state says.
    onConfirm({
      name: name.trim() || defaultValue.trim() || defaultValue,
      seedFromActive: Boolean(sourceOptions) && contents === "duplicate",
      ...(sourceOptions?.cableNumbers && { cableNumbers }),
    });
  }
  const buttons = <CancelAndConfirm label={confirmLabel} onCancel={onCancel} onConfirm={confirm} />;
  return (
    <DialogCard
      title={title}
      message={description}
      smallMessage
      actions={buttons}
      onCancel={onCancel}
    >
      <DialogTextField label={label} value={name} onChange={setName} />
      {sourceOptions && (
        <DialogOptions
          caption="Contents"
          options={contentsOptions(sourceOptions)}
          value={contents}
          onChange={(value) => {
            setContents(value);
            // The other contents may lack the picked option. Without this reset, "restart" picked
            // for a fresh page would stay in the state after a switch to "duplicate", shown by no
            // option but still sent on confirming.
            setCableNumbers("continue");
          }}
        />
      )}
      {sourceOptions?.cableNumbers && (
        <DialogOptions
          caption="Cable numbers"
          options={cableNumberOptions[contents]}
          value={cableNumbers}
          onChange={setCableNumbers}
        />
      )}
    </DialogCard>
  );
}

type Contents = "fresh" | "duplicate";

/**
 * The `as const` keeps the two values as literal types that match Contents; otherwise they would
 * widen to string.
 */
function contentsOptions(options: NewPageSourceOptions) {
  return [
    { value: "fresh", label: options.freshLabel ?? "Start fresh", detail: "Empty drawing" },
    {
      value: "duplicate",
      label: options.duplicateLabel ?? "Duplicate current",
      detail: options.duplicateDetail ?? "Copy what’s on the active drawing",
    },
  ] as const;
}

const cableNumberOptions: Record<
  Contents,
  readonly { value: CableNumbersChoice; label: string; detail: string }[]
> = {
  fresh: [
    {
      value: "continue",
      label: "Continue numbering",
      detail: "New wires use the next numbers in the project.",
    },
    {
      value: "restart",
      label: "Start over at 001",
      detail: "This page begins at 001. The letters stay the signal's prefix.",
    },
  ],
  duplicate: [
    {
      value: "continue",
      label: "Continue numbering",
      detail: "New wires get the next numbers.",
    },
    {
      value: "keep",
      label: "Keep the same numbers",
      detail: "These numbers will show on both pages.",
    },
  ],
};
