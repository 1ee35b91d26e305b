import type {
  DrawPrimitive,
  LabelPrimitive,
  PrimitiveOwner,
} from "../../../foundations/model/drawing/drawPrimitives";
import { labelLeaderPoints } from "../../../foundations/model/drawing/labelPlacement";
import {
  type Box,
  boxCentre,
  boxesOverlap,
  clampPointToBox,
} from "../../../foundations/model/geometry/boxes";
import { clamp } from "../../../foundations/model/geometry/clamp";
import { vecAdd } from "../../../foundations/model/geometry/planeGeometry";
import type { ComponentKind, UvBounds, UvPoint } from "../../../foundations/model/scene";
import { labelBoxSize, type TextHeightOf } from "../../../foundations/model/text/textSizes";

const LEADER_COLOR = "#9ca3af";
export const outletLabelColor = "#d32f2f";
const PLAIN_LABEL_COLOR = "#111827";

const labelColors: Partial<Record<ComponentKind, string>> = {
  display: "#1e40af",
  touchPanel: "#1e40af",
  rack: "#374151",
  mount: "#374151",
  backbox: "#374151",
  outlet: outletLabelColor,
  person: "#9ca3af",
};

export function componentLabelColor(kind: ComponentKind): string {
  return labelColors[kind] ?? PLAIN_LABEL_COLOR;
}

export interface LabelSize {
  w: number;
  h: number;
}

export interface LabelSpec {
  /** Ends the ids of the label and its leader. */
  id: string;
  text: string;
  color: string;
  owner: PrimitiveOwner;
  /** Points on paper */
  textSize?: number;
}

export interface DrawnLabel {
  /** The leader, if there is one, and the label */
  shapes: DrawPrimitive[];
  /** The room that its text takes */
  frame: Box;
  reach: UvBounds;
}

// ── Labels that the user has moved ───────────────────────────────────────────

/** Labels that stand nearer to their box than this need no leader. */
const LEADER_CLEARANCE = 3;

/** The label of a box, its centre at an offset from the centre of the box. */
export function movedLabel(
  spec: LabelSpec,
  { box, offset }: { box: Box; offset: UvPoint },
  heightOf: TextHeightOf,
): DrawnLabel {
  const size = labelBoxSize(spec.text, spec.textSize, heightOf);
  const at = vecAdd(boxCentre(box), offset);
  const frame = { x: at.u - size.w / 2, y: at.v - size.h / 2, ...size };
  const isNear = boxesOverlap(frame, grownBox(box, LEADER_CLEARANCE));
  return drawnLabel(spec, { at, size, target: isNear ? null : leaderTargetPoint(at, size, box) });
}

/**
 * Where a leader meets the box. Next to a side of the box it goes aslant, towards the longer part
 * of that side, since a leader square to the side reads like a part of the drawing.
 *
 *         label
 *              ╲
 *   ┌───────────●──────────┐
 */
function leaderTargetPoint(at: UvPoint, size: LabelSize, box: Box): UvPoint {
  const nearest = clampPointToBox(at, box);
  const [halfWidth, halfHeight] = [size.w / 2 + 1, size.h / 2 + 1];
  const [besideU, besideV] = [Math.abs(at.u - nearest.u), Math.abs(at.v - nearest.v)];
  if (besideU <= halfWidth && besideV > halfHeight) {
    const along = { min: box.x, max: box.x + box.w };
    return { u: slideToLongerPart(at.u, halfWidth + LEADER_SLIDE, along), v: nearest.v };
  }
  if (besideV <= halfHeight && besideU > halfWidth) {
    const along = { min: box.y, max: box.y + box.h };
    return { u: nearest.u, v: slideToLongerPart(at.v, halfHeight + LEADER_SLIDE, along) };
  }
  return nearest;
}

const LEADER_SLIDE = 4;

export function slideToLongerPart(
  from: number,
  distance: number,
  { min, max }: { min: number; max: number },
): number {
  const towardsMax = max - from >= from - min;
  return clamp(from + (towardsMax ? distance : -distance), min, max);
}

export function boxBetween(a: UvPoint, b: UvPoint): Box {
  return {
    x: Math.min(a.u, b.u),
    y: Math.min(a.v, b.v),
    w: Math.abs(b.u - a.u),
    h: Math.abs(b.v - a.v),
  };
}

export function grownBox({ x, y, w, h }: Box, margin: number): Box {
  return { x: x - margin, y: y - margin, w: w + 2 * margin, h: h + 2 * margin };
}

// ── Shapes ───────────────────────────────────────────────────────────────────

export function drawnLabel(
  { id, text, color, owner }: LabelSpec,
  { at, size, target }: { at: UvPoint; size: LabelSize; target: UvPoint | null },
  idPrefix = "",
): DrawnLabel {
  const label: LabelPrimitive = {
    kind: "label",
    id: `${idPrefix}lbl-${id}`,
    layer: "TEXT",
    text,
    at,
    anchor: "middle",
    color,
    owner,
    interactive: true,
    size,
    heightIn: size.h,
  };
  const frame = { x: at.u - size.w / 2, y: at.v - size.h / 2, ...size };
  const reach = {
    minU: at.u - size.w / 2 - 1,
    maxU: at.u + size.w / 2 + 1,
    minV: at.v - size.h,
    maxV: at.v + size.h,
  };
  if (!target) return { shapes: [label], frame, reach };
  const leader: DrawPrimitive = {
    kind: "polyline",
    id: `${idPrefix}lead-${id}`,
    layer: "TEXT",
    points: labelLeaderPoints(at, size, target),
    style: "solid",
    stroke: LEADER_COLOR,
    owner,
  };
  return { shapes: [leader, label], frame, reach };
}
