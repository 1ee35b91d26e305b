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
  const grounds = new Map<Id, MarkGrounds>();
  for (const page of scene.sheet?.pages ?? []) {
    const former = before.sheet?.pages.find(({ id }) => id === page.id);
    if (!former || page.annotations.length === 0) continue;
    const pages = [
      { scene, page },
      { scene: before, page: former },
    ] as const;
    const drawings = movedDrawings(...pages);
    const known = page.annotations === former.annotations ? groundsOfPages.get(former) : undefined;
    if (drawings.length > 0) {
      const ofPage = known ?? groundsOfMarks(page, drawings);
      grounds.set(page.id, ofPage);
      addFollowers(moved, page, drawings, ofPage);
    } else if (known && hasOtherScale(...pages)) {
      grounds.set(page.id, known);
    }
  }
  const followed =
    moved.size > 0 && sceneWithSheetEdit(scene, (book) => editSheetItems(book, editOf(moved)));
  const next = followed || scene;
  for (const page of next.sheet?.pages ?? []) {
    const ofPage = grounds.get(page.id);
    if (ofPage) groundsOfPages.set(page, ofPage);
  }
  return next;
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
      return {
        id: viewport.id,
        frame,
        formerFrame,
        growth: 1,
        moveOf: () => move,
        devicesAt: () => [],
      };
    }),
  );
  const moved = new Map<Id, SheetAnnotation>();
  addFollowers(moved, page, drawings, groundsOfMarks(page, drawings));
  return editOf(moved);
}

function addFollowers(
  followers: Map<Id, SheetAnnotation>,
  { annotations }: SheetPage,
  drawings: readonly ShownDrawing[],
  grounds: MarkGrounds,
): void {
  for (const mark of annotations) {
    const follower = followDrawings(mark, drawings, grounds.get(mark.id) ?? []);
    if (follower !== mark) followers.set(mark.id, follower);
  }
}

function editOf(marks: ReadonlyMap<Id, SheetAnnotation>): SheetItemsEdit {
  const patch = ({ id }: SheetAnnotation) => marks.get(id) ?? {};
  return { annotations: { ids: [...marks.keys()], patch } };
}

// ── What lies on which drawing ───────────────────────────────────────────────

/** The drawing below a spot of a mark, and the devices that the mark is about there */
interface Ground {
  drawing: Id | undefined;
  devices: readonly Id[];
}

/** Of the middle of each mark, and of each of its ends */
type MarkGrounds = ReadonlyMap<Id, readonly Ground[]>;

/**
 * What it was before the last edits. A drawing that grows may cover notes beside it, and other drawings: these
 * don't go along when it becomes smaller again. And an outlet that is pushed past a display, key by key, must
 * not take the arrow of the display along. Known until the user changes something on the sheet.
 */
const groundsOfPages = new WeakMap<SheetPage, MarkGrounds>();

function groundsOfMarks(
  { annotations }: SheetPage,
  drawings: readonly ShownDrawing[],
): MarkGrounds {
  const groundOf = ({ at, area }: MarkSpot): Ground => {
    const drawing = drawings.find(({ formerFrame }) => isPointInBox(at, formerFrame));
    return { drawing: drawing?.id, devices: (area && drawing?.devicesAt(area)) ?? [] };
  };
  return new Map(annotations.map((mark) => [mark.id, spotsOf(mark).map(groundOf)]));
}

/** Such a frame may have kept its size, and nothing has moved on paper. */
function hasOtherScale(page: PageOfScene, before: PageOfScene): boolean {
  const pairs = viewportPairs(page, before);
  return pairs.some(({ now, was }) => now.viewport.scale !== was.viewport.scale);
}

// ── What has moved on paper ──────────────────────────────────────────────────

/** How a drawing lies on paper now, and not before */
interface Move {
  /** How large it is there, by its former size */
  growth: number;
  /** How far a spot of it has come, or the devices that a mark there is about */
  moveOf(spot: MarkSpot, known: readonly Id[]): UvPoint;
}

/** In inches of paper */
interface ShownDrawing extends Move {
  id: Id;
  frame: Box;
  formerFrame: Box;
  /** What a mark was about */
  devicesAt(area: Box): Id[];
}

const unmoved: Move = { growth: 1, moveOf: () => still };

/** A spot that is out of its frame now was on a part that was deleted, or beside all devices. */
function moveAt(
  spot: MarkSpot,
  drawings: readonly ShownDrawing[],
  ground: Ground | undefined,
): { growth: number; by: UvPoint } {
  const drawing = drawings.find(
    ({ id, formerFrame }) => id === ground?.drawing && isPointInBox(spot.at, formerFrame),
  );
  const by = drawing?.moveOf(spot, ground?.devices ?? []) ?? still;
  const isShown = drawing && isPointInBox(vecAdd(spot.at, by), drawing.frame);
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
      devicesAt: (area) => devicesAbout(area, [...placesOnPaper(was).values()]).map(({ id }) => id),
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

function placesOnPaper(shown: ViewportOfScene): Map<Id, PlacedDevice> {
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
}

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

// ── What moves along ─────────────────────────────────────────────────────────

/** A line or leader may reach from one drawing into another, or onto bare paper. */
function followDrawings(
  mark: SheetAnnotation,
  drawings: readonly ShownDrawing[],
  grounds: readonly Ground[],
): SheetAnnotation {
  const { isNote } = markupTypes[mark.annotationType];
  const ends = endsOf(mark);
  const [body = { growth: 1, by: still }, ...endMoves] = spotsOf(mark).map((spot, i) =>
    moveAt(spot, drawings, grounds[i]),
  );
  const moves = endMoves.map(({ by }) => by);
  const isPath = ends[0]?.grip.kind === "vertex";
  const move = (isPath && moves[0]) || body.by;
  let moved = dragged(mark, { kind: "body", byLeader: true }, move);
  ends.forEach(({ grip }, i) => {
    moved = dragged(moved, grip, vecSub(moves[i] ?? still, move));
  });
  // Paths have come with all their corners, and words keep their size.
  return isPath || isNote ? moved : grown(moved, body.growth);
}

/** The area in which a mark looks for its devices; without one, the spot is just a corner of it. */
interface MarkSpot {
  at: UvPoint;
  area?: Box;
}

/** The middle of a mark, and its ends */
function spotsOf(mark: SheetAnnotation): MarkSpot[] {
  const { shape } = markupTypes[mark.annotationType];
  const ends = endsOf(mark).map(({ at }, i, { length }): MarkSpot => {
    if (shape === "ring") return { at, area: mark };
    return i === 0 || i === length - 1 ? { at, area: boxBetween(at, at) } : { at };
  });
  return [{ at: boxCentre(mark), area: mark }, ...ends];
}

function endsOf(mark: SheetAnnotation) {
  return markupHandles(mark, sheetMarkup).filter(
    ({ grip: { kind } }) => kind === "vertex" || kind === "leaderTip",
  );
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
