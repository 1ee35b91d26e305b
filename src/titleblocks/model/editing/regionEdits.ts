import { clamp } from "../../../foundations/model/geometry/clamp";
import type { FrameSize } from "../../../foundations/model/paper/viewports";
import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import { drawnTolerance, isSameLength, rectsOverlap } from "../analysis/rectangles";
import { anchorOfRegion } from "../analysis/region";
import { findStretchBands } from "../analysis/stretchBands";
import { closedShapes } from "../analysis/templateLines";
import { movedTemplate } from "../analysis/templateMove";
import {
  allTemplateItemKeys,
  findTemplateItem,
  type TemplateItemKey,
  templateItemBounds,
} from "./templateItems";

/** The place of the title block on its sheet, and the part of it that stretches on others. */

/** Left, bottom, right and top of a rectangle */
export type RectSide = 0 | 1 | 2 | 3;

const SMALLEST_REGION = 0.25;

/** Moves one side of what the title block takes from the sheet; where it stretches follows. */
export function moveRegionSide(
  template: TitleBlockTemplate,
  side: RectSide,
  to: number,
): TitleBlockTemplate {
  const { designPaper, region } = template;
  const [left, bottom, right, top] = region.rect;
  const limits: Record<RectSide, Band> = {
    0: [0, right - SMALLEST_REGION],
    1: [0, top - SMALLEST_REGION],
    2: [left + SMALLEST_REGION, designPaper.width],
    3: [bottom + SMALLEST_REGION, designPaper.height],
  };
  const rect = region.rect.with(side, clamp(to, ...limits[side])) as Rect4;
  const moved = { ...template, region: { anchor: anchorOfRegion(rect, template), rect } };
  return { ...moved, stretch: findStretchBands(moved) };
}

/**
 * The same title block on a sheet of another size: a border stays in the middle, and a block without
 * one stays in its corner. A band that ended at the edge of the paper still does.
 */
export function redrawnForPaper(
  template: TitleBlockTemplate,
  paper: FrameSize,
): TitleBlockTemplate {
  const { designPaper: old, stretch } = template;
  const designPaper = { width: paper.width, height: paper.height };
  const [wider, higher] = [paper.width - old.width, paper.height - old.height];
  if (template.border) return { ...movedTemplate(template, wider / 2, higher / 2), designPaper };
  const moved = movedTemplate(template, wider, 0);
  const toEdges = (band: Band, drawn: Band, [oldEnd, end]: Band): Band => [
    isSameLength(drawn[0], 0) ? 0 : band[0],
    isSameLength(drawn[1], oldEnd) ? end : band[1],
  ];
  return {
    ...moved,
    designPaper,
    stretch: {
      x: toEdges(moved.stretch.x, stretch.x, [old.width, paper.width]),
      y: toEdges(moved.stretch.y, stretch.y, [old.height, paper.height]),
    },
  };
}

// ── The part of a strip that stretches ───────────────────────────────────────

/** Null for a block in the corner: all of it keeps its size. */
export function stretchBandRect({ region, stretch }: TitleBlockTemplate): Rect4 | null {
  const [left, bottom, right, top] = region.rect;
  switch (region.anchor) {
    case "right":
      return [left, stretch.y[0], right, stretch.y[1]];
    case "bottom":
      return [stretch.x[0], bottom, stretch.x[1], top];
    case "bottom-right":
      return null;
  }
}

/** What stands in that part: on small paper it runs into its neighbours. */
export function crushedItems(template: TitleBlockTemplate): TemplateItemKey[] {
  const band = stretchBandRect(template);
  if (!band) return [];
  return allTemplateItemKeys(template).filter((key) => {
    const item = findTemplateItem(template, key);
    const bounds = templateItemBounds(template, key);
    if (!item || item.kind === "line" || !bounds || !rectsOverlap(bounds, band)) return false;
    // In a full strip below the sheet one field grows with its box.
    const isBelow = template.region.anchor === "bottom";
    return !(isBelow && item.kind === "field" && spansBand(bounds, template));
  });
}

function spansBand(box: Rect4, { region, stretch }: TitleBlockTemplate): boolean {
  const [from, to] = region.anchor === "right" ? [box[1], box[3]] : [box[0], box[2]];
  const [start, end] = region.anchor === "right" ? stretch.y : stretch.x;
  return from <= start + drawnTolerance && to >= end - drawnTolerance;
}

/** The template after an edit: what that put into the free part of a strip moves the band away. */
export function withFreeBand(
  before: TitleBlockTemplate,
  after: TitleBlockTemplate,
): TitleBlockTemplate {
  const isSetByHand = after.stretch !== before.stretch || after.region !== before.region;
  if (isSetByHand || !isBandFree(before) || isBandFree(after)) return after;
  const { x, y } = findStretchBands(after);
  const stretch =
    after.region.anchor === "right" ? { ...after.stretch, y } : { ...after.stretch, x };
  const moved = { ...after, stretch };
  return crushedItems(moved).length > 0 ? after : moved;
}

function isBandFree(template: TitleBlockTemplate): boolean {
  const band = stretchBandRect(template);
  if (!band) return true;
  // The frame in which the band lies just becomes longer.
  const shapes = closedShapes(template.lines).filter((shape) => !spansBand(shape, template));
  const boxes = [...shapes, ...template.fields.map(({ box }) => box)];
  return crushedItems(template).length === 0 && !boxes.some((box) => rectsOverlap(box, band));
}
