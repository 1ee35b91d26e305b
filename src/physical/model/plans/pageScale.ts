import type {
  PlanDocument,
  Point,
  Scene,
  UnderlayTransform,
} from "../../../foundations/model/scene";
import { tagEnds } from "../wallTags/wallTagGeometry";
import { updateActiveUnderlay } from "./planBackgrounds";
import { calibrateActivePlan } from "./planCalibration";
import { activePlanDocument } from "./planDocuments";
import { hasImportScale, underlayMedia } from "./underlays";
import { planToUnderlay } from "./underlayTransforms";

/**
 * Gives the background of the active plan its true scale. What was put on it keeps its spot there; a
 * room that was drawn before the page came stays as it is. Changes the scene.
 */
export function scaleActiveBackground(scene: Scene, transform: UnderlayTransform): void {
  const plan = activePlanDocument(scene);
  if (plan && isOlderThanPage(plan)) updateActiveUnderlay(scene, { transform });
  else calibrateActivePlan(scene, transform);
}

/**
 * A page comes in as large as its paper, and next to nothing beside a room. Nobody puts anything a
 * whole page beside it, so what lies there was there before.
 */
function isOlderThanPage({ underlay, components, wallTags }: PlanDocument): boolean {
  const page = hasImportScale(underlay) && underlayMedia(underlay);
  if (!page) return false;
  const { width, height, transform } = page;
  const isBeside = (spot: Point) => {
    const { x, y } = planToUnderlay(transform, spot.x, spot.y);
    return x < -width || x > 2 * width || y < -height || y > 2 * height;
  };
  const spots = [
    ...components.flatMap(({ placement }) => (placement.type === "absolute" ? placement.pos : [])),
    ...wallTags.flatMap((tag) => Object.values(tagEnds(tag))),
  ];
  return spots.some(isBeside);
}
