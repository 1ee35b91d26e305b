import type { Id, Scene, SceneComponent } from "../../foundations/model/scene";
import {
  cancelPendingChange,
  changeSceneLive,
  commitScene,
  type SetState,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { cloneSceneParts, withRackMembers } from "../../store/model/sceneClone";
import { fitLabelLines } from "../model/racks/rackItems";
import {
  dragRackItems,
  dropRackItems,
  type RackItemMove,
  type RackItemStart,
} from "../model/racks/rackPlacement";
import { resizeRack, resizeRackItem } from "../model/racks/rackResizing";

export interface RackActions {
  /** Takes another model of the rack's series; without a depth the usual one. */
  setRackConfig(rackId: Id, ru: number, depth?: number): void;
  setRackItemRuCount(itemId: Id, ru: number): void;
  setRackItemLabelLine(itemId: Id, index: number, text: string): void;
  /** Live, as all moves of a drag */
  dragRackItemFromStart(item: RackItemStart, move: RackItemMove): void;
  dragRackItemsFromStart(items: readonly RackItemStart[], move: RackItemMove): void;
  /**
   * Ends the drag of rack items: whatever stands in their way makes room. Where it can't, the whole
   * drag is taken back, and the user hears why.
   */
  snapRackItemMounts(items: readonly RackItemStart[]): void;
}

export function createRackActions(set: SetState, get: () => EditorStore): RackActions {
  return {
    setRackConfig(rackId, ru, depth) {
      get().editComponents([rackId], (rack, scene) => resizeRack(scene, rack, { ru, depth }));
    },

    setRackItemRuCount(itemId, ru) {
      get().editComponents([itemId], (item, scene) => resizeRackItem(scene, item, ru));
    },

    setRackItemLabelLine(itemId, index, text) {
      commitScene(set, get, "front", (scene) => {
        const item = findRackItem(scene, itemId);
        const lines = item && fitLabelLines(item.labelLines, item.ruCount ?? 1);
        if (!lines || lines[index] === undefined || lines[index] === text) return false;
        lines[index] = text;
        item.labelLines = lines;
      });
    },

    dragRackItemFromStart(item, move) {
      get().dragRackItemsFromStart([item], move);
    },

    dragRackItemsFromStart(started, move) {
      const { scene } = get();
      // A key may have deleted some in the middle of the drag.
      const items = started.filter(({ id }) => findRackItem(scene, id));
      if (items.length === 0) return;
      const next = cloneSceneParts(scene, { components: items.map(({ id }) => id) });
      dragRackItems(next, items, move);
      changeSceneLive(set, get, next);
    },

    snapRackItemMounts(items) {
      const { scene } = get();
      const ids = items.map(({ id }) => id);
      const next = cloneSceneParts(scene, { components: withRackMembers(scene, ids) });
      const userMessage = dropRackItems(next, items);
      if (userMessage === null) return changeSceneLive(set, get, next);
      cancelPendingChange(set, get);
      set({ userMessage });
    },
  };
}

function findRackItem({ components }: Scene, id: Id): SceneComponent | undefined {
  return components.find((component) => component.id === id && component.kind === "rackItem");
}
