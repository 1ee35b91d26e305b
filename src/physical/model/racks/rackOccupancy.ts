import type { Box } from "../../../foundations/model/geometry/boxes";
import {
  normalizeRailSpan,
  railSlotMask,
  railSlotStarts,
} from "../../../foundations/model/geometry/railSlots";
import type {
  Id,
  RackMount,
  RackZone,
  Scene,
  SceneComponent,
} from "../../../foundations/model/scene";
import {
  isSectionalSeries,
  type RackSeries,
  rackSeriesOf,
  rackUnitInches,
} from "../../../library/model/parts/rackCatalogue";
import { rackSeriesData } from "../../../library/model/parts/rackModels";
import { componentDisplayLabel } from "../components/componentLabel";
import { type RuSlot, rackRuSlots } from "./rackGeometry";
import { fitLabelLines } from "./rackItems";
import {
  itemRailSlot,
  itemRailSpan,
  type RackRange,
  rackRangesConflict,
  rackUnitsOf,
  rackZoneRuCount,
  rackZones,
  zoneTopStart,
} from "./rackPositions";

type RackScene = Pick<Scene, "components">;

/** An item that stands in a rack */
export interface MountedItem extends RackRange {
  id: Id;
}

/** Where in a rack something begins */
export type RackPosition = Pick<RackMount, "startRu" | "railSlot" | "srZone">;

/** What looks for a place: its size, and the rack item that already stands for it. */
export interface RackCandidate {
  ru: number;
  /** Full width when it is missing */
  railSpan?: number;
  itemId?: Id;
}

export function mountedItems(scene: RackScene, rackId: Id): MountedItem[] {
  return scene.components.flatMap((item) => {
    const mount = item.kind === "rackItem" ? item.rackMount : undefined;
    if (mount?.rackId !== rackId) return [];
    return {
      id: item.id,
      startRu: mount.startRu,
      ru: Math.max(1, item.ruCount ?? 1),
      railSlot: itemRailSlot(item),
      railSpan: itemRailSpan(item),
      ...(mount.srZone && { srZone: mount.srZone }),
    };
  });
}

export function canPlaceInRack(
  scene: RackScene,
  rack: SceneComponent,
  { startRu, railSlot, srZone, ...candidate }: RackCandidate & RackPosition,
): boolean {
  if (!rackSeriesOf(rack)) return false;
  const { ru, itemId } = candidate;
  const railSpan = normalizeRailSpan(candidate.railSpan);
  if (!railSlotStarts(railSpan).includes(railSlot)) return false;
  const topStart = zoneTopStart(ru, rackZoneRuCount(srZone, rackUnitsOf(rack)));
  if (startRu < 1 || startRu > topStart) return false;
  const range = { startRu, ru, railSlot, railSpan, ...(srZone && { srZone }) };
  return !mountedItems(scene, rack.id).some(
    (item) => item.id !== itemId && rackRangesConflict(item, range),
  );
}

/** The lowest free place, and on its row the leftmost. Sectional racks fill from the base up. */
export function firstFreeRackPlacement(
  scene: RackScene,
  rack: SceneComponent,
  candidate: RackCandidate,
): RackPosition | null {
  const series = rackSeriesOf(rack);
  if (!series) return null;
  const zones = isSectionalSeries(series) ? rackZones : [undefined];
  for (const srZone of zones) {
    const topStart = zoneTopStart(candidate.ru, rackZoneRuCount(srZone, rackUnitsOf(rack)));
    for (let startRu = 1; startRu <= topStart; startRu++) {
      for (const railSlot of railSlotStarts(normalizeRailSpan(candidate.railSpan))) {
        const position = { startRu, railSlot, ...(srZone && { srZone }) };
        if (canPlaceInRack(scene, rack, { ...candidate, ...position })) return position;
      }
    }
  }
  return null;
}

// ── Rows, as the picker of a slot shows them ─────────────────────────────────

/** The units of one rack, or of one of its zones, without what stands for the item to be placed. */
interface RackRows {
  rackId: Id;
  srZone?: RackZone;
  itemId?: Id;
}

/** Occupied rail slots by rack unit, one bit each */
export function railMasksByRu(scene: RackScene, rows: RackRows): Map<number, number> {
  const masks = new Map<number, number>();
  for (const { startRu, ru, railSlot, railSpan } of itemsOfRows(scene, rows)) {
    for (let unit = startRu; unit < startRu + ru; unit++) {
      masks.set(unit, (masks.get(unit) ?? 0) | railSlotMask(railSlot, railSpan));
    }
  }
  return masks;
}

/** The one width that a row takes, once something stands in it. */
export function railSpanAt(scene: RackScene, rows: RackRows, ru: number): number | undefined {
  return itemsOfRows(scene, rows).find((item) => item.startRu <= ru && ru < item.startRu + item.ru)
    ?.railSpan;
}

function itemsOfRows(scene: RackScene, { rackId, srZone, itemId }: RackRows): MountedItem[] {
  return mountedItems(scene, rackId).filter((item) => item.srZone === srZone && item.id !== itemId);
}

interface RackLayoutSummary {
  rackId: Id;
  series: RackSeries;
  bbox: Box;
  slots: RuSlot[];
  items: (MountedItem & { label: string })[];
}

/** A rack's front with what stands in it, drawn from (0, 0); null for racks of unknown make. */
export function rackLayoutSummary(
  scene: RackScene,
  rack: SceneComponent,
): RackLayoutSummary | null {
  const series = rackSeriesOf(rack);
  if (!series) return null;
  const units = rackUnitsOf(rack);
  const unitsHeight = units.totalRu * rackUnitInches;
  const h = isSectionalSeries(series) ? Math.max(rack.size.h, unitsHeight) : unitsHeight;
  const bbox = { x: 0, y: 0, w: rackSeriesData[series].width, h };
  const byId = new Map(scene.components.map((component) => [component.id, component]));
  return {
    rackId: rack.id,
    series,
    bbox,
    slots: rackRuSlots(bbox, { series, ...units }),
    items: mountedItems(scene, rack.id).map((item) => ({
      ...item,
      label: panelName(byId.get(item.id), item.ru),
    })),
  };
}

/** What its front says, else what it is */
function panelName(item: SceneComponent | undefined, ru: number): string {
  if (!item) return "Item";
  const line = fitLabelLines(item.labelLines, ru).find((text) => text.trim());
  return line?.trim() || componentDisplayLabel(item) || item.model || "Item";
}
