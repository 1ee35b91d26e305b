/**
 * Letters typed one after the other into the same field are one undo step. This remembers the last
 * edit: the field, if it was typed, and the revision of the scene that the edit produced.
 */
let lastEdit: { field: Element | null; revision: number } | null = null;

/** The revision in which a text was placed that is now being typed. */
let textPlacedIn: number | null = null;
/** The same, while the typed text goes into the scene. */
let textEntersAt: number | null = null;

interface EditHistory {
  /** Of the scene that is shown. */
  revision: () => number;
  undo: () => void;
}

/** The store's, once there is one. */
let history: EditHistory | null = null;

export function setEditHistory(next: EditHistory): void {
  history = next;
}

/** A slider is one of them: keys move it on and on. */
const typedInputTypes: readonly string[] = [
  ...["", "text", "search", "number", "email", "url", "tel"],
  "range",
];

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
  if (revision === textEntersAt) return true;
  return field !== null && lastEdit?.field === field && lastEdit.revision === revision;
}

/** To be called after every undoable edit; one made outside text fields ends the run. */
export function recordTypedEdit(field: Element | null, revision: number): void {
  lastEdit = { field, revision };
}

/** The next edit starts a new undo step. */
export function resetTypingCoalescing(): void {
  lastEdit = null;
}

/** The letters that went into the scene since the focused field was entered all go. */
export function takeBackTyping(): void {
  if (history && continuesTypingRun(focusedTextField(), history.revision())) history.undo();
}

/** The last edit placed a text that the user types at once: both are one undo step. */
export function beginPlacedText(): void {
  textPlacedIn = lastEdit?.revision ?? null;
}

/** The text that is being typed was placed for it, and nothing else has changed since. */
export function isTextJustPlaced(): boolean {
  return textPlacedIn !== null && textPlacedIn === history?.revision();
}

/** Ends the typing in the drawing. The field may have lost the focus before. */
export function endTextInPlace(enterText: () => void): void {
  textEntersAt = textPlacedIn;
  textPlacedIn = null;
  try {
    enterText();
  } finally {
    textEntersAt = null;
    resetTypingCoalescing();
  }
}

/** The same for a text that was just placed and is not wanted after all: Redo brings it back. */
export function takeBackPlacedText(enterText: () => void): void {
  endTextInPlace(enterText);
  history?.undo();
}
