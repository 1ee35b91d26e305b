import type { KeyboardEvent } from "react";
import { hasAnyModifier } from "../../model/editing/keyboard";

/**
 * The entry of a menu or list that a key goes to: arrows, Home and End step through them, and a letter
 * finds the next one that begins with it.
 */
export function entryForKey(
  event: KeyboardEvent,
  entries: readonly HTMLElement[],
): HTMLElement | undefined {
  const current = entries.indexOf(document.activeElement as HTMLElement);
  const before = current < 0 ? -1 : current - 1;
  const next = { ArrowDown: current + 1, ArrowUp: before, Home: 0, End: -1 }[event.key];
  if (next !== undefined) return entries.at(next % entries.length);

  const letter = event.key.toLowerCase();
  if (letter.length !== 1 || letter === " " || hasAnyModifier(event)) return undefined;
  const begins = (entry: HTMLElement) => entry.textContent.trim().toLowerCase().startsWith(letter);
  return entries.slice(current + 1).find(begins) ?? entries.find(begins);
}
