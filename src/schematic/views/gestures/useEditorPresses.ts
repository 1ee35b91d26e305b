import type { UvPoint } from "../../../foundations/model/scene";
import { pressItem, type TakenItem } from "../../../store/commands/itemPresses";
import { isWiringTool } from "../../model/editor/portPicks";
import type { CanvasPresses, Press } from "../editor/canvasContract";
import type { PaneState } from "../editor/useEditorState";
import { itemsDrag } from "./itemDrags";
import { pagePresses } from "./pagePresses";
import { rewirePresses } from "./rewirePresses";
import { useEditorMenus } from "./useEditorMenus";
import { useSchematicMarkup } from "./useSchematicMarkup";
import { useWireTool } from "./useWireTool";
import { wirePresses } from "./wirePresses";

/** What a press meets: the pane with its tools, and what is under way in them. */
export interface Hand {
  pane: PaneState;
  rewiring: ReturnType<typeof rewirePresses>;
  wireTool: ReturnType<typeof useWireTool>;
  markup: ReturnType<typeof useSchematicMarkup>;
  /** The thing that was pressed takes the press: what lies below gets none. */
  take(press: Press): void;
  pressedAt(press: Press): UvPoint;
}

/**
 * Leads every press on the canvas to the gesture that it starts. Tools that draw come first, then
 * what the tool in hand does with the thing that was pressed.
 */
export function useEditorPresses(pane: PaneState) {
  const { mode, gesture, drawing, camera, reveal } = pane;
  const { offerJump } = reveal;
  const { tool } = mode;
  const rewiring = rewirePresses(pane);
  const { menu, openMenuOfSelection, ...menus } = useEditorMenus(pane, rewiring);
  const wireTool = useWireTool(pane);
  const markup = useSchematicMarkup(pane, holdItems);

  function take(press: Press): void {
    press.stopPropagation();
    offerJump(null);
  }

  function holdItems({ held, click }: TakenItem, press: Press): void {
    if (held.length > 0) gesture.start(press, { ...itemsDrag(held, pressedAt(press)), click });
  }

  function pressedAt(press: Press): UvPoint {
    const { x, y } = camera.pointAt(press);
    return { u: x, v: y };
  }

  const hand: Hand = { pane, rewiring, wireTool, markup, take, pressedAt };
  const { pressNumber, ...onWires } = wirePresses(hand);
  const onPage = pagePresses(hand);
  const presses: CanvasPresses = {
    ...onWires,
    ...onPage,
    onPage(press) {
      // A number may reach beyond the line of its wire.
      if (!pressNumber(press)) onPage.onPage(press);
    },

    onJack(jack, press) {
      if (!rewiring && !isWiringTool(tool)) return;
      take(press);
      if (rewiring) rewiring.pressJack(jack, press);
      else wireTool.pressJack(jack, press, camera.pointAt(press));
    },

    onDevice(id, press) {
      take(press);
      if (rewiring) return;
      if (isWiringTool(tool)) wireTool.pressDevice(id, camera.pointAt(press));
      else holdItems(pressItem("schematic", id, press), press);
    },

    onMarkup(id, press, part) {
      if (!rewiring) markup.pressMark(id, press, part);
    },

    onDoubleClick: markup.doubleClick,

    onHoverDevice(id) {
      // Only a device that hides jacks has something to show.
      const device = drawing.page.devices.find((item) => item.id === id);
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
