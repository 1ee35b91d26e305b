import type { RefObject } from "react";
import { hasAnyModifier, isDrawingTarget } from "../../model/editing/keyboard";
import type { Point } from "../../model/scene";
import type { MenuEvent } from "../controls/PopupMenu";
import { useKeys } from "./useKeys";

/** What a drawing marks as selected, and the handles round it */
const selectionMarks = '[data-selected="true"], [data-grip]';

/**
 * The menu key, and Shift+F10 where there is none, open the menu of the drawing in front at what is
 * selected, and for just that: what else lies there does not count, as it would below a pointer.
 */
export function useMenuKey(
  containerRef: RefObject<HTMLElement | null>,
  onOpen: (event: MenuEvent) => void,
): void {
  useKeys("drawing", true, (event) => {
    const { current: surface } = containerRef;
    if (!surface || !isMenuKey(event) || !isDrawingTarget(event.target)) return false;
    const { x, y } = selectionPlace(surface);
    onOpen({ clientX: x, clientY: y, preventDefault() {} });
    return true;
  });
}

function isMenuKey(event: KeyboardEvent): boolean {
  const { key, shiftKey } = event;
  return !hasAnyModifier(event) && (key === "ContextMenu" || (key === "F10" && shiftKey));
}

/** The middle of what is selected, as far as it is in sight; else that of the surface. */
function selectionPlace(surface: HTMLElement): Point {
  const frame = surface.getBoundingClientRect();
  const marks = [...surface.querySelectorAll(selectionMarks)].map((mark) =>
    mark.getBoundingClientRect(),
  );
  const left = Math.max(frame.left, Math.min(...marks.map((mark) => mark.left)));
  const right = Math.min(frame.right, Math.max(...marks.map((mark) => mark.right)));
  const top = Math.max(frame.top, Math.min(...marks.map((mark) => mark.top)));
  const bottom = Math.min(frame.bottom, Math.max(...marks.map((mark) => mark.bottom)));
  const isInSight = left <= right && top <= bottom;
  return isInSight
    ? { x: (left + right) / 2, y: (top + bottom) / 2 }
    : { x: frame.left + frame.width / 2, y: frame.top + frame.height / 2 };
}
