import { type RefObject, useEffect, useEffectEvent } from "react";
import {
  arrowKeyVector,
  nudgeStep,
  schematicNudgeSteps,
} from "../../../foundations/model/canvas/nudging";
import type { Point } from "../../../foundations/model/scene";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import { surfaceSelection } from "../../../store/model/selection";
import type { MovedItems } from "../editor/usePageDrawing";

/** Moves devices and markup by arrow keys: all steps until the key is released are one edit. */
export function useArrowMoves(canvasRef: RefObject<HTMLElement | null>) {
  const [moved, setMoved, latest] = useLiveState<MovedItems | null>(null);
  useEndOfMove(moved, canvasRef, commit);

  function commit(): void {
    const now = latest.current;
    setMoved(null);
    if (!now || (now.dx === 0 && now.dy === 0)) return;
    editorStore.getState().moveSchematicDevices([...now.ids], now.dx, now.dy);
  }

  return {
    /** For the drawing. */
    moved,

    /** `direction` has y up. Answers whether anything is there to move. */
    move(direction: Point, shift: boolean): boolean {
      const state = editorStore.getState();
      const { devices = [], annotations = [] } = state.scene.schematic ?? {};
      const items = [...devices, ...annotations];
      const ids = surfaceSelection(state, "schematic").filter((id) =>
        items.some((item) => item.id === id),
      );
      if (ids.length === 0) return false;

      const running = latest.current;
      const continues = running?.ids.size === ids.length && ids.every((id) => running.ids.has(id));
      if (running && !continues) commit();
      const { ids: moving, dx, dy } = continues ? running : { ids: new Set(ids), dx: 0, dy: 0 };
      // Devices always stand on the grid.
      const snaps = state.schematicSnap || devices.some(({ id }) => moving.has(id));
      const step = nudgeStep(schematicNudgeSteps, snaps, shift);
      setMoved({ ids: moving, dx: dx + direction.x * step, dy: dy - direction.y * step });
      return true;
    },

    /** The hand takes hold of something, while the key may still be down. */
    settle: commit,

    /** Puts everything back. */
    cancel: () => setMoved(null),
  };
}

/** Longer than any system waits before it repeats a key that is held. */
const LOST_KEY_MS = 1000;

/** The release of the key ends it; whatever the user does next must find the items in place. */
function useEndOfMove(
  moved: MovedItems | null,
  canvasRef: RefObject<HTMLElement | null>,
  onEnd: () => void,
): void {
  const end = useEffectEvent(onEnd);
  const isRunning = moved !== null;
  useEffect(() => {
    if (!isRunning) return;
    const takeKey = ({ key }: KeyboardEvent) => {
      if (arrowKeyVector(key)) end();
    };
    // Drawn anew now, a pressed item would be gone before the press arrives: see `settle`.
    const takePress = ({ target }: PointerEvent) => {
      if (!canvasRef.current?.contains(target as Node)) end();
    };
    const takeOther = () => end();
    window.addEventListener("keyup", takeKey);
    window.addEventListener("pointerdown", takePress, true);
    window.addEventListener("blur", takeOther);
    return () => {
      window.removeEventListener("keyup", takeKey);
      window.removeEventListener("pointerdown", takePress, true);
      window.removeEventListener("blur", takeOther);
      end();
    };
  }, [isRunning, canvasRef]);

  // Some systems never tell of a release while the command key is down.
  useEffect(() => {
    if (!moved) return;
    const timer = setTimeout(() => end(), LOST_KEY_MS);
    return () => clearTimeout(timer);
  }, [moved]);
}
