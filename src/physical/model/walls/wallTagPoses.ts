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
import { defaultMounting, mountingOffsetY } from "../components/mounting";
import { resolvePlacements } from "../solver/placements";
import { storeElevationAndMirror, wallElevationById } from "./wallElevations";
import { elevationToPlan, planToElevation, tagViewBearing } from "./wallTagGeometry";

/** Where the twin of an item stands in the other drawing of a wall tag. */

const wallFaceKinds: readonly ComponentKind[] = ["display", "touchPanel", "mount"];

function isWallBox(kind: ComponentKind): boolean {
  return defaultMounting(kind) === "recessed";
}

/** How far a new elevation item stands out of the wall: on it, in it, or where the plan has it. */
export function distanceFromWall(kind: ComponentKind, depth: number, planDistance: number): number {
  if (isWallBox(kind)) return -depth / 2;
  if (wallFaceKinds.includes(kind)) return depth / 2 + 0.5;
  return Math.max(depth / 2, planDistance);
}

export function heightInElevation({ kind, size }: SceneComponent, planHeight: number): number {
  return planHeight > 0 ? planHeight : defaultMountHeight(kind, size.h);
}

/** The usual height of an item's centre over the floor */
function defaultMountHeight(kind: ComponentKind, height: number): number {
  switch (kind) {
    case "gang":
    case "outlet":
      return 18;
    case "touchPanel":
      return 48;
    case "display":
      return 60;
    case "rack":
    case "person":
      return height / 2;
    default:
      return Math.max(height / 2 + 2, 24);
  }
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
  plan.size = { ...plan.size, w: elev.size.w, d: elev.size.d };
  const flags = ["hasPower", "showOnPlan", "showOnElevation", "showOnSection"] as const;
  Object.assign(plan, presentFields(elev, flags));
}

/** A plan says nothing of heights, so that of the elevation item stays. */
export function poseFromPlan(tag: WallTag, plan: SceneComponent, elev: SceneComponent): void {
  if (plan.placement.type !== "absolute") return;
  const { pos } = plan.placement;
  const { x, y } = planToElevation(tag, pos);
  if (elev.placement.type === "absolute") {
    const former = elev.placement.pos;
    const staysInWall = isWallBox(elev.kind) && former.y < 0;
    elev.placement = {
      type: "absolute",
      pos: { x, y: staysInWall ? former.y : y, z: former.z },
    };
  } else {
    const z = heightInElevation(elev, pos.z);
    const depth = mountingOffsetY(defaultMounting(elev.kind), elev.size.d);
    elev.placement = { type: "absolute", pos: { x, y: depth, z } };
  }
  elev.size = { ...elev.size, w: plan.size.w, d: plan.size.d };
}

/** The plan items of a tag take their places from its elevation. */
export function posePlanCopiesFromElevation(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  for (const { plan, elev, center } of linkedPairs(doc, tag, elevation)) {
    if (center) poseFromElevation(tag, { elev, center, plan });
  }
}

/** The elevation is redrawn from the plan items of a tag. */
export function poseElevationFromPlanCopies(scene: Scene, doc: PlanDocument, tag: WallTag): void {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation) return;
  for (const { plan, elev } of linkedPairs(doc, tag, elevation)) poseFromPlan(tag, plan, elev);
  storeElevationAndMirror(scene, elevation);
}

export function shiftPlanCopies(doc: PlanDocument, tag: WallTag, by: Point): void {
  const linked = new Set(tag.componentLinks?.map((link) => link.planComponentId));
  for (const component of doc.components) {
    if (!linked.has(component.id) || component.placement.type !== "absolute") continue;
    const { x, y, z } = component.placement.pos;
    component.placement = { type: "absolute", pos: { x: x + by.x, y: y + by.y, z } };
  }
}

/** Those of the fields that the component has */
export function presentFields<K extends keyof SceneComponent>(
  component: SceneComponent,
  keys: readonly K[],
): Partial<Pick<SceneComponent, K>> {
  const fields: Partial<Pick<SceneComponent, K>> = {};
  for (const key of keys) if (component[key] !== undefined) fields[key] = component[key];
  return fields;
}
