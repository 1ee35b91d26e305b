import { arrowKeyVector } from "../../model/canvas/nudging";
import { hasAnyModifier, isDrawingTarget } from "../../model/editing/keyboard";
import type { Point } from "../../model/scene";
import { useKeys } from "./useKeys";

/**
 * Arrow keys move what is selected in the active pane, unless a panel has them. The handler gets the
 * direction with y up, and whether the key is held and repeats itself. It answers true when it used
 * the key.
 */
export function useArrowNudge(
  enabled: boolean,
  handler: (direction: Point, shift: boolean, repeats: boolean) => boolean,
): void {
  useKeys("drawing", enabled, (event) => {
    const direction = arrowKeyVector(event.key);
    if (!direction || hasAnyModifier(event)) return false;
    if (!isDrawingTarget(event.target) || !isDrawingTarget(document.activeElement)) return false;
    return handler(direction, event.shiftKey, event.repeat);
  });
}
