/*
 * Translates presses into steps of the rewiring state kept by the pane. With no end lifted, a
 * press on a jack, wire or flag picks one up; with one lifted, a press on a jack tries to move it
 * there through the store. The state changes only through `pane.rewire`, and a wire in the store
 * only when an end is dropped on another jack.
 */
import type { Id } from "../../../foundations/model/scene";
import type { MenuEvent } from "../../../foundations/views/controls/PopupMenu";
import { editorStore } from "../../../store/editorStore";
import type { FlagGroup } from "../../model/drawing/flags/flagGroups";
import type { PortPick } from "../../model/editor/portPicks";
import {
  type LinkEndRef,
  liftableEndAtJack,
  liftableEndOfFlag,
  liftableEndOfWire,
  sitsAtJack,
} from "../../model/editor/rewireState";
import { rewireOf } from "../../model/editor/toolMode";
import type { Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";

/** What presses do while ends of wires are moved to other jacks; null at all other times. */
export function rewirePresses(pane: PaneState) {
  const { drawing, camera, force } = pane;
  const { page, wires } = drawing;
  const rewire = rewireOf(pane.mode);
  if (!rewire) return null;

  // Does nothing while an end is lifted, so presses on wires and flags are then without effect.
  // The pointer is set first, so that the loose end has a place to be drawn to before the next
  // move.
  function lift(press: Press, picked: LinkEndRef | null): void {
    if (rewire?.lift) return;
    pane.setPointer(camera.pointAt(press));
    pane.rewire({ type: "port", picked });
  }

  return {
    pressJack(jack: PortPick, press: Press): void {
      const { lift: lifted } = rewire;
      if (!lifted) {
        lift(press, liftableEndAtJack(rewire, jack, page));
      } else if (sitsAtJack(lifted, jack, page)) {
        // Back on its own jack the end is only reported again; the store is left alone.
        pane.rewire({ type: "port", picked: lifted });
      } else {
        const { linkId, end } = lifted;
        const move = { end, target: jack, force };
        const isMoved = editorStore.getState().rewireSchematicLinkEnd(linkId, move);
        // When the store refuses the move, the end stays lifted and another jack can be tried.
        if (isMoved) pane.rewire({ type: "dropped" });
      }
    },

    pressWire(linkId: Id, press: Press): void {
      lift(press, liftableEndOfWire(rewire, { linkId, point: camera.pointAt(press) }, wires));
    },

    pressFlag(flag: FlagGroup, press: Press): void {
      lift(press, liftableEndOfFlag(rewire, flag, camera.pointAt(press)));
    },

    pressPage: () => pane.rewire({ type: "empty" }),

    leave(event: MenuEvent): void {
      // Keeps the browser's own menu from opening.
      event.preventDefault();
      pane.rewire({ type: "contextmenu" });
    },
  };
}
