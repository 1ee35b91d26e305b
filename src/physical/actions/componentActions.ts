/*
 * Builds the store actions that edit, move, show and remove components, along with the offsets of
 * labels and dimension lines. Lasting edits change a scene inside a commit, and most edits of a
 * component's own fields pass through editComponents, which also keeps people on the floor and
 * reports changed depths to the library. Live edits, made while a gesture runs, copy the parts
 * they touch, change the copies and hand the result to changeSceneLive. Drags are measured from
 * the scene as it was before the gesture, so repeated calls don't add up.
 */
import {
  allComponents,
  findComponentAnywhere,
} from "../../foundations/model/editing/componentDrawings";
import type {
  Id,
  PhysicalView,
  Placement,
  PlanDocument,
  Scene,
  SceneComponent,
  SceneConnection,
  UvPoint,
  WallTag,
} from "../../foundations/model/scene";
import { libraryState } from "../../library/services/libraryState";
import {
  propagateComponentDepth,
  propagateProductDepth,
} from "../../library/services/userLibraryEditing";
import {
  changeSceneLive,
  commitIfRacksHaveRoom,
  commitScene,
  type SetState,
  sceneBeforeChange,
} from "../../store/commit";
import type { EditorStore } from "../../store/editorStore";
import { findComponent, findConnection } from "../../store/model/activeDrawing";
import { deleteComponentCascade } from "../../store/model/deleteCascade";
import {
  devicesOfEquipment,
  isDrawnOtherwise,
  ownLibraryPart,
} from "../../store/model/drawingPlaces";
import { cloneSceneParts, withRackMembers } from "../../store/model/sceneClone";
import { carriersOf } from "../model/components/attachments";
import { setPlanRotation, writeComponentField } from "../model/components/componentFieldWrites";
import { fillComponentLabel } from "../model/components/componentLabel";
import { isShownOnPlan } from "../model/components/componentVisibility";
import type { Mounting } from "../model/components/mounting";
import {
  componentsForView,
  moveComponentBy,
  type ViewMove,
} from "../model/components/moveComponents";
import { placePersonOnFloor } from "../model/components/personFigures";
import { activePlanDocument } from "../model/plans/planDocuments";
import { twinsOf } from "../model/walls/linkedTwins";
import { updateWallTag } from "../model/wallTags/wallTagEdits";
import { isLinkedByTag } from "../model/wallTags/wallTags";

type ComponentPatch = Partial<Omit<SceneComponent, "id">>;
/**
 * Gets the scene that is being committed as well, for edits that depend on other parts of it. What
 * it returns is ignored: it changes the component in place.
 */
type ComponentEdit = (component: SceneComponent, scene: Scene) => unknown;

/** What a label or text size belongs to */
interface LabelOwner {
  kind: "component" | "conduit";
  id: Id;
}
/** A component with an outlet has a label for that as well. */
interface OwnedLabel extends LabelOwner {
  label?: "outlet";
}
interface DimensionLine {
  /** Missing: the ceiling */
  componentId?: Id;
  view: PhysicalView;
  dimension: string;
}

/** Components of the drawing in front. Their twins in other drawings follow every edit. */
export interface ComponentActions {
  /**
   * The patch is shallow: a nested value such as the size replaces the old one entirely.
   */
  updateComponent(id: Id, patch: ComponentPatch): void;
  updateComponents(ids: readonly Id[], patch: ComponentPatch): void;
  /**
   * The common way for lasting edits of components. Use it rather than a bare commit when a size
   * or placement may change, or the floor, rack and library rules are skipped.
   */
  editComponents(ids: readonly Id[], edit: ComponentEdit): void;
  updatePlacement(id: Id, placement: Placement): void;
  setComponentMounting(id: Id, mounting: Mounting): void;
  /** Only displays and touch panels can stand upright. */
  setPortrait(id: Id, upright: boolean): void;
  /** On the plan that shows it */
  setComponentRotation(id: Id, degrees: number): void;
  setComponentRotationLive(id: Id, degrees: number): void;
  /** Shows a component again in all drawings. */
  restoreComponentVisibility(id: Id): void;
  /** With its twins in other drawings */
  removeComponent(id: Id): void;

  setTextSize(owner: LabelOwner, textSize: number): void;
  resetLabel(label: OwnedLabel): void;
  /** Live: how far a label stands from its usual place. */
  setLabelOffset(label: OwnedLabel, view: PhysicalView, offset: UvPoint): void;
  /** Live */
  setDimOffset(line: DimensionLine, offset: number): void;

  /** Live: how far it is from where the gesture began */
  dragBy(id: Id, move: ViewMove): void;
  /** Wall tags that are selected with the items of a plan go along. */
  dragByMany(ids: readonly Id[], move: ViewMove): void;
}

export function createComponentActions(set: SetState, get: () => EditorStore): ComponentActions {
  // Copies the one component before changing it, so the scene in the store stays as it was. A
  // change must not reach beyond this component, because no other part is asked to be copied. Does
  // nothing for an id that the drawing in front doesn't have.
  function changeLive(id: Id, change: (component: SceneComponent) => void): void {
    const next = cloneSceneParts(get().scene, { components: [id] });
    const component = findComponent(next, id);
    if (!component) return;
    change(component);
    changeSceneLive(set, get, next);
  }

  // Lets one edit serve components and conduits alike. An edit returns false when it finds nothing
  // to change, the same answer as for an unknown id.
  function editLabelled({ kind, id }: LabelOwner, edit: (item: LabelledItem) => unknown) {
    commitScene(set, get, "front", (scene) => {
      const item = kind === "component" ? findComponent(scene, id) : findConnection(scene, id);
      return item ? edit(item) : false;
    });
  }

  return {
    updateComponent(id, patch) {
      get().updateComponents([id], patch);
    },

    updateComponents(ids, patch) {
      get().editComponents(ids, (component) => {
        // Has to come before the assignment, while the component still has its old values to
        // compare with the patch.
        fillComponentLabel(component, patch);
        Object.assign(component, patch);
      });
    },

    // Unknown ids are dropped and repeated ones edited once. The result of the commit is the list
    // of components whose depth changed, and the library hears of them only after the commit has
    // gone through.
    editComponents(ids, edit) {
      const resize = (scene: Scene) => {
        const components = [...new Set(ids)].flatMap((id) => findComponent(scene, id) ?? []);
        if (components.length === 0) return false;
        // Read before the loop, because the edits change the components in place and the old
        // depths would be lost.
        const depths = components.map(({ size }) => size.d);
        for (const component of components) {
          edit(component, scene);
          // Comes after the edit, which may have changed the height or the placement: a person
          // made 60 tall needs its centre at 30.
          placePersonOnFloor(component);
        }
        // A display that goes from 2.5 to 4.5 deep is listed, one that only gets wider isn't. An
        // empty list still counts as a successful commit, unlike false.
        return components.flatMap(({ id, size }, i) => (size.d === depths[i] ? [] : id));
      };
      const deepened = commitIfRacksHaveRoom(set, get, "front", resize);
      // Reads the scene again after the commit, so the new sizes are passed on.
      if (deepened) shareDepthsWithLibrary(get().scene, deepened);
    },

    updatePlacement(id, placement) {
      get().editComponents([id], (component) => {
        component.placement = placement;
      });
    },

    setComponentMounting(id, mounting) {
      // Stored as a yes or no: every mounting other than surface becomes false.
      const value = mounting === "surface";
      get().editComponents([id], (component, scene) =>
        writeComponentField(component, scene, { key: "surface", value }),
      );
    },

    setPortrait(id, upright) {
      const component = findComponent(get().scene, id);
      // A missing value counts as not upright. Leaving here when nothing would change avoids an
      // empty undo step and a second swap of width and height.
      if (!component || (component.portrait ?? false) === upright) return;
      get().editComponents([id], (edited, scene) =>
        writeComponentField(edited, scene, { key: "portrait", value: upright }),
      );
    },

    setComponentRotation(id, degrees) {
      get().editComponents([id], (component, scene) =>
        writeComponentField(component, scene, { key: "planRotation", value: degrees }),
      );
    },

    // Writes the rotation straight to a copy. Unlike the lasting version it skips editComponents,
    // so racks, people and depths aren't looked at during the gesture.
    setComponentRotationLive(id, degrees) {
      changeLive(id, (component) => setPlanRotation(component, degrees));
    },

    restoreComponentVisibility(id) {
      commitScene(set, get, "front", (scene) => {
        // Searches all drawings and not just the one in front, since a hidden component may be out
        // of sight there.
        const components = allComponents(scene).filter((component) => component.id === id);
        if (components.length === 0) return false;
        const twins = twinsOf(scene, id).map(({ component }) => component);
        for (const component of [...components, ...twins]) {
          Object.assign(component, { showOnPlan: true, showOnElevation: true });
          // Plan and elevation are switched on explicitly, while the section's own setting is
          // removed.
          delete component.showOnSection;
        }
      });
    },

    removeComponent(id) {
      commitScene(set, get, "front", (scene) => {
        // A component of any drawing can be removed, whichever is in front.
        if (!findComponentAnywhere(scene, id)) return false;
        deleteComponentCascade(scene, id);
      });
    },

    setTextSize(owner, textSize) {
      editLabelled(owner, (item) => {
        item.textSize = textSize;
      });
    },

    resetLabel({ label, ...owner }) {
      editLabelled(owner, (item) => {
        const key = label === "outlet" ? "outletLabelOffset" : "labelOffset";
        // Without an offset there is nothing to reset. Otherwise the whole record goes, so the
        // label returns to its usual place in every view.
        if (item[key] === undefined) return false;
        delete item[key];
      });
    },

    setLabelOffset({ kind, id, label }, view, offset) {
      const parts = kind === "component" ? { components: [id] } : { connections: [id] };
      const next = cloneSceneParts(get().scene, parts);
      const item: LabelledItem | undefined =
        kind === "component" ? findComponent(next, id) : findConnection(next, id);
      if (!item) return;
      const key = label === "outlet" ? "outletLabelOffset" : "labelOffset";
      // The offset replaces the one of this view, it isn't added to it. Spreading the old record
      // keeps the other views.
      item[key] = { ...item[key], [view]: offset };
      changeSceneLive(set, get, next);
    },

    setDimOffset({ componentId, view, dimension }, offset) {
      const next = cloneSceneParts(
        get().scene,
        componentId ? { components: [componentId] } : { ceiling: true },
      );
      // A line without a component belongs to the ceiling, which holds its offsets in the same
      // form.
      const owner = componentId ? findComponent(next, componentId) : next.ceiling;
      if (!owner) return;
      const { dimOffset } = owner;
      // Merges on two levels: setting center to 6 after bottom to 5 in one view keeps both, and
      // other views stay as they are.
      owner.dimOffset = { ...dimOffset, [view]: { ...dimOffset?.[view], [dimension]: offset } };
      changeSceneLive(set, get, next);
    },

    dragBy(id, move) {
      get().dragByMany([id], move);
    },

    // The move is the whole distance since the gesture began. Calls with du 3 and then du 5 must
    // end 5 away from the start and not 8, so each call goes back to the starting placement before
    // it moves anything.
    dragByMany(ids, move) {
      const { scene, selectedIds } = get();
      const { view, du, dv } = move;
      // During a gesture this is the scene from before its first change. Until then the current
      // scene is the start.
      const atPress = sceneBeforeChange() ?? scene;
      const plan = view === "plan" ? activePlanDocument(atPress) : null;
      const taken = plan?.wallTags.filter(({ id }) => selectedIds.includes(id)) ?? [];
      const components = componentsForView(scene, view);
      const moved = withoutCarried(components, [...ids, ...hiddenWith(taken, plan)]);
      // A zero move is skipped only while nothing has changed yet. Later it must go through,
      // because it means that the pointer is back at its start and the items have to return there.
      // Without a component to move, selected tags stay put too.
      if (moved.length === 0 || (atPress === scene && du === 0 && dv === 0)) return;
      const next = cloneSceneParts(scene, {
        components: withRackMembers(scene, moved),
        wallTags: taken.map(({ id }) => id),
      });
      for (const id of moved) {
        const start = findComponent(atPress, id);
        const component = findComponent(next, id);
        // Undoes the earlier steps of this drag before the full distance is applied.
        if (start && component) component.placement = start.placement;
        moveComponentBy(next, id, move);
      }
      for (const { id, center } of taken) {
        // The centre comes from the scene at the start, so here too the full distance is added
        // just once.
        updateWallTag(next, id, { center: { x: center.x + du, y: center.y + dv } });
      }
      changeSceneLive(set, get, next);
    },
  };
}

/**
 * The fields that label edits need, whether the item is a component or a conduit.
 */
type LabelledItem = Pick<SceneComponent, "outletLabelOffset"> &
  Pick<SceneConnection, "textSize" | "labelOffset">;

/** The library belongs to the user, not to the project: its new depths stay after an undo. */
function shareDepthsWithLibrary(scene: Scene, ids: readonly Id[]): void {
  for (const id of ids) {
    const component = findComponent(scene, id);
    if (!component) continue;
    const { size } = component;
    const part = ownLibraryPart(component, libraryState());
    // A part of the user's own library that is drawn differently from this component keeps its
    // depth. The linked devices below pass theirs on in either case.
    if (!part || !isDrawnOtherwise(component, part)) propagateComponentDepth(component);
    for (const { device } of devicesOfEquipment(scene, id)) {
      propagateProductDepth(device, size.d, scene.productOverrides);
    }
  }
}

/**
 * Nobody can select what a plan doesn't show. It hangs on its wall all the same, and goes with the
 * whole room.
 */
function hiddenWith(tags: readonly WallTag[], plan: PlanDocument | null): Id[] {
  if (!plan || tags.length === 0) return [];
  // With all of the plan's wall tags taken, every hidden item goes along. With only some of them,
  // just the hidden items linked to one of those do.
  const isWholeRoom = tags.length === plan.wallTags.length;
  const goes = ({ id }: SceneComponent) =>
    isWholeRoom || tags.some((tag) => isLinkedByTag(tag, id));
  return plan.components.flatMap((item) => (!isShownOnPlan(item) && goes(item) ? item.id : []));
}

/**
 * What hangs on another dragged component is carried along by it, and must not move twice. A key may
 * have deleted others in the middle of the drag.
 */
function withoutCarried(components: readonly SceneComponent[], ids: readonly Id[]): Id[] {
  // Ids that the view doesn't have fall away here, and an id given twice is kept once.
  const moved = new Set(components.flatMap(({ id }) => (ids.includes(id) ? id : [])));
  const carriers = carriersOf(components);
  // If a person attached to a display is dragged together with it by 5, only the display is moved.
  // Otherwise the person would end up 10 further on.
  return [...moved].filter((id) => ![...carriers(id)].some((carrier) => moved.has(carrier)));
}
