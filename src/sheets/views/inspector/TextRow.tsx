import type { ComponentProps } from "react";
import { PropertyRow, TextInput } from "../../../foundations/views/fields/propertyRows";

/** A text that is stored as it is typed. Takes whatever an input element takes. */
export function TextRow({
  label,
  name = label,
  value = "",
  onChange,
  ...input
}: {
  label: string;
  /** The accessible name, where the label says too little alone. */
  name?: string;
  value: string | undefined;
  onChange: (text: string) => void;
} & Pick<
  ComponentProps<typeof TextInput>,
  "type" | "placeholder" | "maxLength" | "title" | "capitals"
>) {
  return (
    <PropertyRow label={label}>
      <TextInput
        {...input}
        // Without an end, the year field of a date goes on taking digits: "70201".
        max={input.type === "date" ? "9999-12-31" : undefined}
        aria-label={name}
        value={value}
        onChange={(event) => onChange(event.target.value)}
      />
    </PropertyRow>
  );
}
