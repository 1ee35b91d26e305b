import { physicalViewOr } from "../../foundations/model/canvas/viewState";
import type { Id, Scene, SceneComponent, UvPoint } from "../../foundations/model/scene";
import { type ElevationPart, elevationPartById } from "../../library/model/parts/elevationParts";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { activeComponents, addActiveComponent } from "../../store/model/drawingPlaces";
import { linkToEqualDevice } from "../../store/model/equalEquipment";
import {
  blankComponent,
  componentFromPart,
  type DropPlace,
  standBesideOthers,
} from "../model/components/newComponents";
import { rackItemRailSpan } from "../model/racks/rackItems";
import { firstFreeRackPlacement } from "../model/racks/rackOccupancy";
import { dragRackItem, dropRackItem, placeRackItem } from "../model/racks/rackPlacement";
import { defaultLabelLines, makeRackMount, sceneRacks } from "../model/racks/rackPositions";
import { resolvePlacements } from "../model/solver/placements";

/** New components are selected. Without a point they land in the middle of what the pane shows. */
export interface PartActions {
  addBlankComponent(): Id;
  addComponentFromPart(partId: Id): Id | null;
  /**
   * A rack item goes into a rack wherever it was dropped, other equipment that fits into racks when
   * it was dropped onto one. Null when there is no room for it.
   */
  addComponentFromPartAt(partId: Id, place: DropPlace): Id | null;
}

export function createPartActions(set: SetState, get: () => EditorStore): PartActions {
  /** The middle of the active pane, if the pane has told it */
  function usualPlace(): DropPlace {
    const { scene, viewDropAnchor } = get();
    const view = physicalViewOr(scene.view.active);
    return viewDropAnchor?.view === view ? viewDropAnchor : { view };
  }

  function refuse(userMessage: string): null {
    set({ userMessage });
    return null;
  }

  function addRackItem(item: SceneComponent, drop: RackDrop | null): Id | null {
    const { scene, selectedIds } = get();
    const racks = sceneRacks(scene);
    if (racks.length === 0) return refuse("Add a rack first.");
    const onlyRack = racks.length === 1 ? racks[0] : undefined;
    const rack = drop?.rack ?? onlyRack ?? racks.find(({ id }) => id === selectedIds[0]);
    if (!rack) {
      return refuse("Select the rack where this item will be installed, then add the RU panel.");
    }
    const railSpan = rackItemRailSpan(item);
    const position = firstFreeRackPlacement(scene, rack, { ru: item.ruCount ?? 1, railSpan });
    if (!position) return refuse("No free rail space in the selected rack.");
    item.rackMount = makeRackMount(rack.id, { ...position, railSpan });
    // Racks and what is in them stand in the elevation, also while a plan is in front.
    commitScene(set, get, (next) => {
      next.components.push(item);
      placeRackItem(next, item.id, { targetRackId: rack.id });
      if (!drop) return;
      moveToDrop(next, item, drop);
      linkToEqualDevice(next, item);
    });
    return item.id;
  }

  return {
    addBlankComponent() {
      const component = blankComponent(get().scene, usualPlace());
      commitScene(set, get, (scene) => {
        standBesideOthers(component, activeComponents(scene));
        addActiveComponent(scene, component);
      });
      get().select(component.id);
      return component.id;
    },

    addComponentFromPart(partId) {
      return get().addComponentFromPartAt(partId, usualPlace());
    },

    addComponentFromPartAt(partId, place) {
      const part = elevationPartById(partId);
      if (!part) return null;
      const { scene } = get();
      const drop = part.kind === "generic" && part.ruCount ? rackUnderDrop(scene, place) : null;
      const component = drop
        ? rackItemFromEquipment(scene, part, place)
        : componentFromPart(scene, part, place);
      if (component.kind === "rackItem") {
        const id = addRackItem(component, drop);
        if (id) get().select(id);
        return id;
      }
      commitScene(set, get, (next) => {
        standBesideOthers(component, activeComponents(next));
        addActiveComponent(next, component);
        linkToEqualDevice(next, component);
      });
      get().select(component.id);
      return component.id;
    },
  };
}

// ── Equipment dropped onto a rack ────────────────────────────────────────────

interface RackDrop {
  rack: SceneComponent;
  at: UvPoint;
}

function rackUnderDrop(scene: Scene, { view, u, v }: DropPlace): RackDrop | null {
  if (view !== "elevation" || u === undefined || v === undefined) return null;
  const { boxes } = resolvePlacements(scene);
  const rack = sceneRacks(scene).find(({ id }) => {
    const box = boxes.get(id);
    return box && u >= box.min.x && u <= box.max.x && v >= box.min.z && v <= box.max.z;
  });
  return rack ? { rack, at: { u, v } } : null;
}

function rackItemFromEquipment(
  scene: Scene,
  part: ElevationPart,
  place: DropPlace,
): SceneComponent {
  const item = componentFromPart(scene, { ...part, kind: "rackItem", defaultLayer: "RACK" }, place);
  const name = [part.make, part.model].filter(Boolean).join(" ");
  return { ...item, labelLines: defaultLabelLines(name, undefined, item.ruCount ?? 1) };
}

/** From the free place that it has, as if it had been dragged: others make room. */
function moveToDrop(scene: Scene, { id, size, rackMount }: SceneComponent, { at }: RackDrop): void {
  const originStartRu = rackMount?.startRu ?? 1;
  const start = { x: at.u - size.w / 2, y: at.v - size.h / 2, w: size.w, h: size.h };
  const travel = { du: 0, dv: 0, snapDistance: Number.POSITIVE_INFINITY };
  dragRackItem(scene, { id, start, originStartRu }, travel);
  dropRackItem(scene, id, originStartRu);
}
