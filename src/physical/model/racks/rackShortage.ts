import type { Scene, SceneComponent } from "../../../foundations/model/scene";
import { elevationOfRack, projectRacks, rackLabel } from "./projectRacks";
import { writtenPanelText } from "./rackItems";
import { firstFreeRackPlacement, type MountedItem, mountedItems } from "./rackOccupancy";
import { makeRackMount, rackRangesConflict } from "./rackPositions";

/**
 * Tells what is missing when an edit has left equipment without a place of its own: a panel grew in
 * a full rack, or the rack became too small. Null when everything has room. Equipment that stood
 * over other equipment before is nobody's fault now.
 */
export function rackShortage(before: Scene, after: Scene): string | null {
  for (const rack of projectRacks(after)) {
    const former = elevationOfRack(before, rack.id);
    const elevation = elevationOfRack(after, rack.id);
    if (!former || !elevation) continue;
    const itemsBefore = mountedItems(former, rack.id);
    const items = mountedItems(elevation, rack.id);
    const known = overlaps(itemsBefore);
    if (![...overlaps(items)].some((pair) => !known.has(pair))) continue;

    const missing = missingUnits(elevation, rack, { itemsBefore, items });
    const are = missing === 1 ? "is" : "are";
    return `The equipment doesn't fit into ${rackLabel(rack)}: ${missing} RU ${are} missing.`;
  }
  return null;
}

/**
 * Tells of panels that found room elsewhere in their rack, since an edit has made them larger or the rack
 * smaller: on the schematic, nobody would see that they have changed places. Null when all stayed.
 */
export function movedPanelsText(before: Scene, after: Scene): string | null {
  const moved = projectRacks(after).flatMap(({ id: rackId, size }) => {
    const drawing = elevationOfRack(before, rackId) ?? { components: [] };
    const former = mountedItems(drawing, rackId);
    const isOther = drawing.components.some(({ id, size: { h } }) => id === rackId && h !== size.h);
    const { components = [] } = elevationOfRack(after, rackId) ?? {};
    return mountedItems({ components }, rackId).flatMap((item) => {
      const was = former.find(({ id }) => id === item.id);
      const panel = components.find(({ id }) => id === item.id);
      const isResized = was && (isOther || was.ru !== item.ru || was.railSpan !== item.railSpan);
      return panel && isResized && was.startRu !== item.startRu ? { panel, was, item } : [];
    });
  });
  const [first, ...others] = moved;
  if (!first) return null;
  if (others.length > 0)
    return `${moved.length} panels had no room where they were, and have moved.`;
  const { panel, was, item } = first;
  const text = writtenPanelText(panel);
  return `${text ? `“${text}”` : "A panel"} had no room at RU ${was.startRu}, and begins at RU ${item.startRu} now.`;
}

function overlaps(items: readonly MountedItem[]): Set<string> {
  return new Set(
    items.flatMap((item, i) =>
      items
        .slice(i + 1)
        .filter((other) => rackRangesConflict(item, other))
        .map((other) => [item.id, other.id].sort().join(" ")),
    ),
  );
}

/** What would have to be free besides, so that all that the edit has moved finds a place */
function missingUnits(
  { components }: Pick<Scene, "components">,
  rack: SceneComponent,
  { itemsBefore, items }: { itemsBefore: readonly MountedItem[]; items: readonly MountedItem[] },
): number {
  const formerOf = new Map(itemsBefore.map((item) => [item.id, item]));
  const isMoved = ({ id, ru, railSpan, startRu, srZone }: MountedItem) => {
    const former = formerOf.get(id);
    const hasSize = former?.ru === ru && former.railSpan === railSpan;
    return !hasSize || former.startRu !== startRu || former.srZone !== srZone;
  };
  const placed = items.filter((item) => !isMoved(item));
  /** By row: what stood side by side needs the room only once. */
  const missing = new Map<string, number>();
  for (const item of items.filter(isMoved)) {
    if (!placed.some((other) => rackRangesConflict(item, other))) {
      placed.push(item);
      continue;
    }
    const former = formerOf.get(item.id);
    const row = `${former?.srZone} ${former?.startRu}`;
    const rest = fittingPart(item, rack, placedComponents(placed));
    if (rest) placed.push(rest);
    missing.set(row, Math.max(missing.get(row) ?? 0, item.ru - (rest?.ru ?? 0)));
  }
  return [...missing.values()].reduce((sum, units) => sum + units, 0);

  function placedComponents(ranges: readonly MountedItem[]): SceneComponent[] {
    const byId = new Map(components.map((component) => [component.id, component]));
    return ranges.flatMap((range) => {
      const component = byId.get(range.id);
      if (!component) return [];
      return { ...component, ruCount: range.ru, rackMount: makeRackMount(rack.id, range) };
    });
  }
}

/** As many units of the item as still find a place */
function fittingPart(
  item: MountedItem,
  rack: SceneComponent,
  components: SceneComponent[],
): MountedItem | null {
  for (let ru = item.ru - 1; ru > 0; ru -= 1) {
    const place = firstFreeRackPlacement({ components }, rack, { ...item, ru });
    if (place) return { ...item, ...place, ru };
  }
  return null;
}
