import type { ComponentProps } from "react";
import { PropertyRow, TextInput } from "../../../foundations/views/controls/propertyRows";
import styles from "./SheetInspector.module.css";

/** A text that is stored as it is typed. Takes whatever an input element takes. */
export function TextRow({
  label,
  name = label,
  value = "",
  capitals = false,
  onChange,
  ...input
}: {
  label: string;
  /** The accessible name, where the label says too little alone. */
  name?: string;
  value: string | undefined;
  /** Shown in capitals, as on the sheet. */
  capitals?: boolean;
  onChange: (text: string) => void;
} & Pick<ComponentProps<"input">, "type" | "placeholder" | "maxLength" | "title">) {
  return (
    <PropertyRow label={label}>
      <TextInput
        {...input}
        aria-label={name}
        className={capitals ? styles.capitals : undefined}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </PropertyRow>
  );
}
