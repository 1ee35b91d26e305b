/**
 * A button that the pointer has pressed gives the focus away, so that the keys belong to the
 * drawing. Otherwise Space would press it again instead of panning, and Enter would place a second
 * device. The Tab key still goes on from that button.
 */
export function releasePressedButtons(): () => void {
  const release = ({ type, detail }: UIEvent) => {
    // Keys and screen readers click too, and need the focus where it is.
    const isByPointer = type === "dragend" || detail > 0;
    const focused = document.activeElement;
    if (!isByPointer || !(focused instanceof HTMLElement)) return;
    if (focused.matches(buttons) && !focused.closest(ownKeys)) focused.blur();
  };
  // Before the button does its work: a dialog gives the focus back to where it was.
  document.addEventListener("click", release, true);
  document.addEventListener("dragend", release, true);
  return () => {
    document.removeEventListener("click", release, true);
    document.removeEventListener("dragend", release, true);
  };
}

const buttons = "button, [type=checkbox]";
/** Menus and dialogs keep the keyboard to themselves. */
const ownKeys = '[data-popup], [data-color-popover], [role="dialog"], [role="alertdialog"]';
