import type {
  ComponentKind,
  Id,
  PlanDocument,
  Point,
  Scene,
  SceneComponent,
  Vec3,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import {
  defaultMounting,
  isSurfaceMounted,
  mountingOffsetY,
  usualHeight,
} from "../components/mounting";
import { resolvePlacements } from "../solver/placements";
import { isElevationCopy, posedKeys, presentFields } from "./twinCopies";
import { storeElevationAndMirror, wallElevationById } from "./wallElevations";
import {
  defaultTagDepth,
  elevationToPlan,
  planToElevation,
  tagViewBearing,
  tagViewMargin,
} from "./wallTagGeometry";

/** Where the twin of an item stands in the other drawing of a wall tag. */

/** Inches between the wall and what hangs on it */
const WALL_GAP = 0.5;

const wallFaceKinds: readonly ComponentKind[] = ["display", "touchPanel", "mount"];

function isWallBox(kind: ComponentKind): boolean {
  return defaultMounting(kind) === "recessed";
}

export function isSetIntoWall({ kind, placement }: SceneComponent): boolean {
  return isWallBox(kind) && placement.type === "absolute" && placement.pos.y < 0;
}

/**
 * How far a new elevation item stands out of the wall: on it, in it, or where the plan has it. A deep
 * view takes in the panel on the lectern too.
 */
function distanceFromWall(item: SceneComponent, planDistance: number): number {
  const depth = item.size.d;
  const isAtWall = planDistance <= defaultTagDepth + tagViewMargin;
  if (isAtWall && isWallBox(item.kind)) return isSurfaceMounted(item) ? depth / 2 : -depth / 2;
  if (isAtWall && wallFaceKinds.includes(item.kind)) return depth / 2 + WALL_GAP;
  return Math.max(depth / 2, planDistance);
}

export function heightInElevation({ kind, size }: SceneComponent, planHeight: number): number {
  if (planHeight > 0) return planHeight;
  return usualHeight(kind, size) ?? Math.max(size.h / 2 + 2, 24);
}

export function elevationCentres(elevation: Pick<WallElevation, "components">): Map<Id, Vec3> {
  const { boxes } = resolvePlacements(elevation);
  return new Map([...boxes].map(([id, { center }]) => [id, center]));
}

export interface LinkedPair {
  plan: SceneComponent;
  elev: SceneComponent;
  /** Of the elevation item, in its elevation */
  center: Vec3 | undefined;
}

/** The links of a tag whose items both exist. */
export function linkedPairs(
  { components }: PlanDocument,
  { componentLinks = [] }: WallTag,
  elevation: WallElevation,
): LinkedPair[] {
  if (componentLinks.length === 0) return [];
  const onPlan = byId(components);
  const onElevation = byId(elevation.components);
  const centers = elevationCentres(elevation);
  return componentLinks.flatMap(({ planComponentId, elevComponentId }) => {
    const plan = onPlan.get(planComponentId);
    const elev = onElevation.get(elevComponentId);
    return plan && elev ? [{ plan, elev, center: centers.get(elevComponentId) }] : [];
  });
}

function byId(components: readonly SceneComponent[]): Map<Id, SceneComponent> {
  return new Map(components.map((component) => [component.id, component]));
}

export function poseFromElevation(
  tag: WallTag,
  { elev, center, plan }: { elev: SceneComponent; center: Vec3; plan: SceneComponent },
): void {
  const { x, y } = elevationToPlan(tag, center);
  plan.placement = { type: "absolute", pos: { x, y, z: center.z } };
  plan.rotationDeg = tagViewBearing(tag);
  plan.size = { ...elev.size };
  Object.assign(plan, presentFields(elev, posedKeys));
}

/** Inches: nothing that the user moves goes less far. */
const SAME_PLACE = 0.001;

/**
 * A plan says nothing of heights, so that of the elevation item stays. What hangs on another item
 * goes on to do so, unless the plan shows it somewhere else.
 */
export function poseFromPlan(tag: WallTag, { plan, elev, center }: LinkedPair): void {
  if (plan.placement.type !== "absolute") return;
  elev.size = { ...elev.size, w: plan.size.w, d: plan.size.d };
  const { pos } = plan.placement;
  const { x, y } = planToElevation(tag, pos);
  if (center && Math.hypot(x - center.x, y - center.y) < SAME_PLACE) return;
  if (elev.placement.type === "absolute") {
    const former = elev.placement.pos;
    const pos = { x, y: isSetIntoWall(elev) ? former.y : y, z: former.z };
    elev.placement = { type: "absolute", pos };
  } else {
    const z = heightInElevation(elev, pos.z);
    const depth = mountingOffsetY(defaultMounting(elev.kind), elev.size.d);
    elev.placement = { type: "absolute", pos: { x, y: depth, z } };
  }
}

/** What is new before a wall hangs on it, or in it, where the plan has it. */
export function hangBeforeWall(tag: WallTag, plan: SceneComponent, elev: SceneComponent): void {
  poseFromPlan(tag, { plan, elev, center: undefined });
  if (elev.placement.type !== "absolute") return;
  const { pos } = elev.placement;
  pos.y = distanceFromWall(elev, pos.y);
}

/** The plan shows such an item just as its elevation does. */
export function turnToWall(tag: WallTag, plan: SceneComponent, elev: SceneComponent): void {
  if (plan.placement.type !== "absolute" || elev.placement.type !== "absolute") return;
  poseFromElevation(tag, { plan, elev, center: elev.placement.pos });
}

/** The plan items of a tag take their places from its elevation. */
export function posePlanCopiesFromElevation(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  for (const { plan, elev, center } of linkedPairs(doc, tag, elevation)) {
    if (center) poseFromElevation(tag, { elev, center, plan });
  }
}

/**
 * The elevation is redrawn from the plan items of a tag. What hangs on another item goes along with
 * that one.
 */
export function poseElevationFromPlanCopies(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  for (const pair of linkedPairs(doc, tag, elevation)) {
    if (pair.elev.placement.type === "absolute") poseFromPlan(tag, pair);
  }
  storeElevationAndMirror(scene, elevation);
}

/** After the plan got another scale: walls are longer or shorter, and what hangs on them still does. */
export function poseElevationAtNewScale(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  const distances = new Map(
    linkedPairs(doc, tag, elevation).flatMap(({ elev, center }) =>
      center && isOnWall(elev, center) ? [[elev.id, center.y] as const] : [],
    ),
  );
  poseElevationFromPlanCopies(scene, doc, tag);
  for (const { id, placement } of elevation.components) {
    if (placement.type === "absolute") placement.pos.y = distances.get(id) ?? placement.pos.y;
  }
  for (const { plan, elev, center } of linkedPairs(doc, tag, elevation)) {
    const hangs = distances.has(elev.id) || elev.placement.type === "relative";
    if (!center || !hangs) continue;
    const { x, y } = elevationToPlan(tag, center);
    plan.placement = { type: "absolute", pos: { x, y, z: center.z } };
  }
  storeElevationAndMirror(scene, elevation);
}

function isOnWall({ size }: SceneComponent, { y }: Vec3): boolean {
  return y <= size.d / 2 + WALL_GAP + SAME_PLACE;
}

/**
 * The viewer of a tag now stands on the other side of its wall, and right is left. The elevation
 * stays as it was drawn, so its items change their places on the plan. Those that were born on the
 * plan keep theirs and are redrawn in the elevation, but what hangs on the wall comes over to its
 * other face.
 */
export function lookFromOtherSide(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  for (const { plan, elev, center } of linkedPairs(doc, tag, elevation)) {
    if (!center) continue;
    if (isFarFromWall(tag, plan)) {
      // A turned marker has left it behind.
      if (elev.placement.type === "absolute") poseFromPlan(tag, { plan, elev, center: undefined });
      continue;
    }
    const isBornOnPlan = isElevationCopy(elev.id) && elev.placement.type === "absolute";
    if (!isBornOnPlan || plan.placement.type !== "absolute") {
      poseFromElevation(tag, { plan, elev, center });
      continue;
    }
    const { x, y } = planToElevation(tag, plan.placement.pos);
    const pos = { ...center, x, y: isWallBox(elev.kind) ? center.y : Math.max(center.y, y) };
    elev.placement = { type: "absolute", pos };
    if (isOnWall(elev, pos)) poseFromElevation(tag, { plan, elev, center: pos });
  }
  storeElevationAndMirror(scene, elevation);
}

function isFarFromWall(tag: WallTag, { placement }: SceneComponent): boolean {
  if (placement.type !== "absolute") return false;
  const { y } = planToElevation(tag, placement.pos);
  return Math.abs(y) > (tag.depth ?? defaultTagDepth) + tagViewMargin;
}

export function shiftPlanCopies(doc: PlanDocument, tag: WallTag, by: Point): void {
  const linked = new Set(tag.componentLinks?.map((link) => link.planComponentId));
  for (const component of doc.components) {
    if (!linked.has(component.id) || component.placement.type !== "absolute") continue;
    const { x, y, z } = component.placement.pos;
    component.placement = { type: "absolute", pos: { x: x + by.x, y: y + by.y, z } };
  }
}
