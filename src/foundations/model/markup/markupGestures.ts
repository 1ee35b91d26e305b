import { resizeCursorForAngle } from "../canvas/cursors";
import { arcPointsOf } from "../geometry/arcs";
import { type Box, boxCentre } from "../geometry/boxes";
import { type BoxHandle, boxHandleTable, resizeRotatedBox } from "../geometry/boxResize";
import { roundToStep } from "../geometry/gridRounding";
import {
  boundsCenter,
  pointBounds,
  rotateAboutPoint,
  vecAdd,
  vecScale,
  vecSub,
} from "../geometry/planeGeometry";
import type { AnnotationType, SheetAnnotation, UvPoint } from "../scene";
import { isAspectLockedGraphic } from "./annotation";
import { annotationPathPoints } from "./annotationGeometry";
import { levelLine } from "./drawnMarkup";
import {
  arcBoxFromPoints,
  boxFromDrag,
  boxFromPoints,
  calloutLeader,
  clampToRectEdge,
  isClosedPath,
  isDrawDragLargeEnough,
  keepPathClosed,
  moveArcPoint,
  movePathSegment,
  movePathVertex,
  orthoDelta,
  orthoSnap,
  type PathBox,
  pinnedLeader,
  squareSnap,
} from "./drawnPaths";
import type { MarkupSurface } from "./markupSurfaces";
import { markupTypes } from "./markupTypes";
import { layoutNoteText } from "./noteText";

/**
 * How markup is placed and reshaped by hand, the same on every surface. A gesture is the item
 * as it was at the press, the grip that was pressed and the place of the press; every pointer
 * move gives a patch of the item, counted from the press and never from the move before.
 */

// ── Placing ─────────────────────────────────────────────────────────────────

export type MarkupPlacement = Box & { type: AnnotationType; points?: UvPoint[] };

export function snapToMarkupGrid({ grid }: MarkupSurface, p: UvPoint, snaps: boolean): UvPoint {
  return snaps ? { u: roundToStep(p.u, grid), v: roundToStep(p.v, grid) } : p;
}

/** An item of its usual size, its middle under the pointer. */
export function placeMarkup(
  surface: MarkupSurface,
  type: AnnotationType,
  at: UvPoint,
): MarkupPlacement {
  const { w, h } = surface.clickedSize(type);
  const box = { type, x: at.u - w / 2, y: at.v - h / 2, w, h };
  return markupTypes[type].shape === "line" ? { ...box, points: levelLine(box) } : box;
}

/** An item being drawn with one drag. */
export interface MarkupDraft {
  type: AnnotationType;
  from: UvPoint;
  to: UvPoint;
}

/** With Shift, lines stay level or plumb and boxes square. */
export function dragMarkupDraft(draft: MarkupDraft, pointer: UvPoint, shift: boolean): MarkupDraft {
  const snap = markupTypes[draft.type].shape === "line" ? orthoSnap : squareSnap;
  return { ...draft, to: snap(draft.from, pointer, shift) };
}

/** A drag too short to have been meant places an item as a click does. */
export function finishMarkupDraft(
  surface: MarkupSurface,
  { type, from, to }: MarkupDraft,
  zoom: number,
): MarkupPlacement {
  return isDrawDragLargeEnough(type, from, to, { zoom })
    ? { type, ...boxFromDrag(type, from, to) }
    : placeMarkup(surface, type, from);
}

// ── Grips ───────────────────────────────────────────────────────────────────

/** A markup item in its surface's units; items of the physical views may stand turned. */
export type MarkupItem = Omit<SheetAnnotation, "id"> & { rotationDeg?: number };

/** What a press can take hold of. */
export type MarkupGrip =
  /** The item itself; by its leader, a callout moves together with its tip. */
  | { kind: "body"; byLeader?: boolean }
  | { kind: "box"; handle: BoxHandle }
  | { kind: "vertex"; index: number }
  | { kind: "segment"; index: number }
  | { kind: "arcPoint"; index: number }
  | { kind: "leaderTip" }
  | { kind: "leaderAttach" };

export function gripName(grip: MarkupGrip): string {
  if (grip.kind === "box") return grip.handle;
  return "index" in grip ? `${grip.kind}-${grip.index}` : grip.kind;
}

/** A handle that is drawn on the selected item. */
export interface MarkupHandle {
  grip: MarkupGrip;
  at: UvPoint;
  /** The far end of a segment, which is gripped along its whole length. */
  to?: UvPoint;
  cursor: string;
}

/**
 * The handles of an item, from the bottom up. When the size of a screen pixel is given, those of a
 * small item stand outside it: its middle stays free for the press that moves it.
 */
export function markupHandles(
  given: MarkupItem,
  surface: MarkupSurface,
  pixelSize = 0,
): MarkupHandle[] {
  const item = withDrawnFrame(given, surface);
  const leastSide = 3 * surface.boxHandlePx * pixelSize;
  const { shape, manner } = markupTypes[item.annotationType];
  const arc = shape === "arc" ? arcPointsOf(item.points) : null;
  if (arc) return arcHandles({ ...item, points: [...arc] }, leastSide);
  if (isDrawnPath(item)) return pathHandles(item, leastSide);
  const handles = boxHandles(item, surface, leastSide);
  if (manner !== "callout") return handles;
  const leader = calloutLeader(item, surface.onPlan);
  const tip = fromItemFrame(item, leader.at(-1) as UvPoint);
  const attach = fromItemFrame(item, leader[0] as UvPoint);
  const withTip: MarkupHandle[] = [
    ...handles,
    { grip: { kind: "leaderTip" }, at: tip, cursor: "move" },
  ];
  // On the edge of a small box, the other end would lie over all of it.
  if (Math.min(item.w, item.h) < leastSide) return withTip;
  return [...withTip, { grip: { kind: "leaderAttach" }, at: attach, cursor: "move" }];
}

/** A text reaches out of a box that is too small for it, and the frame is drawn round all of it. */
function withDrawnFrame(item: MarkupItem, surface: MarkupSurface): MarkupItem {
  if (markupTypes[item.annotationType].text !== "typed") return item;
  const { frame } = layoutNoteText({ ...item, ...surface });
  if (frame.h === item.h && frame.w === item.w) return item;
  const move = vecSub(boxCentre(frame), boxCentre(item));
  return {
    ...item,
    ...boxInDrawing(item, frame),
    ...pinnedLeader(item, { du: move.u, dv: move.v }, surface.onPlan),
  };
}

function boxHandles(item: MarkupItem, surface: MarkupSurface, leastSide: number): MarkupHandle[] {
  const [w, h] = [Math.max(item.w, leastSide), Math.max(item.h, leastSide)];
  const frame = { x: item.x - (w - item.w) / 2, y: item.y - (h - item.h) / 2 };
  return boxHandleTable.map(({ id, x, y }) => {
    const corner = { u: frame.x + x * w, v: frame.y + (surface.yDown ? y : 1 - y) * h };
    const at = fromItemFrame(item, corner);
    const away = vecSub(at, boxCentre(item));
    const cursor = resizeCursorForAngle(away.u, surface.yDown ? away.v : -away.v);
    return { grip: { kind: "box", handle: id }, at, cursor };
  });
}

function arcHandles(arc: MarkupItem, leastSide: number): MarkupHandle[] {
  return spreadPoints(annotationPathPoints(arc), leastSide).map((p, index) => ({
    grip: { kind: "arcPoint", index },
    at: fromItemFrame(arc, p),
    cursor: "move",
  }));
}

function isDrawnPath({ annotationType: type, points }: MarkupItem): boolean {
  const isPath = markupTypes[type].shape === "line" || hasCorners(type);
  return isPath && (points?.length ?? 0) >= 2;
}

/** Whole runs of a path can be dragged, too. */
function hasCorners(type: AnnotationType): boolean {
  const { shape } = markupTypes[type];
  return shape === "path" || shape === "ring";
}

function pathHandles(item: MarkupItem, leastSide: number): MarkupHandle[] {
  const path = annotationPathPoints(item);
  const spread = spreadPoints(path, leastSide);
  const points = spread.map((p) => fromItemFrame(item, p));
  const hasSegments = spread === path && hasCorners(item.annotationType) && !item.measure;
  const segments = points.slice(1).map((to, index): MarkupHandle => {
    return { grip: { kind: "segment", index }, at: points[index] as UvPoint, to, cursor: "move" };
  });
  const corners = isRing(item) ? points.slice(0, -1) : points;
  const vertices = corners.map((at, index): MarkupHandle => {
    return { grip: { kind: "vertex", index }, at, cursor: "move" };
  });
  return hasSegments ? [...segments, ...vertices] : vertices;
}

/** Moves points apart, away from their middle, until one side of their extent is that long. */
export function spreadPoints(points: readonly UvPoint[], leastSide: number): readonly UvPoint[] {
  const bounds = pointBounds(points);
  const side = Math.max(bounds.maxU - bounds.minU, bounds.maxV - bounds.minV);
  if (side >= leastSide || side === 0) return points;
  const middle = boundsCenter(bounds);
  return points.map((p) => vecAdd(middle, vecScale(vecSub(p, middle), leastSide / side)));
}

function isRing({ annotationType, points = [] }: MarkupItem): boolean {
  return markupTypes[annotationType].shape === "ring" && isClosedPath(points);
}

// ── Dragging ────────────────────────────────────────────────────────────────

interface MarkupDrag {
  /** As it was at the press. */
  item: MarkupItem;
  grip: MarkupGrip;
  press: UvPoint;
  /** From the press to the point of the item that its handle moves. */
  reach?: UvPoint;
}

/** Takes hold of an item: what is dragged by a handle does not jump to the pointer. */
export function holdMarkup(
  surface: MarkupSurface,
  item: MarkupItem,
  { grip, press }: Pick<MarkupDrag, "grip" | "press">,
): MarkupDrag {
  if (grip.kind === "body" || grip.kind === "segment") return { item, grip, press };
  const name = gripName(grip);
  const handle = markupHandles(item, surface).find((each) => gripName(each.grip) === name);
  const reach = handle && vecSub(handle.at, press);
  return { item: withDrawnFrame(item, surface), grip, press, reach };
}

interface DragManner {
  shift: boolean;
  /** Snapping is switched on. */
  snaps: boolean;
  /** Where the dragged point of the item catches hold of the drawing */
  catchPlace?: (point: UvPoint) => UvPoint;
}

export type MarkupPatch = Partial<
  Pick<
    SheetAnnotation,
    "x" | "y" | "w" | "h" | "points" | "leaderEnd" | "leaderElbow" | "leaderAttach"
  >
>;

/** What the item becomes while the pointer is there. */
export function dragMarkup(
  surface: MarkupSurface,
  drag: MarkupDrag,
  pointerAt: UvPoint,
  { catchPlace = (point) => point, ...keys }: DragManner,
): MarkupPatch {
  const { item, grip, reach } = drag;
  const pointer = catchPlace(reach ? vecAdd(pointerAt, reach) : pointerAt);
  switch (grip.kind) {
    case "body":
      return moveItem(surface, drag, pointer, keys);
    case "box":
      return resizeItem(surface, item, { handle: grip.handle, pointer, keys });
    case "vertex":
    case "segment":
      return reshapePath(drag, pointer, keys.shift);
    case "arcPoint": {
      const arc = arcPointsOf(annotationPathPoints(item));
      if (!arc) return {};
      const move = { to: toItemFrame(item, pointer), ortho: keys.shift };
      return pathPatch(item, arcBoxFromPoints(moveArcPoint(arc, grip.index, move)));
    }
    case "leaderTip": {
      const attach = calloutLeader(item, surface.onPlan)[0] as UvPoint;
      const tip = orthoSnap(fromItemFrame(item, attach), pointer, keys.shift);
      return { leaderEnd: vecSub(toItemFrame(item, tip), boxCentre(item)) };
    }
    case "leaderAttach": {
      const attach = clampToRectEdge(toItemFrame(item, pointer), item);
      return { leaderAttach: vecSub(attach, boxCentre(item)) };
    }
  }
}

function moveItem(
  surface: MarkupSurface,
  { item, grip, press }: MarkupDrag,
  pointer: UvPoint,
  { shift, snaps }: DragManner,
): MarkupPatch {
  const { du, dv } = orthoDelta(pointer.u - press.u, pointer.v - press.v, shift);
  const corner = { u: item.x + du, v: item.y + dv };
  const { u: x, v: y } = snapToMarkupGrid(surface, corner, snaps && !shift);
  const movesTip = grip.kind === "body" && grip.byLeader;
  const move = { du: x - item.x, dv: y - item.y };
  return { x, y, ...(!movesTip && pinnedLeader(item, move, surface.onPlan)) };
}

function resizeItem(
  { yDown, onPlan, leastResized, resizeGrid }: MarkupSurface,
  item: MarkupItem,
  { handle, pointer, keys }: { handle: BoxHandle; pointer: UvPoint; keys: DragManner },
): MarkupPatch {
  const lockAspect = isAspectLockedGraphic(item);
  const grid = keys.snaps && !keys.shift && !lockAspect ? resizeGrid : undefined;
  const p = toItemFrame(item, { u: roundToStep(pointer.u, grid), v: roundToStep(pointer.v, grid) });
  const resized = resizeRotatedBox(
    item,
    handle,
    { x: p.u, y: p.v },
    {
      angleDeg: item.rotationDeg ?? 0,
      minW: leastResized.w,
      minH: leastResized.h,
      yDown,
      uniform: keys.shift,
      lockAspect,
    },
  );
  const { box, centerDu, centerDv } = resized;
  const { points, leaderAttach } = item;
  const [byW, byH] = [item.w > 0 ? box.w / item.w : 1, item.h > 0 ? box.h / item.h : 1];
  const stretched = ({ u, v }: UvPoint) => ({ u: u * byW, v: v * byH });
  return {
    ...boxInDrawing(item, box),
    ...(points && { points: points.map(stretched) }),
    // The leader leaves the box at the same place of its outline.
    ...(leaderAttach && { leaderAttach: stretched(leaderAttach) }),
    ...pinnedLeader(item, { du: centerDu, dv: centerDv }, onPlan),
  };
}

function reshapePath({ item, grip, press }: MarkupDrag, pointer: UvPoint, ortho: boolean) {
  const points = annotationPathPoints(item);
  const closed = isRing(item);
  const to = toItemFrame(item, pointer);
  if (grip.kind === "segment") {
    const move = { from: toItemFrame(item, press), to };
    return pathPatch(
      item,
      boxFromPoints(movePathSegment(points, grip.index, move, { ortho, closed })),
    );
  }
  if (grip.kind !== "vertex") return {};
  const mode = hasCorners(item.annotationType) ? "translation" : "chord";
  const moved = movePathVertex(points, grip.index, to, { ortho, mode });
  return pathPatch(item, boxFromPoints(keepPathClosed(moved, grip.index, closed)));
}

function pathPatch(item: MarkupItem, path: PathBox | null): MarkupPatch {
  return path ? { ...boxInDrawing(item, path), points: path.points } : {};
}

// ── Turned items ────────────────────────────────────────────────────────────
// An item is kept upright and drawn turned about the middle of its box. Its handles are dragged
// in the upright frame.

function toItemFrame(item: MarkupItem, p: UvPoint): UvPoint {
  const { u, v } = boxCentre(item);
  return rotateAboutPoint(p.u, p.v, u, v, -(item.rotationDeg ?? 0));
}

function fromItemFrame(item: MarkupItem, p: UvPoint): UvPoint {
  const { u, v } = boxCentre(item);
  return rotateAboutPoint(p.u, p.v, u, v, item.rotationDeg ?? 0);
}

/**
 * The box as the item keeps it after a change in its upright frame. A new middle turns about the
 * old one: what the drag did not touch then stays where it is on the drawing.
 */
function boxInDrawing(item: MarkupItem, { x, y, w, h }: Box): Box {
  if (!item.rotationDeg) return { x, y, w, h };
  const centre = fromItemFrame(item, boxCentre({ x, y, w, h }));
  return { x: centre.u - w / 2, y: centre.v - h / 2, w, h };
}
