import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import { revisionTableBox } from "../revisionGrid";
import { templateTextBounds } from "../templateText";
import { drawnTolerance, rectCentre, rectHolds } from "./rectangles";
import { type Rules, ruleCovers, rulesWithin, sheetRect, templateRules } from "./rules";
import { closedShapes } from "./templateLines";
import { roundedBand } from "./templateMove";

/** Where a title block may stretch: beside it, and for a strip in the widest part that is free. */
export function findStretchBands(template: TitleBlockTemplate): TitleBlockTemplate["stretch"] {
  const { anchor, rect } = template.region;
  const [left, , , top] = sheetRect(template);
  const x: Band =
    anchor === "bottom" ? bandAcross(template) : [left, Math.max(rect[0], left + NARROWEST_BAND)];
  const y: Band =
    anchor === "right" ? bandUp(stripOf(template)) : [Math.min(rect[3], top - NARROWEST_BAND), top];
  return { x: roundedBand(x), y: roundedBand(y) };
}

const NARROWEST_BAND = 0.01;
/** Kept between a band and what lies beside it */
const BAND_MARGIN = 0.02;

interface Strip {
  rect: Rect4;
  /** What must not be torn apart, or crushed */
  items: readonly Rect4[];
  closedShapes: readonly Rect4[];
  rules: Rules;
}

function stripOf(template: TitleBlockTemplate): Strip {
  return {
    rect: template.region.rect,
    items: contentBoxes(template),
    closedShapes: closedShapes(template.lines),
    rules: templateRules(template),
  };
}

/** Everything but lines */
export function contentBoxes(template: TitleBlockTemplate): Rect4[] {
  return [...template.fields.map(({ box }) => box), ...fixedItems(template)];
}

/** What keeps its width, whatever room it has */
function fixedItems({ texts, logo, revisionTable }: TitleBlockTemplate): Rect4[] {
  const table = revisionTableBox(revisionTable);
  return [...texts.map(templateTextBounds), ...(logo ? [logo.box] : []), ...(table ? [table] : [])];
}

/**
 * A strip that is full from side to side grows in its widest box, and the field there with it. Half
 * of the field stays as it is: on small paper it still has to hold its value.
 *
 *   ├───────┬─────────────────┬───────┤
 *   │ DATE  │ PROJECT         │ SHEET │
 *   │ 3 May │ [field  ~band~] │ A101  │
 *   └───────┴─────────────────┴───────┘
 */
function bandAcross(template: TitleBlockTemplate): Band {
  const strip = stripOf(template);
  const free = freeGaps(layUpright(strip)).widest;
  if (lengthOf(free) >= LEAST_GAP) return free;
  const isInStrip = (box: Rect4) => rectHolds(strip.rect, rectCentre(box));
  const taken = [
    ...fixedItems(template)
      .filter(isInStrip)
      .map(([left, , right]): Band => [left, right]),
    ...rulesWithin(strip.rules, strip.rect).vertical.map(({ c }): Band => [c, c]),
  ];
  const roomInField = ([left, , right]: Rect4): Band => {
    const before = taken.filter(([start]) => start < right);
    return widestGap(before, [(left + right) / 2, right]);
  };
  const boxes = template.fields.map(({ box }) => box).filter(isInStrip);
  return [free, ...boxes.map(roomInField)].reduce((widest, band) =>
    lengthOf(band) > lengthOf(widest) ? band : widest,
  );
}

function layUpright({ rect, items, closedShapes, rules }: Strip): Strip {
  const turn = ([left, bottom, right, top]: Rect4): Rect4 => [bottom, left, top, right];
  return {
    rect: turn(rect),
    items: items.map(turn),
    closedShapes: closedShapes.map(turn),
    rules: { horizontal: rules.vertical, vertical: rules.horizontal },
  };
}

/** Of the widest free part: a much smaller one would leave texts illegible on small paper. */
const LEAST_PART = 0.15;
const LEAST_GAP = 0.25;

/** Empty frames, as for a logo, keep their proportions as long as there is room beside them. */
function bandUp(strip: Strip): Band {
  const { widest, besideEmpty } = freeGaps(strip);
  const least = Math.max(LEAST_GAP, LEAST_PART * lengthOf(widest));
  return lengthOf(besideEmpty) > least ? besideEmpty : widest;
}

/** The widest free parts of an upright strip. Each lies within one cell. */
function freeGaps({ rect, closedShapes, rules, ...strip }: Strip) {
  const [left, bottom, right, top] = rect;
  const middle = (left + right) / 2;
  const items = strip.items.filter((item) => rectHolds(rect, rectCentre(item)));
  const crossing = rules.horizontal.filter((rule) => ruleCovers(rule, middle, middle));
  // The grid of a revision table ends no cell: what is free below the table is no frame.
  const isInItem = (c: number) =>
    items.some((item) => c > item[1] - drawnTolerance && c < item[3] + drawnTolerance);
  const isEdge = (c: number) => c > bottom && c < top && !isInItem(c);
  const edges = [bottom, ...crossing.map(({ c }) => c).filter(isEdge), top];
  const cells = edges.slice(1).map((edge, i): Rect4 => [left, edges[i] ?? bottom, right, edge]);
  const empty = [...cells, ...closedShapes].filter(
    (frame) => !items.some((item) => rectHolds(frame, rectCentre(item))),
  );

  const height = ([, from, , to]: Rect4): Band => [from, to];
  const taken = [...items.map(height), ...edges.map((edge): Band => [edge, edge])];
  return {
    widest: widestGap(taken, [bottom, top]),
    besideEmpty: widestGap([...taken, ...empty.map(height)], [bottom, top]),
  };
}

function widestGap(taken: readonly Band[], [from, to]: Band): Band {
  let widest: Band = [to - NARROWEST_BAND, to];
  let end = from;
  const atEnd: Band = [to, to];
  for (const [start, stop] of [...taken.toSorted((a, b) => a[0] - b[0]), atEnd]) {
    if (start - end > widest[1] - widest[0]) widest = [end, start];
    end = Math.max(end, stop);
  }
  const margin = Math.min(BAND_MARGIN, (widest[1] - widest[0]) / 4);
  return [widest[0] + margin, widest[1] - margin];
}

function lengthOf([from, to]: Band): number {
  return to - from;
}
