import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { findVersion } from "../../../foundations/model/editing/versions";
import { boundsBox, boxCentre, isPointInBox } from "../../../foundations/model/geometry/boxes";
import { vecAdd, vecSub } from "../../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, SheetViewport, UvPoint } from "../../../foundations/model/scene";
import { editSheetItems, sceneWithSheetEdit } from "../itemEdits";
import {
  hasOtherPlace,
  isStill,
  isUntouched,
  still,
  type ViewportOfScene,
  viewportPairs,
} from "./editedViewports";
import { wallMark } from "./issuedWalls";
import { shownDevices } from "./shownDevices";
import { drawingOfViewport } from "./versionPins";
import { viewportContent } from "./viewportContent";
import { viewportFrame } from "./viewportViewModel";

/**
 * A frame round a part of its drawing knows that part by its place. Where that is moved, or the whole
 * drawing, it goes along: else it would show the neighbor of the rack that its title names.
 */
export function withDetailsOfMovedDrawings(scene: Scene, before: Scene): Scene {
  const middles = new Map<Id, UvPoint>();
  for (const page of scene.sheet?.pages ?? []) {
    const former = before.sheet?.pages.find(({ id }) => id === page.id);
    if (!former) continue;
    for (const { now, was } of viewportPairs({ scene, page }, { scene: before, page: former })) {
      const { id, contentCenter } = now.viewport;
      const move = contentCenter && moveOfDetail(now, was);
      if (move) middles.set(id, vecAdd(contentCenter, move));
    }
  }
  if (middles.size === 0) return scene;
  const viewports = {
    ids: [...middles.keys()],
    patch: ({ id }: SheetViewport) => ({ contentCenter: middles.get(id) }),
  };
  return sceneWithSheetEdit(scene, (book) => editSheetItems(book, { viewports })) ?? scene;
}

/** Null where it stays. */
function moveOfDetail(now: ViewportOfScene, was: ViewportOfScene): UvPoint | null {
  if (hasOtherPlace(now, was) || isUntouched(now, was)) return null;
  const [places, formerPlaces] = [devicePlaces(now), devicePlaces(was)];
  const moves = [...formerPlaces].flatMap(([id, { at, isPart }]): DeviceMove[] => {
    const place = places.get(id);
    return place ? [{ id, isPart, move: vecSub(place.at, at) }] : [];
  });
  if (moves.every(({ move }) => isStill(move))) return null;
  const areSameDevices = moves.length === places.size && moves.length === formerPlaces.size;
  // A single device that was moved hangs elsewhere, and its drawing does not.
  const isWholeDrawing = areSameDevices && moves.length > 1 && !hasMarkedWall(now);
  return (isWholeDrawing ? commonMove(moves) : null) ?? commonMove(movesOfShownPart(was, moves));
}

interface DeviceMove {
  id: Id;
  isPart: boolean;
  move: UvPoint;
}

/** Of the devices that the frame is there for; none where these only hang on a wall. */
function movesOfShownPart({ scene, viewport }: ViewportOfScene, moves: DeviceMove[]): DeviceMove[] {
  const { printedBounds, followsTag } = viewportFrame(scene, viewport);
  if (followsTag) return [];
  const places = shownDevices(viewportContent(scene, viewport));
  const shown = moves.filter(({ id }) => {
    const place = places.get(id);
    return place && isPointInBox(boxCentre(boundsBox(place)), boundsBox(printedBounds));
  });
  return shown.some(({ isPart }) => isPart) ? shown : [];
}

/** Null where one of them stayed, or came elsewhere than the others. */
function commonMove(moves: readonly DeviceMove[]): UvPoint | null {
  const [{ move } = { move: still }] = moves;
  return !isStill(move) && moves.every((other) => isStill(vecSub(other.move, move))) ? move : null;
}

interface DevicePlace {
  at: UvPoint;
  /** Racks, and devices on schematics, are looked at wherever they stand. */
  isPart: boolean;
}

/** None on plans and plates, whose background and face have a place of their own. */
function devicePlaces({ scene, viewport }: ViewportOfScene): Map<Id, DevicePlace> {
  const shown = drawingOfViewport(scene, viewport);
  if (shown?.kind === "schematic") {
    const { devices } = findVersion(shown.drawing, viewport.pinnedVersionId) ?? shown.drawing;
    return new Map(
      devices.map(({ id, position: { x, y } }) => [id, { at: { u: x, v: -y }, isPart: true }]),
    );
  }
  if (viewport.view !== "elevation" || shown?.kind !== "elevation") return new Map();
  const { components } = findVersion(shown.drawing, viewport.pinnedVersionId) ?? shown.drawing;
  const places = components.flatMap(({ id, kind, placement, annotation }): [Id, DevicePlace][] =>
    // All heights count from the floor, which stays.
    placement.type === "absolute" && !annotation
      ? [[id, { at: { u: placement.pos.x, v: 0 }, isPart: kind === "rack" }]]
      : [],
  );
  return new Map(places);
}

/** The ends of such a wall have a place of their own. */
function hasMarkedWall({ scene, viewport }: ViewportOfScene): boolean {
  return isWallView(viewport.view) && wallMark(scene, viewport).width > 0;
}
