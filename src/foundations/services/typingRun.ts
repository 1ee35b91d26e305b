/**
 * Letters typed one after the other into the same field are one undo step. This remembers the last
 * typed edit: the field, and the revision of the scene that the edit produced.
 */
let lastTypedEdit: { field: Element; revision: number } | null = null;

const typedInputTypes: readonly string[] = ["", "text", "search", "number", "email", "url", "tel"];

/** The field in which the user is typing, or null. */
export function focusedTextField(): Element | null {
  const focused = typeof document === "undefined" ? null : document.activeElement;
  if (!focused) return null;
  const tag = focused.tagName.toUpperCase();
  const isTyped =
    tag === "INPUT"
      ? typedInputTypes.includes((focused as HTMLInputElement).type ?? "")
      : tag === "TEXTAREA" || (focused as HTMLElement).isContentEditable;
  return isTyped ? focused : null;
}

/** The next edit belongs to the last typed one: same field, and nothing changed since. */
export function continuesTypingRun(field: Element | null, revision: number): boolean {
  return field !== null && lastTypedEdit?.field === field && lastTypedEdit.revision === revision;
}

/** To be called after every undoable edit; one made outside text fields ends the run. */
export function recordTypedEdit(field: Element | null, revision: number): void {
  lastTypedEdit = field && { field, revision };
}

/** The next edit starts a new undo step. */
export function resetTypingCoalescing(): void {
  lastTypedEdit = null;
}
