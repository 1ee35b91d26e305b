/*
 * Finds out what a right click or the menu key is meant for, brings the selection in line with it
 * and opens the matching menu. Wire menus, also those reached through a wire's number on the page,
 * end in `openWireMenu`; the rest end in `openPageMenu`. While wires are being rewired, a right
 * click goes to the rewiring instead.
 */
import { useEffect, useEffectEvent } from "react";
import type { Id } from "../../../foundations/model/scene";
import { type MenuEvent, useContextMenu } from "../../../foundations/views/controls/PopupMenu";
import { editorStore } from "../../../store/editorStore";
import { surfaceSelection } from "../../../store/model/selection";
import { groupMenuItems, useArrangeMenu } from "../../../store/views/useArrangeMenu";
import { itemsInMarquee } from "../../model/editor/marqueeHits";
import { nearestWire, numberAt } from "../../model/editor/pressedWires";
import { selectMode } from "../../model/editor/toolMode";
import { expandCombinedLinkIds } from "../../model/wires/combineGroups";
import type { PaneState } from "../editor/useEditorState";
import type { rewirePresses } from "./rewirePresses";
import { wireMenuItems } from "./wireMenuItems";

/**
 * In pixels of the screen; `itemUnder` divides it by the zoom, so the reach feels the same at each
 * scale.
 */
const LINE_REACH_PX = 4;

/** The menus of the canvas: of a wire, and of the page or what is selected on it. */
export function useEditorMenus(pane: PaneState, rewiring: ReturnType<typeof rewirePresses>) {
  const { mode, setMode, drawing, camera, reveal } = pane;
  const { page } = drawing;
  const { offerJump } = reveal;
  const { tool } = mode;
  // Used for its actions only. The selection is read anew in the handlers, since it can change
  // between two renders.
  const store = editorStore.getState();
  const menu = useContextMenu();
  const arrangeMenu = useArrangeMenu("schematic", page.id);
  // A menu belongs to the place where it was opened.
  const closeMenu = useEffectEvent(menu.close);
  // Runs on each change of the camera; the effect event keeps `menu.close` out of the
  // dependencies.
  useEffect(() => closeMenu(), [camera.camera]);

  function onWireMenu(metId: Id, event: MenuEvent): void {
    const point = camera.pointAt(event);
    // A number under the pointer goes before the nearest wire, as it may lie over the line of
    // another one.
    openWireMenu(numberAt(point, drawing)?.linkId ?? nearestWire(point, metId, drawing), event);
  }

  function openWireMenu(linkId: Id, event: MenuEvent): void {
    if (rewiring) {
      rewiring.leave(event);
      return;
    }
    offerJump(null);
    const { selectedSchematicLinkIds: selected } = editorStore.getState();
    // On a selected wire the menu is for all selected wires, on another for that wire alone.
    // Either way whole cables are taken, and selected, before the menu opens.
    const ids = selected.includes(linkId) ? selected : [linkId];
    const linkIds = expandCombinedLinkIds(page.links, ids);
    store.selectSchematicLinks(linkIds);
    const onRewire = (chosen: readonly Id[]) => {
      // The rewiring state is part of the select mode, so that mode must be set before the
      // rewiring starts.
      setMode(selectMode);
      pane.rewire({ type: "start", linkIds: chosen });
    };
    menu.open(event, wireMenuItems({ linkIds, pageLinks: page.links, onRewire }));
  }

  function onPageMenu(event: MenuEvent): void {
    if (rewiring) {
      rewiring.leave(event);
      return;
    }
    const item = itemUnder(event);
    // An item under the pointer hides the number: the number is looked up only when there is none.
    const number = item ? null : numberAt(camera.pointAt(event), drawing);
    if (number) {
      openWireMenu(number.linkId, event);
      return;
    }
    // A right click means the item under it, unless that is selected together with others.
    const selected = surfaceSelection(editorStore.getState(), "schematic");
    if (tool === "select" && item && !selected.includes(item)) store.selectSchematic(item);
    openPageMenu(event);
  }

  // Looks twice: first in a box around the pointer for something already selected, then at the
  // bare point for the last item hit. At zoom 2 the reach is 4 / 2 = 2 units, a box of 4 by 4.
  // Unselected items that are merely near don't count.
  function itemUnder(event: MenuEvent): Id | undefined {
    const { x, y } = camera.pointAt(event);
    const itemsNear = (reach: number): readonly Id[] => {
      const box = { x: x - reach, y: y - reach, w: 2 * reach, h: 2 * reach };
      const hits = itemsInMarquee({ box, leftToRight: false }, drawing);
      return hits.kind === "items" ? hits.ids : [];
    };
    // A level line has no height that the pointer could be in.
    const selected = surfaceSelection(editorStore.getState(), "schematic");
    const near = itemsNear(LINE_REACH_PX / camera.camera.zoom);
    return near.findLast((id) => selected.includes(id)) ?? itemsNear(0).at(-1);
  }

  function openPageMenu(event: MenuEvent): void {
    if (tool === "select") menu.open(event, [...arrangeMenu(), ...groupMenuItems()]);
  }

  /** From the keyboard, the menu is for what is selected. */
  function openMenuOfSelection(event: MenuEvent): void {
    // One selected wire is enough: `openWireMenu` finds it in the selection and takes the others
    // along.
    const [linkId] = editorStore.getState().selectedSchematicLinkIds;
    if (linkId) openWireMenu(linkId, event);
    else if (!rewiring) openPageMenu(event);
  }

  return { menu, onWireMenu, onPageMenu, openMenuOfSelection };
}
