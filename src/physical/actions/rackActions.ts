import type { Box } from "../../foundations/model/geometry/boxResize";
import type { ComponentKind, Id, Scene, SceneComponent } from "../../foundations/model/scene";
import { changeSceneLive, commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { cloneSceneParts, withRackMembers } from "../../store/model/sceneClone";
import { applyRackSize, rackSeriesOf } from "../model/racks/rackCatalogue";
import { fitLabelLines, rackItemRailSpan, setRackUnits } from "../model/racks/rackItems";
import { dragRackItem, placeRackItem } from "../model/racks/rackPlacement";
import { itemRailSpan } from "../model/racks/rackPositions";

/** A rack item as it stood when its drag began */
export interface RackItemStart {
  id: Id;
  /** Its box in the elevation */
  start: Box;
  originStartRu: number;
}

/** How far the pointer has come since then, in inches */
export interface RackItemMove {
  du: number;
  dv: number;
  /** How near to a slot an item jumps into it */
  snapDistance: number;
}

export interface RackActions {
  /** Takes another model of the rack's series; without a depth the usual one. */
  setRackConfig(rackId: Id, ru: number, depth?: number): void;
  setRackItemRuCount(itemId: Id, ru: number): void;
  setRackItemLabelLine(itemId: Id, index: number, text: string): void;
  /** Live, as all moves of a drag */
  dragRackItemFromStart(item: RackItemStart, move: RackItemMove): void;
  dragRackItemsFromStart(items: readonly RackItemStart[], move: RackItemMove): void;
  /** Ends the drag of a rack item: whatever stands in its way makes room. */
  snapRackItemMount(itemId: Id, options?: { originStartRu?: number }): void;
}

export function createRackActions(set: SetState, get: () => EditorStore): RackActions {
  return {
    setRackConfig(rackId, ru, depth) {
      commitScene(set, get, (scene) => {
        const rack = findOfKind(scene, "rack", rackId);
        const series = rack && rackSeriesOf(rack);
        if (!series) return false;
        const before = rack.size;
        applyRackSize(rack, { series, ru, ...(depth !== undefined && { depth }) });
        if (rack.placement.type === "absolute") {
          rack.placement.pos.z += (rack.size.h - before.h) / 2;
          rack.placement.pos.y += (rack.size.d - before.d) / 2;
        }
        for (const { id, rackMount } of scene.components) {
          if (rackMount?.rackId === rackId) placeRackItem(scene, id);
        }
      });
    },

    setRackItemRuCount(itemId, ru) {
      commitScene(set, get, (scene) => {
        const item = findOfKind(scene, "rackItem", itemId);
        if (!item) return false;
        const railSpan = item.rackMount ? itemRailSpan(item) : rackItemRailSpan(item);
        const before = item.size;
        setRackUnits(item, ru, railSpan);
        if (item.rackMount) item.rackMount.railSpan = railSpan;
        if (item.placement.type === "absolute") {
          item.placement.pos.z += (item.size.h - before.h) / 2;
        }
        placeRackItem(scene, itemId);
      });
    },

    setRackItemLabelLine(itemId, index, text) {
      commitScene(set, get, (scene) => {
        const item = findOfKind(scene, "rackItem", itemId);
        const lines = item && fitLabelLines(item.labelLines, item.ruCount ?? 1);
        if (!lines || lines[index] === undefined || lines[index] === text) return false;
        lines[index] = text;
        item.labelLines = lines;
      });
    },

    dragRackItemFromStart(item, move) {
      get().dragRackItemsFromStart([item], move);
    },

    dragRackItemsFromStart(items, move) {
      const next = cloneSceneParts(get().scene, { components: items.map(({ id }) => id) });
      for (const item of items) dragRackItem(next, item, move);
      changeSceneLive(set, get, next);
    },

    snapRackItemMount(itemId, options = {}) {
      const { scene } = get();
      const next = cloneSceneParts(scene, { components: withRackMembers(scene, [itemId]) });
      const startRu = findOfKind(next, "rackItem", itemId)?.rackMount?.startRu;
      const originStartRu = options.originStartRu ?? startRu ?? 1;
      if (placeRackItem(next, itemId, { drop: { originStartRu } })) changeSceneLive(set, get, next);
    },
  };
}

function findOfKind(scene: Scene, kind: ComponentKind, id: Id): SceneComponent | undefined {
  return scene.components.find((component) => component.id === id && component.kind === kind);
}
