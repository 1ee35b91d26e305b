/*
 * Turns presses on wires, their numbers, flags and free ends into a selection, an offered jump or
 * a drag. The handlers are built from one Hand, so tool, drawing and rewiring state are those of
 * that moment, while the selection is read from the store at the time of the press. A press on a
 * wire tries its number first, then the wire tool, then a running re-wire, and only then selects
 * or drags.
 */
import { isToggleSelectKey } from "../../../foundations/model/editing/keyboard";
import type { Id } from "../../../foundations/model/scene";
import { isDoubleClick } from "../../../foundations/services/doubleClicks";
import { editorStore } from "../../../store/editorStore";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import type { WireLayout } from "../../model/drawing/wireLayout";
import {
  nearestWire,
  numberAt,
  type WireHandle,
  wireHandleAt,
} from "../../model/editor/pressedWires";
import type { CanvasPresses, Press } from "../editor/canvasContract";
import { selectClickedWire } from "./selectClickedWire";
import type { Hand } from "./useEditorPresses";
import { flagDrag, flagTurnDrag, freeEndDrag, wireEndDrag, wireRunDrag } from "./wireDrags";

interface WirePresses
  extends Pick<CanvasPresses, "onWire" | "onFlag" | "onFlagTurn" | "onFreeEnd"> {
  /** False where no wire has its number, or the press is for a tool. */
  pressNumber(press: Press): boolean;
}

/** Presses on wires, with their ends and flags. */
export function wirePresses({ pane, rewiring, wireTool, take, pressedAt }: Hand): WirePresses {
  const { mode, gesture, drawing, camera, reveal } = pane;
  const { page, wires, shown } = drawing;
  const { offerJump } = reveal;
  const { tool } = mode;
  const store = editorStore.getState();

  /** The pressed wire first, then those that are selected with it. */
  function wiresToDrag(linkId: Id): WireLayout[] {
    // Read afresh, because the selection may have changed since these handlers were built.
    const { selectedSchematicLinkIds: selected } = editorStore.getState();
    // The Set keeps insertion order and drops the repeat: pressing "b" with "a" and "b" selected
    // gives "b", "a". Ids without a route drawn as a line fall out through the empty array.
    return [...new Set([linkId, ...selected])].flatMap(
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

  /** By a part that can be dragged, a selected wire is held; a click changes nothing there. */
  function pressLine(linkId: Id, press: Press): void {
    take(press);
    const layout = wires.routed.find(({ link }) => link.id === linkId);
    // This must be read before selectClickedWire changes the selection. A first press on an
    // unselected wire therefore selects it, and a later press on one of its handles can drag it.
    const isSelected = editorStore.getState().selectedSchematicLinkIds.includes(linkId);
    const isHeld = isSelected && isDragOfWire(press);
    const handle = isHeld && layout ? wireHandleAt(camera.pointAt(press), layout) : null;
    if (handle) dragWire(linkId, handle, press);
    else selectClickedWire(linkId, press, page.links);
  }

  function dragWire(linkId: Id, handle: WireHandle, press: Press): void {
    const dragged = wiresToDrag(linkId);
    // A handle names either a segment, which moves a run of the wire, or an end, which moves the
    // connection.
    if ("segment" in handle) {
      gesture.start(press, wireRunDrag(dragged, handle.segment));
      return;
    }
    const held = { end: handle.end, at: pressedAt(press), drawing, force: pane.force };
    const drag = wireEndDrag(dragged, held);
    // wireEndDrag may give no drag for these wires; the press is then taken but starts nothing.
    if (drag) gesture.start(press, drag);
  }

  function pressFlag(flag: DrawnFlag, press: Press): void {
    take(press);
    const point = camera.pointAt(press);
    if (wireTool.endPortable(point)) return;
    // The click is handed the release press, so the toggle key is judged when the button goes up
    // and not when it went down.
    const click = (release: Press) => clickFlag(flag, release);
    if (rewiring) rewiring.pressFlag(flag, press);
    else gesture.start(press, flagDrag(flag, click));
  }

  function pressNumber(press: Press): boolean {
    // False lets onWire go on to treat the press as one on the wire itself. When a number is hit,
    // pressFlag or pressLine takes the press, so onWire must not take it again.
    if (tool !== "select" || rewiring) return false;
    const number = numberAt(camera.pointAt(press), drawing);
    if (number?.flag) pressFlag(number.flag, press);
    else if (number) pressLine(number.linkId, press);
    return number !== null;
  }

  return {
    pressNumber,

    onWire(metId, press) {
      if (pressNumber(press)) return;
      take(press);
      const point = camera.pointAt(press);
      if (wireTool.endPortable(point)) return;
      // The wire that received the event need not be the nearest one to the point, so the id is
      // chosen anew here.
      const id = nearestWire(point, metId, drawing);
      if (rewiring) rewiring.pressWire(id, press);
      else pressLine(id, press);
    },

    onFlag: pressFlag,

    onFlagTurn(flag, press) {
      // This returns before take, so a press that is not for the turn handle stays untouched here.
      if (!isDragOfWire(press)) return;
      take(press);
      const { link, end } = flag;
      const drag = flagTurnDrag(flag);
      // A double click gives the turn back to the router.
      const isSecond = isDoubleClick(press, `turn:${link.id}:${end}`);
      // Null in place of a turn removes the user's own. It replaces the click of the drag on a
      // second click only, so a single click or a drag behaves as flagTurnDrag laid down.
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
