import type {
  Ceiling,
  Id,
  PhysicalView,
  PlanDocument,
  Point,
  Scene,
  WallElevation,
  WallTag,
} from "../../../foundations/model/scene";
import { activePlanDocument } from "../plans/planDocuments";
import { marksSamePlace, planToElevation, tagViewMargin } from "./wallTagGeometry";

/** The tags of all plans, in page order. */
export function allWallTags(scene: Scene): WallTag[] {
  return (scene.planDocuments ?? []).flatMap((plan) => plan.wallTags ?? []);
}

export function findWallTag(
  scene: Scene,
  tagId: Id | undefined,
): { doc: PlanDocument; tag: WallTag } | null {
  for (const doc of scene.planDocuments ?? []) {
    const tag = doc.wallTags?.find((entry) => entry.id === tagId);
    if (tag) return { doc, tag };
  }
  return null;
}

/**
 * The tag as a sheet knows it: one that the open version of its plan lacks is as the latest version
 * has it.
 */
export function findWallTagOfAnyVersion(scene: Scene, tagId: Id | undefined): WallTag | undefined {
  const versions = (scene.planDocuments ?? []).flatMap((plan) => plan.versions ?? []);
  const tags = versions.flatMap((version) => version.wallTags ?? []);
  return findWallTag(scene, tagId)?.tag ?? tags.findLast(({ id }) => id === tagId);
}

/** Whether the tag ties this item of its plan or elevation to one of the other. */
export function isLinkedByTag({ componentLinks = [] }: WallTag, componentId: Id): boolean {
  return componentLinks.some(
    ({ elevComponentId, planComponentId }) =>
      elevComponentId === componentId || planComponentId === componentId,
  );
}

/** Ties an item of the elevation and one of the plan together, and no others to them. */
export function link(tag: WallTag, elevComponentId: Id, planComponentId: Id): void {
  // Links whose items are gone would stand in the way.
  const others = tag.componentLinks?.filter(
    (other) =>
      other.elevComponentId !== elevComponentId && other.planComponentId !== planComponentId,
  );
  tag.componentLinks = [...(others ?? []), { elevComponentId, planComponentId }];
}

/** The tags of each wall in one place, in the order of the plan: a long one holds together what it spans. */
export function tagsByPlace(tags: readonly WallTag[]): WallTag[][] {
  const left = new Set(tags);
  return tags.flatMap((first) => {
    if (!left.delete(first)) return [];
    const place = [first];
    // The list grows from tag to tag.
    for (const known of place) {
      for (const tag of left) {
        if (!marksSamePlace(known, tag)) continue;
        left.delete(tag);
        place.push(tag);
      }
    }
    return [place];
  });
}

/** The tag if the plan in front holds it: one stays selected while the user looks at other plans. */
export function findShownWallTag(scene: Scene, tagId: Id | null): WallTag | null {
  const plan = scene.view.active === "plan" ? activePlanDocument(scene) : null;
  return plan?.wallTags.find(({ id }) => id === tagId) ?? null;
}

export function firstWallTagOfElevation(scene: Scene, elevationId: Id): WallTag | null {
  return allWallTags(scene).find((tag) => tag.wallElevationId === elevationId) ?? null;
}

/** The tags that open this view of the elevation, in page order. */
export function wallTagsOfElevationView(
  scene: Scene,
  elevationId: Id,
  view: WallTag["viewKind"],
): WallTag[] {
  return allWallTags(scene).filter(
    (tag) => tag.wallElevationId === elevationId && tag.viewKind === view,
  );
}

/** A tag of the elevation that opens this view of it; any of its tags when there is none. */
export function wallTagForElevationView(
  scene: Scene,
  elevationId: Id,
  view: WallTag["viewKind"],
): WallTag | null {
  const tags = allWallTags(scene).filter((tag) => tag.wallElevationId === elevationId);
  return tags.find((tag) => tag.viewKind === view) ?? tags[0] ?? null;
}

/**
 * What hangs above a place of the plan in front: the ceiling of the nearest marked wall that looks
 * there. That of the scene belongs to the wall that was opened last, maybe in another room.
 */
export function ceilingAbove(scene: Scene, place: Point): Ceiling | undefined {
  const walls = wallsThatLookAt(scene, activePlanDocument(scene), place);
  // Not every wall of a room has the ceiling drawn.
  return walls.length === 0 ? scene.ceiling : walls.find((wall) => wall.ceiling)?.ceiling;
}

/** The marked walls of the room round a place of a plan, the nearest first */
export function wallsThatLookAt(
  scene: Scene,
  plan: PlanDocument | null | undefined,
  place: Point,
): WallElevation[] {
  const seen = (plan?.wallTags ?? []).flatMap((tag) => {
    const wall = scene.wallElevations?.find(({ id }) => id === tag.wallElevationId);
    const { x, y: distance } = planToElevation(tag, place);
    const isSeen = Math.abs(x) <= tag.width / 2 && distance >= -tagViewMargin;
    return wall && isSeen ? { wall, distance } : [];
  });
  return seen.sort((a, b) => a.distance - b.distance).map(({ wall }) => wall);
}

/**
 * The label size that a tag sets for a component, in points: on plans the tag that links the
 * component, on elevations and sections the tag of the active wall.
 */
export function wallTagLabelTextSize(
  scene: Scene,
  componentId: Id,
  view: PhysicalView,
): number | undefined {
  if (view !== "plan") {
    const { activeWallElevationId: id } = scene;
    return id ? firstWallTagOfElevation(scene, id)?.labelTextSize : undefined;
  }
  return allWallTags(scene).findLast(
    (tag) => tag.labelTextSize !== undefined && isLinkedByTag(tag, componentId),
  )?.labelTextSize;
}
