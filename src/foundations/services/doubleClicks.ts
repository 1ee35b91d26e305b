import { type PathClick, resolveClickCount } from "../model/markup/drawnPaths";

const DOUBLE_CLICK_PX = 5;

let lastPress: { key: string; click: PathClick } | null = null;

/**
 * Whether this press is the second on the thing that `key` names. Presses of a pointer do not
 * count clicks themselves, so the last one is remembered.
 */
export function isDoubleClick(
  event: { detail: number; timeStamp: number; clientX: number; clientY: number },
  key: string,
): boolean {
  const click = { at: event.timeStamp, u: event.clientX, v: event.clientY };
  const last = lastPress?.key === key ? lastPress.click : null;
  const isSecond =
    resolveClickCount(event.detail, click, { last, tolerance: DOUBLE_CLICK_PX }) >= 2;
  lastPress = isSecond ? null : { key, click };
  return isSecond;
}
