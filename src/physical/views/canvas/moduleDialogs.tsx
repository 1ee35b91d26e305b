/*
 * Two dialogs for saving drawn markup as a library module: one collects its name, manufacturer,
 * folder and missing dimension, the other asks whether to update the current module or create a
 * new one. Neither saves the module or closes itself; they report to callbacks, and the parent has
 * to take them off the screen. Creating is the one step with an effect of its own, as it may make
 * a library folder before the callback runs.
 */
import { useState } from "react";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { CancelAndConfirm, DialogCard } from "../../../foundations/views/dialogs/DialogCard";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import {
  FieldError,
  PropertyRow,
  Select,
  TextInput,
} from "../../../foundations/views/fields/propertyRows";
import {
  buildFolderTree,
  flattenFolderTree,
  folderPathKey,
  listElevationFolders,
  parseFolderPathKey,
} from "../../../library/model/libraryFolders";
import { createElevationFolder } from "../../../library/services/folderMoves";
import { libraryState } from "../../../library/services/libraryState";
import {
  FolderOptions,
  folderRefusal,
  ParentFolderSelect,
} from "../../../library/views/FolderDialogs";
import type { NewDrawingModule } from "../../actions/moduleActions";
import styles from "./moduleDialogs.module.css";

/**
 * Shares the Folder select with the path keys of real folders, so it works only as long as no
 * folder has this very key.
 */
const newFolderChoice = "new";
/**
 * In inches, as is the value that the stepper commits.
 */
const DEEPEST = 400;

/** Asks what the selected markup is to be called as a component, and where it is filed. */
export function CreateComponentDialog({
  away,
  onCancel,
  onCreate,
}: {
  /** The side that the drawing doesn't show */
  away: "Depth" | "Width";
  onCancel: () => void;
  onCreate: (module: NewDrawingModule) => void;
}) {
  // Read once, when the dialog opens: the list stays the same while it is open, even if the
  // library changes.
  const [folders] = useState(() => buildFolderTree(listElevationFolders(libraryState())));
  const [name, setName] = useState("");
  const [make, setMake] = useState("");
  // Starts on the first folder of the tree. A library without folders starts on the new folder
  // choice, which also shows the fields for its parent and name.
  const [folder, setFolder] = useState(() => {
    const [first] = flattenFolderTree(folders);
    return first ? folderPathKey(first.path) : newFolderChoice;
  });
  const [parent, setParent] = useState("");
  const [folderName, setFolderName] = useState("");
  const [depth, setDepth] = useState(0);
  const [error, setError] = useState<string | null>(null);

  // The name is checked before the folder is touched, so a blank name never leaves a new folder
  // behind. Both name and manufacturer are trimmed on the way out; an empty manufacturer is
  // accepted.
  function create(): void {
    if (!name.trim()) {
      setError(missingFields);
      return;
    }
    // Three outcomes: nothing when the new folder was refused, an empty path when the key stands
    // for no folder, else the path to file under. The next lines tell them apart, and the refusal
    // has to be tested first because it has no length to read.
    const category =
      folder === newFolderChoice
        ? createElevationFolder(parseFolderPathKey(parent), folderName)
        : parseFolderPathKey(folder);
    if (!category) setError(folderRefusal(folderName));
    else if (category.length === 0) setError(missingFields);
    else onCreate({ name: name.trim(), category, depth, make: make.trim() });
  }
  return (
    <DialogCard
      title="Create Component"
      message="The drawing is saved at the size you drew."
      smallMessage
      onCancel={onCancel}
      actions={<CancelAndConfirm label="Create" onCancel={onCancel} onConfirm={create} />}
    >
      <div className={styles.fields}>
        <PropertyRow label="Name">
          <TextInput
            aria-label="Name"
            autoFocus
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </PropertyRow>
        <PropertyRow label="Manufacturer">
          <TextInput
            aria-label="Manufacturer"
            value={make}
            onChange={(event) => setMake(event.target.value)}
          />
        </PropertyRow>
        <PropertyRow label="Folder">
          <Select label="Folder" value={folder} onChange={setFolder}>
            <FolderOptions folders={folders} />
            <option value={newFolderChoice}>New folder…</option>
          </Select>
        </PropertyRow>
        {folder === newFolderChoice && (
          <>
            <PropertyRow label="Inside">
              <ParentFolderSelect folders={folders} value={parent} onChange={setParent} />
            </PropertyRow>
            <PropertyRow label="New folder">
              <TextInput
                aria-label="New folder"
                value={folderName}
                onChange={(event) => setFolderName(event.target.value)}
              />
            </PropertyRow>
          </>
        )}
        <PropertyRow label={away}>
          <NumberStepper
            ariaLabel={away}
            value={depth}
            min={0}
            max={DEEPEST}
            step={0.1}
            parseFeet
            onCommit={(inches) => inches !== null && setDepth(inches)}
          />
        </PropertyRow>
        {error && <FieldError>{error}</FieldError>}
      </div>
    </DialogCard>
  );
}

/**
 * Declared below the component that uses it, which works because `create` reads it only on a
 * click, after the module has been evaluated.
 */
const missingFields = "Name and folder are required.";

/** Ends the editing of a drawing module. */
export function ModuleDoneDialog({
  onCancel,
  onUpdate,
  onCreate,
}: {
  onCancel: () => void;
  onUpdate: () => void;
  onCreate: () => void;
}) {
  // Closing the card and pressing the Cancel button go to the same callback, so the parent need
  // not tell them apart.
  return (
    <DialogCard
      title="Done"
      message="Save these pieces into a module."
      onCancel={onCancel}
      actions={
        <div className={styles.answers}>
          <TextButton wide size="dialog" tone="primary" autoFocus onClick={onUpdate}>
            Update Current Module
          </TextButton>
          <TextButton wide size="dialog" onClick={onCreate}>
            Create New Module
          </TextButton>
          <TextButton wide size="dialog" onClick={onCancel}>
            Cancel
          </TextButton>
        </div>
      }
    />
  );
}
