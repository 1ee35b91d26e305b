import { type RefObject, useEffect, useEffectEvent, useLayoutEffect } from "react";
import { registerClosingField } from "../../services/typedText";

interface ClosingFieldOptions {
  /** What is to become of the text; the field then closes. */
  onLeave: () => void;
  /** The project is saved: the text goes there as far as it is typed, and the field stays. */
  onSave: () => void;
}

/**
 * For text fields that are there only while somebody types: a name that is changed where it stands,
 * a cell of a table. The old text is selected as the field opens, so the first letter replaces it.
 *
 * A look at another window doesn't leave the field, although the browser takes the focus from it for
 * that time: the next letters would go to the drawing, and Backspace would delete there.
 */
export function useClosingField(
  field: RefObject<HTMLInputElement | HTMLTextAreaElement | null>,
  { onLeave, onSave }: ClosingFieldOptions,
): { onBlur: () => void } {
  useLayoutEffect(() => {
    field.current?.focus({ preventScroll: true });
    field.current?.select();
  }, [field]);

  const save = useEffectEvent(onSave);
  useEffect(() => {
    if (field.current) return registerClosingField(field.current, () => save());
  }, [field]);

  return {
    onBlur() {
      if (!isWindowLeft(field.current)) onLeave();
    },
  };
}

/** A menu bar drawn by the host stands beside the body. Its commands, such as Paste, are for the field. */
export function isOnMenuBar(target: Node | null): boolean {
  return !document.body.contains(target);
}

/** The field has lost the focus, but has it again as soon as the window does. */
export function isWindowLeft(field: Element | null): boolean {
  return field !== null && document.activeElement === field;
}
