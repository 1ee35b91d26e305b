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
