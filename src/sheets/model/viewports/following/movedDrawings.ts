import { isWallView } from "../../../../foundations/model/canvas/viewKinds";
import { oncePerRecord } from "../../../../foundations/model/editing/keptValues";
import {
  type Box,
  boundsBox,
  boxCentre,
  clampPointToBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  distance,
  vecAdd,
  vecScale,
  vecSub,
} from "../../../../foundations/model/geometry/planeGeometry";
import type { Id, SheetPage, UvPoint } from "../../../../foundations/model/scene";
import { sheetDrawOrder } from "../../itemEdits";
import { wallMark } from "../issuedWalls";
import { shownDevices } from "../shownDevices";
import { viewportContent, viewportScale } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  hasOtherPlace,
  hasSameDrawing,
  isRescaled,
  isStill,
  isUntouched,
  type PageOfScene,
  still,
  type ViewportOfScene,
  viewportPairs,
} from "./editedViewports";

/** How the drawings of a sheet have moved on paper by an edit, and the devices in them. */

/** The area in which a mark looks for its devices; without one, the spot is just a corner of it. */
export interface MarkSpot {
  at: UvPoint;
  area?: Box;
}

/** How a drawing lies on paper now, and not before */
interface Move {
  /** How large it is there, by its former size */
  growth: number;
  /** How far a spot of it has come, or the devices that a mark there is about */
  moveOf(spot: MarkSpot, known: readonly Id[]): UvPoint;
}

/** In inches of paper */
export interface ShownDrawing extends Move {
  id: Id;
  frame: Box;
  formerFrame: Box;
  /** What a mark was about */
  devicesAt(area: Box): Id[];
}

/** The drawing in a frame that stays as it is */
export const unmoved = { growth: 1, moveOf: () => still, devicesAt: () => [] };

/** All drawings of a page, the uppermost first; none when nothing has moved in its frame. */
export function movedDrawings({ scene, page }: PageOfScene, before: PageOfScene): ShownDrawing[] {
  const pairs = viewportPairs({ scene, page }, before);
  const moves = pairs.map(({ now, was }) =>
    isRescaled(now, was) ? moveToScale(now, was) : moveInFrame(now, was),
  );
  if (moves.every((move) => move === null)) return [];
  return uppermostFirst(
    page,
    pairs.map(({ now, was }, i) => ({
      ...unmoved,
      ...moves[i],
      id: now.viewport.id,
      frame: viewportFrame(now.scene, now.viewport).visible,
      formerFrame: viewportFrame(was.scene, was.viewport).visible,
      devicesAt: (area) => devicesAbout(area, [...placesOnPaper(was).values()]).map(({ id }) => id),
    })),
  );
}

export function uppermostFirst(page: SheetPage, drawings: readonly ShownDrawing[]): ShownDrawing[] {
  const order = sheetDrawOrder(page);
  return [...drawings].sort((a, b) => order.indexOf(b.id) - order.indexOf(a.id));
}

function moveToScale(now: ViewportOfScene, was: ViewportOfScene): Move {
  const growth = viewportScale(was.viewport) / viewportScale(now.viewport);
  const [origin, formerOrigin] = [originOnPaper(now), originOnPaper(was)];
  const placeOf = (spot: UvPoint) => vecAdd(origin, vecScale(vecSub(spot, formerOrigin), growth));
  return { growth, moveOf: ({ at }) => vecSub(placeOf(at), at) };
}

function moveInFrame(now: ViewportOfScene, was: ViewportOfScene): Move | null {
  // Where the user has moved the frame alone, what he has put on the paper stays there.
  if (isUntouched(now, was) || (hasSameDrawing(now, was) && hasOtherPlace(now, was))) return null;
  const places = shownDevices(viewportContent(now.scene, now.viewport));
  const formerPlaces = shownDevices(viewportContent(was.scene, was.viewport));
  if (places === formerPlaces) return null;
  const move = moveOfStaying(now, was);
  const devices = devicesOnPaper(now, was);
  if (isStill(move) && devices.every((device) => isStill(device.move ?? still))) return null;
  return {
    growth: 1,
    moveOf: ({ area }, known) => (area ? moveOfDevices(area, devices, known) : null) ?? move,
  };
}

/**
 * How far the devices that kept their place in a drawing have come on paper. Where the frame has followed
 * the others, they are where they were.
 */
function moveOfStaying(now: ViewportOfScene, was: ViewportOfScene): UvPoint {
  if (hasOtherPlace(now, was)) return still;
  const places = shownDevices(viewportContent(now.scene, now.viewport));
  const formerPlaces = shownDevices(viewportContent(was.scene, was.viewport));
  const middleMove = middleMovesOfWall(now, was).find((distance) =>
    [...places].some(([id, { minU, maxV }]) => {
      const former = formerPlaces.get(id);
      return former && isStill({ u: minU + distance - former.minU, v: maxV - former.maxV });
    }),
  );
  if (middleMove === undefined) return still;
  const { u, v } = vecSub(originOnPaper(now), originOnPaper(was));
  return { u: u - middleMove / viewportScale(now.viewport), v };
}

interface PlacedDevice {
  id: Id;
  box: Box;
}

/**
 * A device where it was on paper, and how far it has come from there. Null where it has another size now:
 * nobody knows which part of it a mark is about.
 */
interface DeviceOnPaper extends PlacedDevice {
  move: UvPoint | null;
}

function devicesOnPaper(now: ViewportOfScene, was: ViewportOfScene): DeviceOnPaper[] {
  const [places, formerPlaces] = [placesOnPaper(now), placesOnPaper(was)];
  return [...formerPlaces.values()].map(({ id, box }) => {
    const place = places.get(id)?.box;
    const isAlike = place && isStill({ u: place.w - box.w, v: place.h - box.h });
    return { id, box, move: isAlike ? { u: place.x - box.x, v: place.y - box.y } : null };
  });
}

/** Each mark of a sheet asks for them. */
const placesOnPaper = oncePerRecord((shown: ViewportOfScene): ReadonlyMap<Id, PlacedDevice> => {
  const { u, v } = originOnPaper(shown);
  const scale = viewportScale(shown.viewport);
  const places = shownDevices(viewportContent(shown.scene, shown.viewport));
  return new Map(
    [...places].map(([id, bounds]) => {
      const { x, y, w, h } = boundsBox(bounds);
      const box = { x: u + x / scale, y: v + y / scale, w: w / scale, h: h / scale };
      return [id, { id, box }];
    }),
  );
});

/** Null where they didn't stay together. */
function moveOfDevices(
  area: Box,
  devices: readonly DeviceOnPaper[],
  known: readonly Id[],
): UvPoint | null {
  const stillThere = devicesAbout(
    area,
    devices.filter(({ id }) => known.includes(id)),
  );
  const [first, ...others] = stillThere.length > 0 ? stillThere : devicesAbout(area, devices);
  const move = first?.move ?? null;
  const areTogether = others.every(
    (other) => other.move && isStill(vecSub(other.move, move ?? still)),
  );
  return areTogether ? move : null;
}

/** A cloud is about the devices in it, and an arrow about the one that it points at: in a rack, the panel. */
function devicesAbout<Device extends PlacedDevice>(
  area: Box,
  devices: readonly Device[],
): Device[] {
  const inside = devices.filter(({ box }) => isPointInBox(boxCentre(box), area));
  if (inside.length > 0) return inside;
  const spot = boxCentre(area);
  const near = devices.flatMap((device) => {
    const gap = distance(spot, clampPointToBox(spot, device.box));
    return gap < REACH_OF_ARROWS ? [{ gap, size: device.box.w * device.box.h, device }] : [];
  });
  near.sort((a, b) => a.gap - b.gap || a.size - b.size);
  return near.slice(0, 1).map(({ device }) => device);
}

/** Inches of paper: most end just before what they point at. */
const REACH_OF_ARROWS = 0.1;

/**
 * Elevations count from the middle of their wall. Where that has become longer at one end, the middle is
 * elsewhere, and all that hangs on the wall has another place.
 */
function middleMovesOfWall(now: ViewportOfScene, was: ViewportOfScene): number[] {
  if (!isWallView(now.viewport.view)) return [0];
  const lengthOf = ({ scene, viewport }: ViewportOfScene) => wallMark(scene, viewport).width;
  const growth = lengthOf(now) - lengthOf(was);
  return [0, growth / 2, -growth / 2];
}

/** Where the point (0, 0) of a drawing lies on paper */
function originOnPaper({ scene, viewport }: ViewportOfScene): UvPoint {
  const { visible, printedBounds } = viewportFrame(scene, viewport);
  const scale = viewportScale(viewport);
  return { u: visible.x - printedBounds.minU / scale, v: visible.y - printedBounds.minV / scale };
}
