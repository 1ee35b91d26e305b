import { useMemo } from "react";
import type { Id, LinkEnd, Point, SchematicLink } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import { dragThreshold } from "../../../foundations/views/canvas/dragThreshold";
import { useLiveState } from "../../../foundations/views/canvas/useLiveState";
import { editorStore } from "../../../store/editorStore";
import type { DrawnFlag } from "../../model/drawing/flagGroups";
import { flagTurnRange } from "../../model/drawing/flagLayout";
import { gridSnap } from "../../model/geometry/jackPositions";
import type { Press } from "../editor/canvasContract";

type Held = { drags: ReturnType<typeof dragThreshold> } & (
  | { kind: "flag"; flag: DrawnFlag; at: Point | null }
  | { kind: "turn"; flag: DrawnFlag; x: number | null }
  | { kind: "freeEnd"; link: SchematicLink; at: Point | null }
);

/**
 * Drags of flags, of the upright part of their stubs, and of the free ends of portable cables. Each
 * is one undo step; until then only `links` tells where they are.
 */
export function useFlagDrags() {
  const [held, hold, latest] = useLiveState<Held | null>(null);
  const links = useMemo(() => held && draggedLink(held), [held]);

  return {
    /** The wires as they are at the moment, for the drawing. */
    links,
    cancel: () => hold(null),

    pressFlag(flag: DrawnFlag, press: Press): void {
      capture(press);
      hold({ kind: "flag", drags: dragThreshold(press), flag, at: null });
    },

    /** A double click gives the turn back to the router. */
    pressTurn(flag: DrawnFlag, press: Press): void {
      capture(press);
      const { link, end } = flag;
      if (isDoubleClick(press, `turn:${link.id}:${end}`)) {
        editorStore.getState().setSchematicLinkFlagTurn(link.id, end, null);
        return;
      }
      hold({ kind: "turn", drags: dragThreshold(press), flag, x: null });
    },

    pressFreeEnd(link: SchematicLink, press: Press): void {
      capture(press);
      hold({ kind: "freeEnd", drags: dragThreshold(press), link, at: null });
    },

    /** Answers whether something is held. */
    move(event: Press, point: Point): boolean {
      const now = latest.current;
      if (!now) return false;
      if (!now.drags(event)) return true;
      const at = gridSnap(point, editorStore.getState().schematicSnap);
      if (now.kind === "turn") hold({ ...now, x: turnWithin(now.flag, at.x) });
      else hold({ ...now, at });
      return true;
    },

    /** Answers with the flag when the press was a click on it. */
    release(): { clicked: DrawnFlag | null } | null {
      const now = latest.current;
      if (!now) return null;
      hold(null);
      commitDrag(now);
      return { clicked: now.kind === "flag" && !now.at ? now.flag : null };
    },
  };
}

/** The press belongs to what was pressed until it ends, wherever the pointer goes. */
function capture(press: Press): void {
  press.stopPropagation();
  press.preventDefault();
  press.currentTarget.setPointerCapture(press.pointerId);
}

function turnWithin({ link, end, anchor, side }: DrawnFlag, x: number): number | null {
  const flagPoint = link[end]?.flagAt;
  const range = flagPoint && flagTurnRange(anchor, flagPoint, side);
  return range ? Math.min(range.max, Math.max(range.min, x)) : null;
}

function draggedLink(held: Held): ReadonlyMap<Id, SchematicLink> | null {
  if (held.kind === "freeEnd") {
    return held.at && new Map([[held.link.id, { ...held.link, freeAt: held.at }]]);
  }
  const { link, end } = held.flag;
  const place = held.kind === "flag" ? held.at : held.x;
  const stored = link[end];
  if (place === null || !stored) return null;
  const moved: LinkEnd =
    typeof place === "number" ? { ...stored, flagTurnX: place } : { ...stored, flagAt: place };
  return new Map([[link.id, { ...link, [end]: moved }]]);
}

function commitDrag(held: Held): void {
  const store = editorStore.getState();
  if (held.kind === "freeEnd") {
    if (held.at) store.setSchematicLinkFreeAt(held.link.id, held.at);
    return;
  }
  const { link, end } = held.flag;
  if (held.kind === "flag") {
    if (held.at) store.setSchematicLinkFlagAt(link.id, end, held.at);
  } else if (held.x !== null) {
    store.setSchematicLinkFlagTurn(link.id, end, held.x);
  }
}
