import { roundToStep } from "../../../foundations/model/geometry/gridRounding";
import type { Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import type { PlanePoint } from "../analysis/rectangles";
import { revisionGridLines } from "../revisionGrid";
import type { BoxCorner, TemplateOffset } from "./templateEdits";
import { fieldKey, lineKey, type TemplateItemKey } from "./templateItems";

/** What a moved, resized or drawn item lines up with */
export interface TemplateSnapTargets {
  xValues: readonly number[];
  yValues: readonly number[];
  points: readonly PlanePoint[];
}

/** Inches on paper */
export interface TemplateSnapping {
  targets: TemplateSnapTargets;
  /** How near a target must be */
  tolerance: number;
  /** Without a target, things move by whole steps. */
  step: number;
}

/** Texts are no targets: their edges follow their letters, and nobody lines a box up with those. */
export function templateSnapTargets(
  template: TitleBlockTemplate,
  leaveOut: readonly TemplateItemKey[],
): TemplateSnapTargets {
  const { border, lines, fields, logo, revisionTable } = template;
  const left = new Set(leaveOut);
  const grid = revisionTable?.grid && !left.has("table") ? revisionGridLines(revisionTable) : [];
  const points: PlanePoint[] = [
    ...(border ? fourCorners(border.rect) : []),
    ...lines.flatMap((line, place) => (left.has(lineKey(place)) ? [] : line.points)),
    ...fields.flatMap(({ id, box }) => (left.has(fieldKey(id)) ? [] : fourCorners(box))),
    ...(logo && !left.has("logo") ? fourCorners(logo.box) : []),
    ...grid.flat(),
  ];
  return {
    xValues: [...new Set(points.map(([x]) => x))],
    yValues: [...new Set(points.map(([, y]) => y))],
    points,
  };
}

function fourCorners([left, bottom, right, top]: Rect4): PlanePoint[] {
  return [
    [left, bottom],
    [right, bottom],
    [right, top],
    [left, top],
  ];
}

/** The shortest way from a probe to a target; the first of equal ones. */
function nearestSnapOffset(
  values: readonly number[],
  probes: readonly number[],
  tolerance: number,
): number | undefined {
  let nearest: number | undefined;
  for (const probe of probes) {
    for (const value of values) {
      const offset = value - probe;
      if (Math.abs(offset) > tolerance) continue;
      if (nearest === undefined || Math.abs(offset) < Math.abs(nearest)) nearest = offset;
    }
  }
  return nearest;
}

/** Brings an edge or the middle of moved items to a target. */
export function snapMoveDelta(
  [left, bottom, right, top]: Rect4,
  { dx, dy }: TemplateOffset,
  snapping: TemplateSnapping,
): TemplateOffset {
  const { xValues, yValues } = snapping.targets;
  return {
    dx: snapTravel(dx, [left, (left + right) / 2, right], xValues, snapping),
    dy: snapTravel(dy, [bottom, (bottom + top) / 2, top], yValues, snapping),
  };
}

export function snapCornerDelta(
  [left, bottom, right, top]: Rect4,
  { corner, dx, dy }: TemplateOffset & { corner: BoxCorner },
  snapping: TemplateSnapping,
): TemplateOffset {
  const { xValues, yValues } = snapping.targets;
  const x = corner === "nw" || corner === "sw" ? left : right;
  const y = corner === "sw" || corner === "se" ? bottom : top;
  return {
    dx: snapTravel(dx, [x], xValues, snapping),
    dy: snapTravel(dy, [y], yValues, snapping),
  };
}

/** Whole steps count from the origin: the corner of the paper, or where a dragged point began. */
export function snapTemplatePoint(
  origin: PlanePoint,
  [x, y]: PlanePoint,
  snapping: TemplateSnapping,
): PlanePoint {
  const { targets, tolerance } = snapping;
  let nearest: PlanePoint | undefined;
  let shortest = tolerance;
  for (const target of targets.points) {
    const distance = Math.hypot(target[0] - x, target[1] - y);
    if (distance > shortest) continue;
    shortest = distance;
    nearest = target;
  }
  if (nearest) return [nearest[0], nearest[1]];
  return [
    origin[0] + snapTravel(x - origin[0], [origin[0]], targets.xValues, snapping),
    origin[1] + snapTravel(y - origin[1], [origin[1]], targets.yValues, snapping),
  ];
}

function snapTravel(
  travel: number,
  edges: readonly number[],
  values: readonly number[],
  { tolerance, step }: TemplateSnapping,
): number {
  const probes = edges.map((edge) => edge + travel);
  const offset = nearestSnapOffset(values, probes, tolerance);
  return offset === undefined ? roundToStep(travel, step) : travel + offset;
}
