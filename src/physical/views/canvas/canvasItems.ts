import { type Marquee, marqueeHits } from "../../../foundations/model/canvas/marquee";
import type {
  DrawPrimitive,
  PolylinePrimitive,
  RectPrimitive,
} from "../../../foundations/model/drawing/drawPrimitives";
import {
  type Box,
  boundsBox,
  boxCentre,
  clampPointToBox,
  isPointInBox,
} from "../../../foundations/model/geometry/boxes";
import {
  pointBounds,
  rotateAboutPoint,
  rotatedRectCorners,
  unionBounds,
} from "../../../foundations/model/geometry/planeGeometry";
import { isAnnotation } from "../../../foundations/model/markup/annotation";
import { markupTypes } from "../../../foundations/model/markup/markupTypes";
import type {
  Id,
  PlanDocument,
  Point,
  SceneComponent,
  SceneConnection,
  UvBounds,
  UvPoint,
  WallTag,
} from "../../../foundations/model/scene";
import { emptyBounds, extendByShape } from "../../model/render/viewExtents";
import { tagBubbleCenter, tagBubbleRadius } from "../../model/wallTags/wallTagGeometry";

/** What the shapes of a view tell about its items: where they stand, and what belongs together. */

/** The box of every item as it is drawn, upright; `rotate` says how far it is turned. */
export function itemRects(shapes: readonly DrawPrimitive[]): ReadonlyMap<Id, RectPrimitive> {
  const rects = new Map<Id, RectPrimitive>();
  for (const shape of shapes) {
    if (shape.kind !== "rect" || !shape.componentId) continue;
    // Racks and mounts are drawn with many rects; only one of them is their body.
    const isBody = shape.id === `comp-${shape.componentId}`;
    if (isBody || !rects.has(shape.componentId)) rects.set(shape.componentId, shape);
  }
  return rects;
}

/**
 * The display or panel whose empty face is at a point. Its face lets presses through to what is
 * mounted behind it; one that meets nothing there was meant for the display.
 */
export function itemAroundPoint(shapes: readonly DrawPrimitive[], at: UvPoint): Id | null {
  const around = emptyFaces(shapes).findLast((face) => isPointInBox(at, face));
  return around?.componentId ?? null;
}

export function emptyFaces(shapes: readonly DrawPrimitive[]): RectPrimitive[] {
  return shapes.filter(
    (shape): shape is RectPrimitive =>
      shape.kind === "rect" &&
      shape.passThroughFill === true &&
      !shape.hitOnly &&
      shape.id === `comp-${shape.componentId}`,
  );
}

/** The topmost item whose box is at a point. Lines have no box to speak of. */
export function itemAtPoint(shapes: readonly DrawPrimitive[], at: UvPoint): Id | null {
  const found = shapes.findLast(
    (shape) =>
      shape.kind === "rect" && shape.componentId && !shape.boundsOnly && isPointInRect(at, shape),
  );
  return found?.componentId ?? null;
}

export function isPointInRect(at: UvPoint, rect: RectPrimitive): boolean {
  return isPointInBox(asUpright(at, rect), rect);
}

/** Where a point is for a rect that stands turned on a plan, as that lies in its own box */
function asUpright({ u, v }: UvPoint, rect: RectPrimitive): UvPoint {
  const center = boxCentre(rect);
  return rotateAboutPoint(u, v, center.u, center.v, -(rect.rotate ?? 0));
}

/** The item nearest to a point, as far as a press reaches. Of several at the point, the topmost. */
export function itemNearPoint(
  shapes: readonly DrawPrimitive[],
  at: UvPoint,
  { reach, isMeant }: { reach: number; isMeant: (id: Id, box: Box) => boolean },
): Id | null {
  let nearest: Id | null = null;
  let shortest = reach;
  for (const [id, box] of itemRects(shapes)) {
    const upright = asUpright(at, box);
    const { u, v } = clampPointToBox(upright, box);
    const distance = Math.hypot(upright.u - u, upright.v - v);
    if (distance > shortest || !isMeant(id, box)) continue;
    nearest = id;
    shortest = distance;
  }
  return nearest;
}

/** Pixels: presses reach so far for what can hardly be hit. */
export const PICK_PX = 8;

/** Seen from afar, an item is smaller than the pointer and its own name: a press near it is for it. */
function smallItemNear(shapes: readonly DrawPrimitive[], at: UvPoint, reach: number): Id | null {
  return itemNearPoint(shapes, at, { reach, isMeant: (_id, box) => isSmall(box, reach) });
}

function isSmall({ w, h }: Box, reach: number): boolean {
  return Math.max(w, h) <= 2 * reach;
}

interface PageItems {
  shapes: readonly DrawPrimitive[];
  components: readonly SceneComponent[];
}

/** Lines and measurements have no face: who presses one is right on it, and means it. */
function hasFace({ annotation }: SceneComponent): boolean {
  return (
    !!annotation && !annotation.measure && markupTypes[annotation.annotationType].fill !== "never"
  );
}

interface ReachingPress {
  at: UvPoint;
  reach: number;
}

/**
 * What a press near it means where nothing lies under the pointer: a small item, or equipment that is
 * as thin as a line, such as a wall display on a plan.
 */
export function slightItemNear(
  { shapes, components }: PageItems,
  { at, reach }: ReachingPress,
): Id | null {
  const items = new Map(components.map((item) => [item.id, item]));
  return itemNearPoint(shapes, at, {
    reach,
    isMeant(id, box) {
      const item = items.get(id);
      if (!item || isSmall(box, reach)) return item !== undefined;
      // Rack items lie in their rack: a press beside that is not for them.
      return !isAnnotation(item) && !item.rackMount && Math.min(box.w, box.h) <= 2 * reach;
    },
  });
}

/**
 * The item that a press on markup means. A room is drawn round its equipment, and much easier to hit:
 * small or thin equipment near the press comes first, unless the markup covers it or is small itself, and
 * so does the display whose empty face has let the press through.
 */
export function itemBeforeMarkup(
  { shapes, components }: PageItems,
  markupId: Id,
  press: ReachingPress,
): Id {
  const markup = components.find(({ id }) => id === markupId);
  if (!markup || !hasFace(markup)) return markupId;
  const box = itemRects(shapes).get(markupId);
  if (box && isSmall(box, press.reach)) return markupId;
  const above = shapes.slice(shapes.findIndex(({ componentId }) => componentId === markupId));
  const covers = box?.fill !== undefined && (box.fillOpacity ?? 1) === 1;
  const inSight = {
    shapes: covers ? above : shapes,
    components: components.filter((item) => !isAnnotation(item)),
  };
  return slightItemNear(inSight, press) ?? itemAroundPoint(above, press.at) ?? markupId;
}

/** A level line has no height that a point could lie in: it is met as near as a press on it is. */
function lineNear({ shapes, components }: PageItems, { at, reach }: ReachingPress): Id | null {
  const lines = new Set(
    components.flatMap((item) => (isAnnotation(item) && !hasFace(item) ? item.id : [])),
  );
  return itemNearPoint(shapes, at, {
    reach: reach / 2,
    isMeant: (id, { w, h }) => lines.has(id) && Math.min(w, h) <= reach,
  });
}

/** The item that a right click means */
export function clickedItem(
  page: PageItems,
  press: ReachingPress & { selectedIds: readonly Id[] },
): Id | null {
  const id = itemAtPoint(page.shapes, press.at);
  const line = lineNear(page, press);
  const order = [...itemRects(page.shapes).keys()];
  if (line && (press.selectedIds.includes(line) || order.indexOf(line) > order.indexOf(id ?? ""))) {
    return line;
  }
  if (!id) return slightItemNear(page, press);
  const isMarkup = page.components.some((item) => item.id === id && isAnnotation(item));
  return isMarkup ? itemBeforeMarkup(page, id, press) : id;
}

/**
 * The item that a press on a label means: a small one near it, or the one that it meets beside the
 * text, as far as labels can be taken hold of there. Nobody means a text that is too small to be read.
 */
export function itemBeforeLabel(
  page: PageItems,
  labelAt: UvPoint,
  { at, reach }: ReachingPress,
): Id | null {
  const { shapes } = page;
  // A label that stays where it is keeps the point with which it was first drawn.
  const isPressed = ({ u, v }: UvPoint) => u === labelAt.u && v === labelAt.v;
  const label = shapes.find((shape) => shape.kind === "label" && isPressed(shape.at));
  const { w = 0, h = 0 } = (label?.kind === "label" && label.size) || {};
  const isTooSmall = h > 0 && h <= reach;
  const near = isTooSmall ? slightItemNear(page, { at, reach }) : smallItemNear(shapes, at, reach);
  if (near || !label) return near;
  const text = { x: labelAt.u - w / 2, y: labelAt.v - h / 2, w, h };
  return isPointInBox(at, text) ? null : itemAtPoint(shapes, at);
}

interface ItemBox extends Box {
  id: Id;
}

/** The room that every item takes in the view: all of its boxes and ellipses together. */
function itemBoxes(shapes: readonly DrawPrimitive[]): ItemBox[] {
  const extents = new Map<Id, UvBounds>();
  for (const shape of shapes) {
    if ((shape.kind !== "rect" && shape.kind !== "ellipse") || !shape.componentId) continue;
    const corners = rotatedRectCorners(shape.x, shape.y, shape.w, shape.h, shape.rotate ?? 0);
    const bounds = pointBounds(corners);
    const known = extents.get(shape.componentId);
    extents.set(shape.componentId, known ? unionBounds(known, bounds) : bounds);
  }
  return [...extents].map(([id, bounds]) => ({ id, ...boundsBox(bounds) }));
}

interface MarqueeHits {
  items: ItemBox[];
  /** Conduits and power wires, taken only where the marquee takes no item. */
  links: PolylinePrimitive[];
}

/** With `takenFrom`, only these items can be taken. */
export function marqueeHitOutlines(
  shapes: readonly DrawPrimitive[],
  marquee: Marquee,
  takenFrom: readonly Id[] | null = null,
): MarqueeHits {
  const boxes = itemBoxes(shapes).filter(({ id }) => takenFrom?.includes(id) ?? true);
  const hits = new Set(marqueeHits(boxes, marquee));
  if (hits.size > 0) return { items: boxes.filter(({ id }) => hits.has(id)), links: [] };
  const lines = takenFrom ? [] : connectionLines(shapes);
  return { items: [], links: lines.filter((line) => hitsLine(line, marquee)) };
}

/** The wall tags whose bubbles are hit */
export function marqueeHitTags(tags: readonly WallTag[], marquee: Marquee): Id[] {
  const bubbles = tags.map((tag) => {
    const { x, y } = tagBubbleCenter(tag);
    const size = 2 * tagBubbleRadius;
    return { id: tag.id, x: x - tagBubbleRadius, y: y - tagBubbleRadius, w: size, h: size };
  });
  return marqueeHits(bubbles, marquee);
}

function connectionLines(shapes: readonly DrawPrimitive[]): PolylinePrimitive[] {
  return shapes.filter(
    (shape): shape is PolylinePrimitive => shape.kind === "polyline" && !!shape.connectionId,
  );
}

/** A line that only passes the frame's corner is not touched by it: each of its runs counts. */
function hitsLine({ id, points }: PolylinePrimitive, marquee: Marquee): boolean {
  const runs = points.slice(1).map((to, index) => {
    return { id, ...boundsBox(pointBounds([points[index] ?? to, to])) };
  });
  const hits = marqueeHits(runs, marquee);
  return marquee.leftToRight ? hits.length === runs.length : hits.length > 0;
}

/** The drawn line of the first selected conduit; power wires have no ends to take hold of. */
export function selectedConduit(
  shapes: readonly DrawPrimitive[],
  connections: readonly SceneConnection[],
  selectedIds: readonly Id[],
): PolylinePrimitive | null {
  if (selectedIds.length === 0) return null;
  const lines = connectionLines(shapes);
  for (const id of selectedIds) {
    const isPower = connections.find((connection) => connection.id === id)?.kind === "power";
    const line = !isPower && lines.find(({ connectionId }) => connectionId === id);
    if (line) return line;
  }
  return null;
}

// ── What lies below all equipment ────────────────────────────────────────────

/**
 * Ground: the markup that lies below all equipment, and each room that was drawn or pasted round a wall
 * tag since. Wall tags stand between ground and items.
 */
export function partShapes(
  shapes: readonly DrawPrimitive[],
  plan: Pick<PlanDocument, "components" | "wallTags"> | null | undefined,
): Record<"ground" | "items", readonly DrawPrimitive[]> {
  if (!plan) return { ground: [], items: shapes };
  const markup = new Set(plan.components.filter(isAnnotation).map(({ id }) => id));
  const isMarkup = (shape: DrawPrimitive) => markup.has(shapeOwnerId(shape) ?? "");
  const first = shapes.findIndex((shape) => !isMarkup(shape));
  const count = first < 0 ? shapes.length : first;
  const later = shapes.slice(count);
  const bubbles = plan.wallTags.map(tagBubbleCenter);
  const rooms = new Set(later.filter((shape) => isMarkup(shape) && isRoomAround(shape, bubbles)));
  return {
    ground: [...shapes.slice(0, count), ...rooms],
    items: later.filter((shape) => !rooms.has(shape)),
  };
}

/** Whether it is a filled shape round one of the places. What can't be seen through was meant to hide it. */
function isRoomAround(shape: DrawPrimitive, places: readonly Point[]): boolean {
  if (!shape.fill || (shape.fillOpacity ?? 1) === 1) return false;
  const bounds = emptyBounds();
  extendByShape(bounds, shape);
  const box = boundsBox(bounds);
  return places.some(({ x: u, y: v }) => isPointInBox({ u, v }, box));
}

/** The item that a shape belongs to, or stands for */
export function shapeOwnerId({ componentId, highlightId, owner }: DrawPrimitive): Id | undefined {
  return componentId ?? highlightId ?? owner?.id;
}

// ── What lights up with the selection ────────────────────────────────────────

/**
 * The ids to draw as selected. Power wires show with the devices at their ends; a device that is
 * fed twice, or feeds several, shows all that its sources feed.
 */
export function highlightedIds(
  selectedIds: readonly Id[],
  connections: readonly SceneConnection[],
  powerWireSourceId: Id | null,
): ReadonlySet<Id> {
  const highlighted = new Set(selectedIds);
  const wires = connections.filter(({ kind }) => kind === "power");
  const add = (wire: SceneConnection) => {
    for (const id of [wire.id, wire.from.component, wire.to?.component]) {
      if (id) highlighted.add(id);
    }
  };
  const addTree = (sourceId: Id) => {
    highlighted.add(sourceId);
    wires.filter((wire) => sourceOf(wire) === sourceId).forEach(add);
  };
  if (powerWireSourceId) {
    addTree(powerWireSourceId);
    return highlighted;
  }
  if (wires.length === 0) return highlighted;
  for (const id of selectedIds) {
    const feeding = wires.filter((wire) => wire.to?.component === id);
    const fed = wires.filter((wire) => sourceOf(wire) === id);
    if (feeding.length >= 2 || fed.length >= 2) {
      new Set([...feeding, ...fed].map(sourceOf)).forEach(addTree);
    } else {
      const ends = (wire: SceneConnection) => [wire.id, wire.from.component, wire.to?.component];
      wires.filter((wire) => ends(wire).includes(id)).forEach(add);
    }
  }
  return highlighted;
}

function sourceOf({ powerSourceId, from }: SceneConnection): Id {
  return powerSourceId ?? from.component;
}
