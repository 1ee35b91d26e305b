import { boxBetween, boxCentre, isPointInBox } from "../../../../foundations/model/geometry/boxes";
import { vecAdd, vecSub } from "../../../../foundations/model/geometry/planeGeometry";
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
import { editSheetItems, type SheetItemsEdit, sceneWithSheetEdit } from "../../itemEdits";
import type { ItemPosition } from "../../paperCanvas";
import { viewportFrame } from "../viewportViewModel";
import type { PointMove } from "./devicesOnPaper";
import { isStill, type PageOfScene, still, viewportPairs } from "./editedViewports";
import { withDetailsOfMovedDrawings } from "./movedDetails";
import {
  type MarkSpot,
  movedDrawings,
  type ShownDrawing,
  unmoved,
  uppermostFirst,
} from "./movedDrawings";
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
    const known = page.annotations === former.annotations ? knownGrounds(former) : undefined;
    if (drawings.length > 0) {
      const ofPage = groundsInFrames(page, drawings, known ?? groundsOfMarks(page, drawings));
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
    if (ofPage) groundsOfPages.set(page.annotations, { page, grounds: ofPage });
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
      return { ...unmoved, id: viewport.id, frame, formerFrame, moveOf: () => () => move };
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

const barePaper: Ground = { drawing: undefined, devices: [] };

/** Of the middle of each mark, and of each of its ends */
type MarkGrounds = ReadonlyMap<Id, readonly Ground[]>;

/**
 * What it was before the last edits. A drawing that grows may cover notes beside it, and other
 * drawings: these don't go along when it becomes smaller again. And an outlet that is pushed past a
 * display, key by key, must not take the arrow of the display along. Known until the user changes
 * something on the sheet.
 */
const groundsOfPages = new WeakMap<
  SheetPage["annotations"],
  { page: SheetPage; grounds: MarkGrounds }
>();

/** The page itself is another record as soon as one of its older versions is. */
function knownGrounds(page: SheetPage): MarkGrounds | undefined {
  const known = groundsOfPages.get(page.annotations);
  const isSamePage =
    known?.page.viewports === page.viewports && known.page.drawOrder === page.drawOrder;
  return isSamePage ? known.grounds : undefined;
}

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

/**
 * A spot that would leave its frame was on a part that was deleted, or beside all devices. It lies on bare
 * paper from then on, and stays there also when the drawing is as it was.
 */
function groundsInFrames(
  { annotations }: SheetPage,
  drawings: readonly ShownDrawing[],
  grounds: MarkGrounds,
): MarkGrounds {
  const groundOf = (spot: MarkSpot, ground: Ground = barePaper): Ground => {
    const drawing = drawings.find(({ id }) => id === ground.drawing);
    if (!drawing || !isPointInBox(spot.at, drawing.formerFrame)) return ground;
    const place = vecAdd(spot.at, drawing.moveOf(spot, ground.devices)(spot.at));
    return isPointInBox(place, drawing.frame) ? ground : barePaper;
  };
  return new Map(
    annotations.map((mark) => [
      mark.id,
      spotsOf(mark).map((spot, i) => groundOf(spot, grounds.get(mark.id)?.[i])),
    ]),
  );
}

/** Such a frame may have kept its size, and nothing has moved on paper. */
function hasOtherScale(page: PageOfScene, before: PageOfScene): boolean {
  const pairs = viewportPairs(page, before);
  return pairs.some(({ now, was }) => now.viewport.scale !== was.viewport.scale);
}

// ── What moves along ─────────────────────────────────────────────────────────

/** A spot that is out of its frame now was on a part that was deleted, or beside all devices. */
function moveAt(
  spot: MarkSpot,
  drawings: readonly ShownDrawing[],
  ground: Ground | undefined,
): PointMove {
  const drawing = drawings.find(
    ({ id, formerFrame }) => id === ground?.drawing && isPointInBox(spot.at, formerFrame),
  );
  if (!drawing) return () => still;
  const move = drawing.moveOf(spot, ground?.devices ?? []);
  const isShown = isPointInBox(vecAdd(spot.at, move(spot.at)), drawing.frame);
  return isShown ? move : () => still;
}

/** A line or leader may reach from one drawing into another, or onto bare paper. */
function followDrawings(
  mark: SheetAnnotation,
  drawings: readonly ShownDrawing[],
  grounds: readonly Ground[],
): SheetAnnotation {
  const { isNote } = markupTypes[mark.annotationType];
  const ends = endsOf(mark);
  const isPath = ends[0]?.grip.kind === "vertex";
  const [moveOfBody = () => still, ...movesOfEnds] = spotsOf(mark).map((spot, i) =>
    moveAt(spot, drawings, grounds[i]),
  );
  // Paths come with all their corners, and words keep their size.
  if (!isPath && !isNote) return withCornersMoved(mark, moveOfBody);
  const moves = ends.map(({ at }, i) => movesOfEnds[i]?.(at) ?? still);
  const move = (isPath && moves[0]) || moveOfBody(boxCentre(mark));
  let moved = dragged(mark, { kind: "body", byLeader: true }, move);
  ends.forEach(({ grip }, i) => {
    moved = dragged(moved, grip, vecSub(moves[i] ?? still, move));
  });
  return moved;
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

/** A cloud goes round the same devices. */
function withCornersMoved(mark: SheetAnnotation, moveOf: PointMove): SheetAnnotation {
  const { x, y, w, h, points } = mark;
  const [low, high] = [moveOf({ u: x, v: y }), moveOf({ u: x + w, v: y + h })];
  if (isStill(low) && isStill(high)) return mark;
  const growth = vecSub(high, low);
  const box = boxBetween({ u: 0, v: 0 }, { u: w + growth.u, v: h + growth.v });
  const stretched = ({ u, v }: UvPoint) => ({
    u: (u * box.w) / (w || 1),
    v: (v * box.h) / (h || 1),
  });
  return {
    ...mark,
    ...box,
    x: x + low.u + box.x,
    y: y + low.v + box.y,
    ...(points && { points: points.map(stretched) }),
  };
}

function dragged(mark: SheetAnnotation, grip: MarkupGrip, by: UvPoint): SheetAnnotation {
  if (isStill(by)) return mark;
  const held = holdMarkup(sheetMarkup, mark, { grip, press: still });
  return { ...mark, ...dragMarkup(sheetMarkup, held, by, { shift: false, snaps: false }) };
}
