import type { Id, Point, Scene, SheetPage } from "../../../foundations/model/scene";
import { tagBandHeight, tagPixelInches, titleIndent } from "./viewportTags";
import { viewportFrame } from "./viewportViewModel";

/** Between a title and the next tag, in pixels of a tag */
const GAP = 4;

/**
 * How much room the title of each viewport has, in inches of paper: up to the tag that follows at
 * the same height. One that nothing follows is not listed.
 */
export function titleRooms(scene: Scene, page: SheetPage): ReadonlyMap<Id, number> {
  const corners = page.viewports.map((viewport): [Id, Point] => {
    return [viewport.id, viewportFrame(scene, viewport).visible];
  });
  const starts = [
    ...corners
      .filter(([id]) => page.viewports.find((item) => item.id === id)?.showTag !== false)
      .map(([, corner]) => corner),
    ...page.tags.map(({ x, y }) => ({ x, y: y + (tagBandHeight * tagPixelInches) / 2 })),
  ];
  const rooms = new Map<Id, number>();
  for (const [id, { x, y }] of corners) {
    const next = starts
      .filter((start) => start.x > x && Math.abs(start.y - y) < tagBandHeight * tagPixelInches)
      .map((start) => start.x - x - (titleIndent + GAP) * tagPixelInches);
    if (next.length > 0) rooms.set(id, Math.min(...next));
  }
  return rooms;
}
