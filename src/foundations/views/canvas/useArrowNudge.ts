import { useEffect, useEffectEvent } from "react";
import { arrowKeyVector } from "../../model/canvas/nudging";
import { hasAnyModifier, isDrawingTarget, isModalOpen } from "../../model/editing/keyboard";
import type { Point } from "../../model/scene";

/**
 * Arrow keys move what is selected, unless a panel or a dialog has them. The handler gets the
 * direction with y up, and whether the key is held and repeats itself. It answers true when it used
 * the key.
 */
export function useArrowNudge(
  enabled: boolean,
  handler: (direction: Point, shift: boolean, repeats: boolean) => boolean,
): void {
  const nudge = useEffectEvent(handler);
  useEffect(() => {
    if (!enabled) return;
    const takeKey = (event: KeyboardEvent) => {
      const direction = arrowKeyVector(event.key);
      if (!direction || event.defaultPrevented || hasAnyModifier(event)) return;
      if (!isDrawingTarget(event.target) || !isDrawingTarget(document.activeElement)) return;
      if (isModalOpen()) return;
      if (nudge(direction, event.shiftKey, event.repeat)) event.preventDefault();
    };
    window.addEventListener("keydown", takeKey);
    return () => window.removeEventListener("keydown", takeKey);
  }, [enabled]);
}
