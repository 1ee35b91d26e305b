/*
 * Lets the user pick where an item or a folder goes, or name a new folder and pick its parent. The
 * choice lives in local state and goes to a callback of the caller, which does the changing and
 * answers at once with true or false: true closes the dialog, false keeps it open with a message.
 * The tree of rows works with folder paths, while the drop-down works with string keys, so
 * folderPathKey and parseFolderPathKey translate at its edges.
 */
import { ChevronRight } from "lucide-react";
import { useState } from "react";
import { CancelAndConfirm, DialogCard } from "../../foundations/views/dialogs/DialogCard";
import { DialogList, DialogListRow } from "../../foundations/views/dialogs/DialogList";
import {
  FieldError,
  FormField,
  Select,
  TextInput,
} from "../../foundations/views/fields/propertyRows";
import {
  canMoveFolder,
  type FolderNode,
  type FolderPath,
  flattenFolderTree,
  folderPathKey,
  parseFolderPathKey,
  pathStartsWith,
} from "../model/libraryFolders";
import { samePath } from "../model/libraryItems";
import { folderNameProblem } from "../services/folderMoves";
import styles from "./FolderDialogs.module.css";

/**
 * Only a label for the user. In paths the library itself is the empty array, so a folder that
 * happens to have this name is not mixed up with it.
 */
const rootName = "Library";

/** Asks where an item or a folder goes. */
export function MoveToFolderDialog({
  name,
  current = null,
  folders,
  movingFolder,
  allowRoot = true,
  onMove,
  onClose,
}: {
  name: string;
  /** Where an item lies now; a folder can't go to where it is. */
  current?: FolderPath | null;
  folders: readonly FolderNode[];
  /** Given when a folder moves: it can't go into itself, nor to where it is. */
  movingFolder?: FolderPath;
  /**
   * False disables the row of the library itself and leaves the folders below it selectable.
   */
  allowRoot?: boolean;
  /** Answers whether it has moved; else the dialog stays open, and says so. */
  onMove: (path: FolderPath) => boolean;
  onClose: () => void;
}) {
  // Null means nothing is chosen yet and keeps Move disabled. The empty path is a real choice, the
  // library itself, and counts as one because an empty array is truthy.
  const [chosen, setChosen] = useState(current);
  const [isRefused, setRefused] = useState(false);
  // Without a moving folder no row is blocked by this test, so for an item only allowRoot limits
  // the choice.
  const isBlocked = (path: FolderPath) =>
    Boolean(movingFolder && !canMoveFolder(movingFolder, path));
  function choose(path: FolderPath): void {
    setChosen(path);
    // The refusal was about the destination chosen before, so a new choice takes the message away.
    setRefused(false);
  }
  function move(): void {
    if (!chosen) return;
    // The answer must come synchronously: the dialog closes only on true, and on false it keeps
    // the choice so that the user can try another folder.
    if (onMove(chosen)) onClose();
    else setRefused(true);
  }
  // Shared by the rows at every depth. Each FolderTreeRow spreads its own props into its children
  // and replaces only the folder, so the whole tree reports to the one choice held here.
  const rows = { isBlocked, chosen, onChoose: choose };
  return (
    <DialogCard
      title={`Move “${name.trim() || "item"}”`}
      message="Choose the destination folder."
      onCancel={onClose}
      actions={
        <CancelAndConfirm label="Move" disabled={!chosen} onCancel={onClose} onConfirm={move} />
      }
    >
      <DialogList>
        <DialogListRow
          isChosen={chosen?.length === 0}
          disabled={!allowRoot || isBlocked([])}
          onClick={() => choose([])}
        >
          {rootName}
        </DialogListRow>
        {folders.map((folder) => (
          <FolderTreeRow key={folder.name} folder={folder} {...rows} />
        ))}
      </DialogList>
      {isRefused && (
        <FieldError>Items can't lie that deep. Choose a folder further out.</FieldError>
      )}
    </DialogCard>
  );
}

interface FolderRowProps {
  folder: FolderNode;
  isBlocked: (path: FolderPath) => boolean;
  chosen: FolderPath | null;
  onChoose: (path: FolderPath) => void;
}

/** A folder, and those inside it once it is unfolded. */
function FolderTreeRow(props: FolderRowProps) {
  const { folder, isBlocked, chosen, onChoose } = props;
  const { name, path, children } = folder;
  // Unfolds just the folders around the chosen one. With ["A", "B"] chosen, the row of ["A"]
  // opens, as 2 > 1 and the path starts with it, while the row of ["A", "B"] stays folded, as 2 >
  // 2 is false. This runs only when a row mounts, so later choices fold or unfold nothing that is
  // on screen. Folding a row unmounts those inside it, and they work this out anew when they come
  // back.
  const [isOpen, setIsOpen] = useState(
    () => chosen !== null && chosen.length > path.length && pathStartsWith(chosen, path),
  );
  return (
    <>
      <div className={styles.row}>
        {children.length > 0 ? (
          <button
            type="button"
            className={styles.expander}
            aria-expanded={isOpen}
            aria-label={`${isOpen ? "Collapse" : "Expand"} ${name}`}
            onClick={() => setIsOpen(!isOpen)}
          >
            <ChevronRight size={12} strokeWidth={2.5} aria-hidden />
          </button>
        ) : (
          <span className={styles.expander} />
        )}
        <DialogListRow
          isChosen={chosen !== null && samePath(path, chosen)}
          disabled={isBlocked(path)}
          onClick={() => onChoose(path)}
        >
          {name}
        </DialogListRow>
      </div>
      {isOpen && (
        <div className={styles.inside}>
          {children.map((child) => (
            <FolderTreeRow {...props} key={child.name} folder={child} />
          ))}
        </div>
      )}
    </>
  );
}

export function NewFolderDialog({
  folders,
  initialParent,
  onCreate,
  onClose,
}: {
  folders: readonly FolderNode[];
  initialParent: FolderPath;
  /** Answers whether the folder could be made; else the dialog stays open, and says why. */
  onCreate: (parent: FolderPath, name: string) => boolean;
  onClose: () => void;
}) {
  // Kept as a key because the drop-down's values are strings; create() turns it back into a path.
  // The initial parent is read once, so a later change of that prop does not overwrite what the
  // user has picked.
  const [parent, setParent] = useState(() => folderPathKey(initialParent));
  const [name, setName] = useState("");
  const [error, setError] = useState("");

  function create(): void {
    // A name of nothing but spaces ends here, and onCreate is not called.
    if (!name.trim()) setError("Folder name is required.");
    else if (onCreate(parseFolderPathKey(parent), name.trim())) onClose();
    else setError(folderRefusal(name));
  }

  return (
    <DialogCard
      title="New folder"
      message="Add it anywhere in the library."
      smallMessage
      onCancel={onClose}
      actions={<CancelAndConfirm label="Create" onCancel={onClose} onConfirm={create} />}
    >
      <FormField label="Inside">
        <ParentFolderSelect folders={folders} value={parent} onChange={setParent} />
      </FormField>
      <FormField label="Name">
        <TextInput
          autoFocus
          aria-label="Folder name"
          value={name}
          invalid={error !== ""}
          onChange={(event) => {
            setName(event.target.value);
            // Typing removes the message and the invalid mark until Create is pressed again.
            setError("");
          }}
        />
        {error && <FieldError>{error}</FieldError>}
      </FormField>
    </DialogCard>
  );
}

/** Why a new folder with this name could not be made. */
export function folderRefusal(name: string): string {
  // The name is asked about first. Only when it has no problem of its own is the folder around it
  // taken as the reason.
  return folderNameProblem(name) ?? "The folder around it is gone. Choose another one.";
}

/** Any folder, or the library itself; values are folder keys. */
export function ParentFolderSelect({
  folders,
  value,
  onChange,
}: {
  folders: readonly FolderNode[];
  value: string;
  onChange: (key: string) => void;
}) {
  return (
    <Select label="Parent folder" value={value} onChange={onChange}>
      <option value="">{rootName}</option>
      <FolderOptions folders={folders} />
    </Select>
  );
}

/** The entries of a drop-down with all folders; values are folder keys. */
export function FolderOptions({ folders }: { folders: readonly FolderNode[] }) {
  // Nested folders become one flat run of options. The label is also the React key, so labels have
  // to differ from one another.
  return flattenFolderTree(folders).map(({ label, path }) => (
    <option key={label} value={folderPathKey(path)}>
      {label}
    </option>
  ));
}
