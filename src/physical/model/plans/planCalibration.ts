import { boundsCenter, rotateAboutPoint } from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { boxFromPoints } from "../../../foundations/model/markup/drawnPaths";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import { forEachViewportInWork } from "../../../foundations/model/paper/sheetViewports";
import type {
  Annotation,
  Id,
  MeasureSpec,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  SheetViewport,
  UnderlayTransform,
  UvPoint,
  WallTag,
} from "../../../foundations/model/scene";
import { carryPlaces } from "../walls/carriedPlaces";
import { touchesWall } from "../walls/hangingPlaces";
import { type Entry, entriesIn, isOnPlan, RoomRecords } from "../walls/roomRecords";
import { isPlanCopy } from "../walls/twinCopies";
import { elevationToPlan, planToElevation } from "../wallTags/wallTagGeometry";
import { isLinkedByTag } from "../wallTags/wallTags";
import { showSameOfPage } from "./framesOnPages";
import { updateActiveUnderlay } from "./planBackgrounds";
import { activePlanDocument } from "./planDocuments";
import { isTruePage, planSheetFrame, usualRoomScale } from "./planPaper";
import { reprojectPoint } from "./underlayTransforms";

/**
 * Gives the background of the active plan another scale. All that stands on the plan keeps its spot
 * on the page: equipment and notes in their real size, while walls and drawn shapes grow with the
 * building that they trace. Changes the scene.
 */
export function calibrateActivePlan(scene: Scene, transform: UnderlayTransform): void {
  const plan = activePlanDocument(scene);
  if (!plan) return;
  const before = plan.underlay.transform;
  carryPlanItems(scene, plan, { before, after: transform, noteGrowth: 1 });
  for (const viewport of viewportsOf(scene, plan)) showSameOfPage(viewport, before, transform);
  updateActiveUnderlay(scene, { transform });
}

/** The frames on sheets that show the plan as it is now */
function viewportsOf(scene: Scene, plan: PlanDocument): SheetViewport[] {
  const viewports: SheetViewport[] = [];
  forEachViewportInWork(scene, (viewport) => {
    const { view, planDocumentId, pinnedVersionId } = viewport;
    const showsIt = planDocumentId === plan.id && pinnedVersionId === plan.currentVersionId;
    if (view === "plan" && showsIt) viewports.push(viewport);
  });
  return viewports;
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
  carryPlanItems(scene, plan, { before, after, noteGrowth: scale });
  for (const viewport of viewportsOf(scene, plan)) {
    const { contentCenter } = viewport;
    if (contentCenter) viewport.contentCenter = reprojectPoint(contentCenter, before, after);
  }
  forEachViewportInWork(scene, (viewport) => {
    const showsPage = viewport.view === "plan" && viewport.planDocumentId === plan.id;
    // Sheets go on to show the page as large as before, also when it was a room once already.
    if (showsPage && viewport.scale < usualRoomScale) viewport.scale *= scale;
  });
}

interface Calibration {
  /** Where a point of the plan goes */
  spot(point: UvPoint): UvPoint;
  growth: number;
  /** Of texts and pictures */
  noteGrowth: number;
}

interface Rescaling extends Pick<Calibration, "noteGrowth"> {
  before: UnderlayTransform;
  after: UnderlayTransform;
}

function carryPlanItems(
  scene: Scene,
  plan: PlanDocument,
  { before, after, noteGrowth }: Rescaling,
): void {
  rescaleMeasuresOnCalibration(plan, before, after);
  if (!(before.scale > 0 && after.scale > 0)) return;
  const spot = (point: UvPoint) => reprojectPoint(point, before, after);
  const calibration = { spot, growth: after.scale / before.scale, noteGrowth };
  const places = new Map(plan.components.map((component) => [component.id, component.placement]));
  const room = new RoomRecords(scene);
  const carriers = carriersOnWalls(room, plan);
  const hung = itemsOnWalls(plan);
  const kept = placesOnWalls(room, plan);
  for (const tag of plan.wallTags) carryWallTag(tag, calibration);
  for (const component of plan.components) {
    if (component.annotation?.measure) continue;
    // What is mounted in a rack, or hangs on something else, keeps its place there.
    const { id, rackMount } = component;
    const carrierId = rackMount?.rackId ?? carriers.get(id) ?? id;
    const carrier = places.get(carrierId) ?? component.placement;
    carryComponent(component, { carrier, kept: kept.get(carrierId) }, calibration);
  }
  for (const item of hung) putBackOnWall(item);
  carryPlaces({ connections: plan.connections }, ({ x, y, z }) => {
    const { u, v } = spot({ u: x, v: y });
    return { x: u, y: v, z };
  });
}

function carryComponent(
  component: SceneComponent,
  { carrier, kept }: { carrier: SceneComponent["placement"]; kept?: PlaceOnWall },
  { spot, growth, noteGrowth }: Calibration,
): void {
  const { placement, annotation, size } = component;
  if (placement.type !== "absolute" || carrier.type !== "absolute") return;
  const { x, y } = carrier.pos;
  const { u, v } = spot({ u: x, v: y });
  const to = kept ? elevationToPlan(kept.tag, kept.place) : { x: u, y: v };
  const pos = { ...placement.pos, x: placement.pos.x + to.x - x, y: placement.pos.y + to.y - y };
  component.placement = { type: "absolute", pos };
  if (!annotation) return;
  const bodyGrowth = isDrawnShape(annotation) ? growth : noteGrowth;
  component.size = { ...size, w: size.w * bodyGrowth, d: size.d * bodyGrowth };
  component.annotation = carriedPoints(annotation, growth);
}

// ── Things on walls ──────────────────────────────────────────────────────────

interface HungItem {
  tag: WallTag;
  item: SceneComponent;
  distance: number;
}

/** Walls are longer or shorter now, but what hangs on them is as far from them as before. */
function itemsOnWalls({ components, wallTags }: PlanDocument): HungItem[] {
  return wallTags.flatMap((tag) =>
    components.flatMap((item) => {
      if (item.placement.type !== "absolute" || !isLinkedByTag(tag, item.id)) return [];
      const { y: distance } = planToElevation(tag, item.placement.pos);
      return touchesWall(item, distance) ? { tag, item, distance } : [];
    }),
  );
}

function putBackOnWall({ tag, item, distance }: HungItem): void {
  if (item.placement.type !== "absolute") return;
  const { pos } = item.placement;
  const spot = elevationToPlan(tag, { x: planToElevation(tag, pos).x, y: distance });
  item.placement = { type: "absolute", pos: { ...pos, ...spot } };
}

interface PlaceOnWall {
  tag: WallTag;
  place: Point;
}

/**
 * What this plan doesn't measure stays where its elevation has it: what was put onto another plan, and, unless this is
 * the first one that marks the wall, what was put onto the elevation.
 */
function placesOnWalls(room: RoomRecords, plan: PlanDocument): Map<Id, PlaceOnWall> {
  const places = new Map<Id, PlaceOnWall>();
  /** Those that the user has put the thing onto himself */
  const plansOf = (entry: Entry) =>
    room
      .thing(entry)
      .flatMap((one) => (isOnPlan(one) && !isPlanCopy(one.item.id) ? one.drawing : []));
  for (const tie of room.ties.filter((entry) => entry.plan === plan)) {
    const { tag, wall } = tie;
    for (const entry of entriesIn(plan)) {
      const { id, placement } = entry.item;
      if (placement.type !== "absolute" || places.has(id) || !room.twinBy(tie, entry)) continue;
      const plans = plansOf(entry);
      const isMeasured =
        plans.length > 0 ? plans.includes(plan) : room.measuringPlan(wall) === plan;
      if (!isMeasured) places.set(id, { tag, place: planToElevation(tag, placement.pos) });
    }
  }
  return places;
}

/** What a plan item hangs on where its elevation shows it, as the plan knows that */
function carriersOnWalls(room: RoomRecords, plan: PlanDocument): Map<Id, Id> {
  const carriers = new Map<Id, Id>();
  for (const tie of room.ties.filter((entry) => entry.plan === plan)) {
    const { wall: drawing } = tie;
    for (const item of drawing.components) {
      if (item.placement.type === "absolute") continue;
      const carrier = room.carrierOf({ drawing, item });
      const [hung, holds] = [item, carrier].map((one) => room.twinBy(tie, { drawing, item: one }));
      if (hung && holds) carriers.set(hung.id, holds.id);
    }
  }
  return carriers;
}

function isDrawnShape({ annotationType }: Annotation): boolean {
  return !markupTypes[annotationType].isNote;
}

/** The points of a shape, and the tip of a callout, stay on what they were drawn at. */
function carriedPoints(annotation: Annotation, growth: number): Annotation {
  const grown = ({ u, v }: UvPoint) => ({ u: u * growth, v: v * growth });
  const { points, leaderEnd, leaderElbow } = annotation;
  return {
    ...annotation,
    ...(points && { points: points.map(grown) }),
    ...(leaderEnd && { leaderEnd: grown(leaderEnd) }),
    ...(leaderElbow && { leaderElbow: grown(leaderElbow) }),
  };
}

function carryWallTag(tag: WallTag, { spot, growth }: Calibration): void {
  const { u, v } = spot({ u: tag.center.x, v: tag.center.y });
  tag.center = { x: u, y: v };
  tag.width *= growth;
}

// ── Measurements ─────────────────────────────────────────────────────────────

/**
 * Keeps measurements on the lines that they were taken from when the background of their plan gets
 * another scale, angle or place. Their lengths then read true.
 */
export function rescaleMeasuresOnCalibration(
  plan: PlanDocument | null | undefined,
  before: UnderlayTransform,
  after: UnderlayTransform,
): void {
  if (!plan || !(before.scale > 0) || !(after.scale > 0) || isSameTransform(before, after)) return;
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
 * The same, unless the background is only moved or turned under a room: this stays where it is, and so
 * do the measurements between its walls and its equipment.
 */
export function carryMeasuresAlong(plan: PlanDocument, after: UnderlayTransform): void {
  const { components, wallTags, underlay } = plan;
  const hasRoom = wallTags.length > 0 || components.some((item) => !isAnnotation(item));
  if (hasRoom && after.scale === underlay.transform.scale) return;
  rescaleMeasuresOnCalibration(plan, underlay.transform, after);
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
