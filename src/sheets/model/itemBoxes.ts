import type { Box } from "../../foundations/model/geometry/boxes";
import type { Id, Scene, SheetPage, SheetTag, SheetViewport } from "../../foundations/model/scene";
import { tableSourceOf } from "./tables/tableContent";
import { sheetTableSize } from "./tables/tableLayout";
import { tagBandHeight, tagCircleRadius, tagPixelInches } from "./viewports/viewportTags";
import { viewportFrame } from "./viewports/viewportViewModel";

/** The room that things take on a sheet, in inches of paper with y up. */

export interface ItemBox extends Box {
  id: Id;
  kind: "viewport" | "table" | "mark";
  /** Of a viewport, what the crop leaves, without the tag below it */
  frame?: Box;
}

export function sheetItemBoxes(scene: Scene, page: SheetPage): ItemBox[] {
  const source = tableSourceOf(scene);
  return [
    ...page.viewports.map((viewport): ItemBox => {
      const { visible: frame } = viewportFrame(scene, viewport);
      return { id: viewport.id, kind: "viewport", ...frameWithTag(viewport, frame), frame };
    }),
    ...page.annotations.map(({ id, x, y, w, h }): ItemBox => {
      return { id, kind: "mark", x, y, w: Math.max(0, w), h: Math.max(0, h) };
    }),
    ...page.tags.map((tag): ItemBox => ({ id: tag.id, kind: "mark", ...sheetTagBox(tag) })),
    ...page.tables.map((table): ItemBox => {
      const { width: w, height: h } = sheetTableSize(table, source);
      return { id: table.id, kind: "table", x: table.x, y: table.y, w, h };
    }),
  ];
}

function frameWithTag(viewport: SheetViewport, { x, y, w, h }: Box): Box {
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
