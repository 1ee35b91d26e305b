/*
 * Provides labelled rows for a choice, a number and a group of toggles. They hold no state: values
 * come in as props, and changes go out through callbacks.
 */
import { type ButtonIcon, IconButton } from "../controls/buttons";
import { NumberStepper } from "../fields/NumberStepper";
import { PropertyRow, Select } from "../fields/propertyRows";
import styles from "./AnnotationProperties.module.css";

/**
 * The select reports a plain string. The cast back to `Value` holds because the options offered
 * are all of that type.
 */
export function ChoiceRow<Value extends string>({
  label,
  value,
  options,
  onChange,
}: {
  label: string;
  value: Value;
  options: readonly { value: Value; label: string }[];
  onChange: (value: Value) => void;
}) {
  return (
    <PropertyRow label={label}>
      <Select
        label={label}
        value={value}
        options={options}
        onChange={(next) => onChange(next as Value)}
      />
    </PropertyRow>
  );
}

/**
 * An emptied field commits null, which is dropped here, so `onChange` gets numbers only.
 */
export function NumberRow({
  label,
  name = label,
  range,
  value,
  onChange,
}: {
  label: string;
  /** For screen readers, where the label alone says too little. */
  name?: string;
  /**
   * Spread into the stepper, so these names must match its props.
   */
  range: { min: number; max: number; step: number };
  value: number;
  onChange: (value: number) => void;
}) {
  return (
    <PropertyRow label={label}>
      <NumberStepper
        ariaLabel={name}
        {...range}
        value={value}
        onCommit={(next) => next !== null && onChange(next)}
      />
    </PropertyRow>
  );
}

/**
 * Each button carries its own state and handler, so several can be active at once. The label is
 * also the key and must not repeat within a row.
 */
export function ToggleRow({
  label,
  name,
  buttons,
}: {
  label: string;
  name: string;
  buttons: readonly { label: string; icon: ButtonIcon; active: boolean; onClick: () => void }[];
}) {
  return (
    <PropertyRow label={label}>
      <fieldset className={styles.toggles} aria-label={name}>
        {buttons.map((button) => (
          <IconButton
            key={button.label}
            title={button.label}
            icon={button.icon}
            tone="soft"
            toggle
            active={button.active}
            onClick={button.onClick}
          />
        ))}
      </fieldset>
    </PropertyRow>
  );
}
