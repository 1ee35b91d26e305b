import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  clampRailSlot,
  railSlotCount,
  railSlotStarts,
} from "../../../foundations/model/geometry/railSlots";
import type { Id, RackMount, Scene, SceneComponent } from "../../../foundations/model/scene";
import { rackSeriesOf, rackUnitInches } from "../../../library/model/parts/rackCatalogue";
import type { SceneBox } from "../solver/boxGeometry";
import { resolvePlacements } from "../solver/placements";
import { nearestRack, rackLabel, sceneRacks } from "./projectRacks";
import { type RuSlot, rackOpening, rackRuSlots } from "./rackGeometry";
import { type MountedItem, mountedItems } from "./rackOccupancy";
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
  const wantedSlot = item.rackMount
    ? itemRailSlot(item)
    : railSlotForDrag(frame.opening, place.centerX, railSpan);
  const railSlots = [wantedSlot, ...railSlotStarts(railSpan)];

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
  return range(wanted, wantedSlot);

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
  mount?: RackMount;
}

/** How far the pointer has come since then, in inches */
export interface RackItemMove {
  du: number;
  dv: number;
  /** How near to a slot an item jumps into it */
  snapDistance: number;
  /** A key moves it: only the pointer takes it over to another rack. */
  staysInRack?: boolean;
}

/**
 * Moves rack items to where the pointer has taken them. What comes from one rack stays together as
 * it was. The others stay until it is dropped.
 */
export function dragRackItems(
  scene: RackScene,
  items: readonly RackItemStart[],
  move: RackItemMove,
): void {
  for (const { item, context, range, bottom } of heldItems(scene, items, move)) {
    mountItem(item, context, range, bottom);
  }
}

/**
 * Ends the drag of rack items: whatever stands in the way makes room. Where it can't, nothing
 * changes, and the sentence that says so comes back.
 */
export function dropRackItems(scene: RackScene, items: readonly RackItemStart[]): string | null {
  const byId = new Map(scene.components.map((component) => [component.id, component]));
  const landings: { context: RackContext; landed: MountedItem[] }[] = [];
  for (const rack of sceneRacks(scene)) {
    const dropped = items.filter(({ id }) => byId.get(id)?.rackMount?.rackId === rack.id);
    const context = dropped[0] && rackContext(scene, dropped[0].id);
    if (!context) continue;
    const landed = landingOf(context, mountedItems(scene, rack.id), dropped);
    if (!landed) return `The other equipment in ${rackLabel(rack)} can't make room there.`;
    landings.push({ context, landed });
  }
  for (const { context, landed } of landings) {
    for (const range of landed) {
      const component = byId.get(range.id);
      if (component) mountItem(component, context, range);
    }
  }
  return null;
}

export interface RackDropPreview {
  left: number;
  right: number;
  bottom: number;
  top: number;
  startRu: number;
  willPushOthers: boolean;
}

/** Where one of the dragged items would land if they were dropped now; null when they can't be. */
export function rackDropPreview(
  scene: RackScene,
  itemId: Id,
  { items, move }: { items: readonly RackItemStart[]; move: RackItemMove },
): RackDropPreview | null {
  const held = heldItems(scene, items, move);
  const context = held.find(({ item }) => item.id === itemId)?.context;
  if (!context) return null;
  const { frame } = context;
  const dropped = held.filter((other) => other.context.frame.rackId === frame.rackId);
  const droppedIds = dropped.map(({ item }) => item.id);
  const others = mountedItems(scene, frame.rackId).filter(({ id }) => !droppedIds.includes(id));
  const ranges = dropped.map(({ item, range }) => ({ id: item.id, ...range }));
  const after = landingOf(
    context,
    [...others, ...ranges],
    items.filter(({ id }) => droppedIds.includes(id)),
  );
  const landed = after?.find(({ id }) => id === itemId);
  if (!after || !landed) return null;
  const startOf = new Map(after.map(({ id, startRu }) => [id, startRu]));

  const bottom = slotBottom(context, landed);
  return {
    ...slotSides(scene, frame, landed),
    bottom,
    top: bottom + landed.ru * rackUnitInches,
    startRu: landed.startRu,
    willPushOthers: others.some(({ id, startRu }) => startOf.get(id) !== startRu),
  };
}

/** From the side, one sees how deep a rack is, and nothing of what hangs beside each other. */
function slotSides(
  { components }: RackScene,
  { rackId, box, opening: { left, right } }: RackFrame,
  { railSlot, railSpan }: RackRange,
): Pick<RackDropPreview, "left" | "right"> {
  if (components.some(({ id, sideways }) => id === rackId && sideways)) {
    return { left: box.center.x - box.size.d / 2, right: box.center.x + box.size.d / 2 };
  }
  const slotWidth = (right - left) / railSlotCount;
  return { left: left + railSlot * slotWidth, right: left + (railSlot + railSpan) * slotWidth };
}

/** Where the items of a rack stand once those that were dragged there are dropped. */
function landingOf(
  { frame, units }: RackContext,
  items: readonly MountedItem[],
  dropped: readonly RackItemStart[],
): MountedItem[] | null {
  const pushDown = dropped.some(({ id, mount }) => {
    const now = items.find((item) => item.id === id);
    return now && mount?.rackId === frame.rackId && mount.startRu < now.startRu;
  });
  const droppedIds = dropped.map(({ id }) => id);
  return resolvePushes(items, droppedIds, { units, pushDown });
}

interface HeldItem {
  item: SceneComponent;
  context: RackContext;
  range: RackRange;
  bottom: number;
}

function heldItems(
  scene: RackScene,
  items: readonly RackItemStart[],
  move: RackItemMove,
): HeldItem[] {
  const blockOf = ({ id, mount }: RackItemStart) =>
    mount ? `${mount.rackId} ${mount.srZone}` : id;
  return [...new Set(items.map(blockOf))].flatMap((block) =>
    heldBlock(
      scene,
      items.filter((item) => blockOf(item) === block),
      move,
    ),
  );
}

/**
 * The room of items in hand that keep their distances. Near a slot they jump into it, anywhere else
 * they hang free.
 */
function heldBlock(
  scene: RackScene,
  block: readonly RackItemStart[],
  { du, dv, snapDistance, staysInRack }: RackItemMove,
): HeldItem[] {
  const [lowest] = [...block].sort((a, b) => a.start.y - b.start.y);
  if (!lowest) return [];
  const { x, y, w } = lowest.start;
  const place = { centerX: x + w / 2 + du, bottom: y + dv };
  const targetRackId = staysInRack ? lowest.mount?.rackId : undefined;
  const context = rackContext(scene, lowest.id, { heldAt: place, targetRackId });
  if (!context) return [];

  const members = block.flatMap(({ id, mount }) => {
    const item = scene.components.find((component) => component.id === id);
    if (!item) return [];
    const railSpan = itemRailSpan(item);
    return {
      item,
      railSpan,
      ru: Math.max(1, item.ruCount ?? 1),
      row: (mount?.startRu ?? 1) - (lowest.mount?.startRu ?? 1),
      railSlot: clampRailSlot(mount?.railSlot, railSpan),
    };
  });
  const { slots, frame, item: lowestItem } = context;
  const nearest = nearestRuSlot(
    place.bottom,
    slots,
    Math.max(...members.map(({ row, ru }) => row + ru)),
  );
  const { ru: firstRu = 1, zone, y: slotY = place.bottom } = nearest ?? {};
  const bottom = Math.abs(slotY - place.bottom) <= snapDistance ? slotY : place.bottom;

  const lowestSpan = itemRailSpan(lowestItem);
  const aside =
    railSlotForDrag(frame.opening, place.centerX, lowestSpan) -
    clampRailSlot(lowest.mount?.railSlot, lowestSpan);
  const canGoAside = members.every(({ railSpan, railSlot }) =>
    railSlotStarts(railSpan).includes(railSlot + aside),
  );
  return members.map(({ item, ru, row, railSpan, railSlot }) => ({
    ...{ item, context, bottom: bottom + row * rackUnitInches },
    range: {
      ...{ startRu: firstRu + row, ru, railSpan },
      railSlot: canGoAside ? railSlot + aside : railSlot,
      ...(zone && { srZone: zone }),
    },
  }));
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
