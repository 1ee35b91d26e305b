import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import type { Id, Scene, SceneComponent, WallTag } from "../../../foundations/model/scene";
import { componentDisplayLabel } from "../components/componentLabel";
import { planToElevation, tagItemBearing, tagViewMargin } from "../wallTags/wallTagGeometry";
import { findWallTag, isLinkedByTag } from "../wallTags/wallTags";
import { isBeyondWall } from "./partitionFaces";

/** A curved wall lies up to so many inches behind the straight line that marks it. */
const DEEPEST_CURVE = 36;

/**
 * Displays on a curved wall that its marker doesn't reach, and no other one either: they would be
 * missing from all elevations without a word. Empty when there are none.
 */
export function displaysBehindWallText(scene: Scene, tagId: Id): string {
  const found = findWallTag(scene, tagId);
  if (!found) return "";
  const { tag, doc: plan } = found;
  const missing = plan.components.filter(
    (component) =>
      component.kind === "display" &&
      isBehindWall(tag, component) &&
      !plan.wallTags.some((other) => isLinkedByTag(other, component.id)),
  );
  if (missing.length === 0) return "";
  const names = missing.map((component) => componentDisplayLabel(component)).join(", ");
  return `Behind the marked line, and on no elevation: ${names}. Place a marker for each straight piece of the wall.`;
}

function isBehindWall(tag: WallTag, display: SceneComponent): boolean {
  const { placement, rotationDeg } = display;
  if (placement.type !== "absolute") return false;
  const { x, y } = planToElevation(tag, placement.pos);
  // Nobody has turned a display yet that never hung on a wall.
  const bearing = tagItemBearing(tag);
  const turn = Math.abs(normalizeAngle((rotationDeg ?? bearing) - bearing));
  const isMissed = y < -tagViewMargin || isBeyondWall(tag, display);
  return Math.abs(x) <= tag.width / 2 && isMissed && y >= -DEEPEST_CURVE && turn < 90;
}
