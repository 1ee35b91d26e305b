/*
 * Looks up the wall tags that the plans of a scene hold. A scene without plans, or a plan without
 * tags, gives none; where several tags match, the first in the order of the plans wins.
 */
import type { Id, PlanDocument, Scene, WallTag } from "../../../foundations/model/scene";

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

export function firstWallTagOfElevation(scene: Scene, elevationId: Id): WallTag | null {
  return allWallTags(scene).find((tag) => tag.wallElevationId === elevationId) ?? null;
}
