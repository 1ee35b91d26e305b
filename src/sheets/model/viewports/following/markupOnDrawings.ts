import {
  type Box,
  boundsBox,
  boxCentre,
  boxesTouch,
  growBox,
  isPointInBox,
} from "../../../../foundations/model/geometry/boxes";
import {
  distance,
  vecAdd,
  vecScale,
  vecSub,
} from "../../../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, SheetAnnotation, UvPoint } from "../../../../foundations/model/scene";
import { editSheetItems, sceneWithSheetEdit, sheetDrawOrder } from "../../itemEdits";
import { shownDevices } from "../shownDevices";
import { viewportContent, viewportScale } from "../viewportContent";
import { viewportFrame } from "../viewportViewModel";
import {
  hasOtherPlace,
  hasSameDrawing,
  type PageOfScene,
  type ViewportOfScene,
  viewportPairs,
} from "./editedViewports";
import { withFramesOnRacks } from "./rackFrames";

/**
 * The scene after an edit, with the markup of sheets on its drawings. A frame keeps its lower left corner:
 * where a drawing grows to the left or downwards, all of it moves on paper.
 *
 *   ┌───────┐          ┌───────────┐
 *   │ A   B │    ──►   │ new A   B │     B is farther to the right now, and so is the cloud round it.
 *   └───────┘          └───────────┘
 */
export function withMarkupOnDrawings(edited: Scene, before: Scene): Scene {
  const scene = withFramesOnRacks(edited, before);
  const patches = new Map<Id, Partial<SheetAnnotation>>();
  for (const page of scene.sheet?.pages ?? []) {
    const former = before.sheet?.pages.find(({ id }) => id === page.id);
    if (!former || page.annotations.length === 0) continue;
    const drawings = movedDrawings({ scene, page }, { scene: before, page: former });
    for (const mark of drawings.length > 0 ? page.annotations : []) {
      const patch = placeOnDrawings(mark, drawings);
      if (patch) patches.set(mark.id, patch);
    }
  }
  if (patches.size === 0) return scene;
  const patchOf = ({ id }: SheetAnnotation) => patches.get(id) ?? {};
  const annotations = { ids: [...patches.keys()], patch: patchOf };
  return sceneWithSheetEdit(scene, (book) => editSheetItems(book, { annotations })) ?? scene;
}

/** Markup goes as a whole; the tip of a callout may have a way of its own. */
function placeOnDrawings(
  mark: SheetAnnotation,
  drawings: readonly MovedDrawing[],
): Partial<SheetAnnotation> | null {
  const wayAt = (spot: UvPoint, part: MarkPart) =>
    drawings.find(({ frame }) => isPointInBox(spot, frame))?.wayOf(spot, part) ?? still;
  const { x, y, leaderEnd } = mark;
  const middle = boxCentre(mark);
  const way = wayAt(middle, "middle");
  const wayOfTip = leaderEnd ? wayAt(vecAdd(middle, leaderEnd), "tip") : way;
  if (isStill(way) && isStill(wayOfTip)) return null;
  return {
    ...{ x: x + way.u, y: y + way.v },
    ...(leaderEnd && { leaderEnd: vecAdd(leaderEnd, vecSub(wayOfTip, way)) }),
  };
}

const still: UvPoint = { u: 0, v: 0 };

const isStill = (way: UvPoint) => wayKey(way) === wayKey(still);
/** In thousandths of an inch */
const wayKey = ({ u, v }: UvPoint) => `${Math.round(1000 * u)} ${Math.round(1000 * v)}`;

// ── How far drawings have gone ───────────────────────────────────────────────

type MarkPart = "middle" | "tip";

/** How far a spot of the drawing has gone on paper */
type WayOf = (spot: UvPoint, part: MarkPart) => UvPoint;

interface MovedDrawing {
  /** As it was before the edit, in inches of paper */
  frame: Box;
  wayOf: WayOf;
}

/** All drawings of a page, the uppermost first; none when nothing has moved in its frame. */
function movedDrawings(now: PageOfScene, was: PageOfScene): MovedDrawing[] {
  const pairs = viewportPairs(now, was);
  const ways = new Map(pairs.map((pair) => [pair.now.viewport.id, wayOnPaper(pair.now, pair.was)]));
  if ([...ways.values()].every((way) => way === null)) return [];
  const order = sheetDrawOrder(now.page);
  pairs.sort((a, b) => order.indexOf(b.now.viewport.id) - order.indexOf(a.now.viewport.id));
  return pairs.map(({ was: { scene, viewport } }) => ({
    frame: viewportFrame(scene, viewport).visible,
    wayOf: ways.get(viewport.id) ?? (() => still),
  }));
}

function wayOnPaper(now: ViewportOfScene, was: ViewportOfScene): WayOf | null {
  const isSame = hasSameDrawing(now, was);
  if (isSame && now.viewport === was.viewport) return null;
  if (now.viewport.scale !== was.viewport.scale) {
    if (!isSame) return wayOfScaledPlan(now, was);
    return hasSameWidth(now, was) ? null : wayToScale(now, was);
  }
  // Who moves a frame, or looks around in it, doesn't mean what stands on the paper.
  return isSame && hasOtherPlace(now, was) ? null : wayOfDevices(now, was);
}

/** A zoom inside a frame doesn't change that, and takes nothing along. */
function hasSameWidth(now: ViewportOfScene, was: ViewportOfScene): boolean {
  const widthOf = ({ scene, viewport }: ViewportOfScene) => viewportFrame(scene, viewport).frame.w;
  return widthOf(now) === widthOf(was);
}

/**
 * A plan with another scale takes its frames along. Where the old one was a mistake, all of it lies on paper as
 * before, or nearly so; else the room has become larger or smaller there.
 */
function wayOfScaledPlan(now: ViewportOfScene, was: ViewportOfScene): WayOf {
  const places = devicesOnPaper(now);
  const wayOf = wayToScale(now, was);
  const ways = [...devicesOnPaper(was)].flatMap(([id, box]) => {
    const place = places.get(id);
    const from = boxCentre(box);
    return place ? { way: vecSub(boxCentre(place), from), scaled: wayOf(from, "middle") } : [];
  });
  const stayed = ways.filter(({ way, scaled }) => distance(way, still) < distance(way, scaled));
  return 2 * stayed.length < ways.length ? wayOf : () => stayed[0]?.way ?? still;
}

/** Each spot stays where it was on the drawing. */
function wayToScale(now: ViewportOfScene, was: ViewportOfScene): WayOf {
  const growth = viewportScale(was.viewport) / viewportScale(now.viewport);
  const [origin, formerOrigin] = [originOnPaper(now), originOnPaper(was)];
  return (spot) => vecSub(vecAdd(origin, vecScale(vecSub(spot, formerOrigin), growth)), spot);
}

/**
 * As far as most devices in the frame; of two ways equally frequent, that of the drawing itself. The tip
 * of a callout goes with the device that it touches.
 */
function wayOfDevices(now: ViewportOfScene, was: ViewportOfScene): WayOf {
  const { visible } = viewportFrame(was.scene, was.viewport);
  const places = devicesOnPaper(now);
  const devices = [...devicesOnPaper(was)].flatMap(([id, box]) => {
    const place = places.get(id);
    return place && boxesTouch(box, visible)
      ? { box, way: vecSub(cornerOf(place), cornerOf(box)) }
      : [];
  });
  const ways = new Map<string, { way: UvPoint; count: number }>();
  for (const { way } of devices) {
    ways.set(wayKey(way), { way, count: (ways.get(wayKey(way))?.count ?? 0) + 1 });
  }
  const [most, next] = [...ways.values()].sort((a, b) => b.count - a.count);
  const ofDrawing = vecSub(originOnPaper(now), originOnPaper(was));
  const usual = most && most.count !== next?.count ? most.way : ofDrawing;
  // In a rack, the panel
  const fromSmallest = devices.sort((a, b) => a.box.w * a.box.h - b.box.w * b.box.h);
  const touchedAt = (spot: UvPoint) =>
    fromSmallest.find(({ box }) => isPointInBox(spot, growBox(box, TOUCH)));
  return (spot, part) => (part === "tip" && touchedAt(spot)?.way) || usual;
}

/** Arrows end at the line round a device, or just before it. In inches of paper */
const TOUCH = 0.1;

/** The upper left one, which stays where a device gets more jacks */
const cornerOf = ({ x, y, h }: Box): UvPoint => ({ u: x, v: y + h });

function devicesOnPaper(shown: ViewportOfScene): Map<Id, Box> {
  const { u, v } = originOnPaper(shown);
  const scale = viewportScale(shown.viewport);
  const devices = shownDevices(viewportContent(shown.scene, shown.viewport));
  return new Map(
    [...devices].map(([id, bounds]) => {
      const { x, y, w, h } = boundsBox(bounds);
      return [id, { x: u + x / scale, y: v + y / scale, w: w / scale, h: h / scale }];
    }),
  );
}

/** Where the point (0, 0) of a drawing lies on paper */
function originOnPaper({ scene, viewport }: ViewportOfScene): UvPoint {
  const { visible, printedBounds } = viewportFrame(scene, viewport);
  const scale = viewportScale(viewport);
  return { u: visible.x - printedBounds.minU / scale, v: visible.y - printedBounds.minV / scale };
}
