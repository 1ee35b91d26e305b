/*
 * Shows a text size as a number field with a list of presets beside it, both reporting through the
 * same `onChange`. The size itself is kept by the caller.
 */
import {
  maxTextSize,
  minTextSize,
  textSizePresetLabel,
  textSizePresets,
} from "../../model/text/textSizes";
import { NumberStepper } from "../fields/NumberStepper";
import { PropertyRow, Select } from "../fields/propertyRows";
import styles from "./TextSizeField.module.css";

interface TextSizeProps {
  /** Points; null for several items of different sizes. */
  value: number | null;
  /**
   * Gets points, rounded to hundredths when typed; an emptied number field is not reported.
   */
  onChange: (size: number) => void;
  disabled?: boolean;
}

export function TextSizeField(props: TextSizeProps) {
  return (
    <PropertyRow label="Text size">
      <TextSizeInput {...props} />
    </PropertyRow>
  );
}

/**
 * The preset list always has the value "", so it falls back to its heading and the same preset can
 * be chosen again. Choosing the heading is ignored, since `Number("")` would give a size of 0. A
 * typed 10.126 is reported as 10.13.
 */
function TextSizeInput({ value, onChange, disabled = false }: TextSizeProps) {
  return (
    <span className={styles.textSize}>
      <NumberStepper
        ariaLabel="Text size in points"
        min={minTextSize}
        max={maxTextSize}
        step={0.5}
        minChars={4}
        placeholder={value === null ? "Mixed" : undefined}
        value={value}
        disabled={disabled}
        onCommit={(size) => size !== null && onChange(Math.round(size * 100) / 100)}
      />
      pt
      <Select
        label="Text size preset"
        value=""
        disabled={disabled}
        onChange={(size) => size !== "" && onChange(Number(size))}
      >
        <option value="">{value === null ? "Mixed" : "Presets"}</option>
        {textSizePresets.map((size) => (
          <option key={size} value={size}>
            {textSizePresetLabel(size)}
          </option>
        ))}
      </Select>
    </span>
  );
}
