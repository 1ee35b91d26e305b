import { forEachShownViewport } from "../../../foundations/model/paper/viewports";
import type {
  Annotation,
  PlanDocument,
  Scene,
  SceneComponent,
  SceneConnection,
  UnderlayTransform,
  UvPoint,
  WallTag,
} from "../../../foundations/model/scene";
import { poseElevationFromPlanCopies } from "../walls/wallTagPoses";
import { rescaleMeasuresOnCalibration, updateActiveUnderlay } from "./planBackgrounds";
import { activePlanDocument } from "./planDocuments";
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
  rescaleMeasuresOnCalibration(plan, before, transform);
  if (before.scale > 0 && transform.scale > 0) {
    carryPlanItems(scene, plan, {
      spot: (point) => reprojectPoint(point, before, transform),
      growth: transform.scale / before.scale,
    });
  }
  updateActiveUnderlay(scene, { transform });
  for (const tag of plan.wallTags) poseElevationFromPlanCopies(scene, plan, tag);
}

interface Calibration {
  /** Where a point of the plan goes */
  spot(point: UvPoint): UvPoint;
  growth: number;
}

function carryPlanItems(scene: Scene, plan: PlanDocument, calibration: Calibration): void {
  const { spot } = calibration;
  const racks = new Map(plan.components.map((component) => [component.id, component.placement]));
  for (const component of plan.components) {
    if (component.annotation?.measure) continue;
    // What is mounted in a rack keeps its place there.
    const carrier = racks.get(component.rackMount?.rackId ?? component.id);
    carryComponent(component, carrier ?? component.placement, calibration);
  }
  for (const connection of plan.connections) carryStub(connection, calibration);
  for (const tag of plan.wallTags) carryWallTag(tag, calibration);
  forEachShownViewport(scene, (viewport) => {
    const { view, planDocumentId, contentCenter } = viewport;
    if (view === "plan" && planDocumentId === plan.id && contentCenter) {
      viewport.contentCenter = spot(contentCenter);
    }
  });
}

function carryComponent(
  component: SceneComponent,
  carrier: SceneComponent["placement"],
  { spot, growth }: Calibration,
): void {
  const { placement, annotation, size } = component;
  if (placement.type !== "absolute" || carrier.type !== "absolute") return;
  const { x, y } = carrier.pos;
  const { u, v } = spot({ u: x, v: y });
  const pos = { ...placement.pos, x: placement.pos.x + u - x, y: placement.pos.y + v - y };
  component.placement = { type: "absolute", pos };
  if (!annotation) return;
  if (isDrawnShape(annotation)) {
    component.size = { ...size, w: size.w * growth, d: size.d * growth };
  }
  component.annotation = carriedPoints(annotation, growth);
}

const notes: readonly Annotation["annotationType"][] = [
  "text",
  "callout",
  "graphic",
  "tag",
  "tagKey",
];

function isDrawnShape({ annotationType }: Annotation): boolean {
  return !notes.includes(annotationType);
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

function carryStub(connection: SceneConnection, { spot }: Calibration): void {
  const { toPoint } = connection;
  if (!toPoint) return;
  const { u, v } = spot({ u: toPoint.x, v: toPoint.y });
  connection.toPoint = { ...toPoint, x: u, y: v };
}

function carryWallTag(tag: WallTag, { spot, growth }: Calibration): void {
  const { u, v } = spot({ u: tag.center.x, v: tag.center.y });
  tag.center = { x: u, y: v };
  tag.width *= growth;
}
