import { focusedTextField } from "./typingRun";

/**
 * Fields keep what is typed to themselves until they are left. Commands that read the project must
 * not miss it.
 */

/** The open fields that close when they are left, and how each stores its text without that */
const closingFields = new Map<Element, () => void>();

/** Returns the function that takes the field out again. */
export function registerClosingField(field: Element, store: () => void): () => void {
  closingFields.set(field, store);
  return () => void closingFields.delete(field);
}

/** Stores the text as far as it is typed. Typing goes on. */
export function storeTypedText(): void {
  const field = focusedTextField();
  const store = field && closingFields.get(field);
  if (store) store();
  else endTyping();
}

/** For commands that put another drawing or project in the place of the one that is typed in. */
export function endTyping(): void {
  const field = focusedTextField();
  if (!(field instanceof HTMLElement)) return;
  field.blur();
  field.focus();
}
