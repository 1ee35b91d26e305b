import { isOtherVersion } from "../../../foundations/model/editing/versions";
import type { Scene, WallTag } from "../../../foundations/model/scene";
import { wallElevationById } from "./wallElevations";

/** A wall tag on a plan is pinned to a version of its elevation, as a viewport is to one of its drawing. */

export function isWallTagStale(scene: Scene, tag: WallTag): boolean {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  return elevation !== undefined && isOtherVersion(elevation, tag.pinnedVersionId);
}

/** Whether anything changed. */
export function updateWallTagPin(scene: Scene, tag: WallTag): boolean {
  const elevation = wallElevationById(scene, tag.wallElevationId);
  if (!elevation || tag.pinnedVersionId === elevation.currentVersionId) return false;
  tag.pinnedVersionId = elevation.currentVersionId;
  return true;
}
