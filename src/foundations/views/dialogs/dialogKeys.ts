import type { KeyboardEvent } from "react";
import { flushSync } from "react-dom";

/** A group of radio buttons is one stop of the keyboard: the chosen one. */
const focusable =
  "button:not(:disabled), input:not(:disabled, [type=radio]:not(:checked)), select, textarea, a[href], summary, [tabindex]";

/** For dialogs: Tab goes round inside instead of on to what lies below. */
export function keepFocusInside(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== "Tab") return;
  const controls = [...event.currentTarget.querySelectorAll<HTMLElement>(focusable)];
  const stops = controls.filter((element) => element.tabIndex >= 0);
  const next = event.shiftKey ? stops.at(-1) : stops[0];
  const { activeElement } = document;
  const ahead = event.shiftKey
    ? Node.DOCUMENT_POSITION_PRECEDING
    : Node.DOCUMENT_POSITION_FOLLOWING;
  // The browser also stops at areas that scroll, which are no controls.
  const hasMore = stops.some(
    (stop) => activeElement && activeElement.compareDocumentPosition(stop) & ahead,
  );
  if (hasMore || !next) return;
  event.preventDefault();
  next.focus();
}

/** These use Enter themselves; a row that is chosen has nothing more to do. */
const ownEnter =
  'button:not([data-row][aria-pressed="true"]), a, summary, textarea, [contenteditable]';

/** For dialogs: Enter does what the main button does, wherever it isn't needed itself. */
export function confirmByEnter(event: KeyboardEvent<HTMLElement>): void {
  // An input method takes its proposal by Enter.
  if (event.key !== "Enter" || event.defaultPrevented || event.nativeEvent.isComposing) return;
  if ((event.target as Element).closest(ownEnter)) return;
  const main = event.currentTarget.querySelector<HTMLElement>("[data-main]:not(:disabled)");
  if (!main) return;
  // Else the key goes on to press the button that has the focus once the dialog is gone.
  event.preventDefault();
  // The field that had the key may have taken its text only now.
  flushSync(() => {});
  main.click();
}
