/*
 * Holds the dialogs for saving a project by download and for printing its sheets, along with the
 * text field that name dialogs share. Each dialog is a thin outer component that mounts the real
 * one only while it is open, so the state inside starts afresh at every opening. Nothing is saved
 * or printed here: the result goes to the caller through onSave or onPrint, and closing the dialog
 * is left to the caller too.
 */
import { useEffect, useId, useRef, useState } from "react";
import type { Id, SheetPage } from "../../../foundations/model/scene";
import { HelpButton } from "../../../foundations/views/controls/buttons";
import {
  CancelAndConfirm,
  DialogCard,
  DialogOptions,
} from "../../../foundations/views/dialogs/DialogCard";
import { printPageIds, sheetPageCaption } from "../../../sheets/model/sheetPages";
import styles from "./projectDialogs.module.css";

/** The field that a dialog is about: it has the keyboard from the start, its text selected. */
export function DialogTextField({
  label,
  value,
  onChange,
  ending,
}: {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /** Text that always follows, such as a file's extension. */
  ending?: string;
}) {
  // Ties the label to its input with an id that stays distinct when several fields are mounted.
  const id = useId();
  const input = useRef<HTMLInputElement>(null);
  // Runs once after mounting. Were it to depend on the value, each keystroke would select the
  // whole text again and the next one would overwrite it.
  useEffect(() => {
    input.current?.focus();
    input.current?.select();
  }, []);
  return (
    <div>
      <label className={styles.label} htmlFor={id}>
        {label}
      </label>
      <div className={styles.field}>
        <input
          ref={input}
          id={id}
          value={value}
          spellCheck={false}
          autoComplete="off"
          onChange={(event) => onChange(event.target.value)}
        />
        {ending && <span className={styles.ending}>{ending}</span>}
      </div>
    </div>
  );
}

/** The plain web page's Save: the browser downloads the file under this name. */
export function SaveProjectDialog({
  open,
  ...props
}: {
  open: boolean;
  /**
   * Without the extension, since the field shows ".lumo" after the input.
   */
  suggestedBasename: string;
  onCancel: () => void;
  onSave: (name: string) => void;
}) {
  return open ? <OpenSaveProjectDialog {...props} /> : null;
}

function OpenSaveProjectDialog({
  suggestedBasename,
  onCancel,
  onSave,
}: {
  suggestedBasename: string;
  onCancel: () => void;
  onSave: (name: string) => void;
}) {
  const [name, setName] = useState(suggestedBasename);
  // Passes the text as typed. The ".lumo" beside the field is display only and is not part of the
  // name.
  const save = () => onSave(name);
  const buttons = <CancelAndConfirm label="Save" onCancel={onCancel} onConfirm={save} />;
  return (
    <DialogCard
      title="Save project"
      message="Choose a file name for the download."
      actions={buttons}
      onCancel={onCancel}
    >
      <DialogTextField label="File name" value={name} ending=".lumo" onChange={setName} />
    </DialogCard>
  );
}

interface PrintDialogProps {
  pages: readonly SheetPage[];
  /**
   * May be null; printPageIds decides what the current sheet is then.
   */
  activePageId: Id | null;
  onCancel: () => void;
  onPrint: (pageIds: Id[]) => void;
}

export function PrintDialog({ open, ...props }: PrintDialogProps & { open: boolean }) {
  return open ? <OpenPrintDialog {...props} /> : null;
}

function OpenPrintDialog({ pages, activePageId, onCancel, onPrint }: PrintDialogProps) {
  const [range, setRange] = useState<"all" | "current">("all");
  // Takes the first id of the "current" range, undefined if that range is empty. Then no page is
  // found below, and a sentence replaces the options.
  const [currentId] = printPageIds(pages, activePageId, "current");
  const current = pages.find(({ id }) => id === currentId);
  // Worked out at each render from the range picked, so the ids that go to onPrint are the same
  // ones that decide whether Print is enabled.
  const chosen = printPageIds(pages, activePageId, range);
  const buttons = (
    <CancelAndConfirm
      label="Print"
      disabled={chosen.length === 0}
      onCancel={onCancel}
      onConfirm={() => onPrint(chosen)}
    />
  );
  return (
    <DialogCard
      title="Print"
      titleEnd={<HelpButton topic="export#print" />}
      message="Opens the print window for this computer. The pages match the PDF."
      actions={buttons}
      onCancel={onCancel}
    >
      {current ? (
        <DialogOptions
          caption="Sheets to print"
          options={[
            { value: "all", label: "All sheets", detail: "Every sheet in this drawing" },
            { value: "current", label: "Current sheet", detail: sheetPageCaption(current) },
          ]}
          value={range}
          onChange={setRange}
        />
      ) : (
        <p>This drawing has no sheets.</p>
      )}
    </DialogCard>
  );
}
