import { isWallView } from "../../../foundations/model/canvas/viewKinds";
import { isSameTree } from "../../../foundations/model/editing/recordCopies";
import { findVersion } from "../../../foundations/model/editing/versions";
import {
  type Box,
  boundsBox,
  boxCentre,
  isPointInBox,
} from "../../../foundations/model/geometry/boxes";
import { vecAdd, vecSub } from "../../../foundations/model/geometry/planeGeometry";
import {
  dragMarkup,
  holdMarkup,
  type MarkupGrip,
  markupHandles,
} from "../../../foundations/model/markup/markupGestures";
import { sheetMarkup } from "../../../foundations/model/markup/markupSurfaces";
import type {
  Id,
  Scene,
  SheetAnnotation,
  SheetPage,
  SheetViewport,
  UvPoint,
} from "../../../foundations/model/scene";
import {
  editSheetItems,
  type SheetItemsEdit,
  sceneWithSheetEdit,
  sheetDrawOrder,
} from "../itemEdits";
import type { ItemPosition } from "../paperCanvas";
import { wallMark } from "./issuedWalls";
import { shownDevices } from "./shownDevices";
import { drawingOfViewport } from "./versionPins";
import { viewportContent, viewportScale } from "./viewportContent";
import { viewportFrame } from "./viewportViewModel";

/**
 * The scene after an edit, with the markup of sheets where it was on their drawings. A frame keeps its
 * lower left corner: where a drawing grows to the left or downwards, all of it moves on paper, and a
 * callout would point at another device.
 *
 *   ┌───────┐          ┌───────────┐
 *   │ A   B │    ──►   │ new A   B │     B is farther to the right now, and so is the cloud round it.
 *   └───────┘          └───────────┘
 */
export function withMarkupOnDrawings(edited: Scene, before: Scene): Scene {
  const scene = withDetailsOfMovedDrawings(edited, before);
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
      return { id: viewport.id, frame, formerFrame, move };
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
    const follower = followDrawings(mark, (spot) => moveAt(spot, drawings));
    if (follower !== mark) followers.set(mark.id, follower);
  }
}

function editOf(marks: ReadonlyMap<Id, SheetAnnotation>): SheetItemsEdit {
  const patch = ({ id }: SheetAnnotation) => marks.get(id) ?? {};
  return { annotations: { ids: [...marks.keys()], patch } };
}

// ── What has moved on paper ──────────────────────────────────────────────────

/** In inches of paper */
interface ShownDrawing {
  id: Id;
  frame: Box;
  formerFrame: Box;
  move: UvPoint;
}

const still: UvPoint = { u: 0, v: 0 };

/** A spot that is out of its frame now was on a part that was deleted, or beside all devices. */
function moveAt(spot: UvPoint, drawings: readonly ShownDrawing[]): UvPoint {
  const drawing = drawings.find(({ formerFrame }) => isPointInBox(spot, formerFrame));
  const isShown = drawing && isPointInBox(vecAdd(spot, drawing.move), drawing.frame);
  return isShown ? drawing.move : still;
}

interface PageOfScene {
  scene: Scene;
  page: SheetPage;
}

/** All drawings of a page, the uppermost first; none when no drawing has moved in its frame. */
function movedDrawings({ scene, page }: PageOfScene, before: PageOfScene): ShownDrawing[] {
  const pairs = viewportPairs({ scene, page }, before);
  const moves = pairs.map(({ now, was }) => moveInFrame(now, was));
  if (moves.every((move) => move === null)) return [];
  return uppermostFirst(
    page,
    pairs.map(({ now, was }, i) => ({
      id: now.viewport.id,
      frame: viewportFrame(now.scene, now.viewport).visible,
      formerFrame: viewportFrame(was.scene, was.viewport).visible,
      move: moves[i] ?? still,
    })),
  );
}

function uppermostFirst(page: SheetPage, drawings: readonly ShownDrawing[]): ShownDrawing[] {
  const order = sheetDrawOrder(page);
  return [...drawings].sort((a, b) => order.indexOf(b.id) - order.indexOf(a.id));
}

interface ViewportOfScene {
  scene: Scene;
  viewport: SheetViewport;
}

function viewportPairs({ scene, page }: PageOfScene, before: PageOfScene) {
  return page.viewports.flatMap((viewport) => {
    const former = before.page.viewports.find(({ id }) => id === viewport.id);
    return former
      ? { now: { scene, viewport }, was: { scene: before.scene, viewport: former } }
      : [];
  });
}

/**
 * How far the devices that kept their place in a drawing have come on paper. Where all were moved
 * together, the frame has followed them, and they are where they were.
 */
function moveInFrame(now: ViewportOfScene, was: ViewportOfScene): UvPoint | null {
  if (hasOtherPlace(now, was) || isUntouched(now, was)) return null;
  const places = shownDevices(viewportContent(now.scene, now.viewport));
  const formerPlaces = shownDevices(viewportContent(was.scene, was.viewport));
  if (places === formerPlaces) return null;
  const middleMove = middleMovesOfWall(now, was).find((distance) =>
    [...places].some(([id, { minU, maxV }]) => {
      const former = formerPlaces.get(id);
      return former && Math.hypot(minU + distance - former.minU, maxV - former.maxV) < ROUNDING;
    }),
  );
  if (middleMove === undefined) return null;
  const { u, v } = vecSub(originOnPaper(now), originOnPaper(was));
  const move = { u: u - middleMove / viewportScale(now.viewport), v };
  return Math.hypot(move.u, move.v) > ROUNDING ? move : null;
}

/** What the user does to a frame moves the drawing in it, and not what he has put on the paper. */
const placeFields = [
  "x",
  "y",
  "scale",
  "frameWidth",
  "frameHeight",
  "cropInsets",
  "contentCenter",
] as const satisfies (keyof SheetViewport)[];

function hasOtherPlace(now: ViewportOfScene, was: ViewportOfScene): boolean {
  return placeFields.some((field) => !isSameTree(now.viewport[field], was.viewport[field]));
}

const ROUNDING = 1e-6;

/** Some drawings are made anew after every edit, which would hold up each key. */
function isUntouched(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const drawingIn = ({ scene, viewport }: ViewportOfScene) =>
    drawingOfViewport(scene, viewport)?.drawing;
  // Plans mark how long a wall is.
  const hasSameWall =
    !isWallView(now.viewport.view) || now.scene.planDocuments === was.scene.planDocuments;
  return now.viewport === was.viewport && drawingIn(now) === drawingIn(was) && hasSameWall;
}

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

// ── Details ──────────────────────────────────────────────────────────────────

/**
 * A frame round a part of its drawing knows that part by its place. Where that is moved, or the whole
 * drawing, it goes along: else it would show the neighbor of the rack that its title names.
 */
function withDetailsOfMovedDrawings(scene: Scene, before: Scene): Scene {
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

const isStill = ({ u, v }: UvPoint) => Math.hypot(u, v) < ROUNDING;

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

// ── What moves along ─────────────────────────────────────────────────────────

/** A line or leader may reach from one drawing into another, or onto bare paper. */
function followDrawings(
  mark: SheetAnnotation,
  moveOf: (spot: UvPoint) => UvPoint,
): SheetAnnotation {
  const ends = markupHandles(mark, sheetMarkup).filter(
    ({ grip: { kind } }) => kind === "vertex" || kind === "leaderTip",
  );
  const [first] = ends;
  const move = moveOf(first?.grip.kind === "vertex" ? first.at : boxCentre(mark));
  let moved = dragged(mark, { kind: "body", byLeader: true }, move);
  for (const { grip, at } of ends) moved = dragged(moved, grip, vecSub(moveOf(at), move));
  return moved;
}

function dragged(mark: SheetAnnotation, grip: MarkupGrip, by: UvPoint): SheetAnnotation {
  if (by.u === 0 && by.v === 0) return mark;
  const held = holdMarkup(sheetMarkup, mark, { grip, press: still });
  return { ...mark, ...dragMarkup(sheetMarkup, held, by, { shift: false, snaps: false }) };
}
