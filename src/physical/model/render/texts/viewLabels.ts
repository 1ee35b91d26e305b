import type {
  DrawPrimitive,
  LabelPrimitive,
  PrimitiveOwner,
} from "../../../../foundations/model/drawing/drawPrimitives";
import {
  type Box,
  boxBetween,
  boxCentre,
  boxesOverlap,
  clampPointToBox,
  growBox,
} from "../../../../foundations/model/geometry/boxes";
import { clamp } from "../../../../foundations/model/geometry/clamp";
import { vecAdd } from "../../../../foundations/model/geometry/planeGeometry";
import type { ComponentKind, UvBounds, UvPoint } from "../../../../foundations/model/scene";
import { textLineHeight, widestLineWidth } from "../../../../foundations/model/text/drawingFont";
import { splitTextLines } from "../../../../foundations/model/text/textRules";
import type { TextHeightOf } from "../../../../foundations/model/text/textSizes";
import type { Obstacle, PlacedText, Segment } from "./textRoom";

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

/** The room of a label's text */
export interface LabelSize {
  w: number;
  h: number;
  /** Of the letters: a label may have several lines. */
  textHeight: number;
}

export function labelSize({ text, textSize, owner }: LabelSpec, heightOf: TextHeightOf): LabelSize {
  const textHeight = heightOf(textSize);
  const lines = splitTextLines(text);
  return {
    w: widestLineWidth(lines, textHeight, owner.kind === "conduit" ? 600 : 400),
    h: textHeight * (1 + (lines.length - 1) * textLineHeight),
    textHeight,
  };
}

export interface LabelSpec {
  /** Ends the ids of the label and its leader. */
  id: string;
  text: string;
  color: string;
  owner: PrimitiveOwner;
  /** Points on paper */
  textSize?: number;
  /** It stands over the background of a plan. */
  outlined?: boolean;
}

/** The room of a text with its middle there */
export function textBox({ u, v }: UvPoint, { w, h }: LabelSize): Box {
  return { x: u - w / 2, y: v - h / 2, w, h };
}

export interface DrawnLabel extends PlacedText {
  reach: UvBounds;
}

// ── Labels that the user has moved ───────────────────────────────────────────

/** Labels that stand nearer to their box than this need no leader. */
const LEADER_CLEARANCE = 3;

/** How high texts are now, and how high they are where the user moves them */
export interface TextHeights {
  heightOf: TextHeightOf;
  /** At the drawing's own scale */
  drawnHeightOf: TextHeightOf;
}

/** The label of a box, its centre at an offset from the centre of the box. */
export function movedLabel(
  spec: LabelSpec,
  { box, offset }: { box: Box; offset: UvPoint },
  heights: TextHeights,
): DrawnLabel {
  const { at, size } = movedLabelPlace(spec, { box, offset }, heights);
  const isNear = boxesOverlap(textBox(at, size), growBox(box, LEADER_CLEARANCE));
  const target = isNear ? null : leaderTargetPoint(at, size, box);
  return drawnLabel(spec, { at, size, target, box });
}

/**
 * Offsets hold at the drawing's own scale. On a sheet of another scale texts are larger or smaller
 * beside what they name: there the gap between the two stays, and a label on its own box stays on it.
 */
export function movedLabelPlace(
  spec: LabelSpec,
  { box, offset }: { box: Box; offset: UvPoint },
  { heightOf, drawnHeightOf }: TextHeights,
): { at: UvPoint; size: LabelSize } {
  const size = labelSize(spec, heightOf);
  const drawn = labelSize(spec, drawnHeightOf);
  const moved = {
    u: offsetBeside(offset.u, (box.w + drawn.w) / 2, (box.w + size.w) / 2),
    v: offsetBeside(offset.v, (box.h + drawn.h) / 2, (box.h + size.h) / 2),
  };
  return { at: vecAdd(boxCentre(box), moved), size };
}

/** `touching`: the offset at which the label just touches its box, as drawn and now */
function offsetBeside(offset: number, drawnTouching: number, touching: number): number {
  const gap = Math.abs(offset) - drawnTouching;
  return gap < 0 ? offset * (touching / drawnTouching) : Math.sign(offset) * (touching + gap);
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

// ── Shapes ───────────────────────────────────────────────────────────────────

/** The least width for its height at which a label can be hit */
const LEAST_TARGET = 1.5;

interface LabelLook {
  at: UvPoint;
  size: LabelSize;
  /** Where its leader ends */
  target: UvPoint | null;
  /** What it names */
  box: Box;
}

export function drawnLabel(
  { id, text, color, owner, outlined }: LabelSpec,
  { at, size, target, box }: LabelLook,
  idPrefix = "",
): DrawnLabel {
  const { w, h } = size;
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
    size: { w: Math.max(w, LEAST_TARGET * h), h },
    heightIn: size.textHeight,
    away: wayFrom(box, at),
    ...(outlined && { outlined }),
  };
  const reach = {
    minU: at.u - w / 2 - 1,
    maxU: at.u + w / 2 + 1,
    minV: at.v - h,
    maxV: at.v + h,
  };
  const room: Obstacle = { kind: "text", ...textBox(at, size) };
  if (!target) return { shapes: [label], taken: [room], reach };
  const ends = labelLeaderPoints(at, size, target);
  const leader: DrawPrimitive = {
    kind: "polyline",
    id: `${idPrefix}lead-${id}`,
    layer: "TEXT",
    points: ends,
    style: "solid",
    stroke: LEADER_COLOR,
    owner,
  };
  const line: Obstacle = { kind: "line", ...boxBetween(...ends), ends };
  return { shapes: [leader, label], taken: [room, line], reach };
}

function wayFrom(box: Box, { u, v }: UvPoint): UvPoint {
  const way = (at: number, start: number, length: number) =>
    Number(at > start + length) - Number(at < start);
  return { u: way(u, box.x, box.w), v: way(v, box.y, box.h) };
}

/** Space between a label's corner and the start of its leader, both ways */
const LEADER_GAP = 0.5;

/** From the corner of a label that faces the target */
export function labelLeaderPoints(
  { u, v }: UvPoint,
  { w, h }: LabelSize,
  target: UvPoint,
): Segment {
  const start = {
    u: u + (target.u >= u ? 1 : -1) * (w / 2 + LEADER_GAP),
    v: v + (target.v >= v ? 1 : -1) * (h / 2 + LEADER_GAP),
  };
  return [start, target];
}
