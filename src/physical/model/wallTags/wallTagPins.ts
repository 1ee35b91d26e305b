import { isOlderVersion } from "../../../foundations/model/editing/versions";
import type { Scene, WallTag } from "../../../foundations/model/scene";
import { wallElevationById } from "../walls/wallElevations";

/** A wall tag on a plan is pinned to a version of its elevation, as a viewport is to one of its drawing. */

export function isWallTagStale(scene: Scene, tag: WallTag): boolean {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  return elevation !== undefined && isOlderVersion(elevation, tag.pinnedVersionId);
}

/** Whether anything changed. */
export function updateWallTagPin(scene: Scene, tag: WallTag): boolean {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  const versionId = elevation?.versions.at(-1)?.id;
  if (!versionId || tag.pinnedVersionId === versionId) return false;
  tag.pinnedVersionId = versionId;
  return true;
}
