import type { ComponentProps } from "react";

/** The hidden field behind a button that lets the user choose a file. */
export function FileInput({
  onFile,
  ...field
}: Omit<ComponentProps<"input">, "type" | "hidden" | "onChange"> & {
  onFile: (file: File) => void;
}) {
  return (
    <input
      {...field}
      type="file"
      hidden
      onChange={(event) => {
        const file = event.target.files?.[0];
        // The same file can be chosen again, after a change in another program.
        event.target.value = "";
        if (file) onFile(file);
      }}
    />
  );
}
