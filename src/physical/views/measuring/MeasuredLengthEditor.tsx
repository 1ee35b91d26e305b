/*
 * Puts a text field where a measurement's label is drawn and resizes the measurement to the length
 * typed there. The outer component finds the label, the points and the run that will change; the
 * inner field handles text, keys and errors. Enter sends a parsed length to the store, which may
 * answer with a refusal: that sentence then shows under the field, which stays open. Success,
 * Escape or an unchanged text ends the editing through `onEnd`.
 */
import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import type { ViewTransform } from "../../../foundations/model/canvas/camera";
import { polylineLength } from "../../../foundations/model/geometry/planeGeometry";
import type { Id } from "../../../foundations/model/scene";
import {
  type DisplayUnits,
  formatLength,
  lengthHint,
  parseLength,
} from "../../../foundations/model/text/lengths";
import { FieldError, TextInput } from "../../../foundations/views/fields/propertyRows";
import { useClosingField } from "../../../foundations/views/fields/useClosingField";
import { editorStore, useEditor } from "../../../store/editorStore";
import type { CanvasPage } from "../canvas/useCanvasPage";
import styles from "./MeasuredLengthEditor.module.css";
import { measureLabel } from "./measureGestures";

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
  const segment = useEditor(({ measureSegment }) => measureSegment);
  const label = measureLabel(page.shapes, id);
  const annotation = page.components.find((item) => item.id === id)?.annotation;
  const points = annotation?.points ?? [];
  // Nothing to edit when the label isn't among the page's shapes or there is no run to measure.
  if (!label || points.length < 2) return null;
  const runs = points.length - 1;
  // Runs count from 0. A segment stored for another measurement is ignored and the last run taken:
  // four points make 3 runs, so `run` is 2 and the note reads "run 3 of 3".
  const run = segment?.id === id ? segment.segment : runs - 1;
  return (
    <LengthField
      place={transform.toScreen(label.at)}
      units={page.units}
      inches={polylineLength(points)}
      onApply={(inches) => {
        // Null from the store means it was resized, and the editor closes. A sentence is handed
        // back to the field as its error.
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
  place: { x: number; y: number };
  units: DisplayUnits;
  inches: number;
  /** Answers with a sentence when the length can't be. */
  onApply: (inches: number) => string | null;
  onCancel: () => void;
  children: ReactNode;
}) {
  // Fixed when the field opens, so a later render with other inches neither overwrites the typing
  // nor changes what Enter compares with.
  const [shown] = useState(() => formatLength(inches, units));
  const [text, setText] = useState(shown);
  const [error, setError] = useState<string | null>(null);
  const input = useRef<HTMLInputElement>(null);
  // A length waits for Enter, also while the project is saved.
  const closing = useClosingField(input, { onLeave: onCancel, onSave() {} });

  function takeKey(event: KeyboardEvent): void {
    // Keeps keys typed here from reaching the key handlers of parent components.
    event.stopPropagation();
    if (event.key === "Escape") onCancel();
    // An Enter that confirms an input method's composition is part of typing and must not apply
    // the length.
    if (event.key !== "Enter" || event.nativeEvent.isComposing) return;
    // Enter on the untouched text closes without resizing, so the measurement isn't set to a value
    // read back from its own formatted text.
    if (text.trim() === shown) {
      onCancel();
      return;
    }
    const length = parseLength(text, units);
    // `onApply` answers null on success, which clears the error. Zero isn't stopped here: whatever
    // parses is passed on, and the answer decides.
    setError(length === null ? `Not a length. ${lengthHint(units)}` : onApply(length));
  }
  // Presses and double clicks stop at this box, so handlers of parent components don't take them
  // as meant for the drawing. The error takes the place of the note until the text changes.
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
        ref={input}
        aria-label="Measured length"
        value={text}
        invalid={error !== null}
        onChange={(event) => {
          setText(event.target.value);
          setError(null);
        }}
        onKeyDown={takeKey}
        {...closing}
      />
      {error ? <FieldError>{error}</FieldError> : <p className={styles.note}>{children}</p>}
    </div>
  );
}
