import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import type { PlacedText } from "./placedTexts";
import {
  boundsOfPoints,
  drawnTolerance,
  type PlanePoint,
  rectCentre,
  rectCorners,
  rectHolds,
  rectsTouch,
} from "./rectangles";
import { type DrawnBorder, type RuleSpan, type Rules, ruleCovers } from "./rules";

/** The part of the sheet that the title block takes, and where it may stretch. */

type Region = TitleBlockTemplate["region"];

interface RegionSearch {
  border: DrawnBorder | null;
  extents: Rect4;
  rules: Rules;
  texts: readonly PlacedText[];
}

export function findRegion({ border, extents, rules, texts }: RegionSearch): Region {
  if (!border) return { anchor: anchorOfShape(extents), rect: extents };
  const right = findRightStrip(rules, border.rect);
  const bottom = findBottomStrip(rules, border.rect);
  const textCount = (strip: Rect4) => texts.filter(({ centre }) => rectHolds(strip, centre)).length;
  if (right && (!bottom || textCount(right) >= textCount(bottom))) {
    return { anchor: "right", rect: right };
  }
  return bottom
    ? { anchor: "bottom", rect: bottom }
    : { anchor: "bottom-right", rect: findCornerBlock(rules, border.rect, texts) };
}

/** Without a border the drawing holds the title block alone. */
function anchorOfShape([left, bottom, right, top]: Rect4): Region["anchor"] {
  const [width, height] = [right - left, top - bottom];
  if (height > 2 * width) return "right";
  return width > 2 * height ? "bottom" : "bottom-right";
}

// ── Strips ───────────────────────────────────────────────────────────────────

/** A line that cuts off a strip runs through the sheet, or nearly so. */
const DIVIDER_PART = 0.95;

function findRightStrip({ vertical }: Rules, border: Rect4): Rect4 | null {
  const [left, bottom, right, top] = border;
  const divider = vertical.find(
    (rule) =>
      rule.c > (left + right) / 2 &&
      rule.c < right - drawnTolerance &&
      rule.a1 - rule.a0 >= DIVIDER_PART * (top - bottom),
  );
  return divider ? [divider.c, bottom, right, top] : null;
}

function findBottomStrip({ horizontal }: Rules, border: Rect4): Rect4 | null {
  const [left, bottom, right, top] = border;
  const divider = horizontal.findLast(
    (rule) =>
      rule.c < (bottom + top) / 2 &&
      rule.c > bottom + drawnTolerance &&
      rule.a1 - rule.a0 >= DIVIDER_PART * (right - left),
  );
  return divider ? [left, bottom, right, divider.c] : null;
}

// ── Corner ───────────────────────────────────────────────────────────────────

/** Kept free around texts that no line surrounds */
const TEXT_MARGIN = 0.25;
const USUAL_BLOCK = { width: 4, height: 2 };

/** A block whose lines hang together and touch the border in the lower right corner. */
function findCornerBlock(rules: Rules, border: Rect4, texts: readonly PlacedText[]): Rect4 {
  const [left, bottom, right, top] = border;
  const middle: PlanePoint = [(left + right) / 2, (bottom + top) / 2];
  const block = boundsOfPoints(connectedRules(rules, border).flatMap(rectCorners));
  if (block[0] > left + drawnTolerance && block[0] < right) {
    return [block[0], bottom, right, block[3]];
  }
  const anchors = texts
    .map(({ x, y }): PlanePoint => [x, y])
    .filter(([x, y]) => x > middle[0] && x <= right && y < middle[1] && y >= bottom);
  if (anchors.length === 0) {
    return [right - USUAL_BLOCK.width, bottom, right, bottom + USUAL_BLOCK.height];
  }
  const [textLeft, , , textTop] = boundsOfPoints(anchors);
  return [textLeft - TEXT_MARGIN, bottom, right, textTop + TEXT_MARGIN];
}

/** A frame that holds more is full of drawings, whose lines touch those of the title block. */
const MOST_RULES = 5_000;

/** The rules inside the border that are tied to its lower right corner, one by another. */
function connectedRules({ horizontal, vertical }: Rules, border: Rect4): Rect4[] {
  const [left, bottom, right, top] = border;
  const isBetween = ({ c }: RuleSpan, [from, to]: Band) =>
    c > from + drawnTolerance && c < to - drawnTolerance;
  const inside = [
    ...horizontal
      .filter((rule) => isBetween(rule, [bottom, top]))
      .map(({ c, a0, a1 }): Rect4 => [a0, c, a1, c]),
    ...vertical
      .filter((rule) => isBetween(rule, [left, right]))
      .map(({ c, a0, a1 }): Rect4 => [c, a0, c, a1]),
  ];
  if (inside.length > MOST_RULES) return [];
  const isSeed = (rule: Rect4) =>
    (rule[2] >= right - drawnTolerance || rule[1] <= bottom + drawnTolerance) &&
    rule[0] > (left + right) / 2 &&
    rule[3] < (bottom + top) / 2;

  const connected = inside.filter(isSeed);
  let others = inside.filter((rule) => !isSeed(rule));
  // The list grows while it is walked: each rule brings those that touch it.
  for (const rule of connected) {
    connected.push(...others.filter((other) => rectsTouch(rule, other)));
    others = others.filter((other) => !rectsTouch(rule, other));
  }
  return connected;
}

// ── Stretch bands ────────────────────────────────────────────────────────────

const NARROWEST_BAND = 0.01;
/** Kept between a band and what lies beside it */
const BAND_MARGIN = 0.02;

interface Strip {
  rect: Rect4;
  /** Texts, fields, the logo and the revision table */
  items: readonly Rect4[];
  closedShapes: readonly Rect4[];
  rules: Rules;
}

/** The widest free parts beside the title block's texts, or beside the whole block. */
export function findStretchBands(
  { anchor, rect }: Region,
  extents: Rect4,
  content: Omit<Strip, "rect">,
): TitleBlockTemplate["stretch"] {
  const strip = { ...content, rect };
  return {
    x:
      anchor === "bottom"
        ? bandInStrip(layStripUpright(strip))
        : [extents[0], Math.max(rect[0], extents[0] + NARROWEST_BAND)],
    y:
      anchor === "right"
        ? bandInStrip(strip)
        : [Math.min(rect[3], extents[3] - NARROWEST_BAND), extents[3]],
  };
}

function layStripUpright({ rect, items, closedShapes, rules }: Strip): Strip {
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

/**
 * A band lies within one cell. Empty cells and shapes, such as the frame for a logo, keep their
 * proportions as long as there is room beside them.
 */
function bandInStrip({ rect, closedShapes, rules, ...strip }: Strip): Band {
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
  const widest = widestGap(taken, [bottom, top]);
  const besideEmpty = widestGap([...taken, ...empty.map(height)], [bottom, top]);
  const [room, roomBeside] = [widest, besideEmpty].map(([from, to]) => to - from) as Band;
  return roomBeside > Math.max(LEAST_GAP, LEAST_PART * room) ? besideEmpty : widest;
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
