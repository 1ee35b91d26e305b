import { normalizeAngle } from "../../../foundations/model/geometry/planeGeometry";
import { orthoSnap } from "../../../foundations/model/markup/drawnPaths";
import type { Point, SceneComponent, UvBounds, WallTag } from "../../../foundations/model/scene";

/**
 * A wall tag marks on a plan the wall that an elevation shows. The viewer stands on the bubble's
 * side and looks at the wall, so his right is the wall's left when the bubble is on its normal's
 * side.
 *
 *          ( A )   bubble, 60 inches off
 *            ▼
 *   a ───────●─────── b   wall line: `width` long, through `center`, at `bearingDeg`
 *        along ──▶        its normal points up, towards the bubble
 */

type TagFrame = Pick<WallTag, "center" | "bearingDeg">;
type TagBubble = TagFrame & Pick<WallTag, "bubbleOffset">;
type TagView = TagBubble & Pick<WallTag, "viewRotationDeg">;
type TagArea = TagBubble & Pick<WallTag, "width" | "depth">;

export const defaultTagDepth = 12;
/** A wall line can't be dragged shorter than this. */
export const minTagWidth = 12;
export const tagBubbleRadius = 22.5;
const DEFAULT_BUBBLE_DISTANCE = 60;
/** Length and half width of the arrow head, for a bubble of radius 1. */
const ARROW_LENGTH = 9 / 16;
const ARROW_HALF_WIDTH = 6.5 / 16;
/** From the middle of a bubble to the tip of its arrow */
export const tagBubbleReach = tagBubbleRadius * (1 + ARROW_LENGTH);

// ── The frame of the wall line ───────────────────────────────────────────────

function tagAlong({ bearingDeg }: Pick<TagFrame, "bearingDeg">): Point {
  return rotateVector({ x: 1, y: 0 }, bearingDeg);
}

function tagNormal({ bearingDeg }: Pick<TagFrame, "bearingDeg">): Point {
  return rotateVector({ x: 0, y: 1 }, bearingDeg);
}

/** The plan point at a distance along the wall (x) and out of it (y). */
export function tagToPlan(frame: TagFrame, local: Point): Point {
  const [along, normal] = [tagAlong(frame), tagNormal(frame)];
  return {
    x: frame.center.x + local.x * along.x + local.y * normal.x,
    y: frame.center.y + local.x * along.y + local.y * normal.y,
  };
}

export function alongDistance(frame: TagFrame, point: Point): number {
  return dot(fromCenter(frame, point), tagAlong(frame));
}

function normalDistance(frame: TagFrame, point: Point): number {
  return dot(fromCenter(frame, point), tagNormal(frame));
}

function fromCenter({ center }: TagFrame, point: Point): Point {
  return { x: point.x - center.x, y: point.y - center.y };
}

function dot(a: Point, b: Point): number {
  return a.x * b.x + a.y * b.y;
}

/** Turned counter-clockwise. */
export function rotateVector({ x, y }: Point, degrees: number): Point {
  const angle = (degrees * Math.PI) / 180;
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
  return { x: x * cos - y * sin, y: x * sin + y * cos };
}

export function tagEnds(tag: TagFrame & Pick<WallTag, "width">): { a: Point; b: Point } {
  return {
    a: tagToPlan(tag, { x: -tag.width / 2, y: 0 }),
    b: tagToPlan(tag, { x: tag.width / 2, y: 0 }),
  };
}

/** Degrees: a wall that is drawn this near to level or plumb is meant to be it. */
const UNSTEADY_HAND = 2;

/** Where a wall that is being drawn ends: level or plumb with its start, if nearly so or `on`. */
export function straightWallEnd(start: Point, end: Point, on: boolean): Point {
  const sides = [Math.abs(end.x - start.x), Math.abs(end.y - start.y)];
  const slope = (Math.atan2(Math.min(...sides), Math.max(...sides)) * 180) / Math.PI;
  const from = { u: start.x, v: start.y };
  const { u, v } = orthoSnap(from, { u: end.x, v: end.y }, on || slope <= UNSTEADY_HAND);
  return { x: u, y: v };
}

/** The wall line of a tag whose ends were picked in this order. */
export function wallLineBetween(
  start: Point,
  end: Point,
): Pick<WallTag, "center" | "bearingDeg" | "width"> {
  const { x, y } = { x: end.x - start.x, y: end.y - start.y };
  return {
    center: { x: start.x + x / 2, y: start.y + y / 2 },
    bearingDeg: (Math.atan2(y, x) * 180) / Math.PI,
    width: Math.max(minTagWidth, Math.hypot(x, y)),
  };
}

// ── The bubble ───────────────────────────────────────────────────────────────

export function defaultBubbleOffset(frame: Pick<TagFrame, "bearingDeg">): Point {
  const { x, y } = tagNormal(frame);
  return { x: x * DEFAULT_BUBBLE_DISTANCE, y: y * DEFAULT_BUBBLE_DISTANCE };
}

export function tagBubbleCenter(tag: TagBubble): Point {
  const offset = tag.bubbleOffset ?? defaultBubbleOffset(tag);
  return { x: tag.center.x + offset.x, y: tag.center.y + offset.y };
}

/** On which side of the wall the viewer stands: 1 where its normal points, else -1. */
export function tagBubbleSide(tag: TagBubble): 1 | -1 {
  return tag.bubbleOffset && dot(tag.bubbleOffset, tagNormal(tag)) < 0 ? -1 : 1;
}

/** Whether it covers the way from the middle of the wall to a point so far before that. */
export function isBubbleInWay(tag: TagBubble, distance: number): boolean {
  const center = tagBubbleCenter(tag);
  return (
    Math.abs(alongDistance(tag, center)) < tagBubbleRadius &&
    Math.abs(normalDistance(tag, center)) < distance + tagBubbleReach
  );
}

/** Where the bubble is when the viewer steps to the other side of the wall */
export function bubbleBehindWall(tag: TagBubble): Point {
  const offset = tag.bubbleOffset ?? defaultBubbleOffset(tag);
  const normal = tagNormal(tag);
  const way = 2 * dot(offset, normal);
  return { x: offset.x - way * normal.x, y: offset.y - way * normal.y };
}

interface TagArrow {
  /** The bubble that the arrow head stands on. */
  center: Point;
  radius: number;
  /** Unit vector from the bubble to the wall. */
  direction: Point;
  length?: number;
  halfWidth?: number;
}

/** The corners of the arrow head, its tip first */
export function tagArrowCorners({ center, radius, direction, ...size }: TagArrow): Point[] {
  const { length = radius * ARROW_LENGTH, halfWidth = radius * ARROW_HALF_WIDTH } = size;
  const at = (out: number, aside: number): Point => ({
    x: center.x + direction.x * out - direction.y * aside,
    y: center.y + direction.y * out + direction.x * aside,
  });
  return [at(radius + length, 0), at(radius, halfWidth), at(radius, -halfWidth)];
}

/** The same as the point list of a polygon element */
export function tagArrowPoints(arrow: TagArrow): string {
  return tagArrowCorners(arrow)
    .map(({ x, y }) => `${x},${y}`)
    .join(" ");
}

// ── Between plan and elevation ───────────────────────────────────────────────

/** The wall's bearing with the extra turn of the elevation's view. */
function tagViewBearing({ bearingDeg, viewRotationDeg = 0 }: TagView): number {
  return bearingDeg + viewRotationDeg;
}

/** How things are turned on the plan that hang on the wall: their fronts look at the viewer. */
export function tagItemBearing(tag: TagView): number {
  return tagViewBearing(tag) + (tagBubbleSide(tag) === 1 ? 0 : 180);
}

/** How far what looks along its wall is turned against it, as a plan counts */
export const quarterTurns = { left: -90, right: 90 } as const;

/** The same for one item, which may look along its wall */
export function bearingOnPlan(
  tag: TagView,
  { sideways }: Pick<SceneComponent, "sideways">,
): number {
  return tagItemBearing(tag) + (sideways ? quarterTurns[sideways] : 0);
}

/** Whether two things, or a thing and a wall, look in opposite directions */
export function facesAway(bearing: number, other: number): boolean {
  return Math.abs(normalizeAngle(bearing - other)) > 135;
}

/** Whether both look at the same part of the plan in the same way. Their widths may differ. */
export function isSameView(a: WallTag, b: WallTag): boolean {
  return (
    a.center.x === b.center.x &&
    a.center.y === b.center.y &&
    tagItemBearing(a) === tagItemBearing(b)
  );
}

/** Inches between the lines of two markers that are drawn at one wall */
const LINES_APART = 36;

/** Whether two markers of one elevation stand at one wall, and not each in a room of its own. */
export function marksSamePlace(a: WallTag, b: WallTag): boolean {
  if (a.wallElevationId !== b.wallElevationId) return false;
  const { x, y } = planToElevation(a, b.center);
  const overlap = (a.width + b.width) / 2 - Math.abs(x);
  const turn = normalizeAngle(tagItemBearing(a) - tagItemBearing(b));
  // Walls that stand in one line touch each other at most.
  const isAlong = overlap > Math.min(a.width, b.width) / 4;
  return isAlong && Math.abs(y) < LINES_APART && Math.abs(turn) <= 45;
}

/** Whether two markers of one elevation look at one stretch of wall from its two sides */
function standsBackToBack(a: WallTag, b: WallTag): boolean {
  return marksSamePlace({ ...a, bubbleOffset: bubbleBehindWall(a) }, b);
}

/** Inches: two lines further apart are the faces of a partition, or those of a narrow room. */
const thinnestPartition = 3;
const NARROWEST_ROOM = 12;

/**
 * Whether they do so on one line. Equal rooms may also lie back to back, with their own faces of a
 * partition.
 */
export function looksFromBehind(a: WallTag, b: WallTag): boolean {
  const { y } = planToElevation(a, b.center);
  const isOneLine = y > -thinnestPartition && y < NARROWEST_ROOM;
  return isOneLine && standsBackToBack(a, b);
}

/** Whether they stand at one wall, from whichever side they look at it */
export function marksSameWall(a: WallTag, b: WallTag): boolean {
  return marksSamePlace(a, b) || looksFromBehind(a, b);
}

/**
 * Degrees: a marker that is turned so nearly to the other side of its wall by hand is meant to look
 * at it from there.
 */
export const unsteadyTurn = 5;

/** Whether the tag still marks the wall that it marked before, from whichever side */
export function isInLineWith(tag: WallTag, before: WallTag): boolean {
  const turn = Math.abs(normalizeAngle(tagItemBearing(tag) - tagItemBearing(before)));
  const isInLine = Math.min(turn, 180 - turn) < unsteadyTurn;
  return (
    isInLine && Math.abs(planToElevation(tag, before.center).x) < (tag.width + before.width) / 2
  );
}

/** `position` is x along the wall and y out of it, as the viewer of the elevation sees them. */
export function elevationToPlan(tag: TagView, position: Point): Point {
  const side = tagBubbleSide(tag);
  return tagToPlan(viewFrame(tag), { x: -position.x * side, y: position.y * side });
}

export function planToElevation(tag: TagView, point: Point): Point {
  const side = tagBubbleSide(tag);
  const frame = viewFrame(tag);
  return { x: -alongDistance(frame, point) * side, y: normalDistance(frame, point) * side };
}

function viewFrame(tag: TagView): TagFrame {
  return { center: tag.center, bearingDeg: tagViewBearing(tag) };
}

/** What the elevation shows of the plan: from wall start over wall end to the far side and back. */
export function tagViewBox(tag: TagArea): { depth: number; corners: Point[] } {
  const depth = tag.depth ?? defaultTagDepth;
  const half = tag.width / 2;
  const far = depth * tagBubbleSide(tag);
  const corners = [
    { x: -half, y: 0 },
    { x: half, y: 0 },
    { x: half, y: far },
    { x: -half, y: far },
  ];
  return { depth, corners: corners.map((corner) => tagToPlan(tag, corner)) };
}

/** An item may stand this far behind the wall line, or beyond the tag's depth. */
export const tagViewMargin = 6;

/** Whether an item at this plan point stands before the wall. */
export function isInsideWallTagView(tag: TagArea & TagView, point: Point): boolean {
  const { x, y } = planToElevation(tag, point);
  const depth = tag.depth ?? defaultTagDepth;
  return Math.abs(x) <= tag.width / 2 && y >= -tagViewMargin && y <= depth + tagViewMargin;
}

interface TagBounds extends UvBounds {
  centerU: number;
  centerV: number;
}

/** Everything drawn of a tag: views frame this box to show it. */
export function tagBounds(tag: TagArea): TagBounds {
  const bubble = tagBubbleCenter(tag);
  const points = [tag.center, ...tagViewBox(tag).corners];
  const us = [bubble.x - tagBubbleReach, bubble.x + tagBubbleReach, ...points.map(({ x }) => x)];
  const vs = [bubble.y - tagBubbleReach, bubble.y + tagBubbleReach, ...points.map(({ y }) => y)];
  const [minU, maxU] = [Math.min(...us), Math.max(...us)];
  const [minV, maxV] = [Math.min(...vs), Math.max(...vs)];
  return { minU, maxU, minV, maxV, centerU: (minU + maxU) / 2, centerV: (minV + maxV) / 2 };
}

// ── Texts in the bubble ──────────────────────────────────────────────────────

/** Lower text in the bubble of a tag that no sheet shows yet. */
export const defaultTagBottomLabel = "--";
const DEFAULT_TOP_LABEL = "A";

/** The texts to draw. A text that the user emptied counts, and reads "A". */
export function tagLabels(
  tag: Pick<WallTag, "labelTop" | "label" | "labelBottom">,
  elevationTag?: string,
): { top: string; bottom: string } {
  const top = tag.labelTop ?? tag.label ?? elevationTag;
  return {
    top: top?.trim() || DEFAULT_TOP_LABEL,
    bottom: tag.labelBottom?.trim() || defaultTagBottomLabel,
  };
}

/** Fills in the bubble texts that a tag lacks; older files know only `label`. */
export function defaultWallTagLabels(tag: WallTag, elevationTag: string | undefined): void {
  tag.labelTop ||= tag.label || elevationTag || DEFAULT_TOP_LABEL;
  tag.labelBottom ||= defaultTagBottomLabel;
}
