import { memo, type ReactNode } from "react";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";

/** A device has about as many wires, and they mostly follow each other. */
const GROUP_SIZE = 10;

interface GroupProps<Item> {
  items: readonly Item[];
  /** Keep it the same until all items look different. */
  draw: (item: Item) => ReactNode;
}

/**
 * The wires of a page, or their labels, in groups. React looks at each element of a list that it
 * draws again, but a step of a drag changes only some wires: it passes over all groups without one.
 */
export function WireGroups<Item>({ items, draw }: GroupProps<Item>) {
  const groups: (readonly Item[])[] = [];
  for (let i = 0; i < items.length; i += GROUP_SIZE) groups.push(items.slice(i, i + GROUP_SIZE));
  return groups.map((group, i) => <WireGroup key={i} items={group} draw={draw} />);
}

const WireGroup = memo(
  drawAll,
  (a, b) => a.draw === b.draw && hasSameFields(a.items, b.items),
) as typeof drawAll;

function drawAll<Item>({ items, draw }: GroupProps<Item>): ReactNode {
  return items.map((item) => draw(item));
}
