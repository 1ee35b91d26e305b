import type { Band, Rect4, TitleBlockTemplate } from "../../../foundations/model/scene";
import type { PlacedText } from "./placedTexts";
import {
  boundsOfPoints,
  drawnTolerance,
  type PlanePoint,
  rectCorners,
  rectHolds,
  rectsTouch,
} from "./rectangles";
import { type RuleSpan, type Rules, rulesWithin } from "./rules";
import type { DrawnFrame } from "./sheetFrames";

/** The part of the sheet that the title block takes. */

type Region = TitleBlockTemplate["region"];

interface RegionSearch {
  border: DrawnFrame | null;
  extents: Rect4;
  rules: Rules;
  texts: readonly PlacedText[];
}

export function findRegion({ border, extents, texts, ...search }: RegionSearch): Region {
  if (!border) return { anchor: anchorOfShape(extents), rect: extents };
  const rules = rulesWithin(search.rules, border.rect);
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

/** The edge of the sheet to which a part of it belongs */
export function anchorOfRegion(
  rect: Rect4,
  template: Pick<TitleBlockTemplate, "border">,
): Region["anchor"] {
  if (!template.border) return anchorOfShape(rect);
  const [left, bottom, right, top] = template.border.rect;
  const isTall = rect[3] - rect[1] >= DIVIDER_PART * (top - bottom);
  const isWide = rect[2] - rect[0] >= DIVIDER_PART * (right - left);
  if (isTall === isWide) return "bottom-right";
  return isTall ? "right" : "bottom";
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

  // A mark for the middle of the paper touches the border alone.
  const hasNeighbour = (rule: Rect4) =>
    inside.some((other) => other !== rule && rectsTouch(rule, other));
  const connected = inside.filter((rule) => isSeed(rule) && hasNeighbour(rule));
  let others = inside.filter((rule) => !connected.includes(rule));
  // The list grows while it is walked: each rule brings those that touch it.
  for (const rule of connected) {
    connected.push(...others.filter((other) => rectsTouch(rule, other)));
    others = others.filter((other) => !rectsTouch(rule, other));
  }
  return connected;
}
