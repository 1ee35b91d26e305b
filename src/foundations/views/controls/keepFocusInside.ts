import type { KeyboardEvent } from "react";

/** A group of radio buttons is one stop of the keyboard: the chosen one. */
const focusable =
  "button:not(:disabled), input:not(:disabled, [type=radio]:not(:checked)), select, textarea, a[href], summary, [tabindex]";

/** For dialogs: Tab goes round inside instead of on to what lies below. */
export function keepFocusInside(event: KeyboardEvent<HTMLElement>): void {
  if (event.key !== "Tab") return;
  const controls = [...event.currentTarget.querySelectorAll<HTMLElement>(focusable)];
  const stops = controls.filter((element) => element.tabIndex >= 0);
  const edge = event.shiftKey ? stops[0] : stops.at(-1);
  const next = event.shiftKey ? stops.at(-1) : stops[0];
  const isAtEdge =
    document.activeElement === edge || !stops.includes(document.activeElement as HTMLElement);
  if (!isAtEdge || !next) return;
  event.preventDefault();
  next.focus();
}
