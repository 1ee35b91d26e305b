import type { Marquee } from "../../../foundations/model/canvas/marquee";
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import type { Id, UvPoint } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import { pressItem } from "../../../store/commands/itemPresses";
import { editorStore } from "../../../store/editorStore";
import type { DrawnFlag } from "../../model/drawing/flagGroups";
import { flagHitBox } from "../../model/drawing/flagLayout";
import type { WireLayout } from "../../model/drawing/wireLayout";
import { itemsInMarquee, jacksInMarquee, type MarqueeHits } from "../../model/editor/marqueeHits";
import { isWiringTool } from "../../model/editor/portPicks";
import type { CanvasPresses, Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";
import { itemsDrag, marqueeDrag } from "./itemDrags";
import { rewirePresses } from "./rewirePresses";
import { selectClickedWire } from "./selectClickedWire";
import { useEditorMenus } from "./useEditorMenus";
import { useSchematicMarkup } from "./useSchematicMarkup";
import { useWireTool } from "./useWireTool";
import { flagDrag, flagTurnDrag, freeEndDrag, wireEndDrag, wireRunDrag } from "./wireDrags";

/**
 * Leads every press on the canvas to the gesture that it starts. Open sequences of markup clicks
 * come first, then what the tool in hand does with the thing that was pressed.
 */
export function useEditorPresses(pane: PaneState) {
  const { mode, gesture, drawing, camera, reveal } = pane;
  const { page, wires, shown } = drawing;
  const { jump, offerJump } = reveal;
  const { tool } = mode;
  const rewiring = rewirePresses(pane);
  const { menu, openMenuOfSelection, ...menus } = useEditorMenus(pane, rewiring);
  const store = editorStore.getState();
  const wireTool = useWireTool(pane);
  const markup = useSchematicMarkup({ drawing, camera, tool, holdItems });

  /** The thing that was pressed takes the press, unless markup is being put together by clicks. */
  function takes(press: Press): boolean {
    if (markup.sequenceOpen()) return false;
    press.stopPropagation();
    offerJump(null);
    return true;
  }

  function holdItems(ids: readonly Id[], press: Press): void {
    if (ids.length > 0) gesture.start(press, itemsDrag(ids, pressedAt(press)));
  }

  function pressedAt(press: Press): UvPoint {
    const { x, y } = camera.pointAt(press);
    return { u: x, v: y };
  }

  /** The pressed wire first, then those that are selected with it. */
  function wiresToDrag(linkId: Id): WireLayout[] {
    const { selectedSchematicLinkIds: selected } = editorStore.getState();
    const ids = [linkId, ...(selected.includes(linkId) ? selected : [])];
    if (!selected.includes(linkId)) store.selectSchematicLinks([linkId]);
    return [...new Set(ids)].flatMap(
      (id) => wires.routed.find(({ link, mode }) => link.id === id && mode === "line") ?? [],
    );
  }

  /** Clicks on the marks of a selected wire that are none for them go on to the wire. */
  function isDragOfWire(press: Press): boolean {
    return !markup.sequenceOpen() && !rewiring && !isWiringTool(tool) && !isToggleSelectKey(press);
  }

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

  function clickFlag({ link, end, layout }: DrawnFlag, release: Press): void {
    selectClickedWire(link.id, release, page.links);
    if (!isToggleSelectKey(release)) offerJump({ linkId: link.id, end, layout });
  }

  const presses: CanvasPresses = {
    onJack(jack, press) {
      if (markup.sequenceOpen() || !(rewiring || isWiringTool(tool))) return;
      press.stopPropagation();
      offerJump(null);
      if (rewiring) rewiring.pressJack(jack, press);
      else wireTool.pressJack(jack, press, camera.pointAt(press));
    },

    onDevice(id, press) {
      if (!takes(press)) return;
      if (rewiring) return;
      if (isWiringTool(tool)) wireTool.pressDevice(id, press, camera.pointAt(press));
      else holdItems(pressItem("schematic", id, press).held, press);
    },

    onMarkup(id, press, part) {
      if (!rewiring) markup.pressMark(id, press, part);
    },

    onWire(id, press) {
      if (!takes(press)) return;
      if (wireTool.endPortable(camera.pointAt(press))) return;
      if (rewiring) rewiring.pressWire(id, press);
      else selectClickedWire(id, press, page.links);
    },

    onWireRun({ linkId, segment }, press) {
      if (!isDragOfWire(press)) return;
      offerJump(null);
      gesture.start(press, wireRunDrag(wiresToDrag(linkId), segment));
    },

    onWireEnd({ linkId, end }, press) {
      if (!isDragOfWire(press)) return;
      press.stopPropagation();
      offerJump(null);
      const held = { end, at: pressedAt(press), drawing, force: pane.force };
      const drag = wireEndDrag(wiresToDrag(linkId), held);
      if (drag) gesture.start(press, drag);
    },

    onFlag(flag, press) {
      if (!takes(press)) return;
      const point = camera.pointAt(press);
      if (wireTool.endPortable(point)) return;
      const click = (release: Press) => clickFlag(flag, release);
      if (rewiring) rewiring.pressFlag(flag, press);
      else gesture.start(press, flagDrag(flag, click));
    },

    onFlagTurn(flag, press) {
      if (!isDragOfWire(press)) return;
      press.stopPropagation();
      offerJump(null);
      const { link, end } = flag;
      const drag = flagTurnDrag(flag);
      // A double click gives the turn back to the router.
      if (isDoubleClick(press, `turn:${link.id}:${end}`)) {
        store.setSchematicLinkFlagTurn(link.id, end, null);
      } else if (drag) gesture.start(press, drag);
    },

    onFreeEnd(linkId, press) {
      const link = shown.links.find(({ id }) => id === linkId);
      if (!link || markup.sequenceOpen() || rewiring || isWiringTool(tool)) return;
      offerJump(null);
      store.selectSchematicLinks([linkId]);
      gesture.start(press, freeEndDrag(link));
    },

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

    onDoubleClick: (event) => markup.doubleClick(event),

    onHoverDevice(id) {
      // Only a device that hides jacks has something to show.
      const device = page.devices.find((item) => item.id === id);
      pane.hoverDevice(device?.hideUnusedPorts ? device.id : null);
    },

    onHoverJack: pane.hoverJack,
    ...menus,
  };

  return {
    presses,
    markup,
    menu,
    openMenuOfSelection,
    wireTool,
  };
}

/** The end of a wire follows the pointer. */
function hasLooseEnd({ currentMode }: Pick<PaneState, "currentMode">): boolean {
  const mode = currentMode();
  if (mode.tool === "select") return Boolean(mode.rewire?.lift);
  return isWiringTool(mode.tool) && "start" in mode && mode.start !== null;
}
