import type { Id, Scene, SceneComponent } from "../../foundations/model/scene";
import {
  cancelPendingChange,
  changeSceneLive,
  commitScene,
  type SetState,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { assignToRacksOfPanels } from "../../store/model/equalEquipment";
import { cloneSceneKeys, cloneSceneParts, withRackMembers } from "../../store/model/sceneClone";
import { takeInLoosePanels } from "../model/racks/loosePanels";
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
  /** Ends the drag of racks: panels that hang loose where they stand now go into them. */
  fillDroppedRacks(rackIds: readonly Id[]): void;
}

export function createRackActions(set: SetState, get: () => EditorStore): RackActions {
  return {
    setRackConfig(rackId, ru, depth) {
      const resize = (rack: SceneComponent, scene: Scene) => resizeRack(scene, rack, { ru, depth });
      get().editComponents([rackId], resize, `size of ${rackId}`);
    },

    setRackItemRuCount(itemId, ru) {
      const resize = (item: SceneComponent, scene: Scene) => resizeRackItem(scene, item, ru);
      get().editComponents([itemId], resize, `size of ${itemId}`);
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
      if (userMessage === null) {
        const caught = items.flatMap(({ id, mount }) => (mount ? [] : id));
        return changeSceneLive(set, get, withPanelsAssigned(next, caught));
      }
      cancelPendingChange(set, get);
      set({ userMessage });
    },

    fillDroppedRacks(rackIds) {
      const { scene } = get();
      const loose = scene.components.filter(
        ({ kind, rackMount }) => kind === "rackItem" && !rackMount,
      );
      if (loose.length === 0) return;
      const next = cloneSceneParts(scene, { components: loose.map(({ id }) => id) });
      const taken = rackIds.map((id) => takeInLoosePanels(next, id));
      const caught = taken.flatMap(({ ids }) => ids);
      if (caught.length > 0) changeSceneLive(set, get, withPanelsAssigned(next, caught));
      const userMessage = taken.findLast(({ message }) => message)?.message;
      if (userMessage) set({ userMessage });
    },
  };
}

/** Panels that hung loose have come into a rack: so have their devices. */
function withPanelsAssigned(scene: Scene, panelIds: readonly Id[]): Scene {
  if (panelIds.length === 0) return scene;
  const next = cloneSceneKeys(scene, ["schematic", "schematicDocuments"]);
  assignToRacksOfPanels(next, panelIds);
  return next;
}

function findRackItem({ components }: Scene, id: Id): SceneComponent | undefined {
  return components.find((component) => component.id === id && component.kind === "rackItem");
}
