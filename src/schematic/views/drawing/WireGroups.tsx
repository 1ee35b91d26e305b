import { memo, type ReactNode } from "react";
import { hasSameFields } from "../../../foundations/model/editing/recordCopies";
import type { Box } from "../../../foundations/model/geometry/boxes";
import type { Id, Point } from "../../../foundations/model/scene";
import type { DrawnFlag } from "../../model/drawing/flags/flagGroups";
import type { WireLayout } from "../../model/drawing/wireLayout";

/** A device has about as many wires, and they mostly follow each other. */
const GROUP_SIZE = 10;

interface DrawnWire {
  layout: WireLayout;
  /** Set while an end hangs on the pointer, wherever that is. */
  lifted?: unknown;
}

interface GroupProps<Item extends DrawnWire> {
  items: readonly Item[];
  /** Keep it the same until all items look different. */
  draw: (item: Item) => ReactNode;
}

/**
 * The wires of a page, or their labels, in groups. React looks at each element of a list that it
 * draws again, but a step of a drag changes only some wires: it passes over all groups without one.
 */
export function WireGroups<Item extends DrawnWire>({
  items,
  draw,
  area,
}: GroupProps<Item> & {
  /** Groups without a wire in it are left out. */
  area?: Box | null;
}) {
  const groups: (readonly Item[])[] = [];
  for (let i = 0; i < items.length; i += GROUP_SIZE) groups.push(items.slice(i, i + GROUP_SIZE));
  return groups.map(
    (group, i) =>
      (!area || group.some((wire) => wire.lifted || reaches(wire.layout.points, area))) && (
        <WireGroup key={i} items={group} draw={draw} />
      ),
  );
}

/** Whether some of the route may lie in the area. */
export function reaches(points: readonly Point[], { x, y, w, h }: Box): boolean {
  const isBeside = points.every((point) => point.x < x) || points.every((point) => point.x > x + w);
  const isAboveOrBelow =
    points.every((point) => point.y < y) || points.every((point) => point.y > y + h);
  return !isBeside && !isAboveOrBelow;
}

/** With those of a wire whose end is at the pointer, wherever that is. */
export function flagsReaching(
  area: Box | null | undefined,
  flags: readonly DrawnFlag[],
  liftedId?: Id,
): readonly DrawnFlag[] {
  if (!area) return flags;
  return flags.filter(
    ({ layout, stubPoints, members }) =>
      members.some(({ link }) => link.id === liftedId) ||
      reaches([...layout.points, ...stubPoints, ...members.map(({ pin }) => pin)], area),
  );
}

const WireGroup = memo(
  drawAll,
  (a, b) => a.draw === b.draw && hasSameFields(a.items, b.items),
) as typeof drawAll;

function drawAll<Item extends DrawnWire>({ items, draw }: GroupProps<Item>): ReactNode {
  return items.map((item) => draw(item));
}
