import type {
  ComponentLink,
  Id,
  PlanDocument,
  Scene,
  SceneComponent,
  ViewKind,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { storeElevationAndMirror, wallElevationById } from "./wallElevations";
import { type LinkedPair, linkedPairs, poseFromElevation, poseFromPlan } from "./wallTagPoses";

/**
 * An item that a wall tag shows stands in two drawings: on the plan and in the elevation. What the
 * user does to one of these twins, the other one follows.
 */

interface Twin {
  /** The component that was asked for */
  original: SceneComponent;
  component: SceneComponent;
  /** The plan or elevation that holds the twin */
  drawing: PlanDocument | WallElevation;
}

/** The same item in other drawings, as wall tags link them. */
export function twinsOf(scene: Scene, componentId: Id): Twin[] {
  return linkedTags(scene).flatMap(({ doc, elevation, links }) =>
    links.flatMap(({ planComponentId, elevComponentId }): Twin[] => {
      if (planComponentId !== componentId && elevComponentId !== componentId) return [];
      const plan = doc.components.find(({ id }) => id === planComponentId);
      const elev = elevation.components.find(({ id }) => id === elevComponentId);
      if (!plan || !elev) return [];
      return planComponentId === componentId
        ? [{ original: plan, component: elev, drawing: elevation }]
        : [{ original: elev, component: plan, drawing: doc }];
    }),
  );
}

// ── Moving ───────────────────────────────────────────────────────────────────

/**
 * The ids with those of all twins that move along when the components move in this view. A drag
 * copies exactly these records.
 */
export function linkedComponentIds(scene: Scene, ids: Iterable<Id>, view: ViewKind): Id[] {
  const moved = new Set(ids);
  if (moved.size === 0) return [];
  const linked = new Set(moved);
  for (const { elevation, links } of linkedTags(scene)) {
    const movedHere = elevationItemsMoved(elevation, links, { moved, view });
    for (const { elevComponentId, planComponentId } of links) {
      if (!movedHere.has(elevComponentId)) continue;
      linked.add(elevComponentId);
      linked.add(planComponentId);
    }
  }
  return [...linked];
}

/** After a move: the twins take their new places. Lists that hold no twin stay as they are. */
export function syncLinkedPositions(scene: Scene, movedIds: Iterable<Id>, view: ViewKind): void {
  const moved = new Set(movedIds);
  if (moved.size === 0) return;
  for (const { doc, tag, elevation, links } of linkedTags(scene)) {
    const movedHere = elevationItemsMoved(elevation, links, { moved, view });
    if (!links.some((link) => movedHere.has(link.elevComponentId))) continue;

    const isFromPlan = (plan: SceneComponent) => view === "plan" && moved.has(plan.id);
    if (doc.components.some(isFromPlan)) {
      const pairsNow = () =>
        linkedPairs(doc, tag, elevation).filter(({ plan }) => isFromPlan(plan));
      const isFree = ({ elev }: LinkedPair) => elev.placement.type === "absolute";
      for (const pair of pairsNow().filter(isFree)) poseFromPlan(tag, pair);
      // What hangs on another item has its place only once that one has moved.
      for (const pair of pairsNow().filter((pair) => !isFree(pair))) poseFromPlan(tag, pair);
      storeElevationAndMirror(scene, elevation);
    }

    for (const { plan, elev, center } of linkedPairs(doc, tag, elevation)) {
      if (!center || !movedHere.has(elev.id) || isFromPlan(plan)) continue;
      poseFromElevation(tag, { elev, center, plan });
    }
  }
}

/**
 * The items of an elevation that change their place: those moved in it, or the twins of those moved
 * on the plan, with all that hangs on them.
 */
function elevationItemsMoved(
  elevation: WallElevation,
  links: readonly ComponentLink[],
  { moved, view }: { moved: ReadonlySet<Id>; view: ViewKind },
): Set<Id> {
  if (view !== "plan") return relativeClosure(elevation, moved);
  const twins = links.filter((link) => moved.has(link.planComponentId));
  return relativeClosure(
    elevation,
    twins.map((link) => link.elevComponentId),
  );
}

/** The ids with those of everything that hangs on them. */
export function relativeClosure(
  { components }: Pick<WallElevation, "components">,
  ids: Iterable<Id>,
): Set<Id> {
  const closure = new Set(ids);
  let size = -1;
  while (size < closure.size) {
    size = closure.size;
    for (const { id, placement } of components) {
      if (placement.type === "relative" && closure.has(placement.ref)) closure.add(id);
    }
  }
  return closure;
}

// ── Showing and hiding ───────────────────────────────────────────────────────

export const visibilityKeys = [
  "showOnPlan",
  "showOnElevation",
  "showOnSection",
  "showLabel",
] as const satisfies readonly (keyof SceneComponent)[];

/** After a change of what a component shows: its twins show the same. */
export function syncLinkedVisibility(scene: Scene, componentId: Id): void {
  for (const { original, component } of twinsOf(scene, componentId)) {
    for (const key of visibilityKeys) {
      if (original[key] === undefined) delete component[key];
      else component[key] = original[key];
    }
  }
}

// ── Tags with links ──────────────────────────────────────────────────────────

interface LinkedTag {
  doc: PlanDocument;
  tag: WallTag;
  elevation: WallElevation;
  links: readonly ComponentLink[];
}

function linkedTags(scene: Scene): LinkedTag[] {
  return (scene.planDocuments ?? []).flatMap((doc) =>
    (doc.wallTags ?? []).flatMap((tag) => {
      const elevation = wallElevationById(scene, tag.wallElevationId);
      const links = tag.componentLinks ?? [];
      return elevation && links.length > 0 ? [{ doc, tag, elevation, links }] : [];
    }),
  );
}
