import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import type { Id } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import { editorStore } from "../../../store/editorStore";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import type { WireLayout } from "../../model/drawing/wireLayout";
import type { CanvasPresses, Press } from "../editor/canvasContract";
import { selectClickedWire } from "./selectClickedWire";
import type { Hand } from "./useEditorPresses";
import { flagDrag, flagTurnDrag, freeEndDrag, wireEndDrag, wireRunDrag } from "./wireDrags";

type WirePresses = Pick<
  CanvasPresses,
  "onWire" | "onWireRun" | "onWireEnd" | "onFlag" | "onFlagTurn" | "onFreeEnd"
>;

/** Presses on wires, with their ends and flags. */
export function wirePresses({ pane, rewiring, wireTool, take, pressedAt }: Hand): WirePresses {
  const { mode, gesture, drawing, camera, reveal } = pane;
  const { page, wires, shown } = drawing;
  const { offerJump } = reveal;
  const { tool } = mode;
  const store = editorStore.getState();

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
    return tool === "select" && !rewiring && !isToggleSelectKey(press);
  }

  function clickFlag({ link, end, layout }: DrawnFlag, release: Press): void {
    selectClickedWire(link.id, release, page.links);
    if (!isToggleSelectKey(release)) offerJump({ linkId: link.id, end, layout });
  }

  return {
    onWire(id, press) {
      take(press);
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
      take(press);
      const held = { end, at: pressedAt(press), drawing, force: pane.force };
      const drag = wireEndDrag(wiresToDrag(linkId), held);
      if (drag) gesture.start(press, drag);
    },

    onFlag(flag, press) {
      take(press);
      const point = camera.pointAt(press);
      if (wireTool.endPortable(point)) return;
      const click = (release: Press) => clickFlag(flag, release);
      if (rewiring) rewiring.pressFlag(flag, press);
      else gesture.start(press, flagDrag(flag, click));
    },

    onFlagTurn(flag, press) {
      if (!isDragOfWire(press)) return;
      take(press);
      const { link, end } = flag;
      const drag = flagTurnDrag(flag);
      // A double click gives the turn back to the router.
      const isSecond = isDoubleClick(press, `turn:${link.id}:${end}`);
      const giveBack = () => store.setSchematicLinkFlagTurn(link.id, end, null);
      if (drag) gesture.start(press, { ...drag, ...(isSecond && { click: giveBack }) });
    },

    onFreeEnd(linkId, press) {
      const link = shown.links.find(({ id }) => id === linkId);
      if (!link || tool !== "select" || rewiring) return;
      offerJump(null);
      store.selectSchematicLinks([linkId]);
      gesture.start(press, freeEndDrag(link));
    },
  };
}
