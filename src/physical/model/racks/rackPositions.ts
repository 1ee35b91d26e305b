import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  clampRailSlot,
  nearestRailSlot,
  normalizeRailSpan,
  railSlotCenterX,
  railSlotMask,
} from "../../../foundations/model/geometry/railSlots";
import type { Id, RackMount, RackZone, SceneComponent } from "../../../foundations/model/scene";
import {
  isSectionalSeries,
  type RackSeries,
  rackSeriesOf,
  rackTotalRu,
  rackUnitCount,
  sectionalBaseRu,
  sectionalTopRu,
} from "../../../library/model/parts/rackCatalogue";
import type { SceneBox } from "../solver/boxGeometry";
import { type RuSlot, railFrontY, type Span } from "./rackGeometry";
import { rackItemRailSpan } from "./rackItems";

// ── Rack units ───────────────────────────────────────────────────────────────

export interface RackUnits {
  totalRu: number;
  /** Sectional racks only */
  centerRu?: number;
}

/** Sectional racks count their units anew in each zone, from the floor up. */
export const rackZones: readonly RackZone[] = ["base", "center", "top"];

export function rackUnitsOf(rack: SceneComponent): RackUnits {
  const isSectional = isSectionalSeries(rackSeriesOf(rack));
  return {
    totalRu: rackTotalRu(rack),
    ...(isSectional && { centerRu: rackUnitCount(rack) }),
  };
}

export function rackZoneRuCount(zone: RackZone | undefined, units: RackUnits): number {
  if (!zone) return units.totalRu;
  if (zone === "base") return sectionalBaseRu;
  return zone === "top" ? sectionalTopRu : (units.centerRu ?? units.totalRu);
}

/** The highest unit at which an item may begin. One that is too high for its zone begins at 1. */
export function zoneTopStart(itemRu: number, zoneRu: number): number {
  return Math.max(1, zoneRu - itemRu + 1);
}

/** The slots at which an item may begin so that it ends inside its zone. */
export function startSlotsFor(slots: readonly RuSlot[], itemRu: number): RuSlot[] {
  return slots.filter(({ ru, zone }) => {
    const zoneRu = slots.filter((slot) => slot.zone === zone).length;
    return ru + itemRu - 1 <= zoneRu;
  });
}

/** The slot whose bottom is nearest to a height, among those at which the item may begin. */
export function nearestRuSlot(y: number, slots: readonly RuSlot[], itemRu = 1): RuSlot | undefined {
  const distance = (slot: RuSlot) => Math.abs(slot.y - y);
  const starts = startSlotsFor(slots, itemRu);
  return starts.reduce(
    (nearest, slot) => (nearest && distance(nearest) <= distance(slot) ? nearest : slot),
    starts[0] ?? slots[0],
  );
}

export function rackSlotAt(
  slots: readonly RuSlot[],
  ru: number,
  zone?: RackZone,
): RuSlot | undefined {
  return slots.find((slot) => slot.ru === ru && slot.zone === zone) ?? slots[ru - 1];
}

// ── Room that an item takes ──────────────────────────────────────────────────

export interface RackRange {
  startRu: number;
  ru: number;
  railSlot: number;
  railSpan: number;
  srZone?: RackZone;
}

function ruRangesOverlap(a: RackRange, b: RackRange): boolean {
  return a.srZone === b.srZone && a.startRu < b.startRu + b.ru && b.startRu < a.startRu + a.ru;
}

/**
 * Two items are in each other's way when they share a rail slot, but also when they share a row
 * and differ in width: the shelves that carry narrow equipment hold one width each.
 */
export function rackRangesConflict(a: RackRange, b: RackRange): boolean {
  if (!ruRangesOverlap(a, b)) return false;
  if (a.railSpan !== b.railSpan) return true;
  return (railSlotMask(a.railSlot, a.railSpan) & railSlotMask(b.railSlot, b.railSpan)) !== 0;
}

export function itemRailSpan(item: SceneComponent): number {
  return item.rackMount ? normalizeRailSpan(item.rackMount.railSpan) : rackItemRailSpan(item);
}

export function itemRailSlot(item: SceneComponent): number {
  return clampRailSlot(item.rackMount?.railSlot, itemRailSpan(item));
}

/** The first rail slot of an item whose centre is being dragged to x. */
export function railSlotForDrag(opening: Span, x: number, railSpan: number): number {
  return nearestRailSlot(opening, x, railSpan);
}

// ── Writing a position ───────────────────────────────────────────────────────

export function makeRackMount(
  rackId: Id,
  { startRu, railSlot, railSpan, srZone }: Omit<RackRange, "ru">,
): RackMount {
  return { rackId, startRu, railSlot, railSpan, ...(srZone && { srZone }) };
}

/** A rack as seen by what is mounted in it */
export interface RackFrame {
  rackId: Id;
  box: SceneBox;
  series: RackSeries;
  /** The usable width between the rails */
  opening: Span;
}

/** Hangs an item into its rack, its front level with the rails. It then moves with the rack. */
export function setRackRelativePlacement(
  item: SceneComponent,
  { rackId, box, series, opening }: RackFrame,
  { bottom, height, railSlot, railSpan, srZone }: RackPlace,
): void {
  const x = railSlotCenterX(opening, railSlot, railSpan);
  item.placement = {
    type: "relative",
    ref: rackId,
    refAnchor: "center",
    selfAnchor: "center",
    offset: {
      x: x - box.center.x,
      y: railFrontY(box, series, srZone) - box.center.y - item.size.d / 2,
      z: bottom + height / 2 - box.center.z,
    },
  };
}

interface RackPlace {
  bottom: number;
  height: number;
  railSlot: number;
  railSpan: number;
  srZone?: RackZone;
}

export function elevationRectOfBox({ min, size }: SceneBox): Box {
  return { x: min.x, y: min.z, w: size.w, h: size.h };
}
