/*
 * Holds the small controls that the signal tables build their rows from: a line sample, the
 * editors for line look and wire prefix, and a field for new entries. The editors keep no value of
 * their own; they show what they are given and report changes, so the caller has to store them and
 * pass them back. The new-entry field is the exception and holds its text until it is added. A
 * check on a format's connectors tells copper from fibre.
 */
import { type ReactNode, useState } from "react";
import type { Id, SignalFormat, SignalLineStyle } from "../../../foundations/model/scene";
import { TextButton } from "../../../foundations/views/controls/buttons";
import { ColorField } from "../../../foundations/views/fields/ColorField";
import { NumberStepper } from "../../../foundations/views/fields/NumberStepper";
import { Select, TextInput } from "../../../foundations/views/fields/propertyRows";
import {
  copperConnectors,
  fiberConnectors,
} from "../../../signals/model/standards/defaultStandards";
import { type LineStyle, signalDashArray } from "../../../signals/model/standards/signalLookups";
import { wireWidth } from "../../model/drawing/wireStyle";
import styles from "./signals.module.css";

/** Pieces that the tables of the Signals window share. */

type LineLook = Pick<LineStyle, "color" | "lineStyle" | "lineWeight">;

/** A line as wires of the signal have it. */
export function LineSwatch({ color, lineStyle, lineWeight }: LineLook) {
  // The dashes are worked out from this scaled width, not from the weight alone, so the pattern
  // fits the thickness of the line drawn.
  const width = wireWidth * lineWeight;
  return (
    <svg width={44} height={12} className={styles.swatch} aria-hidden="true">
      <path
        d="M1 6H43"
        stroke={color}
        strokeWidth={width}
        strokeDasharray={signalDashArray(lineStyle, width)?.join(" ")}
        strokeLinecap={lineStyle === "solid" ? "round" : "butt"}
      />
    </svg>
  );
}

/**
 * Has to offer every style that can be stored, since the chosen value is cast to SignalLineStyle
 * without a check.
 */
const lineStyleOptions: readonly { value: SignalLineStyle; label: string }[] = [
  { value: "solid", label: "Solid" },
  { value: "dashed", label: "Dashed" },
  { value: "dotted", label: "Dotted" },
  { value: "dashDot", label: "Dash-dot" },
];

/** Colour, style and weight of the wires of a signal or format. */
export function LineStyleControls({
  label,
  look: { color, lineStyle, lineWeight },
  onChange,
}: {
  label: string;
  look: LineLook;
  /**
   * Carries just the property that was touched, such as the colour alone. The caller merges it
   * into the look.
   */
  onChange: (change: Partial<LineLook>) => void;
}) {
  return (
    <span className={styles.line}>
      <ColorField
        bare
        showOpacity={false}
        label={`${label} colour`}
        color={color}
        alpha={1}
        onChange={(next) => onChange({ color: next })}
      />
      <Select
        className={styles.lineStyle}
        label={`${label} line style`}
        value={lineStyle}
        options={lineStyleOptions}
        onChange={(next) => onChange({ lineStyle: next as SignalLineStyle })}
      />
      <NumberStepper
        ariaLabel={`${label} line weight`}
        value={lineWeight}
        min={0.25}
        max={6}
        step={0.25}
        onCommit={(next) => next !== null && onChange({ lineWeight: next })}
      />
    </span>
  );
}

const LONGEST_PREFIX = 4;

/** The letters before the number of a wire, as far as they may be typed: "A-1 b" gives "A1b". */
function wirePrefixText(text: string): string {
  // Strips first and cuts second: "A-1 b2c" becomes "A1b2c" and then "A1b2". The other way round,
  // the dash and the space would use up two of the four places and leave "A1".
  return text.replace(/[^A-Za-z0-9]/g, "").slice(0, LONGEST_PREFIX);
}

export function WirePrefixInput({
  label,
  value = "",
  placeholder,
  title,
  onChange,
}: {
  label: string;
  value?: string;
  placeholder?: string;
  title?: string;
  /**
   * Gets the cleaned text on each keystroke. Because the field shows the stored value, a refused
   * character disappears as soon as it is typed.
   */
  onChange: (prefix: string) => void;
}) {
  return (
    <TextInput
      className={styles.prefix}
      aria-label={`${label} wire # prefix`}
      value={value}
      {...{ placeholder, title }}
      onChange={({ target }) => onChange(wirePrefixText(target.value))}
    />
  );
}

/** Whether wires of the format can end at copper jacks, or at fibre ones. */
export function formatHasJackKind(
  { defaultConnector = "", connectors = [] }: SignalFormat,
  kind: "copper" | "fiber",
): boolean {
  const jacks: readonly Id[] = kind === "copper" ? copperConnectors : fiberConnectors;
  // One matching connector is enough, and the default counts even if the list does not name it. A
  // format with jacks of both kinds answers true to both questions.
  return [defaultConnector, ...connectors].some((id) => jacks.includes(id));
}

/** Adds an entry to a list under the name that is typed. */
export function NewEntryField({
  label,
  placeholder,
  button,
  buttonId,
  onAdd,
  children,
}: {
  label: string;
  placeholder: string;
  button: string;
  buttonId: string;
  onAdd: (name: string) => void;
  /** Further choices, before the button */
  children?: ReactNode;
}) {
  const [name, setName] = useState("");
  // Checks for a blank name itself, because Enter gets here without the button and so is not
  // stopped by its disabled state.
  function add(): void {
    if (!name.trim()) return;
    // Passes the name as typed, with any spaces around it; trimming serves only the test for blank
    // text.
    onAdd(name);
    setName("");
  }
  return (
    <div className={styles.newEntry}>
      <TextInput
        aria-label={label}
        placeholder={placeholder}
        value={name}
        onChange={(event) => setName(event.target.value)}
        onKeyDown={(event) => event.key === "Enter" && add()}
      />
      {children}
      <TextButton id={buttonId} disabled={!name.trim()} onClick={add}>
        {button}
      </TextButton>
    </div>
  );
}
