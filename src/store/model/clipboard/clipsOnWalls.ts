import { isAnnotation } from "../../../foundations/model/markup/annotation";
import type { PhysicalView, Point, Scene, SceneComponent } from "../../../foundations/model/scene";
import { namesInNotice } from "../../../foundations/model/text/textRules";
import { componentDisplayLabel } from "../../../physical/model/components/componentLabel";
import { resolveViewedScene } from "../../../physical/model/render/renderScene";
import { type Range, xRange } from "../../../physical/model/render/viewExtents";
import { markedWallWidth } from "../../../physical/model/render/viewFrame";
import type { SolvedScene } from "../../../physical/model/solver/solveScene";

/** From one end to the other of all that is copied, if it stands on its wall and not beyond. */
export function stretchOnWall(
  scene: Scene,
  view: PhysicalView,
  copied: SolvedScene["components"],
): Range | undefined {
  const boxes = copied.flatMap(({ component, box }) => (isAnnotation(component) ? [] : box));
  if (view !== "elevation" || boxes.length === 0) return undefined;
  const stretch = xRange(boxes);
  const width = markedWallWidth(scene);
  if (width <= 0) return stretch;
  if (isBeyondWall(stretch, width)) return undefined;
  // What reaches into a corner does so again when it comes back.
  return { min: Math.max(stretch.min, -width / 2), max: Math.min(stretch.max, width / 2) };
}

/** The way of a clip to its place, but no farther than to the end of a wall that has room for it. */
export function wayOnWall(scene: Scene, { min, max }: Range, { x, y }: Point): Point {
  const width = markedWallWidth(scene);
  if (max - min > width) return { x, y };
  return { x: Math.min(Math.max(x, -width / 2 - min), width / 2 - max), y };
}

/** Names what was pasted beyond the ends of its new wall; null when that has room for all. */
export function beyondWallText(scene: Scene, pasted: readonly SceneComponent[]): string | null {
  const width = markedWallWidth(scene);
  if (width <= 0) return null;
  const { boxes } = resolveViewedScene(scene);
  const beyond = pasted.filter((item) => {
    const box = boxes.get(item.id);
    return !isAnnotation(item) && !item.rackMount && box && isBeyondWall(xRange([box]), width);
  });
  if (beyond.length === 0) return null;
  const names = beyond.map((item) => componentDisplayLabel(item) || "an item without a name");
  return `This wall is too short for all that was pasted. Beyond its ends: ${namesInNotice(names)}.`;
}

/** Whoever pushes something into a corner by hand may miss it by that much. */
const CORNER = 1;

function isBeyondWall({ min, max }: Range, width: number): boolean {
  return Math.max(max, -min) > width / 2 + CORNER;
}
