import { useRef } from "react";
import { boxesOverlap } from "../../model/drawing/labelPlacement";
import type { Box } from "../../model/geometry/boxResize";
import type { Id } from "../../model/scene";
import { useStableValue } from "../controls/stableValue";

type DrawnItem = Box & { id: Id };

/**
 * Parts what is being dragged from the rest, for two pictures one above the other. The browser
 * paints a picture as a whole: in one with thousands of shapes, each step of a drag would take
 * longer than a display frame.
 *
 * `dragged` is null while nothing is.
 */
export function useLiftedItems<Item extends DrawnItem>(
  items: readonly Item[],
  dragged: readonly Id[] | null,
): { still: readonly Item[]; lifted: readonly Item[] } {
  const ids = useRef<ReadonlySet<Id> | null>(null);
  ids.current = dragged && (ids.current ?? idsToLift(items, dragged));
  const isLifted = ({ id }: Item) => ids.current?.has(id) ?? false;
  const still = useStableValue(ids.current ? items.filter((item) => !isLifted(item)) : items);
  return { still, lifted: items.filter(isLifted) };
}

/** What is dragged, and what lies on it: a room that is moved must not cover what stands in it. */
function idsToLift(items: readonly DrawnItem[], dragged: readonly Id[]): ReadonlySet<Id> {
  const lifted = new Set(dragged);
  const below: DrawnItem[] = [];
  for (const item of items) {
    if (dragged.includes(item.id)) below.push(item);
    else if (below.some((box) => boxesOverlap(box, item))) lifted.add(item.id);
  }
  return lifted;
}
