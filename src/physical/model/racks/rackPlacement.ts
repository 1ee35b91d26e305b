import type { Box } from "../../../foundations/model/geometry/boxResize";
import { railSlotCount, railSlotStarts } from "../../../foundations/model/geometry/railSlots";
import type { Id, RackZone, Scene, SceneComponent } from "../../../foundations/model/scene";
import type { SceneBox } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { rackSeriesOf, rackUnitInches } from "./rackCatalogue";
import { type RuSlot, rackOpening, rackRuSlots } from "./rackGeometry";
import { type MountedItem, mountedItems } from "./rackOccupancy";
import {
  clampStartRu,
  elevationRectOfBox,
  itemRailSlot,
  itemRailSpan,
  makeRackMount,
  nearestRack,
  nearestRuSlot,
  type RackFrame,
  type RackRange,
  type RackUnits,
  rackRangesConflict,
  rackSlotAt,
  rackUnitsOf,
  rackZoneRuCount,
  railSlotForDrag,
  sceneRacks,
  setRackRelativePlacement,
  zoneTopStart,
} from "./rackPositions";

type RackScene = Pick<Scene, "components">;

/** A drag of a rack item in an elevation, measured from where it began. */
export interface RackDrag {
  /** Bottom and middle of the item when the drag began */
  startBottom: number;
  startCenterX: number;
  originStartRu: number;
  accDu: number;
  accDv: number;
  /** How near to a slot the item jumps into it */
  snapThr: number;
}

/** How a rack item comes to its place. */
export interface RackPlacing {
  /** Another rack than the item's own */
  targetRackId?: Id;
  /** Follows the pointer; the others stay where they are until the drop. */
  drag?: RackDrag;
  /** Ends a drag that began at this unit: whatever stands in the way is pushed aside. */
  drop?: { originStartRu: number };
}

interface RackContext {
  item: SceneComponent;
  itemRu: number;
  itemBox: Box;
  frame: RackFrame;
  slots: RuSlot[];
  units: RackUnits;
}

/** Everything about an item and the rack that it belongs to, or would go into. */
function rackContext(
  scene: RackScene,
  itemId: Id,
  { targetRackId, drag }: RackPlacing = {},
): RackContext | null {
  const item = scene.components.find(({ id }) => id === itemId);
  const racks = sceneRacks(scene);
  if (item?.kind !== "rackItem" || racks.length === 0) return null;

  const { boxes } = resolvePlacements(scene);
  const itemBox = boxes.get(itemId);
  if (!itemBox) return null;
  const rack =
    racks.find(({ id }) => id === targetRackId) ??
    (drag && rackUnderDrag(racks, boxes, drag)) ??
    racks.find(({ id }) => id === item.rackMount?.rackId) ??
    nearestRack(drag ? drag.startCenterX + drag.accDu : itemBox.center.x, racks, boxes);
  const series = rack && rackSeriesOf(rack);
  const box = rack && boxes.get(rack.id);
  if (!series || !box) return null;

  const front = elevationRectOfBox(box);
  const units = rackUnitsOf(rack);
  return {
    item,
    itemRu: Math.max(1, item.ruCount ?? 1),
    itemBox: elevationRectOfBox(itemBox),
    frame: { rackId: rack.id, box, series, opening: rackOpening(front, series) },
    slots: rackRuSlots(front, { series, ...units }),
    units,
  };
}

/** A dragged item leaves its rack only for another one, not for the room beside it. */
function rackUnderDrag(
  racks: readonly SceneComponent[],
  boxes: ReadonlyMap<Id, SceneBox>,
  { startBottom, startCenterX, accDu, accDv }: RackDrag,
): SceneComponent | undefined {
  const x = startCenterX + accDu;
  const z = startBottom + accDv + rackUnitInches / 2;
  return racks.find(({ id }) => {
    const box = boxes.get(id);
    return box && x >= box.min.x && x <= box.max.x && z >= box.min.z && z <= box.max.z;
  });
}

// ── Placing an item ──────────────────────────────────────────────────────────

/**
 * Puts a rack item into its rack, at the nearest free place to where it is. In a full rack it lies
 * over another item rather than getting lost. False when there is no rack for it.
 */
export function placeRackItem(scene: RackScene, itemId: Id, placing: RackPlacing = {}): boolean {
  const context = rackContext(scene, itemId, placing);
  if (!context) return false;
  const { item, frame } = context;
  const isMountedHere = item.rackMount?.rackId === frame.rackId;
  if (placing.drag) {
    const { range, bottom } = draggedRange(context, placing.drag);
    mountItem(item, context, range, bottom);
  } else if (placing.drop && isMountedHere) {
    dropItem(scene, context, placing.drop.originStartRu);
  } else {
    mountItem(item, context, freeRange(scene, context));
  }
  return true;
}

function mountItem(
  item: SceneComponent,
  { frame, slots }: RackContext,
  range: RackRange,
  bottom = rackSlotAt(slots, range.startRu, range.srZone)?.y ?? frame.box.min.z,
): void {
  setRackRelativePlacement(item, frame, { ...range, bottom, height: range.ru * rackUnitInches });
  item.rackMount = makeRackMount(frame.rackId, range);
}

/**
 * Where an item may stay: at its own unit if that is free, else as near as possible to where it
 * is. In a sectional rack it stays in its zone, as long as it fits there.
 */
function freeRange(scene: RackScene, context: RackContext): RackRange {
  const { item, itemRu: ru, itemBox, frame, slots, units } = context;
  const others = mountedItems(scene, frame.rackId).filter(({ id }) => id !== item.id);
  const ownZone = item.rackMount?.srZone;
  const staysInZone =
    units.centerRu !== undefined && ownZone && ru <= rackZoneRuCount(ownZone, units);
  const reachable = staysInZone ? slots.filter(({ zone }) => zone === ownZone) : slots;
  const nearest = nearestRuSlot(itemBox.y, reachable, ru);
  const wantedRu = nearest?.ru ?? 1;
  const railSpan = itemRailSpan(item);
  const wanted = range(wantedRu, itemRailSlot(item));

  const starts = startsFrom(wantedRu, zoneTopStart(ru, rackZoneRuCount(nearest?.zone, units)));
  const ownRu = item.rackMount?.startRu;
  if (ownRu !== undefined && starts.includes(ownRu)) starts.unshift(ownRu);
  for (const startRu of starts) {
    for (const railSlot of [wanted.railSlot, ...railSlotStarts(railSpan)]) {
      const candidate = range(startRu, railSlot);
      if (!others.some((other) => rackRangesConflict(other, candidate))) return candidate;
    }
  }
  return wanted;

  function range(startRu: number, railSlot: number): RackRange {
    return { startRu, ru, railSlot, railSpan, ...(nearest?.zone && { srZone: nearest.zone }) };
  }
}

/** All units at which an item may begin, the nearest first and of two the lower one. */
function startsFrom(wantedRu: number, topStart: number): number[] {
  const starts = Array.from({ length: topStart }, (_, i) => i + 1);
  return starts.sort((a, b) => Math.abs(a - wantedRu) - Math.abs(b - wantedRu) || a - b);
}

// ── Dragging ─────────────────────────────────────────────────────────────────

/** Moves a rack item to where the pointer has taken it. `start` is its box when the drag began. */
export function dragRackItem(
  scene: RackScene,
  { id, start, originStartRu }: { id: Id; start: Box; originStartRu: number },
  { du, dv, snapDistance }: { du: number; dv: number; snapDistance: number },
): boolean {
  const drag: RackDrag = {
    startBottom: start.y,
    startCenterX: start.x + start.w / 2,
    originStartRu,
    accDu: du,
    accDv: dv,
    snapThr: snapDistance,
  };
  return placeRackItem(scene, id, { drag });
}

interface SnappedSlot {
  startRu: number;
  srZone?: RackZone;
  bottom: number;
}

/** Near a slot the item jumps into it; anywhere else it follows the pointer. */
function snapToRuSlot(
  slots: readonly RuSlot[],
  itemRu: number,
  { startBottom, accDv, snapThr }: Pick<RackDrag, "startBottom" | "accDv" | "snapThr">,
): SnappedSlot {
  const bottom = startBottom + accDv;
  const nearest = nearestRuSlot(bottom, slots, itemRu);
  if (!nearest) return { startRu: 1, bottom };
  const { ru: startRu, zone, y } = nearest;
  const isNear = Math.abs(y - bottom) <= snapThr;
  return { startRu, ...(zone && { srZone: zone }), bottom: isNear ? y : bottom };
}

function draggedRange(
  { item, itemRu: ru, slots, frame }: RackContext,
  drag: RackDrag,
): { range: RackRange; bottom: number } {
  const { bottom, ...position } = snapToRuSlot(slots, ru, drag);
  const railSpan = itemRailSpan(item);
  const railSlot = railSlotForDrag(frame.opening, drag.startCenterX + drag.accDu, railSpan);
  return { range: { ...position, ru, railSlot, railSpan }, bottom };
}

// ── Pushing others aside ─────────────────────────────────────────────────────

function dropItem(scene: RackScene, context: RackContext, originStartRu: number): void {
  const { item, frame, units } = context;
  const items = mountedItems(scene, frame.rackId);
  const byId = new Map(scene.components.map((component) => [component.id, component]));
  for (const pushed of resolvePushes(items, item.id, { units, originStartRu })) {
    const component = byId.get(pushed.id);
    if (component) mountItem(component, context, pushed);
  }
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
  itemId: Id,
  drag: RackDrag,
): RackDropPreview | null {
  const context = rackContext(scene, itemId, { drag });
  if (!context) return null;
  const { frame, slots, units } = context;
  const { range } = draggedRange(context, drag);
  const others = mountedItems(scene, frame.rackId).filter(({ id }) => id !== itemId);
  const after = resolvePushes([...others, { id: itemId, ...range }], itemId, {
    units,
    originStartRu: drag.originStartRu,
  });
  const landed = after.find(({ id }) => id === itemId) ?? range;
  const { left, right } = frame.opening;
  const slotWidth = (right - left) / railSlotCount;
  const bottom = rackSlotAt(slots, landed.startRu, landed.srZone)?.y ?? frame.box.min.z;
  const startOf = new Map(after.map(({ id, startRu }) => [id, startRu]));
  return {
    left: left + landed.railSlot * slotWidth,
    right: left + (landed.railSlot + landed.railSpan) * slotWidth,
    bottom,
    top: bottom + landed.ru * rackUnitInches,
    startRu: landed.startRu,
    willPushOthers: others.some(({ id, startRu }) => startOf.get(id) !== startRu),
  };
}

interface PushRules {
  units: RackUnits;
  /** Where the moved item came from: the others move into the room that it left. */
  originStartRu: number;
}

/** Positions after one item was dropped where it now is. It keeps its place, others make room. */
function resolvePushes(
  items: readonly MountedItem[],
  movedId: Id,
  { units, originStartRu }: PushRules,
): MountedItem[] {
  const moved = items.find(({ id }) => id === movedId);
  if (!moved) return [...items];
  const pushDown = originStartRu < moved.startRu;
  const pushed = pushItems(items, movedId, { units, pushDown });
  if (!hasConflicts(pushed)) return pushed;
  // The way to the room that was left may lead past the end of the rack.
  const otherWay = pushItems(items, movedId, { units, pushDown: !pushDown });
  return hasConflicts(otherWay) ? pushed : otherWay;
}

function hasConflicts(items: readonly MountedItem[]): boolean {
  return items.some((item, i) => items.slice(i + 1).some((next) => rackRangesConflict(item, next)));
}

function pushItems(
  items: readonly MountedItem[],
  movedId: Id,
  { units, pushDown }: { units: RackUnits; pushDown: boolean },
): MountedItem[] {
  const sorted = items.map((item) => ({ ...item }));
  const moved = sorted.find(({ id }) => id === movedId);
  if (!moved) return sorted;
  const clamped = ({ ru, srZone }: MountedItem, startRu: number) =>
    clampStartRu(startRu, ru, rackZoneRuCount(srZone, units));
  const isInTheWay = (item: MountedItem) => item !== moved && rackRangesConflict(item, moved);
  let changed = false;

  /** Items narrower than the rack first look for room beside the others. */
  function slideAside(item: MountedItem): boolean {
    const free = railSlotStarts(item.railSpan).find(
      (railSlot) =>
        !sorted.some((other) => other !== item && rackRangesConflict(other, { ...item, railSlot })),
    );
    if (free === undefined) return false;
    item.railSlot = free;
    changed = true;
    return true;
  }

  function pushAway(item: MountedItem, from: MountedItem): void {
    const startRu = clamped(item, pushDown ? from.startRu - item.ru : from.startRu + from.ru);
    if (startRu === item.startRu) return;
    item.startRu = startRu;
    changed = true;
  }

  moved.startRu = clamped(moved, moved.startRu);
  const mostRounds = sorted.length * units.totalRu + 8;
  for (let round = 0; round < mostRounds; round++) {
    changed = false;
    sorted.sort((a, b) => a.startRu - b.startRu);
    for (const item of sorted) {
      if (isInTheWay(item) && !slideAside(moved)) pushAway(item, moved);
    }
    const others = sorted.filter((item) => item !== moved);
    others.forEach((lower, i) => {
      for (const upper of others.slice(i + 1)) {
        if (!rackRangesConflict(lower, upper)) continue;
        if (pushDown) pushAway(lower, upper);
        else pushAway(upper, lower);
      }
    });
    if (!changed) break;
  }
  return sorted;
}
