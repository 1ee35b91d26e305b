/** Calls back when the press ends as a click: where it began. */
export function afterClick(press: PointerPlace, then: () => void): void {
  const drags = dragThreshold(press);
  const over = new AbortController();
  const { signal } = over;
  window.addEventListener("pointermove", drags, { signal });
  window.addEventListener("pointercancel", () => over.abort(), { signal });
  const release = (event: PointerEvent) => {
    over.abort();
    if (!drags(event)) then();
  };
  window.addEventListener("pointerup", release, { signal });
}

interface PointerPlace {
  clientX: number;
  clientY: number;
}

/** Screen pixels that a hand may slip while it clicks. */
const SLIP_PX = 3;

/**
 * Tells a drag from a click whose pointer slipped. Made at the press, it is asked with every move,
 * and once it has said yes, it goes on to do so: a drag can end where it began.
 */
export function dragThreshold(press: PointerPlace): (pointer: PointerPlace) => boolean {
  const { clientX, clientY } = press;
  let drags = false;
  return (pointer) => {
    drags ||= Math.hypot(pointer.clientX - clientX, pointer.clientY - clientY) > SLIP_PX;
    return drags;
  };
}
