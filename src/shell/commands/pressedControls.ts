/**
 * A control that the pointer has used gives the focus away, so that the keys belong to the drawing.
 * Otherwise Space would press a button again instead of panning, and the letter of a tool would
 * choose another entry of a list. The Tab key still goes on from there.
 */
export function releasePressedControls(): () => void {
  const end = new AbortController();
  function listen(types: readonly string[], take: (event: Event & { detail?: number }) => void) {
    const options = { capture: true, signal: end.signal };
    for (const type of types) document.addEventListener(type, take, options);
  }
  let isByPointer = false;
  listen(["pointerdown", "keydown"], ({ type }) => {
    isByPointer = type === "pointerdown";
  });
  // Keys and screen readers click buttons too, and need the focus where it is.
  listen(["click", "dragend"], ({ type, detail }) => {
    if (type === "dragend" || detail) release("button, [type=checkbox]");
  });
  // An open list keeps its keys to itself. When it closes, the page hears of one of these.
  listen(["change", "click", "keyup"], ({ detail }) => {
    if (isByPointer && !detail) release("select");
  });
  return () => end.abort();
}

/** Before the control does its work: a dialog gives the focus back to where it was. */
function release(controls: string): void {
  const focused = document.activeElement;
  if (!(focused instanceof HTMLElement) || focused.closest(ownKeys)) return;
  if (focused.matches(controls)) focused.blur();
}

/** Menus and dialogs keep the keyboard to themselves. */
const ownKeys = '[data-popup], [data-color-popover], [role="dialog"], [role="alertdialog"]';
