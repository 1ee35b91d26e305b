import type { Id, SceneComponent, Vec3 } from "../../../foundations/model/scene";
import {
  addVec3,
  isSamePlace,
  makeBox,
  quarterTurn,
  type SceneBox,
  subtractVec3,
  type WallEnd,
} from "./boxGeometry";

/**
 * What is turned by a quarter against its wall shows its side in the elevation, and its front in the
 * section. So does all that is mounted in it:
 *
 *   plan        elevation   section
 *   ┌────┐
 *  ◀▌ ▒▒ │      side        front       a rack that looks along its wall, to the viewer's right
 *   └────┘
 *   ══════ wall
 */
export function turnedBoxes(
  components: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): ReadonlyMap<Id, SceneBox> {
  const pivots = new Map(
    components.flatMap(({ id, sideways: facing }): [Id, Pivot][] => {
      const box = facing && boxes.get(id);
      return box ? [[id, { ...box.center, facing }]] : [];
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

type Pivot = Vec3 & { facing: WallEnd };

const keptBoxes = new WeakMap<SceneBox, { pivot: Pivot; box: SceneBox }>();

/** The very same box for one that has stayed, so that drawings see at once that it is. */
function turnedBox(original: SceneBox, pivot: Pivot): SceneBox {
  const kept = keptBoxes.get(original);
  const { facing } = pivot;
  if (kept?.pivot.facing === facing && isSamePlace(kept.pivot, pivot)) return kept.box;
  const { center, size } = original;
  const place = addVec3(pivot, quarterTurn(subtractVec3(center, pivot), facing));
  const box: SceneBox = { ...makeBox(place, { ...size, w: size.d, d: size.w }), facing };
  keptBoxes.set(original, { pivot, box });
  return box;
}
