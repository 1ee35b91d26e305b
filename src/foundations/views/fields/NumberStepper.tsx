import { type FocusEvent, type KeyboardEvent, type MouseEvent, use, useRef, useState } from "react";
import { untypedMark } from "../../model/editing/keyboard";
import {
  parseStepperText,
  stepDecimals,
  stepperWidthChars,
  stepValue,
} from "../../model/editing/numberSteps";
import { type LongUnit, mmPerInch } from "../../model/text/lengths";
import { LengthUnits } from "./lengthUnits";
import styles from "./NumberStepper.module.css";
import { leaveByKey, leaveByPress } from "./propertyRows";
import { Refusal, useRefusal } from "./Refusal";

/**
 * A number field with arrows. What is typed counts when the field is left, as by Enter. A text that
 * is no number stays until then, to be mended; Escape puts the value back.
 */
export function NumberStepper({
  value,
  min,
  max,
  step,
  onCommit,
  allowEmpty = false,
  parseFeet = false,
  unit,
  ariaLabel,
  disabled = false,
  minChars = 0,
  placeholder,
  onEmptyStep,
  id,
}: {
  value: number | null;
  min: number;
  max: number;
  step: number;
  /** Null only when the field may be emptied. */
  onCommit: (value: number | null) => void;
  allowEmpty?: boolean;
  /** The value is a length in inches: shown and typed in the units of the project, or any other. */
  parseFeet?: boolean;
  /** Reads any length, for a value in feet or metres. */
  unit?: LongUnit;
  ariaLabel: string;
  disabled?: boolean;
  minChars?: number;
  placeholder?: string;
  /** Steps of an empty field: several items then move from their own values. */
  onEmptyStep?: (direction: 1 | -1) => void;
  id?: string;
}) {
  const input = useRef<HTMLInputElement>(null);
  /** Until the press that entered the field is over */
  const isEntering = useRef(false);
  /** What is typed; the field follows the value until then. */
  const [draft, setDraft] = useState<string | null>(null);
  const { refusal, refuse, endRefusal } = useRefusal();
  const lengthUnits = use(LengthUnits);
  const inches = parseFeet ? lengthUnits : undefined;
  const isMetric = inches === "mm";
  const toShown = (stored: number) => (isMetric ? Number((stored * mmPerInch).toFixed(4)) : stored);
  const shownStep = isMetric ? Math.max(1, Math.round(10 * step)) : step;
  const shownRange = { min: toShown(min), max: toShown(max) };
  const decimals = stepDecimals(shownStep);
  const shown = shownText(value === null ? null : toShown(value), decimals, isMetric ? 1 : 2);
  const text = draft ?? shown;

  function startEditing(event: FocusEvent<HTMLInputElement>): void {
    leaveByPress(event, event.currentTarget.parentElement);
    endRefusal();
  }

  /** The first press takes hold of the whole number, for the next one to be typed over it. */
  function selectNumber({ currentTarget: field }: MouseEvent<HTMLInputElement>): void {
    if (isEntering.current && field.selectionStart === field.selectionEnd) field.select();
  }

  function type(typed: string): void {
    setDraft(typed === shown ? null : typed);
    endRefusal();
  }

  const parsed = (typed: string, range = { min, max }) =>
    parseStepperText(typed, { ...range, inches, unit });

  function refusalOf(typed: string): string | null {
    if (typed === shown || parsed(typed) !== "invalid") return null;
    return parseFeet || unit ? "Not a length" : "Not a number";
  }

  /**
   * The field may show less than the stored value holds (13 for 12.534), so passing through it
   * must not report what it shows.
   */
  function leave(typed: string): void {
    const result = typed === shown ? null : parsed(typed);
    const problem = refusalOf(typed);
    if (problem) refuse(typed, problem);
    else endRefusal();
    setDraft(null);
    if (typed === shown || result === "invalid") return;
    if (result !== null || allowEmpty) onCommit(result);
  }

  function stepBy(direction: 1 | -1): void {
    const isBlank = text.trim() === "";
    if (isBlank && onEmptyStep) {
      onEmptyStep(direction);
      return;
    }
    const next = stepValue(toShown(stepBase(isBlank)), shownStep, direction, shownRange);
    setDraft(null);
    endRefusal();
    onCommit(isMetric ? next / mmPerInch : next);
  }

  /** Steps start from what is typed, also before it was committed. */
  function stepBase(isBlank: boolean): number {
    const typed = parsed(text, anyNumber);
    return isBlank || typed === "invalid" || typed === null ? (value ?? min) : typed;
  }

  function handleKey(event: KeyboardEvent<HTMLInputElement>): void {
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
    const { value: typed } = event.currentTarget;
    const problem = event.key === "Enter" ? refusalOf(typed) : null;
    if (direction) {
      event.preventDefault();
      stepBy(direction);
    } else if (problem) {
      // It stays to be mended, and a dialog is not confirmed with it.
      refuse(typed, problem);
      event.preventDefault();
    } else leaveByKey(event, shown);
  }

  /**
   * An arrow works for its own field: a press must not leave it and commit what is typed. Nor does it
   * enter the field, where Ctrl+Z would be for the text alone.
   */
  function keepFocus(event: MouseEvent): void {
    event.preventDefault();
    const { activeElement } = document;
    if (activeElement !== input.current) (activeElement as HTMLElement | null)?.blur();
  }

  const chars =
    Math.max(stepperWidthChars(shownRange.min, shownRange.max, shownStep), minChars, 3) + 1;
  return (
    <span className={styles.stepper} data-disabled={disabled || undefined}>
      <input
        ref={input}
        id={id}
        type="text"
        inputMode={decimals > 0 || parseFeet || unit ? "decimal" : "numeric"}
        autoComplete="off"
        spellCheck={false}
        style={{ width: `calc(${chars}ch + 8px)` }}
        aria-label={ariaLabel}
        aria-invalid={refusal !== null || undefined}
        placeholder={placeholder}
        disabled={disabled}
        value={text}
        {...(draft === null && { [untypedMark]: "" })}
        onMouseDown={(event) => {
          isEntering.current = document.activeElement !== event.currentTarget;
        }}
        onClick={selectNumber}
        onFocus={startEditing}
        onChange={(event) => type(event.target.value)}
        onBlur={(event) => leave(event.target.value)}
        onKeyDown={handleKey}
      />
      <span className={styles.arrows}>
        {([1, -1] as const).map((direction) => (
          <button
            key={direction}
            type="button"
            tabIndex={-1}
            aria-label={direction === 1 ? "Increase" : "Decrease"}
            disabled={disabled}
            onMouseDown={keepFocus}
            onClick={() => stepBy(direction)}
          >
            {direction === 1 ? "▴" : "▾"}
          </button>
        ))}
      </span>
      {refusal && <Refusal onEnd={draft === null ? endRefusal : undefined}>{refusal}</Refusal>}
    </span>
  );
}

const anyNumber = { min: -Infinity, max: Infinity };

/** Enough for a sixteenth of an inch. */
const EXACT_DECIMALS = 4;
/** Of any other number: a free drag ends at 60.43515480 inches. */
const ROUNDED_DECIMALS = 3;

/**
 * Somebody who typed 75.5 reads 75.5, also where the arrows move by whole numbers. `typedDecimals` says how
 * many are taken for typed there: sizes in inches have two by chance when they are shown in millimetres.
 */
function shownText(value: number | null, decimals: number, typedDecimals: number): string {
  if (value === null) return "";
  const isShort = Number(value.toFixed(decimals === 0 ? typedDecimals : EXACT_DECIMALS)) === value;
  if (decimals === 0 && !isShort) return String(Math.round(value));
  const most = isShort ? EXACT_DECIMALS : ROUNDED_DECIMALS;
  return String(Number(value.toFixed(Math.max(decimals, most))));
}
