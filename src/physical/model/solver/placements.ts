import type { Id, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import {
  addVec3,
  anchorPoint,
  isSamePlace,
  isSameSize,
  makeBox,
  origin,
  type SceneBox,
  subtractVec3,
} from "./boxGeometry";

interface ResolvedPlacements {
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
    const box = keptBox(component, centerOf(component));
    boxes.set(id, box);
    return box;
  }

  function centerOf(component: SceneComponent): Vec3 {
    const { id, placement } = component;
    if (placement.type === "absolute") return placement.pos;
    const ref = byId.get(placement.ref);
    if (!ref) errors.push(`Component ${id} references missing ${placement.ref}`);
    underWay.add(id);
    const refBox = ref && boxOf(ref);
    underWay.delete(id);
    return centerBeside(component, refBox);
  }

  for (const component of scene.components) boxOf(component);
  return { boxes, errors };
}

/** The centre of a component by the box that it hangs on; a missing one counts as the origin. */
export function centerBeside(
  { placement, size }: Pick<SceneComponent, "placement" | "size">,
  refBox: SceneBox = makeBox(origin, { w: 0, d: 0, h: 0 }),
): Vec3 {
  if (placement.type === "absolute") return placement.pos;
  const target = addVec3(anchorPoint(refBox, placement.refAnchor), placement.offset);
  return subtractVec3(target, anchorPoint(makeBox(origin, size), placement.selfAnchor));
}

const keptBoxes = new WeakMap<SceneComponent, SceneBox>();

/**
 * What has neither moved nor grown keeps its very box, so that routes and drawings see at once that
 * it is the same. An edit changes its copy of a component in place: the record alone doesn't tell.
 */
function keptBox(component: SceneComponent, center: Vec3): SceneBox {
  const kept = keptBoxes.get(component);
  if (kept && isSamePlace(kept.center, center) && isSameSize(kept.size, component.size))
    return kept;
  const box = makeBox(center, component.size);
  keptBoxes.set(component, box);
  return box;
}
