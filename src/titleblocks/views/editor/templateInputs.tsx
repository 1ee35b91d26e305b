import { type KeyboardEvent, type ReactNode, useRef, useState } from "react";
import { stepValue } from "../../../foundations/model/editing/numberSteps";
import type { Rect4 } from "../../../foundations/model/scene";
import { parseInchField } from "../../../foundations/model/text/lengths";
import { CheckBox, TextInput } from "../../../foundations/views/fields/propertyRows";
import type { RectSide } from "../../model/editing/regionEdits";
import styles from "./templateInputs.module.css";

/** Controls side by side, four in a row */
export function InputGrid({ children }: { children: ReactNode }) {
  return <div className={styles.grid}>{children}</div>;
}

/** A control under its label */
export function LabelledInput({
  label,
  width = 1,
  children,
}: {
  label: string;
  /** Columns of the grid that it takes */
  width?: 1 | 2 | 3 | 4;
  children: ReactNode;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the control inside
    <label className={styles.labelled} style={{ gridColumn: `span ${width}` }}>
      <span>{label}</span>
      {children}
    </label>
  );
}

export function CheckInput({
  label,
  name,
  checked,
  onChange,
}: {
  label: string;
  /** The accessible name, where the label says too little */
  name?: string;
  checked: boolean;
  onChange: (checked: boolean) => void;
}) {
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the check box inside is the control
    <label className={styles.check}>
      <CheckBox label={name} checked={checked} onChange={onChange} />
      {label}
    </label>
  );
}

interface LiveInputProps {
  label: string;
  /** The accessible name, where the label says too little */
  name?: string;
  value: number;
  step?: number;
  width?: 1 | 2;
  onChange: (value: number) => void;
}

/**
 * A number that counts while it is typed, so that the preview follows. A text that is none brings
 * the value back that the field had before.
 */
function LiveInput({
  label,
  name = label,
  value,
  step = 0.01,
  width,
  onChange,
  read,
}: LiveInputProps & { read: (text: string) => number | null }) {
  const [typed, setTyped] = useState<string | null>(null);
  const before = useRef(value);

  function type(text: string): void {
    setTyped(text);
    if (text.trim() !== "") onChange(read(text) ?? before.current);
  }

  function stepByKey(event: KeyboardEvent): void {
    const direction = { ArrowUp: 1, ArrowDown: -1 }[event.key] as 1 | -1 | undefined;
    if (!direction) return;
    event.preventDefault();
    setTyped(null);
    onChange(stepValue(value, step, direction, { min: -Infinity, max: Infinity }));
  }

  return (
    <LabelledInput label={label} width={width}>
      <TextInput
        inputMode="decimal"
        autoComplete="off"
        aria-label={name}
        value={typed ?? String(Number(value.toFixed(4)))}
        onFocus={() => {
          before.current = value;
        }}
        onChange={(event) => type(event.target.value)}
        onKeyDown={stepByKey}
        onBlur={() => setTyped(null)}
      />
    </LabelledInput>
  );
}

/** A length in inches, typed as any length. */
export function InchInput(props: LiveInputProps) {
  return <LiveInput {...props} read={parseInchField} />;
}

/** A count, or another number without a length. */
export function NumberInput(props: LiveInputProps) {
  return <LiveInput {...props} read={readNumber} />;
}

const readNumber = (text: string) => (Number.isFinite(Number(text)) ? Number(text) : null);

/** Sizes, weights and spacings: what is typed on the way to a number, such as 0, must not count. */
export function SizeInput({
  onChange,
  isLength = true,
  ...input
}: LiveInputProps & { isLength?: boolean }) {
  const Input = isLength ? InchInput : NumberInput;
  return <Input {...input} onChange={(value) => value > 0 && onChange(value)} />;
}

const boxSides = ["Left", "Bottom", "Right", "Top"] as const;

export function BoxInputs({
  of,
  value,
  onChange,
}: {
  /** For the accessible names, where several boxes are shown */
  of?: string;
  value: Rect4;
  onChange: (box: Rect4, side: RectSide) => void;
}) {
  return (
    <InputGrid>
      {boxSides.map((side, i) => (
        <InchInput
          key={side}
          label={side}
          name={of && `${side} of the ${of}`}
          value={value[i] ?? 0}
          onChange={(edge) => onChange(value.with(i, edge) as Rect4, i as RectSide)}
        />
      ))}
    </InputGrid>
  );
}
