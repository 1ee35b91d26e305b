/*
 * Decides what a press on the bare page starts, and leads the moves, releases and leaves that
 * follow to whatever is under way. A handler offers its event to the possible takers in a fixed
 * order and stops at the first that answers true, so the order sets who wins. Tool and drawing are
 * those of the render that built the handlers, while the selected wires and the loose end are
 * looked up when the event comes.
 */
import type { Marquee } from "../../../foundations/model/canvas/marquee";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import { pressBeside } from "../../../store/commands/itemPresses";
import { editorStore } from "../../../store/editorStore";
import { flagHitBox } from "../../model/drawing/flags/flagLayout";
import { itemsInMarquee, jacksInMarquee, type MarqueeHits } from "../../model/editor/marqueeHits";
import { isWiringTool } from "../../model/editor/portPicks";
import type { CanvasPresses, Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";
import { marqueeDrag } from "./itemDrags";
import type { Hand } from "./useEditorPresses";

type PagePresses = Pick<CanvasPresses, "onPage" | "onMove" | "onRelease" | "onLeave">;

/** Presses beside all items, and where the pointer goes after any press. */
export function pagePresses({ pane, rewiring, wireTool, markup, pressedAt }: Hand): PagePresses {
  const { mode, gesture, drawing, camera, reveal } = pane;
  const { jump, offerJump } = reveal;
  const { tool } = mode;
  const store = editorStore.getState();

  function startMarquee(press: Press, onTake: (hits: MarqueeHits) => void): void {
    const hitsOf = tool === "wire" ? jacksInMarquee : itemsInMarquee;
    const options = { hitsOf: (marquee: Marquee) => hitsOf(marquee, drawing), onTake };
    gesture.start(press, marqueeDrag(pressedAt(press), options));
  }

  /** A press beside everything selects nothing, unless a key says that more is to come. */
  function startSelection(press: Press): void {
    // Read before `pressBeside` is called, so these are the wires that were selected ahead of this
    // press.
    const { selectedSchematicLinkIds: wires } = editorStore.getState();
    const keptWires = isToggleSelectKey(press) ? wires : [];
    const takeItems = pressBeside("schematic", press);
    startMarquee(press, (hits) => {
      // A box that caught nothing leaves the selection as the press has set it.
      if (hits.kind === "jacks" || hits.ids.length === 0) return;
      // Wires replace the list in the store, so the kept ones go in again: with w1 kept and w2 and
      // w3 caught, it gets w1, w2, w3.
      if (hits.kind === "items") takeItems(hits.ids);
      else store.selectSchematicLinks([...keptWires, ...hits.ids]);
    });
  }

  // `marqueeDrag` calls this only for a box larger than a click, so a box without jacks clears the
  // selection and a plain click doesn't.
  function pickJacks(hits: MarqueeHits): void {
    if (hits.kind === "jacks" && hits.picks.length > 0) wireTool.pickJacks(hits.picks);
    else store.selectSchematic(null);
  }

  return {
    onPage(press) {
      offerJump(null);
      const point = camera.pointAt(press);
      // Markup is asked first; when it takes the press, `endPortable` isn't called and no cable
      // ends here.
      if (markup.press(press) || wireTool.endPortable(point)) return;
      if (rewiring) {
        rewiring.pressPage();
        return;
      }
      // Tools other than these two start nothing from here.
      if (tool === "wire") startMarquee(press, pickJacks);
      else if (tool === "select" && !markup.pressNear(press, point)) startSelection(press);
    },

    onMove(event) {
      const point = camera.pointAt(event);
      // A drag under way takes the move for itself: neither the loose end nor the picks follow the
      // pointer meanwhile.
      if (gesture.move(event) || markup.hover(event)) return;
      if (hasLooseEnd(pane)) pane.setPointer(point);
      wireTool.movePicks(event);
      // The offer lasts while the pointer is within the hit box of its flag, which depends on the
      // zoom.
      if (jump && !flagHitBox(point, jump.layout, camera.zoom)) offerJump(null);
    },

    onRelease(event) {
      if (gesture.release(event)) return;
      wireTool.releasePicks(pane.hoveredJack);
    },

    onLeave(event) {
      const next = event.relatedTarget;
      // On the way to an element of the jump offer, the offer must stay or it could not be
      // reached. When the pointer leaves the window `relatedTarget` is null, so the lines below
      // run.
      if (next instanceof Element && next.closest("[data-jump]")) return;
      pane.setPointer(null);
      offerJump(null);
    },
  };
}

/** The end of a wire follows the pointer. */
function hasLooseEnd({ currentMode }: Pick<PaneState, "currentMode">): boolean {
  // Asked for anew, as the mode may have changed since the last render. A wiring tool with a null
  // `start` is in hand but has no wire begun.
  const mode = currentMode();
  if (mode.tool === "select") return Boolean(mode.rewire?.lift);
  return isWiringTool(mode.tool) && "start" in mode && mode.start !== null;
}
