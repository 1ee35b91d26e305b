import { isWallView } from "../../../../foundations/model/canvas/viewKinds";
import { isSameTree } from "../../../../foundations/model/editing/recordCopies";
import type { Box } from "../../../../foundations/model/geometry/boxes";
import { vecAdd, vecScale, vecSub } from "../../../../foundations/model/geometry/planeGeometry";
import type { Id, SheetPage, UvPoint } from "../../../../foundations/model/scene";
import { sheetDrawOrder } from "../../itemEdits";
import { wholeFrame } from "../paperRooms";
import { shownDevices } from "../shownDevices";
import { markedWallLength, viewportContent, viewportScale } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  devicesAt,
  devicesOnPaper,
  hasMoved,
  moveWithDevices,
  type PointMove,
} from "./devicesOnPaper";
import {
  hasOtherPlace,
  hasSameDrawing,
  isRescaled,
  isStill,
  isUntouched,
  originOnPaper,
  type PageOfScene,
  still,
  type ViewportOfScene,
  viewportPairs,
} from "./editedViewports";

/** How the drawings of a sheet have moved on paper by an edit. */

/** The area in which a mark looks for its devices; without one, the spot is just a corner of it. */
export interface MarkSpot {
  at: UvPoint;
  area?: Box;
}

/** In inches of paper */
export interface ShownDrawing {
  id: Id;
  frame: Box;
  formerFrame: Box;
  /** For the points of a mark there, which may be about some devices */
  moveOf(spot: MarkSpot, known: readonly Id[]): PointMove;
  /** What a mark was about */
  devicesAt(area: Box): Id[];
}

/** The drawing in a frame that stays as it is */
export const unmoved = { moveOf: () => () => still, devicesAt: () => [] };

/** All drawings of a page, the uppermost first; none when nothing has moved or grown in its frame. */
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
      devicesAt: (area) => devicesAt(was, area),
    })),
  );
}

export function uppermostFirst(page: SheetPage, drawings: readonly ShownDrawing[]): ShownDrawing[] {
  const order = sheetDrawOrder(page);
  return [...drawings].sort((a, b) => order.indexOf(b.id) - order.indexOf(a.id));
}

type Move = Pick<ShownDrawing, "moveOf">;

function moveToScale(now: ViewportOfScene, before: ViewportOfScene): Move {
  const was = asLastWhole(before);
  const growth = viewportScale(was.viewport) / viewportScale(now.viewport);
  const [origin, formerOrigin] = [originOnPaper(now), originOnPaper(was)];
  const placeOf = (point: UvPoint) => vecAdd(origin, vecScale(vecSub(point, formerOrigin), growth));
  return { moveOf: () => (point) => vecSub(placeOf(point), point) };
}

/** Markup has stayed where it was when the frame was whole: no scale without room has moved it. */
function asLastWhole({ scene, viewport }: ViewportOfScene): ViewportOfScene {
  const { wholeAtScale: scale } = viewport;
  return { scene, viewport: scale ? { ...viewport, ...wholeFrame, scale } : viewport };
}

function moveInFrame(now: ViewportOfScene, was: ViewportOfScene): Move | null {
  // Where the user has moved the frame alone, what he has put on the paper stays there.
  if (isUntouched(now, was) || (hasSameDrawing(now, was) && hasOtherPlace(now, was))) return null;
  const places = shownDevices(viewportContent(now.scene, now.viewport));
  const formerPlaces = shownDevices(viewportContent(was.scene, was.viewport));
  if (places === formerPlaces) return null;
  const move = moveOfStaying(now, was);
  const devices = devicesOnPaper(now, was);
  if (isStill(move) && !devices.some(hasMoved)) {
    // One that has only grown may cover the marks of others from now on.
    return hasSameFrame(now, was) ? null : unmoved;
  }
  return {
    moveOf: ({ area }, known) => (area && moveWithDevices(area, devices, known)) || (() => move),
  };
}

function hasSameFrame(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const frameOf = ({ scene, viewport }: ViewportOfScene) => viewportFrame(scene, viewport).visible;
  return isSameTree(frameOf(now), frameOf(was));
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

/**
 * Elevations count from the middle of their wall. Where that has become longer at one end, the middle is
 * elsewhere, and all that hangs on the wall has another place.
 */
function middleMovesOfWall(now: ViewportOfScene, was: ViewportOfScene): number[] {
  if (!isWallView(now.viewport.view)) return [0];
  const lengthOf = ({ scene, viewport }: ViewportOfScene) => markedWallLength(scene, viewport);
  const growth = lengthOf(now) - lengthOf(was);
  return [0, growth / 2, -growth / 2];
}
