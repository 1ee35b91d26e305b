import { type PathClick, resolveClickCount } from "../model/markup/drawnPaths";

const DOUBLE_CLICK_PX = 5;

/** Without a key, it counts for whatever lies there. */
let lastPress: { key: string | null; click: PathClick } | null = null;

interface PressEvent {
  detail: number;
  timeStamp: number;
  clientX: number;
  clientY: number;
}

/**
 * Whether this press is the second on the thing that `key` names. Presses of a pointer do not
 * count clicks themselves, so the last one is remembered.
 */
export function isDoubleClick(event: PressEvent, key: string): boolean {
  const click = clickOf(event);
  const isSameThing = lastPress?.key === key || lastPress?.key === null;
  const last = lastPress && isSameThing ? lastPress.click : null;
  const isSecond =
    resolveClickCount(event.detail, click, { last, tolerance: DOUBLE_CLICK_PX }) >= 2;
  lastPress = isSecond ? null : { key, click };
  return isSecond;
}

/**
 * For a press that nothing on the drawing gets to see, as it ends the typing there: who goes on to another
 * text with a double click means to open that.
 */
export function countAsFirstPress(event: PressEvent): void {
  lastPress = { key: null, click: clickOf(event) };
}

function clickOf({ timeStamp, clientX, clientY }: PressEvent): PathClick {
  return { at: timeStamp, u: clientX, v: clientY };
}

/**
 * The second click of a double one is meant for the control that the first has hit. Where that one
 * has brought another control under the pointer, such as the trash can of the next row, the second
 * click does nothing.
 */
export function holdSecondClicks(): () => void {
  let first: Element | null = null;
  const takeClick = (event: MouseEvent) => {
    const control = event.target instanceof Element ? controlOf(event.target) : null;
    if (event.detail < 2) first = control;
    else if (first && control && first !== control) {
      event.preventDefault();
      event.stopPropagation();
    }
  };
  window.addEventListener("click", takeClick, true);
  return () => window.removeEventListener("click", takeClick, true);
}

/** A click on a label is one on its control, and comes there as a click of its own. */
function controlOf(target: Element): Element | null {
  return target.closest("label")?.control ?? target.closest("button, input, select, textarea");
}
