import { nearestRailStart } from "../../../foundations/model/geometry/railSlots";
import type { PlanDocument, Scene, SceneComponent } from "../../../foundations/model/scene";
import {
  depthsForRu,
  type RackSeries,
  rackPartFor,
  rackSeriesOf,
} from "../../../library/model/parts/rackCatalogue";
import { setRackUnits } from "./rackItems";
import { mountedItems } from "./rackOccupancy";
import { placeRackItem } from "./rackPlacement";
import { itemRailSlot, itemRailSpan, rackUnitsOf } from "./rackPositions";
import { resolvePushes } from "./rackPushes";

interface RackModelSize {
  ru: number;
  /** Missing: that of the rack, where it is made in that height, else the usual one */
  depth?: number;
}

/** Another model of the same series */
export function resizeRack(scene: Scene, rack: SceneComponent, size: RackModelSize): void {
  const plan = scene.planDocuments?.find(({ components }) => components.includes(rack));
  takeRackModel(plan ?? scene, rack, size);
}

/**
 * The rack keeps its floor and its wall, its items their slots. A height that the series lacks
 * leaves all as it is.
 */
export function takeRackModel(
  drawing: Pick<Scene, "components"> | PlanDocument,
  rack: SceneComponent,
  size: RackModelSize,
): void {
  if (rack.kind !== "rack") return;
  const series = rackSeriesOf(rack);
  const depths = series ? depthsForRu(series, size.ru) : [];
  if (!series || depths.length === 0) return;
  const before = rack.size;
  const depth = size.depth ?? depths.find((made) => Math.abs(made - before.d) <= 0.001);
  applyRackSize(rack, { series, ru: size.ru, ...(depth !== undefined && { depth }) });
  if (rack.placement.type === "absolute") {
    const { x, y, z } = rack.placement.pos;
    // Only an elevation knows on which side of the rack its wall is, and only of one that faces it.
    const hasWallBehind = !("wallTags" in drawing) && !rack.sideways;
    const fromWall = hasWallBehind ? (rack.size.d - before.d) / 2 : 0;
    const pos = { x, y: y + fromWall, z: z + (rack.size.h - before.h) / 2 };
    rack.placement = { type: "absolute", pos };
  }
  settleItems(drawing, rack);
}

/** In their order, if there is room. Else the largest first: what is smaller finds a place more easily. */
function settleItems(drawing: Pick<Scene, "components">, rack: SceneComponent): void {
  const mounted = mountedItems(drawing, rack.id).sort((a, b) => b.ru - a.ru);
  const units = rackUnitsOf(rack);
  const items = resolvePushes(mounted, [], { units, pushDown: true }) ?? mounted;
  const starts = new Map(items.map(({ id, startRu }) => [id, startRu]));
  for (const { id, rackMount } of drawing.components) {
    const startRu = starts.get(id);
    if (rackMount && startRu) rackMount.startRu = startRu;
  }
  for (const { id } of items) placeRackItem(drawing, id);
}

/**
 * A panel of another height or width, with its bottom edge where it was. One that hangs loose, as
 * while its rack is being replaced, waits there for the next rack.
 */
export function resizeRackItem(
  elevation: Pick<Scene, "components">,
  item: SceneComponent,
  ru: number,
  railSpan = itemRailSpan(item),
): void {
  if (item.kind !== "rackItem") return;
  const oldHeight = item.size.h;
  setRackUnits(item, ru, railSpan);
  if (item.rackMount) {
    const railSlot = nearestRailStart(itemRailSlot(item), railSpan);
    item.rackMount = { ...item.rackMount, railSpan, railSlot };
  }
  if (item.placement.type === "absolute") {
    const { pos } = item.placement;
    const z = pos.z + (item.size.h - oldHeight) / 2;
    item.placement = { type: "absolute", pos: { ...pos, z } };
  }
  if (item.rackMount) placeRackItem(elevation, item.id);
}

/**
 * Turns a rack into another model of its series. It stays where its centre is, and keeps a name that
 * the user gave it.
 */
export function applyRackSize(
  rack: SceneComponent,
  { series, ru, depth }: { series: RackSeries; ru: number; depth?: number },
): void {
  const part = rackPartFor(series, ru, depth);
  if (!rack.label || rack.label === rack.model) rack.label = part.model;
  rack.partId = part.id;
  rack.model = part.model;
  rack.ruCount = part.ruCount;
  rack.rackSeries = series;
  rack.size = { ...part.size };
}
