import { keepValues } from "../../../foundations/model/editing/keptValues";
import { type Box, boxesOverlap, commonBox } from "../../../foundations/model/geometry/boxes";
import type { ComponentKind } from "../../../foundations/model/scene";
import type { ViewComponent } from "./drawnComponents";

/** From the front: one can't look through racks. */
export function withRacksInFront(components: readonly ViewComponent[]): readonly ViewComponent[] {
  const racks = components.filter(({ component }) => component.kind === "rack");
  if (racks.length === 0) return components;
  return wallBoxesThroughRacks(contentsOverRacks(components, racks), racks);
}

/**
 * What is in a rack lies over it, whichever of them was added or brought to front last. Panels that
 * hang loose, since their rack was deleted, lie over all racks.
 */
function contentsOverRacks(
  components: readonly ViewComponent[],
  racks: readonly ViewComponent[],
): readonly ViewComponent[] {
  const places = new Map(components.map(({ component }, place) => [component.id, place]));
  const lastRackId = racks.at(-1)?.component.id;
  const covers = components.map(({ component: { kind, rackMount } }, place) => {
    const rackId = kind === "rackItem" ? (rackMount?.rackId ?? lastRackId) : undefined;
    return rackId && (places.get(rackId) ?? 0) > place ? rackId : undefined;
  });
  if (!covers.some(Boolean)) return components;
  return components.flatMap((item, place) => {
    if (covers[place]) return [];
    const { id, kind } = item.component;
    return kind === "rack" ? [item, ...components.filter((_, i) => covers[i] === id)] : item;
  });
}

const wallBoxes: readonly ComponentKind[] = ["backbox", "gang", "outlet", "junction"];

/**
 * Boxes in the wall show through the racks before them, dashed, whatever was added first. Where they
 * reach beyond a rack, their own lines do too, below it.
 */
function wallBoxesThroughRacks(
  components: readonly ViewComponent[],
  racks: readonly ViewComponent[],
): ViewComponent[] {
  const isBehind = ({ component, box, rect }: ViewComponent) =>
    wallBoxes.includes(component.kind) &&
    racks.some((rack) => box.center.y < rack.box.center.y && boxesOverlap(rect, rack.rect));
  const behind = components.filter(isBehind);
  if (behind.length === 0) return [...components];
  const rackBoxes = racks.map(({ rect }) => rect);
  const seen = behind.filter(({ rect }) => seenParts(rect, rackBoxes).length > 0);
  const others = components.filter((item) => !behind.includes(item));
  const first = others.findIndex((item) => racks.includes(item));
  const last = others.findLastIndex(({ component: { kind } }) => isInRack(kind));
  return [
    ...others.slice(0, first),
    ...seen,
    ...others.slice(first, last + 1),
    ...behind.map((item) => dashedItem(item, seen.includes(item))),
    ...others.slice(last + 1),
  ];
}

export function isInRack(kind: ComponentKind): boolean {
  return kind === "rack" || kind === "rackItem";
}

const keepDashed = keepValues<ViewComponent>();

/** The lines of a box again, dashed. Its texts go with one of the two. */
function dashedItem(item: ViewComponent, isSeenToo: boolean): ViewComponent {
  return keepDashed(item, { key: String(isSeenToo) }, () => {
    const shapes = item.shapes.map((shape) => ({
      ...shape,
      style: "dashed" as const,
      ...(isSeenToo && { id: `${shape.id}-behind` }),
    }));
    const texts = isSeenToo && { movedNames: [], waitingNames: [], taken: [], heights: [] };
    return { ...item, shapes, ...texts };
  });
}

/** What is left of a box behind others */
function seenParts(box: Box, before: readonly Box[]): Box[] {
  let parts = [box].filter(hasArea);
  for (const cover of before) parts = parts.flatMap((part) => partsBeside(part, cover));
  return parts;
}

function partsBeside(box: Box, cover: Box): Box[] {
  const common = commonBox(box, cover);
  if (!common || !hasArea(common)) return [box];
  const [right, top] = [common.x + common.w, common.y + common.h];
  const parts = [
    { ...box, w: common.x - box.x },
    { ...box, x: right, w: box.x + box.w - right },
    { ...common, y: box.y, h: common.y - box.y },
    { ...common, y: top, h: box.y + box.h - top },
  ];
  return parts.filter(hasArea);
}

/** Slivers that come of rounding are none, or each would be cut into four again and again. */
const hasArea = ({ w, h }: Box) => w > 1e-6 && h > 1e-6;
