import { ChevronDown } from "lucide-react";
import {
  type ComponentProps,
  type FocusEvent,
  type KeyboardEvent,
  memo,
  type ReactNode,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from "react";
import { drawingLabels } from "../../model/canvas/viewKinds";
import { untypedMark } from "../../model/editing/keyboard";
import type { SelectOption } from "../../model/editing/propertyFields";
import type { PhysicalView } from "../../model/scene";
import styles from "./propertyRows.module.css";
import { isOnMenuBar } from "./useClosingField";

/**
 * The rows that every inspector is made of. The `vdr-` names are style hooks: an inspector that
 * must lay out a row by hand uses them and stays in line with the others.
 */

/** The heading of an inspector, with jump chips or a help button at its end. */
export function PropertyHeading({ children, end }: { children: ReactNode; end?: ReactNode }) {
  return (
    <div className={styles.headingRow}>
      <h2 className="vdr-head">{children}</h2>
      {end}
    </div>
  );
}

/** The caption that opens a group of rows. */
export function PropertySection({ children, end }: { children: ReactNode; end?: ReactNode }) {
  return (
    <div className={styles.captionRow}>
      <h3 className="vdr-section">{children}</h3>
      {end}
    </div>
  );
}

export function PropertyRow({
  label,
  top = false,
  children,
}: {
  label: string;
  /** Aligns the label with the top of a tall control. */
  top?: boolean;
  children: ReactNode;
}) {
  return (
    <div className={`vdr-row ${top ? "vdr-top" : ""}`}>
      <span className="vdr-label">{label}</span>
      <div className="vdr-control">{children}</div>
    </div>
  );
}

/** In dialogs: a control under its label. The control carries its own accessible name. */
export function FormField({ label, children }: { label: string; children: ReactNode }) {
  return (
    <div className={styles.formField}>
      <span aria-hidden>{label}</span>
      {children}
    </div>
  );
}

/** Number fields side by side, each behind its letter: X Y Z, or W H D. */
export function GeometryRow({
  pairs,
}: {
  pairs: readonly { letter: string; control: ReactNode }[];
}) {
  return (
    <div className="vdr-row vdr-geom">
      {pairs.map(({ letter, control }) => (
        <div key={letter} className="vdr-geom-pair">
          <span className="vdr-geom-letter">{letter}</span>
          {control}
        </div>
      ))}
    </div>
  );
}

/** A check box behind its label; the whole row is the target. */
export function CheckboxRow({
  id,
  label,
  checked,
  onChange,
  disabled = false,
  indeterminate = false,
}: {
  id?: string;
  label: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  disabled?: boolean;
  indeterminate?: boolean;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className="vdr-row">
      <span className="vdr-label">{label}</span>
      <CheckBox
        id={id}
        checked={checked}
        indeterminate={indeterminate}
        disabled={disabled}
        onChange={onChange}
      />
    </label>
  );
}

/** A bare check box with a third, mixed state. */
export function CheckBox({
  id,
  checked,
  onChange,
  indeterminate = false,
  disabled,
  label,
}: {
  id?: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
  indeterminate?: boolean;
  disabled?: boolean;
  /** The accessible name, where no label element stands round the box. */
  label?: string;
}) {
  const box = useRef<HTMLInputElement>(null);
  // On every drawing: the browser clears the state by itself when the box is pressed.
  useLayoutEffect(() => {
    if (box.current) box.current.indeterminate = indeterminate;
  });
  return (
    <input
      ref={box}
      type="checkbox"
      id={id}
      className="vdr-check"
      aria-label={label}
      checked={checked}
      disabled={disabled}
      onChange={() => onChange(!checked)}
    />
  );
}

/** A text field leaves Undo to the project until something is typed in it. */
function useTypingMark() {
  const [isTyped, setTyped] = useState(false);
  return { mark: isTyped ? null : { [untypedMark]: "" }, setTyped };
}

/** A one-line text box in the look of all fields. Takes whatever an input element takes. */
export function TextInput({
  invalid,
  capitals = false,
  offers = [],
  className = "",
  onFocus,
  onChange,
  ...input
}: ComponentProps<"input"> & {
  invalid?: boolean;
  /** Letters become capitals as they are typed. */
  capitals?: boolean;
  /** Texts to pick instead of typing them; the browser lists those that go on what is typed. */
  offers?: readonly string[];
}) {
  const listId = useId();
  const { mark, setTyped } = useTypingMark();
  const field = (
    <input
      type="text"
      autoComplete="off"
      spellCheck={false}
      {...mark}
      {...input}
      onChange={(event) => {
        setTyped(true);
        if (capitals && !(event.nativeEvent as InputEvent).isComposing) raiseLetters(event.target);
        onChange?.(event);
      }}
      onFocus={(event) => {
        setTyped(false);
        leaveByPress(event);
        onFocus?.(event);
      }}
      aria-invalid={invalid || undefined}
      list={offers.length > 0 ? listId : undefined}
      className={`${styles.field} ${className}`}
    />
  );
  if (offers.length === 0) return field;
  return (
    <>
      {field}
      <datalist id={listId}>
        {offers.map((text) => (
          <option key={text} value={text} />
        ))}
      </datalist>
    </>
  );
}

/** A text that comes back changed would send the caret to the end: so it is changed in the field. */
function raiseLetters(field: HTMLInputElement): void {
  const { selectionStart, selectionEnd, value } = field;
  const raised = value.toUpperCase();
  if (raised === value) return;
  field.value = raised;
  field.setSelectionRange(selectionStart, selectionEnd);
}

export function TextArea({
  className = "",
  onFocus,
  onChange,
  ...area
}: ComponentProps<"textarea">) {
  const { mark, setTyped } = useTypingMark();
  return (
    <textarea
      rows={2}
      {...mark}
      {...area}
      onChange={(event) => {
        setTyped(true);
        onChange?.(event);
      }}
      onFocus={(event) => {
        setTyped(false);
        leaveByPress(event);
        onFocus?.(event);
      }}
      className={`${styles.field} ${styles.area} ${className}`}
    />
  );
}

/** A drop-down. Options that need groups, or an entry of their own, come as children. */
export function Select({
  label,
  value,
  onChange,
  options = [],
  children,
  ...select
}: {
  /** The accessible name. */
  label?: string;
  value: string;
  onChange: (value: string) => void;
  options?: readonly SelectOption[];
  children?: ReactNode;
} & Pick<ComponentProps<"select">, "id" | "disabled" | "title" | "className">) {
  const list = useRef<HTMLSelectElement>(null);
  // The browser shows the first option for a value that none has, and then nobody can choose it.
  useLayoutEffect(() => {
    if (list.current && list.current.value !== value) list.current.selectedIndex = -1;
  });
  return (
    <span className={`${styles.select} ${select.className ?? ""}`}>
      <select
        {...select}
        ref={list}
        className={styles.field}
        aria-label={label}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      >
        {children}
        <Options options={options} />
      </select>
      <ChevronDown size={14} strokeWidth={2} aria-hidden />
    </span>
  );
}

/** Some of the entries of a select field, where others stand beside them. */
export function Options({ options }: { options: readonly SelectOption[] }) {
  return options.map(({ value, label }) => (
    <option key={value} value={value}>
      {label}
    </option>
  ));
}

interface OptionGroup {
  label: string;
  options: readonly { id: string; label: string }[];
}

/** Entries under their headings. There may be thousands: a key press elsewhere must not draw them anew. */
export const OptionGroups = memo(function OptionGroups({
  groups,
}: {
  groups: readonly OptionGroup[];
}) {
  return groups
    .filter(({ options }) => options.length > 0)
    .map(({ label, options }) => (
      // Two signals may have one name.
      <optgroup key={`${label} ${options[0]?.id}`} label={label}>
        <Options options={options.map(({ id, label: text }) => ({ value: id, label: text }))} />
      </optgroup>
    ));
});

/** What is wrong with the input of the field above it. */
export function FieldError({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className={styles.error}>
      {children}
    </p>
  );
}

/**
 * A text box that keeps what is typed to itself until it is left. Whatever comes of the text, the box
 * then shows the value again.
 */
export function DraftTextInput({
  value,
  onCommit,
  onDraft,
  ...input
}: {
  value: string;
  /** Only for a text that differs from the value by more than the blanks around it. */
  onCommit: (text: string) => void;
  /** Tells what is being typed; null when the box shows the value. */
  onDraft?: (text: string | null) => void;
} & Omit<ComponentProps<typeof TextInput>, "value" | "onChange" | "onBlur" | "onKeyDown">) {
  const [draft, setDraft] = useState<string | null>(null);
  const [shownValue, setShownValue] = useState(value);
  if (shownValue !== value) {
    setShownValue(value);
    setDraft(null);
  }

  function showDraft(text: string | null): void {
    setDraft(text);
    onDraft?.(text);
  }

  return (
    <TextInput
      {...input}
      value={draft ?? value}
      {...(draft === null && { [untypedMark]: "" })}
      onChange={({ target }) =>
        showDraft(target.value === shownInLine(value) ? null : target.value)
      }
      onBlur={(event) => {
        const text = event.target.value;
        showDraft(null);
        if (text.trim() !== shownInLine(value).trim()) onCommit(text);
      }}
      onKeyDown={(event) => leaveByKey(event, value)}
    />
  );
}

/**
 * A name under its caption. A blank or unchanged text is not committed: an emptied name would
 * leave a drawing that no list can show.
 */
export function InlineTextField({
  label,
  value,
  onCommit,
  id,
}: {
  label: string;
  value: string;
  onCommit: (text: string) => void;
  id?: string;
}) {
  return (
    <div className={styles.inline}>
      <span className="vdr-section">{label}</span>
      <DraftTextInput
        id={id}
        aria-label={label}
        value={value}
        onCommit={(text) => {
          if (text.trim() !== "") onCommit(text.trim());
        }}
      />
    </div>
  );
}

/** As a field of one line shows it. A text that still reads so has not been touched. */
export function shownInLine(text: string): string {
  return text.replace(/[\r\n]/g, "");
}

/** Enter leaves a field, which commits it; Escape first puts the old text back. */
export function leaveByKey(event: KeyboardEvent<HTMLInputElement>, oldText: string): void {
  if (event.key !== "Enter" && event.key !== "Escape") return;
  if (event.key === "Escape") event.currentTarget.value = oldText;
  event.currentTarget.blur();
}

/**
 * To be called when a field takes the focus. A press elsewhere then leaves the field before anything
 * acts on that press: a drawing may select another item by it, and what was typed is meant for this
 * one. Presses on `own`, such as the arrows of the field, leave it alone.
 */
export function leaveByPress(
  { currentTarget: field }: FocusEvent<HTMLElement>,
  own: Element | null = field,
): void {
  function leave(event: Event): void {
    const target = event.target as Node;
    if (own?.contains(target) || isOnMenuBar(target)) return;
    stopListening();
    field.blur();
  }
  function stopListening(): void {
    document.removeEventListener("pointerdown", leave, true);
  }
  document.addEventListener("pointerdown", leave, true);
  field.addEventListener("blur", stopListening, { once: true });
}

/** The look of every button that goes to another drawing. */
export const jumpChipClass = styles.jumpChip ?? "";

/** One chip for each other drawing that shows the selected item. */
export function PlaceJumpChips<Place extends PhysicalView | "schematic">({
  places,
  onJump,
}: {
  places: readonly Place[];
  onJump: (place: Place) => void;
}) {
  if (places.length === 0) return null;
  return (
    <div className={styles.chips}>
      {places.map((place) => (
        <button key={place} type="button" className={jumpChipClass} onClick={() => onJump(place)}>
          {drawingLabels[place]}
        </button>
      ))}
    </div>
  );
}
