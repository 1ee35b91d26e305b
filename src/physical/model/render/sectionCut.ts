import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { Scene } from "../../../foundations/model/scene";
import { resolvePlacements } from "../solver/placements";
import { type CutExtent, cutExtent } from "./viewExtents";

/** Without a place of its own, the cut reaches round all that stands on the wall. */
export function sceneCut({ cut, components }: Pick<Scene, "cut" | "components">): CutExtent {
  const { boxes } = resolvePlacements({ components });
  const equipment = components.filter((component) => !isAnnotation(component));
  return cutExtent(
    cut,
    equipment.flatMap(({ id }) => boxes.get(id) ?? []),
  );
}

/**
 * Where something comes to that is put into a section, which doesn't tell how far along the wall: to the
 * middle of the wall, unless the cut leaves that out.
 */
export function placeAlongWall(scene: Pick<Scene, "cut" | "components">): number {
  if (!scene.cut?.enabled) return 0;
  const { min, max, x } = sceneCut(scene);
  return min <= 0 && max >= 0 ? 0 : x;
}
