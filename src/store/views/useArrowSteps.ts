import { useRef } from "react";
import type { Point } from "../../foundations/model/scene";
import { useArrowNudge } from "../../foundations/views/canvas/useArrowNudge";
import { editorStore } from "../editorStore";
import { sceneRevision } from "../services/sceneRevisions";

/**
 * Arrow keys on a surface that edits the open project. All that a held key moves is one undo step:
 * it repeats itself so fast that it would soon push every other step out of the history.
 */
export function useArrowSteps(
  enabled: boolean,
  move: (direction: Point, shift: boolean) => boolean,
): void {
  /** The revision to which the last key has led, if it moved anything */
  const movedTo = useRef<number | null>(null);
  useArrowNudge(enabled, (direction, shift, repeats) => {
    const revision = () => sceneRevision(editorStore.getState().scene);
    const before = revision();
    const goesOn = repeats && movedTo.current === before;
    const step = () => move(direction, shift);
    const used = goesOn ? editorStore.getState().continueStep(step) : step();
    movedTo.current = goesOn || revision() !== before ? revision() : null;
    return used;
  });
}
