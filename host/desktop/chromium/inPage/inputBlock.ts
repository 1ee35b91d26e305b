/** Input that a page under a dialog must not get. Moving the pointer does no harm. */
const INPUT = [
  "pointerdown",
  "pointerup",
  "mousedown",
  "mouseup",
  "click",
  "auxclick",
  "dblclick",
  "contextmenu",
  "touchstart",
  "keydown",
  "keyup",
  "beforeinput",
  "paste",
  "cut",
  "dragover",
  "drop",
];

/**
 * Keeps input from the page while a dialog waits in front of it. The window itself still takes the
 * focus, by which the host learns that the dialog must come forward again.
 *
 * It must listen before everybody else: who listens first can keep an event from the others.
 */
export function installInputBlock(): (blocked: boolean) => void {
  let isBlocked = false;
  for (const kind of INPUT) {
    addEventListener(
      kind,
      (event) => {
        if (!isBlocked) return;
        event.preventDefault();
        event.stopImmediatePropagation();
      },
      { capture: true, passive: false },
    );
  }
  return (blocked) => {
    isBlocked = blocked;
  };
}
