import { isWallView } from "../../../../foundations/model/canvas/viewKinds";
import {
  type Box,
  boundsBox,
  boxBetween,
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
import {
  dragMarkup,
  holdMarkup,
  type MarkupGrip,
  markupHandles,
} from "../../../../foundations/model/markup/markupGestures";
import { sheetMarkup } from "../../../../foundations/model/markup/markupSurfaces";
import { markupTypes } from "../../../../foundations/model/markup/markupTypes";
import type {
  Id,
  Scene,
  SheetAnnotation,
  SheetPage,
  UvPoint,
} from "../../../../foundations/model/scene";
import {
  editSheetItems,
  type SheetItemsEdit,
  sceneWithSheetEdit,
  sheetDrawOrder,
} from "../../itemEdits";
import type { ItemPosition } from "../../paperCanvas";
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
import { withDetailsOfMovedDrawings } from "./movedDetails";
import { withOpenSidesFollowed } from "./openSides";

/**
 * The scene after an edit, with the markup of sheets where it was on their drawings. A frame keeps its
 * lower left corner: where a drawing grows to the left or downwards, all of it moves on paper, and a
 * callout would point at another device.
 *
 *   ┌───────┐          ┌───────────┐
 *   │ A   B │    ──►   │ new A   B │     B is farther to the right now, and so is the cloud round it.
 *   └───────┘          └───────────┘
 *
 * What is about a device goes where the device does. At another scale, each spot of the drawing has another
 * place on paper.
 */
export function withMarkupOnDrawings(edited: Scene, before: Scene): Scene {
  const scene = withOpenSidesFollowed(withDetailsOfMovedDrawings(edited, before), before);
  const moved = new Map<Id, SheetAnnotation>();
  for (const page of scene.sheet?.pages ?? []) {
    const former = before.sheet?.pages.find(({ id }) => id === page.id);
    if (!former || page.annotations.length === 0) continue;
    addFollowers(moved, page, movedDrawings({ scene, page }, { scene: before, page: former }));
  }
  if (moved.size === 0) return scene;
  return sceneWithSheetEdit(scene, (book) => editSheetItems(book, editOf(moved))) ?? scene;
}

/** How markup follows a frame that the program puts to another place. The user moves what he selects. */
export function markupWithFrame(
  scene: Scene,
  page: SheetPage,
  { id, x, y }: ItemPosition,
): SheetItemsEdit {
  const drawings = uppermostFirst(
    page,
    page.viewports.map((viewport) => {
      const formerFrame = viewportFrame(scene, viewport).visible;
      const move = viewport.id === id ? { u: x - viewport.x, v: y - viewport.y } : still;
      const frame = { ...formerFrame, x: formerFrame.x + move.u, y: formerFrame.y + move.v };
      return { id: viewport.id, frame, formerFrame, growth: 1, moveOf: () => move };
    }),
  );
  const moved = new Map<Id, SheetAnnotation>();
  addFollowers(moved, page, drawings);
  return editOf(moved);
}

function addFollowers(
  followers: Map<Id, SheetAnnotation>,
  { annotations }: SheetPage,
  drawings: readonly ShownDrawing[],
): void {
  if (drawings.length === 0) return;
  for (const mark of annotations) {
    const follower = followDrawings(mark, drawings);
    if (follower !== mark) followers.set(mark.id, follower);
  }
}

function editOf(marks: ReadonlyMap<Id, SheetAnnotation>): SheetItemsEdit {
  const patch = ({ id }: SheetAnnotation) => marks.get(id) ?? {};
  return { annotations: { ids: [...marks.keys()], patch } };
}

// ── What has moved on paper ──────────────────────────────────────────────────

/** How a drawing lies on paper now, and not before */
interface Move {
  /** How large it is there, by its former size */
  growth: number;
  /** How far a spot of it has come, or the devices that a mark there is about */
  moveOf(spot: UvPoint, about?: Box): UvPoint;
}

/** In inches of paper */
interface ShownDrawing extends Move {
  id: Id;
  frame: Box;
  formerFrame: Box;
}

const unmoved: Move = { growth: 1, moveOf: () => still };

/** A spot that is out of its frame now was on a part that was deleted, or beside all devices. */
function moveAt(
  spot: UvPoint,
  drawings: readonly ShownDrawing[],
  about?: Box,
): { growth: number; by: UvPoint } {
  const drawing = drawings.find(({ formerFrame }) => isPointInBox(spot, formerFrame));
  const by = drawing?.moveOf(spot, about) ?? still;
  const isShown = drawing && isPointInBox(vecAdd(spot, by), drawing.frame);
  return isShown ? { growth: drawing.growth, by } : { growth: 1, by: still };
}

/** All drawings of a page, the uppermost first; none when nothing has moved in its frame. */
function movedDrawings({ scene, page }: PageOfScene, before: PageOfScene): ShownDrawing[] {
  const pairs = viewportPairs({ scene, page }, before);
  const moves = pairs.map(({ now, was }) =>
    isRescaled(now, was) ? moveToScale(now, was) : moveInFrame(now, was),
  );
  if (moves.every((move) => move === null)) return [];
  return uppermostFirst(
    page,
    pairs.map(({ now, was }, i) => ({
      id: now.viewport.id,
      frame: viewportFrame(now.scene, now.viewport).visible,
      formerFrame: viewportFrame(was.scene, was.viewport).visible,
      ...(moves[i] ?? unmoved),
    })),
  );
}

function uppermostFirst(page: SheetPage, drawings: readonly ShownDrawing[]): ShownDrawing[] {
  const order = sheetDrawOrder(page);
  return [...drawings].sort((a, b) => order.indexOf(b.id) - order.indexOf(a.id));
}

function moveToScale(now: ViewportOfScene, was: ViewportOfScene): Move {
  const growth = viewportScale(was.viewport) / viewportScale(now.viewport);
  const [origin, formerOrigin] = [originOnPaper(now), originOnPaper(was)];
  const placeOf = (spot: UvPoint) => vecAdd(origin, vecScale(vecSub(spot, formerOrigin), growth));
  return { growth, moveOf: (spot) => vecSub(placeOf(spot), spot) };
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
    moveOf: (_spot, about) => (about ? moveOfDevices(about, devices) : null) ?? move,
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

/**
 * A device where it was on paper, and how far it has come from there. Null where it has another size now:
 * nobody knows which part of it a mark is about.
 */
interface DeviceOnPaper {
  box: Box;
  move: UvPoint | null;
}

function devicesOnPaper(now: ViewportOfScene, was: ViewportOfScene): DeviceOnPaper[] {
  const [places, formerPlaces] = [placesOnPaper(now), placesOnPaper(was)];
  return [...formerPlaces].map(([id, box]) => {
    const place = places.get(id);
    const isAlike = place && isStill({ u: place.w - box.w, v: place.h - box.h });
    return { box, move: isAlike ? { u: place.x - box.x, v: place.y - box.y } : null };
  });
}

function placesOnPaper(shown: ViewportOfScene): Map<Id, Box> {
  const { u, v } = originOnPaper(shown);
  const scale = viewportScale(shown.viewport);
  const places = shownDevices(viewportContent(shown.scene, shown.viewport));
  return new Map(
    [...places].map(([id, bounds]) => {
      const { x, y, w, h } = boundsBox(bounds);
      return [id, { x: u + x / scale, y: v + y / scale, w: w / scale, h: h / scale }];
    }),
  );
}

/**
 * A cloud is about the devices in it, as long as these stay together, and an arrow about the one that it
 * points at: in a rack, the panel.
 */
function moveOfDevices(area: Box, devices: readonly DeviceOnPaper[]): UvPoint | null {
  const inside = devices.filter(({ box }) => isPointInBox(boxCentre(box), area));
  if (inside[0]) {
    const { move } = inside[0];
    const areTogether = inside.every(
      (other) => other.move && isStill(vecSub(other.move, move ?? still)),
    );
    return areTogether ? move : null;
  }
  const spot = boxCentre(area);
  const near = devices.flatMap(({ box, move }) => {
    const gap = distance(spot, clampPointToBox(spot, box));
    return gap < REACH_OF_ARROWS ? [{ gap, size: box.w * box.h, move }] : [];
  });
  return near.sort((a, b) => a.gap - b.gap || a.size - b.size)[0]?.move ?? null;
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

// ── What moves along ─────────────────────────────────────────────────────────

/** A line or leader may reach from one drawing into another, or onto bare paper. */
function followDrawings(mark: SheetAnnotation, drawings: readonly ShownDrawing[]): SheetAnnotation {
  const { shape, isNote } = markupTypes[mark.annotationType];
  const ends = markupHandles(mark, sheetMarkup).filter(
    ({ grip: { kind } }) => kind === "vertex" || kind === "leaderTip",
  );
  const moves = ends.map(({ at }, i) => {
    const isEnd = i === 0 || i === ends.length - 1;
    const about = shape === "ring" ? mark : isEnd ? boxBetween(at, at) : undefined;
    return moveAt(at, drawings, about).by;
  });
  const isPath = ends[0]?.grip.kind === "vertex";
  const body = moveAt(boxCentre(mark), drawings, mark);
  const move = (isPath && moves[0]) || body.by;
  let moved = dragged(mark, { kind: "body", byLeader: true }, move);
  ends.forEach(({ grip }, i) => {
    moved = dragged(moved, grip, vecSub(moves[i] ?? still, move));
  });
  // Paths have come with all their corners, and words keep their size.
  return isPath || isNote ? moved : grown(moved, body.growth);
}

/** About its middle: a cloud goes round the same devices. */
function grown(mark: SheetAnnotation, growth: number): SheetAnnotation {
  if (growth === 1) return mark;
  const [w, h] = [mark.w * growth, mark.h * growth];
  const { u, v } = boxCentre(mark);
  const points = mark.points?.map((point) => vecScale(point, growth));
  return { ...mark, x: u - w / 2, y: v - h / 2, w, h, ...(points && { points }) };
}

function dragged(mark: SheetAnnotation, grip: MarkupGrip, by: UvPoint): SheetAnnotation {
  if (by.u === 0 && by.v === 0) return mark;
  const held = holdMarkup(sheetMarkup, mark, { grip, press: still });
  return { ...mark, ...dragMarkup(sheetMarkup, held, by, { shift: false, snaps: false }) };
}
