/*
 * Lets the user pick a drawing scale from a list or type it as paper inches per foot. A preset is
 * reported at once, while "Custom…" merely opens a text field that reports when it is left with a
 * readable scale. The list's choice is therefore local state that can run ahead of the stored
 * scale. It falls back when the custom field ends unchanged, and is reset whenever the stored
 * scale or its kind changes.
 */
import { useState } from "react";
import {
  customScaleId,
  drawingScaleLabel,
  drawingScales,
  paperInchesPerFootText,
  parseScaleText,
  scaleChoiceOf,
} from "../../model/paper/paperScales";
import { leaveByKey, Options, Select, TextInput } from "./propertyRows";
import { Refusal, useRefusal } from "./Refusal";
import styles from "./ScalePicker.module.css";
import { isWindowLeft } from "./useClosingField";

const unsetChoice = "unset";

/** The scale of a drawing: a preset, or typed paper inches that stand for one foot. */
export function ScalePicker({
  scale,
  onChange,
  allowUnset = false,
  onUnset,
  custom = false,
  hint,
  showLabel = true,
  id,
}: {
  /** Model inches per paper inch. */
  scale: number | null;
  /**
   * The flag keeps a typed scale apart from a preset of equal value; it comes back in as `custom`.
   */
  onChange: (scale: number, options: { custom: boolean }) => void;
  allowUnset?: boolean;
  onUnset?: () => void;
  /** The scale was typed, even if a preset has the same value. */
  custom?: boolean;
  hint?: string;
  showLabel?: boolean;
  id?: string;
}) {
  const stored = scaleChoiceOf(scale, allowUnset, custom);
  // Joins scale and choice, so that going from a preset to a typed scale of the same size also
  // counts as a change.
  const source = `${scale} ${stored}`;
  const [choice, setChoice] = useState(stored);
  const [shownSource, setShownSource] = useState(source);
  // Setting state during render makes React render again before it draws the children, so no
  // outdated choice appears. The comparison ends the loop.
  if (shownSource !== source) {
    setShownSource(source);
    setChoice(stored);
  }

  // "Custom…" matches no preset, so it changes the list and reports nothing yet.
  function choose(next: string): void {
    setChoice(next);
    if (next === unsetChoice) onUnset?.();
    const preset = drawingScales.find(({ id: presetId }) => presetId === next);
    if (preset) onChange(preset.scale, { custom: false });
  }

  return (
    <div className={styles.scale}>
      <Select id={id} label="Scale" value={choice} onChange={choose}>
        {allowUnset && <option value={unsetChoice}>Not Set</option>}
        <Options options={scaleOptions} />
        <option value={customScaleId}>Custom…</option>
      </Select>
      {choice === customScaleId && (
        <CustomScaleField
          key={source}
          {...{ scale, onChange }}
          autoFocus={stored !== customScaleId}
          onUnchanged={() => setChoice(stored)}
        />
      )}
      {showLabel && scale !== null && (
        <span className={styles.note}>{drawingScaleLabel(scale)}</span>
      )}
      {hint && <span className={styles.note}>{hint}</span>}
    </div>
  );
}

function CustomScaleField({
  scale,
  onChange,
  autoFocus,
  onUnchanged,
}: {
  scale: number | null;
  onChange: (scale: number, options: { custom: boolean }) => void;
  autoFocus: boolean;
  /** The field was left, and the scale is still the one that it was. */
  onUnchanged: () => void;
}) {
  const stored = scale === null ? "" : paperInchesPerFootText(scale);
  const [text, setText] = useState(stored);
  const { refusal, refuse, endRefusal } = useRefusal();

  /** The text is rounded: reading an untouched one would change the scale it stands for. */
  function finish(typed: string): void {
    // Scale 47 reads "0.2553", which would parse to about 47.004.
    const read = typed === stored ? null : parseScaleText(typed);
    if (read !== null) {
      onChange(read, { custom: true });
      return;
    }
    // Blank or untouched text closes the field through onUnchanged. A refused one leaves it open,
    // so that the message has a place to stand.
    setText(stored);
    if (typed === stored || typed.trim() === "") onUnchanged();
    else refuse(typed, "Not a scale");
  }

  return (
    <span className={styles.custom}>
      <TextInput
        aria-label="Paper inches per foot"
        placeholder="3/64"
        title="Paper inches that equal 1 foot, e.g. 3/64 or 1/8"
        value={text}
        invalid={refusal !== null}
        autoFocus={autoFocus}
        onFocus={({ currentTarget: field }) => {
          endRefusal();
          // Text that still equals the stored one is selected whole, ready to be typed over.
          if (text === stored) field.select();
        }}
        onChange={(event) => setText(event.target.value)}
        onBlur={({ target }) => !isWindowLeft(target) && finish(target.value)}
        onKeyDown={(event) => leaveByKey(event, stored)}
      />
      ″ = 1′-0″
      {refusal && (
        <Refusal
          onEnd={() => {
            // Once the message has had its time, the list returns to the stored choice.
            endRefusal();
            onUnchanged();
          }}
        >
          {refusal}
        </Refusal>
      )}
    </span>
  );
}

const scaleOptions = drawingScales.map(({ id, label }) => ({ value: id, label }));
