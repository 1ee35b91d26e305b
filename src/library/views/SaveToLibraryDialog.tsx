/*
 * Renders a form with just the fields named in `missing`, and merges what is typed there with the
 * initial details. Parts without a place choose one folder of the elevation tree, while other
 * kinds choose a category and a sub-category by name. Each field keeps its own state, and nothing
 * is checked until Save. Then completeDetails returns either the finished record, which goes to
 * onSave, or a message, which is shown in the dialog. A new folder is created during that step,
 * before the record is handed over.
 */
import { useState } from "react";
import { CancelAndConfirm, DialogCard } from "../../foundations/views/dialogs/DialogCard";
import {
  FieldError,
  FormField,
  Select,
  TextInput,
} from "../../foundations/views/fields/propertyRows";
import { type LibraryDetails, libraryFolders } from "../model/libraryChoices";
import type { LibraryKind } from "../model/libraryFile";
import {
  buildFolderTree,
  type FolderNode,
  type FolderPath,
  folderPathKey,
  listElevationFolders,
  parseFolderPathKey,
} from "../model/libraryFolders";
import { cleanFolderPath } from "../model/libraryItems";
import { createElevationFolder } from "../services/folderMoves";
import { libraryState } from "../services/libraryState";
import { FolderOptions, folderRefusal, ParentFolderSelect } from "./FolderDialogs";
import { NameChoiceField, noChoice, useUserLibrary } from "./libraryControls";

/**
 * Asks for what an item still lacks before it goes into the user's library. Show it only while it
 * is open: every opening then starts with empty fields.
 */
export function SaveToLibraryDialog({
  kind,
  nameLabel,
  initial,
  missing,
  onCancel,
  onSave,
}: {
  kind: LibraryKind;
  nameLabel: string;
  initial: LibraryDetails;
  /** From `missingLibraryFields`; the other fields stay as they are. */
  missing: readonly (keyof LibraryDetails)[];
  onCancel: () => void;
  onSave: (details: LibraryDetails) => void;
}) {
  // This subscription also serves FolderFields, which reads the library state directly and is
  // drawn again along with the dialog.
  const library = useUserLibrary();
  const [name, setName] = useState("");
  const [manufacturer, setManufacturer] = useState("");
  const [category, setCategory] = useState(noChoice);
  const [subcategory, setSubcategory] = useState(noChoice);
  // The function form runs on the first drawing only, so a later change of the library does not
  // overwrite what the user has chosen.
  const [folder, setFolder] = useState(() => knownFolder(initial));
  const [error, setError] = useState("");

  // Goes by the prop and not by what has been typed, so a field does not vanish as soon as it is
  // filled.
  const lacks = (field: keyof LibraryDetails) => missing.includes(field);
  const isUnfiled = lacks("category") || lacks("subcategory");
  // One folder choice answers for both category and sub-category, so the two name fields stay
  // hidden whenever this holds.
  const asksForFolder = kind === "elevation-parts" && isUnfiled;
  const choices = libraryFolders(kind, library);
  // The category whose sub-categories are offered: the one being chosen here if it was missing,
  // else the given one.
  const mainFolder = lacks("category") ? category.name.trim() : initial.category;

  /** The complete details, or what keeps them from being saved. Makes the new folder, if one is named. */
  function completeDetails(): LibraryDetails | string {
    // Values are trimmed here and not while typing, so " Brevik " is saved as "Brevik" and a name
    // of spaces counts as empty below.
    const details: LibraryDetails = {
      ...(initial.folder && { folder: initial.folder }),
      name: (lacks("name") ? name : initial.name).trim(),
      manufacturer: (lacks("manufacturer") ? manufacturer : initial.manufacturer).trim(),
      category: mainFolder,
      subcategory: lacks("subcategory") ? subcategory.name.trim() : initial.subcategory,
    };
    if (asksForFolder) {
      // Creating a folder changes the library state at once and yields its path; a refused name
      // yields no path.
      const path = folder.isNew
        ? createElevationFolder(parseFolderPathKey(folder.parent), folder.name)
        : parseFolderPathKey(folder.key);
      if (!path) return folderRefusal(folder.isNew ? folder.name : "");
      // An empty array is truthy, so the check above lets it through. It stands for the blank
      // entry of the select.
      if (path.length === 0) return "Choose a folder.";
      // Category and sub-category take the first two levels, while the folder keeps the whole
      // path. ["Mounts", "Truss"] fills both; ["Racks"] alone leaves the sub-category "".
      const [main = "", sub = ""] = path;
      Object.assign(details, { category: main, subcategory: sub, folder: path });
    }
    // A folder is enough by itself, since a part directly in "Racks" has no sub-category. Without
    // a folder both names are needed.
    const isFiled = details.folder || (details.category && details.subcategory);
    return details.name && details.manufacturer && isFiled ? details : "Fill in every field.";
  }

  // A string is the reason for a refusal and an object is the result. The message stays until the
  // next refusal replaces it, and closing the dialog after a save is left to onSave.
  function save(): void {
    const result = completeDetails();
    if (typeof result === "string") setError(result);
    else onSave(result);
  }

  return (
    <DialogCard
      title="Save to library"
      message="These details are still missing."
      smallMessage
      onCancel={onCancel}
      actions={<CancelAndConfirm label="Save" onCancel={onCancel} onConfirm={save} />}
    >
      {lacks("name") && (
        <FormField label={nameLabel}>
          <TextInput
            autoFocus
            aria-label={nameLabel}
            value={name}
            onChange={(event) => setName(event.target.value)}
          />
        </FormField>
      )}
      {lacks("manufacturer") && (
        <FormField label="Manufacturer">
          <TextInput
            autoFocus={!lacks("name")}
            aria-label="Manufacturer"
            offers={choices.manufacturers}
            value={manufacturer}
            onChange={(event) => setManufacturer(event.target.value)}
          />
        </FormField>
      )}
      {asksForFolder && <FolderFields value={folder} onChange={setFolder} />}
      {!asksForFolder && lacks("category") && (
        <NameChoiceField
          label="Category"
          emptyLabel="Choose…"
          names={choices.categories}
          value={category}
          onChange={(choice) => {
            // `category` is still the choice before this one. Going from "Racks" to "Mounts" drops
            // a sub-category that belonged to "Racks"; typing "St" after "S" keeps it, because
            // both choices are new.
            setCategory(choice);
            // Typing on changes only the name of the new one.
            if (!choice.isNew || !category.isNew) setSubcategory(noChoice);
          }}
        />
      )}
      {!asksForFolder && lacks("subcategory") && (
        <NameChoiceField
          label="Sub-category"
          // Nothing can lie in a folder that is only being named.
          {...(lacks("category") && category.isNew
            ? { names: [] }
            : { names: choices.subcategories.get(mainFolder) ?? [], emptyLabel: "Choose…" })}
          value={subcategory}
          onChange={setSubcategory}
        />
      )}
      {error && <FieldError>{error}</FieldError>}
    </DialogCard>
  );
}

/** A folder of the parts, or a new one inside another. */
type FolderChoice =
  | { isNew: false /** Blank while none is chosen */; key: string }
  | { isNew: true; parent: string; name: string };

/**
 * Stands among the folder keys as the value of an option, beside "" for no choice, so one select
 * can carry all three cases.
 */
const newFolder = "__new__";

function elevationFolders(): FolderNode[] {
  return buildFolderTree(listElevationFolders(libraryState()));
}

/**
 * Finds the folder to preselect. A path that is not among the known folders gives the blank key,
 * so the select shows "Choose…" instead of a value it has no option for.
 */
function knownFolder({ folder, category, subcategory }: LibraryDetails): FolderChoice {
  const given: FolderPath = cleanFolderPath(folder ?? []);
  // The folder wins over the names. Only when it is absent, or empty after cleaning, are category
  // and sub-category read as a path: "Racks" and "" give the key "Racks".
  const key = folderPathKey(given.length > 0 ? given : cleanFolderPath([category, subcategory]));
  const isKnown = listElevationFolders(libraryState()).some((path) => folderPathKey(path) === key);
  return { isNew: false, key: isKnown ? key : "" };
}

/**
 * Keeps no state of its own: each edit hands a whole FolderChoice up. Typing a name keeps the
 * parent, whereas going back to an existing folder drops both.
 */
function FolderFields({
  value,
  onChange,
}: {
  value: FolderChoice;
  onChange: (choice: FolderChoice) => void;
}) {
  const folders = elevationFolders();
  return (
    <>
      <FormField label="Folder">
        <Select
          label="Folder"
          value={value.isNew ? newFolder : value.key}
          onChange={(key) =>
            onChange(
              key === newFolder ? { isNew: true, parent: "", name: "" } : { isNew: false, key },
            )
          }
        >
          <option value="">Choose…</option>
          <FolderOptions folders={folders} />
          <option value={newFolder}>New folder…</option>
        </Select>
      </FormField>
      {value.isNew && (
        <>
          <FormField label="Inside">
            <ParentFolderSelect
              folders={folders}
              value={value.parent}
              onChange={(parent) => onChange({ ...value, parent })}
            />
          </FormField>
          <FormField label="New folder">
            <TextInput
              aria-label="New folder"
              value={value.name}
              onChange={(event) => onChange({ ...value, name: event.target.value })}
            />
          </FormField>
        </>
      )}
    </>
  );
}
