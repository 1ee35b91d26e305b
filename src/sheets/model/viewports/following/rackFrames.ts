/*
 * Compares each elevation viewport with its state before an edit and shifts its content center by
 * the way its rack has gone. The new centers are collected over all pages first and then written
 * in one sheet edit, so a scene in which no frame follows comes back as the same object.
 */
import { boundsBox, isPointInBox } from "../../../../foundations/model/geometry/boxes";
import { boundsCenter, vecAdd, vecSub } from "../../../../foundations/model/geometry/planeGeometry";
import type {
  Id,
  Scene,
  SheetViewport,
  UvBounds,
  UvPoint,
} from "../../../../foundations/model/scene";
import { editSheetItems, sceneWithSheetEdit } from "../../itemEdits";
import { shownDevices } from "../shownDevices";
import { viewportComponents, viewportContent } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  hasOtherPlace,
  hasSameDrawing,
  type ViewportOfScene,
  viewportPairs,
} from "./editedViewports";

/**
 * The frame of an elevation whose middle lies in a rack goes along with that: else it would show the
 * neighbor of the rack that its title names. No other frame follows a thing.
 */
export function withFramesOnRacks(scene: Scene, before: Scene): Scene {
  const centers = new Map<Id, UvPoint>();
  for (const page of scene.sheet?.pages ?? []) {
    const former = before.sheet?.pages.find(({ id }) => id === page.id);
    // A page that was just added has no former state to compare with.
    if (!former) continue;
    for (const { now, was } of viewportPairs({ scene, page }, { scene: before, page: former })) {
      const { id, view, contentCenter } = now.viewport;
      if (view !== "elevation" || !contentCenter || hasSameDrawing(now, was)) continue;
      const way = hasOtherPlace(now, was) ? null : wayOfRack(now, was);
      if (way) centers.set(id, vecAdd(contentCenter, way));
    }
  }
  if (centers.size === 0) return scene;
  const patch = ({ id }: SheetViewport) => ({ contentCenter: centers.get(id) });
  const viewports = { ids: [...centers.keys()], patch };
  return sceneWithSheetEdit(scene, (book) => editSheetItems(book, { viewports })) ?? scene;
}

/**
 * The middle is that of the former frame, tested against the former boxes, as the rack may have
 * left it by now. The first rack there that still exists decides; one that was deleted is passed
 * over. Null if there is none.
 */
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
  // Bounds of 100 to 124 that become 97 to 127 keep their foot at 112, and a higher rack keeps its
  // minV: neither moves the frame.
  return { u: (minU + maxU) / 2, v: minV };
}
