import { isWallView } from "../../../../foundations/model/canvas/viewKinds";
import { findVersion } from "../../../../foundations/model/editing/versions";
import { boundsBox, boxCentre, isPointInBox } from "../../../../foundations/model/geometry/boxes";
import { vecAdd, vecSub } from "../../../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, UvPoint } from "../../../../foundations/model/scene";
import { gridSnap } from "../../../../schematic/model/geometry/schematicGrid";
import { shownDevices } from "../shownDevices";
import { drawingOfViewport } from "../versionPins";
import { markedWallLength, viewportContent } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  hasOtherPlace,
  isStill,
  isUntouched,
  still,
  type ViewportOfScene,
  withViewportsFollowed,
} from "./editedViewports";

/**
 * A frame round a part of its drawing knows that part by its place. Where that is moved, or the whole
 * drawing, it goes along: else it would show the neighbor of the rack that its title names.
 */
export function withDetailsOfMovedDrawings(scene: Scene, before: Scene): Scene {
  return withViewportsFollowed(scene, before, (now, was) => {
    const { contentCenter } = now.viewport;
    const move = contentCenter && moveOfDetail(now, was);
    return move ? { contentCenter: vecAdd(contentCenter, move) } : null;
  });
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
  return (
    (isWholeDrawing ? commonMove(moves) : null) ??
    commonMove(movesOfShownPart(was, moves)) ??
    (now.viewport.pinnedVersionId === was.viewport.pinnedVersionId ? null : moveOfWall(moves))
  );
}

/**
 * A newer version of a wall may count from another middle, where its marker was moved meanwhile:
 * what stayed in the room has gone one way there.
 */
function moveOfWall(moves: readonly DeviceMove[]): UvPoint | null {
  const common = moves.find(
    ({ move }) =>
      moves.filter((other) => isStill(vecSub(other.move, move))).length > moves.length / 2,
  );
  return common && !isStill(common.move) ? common.move : null;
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
      devices.map(({ id, position }) => {
        // One that stood off the grid, as in older files, comes onto it with the first move.
        const { x, y } = gridSnap(position);
        return [id, { at: { u: x, v: -y }, isPart: true }];
      }),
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
  return isWallView(viewport.view) && markedWallLength(scene, viewport) > 0;
}
