import { useEffect, useEffectEvent } from "react";
import { type Marquee, marqueeFromDrag } from "../../../foundations/model/canvas/marquee";
import {
  arrowKeyVector,
  nudgeStep,
  schematicNudgeSteps,
} from "../../../foundations/model/canvas/nudging";
import { isToggleSelectKey, type ModifierKeys } from "../../../foundations/model/editing/keyboard";
import { orthoDelta } from "../../../foundations/model/markup/drawnPaths";
import type { Id, Point, SchematicLink } from "../../../foundations/model/scene";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import { surfaceSelection } from "../../../store/model/selection";
import { gridSnap } from "../../model/geometry/jackPositions";
import { expandCombinedLinkIds } from "../../model/wires/combineGroups";
import type { Press } from "../editor/canvasContract";
import type { MovedItems } from "../editor/usePageDrawing";

type Gesture =
  /** Items are held; they move once the pointer has left the place of the press. */
  | { kind: "hold"; held: HeldItems; moved: MovedItems | null }
  /** Arrow keys: all steps until the key is released are one edit. */
  | { kind: "nudge"; moved: MovedItems }
  | { kind: "marquee"; from: Point; to: Point };

interface HeldItems {
  ids: ReadonlySet<Id>;
  pressedAt: Point;
  /** Where the first held device stands: devices stay on the grid, and take markup along with them. */
  origin: Point | null;
  drags: ReturnType<typeof dragThreshold>;
}

/** Moves devices and markup, by hand and by arrow keys, and draws the marquee. */
export function useSelectAndMove() {
  const [gesture, setGesture, latest] = useLiveState<Gesture | null>(null);
  const isNudging = gesture?.kind === "nudge";
  useEndOfNudge(isNudging ? gesture.moved : null, commitNudge);

  function commitNudge(): void {
    const now = latest.current;
    if (now?.kind !== "nudge") return;
    setGesture(null);
    commitMove(now.moved);
  }

  return {
    /** For the drawing. */
    moved: gesture && gesture.kind !== "marquee" ? gesture.moved : null,
    marquee: gesture?.kind === "marquee" ? marqueeOf(gesture) : null,

    hold(ids: readonly Id[], press: Press, pressedAt: Point): void {
      const devices = editorStore.getState().scene.schematic?.devices ?? [];
      const first = devices.find(({ id }) => ids.includes(id));
      const drags = dragThreshold(press);
      const held = { ids: new Set(ids), pressedAt, origin: first?.position ?? null, drags };
      setGesture({ kind: "hold", held, moved: null });
    },

    startMarquee(from: Point): void {
      setGesture({ kind: "marquee", from, to: from });
    },

    move(event: Press, point: Point): void {
      const now = latest.current;
      if (now?.kind === "marquee") setGesture({ ...now, to: point });
      if (now?.kind !== "hold" || !now.held.drags(event)) return;
      const { dx, dy } = dragOffset(now.held, point, event.shiftKey);
      // Between two grid lines nothing has to be drawn anew.
      if (now.moved?.dx === dx && now.moved.dy === dy) return;
      setGesture({ ...now, moved: { ids: now.held.ids, dx, dy } });
    },

    /** Answers with the marquee when one was drawn. */
    release(): Marquee | null {
      const now = latest.current;
      if (!now || now.kind === "nudge") return null;
      setGesture(null);
      if (now.kind === "marquee") return marqueeOf(now);
      if (now.moved) commitMove(now.moved);
      return null;
    },

    /** `direction` has y up. Answers whether anything is there to move. */
    nudge(direction: Point, shift: boolean): boolean {
      if (latest.current && latest.current.kind !== "nudge") return false;
      const state = editorStore.getState();
      const { devices = [], annotations = [] } = state.scene.schematic ?? {};
      const items = [...devices, ...annotations];
      const ids = surfaceSelection(state, "schematic").filter((id) =>
        items.some((item) => item.id === id),
      );
      if (ids.length === 0) return false;

      const running = latest.current?.moved;
      const continues = running?.ids.size === ids.length && ids.every((id) => running.ids.has(id));
      if (running && !continues) commitNudge();
      const { ids: moving, dx, dy } = continues ? running : { ids: new Set(ids), dx: 0, dy: 0 };
      // Devices always stand on the grid.
      const snaps = state.schematicSnap || devices.some(({ id }) => moving.has(id));
      const step = nudgeStep(schematicNudgeSteps, snaps, shift);
      const moved = { ids: moving, dx: dx + direction.x * step, dy: dy - direction.y * step };
      setGesture({ kind: "nudge", moved });
      return true;
    },

    /** Puts everything back. */
    cancel: () => setGesture(null),
  };
}

function marqueeOf({ from, to }: { from: Point; to: Point }): Marquee {
  return marqueeFromDrag(from.x, from.y, to.x, to.y);
}

function dragOffset({ pressedAt, origin }: HeldItems, pointer: Point, shift: boolean) {
  const { x, y } = pressedAt;
  const { du: dx, dv: dy } = orthoDelta(pointer.x - x, pointer.y - y, shift);
  if (!origin) return { dx, dy };
  const place = gridSnap({ x: origin.x + dx, y: origin.y + dy });
  return { dx: place.x - origin.x, dy: place.y - origin.y };
}

function commitMove({ ids, dx, dy }: MovedItems): void {
  if (dx !== 0 || dy !== 0) editorStore.getState().moveSchematicDevices([...ids], dx, dy);
}

/** Longer than any system waits before it repeats a key that is held. */
const LOST_KEY_MS = 1000;

/** The release of the key ends it; whatever the user does next must find the items in place. */
function useEndOfNudge(moved: MovedItems | null, onEnd: () => void): void {
  const end = useEffectEvent(onEnd);
  const isRunning = moved !== null;
  useEffect(() => {
    if (!isRunning) return;
    const takeKey = ({ key }: KeyboardEvent) => {
      if (arrowKeyVector(key)) end();
    };
    const takeOther = () => end();
    window.addEventListener("keyup", takeKey);
    window.addEventListener("pointerdown", takeOther, true);
    window.addEventListener("blur", takeOther);
    return () => {
      window.removeEventListener("keyup", takeKey);
      window.removeEventListener("pointerdown", takeOther, true);
      window.removeEventListener("blur", takeOther);
      end();
    };
  }, [isRunning]);

  // Some systems never tell of a release while the command key is down.
  useEffect(() => {
    if (!moved) return;
    const timer = setTimeout(() => end(), LOST_KEY_MS);
    return () => clearTimeout(timer);
  }, [moved]);
}

// ── Clicks ───────────────────────────────────────────────────────────────────

/** The wires of one cable are selected together. */
export function selectClickedWire(
  linkId: Id,
  keys: Omit<ModifierKeys, "altKey">,
  links: readonly SchematicLink[],
): void {
  const store = editorStore.getState();
  const cable = expandCombinedLinkIds(links, [linkId]);
  if (!isToggleSelectKey(keys)) {
    store.selectSchematicLinks(cable);
    return;
  }
  if (cable.length === 1) {
    store.toggleSchematicLinkSelect(linkId);
    return;
  }
  const selected = store.selectedSchematicLinkIds;
  const others = selected.filter((id) => !cable.includes(id));
  store.selectSchematicLinks(selected.includes(linkId) ? others : [...others, ...cable]);
}
