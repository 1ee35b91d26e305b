import type { Box } from "../../../foundations/model/geometry/boxes";
import { railSlotCount, railSlotStarts } from "../../../foundations/model/geometry/railSlots";
import type { Id, Scene, SceneComponent } from "../../../foundations/model/scene";
import { rackSeriesOf, rackUnitInches } from "../../../library/model/parts/rackCatalogue";
import type { SceneBox } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { nearestRack, sceneRacks } from "./projectRacks";
import { type RuSlot, rackOpening, rackRuSlots } from "./rackGeometry";
import { mountedItems } from "./rackOccupancy";
import {
  elevationRectOfBox,
  itemRailSlot,
  itemRailSpan,
  makeRackMount,
  nearestRuSlot,
  type RackFrame,
  type RackRange,
  type RackUnits,
  rackRangesConflict,
  rackSlotAt,
  rackUnitsOf,
  rackZoneRuCount,
  railSlotForDrag,
  setRackRelativePlacement,
  startSlotsFor,
} from "./rackPositions";
import { resolvePushes } from "./rackPushes";

type RackScene = Pick<Scene, "components">;

// ── Placing an item ──────────────────────────────────────────────────────────

/**
 * Puts a rack item into its rack, or into another one, at the nearest free place to where it is. In
 * a full rack it lies over another item rather than getting lost. False when there is no rack for it.
 */
export function placeRackItem(
  scene: RackScene,
  itemId: Id,
  { targetRackId }: { targetRackId?: Id } = {},
): boolean {
  const context = rackContext(scene, itemId, { targetRackId });
  if (!context) return false;
  mountItem(context.item, context, freeRange(scene, context));
  return true;
}

/**
 * Where an item may stay: at its own unit if that is free, else as near as possible to where it
 * is. In a sectional rack it leaves its zone only when that has no room for it.
 */
function freeRange(scene: RackScene, context: RackContext): RackRange {
  const { item, itemRu: ru, place, frame, slots, units } = context;
  const others = mountedItems(scene, frame.rackId).filter(({ id }) => id !== item.id);
  const { startRu: ownRu, srZone: ownZone } = item.rackMount ?? {};
  const staysInZone =
    units.centerRu !== undefined && ownZone && ru <= rackZoneRuCount(ownZone, units);
  const reachable = staysInZone ? slots.filter(({ zone }) => zone === ownZone) : slots;
  const wanted = nearestRuSlot(place.bottom, reachable, ru);
  const railSpan = itemRailSpan(item);
  const railSlots = [itemRailSlot(item), ...railSlotStarts(railSpan)];

  const detour = (slot: RuSlot) => {
    const isElsewhere = slot.zone !== wanted?.zone;
    if (!isElsewhere && slot.ru === ownRu) return -1;
    return Math.abs(slot.y - (wanted?.y ?? 0)) + (isElsewhere ? OTHER_ZONE : 0);
  };
  const starts = startSlotsFor(slots, ru).sort((a, b) => detour(a) - detour(b) || a.y - b.y);
  for (const slot of starts) {
    for (const railSlot of railSlots) {
      const candidate = range(slot, railSlot);
      if (!others.some((other) => rackRangesConflict(other, candidate))) return candidate;
    }
  }
  return range(wanted, itemRailSlot(item));

  function range(slot: RuSlot | undefined, railSlot: number): RackRange {
    const { ru: startRu = 1, zone } = slot ?? {};
    return { startRu, ru, railSlot, railSpan, ...(zone && { srZone: zone }) };
  }
}

/** Further than anything in the same zone */
const OTHER_ZONE = 1000;

// ── Dragging and dropping ────────────────────────────────────────────────────

/** A rack item as it stood when its drag began */
export interface RackItemStart {
  id: Id;
  /** Its box in the elevation */
  start: Box;
  originStartRu: number;
}

/** How far the pointer has come since then, in inches */
export interface RackItemMove {
  du: number;
  dv: number;
  /** How near to a slot an item jumps into it */
  snapDistance: number;
}

/** Moves a rack item to where the pointer has taken it. The others stay until it is dropped. */
export function dragRackItem(scene: RackScene, item: RackItemStart, move: RackItemMove): boolean {
  const context = rackContext(scene, item.id, { heldAt: placeAfter(item, move) });
  if (!context) return false;
  const { range, bottom } = heldRange(context, move.snapDistance);
  mountItem(context.item, context, range, bottom);
  return true;
}

/** Ends a drag that began at a unit: whatever stands in the way is pushed aside. */
export function dropRackItem(scene: RackScene, itemId: Id, originStartRu: number): boolean {
  const context = rackContext(scene, itemId);
  if (!context) return false;
  const { item, frame, units } = context;
  if (item.rackMount?.rackId !== frame.rackId) return placeRackItem(scene, itemId);

  const items = mountedItems(scene, frame.rackId);
  const byId = new Map(scene.components.map((component) => [component.id, component]));
  for (const pushed of resolvePushes(items, itemId, { units, originStartRu })) {
    const component = byId.get(pushed.id);
    if (component) mountItem(component, context, pushed);
  }
  return true;
}

export interface RackDropPreview {
  left: number;
  right: number;
  bottom: number;
  top: number;
  startRu: number;
  willPushOthers: boolean;
}

/** Where a dragged item would land if it were dropped now. */
export function rackDropPreview(
  scene: RackScene,
  item: RackItemStart,
  move: RackItemMove,
): RackDropPreview | null {
  const { id: itemId, originStartRu } = item;
  const context = rackContext(scene, itemId, { heldAt: placeAfter(item, move) });
  if (!context) return null;
  const { frame, units } = context;
  const { range } = heldRange(context, move.snapDistance);
  const others = mountedItems(scene, frame.rackId).filter(({ id }) => id !== itemId);
  const dropped = [...others, { id: itemId, ...range }];
  const after = resolvePushes(dropped, itemId, { units, originStartRu });
  const landed = after.find(({ id }) => id === itemId) ?? range;
  const startOf = new Map(after.map(({ id, startRu }) => [id, startRu]));

  const { left, right } = frame.opening;
  const slotWidth = (right - left) / railSlotCount;
  const bottom = slotBottom(context, landed);
  return {
    left: left + landed.railSlot * slotWidth,
    right: left + (landed.railSlot + landed.railSpan) * slotWidth,
    bottom,
    top: bottom + landed.ru * rackUnitInches,
    startRu: landed.startRu,
    willPushOthers: others.some(({ id, startRu }) => startOf.get(id) !== startRu),
  };
}

function placeAfter({ start }: RackItemStart, { du, dv }: RackItemMove): ItemPlace {
  return { centerX: start.x + start.w / 2 + du, bottom: start.y + dv };
}

/** The room of an item in hand. Near a slot it jumps into it, anywhere else it hangs free. */
function heldRange(
  { item, itemRu: ru, place, slots, frame }: RackContext,
  snapDistance: number,
): { range: RackRange; bottom: number } {
  const railSpan = itemRailSpan(item);
  const railSlot = railSlotForDrag(frame.opening, place.centerX, railSpan);
  const nearest = nearestRuSlot(place.bottom, slots, ru);
  if (!nearest) return { range: { startRu: 1, ru, railSlot, railSpan }, bottom: place.bottom };

  const { ru: startRu, zone, y } = nearest;
  const range = { startRu, ru, railSlot, railSpan, ...(zone && { srZone: zone }) };
  const isNear = Math.abs(y - place.bottom) <= snapDistance;
  return { range, bottom: isNear ? y : place.bottom };
}

// ── An item and its rack ─────────────────────────────────────────────────────

/** Where an item is in the elevation */
interface ItemPlace {
  centerX: number;
  bottom: number;
}

interface RackContext {
  item: SceneComponent;
  itemRu: number;
  place: ItemPlace;
  frame: RackFrame;
  slots: RuSlot[];
  units: RackUnits;
}

/** Everything about an item and the rack that it belongs to, or would go into. */
function rackContext(
  scene: RackScene,
  itemId: Id,
  { targetRackId, heldAt }: { targetRackId?: Id; heldAt?: ItemPlace } = {},
): RackContext | null {
  const item = scene.components.find(({ id }) => id === itemId);
  const racks = sceneRacks(scene);
  if (item?.kind !== "rackItem" || racks.length === 0) return null;

  const { boxes } = resolvePlacements(scene);
  const itemBox = boxes.get(itemId);
  if (!itemBox) return null;
  const place = heldAt ?? { centerX: itemBox.center.x, bottom: itemBox.min.z };
  const rack =
    racks.find(({ id }) => id === targetRackId) ??
    (heldAt && rackUnder(heldAt, racks, boxes)) ??
    racks.find(({ id }) => id === item.rackMount?.rackId) ??
    nearestRack(place.centerX, racks, boxes);
  const series = rack && rackSeriesOf(rack);
  const box = rack && boxes.get(rack.id);
  if (!series || !box) return null;

  const front = elevationRectOfBox(box);
  const units = rackUnitsOf(rack);
  return {
    item,
    itemRu: Math.max(1, item.ruCount ?? 1),
    place,
    frame: { rackId: rack.id, box, series, opening: rackOpening(front, series) },
    slots: rackRuSlots(front, { series, ...units }),
    units,
  };
}

/** A dragged item leaves its rack only for another one, not for the room beside it. */
function rackUnder(
  { centerX: x, bottom }: ItemPlace,
  racks: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
): SceneComponent | undefined {
  const z = bottom + rackUnitInches / 2;
  return racks.find(({ id }) => {
    const box = boxes.get(id);
    return box && x >= box.min.x && x <= box.max.x && z >= box.min.z && z <= box.max.z;
  });
}

function mountItem(
  item: SceneComponent,
  context: RackContext,
  range: RackRange,
  bottom = slotBottom(context, range),
): void {
  const { frame } = context;
  setRackRelativePlacement(item, frame, { ...range, bottom, height: range.ru * rackUnitInches });
  item.rackMount = makeRackMount(frame.rackId, range);
}

function slotBottom({ slots, frame }: RackContext, { startRu, srZone }: RackRange): number {
  return rackSlotAt(slots, startRu, srZone)?.y ?? frame.box.min.z;
}
