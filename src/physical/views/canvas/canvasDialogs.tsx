/*
 * Asks the user for the few typed answers that the plan canvas needs: a real distance, the length
 * of a measurement, the details of a new component, and how to finish a module. The forms with
 * fields keep the typed text in local state, check it on Enter or on a button, and stay open with
 * an error when it is refused. Accepted values go to the caller through callbacks, and closing is
 * left to the caller too. Two forms also act by themselves: the measurement is resized through the
 * store, and a new library folder is requested before the component is reported.
 */
import { type KeyboardEvent, type ReactNode, useId, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { polylineLength } from "../../../foundations/model/geometry/planeGeometry";
import type { Id } from "../../../foundations/model/scene";
import {
  type DisplayUnits,
  formatLength,
  lengthHint,
  parseLength,
} from "../../../foundations/model/text/lengths";
import { HelpButton, TextButton } from "../../../foundations/views/controls/buttons";
import { DialogCard } from "../../../foundations/views/controls/DialogCard";
import { NumberStepper } from "../../../foundations/views/controls/NumberStepper";
import {
  FieldError,
  PropertyRow,
  Select,
  TextInput,
} from "../../../foundations/views/controls/propertyRows";
import {
  buildFolderTree,
  flattenFolderTree,
  folderPathKey,
  listElevationFolders,
  parseFolderPathKey,
} from "../../../library/model/libraryFolders";
import { createElevationFolder } from "../../../library/services/folderMoves";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { NewDrawingModule } from "../../actions/moduleActions";
import styles from "./canvasDialogs.module.css";
import { measureLabel } from "../measuring/measureGestures";
import type { CanvasPage } from "./useCanvasPage";

// ── Scale of a background ────────────────────────────────────────────────────

const calibrationTexts: Record<DisplayUnits, { example: string; hint: string; error: string }> = {
  ftIn: {
    example: `10'-0"`,
    hint: `A number on its own is feet. You can also type inches (") or mm.`,
    error: `Enter a length such as 10'-0", 10' 6 1/2", 126", or 3048 mm.`,
  },
  mm: {
    example: "3048 mm",
    hint: "A number on its own is millimeters. You can also type m or feet and inches.",
    error: `Enter a length such as 3048 mm, 3.048 m, or 10'-0".`,
  },
};

/** Asks how far apart the two picked points really are. */
export function CalibrateScaleDialog({
  units,
  currentInches,
  onApply,
  onCancel,
}: {
  units: DisplayUnits;
  /**
   * Shown in the message only; it doesn't take part in the check.
   */
  currentInches: number;
  /**
   * Called only with a length above zero, in inches whatever unit was typed.
   */
  onApply: (inches: number) => void;
  onCancel: () => void;
}) {
  // Starts empty, with the example as a mere placeholder, so the present length is not offered as
  // an answer.
  const [text, setText] = useState("");
  // Set by a refused attempt and cleared by the next change of the text, so the error doesn't stay
  // while the user corrects it.
  const [isRefused, setIsRefused] = useState(false);
  const { example, hint, error } = calibrationTexts[units];
  const field = useId();

  function apply(): void {
    // The units decide what a bare number means: "10" is ten feet under ftIn and ten millimeters
    // under mm.
    const length = parseLength(text, units);
    // Zero and negative lengths are refused along with unreadable text, because no scale can be
    // derived from them.
    if (length !== null && length > 0) onApply(length);
    else setIsRefused(true);
  }
  return (
    <DialogCard
      title="Calibrate scale"
      titleEnd={<HelpButton topic="measure#calibrate-a-background" />}
      message={`What is the real length between the two points? Right now they measure ${formatLength(currentInches, units)}.`}
      onCancel={onCancel}
      actions={<DialogButtons onCancel={onCancel} onConfirm={apply} confirmLabel="Apply" />}
    >
      <div className={styles.fields}>
        <label htmlFor={field}>Real length</label>
        <TextInput
          id={field}
          autoFocus
          value={text}
          placeholder={example}
          invalid={isRefused}
          onChange={(event) => {
            setText(event.target.value);
            setIsRefused(false);
          }}
          onKeyDown={(event) => {
            // While an input method is composing, Enter accepts the composed characters and must
            // not apply the length. The flag is read from the native event.
            if (event.key === "Enter" && !event.nativeEvent.isComposing) apply();
          }}
        />
        <p className={styles.note}>{hint}</p>
        {isRefused && <FieldError>{error}</FieldError>}
      </div>
    </DialogCard>
  );
}

/**
 * Shared by the dialogs that have one confirming action. onConfirm does the checking, so the
 * button is never disabled.
 */
function DialogButtons({
  onCancel,
  onConfirm,
  confirmLabel,
}: {
  onCancel: () => void;
  onConfirm: () => void;
  confirmLabel: string;
}) {
  return (
    <>
      <TextButton size="dialog" onClick={onCancel}>
        Cancel
      </TextButton>
      <TextButton size="dialog" tone="primary" onClick={onConfirm}>
        {confirmLabel}
      </TextButton>
    </>
  );
}

// ── Length of a measurement ──────────────────────────────────────────────────

/** A length typed over the label of a measurement. */
export function MeasuredLengthEditor({
  page,
  id,
  transform,
  onEnd,
}: {
  page: CanvasPage;
  id: Id;
  transform: ViewTransform;
  onEnd: () => void;
}) {
  // Stands before the early return because hooks have to run on each render.
  const segment = useEditor(({ measureSegment }) => measureSegment);
  const label = measureLabel(page.shapes, id);
  const annotation = page.components.find((item) => item.id === id)?.annotation;
  const points = annotation?.points ?? [];
  // The field needs a label to stand over and at least one run between two points; otherwise
  // nothing is shown.
  if (!label || points.length < 2) return null;
  const runs = points.length - 1;
  // Falls back to the last run when the chosen segment belongs to another measurement. Four points
  // have 3 runs, so run is 2 and the text says "run 3 of 3".
  const run = segment?.id === id ? segment.segment : runs - 1;
  return (
    <LengthField
      place={transform.toScreen(label.at)}
      units={page.units}
      inches={polylineLength(points)}
      onApply={(inches) => {
        // The store answers with a sentence when it refuses. The field then stays open and shows
        // it; without a refusal the editing ends.
        const refusal = editorStore.getState().resizeMeasure(id, inches);
        if (!refusal) onEnd();
        return refusal;
      }}
      onCancel={onEnd}
    >
      Enter resizes the measurement.
      {runs > 1 && ` The total changes through run ${run + 1} of ${runs}.`}
      {annotation?.measure?.labelText !== undefined && (
        <>
          <br />
          The label shows your own text. Change it in Properties.
        </>
      )}
    </LengthField>
  );
}

function LengthField({
  place,
  units,
  inches,
  onApply,
  onCancel,
  children,
}: {
  /**
   * On the screen, used directly as the left and top of the field.
   */
  place: { x: number; y: number };
  units: DisplayUnits;
  inches: number;
  /** Answers with a sentence when the length can't be. */
  onApply: (inches: number) => string | null;
  /**
   * Also called when the field loses focus, so clicking elsewhere drops the typed length.
   */
  onCancel: () => void;
  children: ReactNode;
}) {
  // Fixed when the field opens. It is what the user started from, and Enter compares the text with
  // it even if inches changes meanwhile.
  const [shown] = useState(() => formatLength(inches, units));
  const [text, setText] = useState(shown);
  const [error, setError] = useState<string | null>(null);

  function takeKey(event: KeyboardEvent): void {
    // Keeps typed keys from the elements around the field, whose shortcuts could otherwise act on
    // them.
    event.stopPropagation();
    if (event.key === "Escape") onCancel();
    // Escape leaves here too, as does an Enter that only accepts composed characters.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Unchanged text counts as a cancel. Parsing the displayed length back could resize the
    // measurement by whatever the display had rounded off.
    if (text.trim() === shown) {
      onCancel();
      return;
    }
    const length = parseLength(text, units);
    // Unreadable text never reaches onApply. For a readable length the answer of onApply becomes
    // the error, and null clears it.
    setError(length === null ? `Not a length. ${lengthHint(units)}` : onApply(length));
  }
  return (
    <div
      role="dialog"
      aria-label="Measured length"
      data-ground="raised"
      className={styles.length}
      style={{ left: place.x, top: place.y }}
      onPointerDown={(event) => event.stopPropagation()}
      onDoubleClick={(event) => event.stopPropagation()}
    >
      <span className={styles.caption}>Measured length</span>
      <TextInput
        aria-label="Measured length"
        autoFocus
        value={text}
        invalid={error !== null}
        onFocus={(event) => event.target.select()}
        onChange={(event) => {
          setText(event.target.value);
          // The message belonged to the earlier text, so the first change brings the note back.
          setError(null);
        }}
        onKeyDown={takeKey}
        onBlur={onCancel}
      />
      {error ? <FieldError>{error}</FieldError> : <p className={styles.note}>{children}</p>}
    </div>
  );
}

// ── Drawing modules ──────────────────────────────────────────────────────────

const newFolderChoice = "new";
/**
 * In inches, like the value that the depth stepper commits.
 */
const DEEPEST = 400;

/** Asks what the selected markup is to be called as a component, and where it is filed. */
export function CreateComponentDialog({
  onCancel,
  onCreate,
}: {
  onCancel: () => void;
  /**
   * Gets the trimmed name and maker and a folder path with at least one part.
   */
  onCreate: (module: NewDrawingModule) => void;
}) {
  // The function is passed, not called, so the folders are read once when the dialog opens and not
  // on each render.
  const [folders] = useState(elevationFolderOptions);
  const [name, setName] = useState("");
  const [make, setMake] = useState("");
  // With no folders in the library, the choice starts at a new folder and its two extra fields
  // show at once.
  const [folder, setFolder] = useState(folders[0]?.value ?? newFolderChoice);
  // Key of the folder that the new one goes into. This and folderName are read only while the new
  // folder is chosen, though they keep their values when the user switches away.
  const [parent, setParent] = useState("");
  const [folderName, setFolderName] = useState("");
  const [depth, setDepth] = useState(0);
  const [error, setError] = useState<string | null>(null);

  function create(): void {
    // Checked before anything else, so that an attempt without a name doesn't reach
    // createElevationFolder.
    if (!name.trim()) {
      setError(missingFields);
      return;
    }
    // Either branch ends in a path: an existing folder's key is parsed back, while a new folder's
    // path comes from the call that creates it.
    const category =
      folder === newFolderChoice
        ? createElevationFolder(parseFolderPathKey(parent), folderName)
        : parseFolderPathKey(folder);
    // Two different failures: no path at all means that the folder name was refused, while an
    // empty path means that no folder is given. An empty array counts as true, so it needs a test
    // of its own.
    if (!category) setError("Enter a folder name without slashes.");
    else if (category.length === 0) setError(missingFields);
    else onCreate({ name: name.trim(), category, depth, make: make.trim() });
  }
  return (
    <DialogCard
      title="Create Component"
      message="The drawing is saved at the size you drew."
      smallMessage
      onCancel={onCancel}
      actions={<DialogButtons onCancel={onCancel} onConfirm={create} confirmLabel="Create" />}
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
            {folders.map(({ value, label }) => (
              <option key={value} value={value}>
                {label}
              </option>
            ))}
            <option value={newFolderChoice}>New folder…</option>
          </Select>
        </PropertyRow>
        {folder === newFolderChoice && (
          <>
            <PropertyRow label="Inside">
              <Select
                label="Inside"
                value={parent}
                onChange={setParent}
                options={[{ value: "", label: "Library" }, ...folders]}
              />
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
        <PropertyRow label="Depth">
          <NumberStepper
            ariaLabel="Depth"
            value={depth}
            min={0}
            max={DEEPEST}
            step={0.1}
            onCommit={(inches) => inches !== null && setDepth(inches)}
          />
        </PropertyRow>
        {error && <FieldError>{error}</FieldError>}
      </div>
    </DialogCard>
  );
}

/**
 * Declared below its use without harm: create reads it only on a click, after the module has
 * loaded.
 */
const missingFields = "Name and folder are required.";

function elevationFolderOptions() {
  // A select can hold only strings, so each path is stored as a key that parseFolderPathKey turns
  // back into a path.
  return flattenFolderTree(buildFolderTree(listElevationFolders())).map(({ label, path }) => {
    return { value: folderPathKey(path), label };
  });
}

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
  // Nothing is saved here; each button just reports the choice. Updating has the focus, so Enter
  // picks it.
  return (
    <DialogCard
      title="Done"
      message="Save these pieces into a module."
      onCancel={onCancel}
      actions={
        <div className={styles.choices}>
          <TextButton size="dialog" tone="primary" wide autoFocus onClick={onUpdate}>
            Update Current Module
          </TextButton>
          <TextButton size="dialog" wide onClick={onCreate}>
            Create New Module
          </TextButton>
          <TextButton size="dialog" wide onClick={onCancel}>
            Cancel
          </TextButton>
        </div>
      }
    />
  );
}
