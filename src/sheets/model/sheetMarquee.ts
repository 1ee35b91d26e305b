import { type Marquee, marqueeHits } from "../../foundations/model/canvas/marquee";
import { orderIdsByRank } from "../../foundations/model/editing/itemGroups";
import type { Id, SheetPage } from "../../foundations/model/scene";
import type { ItemBox } from "./itemBoxes";
import { sheetDrawOrder } from "./itemEdits";

/** The hit items from the bottom up: first viewports and markup, then tags, then tables. */
export function sheetMarqueeIds(
  page: SheetPage,
  boxes: readonly ItemBox[],
  marquee: Marquee,
): Id[] {
  const order = [...sheetDrawOrder(page), ...[...page.tags, ...page.tables].map(({ id }) => id)];
  const ranks = new Map(order.map((id, rank) => [id, rank]));
  return orderIdsByRank(marqueeHits(boxes, marquee), (id) => ranks.get(id) ?? 0);
}
