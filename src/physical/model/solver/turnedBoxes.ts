import type { Id, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import {
  addVec3,
  isSamePlace,
  makeBox,
  quarterTurn,
  type SceneBox,
  subtractVec3,
} from "./boxGeometry";

/**
 * What is turned by a quarter against its wall shows its side in the elevation, and its front in the
 * section. So does all that is mounted in it:
 *
 *   plan        elevation   section
 *   ┌────┐
 *   │ ▒▒ ▐▶     side        front       a rack that looks along its wall
 *   └────┘
 *   ══════ wall
 */
export function turnedBoxes(
  components: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): ReadonlyMap<Id, SceneBox> {
  const pivots = new Map(
    components.flatMap(({ id, sideways }): [Id, Vec3][] => {
      const box = sideways && boxes.get(id);
      return box ? [[id, box.center]] : [];
    }),
  );
  if (pivots.size === 0) return boxes;
  const turned = new Map(boxes);
  for (const { id, rackMount } of components) {
    const pivot = pivots.get(id) ?? pivots.get(rackMount?.rackId ?? "");
    const box = pivot && boxes.get(id);
    if (box) turned.set(id, turnedBox(box, pivot));
  }
  return turned;
}

const keptBoxes = new WeakMap<SceneBox, { pivot: Vec3; box: SceneBox }>();

/** The very same box for one that has stayed, so that drawings see at once that it is. */
function turnedBox(original: SceneBox, pivot: Vec3): SceneBox {
  const kept = keptBoxes.get(original);
  if (kept && isSamePlace(kept.pivot, pivot)) return kept.box;
  const { center, size } = original;
  const place = addVec3(pivot, quarterTurn(subtractVec3(center, pivot)));
  const box: SceneBox = { ...makeBox(place, { ...size, w: size.d, d: size.w }), isTurned: true };
  keptBoxes.set(original, { pivot, box });
  return box;
}
