/*
 * Draws a table with one row for each control and one column for each state. The list of rows
 * pairs a control's name with the states it has beyond the four shared ones and with a function
 * that draws it for a given state. ControlStates crosses rows with columns and calls that function
 * just where the control has the state; the other cells stay empty. The draw functions set on,
 * disabled, mixed and error through props. Hover, press and focus are only named on the cell, and
 * forceStates later turns that name into a look.
 */
import { Columns2, Trash2 } from "lucide-react";
import type { ReactNode } from "react";
import {
  HelpButton,
  IconButton,
  PillButton,
  RowIconButton,
  SmallPillButton,
  TextButton,
} from "../../src/foundations/views/controls/buttons";
import { ColorField } from "../../src/foundations/views/fields/ColorField";
import { NumberStepper } from "../../src/foundations/views/fields/NumberStepper";
import {
  CheckBox,
  jumpChipClass,
  Select,
  TextInput,
} from "../../src/foundations/views/fields/propertyRows";
import { FrameAllIcon, SnapIcon, WireToolIcon } from "../../src/foundations/views/markup/toolIcons";
import styles from "./gallery.module.css";

/**
 * The order here is the order of the table's columns. State is derived from this list, so a new
 * entry also needs a heading before the code type-checks.
 */
const columns = ["rest", "hover", "active", "on", "focus", "disabled", "mixed", "error"] as const;
type State = (typeof columns)[number];

const headings: Record<State, string> = {
  rest: "At rest",
  hover: "Hover",
  active: "Pressed",
  on: "On / chosen",
  focus: "Keyboard focus",
  disabled: "Disabled",
  mixed: "Mixed",
  error: "Error",
};

interface Row {
  /**
   * Serves as the React key of the table row too, so two rows must not share a name.
   */
  name: string;
  note: string;
  /** States that the control has; it always has the others of `everyControl`. */
  also?: readonly State[];
  /**
   * Called once for each cell that is shown. A state that the function does not test looks the
   * same as "rest" until forceStates has marked the cell's elements.
   */
  draw: (state: State) => ReactNode;
}

/**
 * Typed as a list of State and not as a narrower tuple, so that includes() accepts any column.
 */
const everyControl: readonly State[] = ["rest", "hover", "active", "focus"];
/**
 * Handler for samples whose value is fixed by their column: a click reports here and changes
 * nothing, so the sample keeps the state it stands for.
 */
const nothing = () => {};
const connectors = [{ value: "phoenix", label: "Phoenix" }];

/**
 * A state that draw handles must also stand in `also`, or its cell stays empty: testing for "on"
 * has no effect in a row that does not list it.
 */
const rows: readonly Row[] = [
  {
    name: "Button",
    note: "24 px in panels, 32 px in the header and dialogs",
    also: ["on", "disabled"],
    draw: (state) => (
      <TextButton disabled={state === "disabled"} active={state === "on"}>
        {state === "on" ? "Signals" : "Assign"}
      </TextButton>
    ),
  },
  {
    name: "Primary button",
    note: "one per dialog or screen",
    also: ["disabled"],
    draw: (state) => (
      <TextButton tone="primary" disabled={state === "disabled"}>
        Create
      </TextButton>
    ),
  },
  {
    name: "Quiet button",
    note: "commands beside other content",
    also: ["disabled"],
    draw: (state) => (
      <TextButton tone="quiet" disabled={state === "disabled"}>
        Remove
      </TextButton>
    ),
  },
  {
    name: "Caution, danger",
    note: "amber asks for attention, red destroys",
    also: ["disabled"],
    // Both buttons share one cell and so one state; a forced state reaches them together, since
    // forceStates marks all descendants of the cell.
    draw: (state) => (
      <>
        <TextButton tone="caution" disabled={state === "disabled"}>
          Edit
        </TextButton>
        <TextButton tone="danger" disabled={state === "disabled"}>
          Delete
        </TextButton>
      </>
    ),
  },
  {
    name: "Tool button",
    note: "32 px; the tool in hand is the brightest thing",
    also: ["on", "disabled"],
    draw: (state) => (
      <IconButton
        icon={WireToolIcon}
        title="Wire"
        shortcut="W"
        active={state === "on"}
        disabled={state === "disabled"}
      />
    ),
  },
  {
    name: "Toggle button",
    note: "lasting settings: the soft tone",
    also: ["on", "disabled"],
    // The title follows the same test as `active`, so the name says "Snap on" exactly where the
    // button is drawn as on.
    draw: (state) => (
      <IconButton
        icon={SnapIcon}
        title={state === "on" ? "Snap on" : "Snap off"}
        tone="soft"
        toggle
        active={state === "on"}
        disabled={state === "disabled"}
      />
    ),
  },
  {
    name: "Button on paper",
    note: "frame-coloured, floats over the drawing",
    // Takes no state, because the row has just the four shared ones: the cells hold the same
    // markup and differ by the forced look alone.
    draw: () => (
      <span className={styles.paper}>
        <IconButton icon={FrameAllIcon} title="Frame all" surface="panel" />
      </span>
    ),
  },
  {
    name: "Row button, help",
    note: "24 px targets",
    also: ["disabled"],
    // The help button is left out of the disabled cell, which therefore shows the delete button
    // alone.
    draw: (state) => (
      <>
        <RowIconButton icon={Trash2} label="Delete" tone="danger" disabled={state === "disabled"} />
        {state !== "disabled" && <HelpButton topic="wires" />}
      </>
    ),
  },
  {
    name: "Pill",
    note: "layout switch",
    also: ["on"],
    draw: (state) => (
      <PillButton active={state === "on"} onClick={nothing}>
        <Columns2 size={12} strokeWidth={2} />
        Double
      </PillButton>
    ),
  },
  {
    name: "View tab",
    note: "24 px, 11 px text",
    also: ["on"],
    draw: (state) => (
      <SmallPillButton active={state === "on"} onClick={nothing}>
        Elevation
      </SmallPillButton>
    ),
  },
  {
    name: "Text field",
    note: "edge 3:1, value 12 px",
    also: ["disabled", "mixed", "error"],
    // The placeholder can be passed in all columns because a field with a value hides it; only the
    // mixed column starts without one. The default value leaves the field uncontrolled, so it can
    // be typed in.
    draw: (state) => (
      <TextInput
        aria-label="ID"
        defaultValue={state === "mixed" ? "" : "DSP-1"}
        placeholder="Mixed"
        disabled={state === "disabled"}
        invalid={state === "error"}
      />
    ),
  },
  {
    name: "Number stepper",
    note: "arrow keys step too",
    also: ["disabled", "mixed"],
    // Null stands for "no common value" and goes with the placeholder. Elsewhere the value is 4,
    // inside the range 1 to 99, and it stays 4 because onCommit stores nothing.
    draw: (state) => (
      <NumberStepper
        ariaLabel="Quantity"
        value={state === "mixed" ? null : 4}
        min={1}
        max={99}
        step={1}
        placeholder="Mixed"
        disabled={state === "disabled"}
        onCommit={nothing}
      />
    ),
  },
  {
    name: "Select",
    note: "",
    also: ["disabled", "mixed"],
    // The extra option exists just in the mixed column and has the same value that is passed as
    // chosen there, so the two conditions must change together. In the other columns the value is
    // "phoenix", the one entry of the connectors.
    draw: (state) => (
      <Select
        label="Connector"
        value={state === "mixed" ? "" : "phoenix"}
        options={connectors}
        disabled={state === "disabled"}
        onChange={nothing}
      >
        {state === "mixed" && <option value="">Mixed</option>}
      </Select>
    ),
  },
  {
    name: "Colour field",
    note: "swatch 24 px, opens the picker",
    also: ["disabled", "mixed"],
    // Here placeholder is a flag, not a text as in the other fields; the colour is passed along in
    // the mixed column as well.
    draw: (state) => (
      <ColorField
        bare
        label="Line"
        color="#2f7bff"
        alpha={1}
        placeholder={state === "mixed"}
        disabled={state === "disabled"}
        onChange={nothing}
      />
    ),
  },
  {
    name: "Check box",
    note: "the whole 24 px row is the target",
    also: ["on", "disabled", "mixed"],
    // The state is a single value, so checked and indeterminate are never both true. The label
    // encloses the box, which makes a click on the text count for the box.
    draw: (state) => (
      // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
      <label className={styles.choice}>
        <CheckBox
          checked={state === "on"}
          indeterminate={state === "mixed"}
          disabled={state === "disabled"}
          onChange={nothing}
        />
        Label
      </label>
    ),
  },
  {
    name: "Radio button",
    note: "",
    also: ["on", "disabled"],
    // The radio buttons have no group name, so choosing one does not clear the one in another
    // column.
    draw: (state) => (
      <label className={styles.choice}>
        <input type="radio" defaultChecked={state === "on"} disabled={state === "disabled"} />
        All sheets
      </label>
    ),
  },
  {
    name: "Jump chip",
    note: "goes to another drawing",
    draw: () => (
      <button type="button" className={jumpChipClass}>
        Elevation
      </button>
    ),
  },
];

/** Every control in every state that it has. Hover, press and focus are forced on the sample. */
export function ControlStates() {
  // A pressed control is under the pointer as well, so the cell for "active" carries two words,
  // "hover active". The rules made by forceStates match single words of that list, and thus both
  // the hover and the press rules apply. Words such as "rest" or "on" match none of those rules.
  return (
    <table className={styles.states}>
      <thead>
        <tr>
          <th />
          {columns.map((state) => (
            <th key={state}>{headings[state]}</th>
          ))}
        </tr>
      </thead>
      <tbody>
        {rows.map((row) => (
          <tr key={row.name}>
            <th>
              {row.name}
              <small>{row.note}</small>
            </th>
            {columns.map((state) => (
              <td key={state} data-state={state === "active" ? "hover active" : state}>
                {(everyControl.includes(state) || row.also?.includes(state)) && (
                  <span className={styles.sample}>{row.draw(state)}</span>
                )}
              </td>
            ))}
          </tr>
        ))}
      </tbody>
    </table>
  );
}
