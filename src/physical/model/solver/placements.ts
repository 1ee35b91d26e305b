import type { Id, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import { addVec3, anchorPoint, makeBox, origin, type SceneBox, subtractVec3 } from "./boxGeometry";

export interface ResolvedPlacements {
  boxes: Map<Id, SceneBox>;
  errors: string[];
}

/**
 * Where every component stands. A component may hang on another, which may hang on a third.
 * Whatever is wrong with such a chain, each component gets a box.
 */
export function resolvePlacements(scene: {
  components: readonly SceneComponent[];
}): ResolvedPlacements {
  const byId = new Map(scene.components.map((component) => [component.id, component]));
  const boxes = new Map<Id, SceneBox>();
  const underWay = new Set<Id>();
  const errors: string[] = [];

  function boxOf(component: SceneComponent): SceneBox {
    const { id, size } = component;
    const known = boxes.get(id);
    if (known) return known;
    if (underWay.has(id)) {
      errors.push(`Cyclic placement involving: ${id}`);
      const placeholder = makeBox(origin, size);
      boxes.set(id, placeholder);
      return placeholder;
    }
    underWay.add(id);
    const box = makeBox(centerOf(component), size);
    underWay.delete(id);
    boxes.set(id, box);
    return box;
  }

  function centerOf({ id, placement, size }: SceneComponent): Vec3 {
    if (placement.type === "absolute") return placement.pos;
    const ref = byId.get(placement.ref);
    if (!ref) errors.push(`Component ${id} references missing ${placement.ref}`);
    const refBox = ref ? boxOf(ref) : makeBox(origin, { w: 0, d: 0, h: 0 });
    const target = addVec3(anchorPoint(refBox, placement.refAnchor), placement.offset);
    return subtractVec3(target, anchorPoint(makeBox(origin, size), placement.selfAnchor));
  }

  for (const component of scene.components) boxOf(component);
  return { boxes, errors };
}
