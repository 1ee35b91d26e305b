import { physicalViewOr } from "../../foundations/model/canvas/viewKinds";
import { definedFields } from "../../foundations/model/files/storedValues";
import { railSpanSlots } from "../../foundations/model/geometry/railSlots";
import type { Id, SceneComponent } from "../../foundations/model/scene";
import { type ElevationPart, elevationPartById } from "../../library/model/parts/elevationParts";
import { rackSizeOptionOf } from "../../library/model/rackSizes";
import { findUserProduct, userElevationPart } from "../../library/model/userLibrary";
import { libraryState } from "../../library/services/libraryState";
import { commitScene, type SetState } from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { activeComponents, addActiveComponent } from "../../store/model/activeDrawing";
import { placedInRackText } from "../../store/model/drawingPlaces";
import { linkToDeviceOfPart } from "../../store/model/equalEquipment";
import {
  blankComponent,
  componentFromPart,
  type DropPlace,
  standBesideOthers,
} from "../model/components/newComponents";
import {
  findRackInstall,
  installRackItem,
  noRackSpaceText,
  rackUnderDrop,
} from "../model/racks/rackInstalls";

/** New components are selected. Without a point they land in the middle of what the pane shows. */
export interface PartActions {
  addBlankComponent(): Id;
  addComponentFromPart(partId: Id): Id | null;
  /**
   * A rack item goes into a rack wherever it was dropped, other equipment that fits into racks when
   * it was dropped onto one. Null when there is no room for it. On a plan the rack is the one of
   * the elevation that stands there.
   */
  addComponentFromPartAt(partId: Id, place: DropPlace): Id | null;
}

export function createPartActions(set: SetState, get: () => EditorStore): PartActions {
  /** The middle of the active pane, if the pane has told it */
  function usualPlace(): DropPlace {
    const { scene, viewDropAnchor } = get();
    const view = physicalViewOr(scene.view.active);
    return { ...(viewDropAnchor?.view === view ? viewDropAnchor : { view }), isNear: true };
  }

  function refuse(userMessage: string): null {
    set({ userMessage });
    return null;
  }

  /** Racks and what is in them stand in elevations, also while a plan is in front. */
  function addRackItem(item: SceneComponent, place: DropPlace): Id | null {
    const { scene, selectedIds } = get();
    const install = findRackInstall(scene, { place, selectedId: selectedIds[0] });
    if (typeof install === "string") return refuse(install);
    const scope = place.view === "plan" ? "project" : "front";
    const isInstalled = commitScene(set, get, scope, (next) =>
      installRackItem(next, item, install),
    );
    if (!isInstalled) return refuse(noRackSpaceText);
    if (place.view === "plan") set({ userMessage: placedInRackText(get().scene, item) });
    else get().select(item.id);
    return item.id;
  }

  return {
    addBlankComponent() {
      const place = usualPlace();
      const component = blankComponent(get().scene, place);
      commitScene(set, get, "front", (scene) => {
        standBesideOthers(component, activeComponents(scene), place.view);
        addActiveComponent(scene, component);
      });
      get().select(component.id);
      return component.id;
    },

    addComponentFromPart(partId) {
      const place = usualPlace();
      const isPanel = elevationPartById(partId, libraryState())?.kind === "rackItem";
      // Nobody has pointed at a rack.
      return get().addComponentFromPartAt(partId, isPanel ? { view: place.view } : place);
    },

    addComponentFromPartAt(partId, place) {
      const part = elevationPartById(partId, libraryState());
      if (!part) return null;
      const { scene } = get();
      const isMounted = part.kind === "generic" && rackUnderDrop(scene, place);
      const panel = isMounted ? asRackItem(part) : null;
      const component = componentFromPart(scene, panel ?? part, place);
      if (component.kind === "rackItem") return addRackItem(component, place);
      commitScene(set, get, "front", (next) => {
        standBesideOthers(component, activeComponents(next), place.view);
        addActiveComponent(next, component);
        linkToDeviceOfPart(next, component, libraryState());
      });
      get().select(component.id);
      return component.id;
    },
  };
}

/** Equipment as it is mounted in a rack; null when it fits into none. */
function asRackItem(part: ElevationPart): ElevationPart | null {
  const room = part.ruCount ? part : roomOfDrawnProduct(part.id);
  return room.ruCount ? { ...part, ...room, kind: "rackItem", defaultLayer: "RACK" } : null;
}

/** What the user has drawn says how a device looks; the device says how much of a rack it takes. */
function roomOfDrawnProduct(partId: Id): Pick<ElevationPart, "ruCount" | "railSpan"> {
  const library = libraryState();
  const productId = userElevationPart(partId, library)?.schematicId ?? "";
  const product = findUserProduct(productId, library);
  const { ruCount, rackWidth } = rackSizeOptionOf(product ?? {});
  return definedFields({ ruCount, railSpan: railSpanSlots(rackWidth) });
}
