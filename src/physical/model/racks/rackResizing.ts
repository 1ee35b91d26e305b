import { nearestRailStart } from "../../../foundations/model/geometry/railSlots";
import type { PlanDocument, Scene, SceneComponent } from "../../../foundations/model/scene";
import { blankRackParts } from "../../../library/model/parts/elevationPartTable";
import {
  depthsForRu,
  type RackSeries,
  rackPartFor,
  rackSeriesOf,
} from "../../../library/model/parts/rackCatalogue";
import { leaveAttached, shiftComponent } from "../components/moveComponents";
import {
  componentsInUse,
  type DrawingLists,
  takeOutComponents,
} from "../components/takeOutComponents";
import { setRackUnits, writtenPanelText } from "./rackItems";
import { mountedItems } from "./rackOccupancy";
import { placeRackItem } from "./rackPlacement";
import { itemRailSlot, itemRailSpan, type RackRange, rackRangesConflict } from "./rackPositions";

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
 * The rack keeps its floor and its wall. What hangs on it stays where it was, its items at their units. A
 * height that the series lacks leaves all as it is.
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
    // Only an elevation knows on which side of the rack its wall is, and only of one that faces it.
    const hasWallBehind = !("wallTags" in drawing) && !rack.sideways;
    const fromWall = hasWallBehind ? (rack.size.d - before.d) / 2 : 0;
    const growth = { x: 0, y: fromWall, z: (rack.size.h - before.h) / 2 };
    shiftComponent(rack, growth);
    leaveAttached(drawing.components, rack, growth);
  }
  // From the top down: what no longer has a place there keeps its order.
  const items = mountedItems(drawing, rack.id).sort((a, b) => b.startRu - a.startRu);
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
 * A panel that has become another model is as large as that where its rack has room, which blank panels make if
 * there is no other. Else it stays as it was.
 */
export function refitRackItem(
  elevation: DrawingLists,
  item: SceneComponent,
  { ru, railSpan }: Pick<RackRange, "ru" | "railSpan">,
): void {
  const former = { ...item };
  const blanks = blankPanels(elevation);
  const others = elevation.components.filter((component) => !blanks.includes(component));
  const hasRoom = [elevation.components, others].some((components) => {
    Object.assign(item, former);
    resizeRackItem({ components }, item, ru, railSpan);
    return !isInTheWay(item, components);
  });
  if (!hasRoom) {
    Object.assign(item, former);
    placeRackItem(elevation, item.id);
    return;
  }
  for (const blank of blanks) {
    if (isInTheWay(blank, [blank, item])) makeWay(elevation, blank);
  }
}

/** Panels that only close a rack: nobody has written on them, or wired them. */
function blankPanels(elevation: DrawingLists): SceneComponent[] {
  const inUse = componentsInUse(elevation);
  return elevation.components.filter((item) => {
    const part = blankRackParts.find(({ id }) => id === item.partId);
    const isBlank = part && !item.make && item.model === part.model && !writtenPanelText(item);
    return isBlank && !inUse.has(item.id);
  });
}

/** It goes where there is room for it or a part of it, else away. */
function makeWay(elevation: DrawingLists, blank: SceneComponent): void {
  const { components } = elevation;
  for (let ru = blank.ruCount ?? 1; ru > 0 && isInTheWay(blank, components); ru--) {
    resizeRackItem(elevation, blank, ru);
  }
  if (isInTheWay(blank, components)) takeOutComponents(elevation, new Set([blank.id]));
}

function isInTheWay({ id, rackMount }: SceneComponent, components: SceneComponent[]): boolean {
  const items = rackMount ? mountedItems({ components }, rackMount.rackId) : [];
  const own = items.find((item) => item.id === id);
  return items.some((item) => own && item !== own && rackRangesConflict(item, own));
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
