import { canvasNudgeSteps, nudgeStep } from "../../../foundations/model/canvas/nudging";
import type { RectPrimitive } from "../../../foundations/model/drawing/drawPrimitives";
import { type Box, boundsBox } from "../../../foundations/model/geometry/boxes";
import { pointBounds, rotatedRectCorners } from "../../../foundations/model/geometry/planeGeometry";
import { orthoDelta, pinnedLeader } from "../../../foundations/model/markup/drawnPaths";
import type { Annotation, Id, Point, SceneComponent } from "../../../foundations/model/scene";
import type { GesturePointer } from "../../../foundations/views/canvas/useCanvasGesture";
import { rackUnitInches } from "../../../library/model/parts/rackCatalogue";
import { editorStore } from "../../../store/editorStore";
import { movesThroughSlots } from "../../model/components/moveComponents";
import { isVectorUnderlay } from "../../model/plans/underlays";
import { type RackItemStart, rackDropPreview } from "../../model/racks/rackPlacement";
import { type GuideSnap, snapBoxToGuides } from "../../model/snapping/boxSnapping";
import { itemRects } from "./canvasItems";
import type { PageGesture } from "./pageGestures";
import type { CanvasPage } from "./useCanvasPage";

/** On the screen: how near edges must come to line up, and a rack item to its slot. */
const SNAP_PX = 4;

interface ComponentPress {
  /** The item under the pointer: its edges are the ones that snap. */
  id: Id;
  /** All that moves with it */
  ids: readonly Id[];
  /** A callout held by its leader moves with its tip, else its tip stays where it points. */
  byLeader: boolean;
  at: { u: number; v: number };
}

interface Travel {
  du: number;
  dv: number;
}

/** Moves components over the page, and rack items through the slots of their racks. */
export function componentDrag(page: CanvasPage, press: ComponentPress): PageGesture {
  const { view, components } = page;
  const rects = itemRects(page.shapes);
  const { rackItems, others } = partRackItems(page, press.ids, rects);
  const leader = components.find(({ id }) => id === press.id);
  const start = rects.get(press.id) ?? emptyBox;
  const guideBoxes = boxesAtRest(components, press.ids, rects).map(uprightBox);
  const ownBox = uprightBox(start);
  const pinned = press.byLeader || press.ids.length > 1 ? null : pinnedTip(page, leader, start);
  const liftsRacks = leader?.kind === "rack" && standsOnFloor(start);
  const { groundedIds, lowestStep } = racksAtFloor(page, { ids: others, rects, liftsRacks });

  function moveOthers(to: Travel): void {
    const { dragByMany, updateAnnotationLive } = editorStore.getState();
    dragByMany(others, { view, ...to, groundedIds });
    if (pinned) updateAnnotationLive(press.id, pinned(to));
  }

  return {
    isEdit: true,
    move(pointer) {
      const { du, dv } = travelTo(press.at, pointer);
      const travel = { du, dv: Math.max(lowestStep, dv) };
      const snapDistance = SNAP_PX / pointer.scale;
      const { snapEnabled, dragRackItemsFromStart } = editorStore.getState();
      if (rackItems.length > 0) dragRackItemsFromStart(rackItems, { ...travel, snapDistance });
      if (leader && movesThroughSlots(leader, components)) {
        moveOthers(travel);
        const { scene } = editorStore.getState();
        const drag = { items: rackItems, move: { ...travel, snapDistance } };
        return { slot: rackDropPreview(scene, press.id, drag) };
      }
      // A rack stands against its neighbours, snapping or not.
      if (!snapEnabled && leader?.kind !== "rack") {
        moveOthers(travel);
        return {};
      }
      const snapped = snapBoxToGuides(ownBox, guideBoxes, travel, {
        tolerance: snapDistance,
        leftToZero: view === "section",
      });
      const { to, guides } = heldOnAxis(snapped, travel, pointer);
      moveOthers(to);
      return { guides };
    },
    end() {
      const { snapRackItemMounts, mountDroppedEquipment } = editorStore.getState();
      if (rackItems.length > 0) snapRackItemMounts(rackItems);
      if (view === "elevation") mountDroppedEquipment(press.ids);
    },
  };
}

/**
 * What the floor does to the racks among moved items. Those that stand on it stay there, unless one
 * of them is lifted itself; the others stop on it, with all that moves along.
 */
function racksAtFloor(
  { view, components }: CanvasPage,
  {
    ids,
    rects,
    liftsRacks,
  }: { ids: readonly Id[]; rects: ReadonlyMap<Id, RectPrimitive>; liftsRacks: boolean },
): { groundedIds: Id[]; lowestStep: number } {
  const racks = components.flatMap(({ id, kind }) => {
    const rect = kind === "rack" && ids.includes(id) && view !== "plan" ? rects.get(id) : undefined;
    return rect ? [{ id, rect }] : [];
  });
  const grounded = racks.filter(({ rect }) => !liftsRacks && standsOnFloor(rect));
  const stopping = racks.filter((rack) => !grounded.includes(rack));
  return {
    groundedIds: grounded.map(({ id }) => id),
    lowestStep: Math.max(-Infinity, ...stopping.map(({ rect }) => Math.min(0, -rect.y))),
  };
}

function standsOnFloor({ y }: Box): boolean {
  return Math.abs(y) < 1e-3;
}

const emptyBox: Box = { x: 0, y: 0, w: 0, h: 0 };

function travelTo(from: { u: number; v: number }, { at, shift }: GesturePointer): Travel {
  return orthoDelta(at.u - from.u, at.v - from.v, shift);
}

type TurnedBox = Box & Pick<RectPrimitive, "rotate">;

/** The box round an item that may be turned, along the axes of the page */
function uprightBox({ x, y, w, h, rotate = 0 }: TurnedBox): Box {
  return boundsBox(pointBounds(rotatedRectCorners(x, y, w, h, rotate)));
}

/** With Shift the item stays on its axis, also where an edge beside it would catch it. */
function heldOnAxis(
  snapped: GuideSnap,
  travel: Travel,
  { shift }: GesturePointer,
): { to: Travel; guides: GuideSnap["guides"] } {
  const { guides } = snapped;
  const isLevel = travel.dv === 0;
  const du = shift && !isLevel ? travel.du : snapped.du;
  const dv = shift && isLevel ? travel.dv : snapped.dv;
  const isShown = ({ from, to }: (typeof guides)[number]) =>
    !shift || (isLevel ? from.u === to.u : from.v === to.v);
  return { to: { du, dv }, guides: guides.filter(isShown) };
}

/** Rack items have slots of their own in an elevation; the other views leave them where they are. */
function partRackItems(
  { view, components }: CanvasPage,
  ids: readonly Id[],
  rects: ReadonlyMap<Id, RectPrimitive>,
): { rackItems: RackItemStart[]; others: Id[] } {
  const moved = components.filter(({ id }) => ids.includes(id));
  const items = moved.filter((item) => movesThroughSlots(item, components));
  const others = moved.filter((item) => !items.includes(item)).map(({ id }) => id);
  if (view !== "elevation") return { rackItems: [], others };
  // What is in a rack that moves is carried along by it.
  const free = items.filter(({ rackMount }) => !rackMount || !others.includes(rackMount.rackId));
  return { rackItems: free.map((item) => rackItemStart(item, rects)), others };
}

function rackItemStart(
  { id, rackMount }: SceneComponent,
  rects: ReadonlyMap<Id, RectPrimitive>,
): RackItemStart {
  return { id, start: rects.get(id) ?? emptyBox, ...(rackMount && { mount: rackMount }) };
}

/** What the dragged items can line up with: all that doesn't come along. */
function boxesAtRest(
  components: readonly SceneComponent[],
  draggedIds: readonly Id[],
  rects: ReadonlyMap<Id, RectPrimitive>,
): TurnedBox[] {
  const moving = new Set(draggedIds);
  for (let grown = true; grown; ) {
    grown = false;
    for (const { id, placement, rackMount } of components) {
      const carrier = placement.type === "relative" ? placement.ref : rackMount?.rackId;
      if (!carrier || moving.has(id) || !moving.has(carrier)) continue;
      moving.add(id);
      grown = true;
    }
  }
  return components.flatMap(({ id }) => (moving.has(id) ? [] : (rects.get(id) ?? [])));
}

/** What a callout's leader becomes while its box travels */
function pinnedTip(
  { view }: CanvasPage,
  component: SceneComponent | undefined,
  box: Box,
): ((travel: Travel) => Partial<Annotation>) | null {
  const { annotation, rotationDeg } = component ?? {};
  if (annotation?.annotationType !== "callout") return null;
  const { x, y, w, h } = box;
  const callout = { ...annotation, x, y, w, h, rotationDeg };
  return (travel) => pinnedLeader(callout, travel, view === "plan");
}

// ── Arrow keys ───────────────────────────────────────────────────────────────

/**
 * Moves the selected items of the page by one step, else the selected pieces of its background.
 * False when it has neither.
 */
export function nudgeSelection(page: CanvasPage, direction: Point, shift: boolean): boolean {
  const { view, components } = page;
  const store = editorStore.getState();
  const ids = store.selectedIds.filter((id) => components.some((item) => item.id === id));
  if (ids.length === 0) return nudgePieces(page, direction, shift);

  const rects = itemRects(page.shapes);
  const { rackItems, others } = partRackItems(page, ids, rects);
  const moved = view === "plan" ? ids : others;
  const step = nudgeStep(canvasNudgeSteps, store.snapEnabled, shift);
  if (moved.length + rackItems.length === 0) return true;
  store.beginChange();
  if (moved.length > 0) {
    // On its own, a rack can be hung up.
    const liftsRacks = ids.length === 1;
    const { groundedIds, lowestStep } = racksAtFloor(page, { ids: moved, rects, liftsRacks });
    const dv = Math.max(lowestStep, direction.y * step);
    store.dragByMany(moved, { view, du: direction.x * step, dv, groundedIds });
  }
  if (rackItems.length > 0) {
    store.dragRackItemsFromStart(rackItems, {
      du: direction.x * step,
      dv: direction.y * rackUnitInches,
      snapDistance: NUDGE_SNAP,
      staysInRack: true,
    });
    store.snapRackItemMounts(rackItems);
  }
  store.endChange();
  return true;
}

function nudgePieces({ underlay }: CanvasPage, direction: Point, shift: boolean): boolean {
  const { planBackgroundSelection: selection, snapEnabled, ...store } = editorStore.getState();
  if (!isVectorUnderlay(underlay) || underlay.locked) return false;
  if (selection?.vector !== underlay.pdfVector) return false;
  const step = nudgeStep(canvasNudgeSteps, snapEnabled, shift);
  store.movePlanBackgroundPieces(direction.x * step, direction.y * step);
  return true;
}

/** In inches: a step lands on a slot or nowhere near one. */
const NUDGE_SNAP = 0.25;
