import { boundsCenter, rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { boxFromPoints } from "../../../foundations/model/markup/drawnPaths";
import type {
  MeasureSpec,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  UnderlayTransform,
  UvPoint,
  Vec3,
  WallTag,
} from "../../../foundations/model/scene";
import { carryPlaces } from "../walls/carriedPlaces";
import { type Entry, entriesIn, RoomRecords, type Tie } from "../walls/roomRecords";
import { isElevationCopy, isPlanCopy } from "../walls/twinCopies";
import { elevationToPlan, planToElevation } from "../wallTags/wallTagGeometry";
import { keepFrames, keepFramesOfPage } from "./framesOnPages";
import { updateActiveUnderlay } from "./planBackgrounds";
import { activePlanDocument } from "./planDocuments";
import { isTruePage, planSheetFrame, takeScaleFromPage, usualRoomScale } from "./planPaper";
import { underlayHasContent } from "./underlays";
import { reprojectPoint } from "./underlayTransforms";

interface PlanScale {
  /** Of the background, when that gets another scale */
  transform?: UnderlayTransform;
  /** As the user has chosen it; else that of the page */
  drawingScale?: number;
}

/**
 * Gives the active plan another scale. A new background is paper that is laid under a building: its first
 * scale changes nothing else. Any later one corrects a mistake, and what was put onto the page keeps its spot
 * there. Changes the scene.
 */
export function scaleActivePlan(scene: Scene, { transform, drawingScale }: PlanScale): void {
  const plan = activePlanDocument(scene);
  if (!plan) return;
  const before = { ...plan };
  const { underlay } = plan;
  const isCorrected = underlayHasContent(underlay) && underlay.unsetScale !== "underRoom";
  if (transform) {
    if (isCorrected) carryPlanItems(scene, plan, { before: underlay.transform, after: transform });
    updateActiveUnderlay(scene, { transform });
    delete plan.underlay.unsetScale;
  }
  if (drawingScale) plan.drawingScale = drawingScale;
  else takeScaleFromPage(plan);
  keepFrames(scene, { before, after: plan, isCorrected });
}

/**
 * What is drawn on a blank page is as large as on paper. When the page gets a scale, by hand or with
 * its first equipment, it is the drawing of a room: it looks as before, and measures as much more.
 */
export function makeRoomOfPage(scene: Scene, plan: PlanDocument, scale = usualRoomScale): void {
  const page = isTruePage(plan) && planSheetFrame(plan);
  if (!page) return;
  const { u, v } = boundsCenter(page);
  const before = { scale: 1, rotationDeg: 0, originX: 0, originY: 0 };
  const after = { ...before, scale, originX: u * (1 - scale), originY: v * (1 - scale) };
  carryPlanItems(scene, plan, { before, after });
  keepFramesOfPage(scene, plan, { before, after });
}

// ── What stands on a page ────────────────────────────────────────────────────

interface Correction {
  /** Where a point of the plan goes */
  spot(point: Point): Point;
  growth: number;
}

/** Devices keep their size; walls and all that is drawn are as large on the page as before. */
function carryPlanItems(
  scene: Scene,
  plan: PlanDocument,
  { before, after }: Record<"before" | "after", UnderlayTransform>,
): void {
  rescaleMeasuresOnCalibration(plan, before, after);
  const spot = ({ x, y }: Point) => {
    const { u, v } = reprojectPoint({ u: x, v: y }, before, after);
    return { x: u, y: v };
  };
  const correction = { spot, growth: after.scale / before.scale };
  const room = new RoomRecords(scene);
  const ties = room.ties.filter((tie) => tie.plan === plan);
  const places = entriesIn(plan).map((entry) => {
    // What is mounted in a rack, or hangs on something else, keeps its place there.
    const carrier = { ...entry, item: carrierOnPlan(room, ties, entry) };
    const [at, from] = [entry, carrier].map((one) => room.centerOf(one)) as [Vec3, Vec3];
    const to = carriedPlace(room, ties, carrier, correction);
    return { ...at, x: at.x + to.x - from.x, y: at.y + to.y - from.y };
  });
  for (const [i, item] of plan.components.entries()) {
    const pos = places[i];
    if (!pos || item.placement.type !== "absolute" || item.annotation?.measure) continue;
    item.placement = { type: "absolute", pos };
    growNote(item, correction.growth);
  }
  for (const tag of plan.wallTags) Object.assign(tag, carriedTag(tag, correction));
  carryPlaces({ connections: plan.connections }, (point) => ({ ...point, ...spot(point) }));
}

/** What an item hangs on, here or on its wall, as the plan has it; itself if it stands free */
function carrierOnPlan(room: RoomRecords, ties: readonly Tie[], entry: Entry): SceneComponent {
  const { item, drawing } = entry;
  const onWalls = ties.flatMap((tie) => {
    const twin = room.twinBy(tie, entry);
    const onWall = twin && room.carrierOf({ drawing: tie.wall, item: twin });
    return (onWall && room.twinBy(tie, { drawing: tie.wall, item: onWall })) ?? [];
  });
  const carrier = onWalls.find((one) => one !== item);
  return room.find(drawing, item.rackMount?.rackId) ?? carrier ?? item;
}

/** Inches between a wall and what hangs on it or stands at it */
const furthestOffWall = 1;

/**
 * What was put onto an elevation keeps its place there. What was put onto the plan keeps its spot on the page,
 * and its distance from the walls on which it hangs.
 */
function carriedPlace(
  room: RoomRecords,
  ties: readonly Tie[],
  entry: Entry,
  correction: Correction,
): Point {
  const from = room.centerOf(entry);
  const walls = ties.flatMap((tie) => {
    const onWall = room.twinBy(tie, entry);
    return onWall ? { onWall, tag: tie.tag, now: carriedTag(tie.tag, correction) } : [];
  });
  if (isPlanCopy(entry.item.id)) {
    const home = walls.find(({ onWall }) => !isElevationCopy(onWall.id)) ?? walls[0];
    if (home) return elevationToPlan(home.now, planToElevation(home.tag, from));
  }
  let place = correction.spot(from);
  for (const { tag, now } of walls) {
    const { y } = planToElevation(tag, from);
    // However it is turned: most symbols look alike from both sides.
    if (y > entry.item.size.d / 2 + furthestOffWall) continue;
    place = elevationToPlan(now, { x: planToElevation(now, place).x, y });
  }
  return place;
}

function carriedTag(tag: WallTag, { spot, growth }: Correction): WallTag {
  return { ...tag, center: spot(tag.center), width: tag.width * growth };
}

/** The points of a shape, and the tip of a callout, stay on what they were drawn at. */
function growNote(item: SceneComponent, growth: number): void {
  const { annotation, size } = item;
  if (!annotation) return;
  const grown = ({ u, v }: UvPoint) => ({ u: u * growth, v: v * growth });
  const { points, leaderEnd, leaderElbow } = annotation;
  item.size = { ...size, w: size.w * growth, d: size.d * growth };
  item.annotation = {
    ...annotation,
    ...(points && { points: points.map(grown) }),
    ...(leaderEnd && { leaderEnd: grown(leaderEnd) }),
    ...(leaderElbow && { leaderElbow: grown(leaderElbow) }),
  };
}

// ── Measurements ─────────────────────────────────────────────────────────────

/**
 * Keeps measurements on the lines that they were taken from when the background of their plan gets
 * another scale, angle or place. Their lengths then read true.
 */
export function rescaleMeasuresOnCalibration(
  plan: PlanDocument,
  before: UnderlayTransform,
  after: UnderlayTransform,
): void {
  if (isSameTransform(before, after)) return;
  for (const component of plan.components) {
    const points = measuredPoints(component);
    const box = points && boxFromPoints(points.map((p) => reprojectPoint(p, before, after)));
    const { annotation, placement, size } = component;
    if (!box || !annotation?.measure || placement.type !== "absolute") continue;

    const { x, y, w, h } = box;
    component.size = { ...size, w, d: h };
    component.placement = { ...placement, pos: { ...placement.pos, x: x + w / 2, y: y + h / 2 } };
    delete component.rotationDeg;
    const measure = scaledMeasure(annotation.measure, after.scale / before.scale);
    component.annotation = { ...annotation, points: box.points, measure };
  }
}

/**
 * The same when the background is only moved or turned. Under a room, measurements stay with its walls and its
 * equipment.
 */
export function carryMeasuresAlong(plan: PlanDocument, after: UnderlayTransform): void {
  const { components, wallTags, underlay } = plan;
  const hasRoom = wallTags.length > 0 || components.some((item) => !isAnnotation(item));
  if (!hasRoom) rescaleMeasuresOnCalibration(plan, underlay.transform, after);
}

function isSameTransform(a: UnderlayTransform, b: UnderlayTransform): boolean {
  return (
    a.scale === b.scale &&
    a.rotationDeg === b.rotationDeg &&
    a.originX === b.originX &&
    a.originY === b.originY
  );
}

/** The points of a measurement on the plan; they are stored from the corner of its box. */
function measuredPoints(component: SceneComponent): UvPoint[] | null {
  const { annotation, placement, size, rotationDeg = 0 } = component;
  if (!annotation?.measure || !annotation.points || placement.type !== "absolute") return null;
  const { x, y } = placement.pos;
  return annotation.points.map(({ u, v }) =>
    rotateAboutPoint(x - size.w / 2 + u, y - size.d / 2 + v, x, y, rotationDeg),
  );
}

function scaledMeasure(measure: MeasureSpec, factor: number): MeasureSpec {
  const { offset, labelOff, labelShift } = measure;
  return {
    ...measure,
    ...(offset !== undefined && { offset: offset * factor }),
    ...(labelOff !== undefined && { labelOff: labelOff * factor }),
    ...(labelShift && { labelShift: { u: labelShift.u * factor, v: labelShift.v * factor } }),
  };
}
