import { newGroupId } from "../../foundations/model/editing/ids";
import { renewGroupIds } from "../../foundations/model/editing/itemGroups";
import { copyRecords } from "../../foundations/model/editing/recordCopies";
import { annotationShownInView, isAnnotation } from "../../foundations/model/markup/annotation";
import type { Id, PhysicalView, Scene, SceneComponent, Vec3 } from "../../foundations/model/scene";
import { copyComponents } from "../../physical/model/components/componentCopies";
import { showsInView } from "../../physical/model/components/componentVisibility";
import { resolveViewedScene } from "../../physical/model/render/renderScene";
import { activeComponents } from "./drawingPlaces";

/** Components as they lie in the clipboard. */
interface ModelClip {
  components: SceneComponent[];
  /** The middle of them all: it lands under the pointer. */
  anchor?: Vec3;
}

/** Null when none of the ids is a component of the drawing in front. */
export function copyModelSelection(scene: Scene, ids: readonly Id[]): ModelClip | null {
  const components = copyRecords(activeComponents(scene).filter(({ id }) => ids.includes(id)));
  if (components.length === 0) return null;
  const { boxes } = resolveViewedScene(scene);
  const copied = new Set(components.map(({ id }) => id));
  for (const component of components) {
    const { id, placement, rackMount } = component;
    const center = boxes.get(id)?.center;
    // What hangs on something that stays behind is pasted where it now stands.
    if (center && placement.type === "relative" && !copied.has(placement.ref)) {
      component.placement = { type: "absolute", pos: { ...center } };
    }
    if (rackMount && !copied.has(rackMount.rackId)) delete component.rackMount;
  }
  const centers = components.flatMap(({ id }) => boxes.get(id)?.center ?? []);
  return { components, anchor: middleOf(centers) };
}

function middleOf(points: readonly Vec3[]): Vec3 | undefined {
  if (points.length === 0) return undefined;
  const middle = (axis: keyof Vec3) => {
    const values = points.map((point) => point[axis]);
    return (Math.min(...values) + Math.max(...values)) / 2;
  };
  return { x: middle("x"), y: middle("y"), z: middle("z") };
}

/**
 * Components ready to be put into a drawing: with new ids, and moved to their place. Markup can
 * only be pasted into the kind of view that it was drawn in; no other would show it.
 */
export function remapModelClip(
  clip: ModelClip,
  view: PhysicalView,
  offset: Vec3,
): SceneComponent[] {
  const sources = clip.components.filter(
    ({ annotation }) => !annotation || annotationShownInView(annotation, view),
  );
  const { components } = copyComponents(sources, { offset });
  for (const component of components) {
    if (!isAnnotation(component) && !showsInView(component, view)) showInView(component, view);
  }
  renewGroupIds(components, newGroupId);
  return components;
}

/** Equipment hidden where it is pasted, such as a plan's copy in an elevation, would seem lost. */
function showInView(component: SceneComponent, view: PhysicalView): void {
  if (view === "plan") component.showOnPlan = true;
  else if (view === "section") component.showOnSection = true;
  else component.showOnElevation = true;
}
