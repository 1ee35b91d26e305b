/*
 * Shows versions as rows, each with a chip to make it current and buttons to rename and delete it.
 * The component changes no version itself: it reports what the user wants through callbacks and
 * draws whatever `rows` holds next. Its only state is the id of the row being renamed, whose chip
 * gives way to a text field until that is left. Deleting passes through the question service
 * first, and a sole remaining row gets a notice instead.
 */
import { Pencil, Plus, Trash2 } from "lucide-react";
import { useRef, useState } from "react";
import { askConfirm, showNotice } from "../../services/questions";
import { leaveByKey, PropertySection, shownInLine, TextInput } from "../fields/propertyRows";
import { useClosingField } from "../fields/useClosingField";
import { HelpButton, RowIconButton, TextButton } from "./buttons";
import styles from "./VersionMenu.module.css";

export interface VersionRow {
  id: string;
  label: string;
  /**
   * Draws the chip as pressed and turns its click into nothing; the usual delete question then
   * also speaks of pins.
   */
  active: boolean;
}

/** The versions of a drawing: make one current, rename, delete, and copy into a new one. */
export function VersionMenu({
  rows,
  currentLabel,
  onSelect,
  onRename,
  onDelete,
  onAdd,
  blockedMessage,
  confirmDelete = deleteQuestion,
  staleLabel,
  onAcceptStale,
  isFollowed = true,
}: {
  rows: readonly VersionRow[];
  currentLabel: string;
  onSelect: (id: string) => void;
  onRename: (id: string, name: string) => void;
  onDelete: (id: string) => void;
  onAdd: () => void;
  /** What is said when the last version would be deleted. */
  blockedMessage: string;
  /**
   * Makes the title of the question from the row; a caller replaces it where the usual wording
   * does not fit.
   */
  confirmDelete?: (row: VersionRow) => string;
  /** Given, with its action, when pinned views lag behind the current version. */
  staleLabel?: string;
  /**
   * Without it the stale button is not drawn, even if a label is given.
   */
  onAcceptStale?: () => void;
  /** Whether tables and other drawings go by this one; nothing goes by a sheet. */
  isFollowed?: boolean;
}) {
  // The order of `rows` matters: the note names the last row as the one others go by, and shows
  // only while that is not active. With Version 1 active out of two, it names Version 2. An empty
  // list gives undefined and no note.
  const last = rows.at(-1);
  // One id for the whole list, so at most one row is a field, and null means none.
  const [renamedId, setRenamedId] = useState<string | null>(null);

  async function deleteVersion(row: VersionRow): Promise<void> {
    // Comes before the question, so that nobody confirms a deletion that is then refused.
    if (rows.length === 1) {
      await showNotice({ title: blockedMessage });
      return;
    }
    // `onDelete` waits for the answer; a declined question ends here without a call.
    if (await askConfirm({ title: confirmDelete(row), confirmLabel: "Delete" })) onDelete(row.id);
  }

  return (
    <div className={styles.menu}>
      <div id="versions-heading">
        <PropertySection
          end={
            <>
              <HelpButton topic="versions" />
              <span className={styles.current}>{currentLabel} · current</span>
            </>
          }
        >
          Versions
        </PropertySection>
      </div>
      {rows.map((row) => (
        <div key={row.id} className={styles.row}>
          {row.id === renamedId ? (
            <RenameField
              label={row.label}
              onRename={(name) => onRename(row.id, name)}
              onEnd={() => setRenamedId(null)}
            />
          ) : (
            <VersionChip row={row} onSelect={onSelect} />
          )}
          <RowIconButton
            icon={Pencil}
            label={`Rename ${row.label}`}
            onClick={() => setRenamedId(row.id)}
          />
          <RowIconButton
            icon={Trash2}
            tone="danger"
            label={`Delete ${row.label}`}
            onClick={() => deleteVersion(row)}
          />
        </div>
      ))}
      <TextButton
        id="add-version"
        tone="quiet"
        title="Copy this version and switch to it."
        onClick={onAdd}
      >
        <Plus size={14} strokeWidth={2} aria-hidden />
        Version
      </TextButton>
      {isFollowed && last && !last.active && (
        <p className={styles.note}>
          Tables and other drawings go by {last.label}; to go on from this one, press + Version.
        </p>
      )}
      {staleLabel && onAcceptStale && (
        <TextButton tone="danger" wide onClick={onAcceptStale}>
          {staleLabel}
        </TextButton>
      )}
    </div>
  );
}

function deleteQuestion({ label, active }: VersionRow): string {
  return active
    ? `Delete ${label}? Pins to it will move to the new current version.`
    : `Delete ${label}?`;
}

/**
 * The active chip stays an enabled button, and its click handler is what holds `onSelect` back.
 */
function VersionChip({ row, onSelect }: { row: VersionRow; onSelect: (id: string) => void }) {
  return (
    <span className={styles.chipCell}>
      <button
        type="button"
        className={`${styles.chip} ${row.active ? styles.chosen : ""}`}
        aria-pressed={row.active}
        title={row.active ? `${row.label} is current` : `Make ${row.label} current`}
        onClick={() => !row.active && onSelect(row.id)}
      >
        {row.label}
      </button>
    </span>
  );
}

/**
 * The box keeps its own text while the user types, and it is read only when the field is left or
 * saved. Each renaming mounts a new box, which starts from the label of that moment.
 */
function RenameField({
  label,
  onRename,
  onEnd,
}: {
  label: string;
  onRename: (name: string) => void;
  onEnd: () => void;
}) {
  const input = useRef<HTMLInputElement>(null);
  function rename(): void {
    // A box that is no longer there reads as an empty name, which is dropped below.
    const name = input.current?.value ?? "";
    // Escape leaves the box with its old name, which needs no renaming.
    if (name.trim() !== "" && name !== shownInLine(label)) onRename(name);
  }
  // Leaving hands over the name and then ends the renaming, which brings the chip back; saving
  // hands it over and does not end the renaming.
  const closing = useClosingField(input, {
    onLeave() {
      rename();
      onEnd();
    },
    onSave: rename,
  });
  return (
    <TextInput
      ref={input}
      aria-label={`Rename ${label}`}
      defaultValue={label}
      onKeyDown={(event) => leaveByKey(event, label)}
      {...closing}
    />
  );
}
