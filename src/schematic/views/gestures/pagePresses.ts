import type { Marquee } from "../../../foundations/model/canvas/marquee";
import { editorStore } from "../../../store/editorStore";
import { flagHitBox } from "../../model/drawing/flagLayout";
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

  function startMarquee(press: Press): void {
    const hitsOf = tool === "wire" ? jacksInMarquee : itemsInMarquee;
    const options = { hitsOf: (marquee: Marquee) => hitsOf(marquee, drawing), onTake: selectHits };
    gesture.start(press, marqueeDrag(pressedAt(press), options));
  }

  function selectHits(hits: MarqueeHits): void {
    if (hits.kind === "jacks") {
      if (hits.picks.length > 0) wireTool.pickJacks(hits.picks);
      else store.selectSchematic(null);
    } else if (hits.kind === "items") store.selectSchematicDevices(hits.ids);
    else store.selectSchematicLinks(hits.ids);
  }

  return {
    onPage(press) {
      offerJump(null);
      const point = camera.pointAt(press);
      if (markup.press(press) || wireTool.endPortable(point)) return;
      if (rewiring) {
        rewiring.pressPage();
        return;
      }
      if (tool === "select") {
        if (markup.pressNear(press, point)) return;
        store.selectSchematic(null);
      } else if (tool !== "wire") return;
      startMarquee(press);
    },

    onMove(event) {
      const point = camera.pointAt(event);
      if (gesture.move(event) || markup.move(event)) return;
      if (hasLooseEnd(pane)) pane.setPointer(point);
      wireTool.movePicks(event);
      if (jump && !flagHitBox(point, jump.layout, camera.zoom)) offerJump(null);
    },

    onRelease(event) {
      if (gesture.release(event) || markup.release(event)) return;
      wireTool.releasePicks(pane.hoveredJack);
    },

    onLeave(event) {
      const next = event.relatedTarget;
      if (next instanceof Element && next.closest("[data-jump]")) return;
      pane.setPointer(null);
      offerJump(null);
    },
  };
}

/** The end of a wire follows the pointer. */
function hasLooseEnd({ currentMode }: Pick<PaneState, "currentMode">): boolean {
  const mode = currentMode();
  if (mode.tool === "select") return Boolean(mode.rewire?.lift);
  return isWiringTool(mode.tool) && "start" in mode && mode.start !== null;
}
