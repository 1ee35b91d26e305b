import { type Marquee, marqueeHits } from "../../foundations/model/canvas/marquee";
import { orderIdsByRank } from "../../foundations/model/editing/itemGroups";
import type { Box } from "../../foundations/model/geometry/boxes";
import type { FrameSize } from "../../foundations/model/paper/viewports";
import type {
  Id,
  SheetPage,
  SheetTable,
  SheetTag,
  SheetViewport,
} from "../../foundations/model/scene";
import { sheetDrawOrder } from "./itemEdits";
import { tagBandHeight, tagCircleRadius, tagPixelInches } from "./viewports/viewportTags";

/** What a marquee on a sheet takes in, in inches of paper with y up. */

export interface ItemBox extends Box {
  id: Id;
}

interface DrawnItems {
  /** What the crop leaves of a frame. */
  visibleBoxOf: (viewport: SheetViewport) => Box;
  sizeOfTable: (table: SheetTable) => FrameSize;
}

export function sheetItemBoxes(page: SheetPage, drawn: DrawnItems): ItemBox[] {
  return [
    ...page.viewports.map((viewport) => ({
      id: viewport.id,
      ...viewportMarqueeBox(viewport, drawn),
    })),
    ...page.annotations.map(({ id, x, y, w, h }) => {
      return { id, x, y, w: Math.max(0, w), h: Math.max(0, h) };
    }),
    ...page.tags.map((tag) => ({ id: tag.id, ...sheetTagBox(tag) })),
    ...page.tables.map((table) => {
      const { width, height } = drawn.sizeOfTable(table);
      return { id: table.id, x: table.x, y: table.y, w: width, h: height };
    }),
  ];
}

/** The frame with the tag under it. */
function viewportMarqueeBox(viewport: SheetViewport, { visibleBoxOf }: DrawnItems): Box {
  const { x, y, w, h } = visibleBoxOf(viewport);
  if (viewport.showTag === false) return { x, y, w, h };
  const { lineLength = 0 } = viewport;
  const lineStart = (2 * tagCircleRadius + 2) * tagPixelInches;
  const band = tagBandHeight * tagPixelInches;
  return {
    x,
    y: y - band,
    w: lineLength > 0 ? Math.max(w, lineStart + lineLength) : w,
    h: h + band,
  };
}

/** However short its line, a tag can be taken hold of. */
const MIN_TAG_WIDTH = 0.2;

/** Round the middle of the circle, and along the line. */
function sheetTagBox(tag: SheetTag): Box {
  const hasCircle = tag.showTag !== false && tag.showCircle !== false;
  const left = tag.x - (hasCircle ? (tagCircleRadius + 2) * tagPixelInches : 0);
  const lineStart = tag.x + (hasCircle ? tagCircleRadius * tagPixelInches : 0);
  const right = lineStart + Math.max(0, tag.lineLength ?? 0);
  const h = tagBandHeight * tagPixelInches;
  return { x: left, y: tag.y - h / 2, w: Math.max(MIN_TAG_WIDTH, right - left), h };
}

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
