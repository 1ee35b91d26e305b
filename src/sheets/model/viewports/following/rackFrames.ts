import { boundsBox, isPointInBox } from "../../../../foundations/model/geometry/boxes";
import { boundsCenter, vecAdd, vecSub } from "../../../../foundations/model/geometry/planeGeometry";
import type { Scene, UvBounds, UvPoint } from "../../../../foundations/model/scene";
import { shownDevices } from "../shownDevices";
import { viewportComponents, viewportContent } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  hasOtherPlace,
  hasSameDrawing,
  type ViewportOfScene,
  withViewportsFollowed,
} from "./editedViewports";

/**
 * The frame of an elevation whose middle lies in a rack goes along with that: else it would show the
 * neighbor of the rack that its title names. No other frame follows a thing.
 */
export function withFramesOnRacks(scene: Scene, before: Scene): Scene {
  return withViewportsFollowed(scene, before, (now, was) => {
    const { view, contentCenter } = now.viewport;
    if (view !== "elevation" || !contentCenter || hasSameDrawing(now, was)) return null;
    const way = hasOtherPlace(now, was) ? null : wayOfRack(now, was);
    return way && { contentCenter: vecAdd(contentCenter, way) };
  });
}

function wayOfRack(now: ViewportOfScene, was: ViewportOfScene): UvPoint | null {
  const [places, formerPlaces] = [now, was].map(({ scene, viewport }) =>
    shownDevices(viewportContent(scene, viewport)),
  );
  const middle = boundsCenter(viewportFrame(was.scene, was.viewport).printedBounds);
  for (const { id, kind } of viewportComponents(was.scene, was.viewport)) {
    const [place, former] = [places?.get(id), formerPlaces?.get(id)];
    const isInMiddle = kind === "rack" && former && isPointInBox(middle, boundsBox(former));
    if (isInMiddle && place) return vecSub(footOf(place), footOf(former));
  }
  return null;
}

/** It stays where a rack gets another size. */
function footOf({ minU, maxU, minV }: UvBounds): UvPoint {
  return { u: (minU + maxU) / 2, v: minV };
}
